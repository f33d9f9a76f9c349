#include "Jcfy6w.h"
#include "Jcfy6wParts.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/forms/Handlers.h"
#include "controls/style/Look.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "income/views/Declaration.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/IUserConfig.h"
#include "interfaces/taxpayer/INsrItem.h"
#include "law/TaxLaw.h"

#include <QLabel>
#include <QVBoxLayout>

namespace {

const QString Policy = QStringLiteral("根据政策规定，上年度各月（1至12月）均在你单位取得工资薪金且全年不超过6万元的居民"
                                      "个人，如%1年度仍在你单位任职，则在预扣预缴"
                                      "个人所得税时，<b>自1月份起将直接按照6万元扣除累计减除费用</"
                                      "b>。对按照累计预扣法预扣预缴劳务报酬所得个人所得税的居民个人"
                                      "比照上述规定执行。");
const QString Note = QStringLiteral("注：后续如需修改确认结果，可通过【更多操作】-"
                                    "【减除费用扣除确认】功能修改。同时，名单确认后申报表备注栏中将自动填写“上年各月"
                                    "均有申报且全年收入不超过6万元”字样。");

// A reminder with one button, which closes it.
class TTip final : public Tfrm_CustomedDlg {
public:
    TTip(const QString &name, const QStringList &paragraphs, const QString &button) : Tfrm_CustomedDlg(name)
    {
        setWindowTitle(QStringLiteral("提示"));
        auto *const layout = new QVBoxLayout(Body());
        layout->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, 2 * Look::Gap);
        layout->setSpacing(12);
        for (const QString &paragraph : paragraphs) {
            auto *const text = new QLabel(paragraph);
            text->setTextFormat(Qt::RichText);
            text->setWordWrap(true);
            layout->addWidget(text);
        }
        connect(AddButton("btnConfirm", button), &QAbstractButton::clicked, this, &QDialog::accept);
        SetBodySize({620, 60 + 80 * static_cast<int>(paragraphs.size())});
    }
};

bool Agrees(const char *name, const QStringList &paragraphs, const char *button)
{
    return TTip(QString::fromLatin1(name), paragraphs, QString::fromUtf8(button)).ShowModal() == mrOk;
}

// Once for each company, year and user.
class Marker {
public:
    Marker(const char *road, const QString &year)
        : m_section(QString::fromLatin1(road)),
          m_key(QStringLiteral("%1_%2").arg(GlobalKjywrInfo()->KJYWRID()).arg(year))
    { }
    bool IsSet() const
    {
        return GlobalUserConfig()->ReadValue(m_section, m_key, QStringLiteral("0")) == QLatin1String("1");
    }
    void Set() const { GlobalUserConfig()->WriteValue(m_section, m_key, QStringLiteral("1")); }

private:
    QString m_section;
    QString m_key;
};

void ShowManagerError()
{
    GlobalUIService()->ShowInfo(GetYKYJKC6WManager()->GetErrorInfo()->GetMessage());
}

void ShowJcfyLocalTip(ViewId declaration, const QString &year)
{
    const Marker marker("JcfyLocal", year);
    if (marker.IsSet())
        return;
    bool complete = false;
    if (GetYKYJKC6WManager()->CheckLastYearData(complete, GlobalUIService()->GetProgressView()) != 0)
        return ShowManagerError();
    marker.Set();
    const QString how = complete
        ? QStringLiteral(
            "为方便您办理扣缴算税业务，系统已根据本地Telquin中上年度的综合所得申报表信息（不区分申报状态），生成了预计"
            "可以享受上述政策的纳税人名单。请根据纳税人的实际收入情况和需要，对统计名单中的纳税人是否享受政策进行"
            "确认，以免影响本月及之后月份申报表的报送。")
        : QStringLiteral(
            "由于系统当前没有完整的上年度各月综合所得申报表信息（含保存后未申报），系统无法根据本地Telquin上年度的"
            "综合所得申报表信息生成预计可以享受上述政策的纳税人名单。建议您根据掌握的纳税人实际收入情况和需要，手动"
            "填写可以享受的纳税人名单。");
    if (Agrees(complete ? "frm_Jcfy6wTip1" : "frm_Jcfy6wTip1Empty", {Policy.arg(year), how, Note}, "立即确认"))
        ShowJcfy6wkcqr(declaration);
}

void ShowList(const IKRV_YKYJ_Jcfy6wItems &items, const QString &heading, const QString &line, const QString &title)
{
    QStringList lines = {heading.arg(items.GetCount()), line};
    for (int index = 0; index < items.GetCount(); ++index) {
        if (const INsrItem *const person = items.GetItem(index)->GetNsr()) {
            lines << QStringLiteral("姓名【%1】证件类型【%2】证件号码【%3】")
                         .arg(person->XM(), GetZZLXCodeDict()->GetNameByCode(person->ZZLX()), person->ZZHM());
        }
    }
    GlobalUIService()->ShowResultList(lines.join(QStringLiteral("\r\n")), QStringLiteral("保存;关闭"), title);
}

