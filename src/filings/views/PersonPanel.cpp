/*
 * Lets the user pick a person through any of three search fields and shows that person's details
 * in all of them. Fill loads the candidates; a pick runs through Show, which stores the person and
 * sets the texts, then through OnPick to the owner, and at last moves the focus on. The fields are
 * kept in a hash under their property names, and the labels are tied to them as buddies, which
 * MarkWanted relies on.
 */
#include "PersonPanel.h"

#include "FieldForm.h"
#include "controls/fields/IntelligentSearch.h"
#include "controls/fields/KRVDateEdit.h"
#include "controls/fields/KRVEdit.h"
#include "controls/fields/KRVLabel.h"
#include "controls/forms/FollowHelp.h"
#include "controls/forms/Handlers.h"
#include "controls/style/Look.h"
#include "frame/PersonNames.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/TaxNsrManager.h"

#include <QGridLayout>
#include <QLabel>

namespace {

constexpr int MostListed = 50;

void AddCell(QGridLayout &grid, const QString &caption, QWidget *control, const char *help)
{
    // A cell puts two items into the grid, its label and its control, so half the count is the
    // number of cells so far. With 6 items the next is cell 3, which goes to row 2, label in
    // column 2 and control in column 3. Row 0 stays free for the heading.
    const int cell = grid.count() / 2, row = 1 + cell / 2, column = 2 * (cell % 2);
    auto *const label = new TKRVLabel(caption + QStringLiteral("："));
    label->setProperty("Tag", 1);
    // MarkWanted finds a field's label by this link.
    label->setBuddy(control);
    grid.addWidget(label, row, column);
    grid.addWidget(control, row, column + 1);
    (new TFollowHintMgr(label))->Explain(label, QString::fromUtf8(help));
}

} // namespace

// The grid has to be the layout before the first AddSearch, which fetches it through layout(). The
// order of the calls below is the order of the cells, two to a row.
PersonPanel::PersonPanel(const char *prefix, bool hasMonth)
    : m_document(new TKRVEdit), m_from(hasMonth ? new TKRVDateEdit : nullptr),
      m_to(hasMonth ? new TKRVDateEdit : nullptr)
{
    auto *const grid = new QGridLayout(this);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setHorizontalSpacing(Look::Gap);
    grid->setVerticalSpacing(Look::Gap);
    grid->setColumnStretch(1, 1);
    grid->setColumnStretch(3, 1);
    AddSearch(prefix, "GH", "工号", "填写员工在单位的工号或编号。");
    AddSearch(prefix, "XM", "姓名", "根据有效身份证件上的姓名进行填写，如居民身份证上的姓名。");
    m_document->setObjectName(QLatin1String(prefix) + QStringLiteral("ZZLX"));
    m_document->setReadOnly(true);
    m_document->setFocusPolicy(Qt::NoFocus);
    AddCell(*grid, QStringLiteral("证件类型"), m_document,
            "能识别纳税人唯一身份的有效证件类型：A1、境内个人：选择居民身份证等证件类型。A2、境外个人：选择外国护照、"
            "港澳居民来往内地通行证、台湾居民来往大陆通行证等证件类型。\r\n");
    AddSearch(prefix, "ZZHM", "证件号码", "填写与证件类型相对应的证件号码。");
    const std::tuple<TKRVDateEdit *, const char *, const char *, const char *> days[] = {
        {m_from, "dtp_QSRQ", "所得期间起", "指纳税人该项所得的所得期间的起始日期。"},
        {m_to, "dtp_ZZRQ", "所得期间止", "指纳税人该项所得的所得期间的终止日期。"}};
    for (const auto &[edit, name, caption, help] : days) {
        // Without a period both edits are null and get no cell, which leaves four cells in two
        // rows.
        if (!edit)
            continue;
        // Unlike the other controls, the dates are named without the prefix.
        edit->setObjectName(QLatin1String(name));
        edit->SetDateFmt(QStringLiteral("yyyy-mm-dd"));
        edit->setEnabled(false);
        AddCell(*grid, QString::fromUtf8(caption), edit, help);
    }
    grid->addWidget(NewHeading(QStringLiteral("基本信息")), 0, 0, 1, -1);
}

