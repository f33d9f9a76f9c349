/*
 * Builds editable lists of deduction rows from column tables: one table entry decides what a cell
 * shows, when it opens and which editor it gets. An edit goes from the editor through TakeValue,
 * which tries it on a copy of the row, verifies it and lets the row take over the copy only at the
 * end. Adding and deleting first close an open editor, then change the row list, show it again and
 * report the change. TGridForm stacks such grids over a header of its own, so Load must run before
 * anything is edited and WriteBack hands the header on.
 */
#include "RowGrid.h"

#include "Addresses.h"
#include "controls/fields/IntelligentSearch.h"
#include "controls/fields/KRVComboBox.h"
#include "controls/fields/KRVEdit.h"
#include "controls/fields/KRVSpeedButton.h"
#include "controls/fields/VertListControl.h"
#include "controls/forms/Handlers.h"
#include "controls/grid/VstUtils.h"
#include "controls/style/Look.h"
#include "deductions/common/Papers.h"
#include "frame/Dates.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"

#include <QBoxLayout>
#include <QLabel>
#include <QTimer>
#include <QTreeView>

namespace {

const QString PleaseChoose = QStringLiteral("－请选择－");
// The YZZT value that CellText shows as 验证通过; IsOpen locks the cells of a confirmed person by it.
constexpr int Verified = 1;

void ShowInfo(const QString &message)
{
    GlobalUIService()->ShowInfo(message);
}

// A code picked from a list, or from a long one by typing a part of its name. OnNewText gets the code.
class TCodePick final : public TPropertyEditLink {
public:
    // The kind of editor settles which of the two popup handlers matters. Only the plain list
    // selects the current code; the search gets nothing but names.
    TCodePick(QList<Codes::Entry> entries, const QString &code, bool isLong)
        : TPropertyEditLink(isLong ? etSearch : etList), m_entries(std::move(entries))
    {
        OnComboPopup = [this, code](TKRVComboBox &list, const TVSTCell &) {
            list.addItem(PleaseChoose, QString());
            for (const Codes::Entry &entry : m_entries)
                list.addItem(entry.name, entry.code);
            // findData gives -1 for a code that isn't in the list, for instance one filtered out
            // by the document; std::max turns that into 0, the entry that asks to choose.
            list.setCurrentIndex(std::max(0, list.findData(code)));
        };
        OnSearchPopup = [this](TIntelligentSearch &search, const TVSTCell &) {
            for (const Codes::Entry &entry : m_entries)
                search.AddItem(entry.name);
        };
    }

    QString GetEditorText() const override
    {
        if (const auto *const list = qobject_cast<TKRVComboBox *>(Editor()))
            return list->currentData().toString();
        // The search editor knows only the name, so the code is looked up by exact match. Text
        // that matches no entry gives an empty code, which TakeValue handles like an emptied cell.
        const QString name = qobject_cast<TIntelligentSearch *>(Editor())->ContentText();
        for (const Codes::Entry &entry : m_entries) {
            if (entry.name == name)
                return entry.code;
        }
        return {};
    }

private:
    const QList<Codes::Entry> m_entries;
};

// OnNewText gets the four codes with a slash between.
class TAddressEdit final : public TPropertyEditLink {
public:
    TAddressEdit() : TPropertyEditLink(etCustom) { }

    QWidget *PrepareEdit(QWidget *parent) override
    {
        auto *const field = new TVertListControl(parent);
        Addresses::Show(*As<IKRV_ZXFJKC_SBMXB>(Cell().Row), *field);
        return field;
    }
    QString GetEditorText() const override
    {
        // TakeValue splits this text at the slash again, so both places must keep to the same
        // separator.
        return PlaceCodes(*qobject_cast<TVertListControl *>(Editor())).join(u'/');
    }
};

QString DayText(const QDate &date, const char *format)
{
    return HasDate(date) ? date.toString(QLatin1String(format)) : QString();
}

QDate DateOf(const IKRV_ZXFJKC_SBMXB &row, const char *property)
{
    return PropertyText::ToDate(row.GetPropValueByName(QLatin1String(property)));
}

} // namespace

