#include "Jcfy6wParts.h"

#include "controls/fields/IntelligentSearch.h"
#include "controls/fields/KRVEdit.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/forms/Handlers.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/style/Look.h"
#include "frame/ErrorInfo.h"
#include "frame/PersonNames.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "income/Employment.h"
#include "income/ResultFile.h"
#include "income/views/Declaration.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"

#include <QDate>
#include <QFormLayout>
#include <QLabel>

TListRoad ListRoad(const QString &year)
{
    const QDate today = QDate::currentDate();
    const int of = year.toInt();
    if (today < QDate(of - 1, 12, 1))
        return TListRoad::None;
    if (today <= QDate(of, 1, 15))
        return TListRoad::Local;
    if (today.year() != of)
        return TListRoad::Remote;
    IYKYJ_KC6WManager *const manager = GetYKYJKC6WManager();
    switch (const int flag = manager->QueryArchiveFlag()) {
    case 0:
        return TListRoad::Local;
    case 3:
        return TListRoad::Remote;
    case -1:
        GlobalUIService()->ShowInfo(manager->GetErrorInfo()->GetMessage());
        return TListRoad::None;
    default:
        LogMessage(QStringLiteral("[ListRoad] QueryArchiveFlag返回未知的结果：%1").arg(flag));
        return TListRoad::None;
    }
}

QString ChannelMessage(const QString &closed)
{
    const QString message = GetYKYJKC6WManager()->GetErrorInfo()->GetMessage();
    const QString refusal = QStringLiteral("DC_BUSINESS_ERROR_ZHSDYKYJ_");
    for (const char *reason : {"KCXXCJND_EMPTY", "XSKCND_BZFWN", "SFQYGJSJ_PZEMPTY", "QYGJSJ_BKCJ"}) {
        if (message.compare(refusal + QLatin1String(reason), Qt::CaseInsensitive) == 0)
            return closed.arg(Declarations()->GetSDYF().left(4));
    }
    return message;
}

void ShowRefused(int saved, const IKRV_YKYJ_Jcfy6wItems &refused)
{
    QStringList lines(QStringLiteral("本次共保存%1位纳税人的确认结果，其中成功%2位，失败%3位。失败清单如下：")
                          .arg(saved)
                          .arg(saved - refused.GetCount())
                          .arg(refused.GetCount()));
    for (int index = 0; index < refused.GetCount(); ++index) {
        if (const INsrItem *const person = refused.GetItem(index)->GetNsr())
            lines << QStringLiteral("姓名[%1]证件号码[%2]").arg(person->XM(), person->ZZHM());
    }
    const Ref<IErrorInfo> report = CreateErrorInfo();
    GiveResultFile(lines.join(QStringLiteral("\r\n")), report.Get());
    ShowErrorInfoResult(QStringLiteral("提示"), report.Get(), QStringLiteral("关闭"));
}

