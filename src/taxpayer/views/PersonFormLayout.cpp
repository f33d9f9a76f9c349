/*
 * Builds the entry form for one person as a grid of caption and field pairs, with other fields for
 * a foreigner than for a resident. The constructor fixes how many pairs go side by side and then
 * adds the groups from top to bottom; AddCell takes the next free place in m_grid, so the order of
 * the calls is the order on the screen. Bind creates a control from its kind and records it in
 * m_bindings, FillList gives the combo boxes their entries, and the rules between fields are
 * connected last.
 */
#include "PersonForm.h"
#include "Public.h"
#include "controls/fields/IntelligentSearch.h"
#include "controls/fields/KRVCheckBox.h"
#include "controls/fields/KRVCheckListEdit.h"
#include "controls/fields/KRVComboBox.h"
#include "controls/fields/KRVDateEdit.h"
#include "controls/fields/KRVEdit.h"
#include "controls/fields/KRVLabel.h"
#include "controls/fields/KRVSpeedButton.h"
#include "controls/fields/VertListControl.h"
#include "controls/forms/Places.h"
#include "controls/style/Look.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "interfaces/frame/IColumnInfos.h"

#include <QGridLayout>
#include <QGuiApplication>
#include <QLabel>
#include <QScreen>

// How the form is put together, and what its lists offer.

namespace {

constexpr int Columns = 3; // of a caption and a field each
constexpr int NarrowScreen = 1000; // has room for one less
// Three letters and then Edt, as in cbbEdtZZLX, whose column is ZZLX. The code also adds this
// number to a plain char pointer, so a shorter name would be read past its end.
constexpr int PrefixLength = 6; // of a control's name; its column follows
constexpr int LeastWidth = 130; // of a field
const QString PleaseChoose = QStringLiteral("－请选择－");

int ColumnsOnScreen()
{
    const QScreen *const screen = QGuiApplication::primaryScreen();
    // Without a primary screen the form takes three columns. A width of 999 gives two, a width of
    // 1000 gives three.
    return screen && screen->availableGeometry().width() < NarrowScreen ? Columns - 1 : Columns;
}

QHBoxLayout *LineOf(QWidget &cell)
{
    auto *const line = new QHBoxLayout(&cell);
    line->setContentsMargins(0, 0, 0, 0);
    line->setSpacing(Look::Gap);
    return line;
}

// Null is a normal answer and makes FillList add no items. ZZLX and SFKCJCFY aren't here because
// FillList serves them before it asks.
Ref<IBaseCodeDict> DictionaryOf(const QString &column)
{
    if (column == QLatin1String("XB"))
        return GetNSRXBCodeDict();
    if (column == QLatin1String("XL"))
        return GetXELICodeDict();
    if (column == QLatin1String("ZW"))
        return GetZIWUCodeDict();
    if (column == QLatin1String("RZSGLX"))
        return GetRZSGCYLXCodeDict();
    return column == QLatin1String("RZNDJYQK") ? GetRZNDJYQKCodeDict() : nullptr;
}

} // namespace

