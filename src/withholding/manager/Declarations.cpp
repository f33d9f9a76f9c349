#include "Public.h"
#include "frame/services/Withholding.h"
#include "income/declare/DeclareManager.h"

namespace {

// The declarations of comprehensive income. Their report can't be written yet, so a month can be prepared, not sent.
class TKRV_YKYJ_DeclareManager final : public TDeclareManager, public IKRV_YKYJ_DeclareManager {
public:
    TKRV_YKYJ_DeclareManager()
        : TDeclareManager({
            .manager = "TKRV_YKYJ_DeclareManager",
            .name = QStringLiteral("综合所得预扣预缴"),
            .reportKind = QStringLiteral("SB0701"),
            .businessKind = QStringLiteral("A061005019"),
            .stateFileKind = QStringLiteral("1"),
            .table = QStringLiteral("KRV_YKYJ_SBZB"),
            .rowTables = Tables(),
            .amendedTables = Tables(),
        })
    { }

    bool VerifyReport() override
    {
        GetErrorInfo()->Clear(); // no message: the check itself failed
        return false;
    }
    int ExportReport(IKRV_DeclareInfo *, const QString &) override { return Missing(); }
    int Check(IProgressView *, const QString &) override { return Missing(); }

protected:
    DeclareReport WriteReport(const IKRV_DeclareInfo &, const QString &) override
    {
        throw Refusal(ecMessage, NoReport());
    }
    DeclareReport WriteMainReport(const IKRV_DeclareInfo &, const QString &) override
    {
        throw Refusal(ecMessage, NoReport());
    }
    void RowsRestored() override
    {
        if (IKRV_CategoryManager *const categories = GetYKYJCategoryManager())
            categories->ReSet();
    }

private:
    static QStringList Tables()
    {
        return {QStringLiteral("KRV_YKYJ_GZXJB"), QStringLiteral("KRV_YKYJ_FGZXJB"), QStringLiteral("KRV_YKYJ_QNJMXB"),
                QStringLiteral("KRV_YKYJ_DDJSB")};
    }
    static QString NoReport() { return QStringLiteral("综合所得申报表暂不能生成。"); }
    int Missing()
    {
        GetErrorInfo()->SetError(ecMessage, NoReport());
        return -1;
    }
};

} // namespace

Ref<IKRV_YKYJ_DeclareManager> NewYKYJDeclareManager()
{
    return MakeRef<TKRV_YKYJ_DeclareManager>();
}