TIntelligentSearch *PersonPanel::AddSearch(const char *prefix, const char *property, const char *caption,
                                           const char *help)
{
    auto *const search = new TIntelligentSearch;
    search->setObjectName(QLatin1String(prefix) + QLatin1String(property));
    search->setPlaceholderText(QStringLiteral("请输入") + QString::fromUtf8(caption));
    search->ShowMaxCount = MostListed;
    AddCell(static_cast<QGridLayout &>(*layout()), QString::fromUtf8(caption), search, help);
    // A null selection is passed on as well: Show empties the fields and OnPick gets null. Show
    // comes first, so that Person() already gives the new person inside OnPick.
    connect(search, &TIntelligentSearch::CompleteSelect, this, [this](IInterface *data) {
        Handle("PersonPanel.CompleteSelect", [&] {
            const Ref<INsrItem> person = As<INsrItem>(data);
            Show(person.Get());
            if (OnPick)
                OnPick(person.Get());
            if (person && isAncestorOf(window()->focusWidget())) // else the user has gone on himself
                GoOn();
        });
    });
    // The key must match the strings used in the lookups below, since operator[] on a missing key
    // would insert a null pointer.
    m_searches.insert(QString::fromLatin1(property), search);
    return search;
}

void PersonPanel::Fill(const INsrItems &persons, bool isOpen)
{
    // The old entries go before m_persons is replaced, because the persons they offer are kept by
    // that list. The person now shown is left as he is, open or closed.
    for (TIntelligentSearch *search : std::as_const(m_searches)) {
        search->ClearItems();
        search->setEnabled(isOpen);
    }
    m_persons = GetTaxNsrManager()->NewNsrItems();
    if (!isOpen)
        return;
    // The panel works on its own list, so the entries do not hang on how long the caller keeps the
    // one passed in.
    m_persons->Assign(&persons);
    const PersonNames names(persons);
    // Number "007" and name "Li" give "007[Li]"; without a name it is just "007".
    const auto with = [](const QString &text, const QString &more) {
        return more.isEmpty() ? text : QStringLiteral("%1[%2]").arg(text, more);
    };
    for (int index = 0; index < m_persons->GetCount(); ++index) {
        INsrItem *const person = m_persons->GetNsrItem(index);
        const QString number = person->GH(), name = person->XM(), document = person->ZZHM();
        // A person is offered in each field for which he has a value, so one without a work number
        // can still be found by name or document.
        if (!number.isEmpty())
            m_searches["GH"]->AddItem(with(number, name), person);
        if (!name.isEmpty())
            m_searches["XM"]->AddItem(names.Of(*person), person);
        if (!document.isEmpty())
            m_searches["ZZHM"]->AddItem(with(document, name), person);
    }
}

void PersonPanel::MarkWanted()
{
    // Labels of the other fields are unmarked by the same call, since the comparison gives false
    // for them.
    for (auto *const label : findChildren<TKRVLabel *>())
        label->SetMarked(label->buddy() == m_searches["XM"] || label->buddy() == m_searches["ZZHM"]);
}

void PersonPanel::SetMonth(const QString &month)
{
    // Only for a panel made with hasMonth; otherwise both edits are null. The user can't change
    // these dates, as the constructor disables the edits.
    m_from->SetDate(GetBaseFuncs()->PeriodFirstDay(month));
    m_to->SetDate(GetBaseFuncs()->PeriodLastDay(month));
}

void PersonPanel::Show(INsrItem *person)
{
    m_person = person;
    m_searches["GH"]->setText(person ? person->GH() : QString());
    m_searches["XM"]->setText(person ? person->XM() : QString());
    m_searches["ZZHM"]->setText(person ? person->ZZHM() : QString());
    // The person holds the document type as a code; the field shows the name the dictionary has
    // for it.
    m_document->setText(person ? GetZZLXCodeDict()->GetNameByCode(person->ZZLX()) : QString());
}

// To what is asked about him.
void PersonPanel::GoOn()
{
    // Starts from the last search field made, wherever the pick happened, so that the step on does
    // not stop at another search field. Disabled date edits are passed over.
    m_searches["ZZHM"]->setFocus();
    focusNextChild();
}

void PersonPanel::TakeFocus()
{
    m_searches["XM"]->setFocus();
}