PersonForm::PersonForm(IColumnInfos *columns, bool foreign)
    : m_columns(columns), m_foreign(foreign), m_across(ColumnsOnScreen()), m_grid(new QGridLayout(this))
{
    m_grid->setContentsMargins(Look::Margin, Look::Gap, Look::Margin, Look::Gap);
    m_grid->setHorizontalSpacing(Look::Gap);
    m_grid->setVerticalSpacing(Look::Gap);
    // Captions stand in the even grid columns and fields in the odd ones: three pairs make columns
    // 0 to 5, of which 1, 3 and 5 share the spare width.
    for (int column = 0; column < m_across; ++column)
        m_grid->setColumnStretch(2 * column + 1, 1);

    // The group starts without fields because the status, which isn't a Field, has to come first.
    AddGroup("基本信息", {});
    AddStatus();
    AddFields({{"cbbEdtZZLX", Choice}, {"edtEdtZZHM", Text, 30}, {"edtEdtXM", Text, 150}, {"cbbEdtGJ", Country}});
    if (foreign)
        AddFields({{"cbbEdtWJR_QTZZLX", Choice},
                   {"edtEdtWJR_QTZZHM", Text, 30},
                   {"cbbEdtWJR_CSGJ", Country},
                   {"edtEdtWJR_XM", Text, 150}});
    AddFields({{"cbbEdtXB", Choice}, {"dtpEdtCSNY", Date}, {"cbbEdtXL", Choice}, {"edtEdtNSRSBH", Text}});
    AddSpecialCases();
    AddFields({{"edtEdtCJZH", Text, 22}, {"edtEdtLSZH", Text, 32}, {"edtEdtBZ", Text, 250, foreign ? 2 : Columns}});

    AddGroup("联系方式", {{"edtEdtLXDH", Text, 11}, {"edtEdtDZYX", Text, 60}});
    AddAddress("vlcEdtJCJZD_SHENG", "edtEdtJCJZD_XXDZ");
    AddAddress("vlcEdtLXDZ_SHENG", "edtEdtLXDZ_XXDZ");
    AddFields({{"cbbEdtKHYH", Bank}, {"vlcEdtKHYH_SHENG", Province}, {"edtEdtYHZH", Text, 30}});
    if (!foreign)
        AddAddress("vlcEdtHJSZD_SHENG", "cbbEdtHJSZD_XXDZ");

    AddGroup(foreign ? "任职受雇和出入境信息" : "任职受雇从业信息",
             {{"cbbEdtRZSGLX", Choice}, {"dtpEdtRZSGRQ", Date}, {"dtpEdtLZRQ", Date}});
    if (foreign)
        AddFields({{"edtEdtWJR_SSSY", Reasons}, {"dtpEdtWJR_SCRJSJ", Date}, {"dtpEdtWJR_YJLJSJ", Date}});
    AddFields({{"cbbEdtSFKCJCFY", Choice}, {"cbbEdtRZNDJYQK", Choice}, {"edtEdtGH", Text}, {"cbbEdtZW", Choice}});
    AddGroup("投资信息", {{"edtEdtGRTZE", Number, 2}, {"edtEdtGRTZBL", Number, 4}});
    // Comes after the last field, since the controls are created along the way and don't exist
    // before.
    ConnectRules();
}

QString PersonForm::Caption(const char *column) const
{
    if (m_foreign && qstrcmp(column, "XM") == 0)
        return QStringLiteral("证件姓名");
    return m_columns->CaptionOfPropName(QLatin1String(column));
}

void PersonForm::AddGroup(const char *caption, std::initializer_list<Field> fields)
{
    auto *const heading = new QLabel(QString::fromUtf8(caption));
    heading->setFont(Look::Font(14, true));
    heading->setProperty("Tag", 1); // has no help of its own
    heading->setMinimumHeight(Look::ControlHeight);
    m_grid->addWidget(heading, m_grid->rowCount(), 0, 1, -1);
    // The heading has made the grid one row longer, so this adds a further, empty row. AddCell
    // takes that as the last row and finds its first place free.
    m_grid->setRowMinimumHeight(m_grid->rowCount(), Look::ControlHeight); // where the fields start
    AddFields(fields);
}

// Returns the label so that callers can name it or change its text. A cell that doesn't fit into
// the rest of the last row moves to a new one, and the gap stays empty, because later calls look
// at the last row alone.
QLabel *PersonForm::AddCell(const QString &caption, QWidget *cell, int span)
{
    span = std::min(span, m_across);
    // The next free place of the last row, or a new row.
    int row = m_grid->rowCount() - 1;
    int column = 0;
    // A wide field also covers the caption columns within its span, so the even columns tell
    // enough: a span of 2 from column 0 fills grid columns 1 to 3, and column 2 counts as taken.
    while (column < m_across && m_grid->itemAtPosition(row, 2 * column))
        ++column;
    // With three across and one taken, a span of 2 gives 1 + 2 = 3 and fits; a span of 3 gives 4
    // and starts a new row.
    if (column + span > m_across) {
        ++row;
        column = 0;
    }
    auto *const label = new QLabel(caption + QStringLiteral("："));
    label->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    m_grid->addWidget(label, row, 2 * column);
    // A span of 3 pairs is 6 grid columns less the caption's own, so the field covers 5.
    m_grid->addWidget(cell, row, 2 * column + 1, 1, 2 * span - 1);
    return label;
}