// The grid keeps a reference to kind, not a copy, so the kind and the columns its span points to
// must outlive the grid.
TRowGrid::TRowGrid(const TRowKind &kind, const QString &title, const char *add, const char *remove)
    : m_kind(kind), m_add(new TKRVSpeedButton(QStringLiteral("新增"))),
      m_delete(new TKRVSpeedButton(QStringLiteral("删除")))
{
    auto *const layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(Look::Gap);
    auto *const line = new QHBoxLayout;
    line->setSpacing(Look::Gap);
    if (!title.isEmpty()) {
        auto *const heading = new QLabel(title);
        heading->setFont(Look::Font(14, true));
        line->addWidget(heading);
    }
    line->addStretch();
    m_add->setObjectName(QLatin1String(add));
    m_add->SetButtonKind(TKRVSpeedButton::mbkClose);
    m_delete->setObjectName(QLatin1String(remove));
    m_delete->SetButtonKind(TKRVSpeedButton::mbkClose);
    line->addWidget(m_add);
    line->addWidget(m_delete);
    layout->addLayout(line);
    auto *const panel = new QWidget;
    layout->addWidget(panel, 1);
    m_grid = new TVSTGridViewer(panel);
    TVstUtils::InitVst(m_grid, false, false);
    m_grid->SetAllowSort(false);
    // A blank row is made just to ask which columns it lacks. The stars therefore show what a
    // fresh row needs and don't follow later input; columns that can't be edited get none.
    const QStringList needed = m_kind.newRow()->MissingColumns();
    for (const TRowColumn &column : m_kind.columns) {
        const bool isMust = column.condition != TRowColumn::Never && needed.contains(QLatin1String(column.property));
        // Every entry becomes a grid column, in the same order, because ColumnOf uses the grid's
        // column number as an index into m_kind.columns.
        m_grid->Columns.Add({.Caption = (isMust ? QStringLiteral("*") : QString()) + QString::fromUtf8(column.caption),
                             .PropName = QLatin1String(column.property),
                             .Width = column.width,
                             .Editable = column.condition != TRowColumn::Never,
                             .SortType = stNone});
    }
    m_grid->BuildColumns();
    m_grid->SetEmptyText(QStringLiteral("点击【新增】添加一条信息"));
    m_grid->OnGetText = [this](const TVSTCell &cell) { return CellText(cell); };
    m_grid->OnCreateEditor = [this](const TVSTCell &cell) { return NewEditor(cell); };
    m_grid->OnNewText = [this](const TVSTCell &cell, const QString &value) { return TakeValue(cell, value); };
    connect(m_add, &QAbstractButton::clicked, this, [this] { Handle("btnAddClick", [this] { Add(); }); });
    connect(m_delete, &QAbstractButton::clicked, this, [this] { Handle("btnDeleteClick", [this] { Delete(); }); });
}

// Header and rows are kept as plain pointers and must stay alive while the grid shows them. When
// the taxpayer collected the data, adding is barred but deleting stays enabled: Delete still
// removes rows without a JLID.
void TRowGrid::Show(IKRV_ZXFJKC_SBZB *header, IItems *rows, EditMode mode)
{
    m_header = header;
    m_rows = rows;
    m_mode = mode;
    m_grid->SetEditable(mode != EditMode::Browse);
    m_add->setEnabled(mode != EditMode::Browse && !header->IsCollectedByTaxpayer());
    m_delete->setEnabled(mode != EditMode::Browse);
    Refresh();
}

void TRowGrid::Refresh()
{
    m_grid->SetRows(m_rows);
}

// Add, Delete and TGridForm::Leave go no further when this is false.
bool TRowGrid::EndEdit()
{
    return m_grid->EndEdit();
}

