#include "QueryPage.h"
#include "QueryReport.h"
#include "controls/forms/Exported.h"
#include "controls/forms/Handlers.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/grid/FetchList.h"
#include "controls/grid/VstUtils.h"
#include "controls/style/Look.h"
#include "frame/Dates.h"
#include "frame/ExchangeInfos.h"
#include "frame/Items.h"
#include "frame/services/AuthorityDate.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/QueryManager.h"
#include "interfaces/basefuncs/IUIService.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QTimer>

namespace {

const QString LateFeeForm = QStringLiteral("BDA0010003");
const QString ElectronicTicket = QStringLiteral("000006010");

class TJkjlcxItem final : public TBusinessObject {
public:
    const PropertyTable &Properties() const override
    {
        using T = TJkjlcxItem;
        static const auto table = PropertyTable(BaseProperties())
                                      .Field<&T::SBXH>("SBXH")
                                      .Field<&T::SDYF>("SDYF")
                                      .Field<&T::BBLX>("BBLX")
                                      .Field<&T::DZSPHM>("DZSPHM")
                                      .Field<&T::JKJE>("JKJE")
                                      .Field<&T::JKRQ>("JKRQ")
                                      .Field<&T::SKZL>("SKZL")
                                      .Field<&T::SKZLDM>("SKZLDM")
                                      .Field<&T::JKFS>("JKFS")
                                      .Field<&T::YZPZZLDM>("YZPZZLDM")
                                      .Field<&T::PZZLDM>("PZZLDM");
        return table;
    }

    QString SBXH, SDYF, BBLX, DZSPHM, JKRQ, SKZL, SKZLDM, JKFS, YZPZZLDM, PZZLDM;
    Money JKJE;
};

// What the company has paid, and the certificates of it.
class Tfrm_Jsjlcx final : public TQueryPage {
public:
    Tfrm_Jsjlcx() : TQueryPage("Tfrm_Jsjlcx", QStringLiteral("frmJsjlcx"))
    {
        auto *const line = new QHBoxLayout;
        line->setSpacing(Look::Gap);
        m_layout->addLayout(line);
        AddLabel(line, "缴税日期");
        m_first = AddMonth(line, "deStart");
        AddLabel(line, "至");
        m_last = AddMonth(line, "deEnd");
        m_search = AddButton(
            line, "btnSearch", "查询",
            [this] {
                if (!HasWrongDate(this) && CheckDates())
                    DoQuery();
            },
            true);
        SearchOnEnter(this, m_search);
        line->addStretch();
        AddButton(line, "btnWSZMKJ", "完税证明开具", [this] { SaveCertificate(); });
        const QDate today = AuthorityDate();
        m_first->SetDate(QDate(today.year(), today.month(), 1));
        m_last->SetDate(QDate(today.year(), today.month(), today.daysInMonth()));
        CreateVSTGrid();
    }

protected:
    void showEvent(QShowEvent *event) override
    {
        TQueryPage::showEvent(event);
        if (!std::exchange(m_isLoaded, true))
            QTimer::singleShot(500, this, [this] {
                m_isLoaded = isVisible(); // nobody wants the answer on a page that he has left
                if (m_isLoaded)
                    WhileDisabled(m_search, "tmrInitLoadTimer", [this] { DoQuery(); });
            });
    }

private:
    void CreateVSTGrid()
    {
        m_grid = new TVSTGridViewer(AddPanel(m_layout, "pnlClient"));
        TVstUtils::InitVst(m_grid, false, true);
        m_grid->SetAllowSort(true);
        const auto column = [](const char *caption, const char *property, int width, TVSTSortType sort = stNone) {
            TVSTColumn made = PlainColumn(caption, width);
            made.PropName = QLatin1StringView(property);
            made.SortType = sort;
            return made;
        };
        TVSTColumn month = column("税款所属月份", "SDYF", 125, stText), amount = column("缴税金额", "JKJE", 110);
        month.Footer = {smCount, QStringLiteral("合计")};
        amount.Alignment = Qt::AlignRight;
        amount.Footer = {smSum, QStringLiteral("#,##0.00;-#,##0.00"), Qt::AlignRight};
        m_grid->SetColumns({month, column("报表类型", "BBLX", 220, stText), column("电子税票号", "DZSPHM", 180, stText),
                            amount, column("缴税日期", "JKRQ", 110), column("税款种类", "SKZL", 80),
                            column("缴税方式", "JKFS", 140)});
        m_grid->SetAutoSizeColumn(1, 170);
        m_grid->SetEmptyText(QStringLiteral("请选择缴税日期，然后点击【查询】。"));
    }

