#include "Departments.h"

#include "TaxNumber.h"
#include "controls/fields/KRVCheckBox.h"
#include "controls/fields/KRVEdit.h"
#include "controls/grid/VstUtils.h"
#include "controls/style/Look.h"
#include "frame/Guarded.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"

#include <QFormLayout>
#include <QLabel>
#include <QRegularExpression>
#include <QTreeWidget>

#include <algorithm>

namespace {

constexpr int NumberLength = 3;
constexpr int NameLength = 10;

QString Columns(const QString &number, const QString &name, const QString &enabled)
{
    QString columns;
    for (const auto &[column, value] : {std::pair("BMBH", number), {"BMMC", name}, {"FBMSBSFQY", enabled}})
        GetBaseFuncs()->SetValue(columns, QString::fromLatin1(column), value);
    return columns;
}

// Stores what was entered and says how it went.
bool Store(IKjywrInfo *company, const QString &columns)
{
    IDKDJCompanyManager *manager = GetDKDJCompanyManager();
    if (manager->UpdateColumns(company, columns) != 0) {
        GlobalUIService()->ShowInfo(manager->ErrorInfo()->GetMessage());
        return false;
    }
    GlobalUIService()->ShowInfo(QStringLiteral("部门设置成功。"));
    manager->CompanyChanged(company, columns);
    return true;
}

QLabel *NewNote(const QString &text)
{
    auto *note = new QLabel(text);
    note->setWordWrap(true);
    note->setForegroundRole(QPalette::PlaceholderText);
    return note;
}

} // namespace

void TakeDepartmentNumber(TKRVEdit *edit)
{
    edit->setMaxLength(NumberLength);
    AllowKeys(edit, QStringLiteral("0123456789"));
}

QString DepartmentNumberFault(const QString &number)
{
    static const QRegularExpression digits(QStringLiteral("^[0-9]{1,3}$"));
    return number.isEmpty()                ? QStringLiteral("部门编号不能为空。")
        : !digits.match(number).hasMatch() ? QStringLiteral("部门编号只能为三位以内的数字")
                                           : QString();
}

// Settings of one