void TRowGrid::TakeFocus()
{
    // An empty list has no cell to go to, so the focus goes to the add button if that can be used.
    if (m_grid->RowCount() == 0 && m_add->isEnabled())
        m_add->setFocus();
    else
        m_grid->Main()->setFocus();
}

const TRowColumn &TRowGrid::ColumnOf(const TVSTCell &cell) const
{
    // There is no range check: cell.Column must lie between 0 and the number of columns less one.
    return m_kind.columns[static_cast<size_t>(cell.Column)];
}

QString TRowGrid::CellText(const TVSTCell &cell) const
{
    const TRowColumn &column = ColumnOf(cell);
    const IKRV_ZXFJKC_SBMXB &row = RowOf(cell);
    const QString value = row.GetPropValueByName(QLatin1String(column.property));
    switch (column.show) {
    case TRowColumn::Text:
        return value;
    case TRowColumn::Code:
        return Codes::NameOf(m_kind.ListOf(column), value);
    case TRowColumn::Ratio: {
        // The fraction is cut off, and text that is no number counts as 0. So "50.0" shows 50,
        // while "0" and an empty value both show the request to choose.
        const int percent = static_cast<int>(value.toDouble());
        return percent == 0 ? PleaseChoose : QString::number(percent);
    }
    case TRowColumn::Amount:
        return value;
    case TRowColumn::Day:
        return DayText(DateOf(row, column.property), "yyyy-MM-dd");
    case TRowColumn::MonthStart:
    case TRowColumn::MonthEnd:
        return DayText(DateOf(row, column.property), "yyyy-MM");
    case TRowColumn::Address:
        return Addresses::TextOf(row);
    case TRowColumn::Line:
        // The position in the grid, counted from 1; it isn't stored, so the numbers close up after
        // a row is removed.
        return QString::number(cell.Index.row() + 1);
    case TRowColumn::Source:
        return row.CJLY() == QLatin1String("0") ? QStringLiteral("纳税人") : QStringLiteral("扣缴义务人");
    case TRowColumn::Identity: {
        static const QStringList states = {QStringLiteral("未验证"), QStringLiteral("验证通过"),
                                           QStringLiteral("验证不通过")};
        // value() gives an empty text for a state outside 0 to 2 instead of failing.
        return states.value(row.YZZT());
    }
    case TRowColumn::State:
        return row.StateText();
    case TRowColumn::Changed:
        return row.GXSJ().left(10);
    }
    return {};
}

bool TRowGrid::IsOpen(const IKRV_ZXFJKC_SBMXB &row, const TRowColumn &column) const
{
    // These locks hold for the whole row, whatever the column says. Only rows with CJLY "1" open,
    // and under a header collected by the taxpayer only those without a JLID. Add sets CJLY to "1"
    // for this reason.
    if (m_mode == EditMode::Browse || row.CJLY() != QLatin1String("1")
        || (m_header->IsCollectedByTaxpayer() && !row.JLID().isEmpty()))
        return false;
    // Kinds without a document column get an empty type here, which makes NotFromCard true.
    const QString paper =
        m_kind.Person().type ? row.GetPropValueByName(QLatin1String(m_kind.Person().type)) : QString();
    const bool isVerified = row.YZZT() == Verified;
    switch (column.condition) {
    case TRowColumn::Never:
        return false;
    case TRowColumn::Always:
        return true;
    case TRowColumn::NotVerified:
        return !isVerified;
    case TRowColumn::NotFromCard:
        return paper != QLatin1String("201");
    case TRowColumn::WithChoice:
        // A country that follows from the document alone isn't open to choice.
        return !isVerified && Papers::CountryOf(paper).isEmpty();
    case TRowColumn::Unnamed:
        return Papers::NeedsRemark(paper);
    case TRowColumn::OfPerson:
        return row.CZFLX() != GetCZFLXCodeDict()->GetOrgLessorCode();
    }
    return false;
}

