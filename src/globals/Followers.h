#pragma once

struct IErrorInfo;

// After the income month or the company has changed: the code dictionaries load what holds now, then the
// managers of rows forget theirs. False with the reason in the error info.
bool UpdateFollowers(IErrorInfo *error);