namespace {

class Tfrm_JcfyAddClerk final : public Tfrm_CustomedDlg {
public:
    explicit Tfrm_JcfyAddClerk(std::function<void(IKRV_YKYJ_Jcfy6wItem &item)> added)
        : Tfrm_CustomedDlg(QStringLiteral("frm_JcfyAddClerk")), m_added(std::move(added)),
          m_name(NewSearch("edtXM", "请输入姓名")), m_document(new TKRVEdit),
          m_number(NewSearch("edtZZHM", "请输入证件号码"))
    {
        setWindowTitle(QStringLiteral("新增人员"));
        auto *const layout = new QVBoxLayout(Body());
        layout->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, 2 * Look::Gap);
        auto *const form = new QFormLayout;
        form->addRow(QStringLiteral("*姓名："), m_name);
        m_document->setObjectName(QStringLiteral("edtZJLX"));
        m_document->setEnabled(false);
        form->addRow(QStringLiteral("证件类型："), m_document);
        form->addRow(QStringLiteral("*证件号码："), m_number);
        layout->addLayout(form);
        auto *const tip = new QLabel(
            QStringLiteral(
                "请按照政策规定，如实添加符合自1月份起直接按照全年6万元计算扣除条件的居民个人。申报时税务机关将提供"
                "<font color=\"%1\">校验服务</font>，对于错误添加纳税人的，将影响扣缴申报业务的办理。")
                .arg(QColor(Look::ErrorText).name()));
        tip->setTextFormat(Qt::RichText);
        tip->setWordWrap(true);
        layout->addWidget(tip);
        layout->addStretch();
        const INsrItems *const persons = GetTaxNsrManager()->GetAllNsrItems();
        const PersonNames names(*persons);
        const Employment january(
            {IncomeMonth::Current().company, Declarations()->GetSDYF().left(4) + QStringLiteral("01")});
        for (int index = 0; index < persons->GetCount(); ++index) {
            INsrItem *const person = persons->GetNsrItem(index);
            if (january.EndOf(*person))
                continue;
            m_name->AddItem(names.Of(*person), person);
            m_number->AddItem(QStringLiteral("%1[%2]").arg(person->ZZHM(), person->XM()), person);
        }
        connect(AddButton("btnConfirm", QStringLiteral("确定")), &QAbstractButton::clicked, this,
                [this] { Handle("Tfrm_JcfyAddClerk.btnConfirmClick", [this] { Add(); }); });
        connect(AddButton("btnCancel", QStringLiteral("取消"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked,
                this, &QDialog::reject);
        SetBodySize({460, 240});
        m_name->setFocus();
    }
    bool HasAdded() const { return m_hasAdded; }

private:
    TIntelligentSearch *NewSearch(const char *name, const char *prompt)
    {
        auto *const search = new TIntelligentSearch;
        search->setObjectName(QString::fromLatin1(name));
        search->setPlaceholderText(QString::fromUtf8(prompt));
        connect(search, &TIntelligentSearch::CompleteSelect, this,
                [this](IInterface *person, int) { Choose(As<INsrItem>(person)); });
        return search;
    }

    void Choose(INsrItem *person)
    {
        m_person = person;
        m_name->setText(person ? person->XM() : QString());
        m_document->setText(person ? GetZZLXCodeDict()->GetNameByCode(person->ZZLX()) : QString());
        m_number->setText(person ? person->ZZHM() : QString());
    }

    void Add()
    {
        IUIService *const ui = GlobalUIService();
        IYKYJ_KC6WManager *const manager = GetYKYJKC6WManager();
        if (!m_person)
            return ui->ShowInfo(QStringLiteral("请先确定要新增的人员信息。"));
        if (const QString reason = manager->WhyNot(*m_person); !reason.isEmpty())
            return ui->ShowInfo(reason);
        if (!ui->Confirm(QStringLiteral("是否确认【%1】要扣除6万累计减除费用？").arg(m_person->XM())))
            return;
        const Ref<IKRV_YKYJ_Jcfy6wItem> item = manager->NewJcfyItem();
        item->SetNSRID(m_person->NSRID());
        item->SetSFKC(1);
        const Ref<IKRV_YKYJ_Jcfy6wItems> items = manager->NewJcfyItems();
        items->Add(item.Get());
        Ref<IKRV_YKYJ_Jcfy6wItems> refused = manager->NewJcfyItems();
        if (manager->SaveConfirmList(items.Get(), refused, ui->GetProgressView()) != 0) {
            return ui->ShowInfo(ChannelMessage(QStringLiteral(
                "该渠道不再支持添加【%1】年度需要扣除6万减除费用的纳税人，如需添加，请联系主管税务机关办理。")));
        }
        if (refused->GetCount() > 0)
            return ShowRefused(1, *refused);
        m_hasAdded = true;
        m_added(*item);
        Choose(nullptr);
        ui->ShowInfo(QStringLiteral("添加成功。"));
        m_name->setFocus();
    }

    std::function<void(IKRV_YKYJ_Jcfy6wItem &item)> m_added;
    TIntelligentSearch *m_name;
    TKRVEdit *m_document;
    TIntelligentSearch *m_number;
    Ref<INsrItem> m_person;
    bool m_hasAdded = false;
};

} // namespace

bool ShowAddClerk(const std::function<void(IKRV_YKYJ_Jcfy6wItem &item)> &added)
{
    Tfrm_JcfyAddClerk dialog(added);
    dialog.ShowModal();
    return dialog.HasAdded();
}