TFrmAddCompanyBMXX::TFrmAddCompanyBMXX()
    : Tfrm_CustomedDlg(QStringLiteral("frmAddCompanyBMXX")), m_which(new QLabel), m_enabled(new TKRVCheckBox)
{
    setWindowTitle(QStringLiteral("分部门申报设置"));
    auto *note = new QLabel(
        QStringLiteral("本企业已进行<b><font color='#b45309'>分部门申报功能</font></b>备案，请根据需要进行启用："));
    note->setTextFormat(Qt::RichText);
    m_which->setObjectName(QStringLiteral("lblWhich"));
    m_enabled->setObjectName(QStringLiteral("chkSFQYFBM"));
    m_enabled->setText(QStringLiteral("启用分部门申报"));
    m_enabled->setToolTip(
        QStringLiteral("适用于每月需分批次进行多次扣缴申报的单位，同一自然人（人员）请勿在同税号的不同"
                       "部门中重复添加或申报。"));
    auto *form = new QFormLayout;
    form->setVerticalSpacing(12);
    form->setLabelAlignment(Qt::AlignRight | Qt::AlignVCenter);
    m_number = AddEdit(form, "edtBMBH", QStringLiteral("* 部门编号："), QStringLiteral("请输入3位以内数字，如: 1，101"),
                       NumberLength);
    TakeDepartmentNumber(m_number);
    m_name = AddEdit(form, "edtBMMC", QStringLiteral("* 部门名称："), QStringLiteral("请输入10位以内汉字、数字、字母"),
                     NameLength);
    m_name->SetTabOnEnter(false); // the default button instead

    auto *layout = new QVBoxLayout(Body());
    layout->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, 2 * Look::Gap);
    layout->setSpacing(12);
    layout->addWidget(note);
    layout->addWidget(m_which);
    layout->addWidget(m_enabled);
    layout->addLayout(form);
    layout->addWidget(
        NewNote(QStringLiteral("温馨提示：\n1、适用于每月需分部门（批次）进行多次申报的单位。\n2、启用分部门"
                               "申报功能进行申报后，【部门编号】将禁止修改。\n3、同一自然人（人员）请勿在同税"
                               "号的不同部门中进行重复添加或申报。")));
    layout->addStretch();
    SetBodySize({493, 350});
    connect(AddButton("btnSave", QStringLiteral("保存")), &QAbstractButton::clicked, this, &TFrmAddCompanyBMXX::Save);
    connect(AddButton("btnCancel", QStringLiteral("关闭"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked, this,
            &QDialog::reject);
    connect(m_enabled, &QAbstractButton::toggled, this, [this](bool on) {
        m_number->setEnabled(on);
        m_name->setEnabled(on);
    });
}

TKRVEdit *TFrmAddCompanyBMXX::AddEdit(QFormLayout *form, const char *name, const QString &caption, const QString &hint,
                                      int maxLength)
{
    auto *edit = new TKRVEdit;
    edit->setObjectName(QString::fromLatin1(name));
    edit->setPlaceholderText(hint);
    edit->setMaxLength(maxLength);
    form->addRow(caption, edit);
    return edit;
}

bool TFrmAddCompanyBMXX::BranchSet(IKjywrInfo *company, bool isNew)
{
    return Guarded("TFrmAddCompanyBMXX.BranchSet", nullptr, false, [&] {
        m_company = company;
        m_which->setText(isNew ? QStringLiteral("请设置新添加的部门：")
                               : QStringLiteral("请先设置本机已有的部门（%1），再设置新添加的：")
                                     .arg(GetDKDJCompanyManager()->DescribeData(company)));
        m_enabled->setChecked(true);
        m_number->setText(company->BMBH());
        m_name->setText(company->BMMC());
        m_number->setFocus();
        return ShowModal() == mrOk;
    });
}

bool TFrmAddCompanyBMXX::IsUsed(const QString &number) const
{
    const IKjywrInfos *companies = GetDKDJCompanyManager()->Companies();
    for (int index = 0; index < companies->Count(); ++index) {
        const IKjywrInfo *other = companies->Item(index);
        if (other->KJYWRID() != m_company->KJYWRID() && other->FBMSBBABZ() == 1 && other->FBMSBSFQY()
            && other->KJYWRBM().compare(m_company->KJYWRBM(), Qt::CaseInsensitive) == 0 && other->BMBH() == number)
            return true;
    }
    return false;
}

void TFrmAddCompanyBMXX::Save()
{
    const bool on = m_enabled->isChecked();
    const QString number = m_number->text().trimmed();
    const QString name = m_name->text().trimmed();
    if (const QString fault = DepartmentNumberFault(number); on && !fault.isEmpty())
        return void(Refuse(m_number, fault));
    if (on && name.isEmpty())
        return void(Refuse(m_name, QStringLiteral("部门名称不能为空。")));
    if (on && !std::ranges::all_of(name, [](QChar c) { return c.isLetterOrNumber(); }))
        return void(Refuse(m_name, QStringLiteral("部门名称只能为10位以内的汉字、数字、字母")));
    if (on && IsUsed(number))
        return void(Refuse(m_number, QStringLiteral("当前部门编号已被本企业使用，请输入其他部门编号。")));
    if (Store(m_company.Get(), Columns(number, name, on ? QStringLiteral("True") : QStringLiteral("False"))))
        accept();
}

// Choice

Tfrm_SelectBM::Tfrm_SelectBM() : Tfrm_CustomedDlg(QStringLiteral("frmSelectBM")), m_list(new QTreeWidget)
{
    setWindowTitle(QStringLiteral("分部门申报"));
    m_list->setObjectName(QStringLiteral("VSTMain"));
    m_list->setRootIsDecorated(false);
    m_list->setAllColumnsShowFocus(true);
    m_list->setHeaderLabels(
        {QStringLiteral("序号"), QStringLiteral("部门编号"), QStringLiteral("部门名称"), QStringLiteral("操作")});
    m_list->setColumnWidth(0, 60);
    m_list->setColumnWidth(1, 100);
    m_list->setColumnWidth(2, 200);
    m_list->viewport()->setCursor(Qt::PointingHandCursor);
    TVstUtils::InitTreeStyle(m_list, 35);
    auto *layout = new QVBoxLayout(Body());
    layout->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, Look::Margin);
    layout->addWidget(new QLabel(QStringLiteral("本单位已启用分部门申报功能，请选择需进入的部门：")));
    layout->addWidget(m_list);
    SetBodySize({480, 290});
    connect(m_list, &QTreeWidget::itemClicked, this, &QDialog::accept);
    connect(m_list, &QTreeWidget::itemActivated, this, &QDialog::accept); // Enter
}