// XM and YHZH share their cell with a second widget, so the control and the cell it stands in can
// differ. The binding and the label's buddy refer to the control.
void PersonForm::AddFields(std::initializer_list<Field> fields)
{
    for (const Field &field : fields) {
        QWidget *const control = Bind(field);
        QWidget *cell = control;
        if (field.control == QLatin1String("edtEdtXM")) {
            cell = new QWidget;
            QHBoxLayout *const line = LineOf(*cell);
            m_rareCharacters = new TKRVLabel(QStringLiteral("生僻字"));
            m_rareCharacters->setObjectName(QStringLiteral("labSPZ"));
            m_rareCharacters->setProperty("Tag", 1);
            m_rareCharacters->SetIsLink(true);
            m_rareCharacters->hide();
            line->addWidget(control, 1);
            line->addWidget(m_rareCharacters);
        } else if (field.control == QLatin1String("edtEdtYHZH")) {
            cell = WithState(*control);
        }
        QLabel *const label = AddCell(Caption(field.control + PrefixLength), cell, field.span);
        // Bind has just appended this field's binding, so back() is still its own; nothing in
        // between may bind another control. The label joins it late because AddCell creates it.
        label->setObjectName(QStringLiteral("lbl") + m_bindings.back().column);
        label->setBuddy(control);
        m_bindings.back().label = label;
    }
}

QWidget *PersonForm::WithState(QWidget &account)
{
    auto *const cell = new QWidget;
    QHBoxLayout *const line = LineOf(*cell);
    m_bankCard = new QLabel;
    m_bankCard->setObjectName(QStringLiteral("imgYHZH_YZZT"));
    m_bankCard->hide();
    line->addWidget(&account, 1);
    line->addWidget(m_bankCard);
    return cell;
}

// The two buttons don't go through Bind, so the status has no entry in m_bindings. Their texts
// come from the dictionary by the codes 0 and 1.
void PersonForm::AddStatus()
{
    auto *const cell = new QWidget;
    QHBoxLayout *const line = LineOf(*cell);
    const Ref<INSRZTCodeDict> states = GetNSRZTCodeDict();
    const auto add = [&](const char *name, const char *code) {
        auto *const button = new TKRVSpeedButton(states->GetNameByCode(QLatin1String(code)));
        button->setObjectName(QLatin1String(name));
        button->SetButtonKind(TKRVSpeedButton::mbkCancel);
        line->addWidget(button, 1);
        return button;
    };
    m_normal = add("btnZC", "0");
    m_abnormal = add("btnFZC", "1");
    for (TKRVSpeedButton *button : {m_normal, m_abnormal})
        button->SetGroupIndex(1);
    QLabel *const label = AddCell(Caption("NSRZT"), cell);
    label->setObjectName(QStringLiteral("lblNSRZT"));
    // Replaces the plain caption that AddCell has set by the marked one.
    label->setText(CaptionText(Caption("NSRZT"), true));
}

void PersonForm::AddSpecialCases()
{
    auto *const cell = new QWidget;
    QHBoxLayout *const line = LineOf(*cell);
    for (const char *control : {"chbEdtSFCJ", "chbEdtSFLS", "chbEdtSFGL"}) {
        auto *const box = static_cast<TKRVCheckBox *>(Bind({control, Tick}));
        box->setText(Caption(control + PrefixLength).remove(QStringLiteral("是否")));
        line->addWidget(box);
    }
    line->addStretch();
    AddCell(QStringLiteral("是否存在以下情形"), cell);
}

// Four levels to pick from, and the rest of the line for the details.
void PersonForm::AddAddress(const char *region, const char *details)
{
    auto *const cell = new QWidget;
    QHBoxLayout *const line = LineOf(*cell);
    line->addWidget(Bind({region, Address}), 1);
    // The cast relies on the kind Text, for which Bind makes a TKRVEdit. The name doesn't matter:
    // cbbEdtHJSZD_XXDZ is such an edit too.
    auto *const edit = static_cast<TKRVEdit *>(Bind({details, Text, 80}));
    edit->setPlaceholderText(QStringLiteral("详细地址"));
    line->addWidget(edit, 1);
    const char *const column = region + PrefixLength;
    // The caption is cut at its first bracket, since the cell holds the whole address; one without
    // a bracket stays as it is.
    AddCell(Caption(column).section(u'(', 0, 0), cell, Columns)->setObjectName("lbl" + QLatin1String(column));
}