static std::unique_ptr<TVSTEditLink> NewCodePick(const IKRV_ZXFJKC_SBMXB &row, const TRowColumn &column, CodeList list,
                                                 const char *paperColumn, const QString &year)
{
    const QString code = row.GetPropValueByName(QLatin1String(column.property));
    QList<Codes::Entry> entries = Codes::Of(list);
    bool isLong = list == CodeList::Country || list == CodeList::City;
    // The condition tells two uses of the country list apart: here the whole list is kept and only
    // reordered, in the next branch the person's document cuts it down.
    if (list == CodeList::Country && column.condition == TRowColumn::Always) { // of a school: most are near
        const Ref<IGJDQCodeDict> countries = GetGJDQCodeDict();
        const QStringList near = {countries->GetCode156(), countries->GetCode446(), countries->GetCode344(),
                                  countries->GetCode158()};
        // Entries outside near share the rank 4, and the stable sort keeps their order. For
        // example, X, 446, Y, 156 becomes 156, 446, X, Y.
        std::ranges::stable_sort(entries, {}, [&](const Codes::Entry &entry) {
            const qsizetype place = near.indexOf(entry.code);
            return place < 0 ? near.size() : place;
        });
    } else if (list == CodeList::Country) {
        const QString paper = row.GetPropValueByName(QLatin1String(paperColumn));
        entries.removeIf([&](const Codes::Entry &entry) { return !Papers::Allow(paper, entry.code); });
    } else if (list == CodeList::Certificate) {
        // The column's own list is only a placeholder: the row's JXJYLX decides which certificates
        // are meant, so this must come before the valid names of the year are fetched.
        list = Codes::CertificatesOf(row.JXJYLX());
        const QStringList valid = (list == CodeList::SkillCertificate ? GetJNRYZYZGCodeDict()->GetValidNameList(year)
                                                                      : GetZYJSRYZYZGCodeDict()->GetValidNameList(year))
                                      .split(QStringLiteral("\r\n"));
        entries = Codes::Of(list);
        // Names are compared, not codes, because the year's list comes as lines of names. One
        // certificate needs a second test, as it counts only in years that accept it.
        entries.removeIf([&](const Codes::Entry &entry) {
            return !valid.contains(entry.name)
                || (entry.code == Codes::GivenUpCertificate && !Codes::IsCertificateAccepted(year));
        });
        isLong = true;
    }
    return std::make_unique<TCodePick>(entries, code, isLong);
}

std::unique_ptr<TVSTEditLink> TRowGrid::NewEditor(const TVSTCell &cell) const
{
    const TRowColumn &column = ColumnOf(cell);
    const IKRV_ZXFJKC_SBMXB &row = RowOf(cell);
    // No editor means that the cell doesn't open. Open tests IsOpen too, before it asks the grid
    // to edit.
    if (!IsOpen(row, column))
        return nullptr;
    switch (column.show) {
    case TRowColumn::Text: {
        auto link = std::make_unique<TPropertyEditLink>(etText);
        link->OnEditorCreated = [](TPropertyEditLink &created) {
            constexpr int longest = 128;
            qobject_cast<TKRVEdit *>(created.Editor())->setMaxLength(longest);
        };
        return link;
    }
    case TRowColumn::Code:
        return NewCodePick(row, column, m_kind.ListOf(column), m_kind.Person().type, m_header->BSND());
    case TRowColumn::Ratio: {
        const QStringList shares = {QStringLiteral("50"), QStringLiteral("100")};
        // Name and code are the same here, so the cell text can serve as the current code: "50"
        // finds its entry, and the request to choose finds none and falls back to the first line.
        return std::make_unique<TCodePick>(QList<Codes::Entry>{{shares[0], shares[0]}, {shares[1], shares[1]}},
                                           CellText(cell), false);
    }
    case TRowColumn::Amount:
        return std::make_unique<TPropertyEditLink>(etAmount);
    case TRowColumn::Day:
        return std::make_unique<TPropertyEditLink>(etDate);
    case TRowColumn::MonthStart:
        return std::make_unique<TPropertyEditLink>(etMonthStart);
    case TRowColumn::MonthEnd:
        return std::make_unique<TPropertyEditLink>(etMonthEnd);
    case TRowColumn::Address:
        return std::make_unique<TAddressEdit>();
    default:
        return nullptr;
    }
}