    bool CheckDates() const
    {
        const QDate first = m_first->Date(), last = m_last->Date();
        const char *const fault = m_first->text().isEmpty() ? "缴税日期起不能为空。"
            : m_last->text().isEmpty()                      ? "缴税日期止不能为空。"
            : last < first                                  ? "缴税日期起不能大于缴税日期止。"
            : MonthOf(last) > MonthOf(AuthorityDate())      ? "缴税日期起止不能大于系统当前月份。"
            : first.year() != last.year()                   ? "缴税日期起止必须为同一年度。"
                                                            : nullptr;
        if (fault)
            ShowInfo(QString::fromUtf8(fault));
        return !fault;
    }

    void DoQuery()
    {
        IKRV_QueryManager *const queries = GetQueryManager();
        QByteArray reply;
        const QString nothing = QStringLiteral("未查询到缴税记录。");
        if (!FetchList(*m_grid, QStringLiteral("缴税记录"), nothing, queries->GetErrorInfo(), [&] {
                return queries->queryTaxPayRecord(MonthOf(m_first->Date()), MonthOf(m_last->Date()), reply,
                                                  ProgressWindow());
            }))
            return;
        m_items->Clear();
        for (const QJsonValue &record : QJsonDocument::fromJson(reply).array())
            m_items->Add(ItemOf(record.toObject(), *queries).Get());
        m_grid->SetRows(m_items.Get());
        if (m_items->GetCount() == 0)
            ShowInfo(nothing);
    }

    // A late fee is shown with the report that it belongs to.
    static Ref<TJkjlcxItem> ItemOf(const QJsonObject &record, IKRV_QueryManager &queries)
    {
        const auto text = [&](const char *member) {
            return GetBaseFuncs()->GetJsonStr(record, QLatin1StringView(member));
        };
        const Ref<ISKZLCodeDict> kinds = GetSKZLCodeDict();
        Ref<TJkjlcxItem> item = MakeRef<TJkjlcxItem>();
        const QDateTime month = StrToDateTimeDefEx(text("skssqq"), {});
        item->SDYF = month.isValid() ? month.toString(QStringLiteral("yyyy年MM月")) : text("skssqq");
        item->YZPZZLDM = text("yzpzzlDm");
        const bool isTax = text("skzlDm").compare(kinds->GetPrincipalTaxCode(), Qt::CaseInsensitive) == 0;
        item->SBXH = text(isTax ? "sbxh" : "zsSbxh");
        item->BBLX = queries.GetFormName(!isTax && item->YZPZZLDM == LateFeeForm ? text("zsYzpzzlDm") : item->YZPZZLDM);
        item->DZSPHM = text("dzsphm");
        item->JKJE = Money::FromDouble(text("sjje").toDouble());
        item->JKRQ = text("jkrq");
        item->SKZL = kinds->GetNameByCode(text("skzlDm"));
        item->JKFS = text("skjnfsmc");
        item->PZZLDM = text("pzzlDm");
        return item;
    }

    void SaveCertificate()
    {
        const std::vector<IBusinessObject *> rows = m_grid->GetSelectedList();
        if (rows.empty())
            return ShowInfo(QStringLiteral("请选择待开具的数据。"));
        const Ref<TJkjlcxItem> item = As<TJkjlcxItem>(rows.front());
        if (item->PZZLDM != ElectronicTicket)
            return ShowInfo(QStringLiteral("您选择的记录不支持开具完税证明，如有需要，请前往当地办税服务厅办理。"));
        if (!GlobalUIService()->Confirm(QStringLiteral("确认需要对选中的记录开具完税证明吗？")))
            return;
        IKRV_QueryManager *const queries = GetQueryManager();
        QStringList images;
        if (queries->WSZMOpening(item->DZSPHM, images, ProgressWindow()) != 0)
            return ShowErrorInfo(queries->GetErrorInfo());
        QString folder;
        if (!GlobalUIService()->SelectFolder(folder, QStringLiteral("选择目录"), {}))
            return;
        QString parameters;
        GetBaseFuncs()->SetValue(parameters, QStringLiteral("ExportName"),
                                 QStringLiteral("【%1】_【%2】_完税证明").arg(item->SDYF, item->BBLX));
        const Ref<TExportInfo> info = MakeRef<TExportInfo>();
        info->SetFileName(folder);
        info->SetReportCode(parameters);
        if (queries->ExportWSZM(info.Get(), images, ProgressWindow()) != 0)
            return ShowErrorInfo(queries->GetErrorInfo());
        ShowExported(folder, QStringLiteral("完税证明已保存到指定目录，请自行获取。"));
    }

    TKRVDateEdit *m_first = nullptr, *m_last = nullptr;
    TKRVSpeedButton *m_search = nullptr;
    TVSTGridViewer *m_grid = nullptr;
    const Ref<IItems> m_items = MakeRef<TItems>();
    bool m_isLoaded = false;
};

} // namespace

int ShowJsjlcxView()
{
    return OpenView<Tfrm_Jsjlcx>("ShowJsjlcxView");
}
