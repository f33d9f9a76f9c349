#pragma once

// What an open amendment means for rows that were declared elsewhere.
enum class TDeclaredReview {
    Settled, // nothing is undone, or the user wants it so
    Taken, // the rows here have changed
    Open,
};

// Where the amendment corrects a declaration that wasn't sent with the rows that are here, the declared ones are
// fetched and compared. The user decides. Before sending he is also asked when they can't be had.
TDeclaredReview ReviewDeclared(bool isSending);
