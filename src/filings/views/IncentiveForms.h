#pragma once

struct IKRV_YHBA_GQJLQKBGBSBInfo;

// True when the report was sent, or the accepted version taken over; then it has what is stored.
bool ShowGQJLQKBGBEditor(IKRV_YHBA_GQJLQKBGBSBInfo *report);
