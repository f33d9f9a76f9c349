#pragma once

struct IKRV_FJM_SSXDItems;
struct IProgressView;
class QString;

// The report of each record that is filled in, as an archive of workbooks. Raises what the user has to know.
void WriteTreatyReports(const IKRV_FJM_SSXDItems &items, const QString &archive, IProgressView *progress);
