#include "ReportKinds.h"

#include "frame/Guarded.h"
#include "frame/services/ClassifiedIncome.h"
#include "frame/services/NonResidents.h"
#include "frame/services/RestrictedShares.h"
#include "frame/services/Withholding.h"

#include <algorithm>

std::span<const ReportKind> ReportKinds()
{
    static const ReportKind kinds[] = {
#define REPORT_KIND(kind, form, report, name, income, table)                                                           \
    {QStringLiteral(#kind), QStringLiteral(#form), QStringLiteral(#report), QStringLiteral(name),                      \
     QStringLiteral(#table)},
#include "interfaces/income/ReportKinds.def"
#undef REPORT_KIND
    };
    return kinds;
}

const ReportKind *FindReportKind(const QString &code)
{
    const auto kinds = ReportKinds();
    const auto found = std::ranges::find_if(
        kinds, [&](const ReportKind &kind) { return kind.kind == code || kind.form == code || kind.report == code; });
    return found == kinds.end() ? nullptr : &*found;
}

IKRV_DeclareManager *ReportKind::Declarations() const
{
    IKRV_CategoryManager *categories = nullptr;
    if (kind == u"SB0701")
        categories = GetYKYJCategoryManager();
    else if (kind == u"SB0702")
        categories = CategoryManager();
    else if (kind == u"SB0703")
        categories = KRV_FJM_CategoryManager();
    else
        return Guarded("ReportKind.Declarations", nullptr, static_cast<IKRV_DeclareManager *>(nullptr),
                       [] { return GetXSGZRDeclareManager(); });
    return categories ? categories->GetDeclareManager() : nullptr;
}