// Creates and records a control but leaves placing it to the caller. The kind fixes the class,
// which callers cast to, and the meaning of limit: decimal places for Number, the greatest length
// for Text, where 0 sets none.
QWidget *PersonForm::Bind(const Field &field, QLabel *label)
{
    const QString name = QLatin1String(field.control);
    const QString column = name.mid(PrefixLength);
    const auto make = [&]() -> QWidget * {
        switch (field.kind) {
        case Choice: {
            auto *const box = new TKRVComboBox;
            FillList(*box, column);
            return box;
        }
        case Country:
        case Bank: {
            auto *const search = new TIntelligentSearch;
            search->SetExtraTag(column);
            search->setPlaceholderText(PleaseChoose);
            const QString names =
                field.kind == Bank ? GetBanksCodeDict()->GetValidNames() : GetGJDQCodeDict()->GetShortNameList();
            for (const QString &entry : names.split(QStringLiteral("\r\n"), Qt::SkipEmptyParts))
                search->AddItem(entry);
            return search;
        }
        case Date: {
            auto *const date = new TKRVDateEdit;
            date->SetDateFmt(QStringLiteral("yyyy-mm-dd"));
            return date;
        }
        case Tick:
            return new TKRVCheckBox;
        case Address:
        case Province: {
            auto *const picker = new TVertListControl;
            picker->setPlaceholderText(PleaseChoose);
            const bool whole = field.kind == Address;
            // An Address asks for the places below whatever is chosen. A Province does so while
            // nothing is chosen and then returns an empty string, so there is nothing to pick
            // below the first level.
            picker->OnListClick = [whole](const QStringList &chosen) {
                return whole || chosen.isEmpty() ? PlacesBelow(chosen) : QString();
            };
            return picker;
        }
        case Reasons: {
            auto *const list = new TKRVCheckListEdit;
            list->SetItems(GetSSSYCodeDict()->GetNameList().split(QStringLiteral("\r\n"), Qt::SkipEmptyParts));
            list->setPlaceholderText(PleaseChoose);
            return list;
        }
        case Number:
        case Text:
            break;
        }
        auto *const edit = new TKRVEdit;
        if (field.kind == Number) {
            edit->SetInputStyle(TKRVEdit::ISNumber);
            edit->SetDecimalLength(field.limit);
        } else if (field.limit > 0) {
            edit->setMaxLength(field.limit);
        }
        return edit;
    };
    QWidget *const control = make();
    control->setObjectName(name);
    control->setMinimumWidth(field.kind == Tick ? 0 : LeastWidth);
    m_bindings.push_back({field, column, control, label});
    return control;
}

// Names and codes are set as two lists that have to stay in step, so a prompt among the names
// needs an empty code beside it. A column without a dictionary, such as WJR_QTZZLX, gets no items
// here.
void PersonForm::FillList(TKRVComboBox &box, const QString &column) const
{
    const QString newLine = QStringLiteral("\r\n");
    if (column == QLatin1String("ZZLX")) {
        const Ref<IZZLXCodeDict> documents = GetZZLXCodeDict();
        box.SetItems(GetBaseFuncs()->AddPleaseSelect(m_foreign ? documents->GetNonIdCardNameList()
                                                               : documents->GetDefaultName()));
        // Item 0 is the prompt and gets no code.
        for (int index = 1; index < box.count(); ++index)
            box.setItemData(index, documents->GetCodeByName(box.itemText(index)));
        // A foreigner starts at the prompt and has to choose; otherwise the default document, item
        // 1, is chosen already.
        box.setCurrentIndex(m_foreign ? 0 : 1);
        return;
    }
    if (column == QLatin1String("SFKCJCFY")) {
        box.SetItems(GetSIFUCodeDict()->GetYesNoList());
        box.SetRelateItems(QStringLiteral("1\r\n0"));
    } else if (const Ref<IBaseCodeDict> dictionary = DictionaryOf(column)) {
        const bool hasPrompt = dictionary->GetNameList().startsWith(PleaseChoose);
        box.SetItems(hasPrompt ? dictionary->GetNameList()
                               : GetBaseFuncs()->AddPleaseSelect(dictionary->GetNameList()));
        // Names A and B with codes 1 and 2 become prompt, A, B against empty, 1, 2. Where the
        // names bring the prompt themselves, the code list is taken to have an entry for it.
        box.SetRelateItems(hasPrompt ? dictionary->GetCodeList() : newLine + dictionary->GetCodeList());
    }
    box.setCurrentIndex(0);
}
