#include "IntelligentSearch.h"

#include "Pinyin.h"
#include "controls/style/Icons.h"
#include "controls/style/Look.h"

#include <QAbstractItemView>
#include <QAbstractListModel>
#include <QCompleter>
#include <QKeyEvent>
#include <QMouseEvent>

// All entries, and as rows those that passed the filter.
class TIntelligentSearch::Entries final : public QAbstractListModel {
public:
    struct Entry {
        QString text;
        QString found; // what typed text is looked for in: text and key in capitals
        IInterface *data;
    };

    using QAbstractListModel::QAbstractListModel;

    std::vector<Entry> entries;

    // What begins with the typed text comes first: Enter takes the first one.
    void Filter(const QString &typed, int most)
    {
        beginResetModel();
        m_rows.clear();
        std::vector<int> others;
        const QString wanted = typed.trimmed().toUpper();
        for (size_t i = 0; i < entries.size() && int(m_rows.size()) < most; ++i) {
            if (const qsizetype place = entries[i].found.indexOf(wanted); place >= 0)
                (Begins(entries[i].found, wanted, place) ? m_rows : others).push_back(int(i));
        }
        for (size_t i = 0; i < others.size() && int(m_rows.size()) < most; ++i)
            m_rows.push_back(others[i]);
        endResetModel();
    }

    int Find(const QString &text) const
    {
        for (size_t i = 0; i < entries.size(); ++i) {
            if (!entries[i].text.compare(text, Qt::CaseInsensitive))
                return int(i);
        }
        return -1;
    }

    int IndexOfRow(int row) const { return row >= 0 && row < int(m_rows.size()) ? m_rows[row] : -1; }
    bool IsEmpty() const { return m_rows.empty(); }

    // Measuring every text would take longer than finding them.
    const QString &LongestText() const
    {
        static const QString none;
        const QString *longest = &none;
        int most = 0;
        for (const int index : m_rows) {
            int length = 0;
            for (const QChar character : entries[index].text)
                length += character.unicode() < 0x2e80 ? 1 : 2;
            if (length > most) {
                most = length;
                longest = &entries[index].text;
            }
        }
        return *longest;
    }

    // One row tells when nothing was found.
    int rowCount(const QModelIndex &parent = {}) const override
    {
        return parent.isValid() ? 0 : int(qMax<size_t>(1, m_rows.size()));
    }
    Qt::ItemFlags flags(const QModelIndex &) const override
    {
        return IsEmpty() ? Qt::NoItemFlags : Qt::ItemIsEnabled | Qt::ItemIsSelectable | Qt::ItemNeverHasChildren;
    }
    QVariant data(const QModelIndex &index, int role) const override
    {
        if (role != Qt::DisplayRole && role != Qt::EditRole)
            return {};
        return IsEmpty() ? QStringLiteral("没有匹配的记录") : entries[m_rows[index.row()]].text;
    }

private:
    static bool Begins(const QString &found, const QString &wanted, qsizetype place)
    {
        while (place > 0 && found[place - 1] != u'\n'
               && found[place - 1] != u',') // a character may have several sounds
            place = found.indexOf(wanted, place + 1);
        return place >= 0;
    }

    std::vector<int> m_rows;
};

TIntelligentSearch::TIntelligentSearch(QWidget *parent)
    : QLineEdit(parent), TField(this), m_entries(new Entries(this)), m_list(new QCompleter(this))
{
    addAction(Look::Icon(QStringLiteral("search"), QColor(Look::TextMuted)), QLineEdit::TrailingPosition);
    SetFixHint(adBottom); // the list has the place below
    m_list->setModel(m_entries);
    m_list->setWidget(this);
    m_list->setCompletionMode(QCompleter::UnfilteredPopupCompletion);
    m_list->setMaxVisibleItems(8);
    m_list->setWrapAround(false);
    m_list->popup()->installEventFilter(this);
    connect(m_list, qOverload<const QModelIndex &>(&QCompleter::activated), this,
            [this](const QModelIndex &index) { PickRow(index.row()); });
    connect(m_list, qOverload<const QModelIndex &>(&QCompleter::highlighted), this, [this](const QModelIndex &index) {
        if (index.isValid())
            ShowUnpicked(index.data().toString());
    });
    connect(this, &QLineEdit::textEdited, this, [this](const QString &text) {
        m_typing = true;
        List(text);
    });
    connect(this, &QLineEdit::textChanged, this, [this](const QString &text) {
        if (!std::exchange(m_typing, false))
            m_chosen = text; // set by the form
    });
}

TIntelligentSearch::~TIntelligentSearch()
{
    m_list->popup()->removeEventFilter(this);
}

void TIntelligentSearch::AddItem(const QString &text, IInterface *data)
{
    AddItemWithKey(text, TextInitials(text), data);
}

void TIntelligentSearch::AddItemWithKey(const QString &text, const QString &key, IInterface *data)
{
    if (!text.trimmed().isEmpty())
        m_entries->entries.push_back({text, (text + u'\n' + key).toUpper(), data});
}