Ref<IKjywrInfo> Tfrm_SelectBM::Select(IKjywrInfos *departments)
{
    return Guarded("Tfrm_SelectBM.Select", nullptr, Ref<IKjywrInfo>(), [&]() -> Ref<IKjywrInfo> {
        m_list->clear();
        for (int index = 0; index < departments->Count(); ++index) {
            const IKjywrInfo *department = departments->Item(index);
            auto *row = new QTreeWidgetItem(
                m_list, {QString::number(index + 1), department->BMBH(), department->BMMC(), QStringLiteral("进入")});
            row->setForeground(3, QColor(Look::Accent));
        }
        m_list->setCurrentItem(m_list->topLevelItem(0));
        m_list->setFocus();
        if (ShowModal() != mrOk)
            return {};
        return departments->Item(m_list->indexOfTopLevelItem(m_list->currentItem()));
    });
}

// Number of the current one

namespace {

class TfrmSetBMBH final : public Tfrm_CustomedDlg {
public:
    TfrmSetBMBH() : Tfrm_CustomedDlg(QStringLiteral("frmSetBMBH")), m_number(new TKRVEdit)
    {
        setWindowTitle(QStringLiteral("多部门编号管理"));
        m_number->setObjectName(QStringLiteral("edtBMBH"));
        m_number->setPlaceholderText(QStringLiteral("请输入3位以内数字"));
        m_number->SetTabOnEnter(false);
        TakeDepartmentNumber(m_number);
        auto *form = new QFormLayout;
        form->addRow(QStringLiteral("部门编号"), m_number);
        auto *layout = new QVBoxLayout(Body());
        layout->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, 2 * Look::Gap);
        layout->setSpacing(2 * Look::Gap);
        layout->addWidget(
            NewNote(QStringLiteral("温馨提示\n1. 您已开通【分部门申报】功能，请输入当前部门的编号。\n2. "
                                   "部门编号不可重复，可从右上角的"
                                   "【单位管理】中维护。\n3. "
                                   "一个纳税人在一个税款所属期内，只能由一个部门进行综合所得申报，否则将会造成收入重复"
                                   "累计，产生多算税款情况。")));
        layout->addLayout(form);
        layout->addStretch();
        SetBodySize({582, 230});
        connect(AddButton("btnOK", QStringLiteral("确定")), &QAbstractButton::clicked, this, &TfrmSetBMBH::Save);
        connect(AddButton("btnLater", QStringLiteral("以后设置"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked,
                this, &QDialog::reject);
        m_number->setFocus();
    }

private:
    void Save()
    {
        const QString number = m_number->text().trimmed();
        if (const QString fault = DepartmentNumberFault(number); !fault.isEmpty())
            return void(Refuse(m_number, fault));
        if (Store(GlobalKjywrInfo(), Columns(number, number, QStringLiteral("1"))))
            accept();
    }

    TKRVEdit *m_number;
};

} // namespace

bool TFrmAddCompanyBMXX::SetNumber()
{
    return Guarded("TFrmAddCompanyBMXX.SetNumber", nullptr, false, [] { return TfrmSetBMBH().ShowModal() == mrOk; });
}