// What follows from a document before its number or type is looked at.
void TRowGrid::TakeDocument(IKRV_ZXFJKC_SBMXB &row, const QString &property) const
{
    const bool isPaper = m_kind.Person().type && property == QLatin1String(m_kind.Person().type);
    // Other properties have no effect here; the rest runs only for the document's type or number.
    if (!isPaper && !(m_kind.Person().number && property == QLatin1String(m_kind.Person().number)))
        return;
    // An earlier verification was about the former document, so it no longer counts.
    row.SetYZZT(0);
    const QString paper = row.GetPropValueByName(QLatin1String(m_kind.Person().type));
    // A remark is kept only for documents that need one. Otherwise the old text would stay in a
    // cell that IsOpen no longer opens.
    if (isPaper && !Papers::NeedsRemark(paper))
        row.SetBZ({});
    const QString number = row.GetPropValueByName(QLatin1String(m_kind.Person().number));
    QString reason;
    // Only an identity card that passes the check, with result 0, sets the birth date; with any
    // other document or a wrong number the date stays as it was.
    if (m_kind.Person().birth && paper == QLatin1String("201") && GetBaseFuncs()->CheckIDCard(number, reason) == 0)
        row.SetPropValueByName(QLatin1String(m_kind.Person().birth), GetBaseFuncs()->IDCardBirthDate(number));
}

// The cell shows its former value and opens again.
void TRowGrid::Refuse(const TVSTCell &cell, const QString &reason)
{
    ShowInfo(reason);
    // The editor is opened later, from the event loop, when rows may have moved or gone. A
    // persistent index follows such changes and turns invalid if its row is removed.
    const QPersistentModelIndex index = cell.Index;
    // The delay lets the current edit finish before the cell opens again. With m_grid as context,
    // the call is dropped if the grid is destroyed first.
    QTimer::singleShot(0, m_grid, [this, cell = TVSTCell(cell), index]() mutable {
        cell.Index = index;
        if (index.isValid())
            m_grid->EditCell(cell);
    });
}

