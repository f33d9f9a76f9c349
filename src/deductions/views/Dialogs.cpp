#include "Dialogs.h"

#include "PersonPick.h"
#include "controls/fields/KRVRadioButton.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/forms/Handlers.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/style/Look.h"
#include "frame/services/Deductions.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/basefuncs/IUIService.h"

#include <QBoxLayout>
#include <QLabel>

namespace {

QVBoxLayout *NewLayout(Tfrm_CustomedDlg &dialog)
{
    auto *const layout = new QVBoxLayout(dialog.Body());
    layout->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, 2 * Look::Gap);
    layout->setSpacing(Look::Gap);
    return layout;
}

QLabel *NewText(const QString &text, bool isNote = false)
{
    auto *const label = new QLabel(text);
    label->setTextFormat(Qt::RichText);
    label->setWordWrap(true);
    if (isNote)
        label->setForegroundRole(QPalette::PlaceholderText);
    return label;
}

class TfrmNDQRTips final : public Tfrm_CustomedDlg {
public:
    explicit TfrmNDQRTips(const QString &year) : Tfrm_CustomedDlg(QStringLiteral("frmNDQRTips"))
    {
        setWindowTitle(QStringLiteral("提示"));
        QVBoxLayout *const layout = NewLayout(*this);
        layout->addWidget(
            NewText(QStringLiteral("根据政策要求，<b>%1</b>年需要享受专项附加扣除的纳税人，需要进行确认或重新采集。")
                        .arg(year)));
        layout->addWidget(
            NewText(QStringLiteral("此前由扣缴单位代为采集（采集来源为【扣缴义务人】）专项附加扣除信息的，系统可以为您"
                                   "自动迁入，以便进行快速确认，"
                                   "是否需要自动迁入？<br>注：<br>1. "
                                   "选择暂不迁入的，可以稍后手动发起迁入功能，也可以通过手动方式采集或由纳税人"
                                   "自行采集。")));
        layout->addWidget(
            NewText(QStringLiteral("2. 此前由纳税人自行采集（采集来源为【纳税人】）的，只能通过手动方式采集，或由"
                                   "纳税人自行采集。")));
        SetBodySize({640, 260});
        connect(AddButton("btnQRSNSJ", QStringLiteral("马上迁入")), &QAbstractButton::clicked, this, [this, year] {
            Handle("TfrmNDQRTips.btnQRSNSJClick", [&] {
                IKRV_ZXFJKC_ZrrXXManager *const manager = GetZXFJKCZrrXXManager();
                (void)manager->MigrateLastYear(year, GlobalUIService()->GetProgressView());
                ShowErrorInfoResult(QStringLiteral("提示信息"), manager->GetErrorInfo(), QStringLiteral("保存;确定"));
                accept();
            });
        });
        connect(AddButton("btnSH", QStringLiteral("稍后迁入"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked,
                this, [this] { done(mrCancel); });
    }
};

class TFrm_XiazZdNsrItem final : public Tfrm_CustomedDlg {
public:
    TFrm_XiazZdNsrItem() : Tfrm_CustomedDlg(QStringLiteral("frmXiazZdNsrItem")), m_pick(new PersonPick)
    {
        setWindowTitle(QStringLiteral("下载更新---指定人员"));
        QVBoxLayout *const layout = NewLayout(*this);
        layout->addWidget(NewText(
            QStringLiteral("<b>温馨提示</b><br>1：只能对【人员信息采集】中<b>报送成功</b>过的人员进行下载更新。<br>"
                           "2：下载成功后，将替换该人员系统中已有的信息，如不想被替换，可先报送成功再进行下载更新。")));
        layout->addSpacing(Look::Gap);
        layout->addWidget(m_pick);
        layout->addStretch();
        SetBodySize({820, 170});
        m_pick->Fill(false);
        m_pick->OnPicked = [this](INsrItem *person) { m_person = person; };
        connect(AddButton("btnOk", QStringLiteral("确定")), &QAbstractButton::clicked, this,
                [this] { Handle("TFrm_XiazZdNsrItem.btnOkClick", [this] { Download(); }); });
        connect(AddButton("btnCancel", QStringLiteral("取消"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked,
                this, &QDialog::reject);
        m_pick->SetFocusToName();
    }

private:
    void Download()
    {
        if (!m_person) {
            GlobalUIService()->ShowInfo(QStringLiteral("请确定要下载更新的人员。"));
            return m_pick->SetFocusToName();
        }
        if (m_person->ZRRDZDAH().isEmpty())
            return GlobalUIService()->ShowInfo(
                QStringLiteral("该人员未成功报送，请先从【人员信息采集】中报送成功后再重试。"));
        const Ref<INsrItems> persons = GetTaxNsrManager()->NewNsrItems();
        persons->AddNsrItem(m_person.Get());
        IKRV_ZXFJKC_ZrrXXManager *const manager = GetZXFJKCZrrXXManager();
        const int result = manager->DownloadDeductions(persons.Get(), GlobalUIService()->GetProgressView());
        ShowErrorInfoResult(QStringLiteral("下载结果"), manager->GetErrorInfo(), QStringLiteral("关闭"));
        if (result == 0)
            accept();
    }

    PersonPick *m_pick;
    Ref<INsrItem> m_person;
};

struct {
    TDeductionExport style;
    const char *name, *caption, *description;
} constexpr Styles[] = {
    {deStandard, "RBtnStand", "标准样式",
     "即税务总局发布的《个人所得税专项附加扣除信息表》样式，每个人一个Excel文件。"},
    {deList, "RBtnList", "列表样式", "按专项附加扣除项目分Sheet页导出，只导出一个Excel文件。"},
    {deTaxHall, "RBtnDT", "办税大厅样式",
     "办税服务厅格式导出，采集来源含“纳税人”的扣除项目不会导出。可在办税服务厅窗口导出报送"},
};

class Tfrm_ExportOption final : public Tfrm_CustomedDlg {
public:
    Tfrm_ExportOption() : Tfrm_CustomedDlg(QStringLiteral("frmExportOption"))
    {
        setWindowTitle(QStringLiteral("导出模版选择"));
        QVBoxLayout *const layout = NewLayout(*this);
        layout->addWidget(NewText(QStringLiteral("请选择需要导出的模板样式")));
        for (const auto &style : Styles) {
            auto *const button = new TKRVRadioButton;
            button->setObjectName(QLatin1String(style.name));
            button->setText(QString::fromUtf8(style.caption));
            button->SetTabOnEnter(false); // goes on with the chosen one
            button->setChecked(style.style == m_style);
            connect(button, &QAbstractButton::toggled, this, [this, &style](bool chosen) {
                if (chosen)
                    m_style = style.style;
            });
            layout->addWidget(button);
            QLabel *const description = NewText(QString::fromUtf8(style.description), true);
            description->setIndent(Look::Margin);
            layout->addWidget(description);
        }
        SetBodySize({760, 240});
        connect(AddButton("btnSave", QStringLiteral("保存")), &QAbstractButton::clicked, this, &QDialog::accept);
        connect(AddButton("btnCancel", QStringLiteral("取消"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked,
                this, &QDialog::reject);
    }

    TDeductionExport Style() const { return m_style; }

private:
    TDeductionExport m_style = deStandard;
};

} // namespace

bool ShowNDQRTips(const QString &year)
{
    return Guarded("ShowNDQRTips", nullptr, false, [&] { return TfrmNDQRTips(year).ShowModal() == mrOk; });
}

bool ShowZdXiazNsrItemInfo()
{
    return Guarded("ShowZdXiazNsrItemInfo", nullptr, false, [] { return TFrm_XiazZdNsrItem().ShowModal() == mrOk; });
}

bool ShowExportOptionFrm(TDeductionExport &style)
{
    return Guarded("ShowExportOptionFrm", nullptr, false, [&] {
        Tfrm_ExportOption dialog;
        const bool isSaved = dialog.ShowModal() == mrOk;
        style = isSaved ? dialog.Style() : deStandard;
        return isSaved;
    });
}