void TIntelligentSearch::ClearItems()
{
    m_entries->entries.clear();
    m_entries->Filter(QString(), ShowMaxCount);
}

bool TIntelligentSearch::Pick(const QString &text)
{
    const int index = m_entries->Find(text);
    if (index >= 0)
        PickEntry(index);
    return index >= 0;
}

bool TIntelligentSearch::Pick(int number)
{
    if (!IsOpen())
        m_entries->Filter(QString(), ShowMaxCount);
    const int index = m_entries->IndexOfRow(number - 1);
    if (index >= 0)
        PickEntry(index);
    return index >= 0;
}

void TIntelligentSearch::PickRow(int row)
{
    const int index = m_entries->IndexOfRow(row);
    if (index >= 0)
        PickEntry(index);
}

void TIntelligentSearch::PickEntry(int index)
{
    const Entries::Entry entry = m_entries->entries[index];
    m_chosen = entry.text;
    m_list->popup()->hide();
    setText(entry.text);
    emit CompleteSelect(entry.data, index);
}

// A field that was emptied and left holds no entry any more; a pick that closes the list is still on its way.
void TIntelligentSearch::ListClosed()
{
    if (!text().isEmpty() || m_chosen.isEmpty()) {
        ShowUnpicked(m_chosen);
        return;
    }
    QMetaObject::invokeMethod(
        this,
        [this] {
            if (IsOpen() || !text().isEmpty() || m_chosen.isEmpty())
                return;
            m_chosen.clear();
            emit CompleteSelect(nullptr, -1);
        },
        Qt::QueuedConnection);
}

bool TIntelligentSearch::IsOpen() const
{
    return m_list->popup()->isVisible();
}

void TIntelligentSearch::ShowPopup()
{
    if (!isReadOnly() && isEnabled() && isVisible())
        List(QString());
}

void TIntelligentSearch::List(const QString &typed)
{
    m_entries->Filter(typed, ShowMaxCount);
    const int widest = fontMetrics().horizontalAdvance(m_entries->LongestText());
    const int wanted = widest > width() - 2 * Look::Gap ? widest + 20 + 2 * Look::Gap : width();
    const QSignalBlocker quiet(m_list); // a suggestion is no move of the user
    m_list->complete(QRect(0, 0, wanted, height()));
    if (!typed.trimmed().isEmpty() && !m_entries->IsEmpty())
        m_list->popup()->setCurrentIndex(m_list->completionModel()->index(0, 0));
}

void TIntelligentSearch::ShowUnpicked(const QString &text)
{
    const QSignalBlocker quiet(this);
    setText(text);
}

void TIntelligentSearch::focusInEvent(QFocusEvent *event)
{
    QLineEdit::focusInEvent(event);
    if (event->reason() != Qt::PopupFocusReason && event->reason() != Qt::ActiveWindowFocusReason
        && event->reason() != Qt::MouseFocusReason) {
        // once the window has settled
        QMetaObject::invokeMethod(
            this,
            [this] {
                if (hasFocus() && !IsOpen())
                    ShowPopup();
            },
            Qt::QueuedConnection);
    }
}

void TIntelligentSearch::mousePressEvent(QMouseEvent *event)
{
    QLineEdit::mousePressEvent(event);
    if (event->button() == Qt::LeftButton && !IsOpen()) {
        selectAll();
        ShowPopup();
    }
}

void TIntelligentSearch::keyPressEvent(QKeyEvent *event)
{
    if (!IsOpen()) {
        if (event->key() == Qt::Key_Down || event->key() == Qt::Key_F4)
            ShowPopup();
        else
            QLineEdit::keyPressEvent(event);
        return;
    }
    if (event->matches(QKeySequence::Cancel)) {
        ShowUnpicked(m_chosen);
        event->ignore(); // closes the list
    } else if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) {
        const QModelIndexList chosen = m_list->popup()->selectionModel()->selectedRows();
        if (!chosen.isEmpty()) {
            PickRow(chosen.first().row());
        } else if (text() == m_chosen || text().isEmpty()) {
            m_list->popup()->hide();
            focusNextChild();
        }
    } else {
        QLineEdit::keyPressEvent(event);
    }
}

bool TIntelligentSearch::eventFilter(QObject *watched, QEvent *event)
{
    switch (event->type()) {
    case QEvent::Hide:
        ListClosed();
        break;
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseButtonRelease:
    case QEvent::MouseMove: {
        // The field stays in use while its list is open.
        auto *mouse = static_cast<QMouseEvent *>(event);
        const QPointF position = mapFromGlobal(mouse->globalPosition());
        if (!rect().contains(position.toPoint()))
            break;
        QMouseEvent same(mouse->type(), position, mouse->globalPosition(), mouse->button(), mouse->buttons(),
                         mouse->modifiers());
        QCoreApplication::sendEvent(this, &same);
        return true;
    }
    default:
        break;
    }
    return QLineEdit::eventFilter(watched, event);
}