// Every way out returns true, a refusal too: the value has then been dealt with, and Refuse has
// arranged for the cell to open again.
bool TRowGrid::TakeValue(const TVSTCell &cell, const QString &value)
{
    const TRowColumn &column = ColumnOf(cell);
    const QString property = QLatin1String(column.property);
    IKRV_ZXFJKC_SBMXB &row = RowOf(cell);
    const Ref<IKRV_ZXFJKC_SBMXB> copy = m_kind.newRow();
    copy->AssignFrom(&row);
    if (column.show == TRowColumn::Address) {
        if (!Addresses::Take(value.split(u'/'), *copy))
            return true;
    } else {
        const bool isDate = column.show == TRowColumn::Day || column.show == TRowColumn::MonthStart
            || column.show == TRowColumn::MonthEnd;
        QString text = column.show == TRowColumn::Text ? value.trimmed() : value;
        // Dates and numbers have a value that stands for empty, so they never reach the test for
        // canBeEmptied. Choosing the first line of the ratio list gives "", stored as "0" and
        // shown again as the request to choose.
        if (text.isEmpty() && isDate)
            text = PropertyText::FromDate(PropertyText::ClearedDate);
        if (text.isEmpty() && (column.show == TRowColumn::Ratio || column.show == TRowColumn::Amount))
            text = QStringLiteral("0");
        if (text.isEmpty() && !column.canBeEmptied)
            return true;
        // A setter may throw on text it can't take; the row hasn't been touched by then.
        try {
            copy->SetPropValueByName(property, text);
        } catch (const Error &) {
            return Refuse(cell, QStringLiteral("【%1】不正确，请检查").arg(QString::fromUtf8(column.caption))), true;
        }
        // Both sides are read back through the property, so the comparison is between stored
        // values, not with the typed text. An unchanged value ends here without marking anything
        // as changed.
        if (copy->GetPropValueByName(property) == row.GetPropValueByName(property))
            return true;
    }
    // What depends on the value is adjusted before Verify, so that the check sees the row as it
    // would become.
    TakeDocument(*copy, property);
    if (m_kind.changed)
        m_kind.changed(*copy, property);
    // Any result but 0 is a refusal, and the copy is dropped with all that was adjusted in it.
    if (copy->Verify(QStringLiteral("VERIFY_PROP=%1;").arg(property)) != 0)
        return Refuse(cell, copy->ErrorInfo()->GetMessage()), true;

    // A new type replaces the country. If the type doesn't settle one, CountryOf is empty and the
    // country is cleared, to be chosen anew.
    if (m_kind.Person().type && property == QLatin1String(m_kind.Person().type))
        copy->SetPropValueByName(QLatin1String(m_kind.Person().country),
                                 Papers::CountryOf(copy->GetPropValueByName(property)));
    // The row still holds its former values here, so the callback can compare before and after.
    if (m_kind.accepted)
        m_kind.accepted(*copy, row, property);
    copy->SetBSND(m_header->BSND());
    copy->SetWindow();
    if (OnAccepted)
        OnAccepted(*copy, property);
    // Editing a row marked as deleted takes the mark back, and the user is told so. Otherwise a
    // row that has been reported, known by its JLID, is marked as modified if the kind keeps
    // marks.
    if (copy->CZBZ() == dmDeleted) {
        ShowInfo(QStringLiteral(
            "本次修改了已删除的记录，保存后将自动撤销该记录的删除操作，如确需删除，请重新进行删除操作。"));
        copy->SetCZBZ(dmModified);
    } else if (m_kind.isMarked && !copy->JLID().isEmpty()) {
        copy->SetCZBZ(dmModified);
    }
    row.AssignFrom(copy.Get());
    m_grid->Refresh();
    // Called without a test, unlike OnAccepted, so the owner must set it before the first edit;
    // TGridForm does so on creation.
    OnChanged();
    return true;
}

void TRowGrid::Add()
{
    if (!m_grid->EndEdit())
        return;
    if (!m_header->GetNsr())
        return ShowInfo(QStringLiteral("纳税人信息不完整，不能增加明细"));
    const Ref<IKRV_ZXFJKC_SBMXB> row = m_kind.newRow();
    row->SetNSRID(m_header->NSRID());
    row->SetBSND(m_header->BSND());
    row->SetCJLY(QStringLiteral("1"));
    m_rows->Add(row.Get());
    Refresh();
    OnChanged();
    // Every column is wanted, so editing starts at the first cell from the left that IsOpen
    // allows.
    Open(*row, [](const TRowColumn &) { return true; });
}

// On to the first of these cells that can be filled.
bool TRowGrid::Open(IKRV_ZXFJKC_SBMXB &row, const std::function<bool(const TRowColumn &column)> &isWanted)
{
    // Selecting comes first because the cell is then taken from the focus; only its column is
    // changed in the loop, in Column and Index alike.
    m_grid->Select(&row);
    TVSTCell cell = m_grid->GetFocusedCell();
    for (cell.Column = 0; cell.Column < static_cast<int>(m_kind.columns.size()); ++cell.Column) {
        cell.Index = cell.Index.siblingAtColumn(cell.Column);
        if (isWanted(ColumnOf(cell)) && IsOpen(row, ColumnOf(cell)) && m_grid->EditCell(cell))
            return true;
    }
    return false;
}

