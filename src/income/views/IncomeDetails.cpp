#include "IncomeDetails.h"

#include "RowChange.h"
#include "controls/fields/KRVEdit.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/forms/Handlers.h"
#include "controls/style/Look.h"
#include "frame/Error.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/income/IIncomeItemManager.h"
#include "interfaces/income/IIncomeRow.h"

#include <QGridLayout>
#include <QJsonArray>
#include <QJsonDocument>
#include <QLabel>

namespace {

constexpr int FormWidth = 640;
constexpr int FieldWidth = 150;

struct Field {
    const char *property; // entered; the others are sums
    const char *control;
    const char *caption;
    const char *unit;
};
constexpr Field Fields[] = {
    {"", "edtTS", "收入所属工作期间公历天数：", "天"}, {"", "edtSRE", "收入总额：", "元"},
    {"JNTS", "edtJNTS", "境内工作天数：", "天"},       {"JNZF", "edtJNZF", "境内支付：", "元"},
    {"JWTS", "edtJWTS", "境外工作天数：", "天"},       {"JWZF", "edtJWZF", "境外支付：", "元"},
};

class TfrmSREDetailsEdit final : public Tfrm_CustomedDlg {
public:
    TfrmSREDetailsEdit(IIncomeItemManager &manager, IIncomeRow &row);

private:
    void AddPerson(QGridLayout &grid) const;
    void AddFields(QGridLayout &grid);
    void Read();
    void ShowDetails();
    void ShowSums();
    bool Check();
    void ClearFindings()
    {
        for (const Field &field : Fields)
            Edit(field.control).SetCustomedHintText({});
    }
    void Save();

    TKRVEdit &Edit(const char *name) const { return *Body()->findChild<TKRVEdit *>(QString::fromLatin1(name)); }