// Both tell whether they found nothing to say.
bool CheckNonCompliant()
{
    IYKYJ_KC6WManager *const manager = GetYKYJKC6WManager();
    Ref<IKRV_YKYJ_Jcfy6wItems> items = manager->NewJcfyItems();
    if (manager->LoadNonCompliantList(items, GlobalUIService()->GetProgressView()) != 0) {
        ShowManagerError();
        return false;
    }
    if (items->GetCount() == 0)
        return true;
    ShowList(*items,
             QStringLiteral(
                 "根据税务局上年度的综合所得申报表信息，以下%1位已确认是否按6万元扣除累计减除费用的纳税人，被识别为不"
                 "符合相关政策，系统已自动从名单中剔除。如您认为系统判断错误，可联系主管税务机关处理。"),
             QStringLiteral("===================不符合政策名单===================="), QStringLiteral("不符合政策名单"));
    return false;
}

bool CheckCompliant()
{
    IYKYJ_KC6WManager *const manager = GetYKYJKC6WManager();
    IProgressView *const progress = GlobalUIService()->GetProgressView();
    Ref<IKRV_YKYJ_Jcfy6wItems> items = manager->NewJcfyItems();
    if (manager->LoadCompliantList(items, progress) != 0) {
        ShowManagerError();
        return false;
    }
    if (items->GetCount() == 0)
        return true;
    ShowList(*items,
             QStringLiteral(
                 "根据税务局上年度的综合所得申报表信息，以下%1位纳税人被识别为符合政策，可按6万元扣除累计减除费用。系统"
                 "已默认按6万元扣除累计减除费用，如需调整，可通过【更多操作】-【减除费用扣除确认】功能修改。"),
             QStringLiteral("===================符合政策名单===================="),
             QStringLiteral("符合政策但未确认名单"));
    Ref<IKRV_YKYJ_Jcfy6wItems> refused = manager->NewJcfyItems();
    if (manager->SaveConfirmList(items.Get(), refused, progress) != 0)
        ShowManagerError();
    if (refused->GetCount() > 0)
        ShowRefused(items->GetCount(), *refused);
    return false;
}

void CompareLists(ViewId declaration)
{
    const bool allConfirmedQualify = CheckNonCompliant();
    const bool allQualifiedConfirmed = CheckCompliant();
    if (allConfirmedQualify && allQualifiedConfirmed) {
        return GlobalUIService()->ShowInfo(
            QStringLiteral("您之前确认的纳税人名单与税务局生成的名单一致。请再次根据纳税人的实际收入情况和需要确认是"
                           "否按照6万元扣除累计减除费用，"
                           "如需调整，可通过【更多操作】-【减除费用扣除确认】功能修改。"));
    }
    PostViewMessage(declaration, dmDataChanged, 1);
}

void ShowJcfyRemoteTip(ViewId declaration, const QString &year)
{
    const Marker marker("JcfyRemote", year);
    if (marker.IsSet())
        return;
    IYKYJ_KC6WManager *const manager = GetYKYJKC6WManager();
    Ref<IKRV_YKYJ_Jcfy6wItems> saved = manager->NewJcfyItems();
    // Without knowing them, the authority's list would take the place of the user's answers.
    if (manager->LoadConfirmList(saved, GlobalUIService()->GetProgressView()) != 0)
        return ShowManagerError();
    marker.Set();
    if (saved->GetCount() > 0) {
        const QString text =
            QStringLiteral(
                "您之前已经确认了自1月份起累计减除费用需要直接按照6万元计算的纳税人名单，系统将根据税务局掌握的上年度"
                "综合所得申报表信息，对之前您确认的名单再次进行核对。如系统判断纳税人不符合政策要求的，您需从名单中"
                "进行剔除。如您认为系统判断错误，<font color=\"%1\">可联系主管税务机关处理</font>。")
                .arg(QColor(Look::ErrorText).name());
        if (Agrees("frm_Jcfy6wTip2Diff", {text, Note}, "立即核对"))
            CompareLists(declaration);
        return;
    }
    const QString how = QStringLiteral("为方便扣缴单位办理扣缴算税业务，系统已根据<b>税务局</"
                                       "b>上年度的综合所得申报表信息，生成了预计可以享受上述政策的纳税人"
                                       "名单。请根据纳税人的实际收入情况和需要，对统计名单中的纳税人是否享受政策进行确"
                                       "认，以免影响本月及之后月份申报表的报送。");
    if (Agrees("frm_Jcfy6wTip2Empty", {Policy.arg(year), how, Note}, "立即确认"))
        ShowJcfy6wkcqr(declaration, true);
}

} // namespace

void ShowJcfyTips(ViewId declaration)
{
    Handle("ShowJcfyTips", [&] {
        const QString month = Declarations()->GetSDYF();
        const QString year = month.left(4);
        if (!TaxLaw::DeductionAtOnce.HoldsIn(month) || !month.endsWith(QLatin1String("01")))
            return;
        switch (ListRoad(year)) {
        case TListRoad::Local:
            return ShowJcfyLocalTip(declaration, year);
        case TListRoad::Remote:
            return ShowJcfyRemoteTip(declaration, year);
        case TListRoad::None:
            return;
        }
    });
}