// Rows marked as deleted needn't be complete. A row whose missing cells are all locked is passed
// over, so false can also mean that something is missing but can't be opened here. Before Show
// there are no rows, which gives false too.
bool TRowGrid::OpenMissing()
{
    for (int index = 0; m_rows && index < m_rows->GetCount(); ++index) {
        auto &row = *m_rows->At<IKRV_ZXFJKC_SBMXB>(index);
        const QStringList missing = row.CZBZ() == dmDeleted ? QStringList() : row.MissingColumns();
        if (!missing.isEmpty()
            && Open(row, [&](const TRowColumn &column) { return missing.contains(QLatin1String(column.property)); }))
            return true;
    }
    return false;
}

void TRowGrid::Delete()
{
    if (!m_grid->EndEdit())
        return;
    auto *const row = As<IKRV_ZXFJKC_SBMXB>(m_grid->GetFocusedData());
    if (!row)
        return ShowInfo(QStringLiteral("请先选择要删除的记录！"));
    if (row->CJLY() == QLatin1String("0"))
        return ShowInfo(
            QStringLiteral("该信息由纳税人自行采集，请通知纳税人先自行修改或删除，成功后再通过【下载更新】按钮更新。"));
    const bool isKnown = !row->JLID().isEmpty();
    if (isKnown && m_header->IsCollectedByTaxpayer())
        return ShowInfo(QStringLiteral("该支出信息已由纳税人自行采集过，只能由其本人通过其他渠道修改。"));
    // A reported row stays in the list with a mark, so that the deletion can be reported. A row
    // without a JLID, or of a kind without marks, is simply taken out.
    if (isKnown && m_kind.isMarked) {
        if (!GlobalUIService()->Confirm(QStringLiteral("该信息已报送成功，删除后需要重新报送方能真正删除。")))
            return;
        row->SetCZBZ(dmDeleted);
    } else {
        int place = 0;
        // Rows are compared by address, so two with the same content aren't confused. The loop
        // relies on the focused row being in m_rows.
        while (m_rows->At<IKRV_ZXFJKC_SBMXB>(place) != row)
            ++place;
        m_rows->Delete(place);
    }
    Refresh();
    OnChanged();
    m_grid->Main()->setFocus();
}

// The order of lists matters: Load gives the first grid the details and the second the other
// details, so there can be at most two.
TGridForm::TGridForm(DeductionGroup group, IKRV_ZXFJKC_Manager *manager, std::initializer_list<List> lists)
    : m_group(group), m_manager(manager)
{
    if (!manager)
        throw Error(QStringLiteral("No manager for the kind"));
    auto *const layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, Look::Gap, 0, 0);
    layout->setSpacing(Look::Gap);
    for (const List &list : lists) {
        auto *const grid = new TRowGrid(*list.kind, QString::fromUtf8(list.title), list.add, list.remove);
        grid->OnChanged = [this] { SetChanged(); };
        layout->addWidget(grid, 1);
        m_grids.push_back(grid);
    }
}

void TGridForm::Load(IKRV_ZXFJKC_ZRRXXItem &item)
{
    m_header = m_manager->NewHeader();
    // Edits go to a copy, and the item keeps its stored header until WriteBack.
    if (IKRV_ZXFJKC_SBZB *const stored = item.GetHeader(m_group))
        m_header->AssignFrom(stored);
    // Person and year are set after the copying, otherwise the stored ones would replace them.
    m_header->SetNsr(Person());
    m_header->SetBSND(Year());
    IItems *const lists[] = {m_header->GetDetails(), m_header->GetOtherDetails()};
    for (size_t list = 0; list < m_grids.size(); ++list)
        m_grids[list]->Show(m_header.Get(), lists[list], Mode());
}

void TGridForm::Refresh()
{
    for (TRowGrid *grid : m_grids)
        grid->Refresh();
}

bool TGridForm::Leave()
{
    // all_of stops at the first grid that can't end its edit, so the grids after it keep their
    // editors open.
    return std::ranges::all_of(m_grids, &TRowGrid::EndEdit);
}

void TGridForm::WriteBack(IKRV_ZXFJKC_ZRRXXItem &item)
{
    item.SetHeader(m_group, m_header.Get());
}