    IIncomeRow &m_row;
    Ref<IIncomeRow> m_copy;
};

TfrmSREDetailsEdit::TfrmSREDetailsEdit(IIncomeItemManager &manager, IIncomeRow &row)
    : Tfrm_CustomedDlg(QStringLiteral("frmSREDetailsEdit")), m_row(row)
{
    setWindowTitle(QStringLiteral("境内外所得明细填写"));
    if (manager.NewTaxItem(m_copy) != 0)
        throw Error(QStringLiteral("创建TaxItemManager.NewTaxItem所得项目[%1]对象失败！").arg(row.SDXM()));
    m_copy->AssignFrom(&row);
    m_copy->SetNsr(row.GetNsr());

    auto *const grid = new QGridLayout(Body());
    grid->setContentsMargins(Look::Margin, Look::Gap, Look::Margin, Look::Gap);
    grid->setVerticalSpacing(Look::Gap);
    AddPerson(*grid);
    AddFields(*grid);
    SetBodySize(grid->sizeHint().expandedTo({FormWidth, 0}));
    connect(AddButton("btnSave", QStringLiteral("确定")), &QAbstractButton::clicked, this,
            [this] { Handle("TfrmSREDetailsEdit.btnSaveClick", [this] { Save(); }); });
    connect(AddButton("btnCancel", QStringLiteral("取消"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked, this,
            &QDialog::reject);
    ShowDetails();
    Edit("edtJNTS").setFocus();
}

void TfrmSREDetailsEdit::AddPerson(QGridLayout &grid) const
{
    const QString date = QStringLiteral("yyyy.MM.dd");
    const std::pair<const char *, QString> texts[] = {
        {"工号：", m_copy->GH()},
        {"姓名：", m_copy->XM()},
        {"证件类型：", GetZZLXCodeDict()->GetNameByCode(m_copy->ZZLX())},
        {"证件号码：", m_copy->ZZHM()},
        {"所得期间起：", m_copy->QSRQ().toString(date)},
        {"所得期间止：", m_copy->ZZRQ().toString(date)},
    };
    int cell = 0;
    for (const auto &[caption, text] : texts) {
        auto *const label = new QLabel(QString::fromUtf8(caption));
        label->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
        label->setMinimumHeight(Look::ControlHeight);
        grid.addWidget(label, cell / 2, cell % 2 * 3);
        grid.addWidget(new QLabel(text), cell / 2, cell % 2 * 3 + 1, 1, 2);
        ++cell;
    }
}

void TfrmSREDetailsEdit::AddFields(QGridLayout &grid)
{
    int cell = 6;
    for (const Field &field : Fields) {
        auto *const edit = new TKRVEdit;
        edit->setObjectName(QString::fromLatin1(field.control));
        edit->setMinimumWidth(FieldWidth);
        edit->setAlignment(Qt::AlignRight);
        SetAmountInput(*edit, true);
        edit->setMaxLength(12);
        const bool isSum = !*field.property;
        edit->setReadOnly(isSum);
        edit->setFocusPolicy(isSum ? Qt::NoFocus : Qt::StrongFocus);
        if (isSum)
            edit->SetSideLines({});
        else
            connect(edit, &QLineEdit::textEdited, this, [this] {
                Handle("TfrmSREDetailsEdit.edtJNTSExit", [this] {
                    ClearFindings(); // two fields can share one
                    Read();
                    ShowSums();
                });
            });
        auto *const label = new QLabel(QString::fromUtf8(field.caption));
        label->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
        grid.addWidget(label, cell / 2, cell % 2 * 3);
        grid.addWidget(edit, cell / 2, cell % 2 * 3 + 1);
        grid.addWidget(new QLabel(QString::fromUtf8(field.unit)), cell / 2, cell % 2 * 3 + 2);
        ++cell;
    }
}

void TfrmSREDetailsEdit::Read()
{
    for (const Field &field : Fields) {
        if (*field.property)
            m_copy->SetPropValueByName(QString::fromLatin1(field.property), Edit(field.control).NumberText());
    }
    if (m_copy->CalcTax({}) != 0)
        GlobalUIService()->ShowInfo(m_copy->GetErrorInfo()->GetMessage());
}

void TfrmSREDetailsEdit::ShowDetails()
{
    for (const Field &field : Fields) {
        if (*field.property)
            Edit(field.control).SetNumberText(m_copy->GetPropValueByName(QString::fromLatin1(field.property)));
    }
    ShowSums();
}

void TfrmSREDetailsEdit::ShowSums()
{
    const auto amount = [this](const char *edit) { return Money::FromDouble(Edit(edit).NumberText().toDouble()); };
    Edit("edtTS").SetNumberText((amount("edtJNTS") + amount("edtJWTS")).ToText());
    Edit("edtSRE").SetNumberText((amount("edtJNZF") + amount("edtJWZF")).ToText());
}

// Only what stands on this form holds it; the row itself is checked when it is saved.
bool TfrmSREDetailsEdit::Check()
{
    ClearFindings();
    QString property;
    m_copy->SetErrorMsg({});
    if (m_copy->Verify(property, {}) == 0)
        return true;
    const QJsonArray findings = QJsonDocument::fromJson(m_copy->ErrorMsg().toUtf8()).array();
    if (findings.isEmpty()) {
        LogMessage(QStringLiteral("[TfrmSREDetailsEdit.DoSetVerifyInfos]后台无有效的组织错误信息"));
        GlobalUIService()->ShowInfo(QStringLiteral("错误信息不明确，请确认！"));
        return true;
    }
    TKRVEdit *first = nullptr;
    for (const QJsonValue &finding : findings) {
        if (finding[QLatin1String("Type")].toString() == QLatin1String("Hint"))
            continue; // it is asked when the row is saved
        for (const Field &field : Fields) {
            if (!*field.property || finding[QLatin1String("PropName")].toString() != QLatin1String(field.property))
                continue;
            Edit(field.control).SetCustomedHintText(finding[QLatin1String("ErrorMsg")].toString());
            first = first ? first : &Edit(field.control);
        }
    }
    if (first)
        first->setFocus();
    return !first;
}

void TfrmSREDetailsEdit::Save()
{
    Read();
    if (!Check())
        return;
    m_row.AssignFrom(m_copy.Get());
    GlobalUIService()->ShowInfo(QStringLiteral("修改成功！"));
    accept();
}

} // namespace

bool ShowSREDetailsEdit(IIncomeItemManager &manager, IIncomeRow &row)
{
    return Guarded("ShowSREDetailsEdit", nullptr, false,
                   [&] { return TfrmSREDetailsEdit(manager, row).ShowModal() == QDialog::Accepted; });
}
