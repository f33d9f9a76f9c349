#pragma once

struct IKRV_YHBA_GQJLQKBGBSBInfo;

// True when the report was sent; then it has what was sent.
bool ShowGQJLQKBGBEditor(IKRV_YHBA_GQJLQKBGBSBInfo *report);
