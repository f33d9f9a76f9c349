#include "IntelligentSearch.h"

#include "DropDown.h"
#include "LineValidator.h"
#include "Pinyin.h"
#include "controls/style/Icons.h"
#include "controls/style/Look.h"

#include <QAbstractItemView>
#include <QAbstractListModel>
#include <QCompleter>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QPointer>

#include <algorithm>
#include <array>
#include <memory>

// All entries, and as rows those that passed the filter.
class TIntelligentSearch::Entries final : public QAbstractListModel {
public:
    struct Entry {
        QString text;
        QString found; // what typed text is looked for in: text and key in capitals
        IInterface *data;
    };

    using QAbstractListModel::QAbstractListModel;

    std::shared_ptr<std::vector<Entry>> all = std::make_shared<std::vector<Entry>>();
    QString nothing = QStringLiteral("没有匹配的记录");

    // What the typed text names whole comes first, then what begins with it: Enter takes the first one.
    void Filter(const QString &typed, int most)
    {
        const std::vector<Entry> &entries = *all;
        beginResetModel();
        m_rows.clear();
        const QString wanted = typed.trimmed().toUpper();
        std::array<std::vector<int>, NoFit> found;
        for (size_t i = 0; i < entries.size(); ++i) {
            if (const Fit fit = FitOf(entries[i].found, wanted); fit != NoFit)
                found[fit].push_back(int(i));
        }
        for (const std::vector<int> &rows : found)
            m_rows.insert(m_rows.end(), rows.begin(), rows.end());
        m_rows.resize(std::min(m_rows.size(), size_t(most)));
        endResetModel();
    }

    // The entry that the listed ones leave no doubt about: the only one with that name.
    int Named(const QString &typed) const
    {
        const QString wanted = typed.trimmed().toUpper();
        const auto isNamed = [&](int index) { return FitOf((*all)[index].found, wanted) <= Name; };
        return std::count_if(m_rows.begin(), m_rows.end(), isNamed) == 1 ? m_rows.front() : -1;
    }
    int Only() const { return m_rows.size() == 1 ? m_rows.front() : -1; }

    int Find(const QString &text) const
    {
        for (size_t i = 0; i < all->size(); ++i) {
            if (!(*all)[i].text.compare(text, Qt::CaseInsensitive))
                return int(i);
        }
        return -1;
    }

    int IndexOfRow(int row) const { return row >= 0 && row < int(m_rows.size()) ? m_rows[row] : -1; }
    bool IsEmpty() const { return m_rows.empty(); }

    // Measuring every text would take longer than finding them.
    const QString &LongestText() const
    {
        const QString *longest = &nothing;
        int most = 0;
        for (const int index : m_rows) {
            int length = 0;
            for (const QChar character : (*all)[index].text)
                length += character.unicode() < 0x2e80 ? 1 : 2;
            if (length > most) {
                most = length;
                longest = &(*all)[index].text;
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
        return IsEmpty() ? nothing : (*all)[m_rows[index.row()]].text;
    }

private:
    enum Fit { Text, Name, Key, Beginning, Part, NoFit };

    // "李伟[3]" is named by 李伟 and by 3, his work number. A key can hold several, as a character may have several
    // sounds.
    static Fit FitOf(const QString &found, const QString &wanted)
    {
        if (wanted.isEmpty())
            return Part;
        Fit best = NoFit;
        const qsizetype text = found.indexOf(u'\n');
        for (qsizetype place = found.indexOf(wanted); place >= 0; place = found.indexOf(wanted, place + 1)) {
            const QChar before = place > 0 ? found[place - 1] : u'\n';
            const QChar after = place + wanted.size() < found.size() ? found[place + wanted.size()] : QChar(u'\n');
            const bool begins = place == 0 || (place > text && (before == u'\n' || before == u','));
            const bool ends = after == u'\n' || after == u'[' || (place > text && after == u',');
            const bool isNote = before == u'[' && after == u']';
            const Fit fit = isNote ? Name
                : !begins          ? Part
                : !ends            ? Beginning
                : place > text     ? Key
                : after == u'['    ? Name
                                   : Text;
            best = std::min(best, fit);
        }
        return best;
    }

    std::vector<int> m_rows;
};

TIntelligentSearch::TIntelligentSearch(QWidget *parent)
    : QLineEdit(parent), TField(this), m_entries(new Entries(this)), m_list(new QCompleter(this))
{
    setValidator(new TLineValidator(this));
    const QAction *const search =
        addAction(Look::Icon(QStringLiteral("search"), QColor(Look::TextMuted)), QLineEdit::TrailingPosition);
    connect(search, &QAction::triggered, this, [this] {
        selectAll();
        ShowPopup();
    });
    SetFixHint(adBottom); // the list has the place below
    m_list->setModel(m_entries);
    m_list->setWidget(this);
    m_list->setCompletionMode(QCompleter::UnfilteredPopupCompletion);
    m_list->setMaxVisibleItems(8);
    m_list->setWrapAround(false);
    m_list->popup()->installEventFilter(this);
    m_list->popup()->setAttribute(Qt::WA_NoMouseReplay);
    connect(m_list, qOverload<const QModelIndex &>(&QCompleter::activated), this,
            [this](const QModelIndex &index) { PickRow(index.row()); });
    connect(m_list, qOverload<const QModelIndex &>(&QCompleter::highlighted), this, [this](const QModelIndex &index) {
        m_marked = m_entries->IndexOfRow(index.row());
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
        m_entries->all->push_back({text, (text + u'\n' + key).toUpper(), data});
}

void TIntelligentSearch::ClearItems()
{
    m_entries->all = std::make_shared<std::vector<Entries::Entry>>(); // others may share the former ones
    m_marked = m_taken = -1;
    m_entries->Filter(QString(), ShowMaxCount);
}

void TIntelligentSearch::ExplainNothing(const QString &reason)
{
    m_entries->nothing =
        reason.isEmpty() ? QStringLiteral("没有匹配的记录") : QStringLiteral("没有匹配的记录：") + reason;
}

void TIntelligentSearch::ShareItems(const TIntelligentSearch &source)
{
    m_entries->all = source.m_entries->all;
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
    const Entries::Entry entry = (*m_entries->all)[index];
    m_chosen = entry.text;
    m_marked = m_taken = -1;
    if (IsOpen()) {
        ShowUnpicked(entry.text);
        m_list->popup()->hide();
    }
    setText(entry.text);
    emit CompleteSelect(entry.data, index);
}

// Who goes on elsewhere with the mouse has chosen what is marked or named in full, and a field that was emptied and
// left holds no entry any more. A pick that closes the list is still on its way.
void TIntelligentSearch::ListClosed()
{
    const int marked = std::exchange(m_marked, -1);
    if (!text().isEmpty() && text() != m_chosen) {
        m_taken = marked >= 0 ? marked : m_entries->Named(text());
        if (m_taken >= 0)
            m_chosen = (*m_entries->all)[m_taken].text;
    }
    if (!text().isEmpty() || m_chosen.isEmpty())
        ShowUnpicked(m_chosen);
    QMetaObject::invokeMethod(this, &TIntelligentSearch::Settle, Qt::QueuedConnection);
}

void TIntelligentSearch::Settle()
{
    if (m_taken >= 0) {
        PickEntry(m_taken);
    } else if (!IsOpen() && text().isEmpty() && !m_chosen.isEmpty()) {
        m_chosen.clear();
        emit CompleteSelect(nullptr, -1);
    }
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
    m_marked = -1;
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
        m_marked = -1;
        ShowUnpicked(m_chosen);
        event->ignore(); // closes the list
    } else if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) {
        const QModelIndexList chosen = m_list->popup()->selectionModel()->selectedRows();
        if (!chosen.isEmpty()) {
            PickRow(chosen.first().row());
        } else if (text() == m_chosen || text().isEmpty()) {
            GoOn(Qt::Key_Tab);
        }
    } else {
        QLineEdit::keyPressEvent(event);
    }
}

bool TIntelligentSearch::event(QEvent *event)
{
    if (event->type() == QEvent::KeyPress && IsOpen()) {
        const int key = static_cast<QKeyEvent *>(event)->key();
        if (key == Qt::Key_Tab || key == Qt::Key_Backtab) {
            event->accept();
            TakeAndGoOn(static_cast<Qt::Key>(key));
            return true;
        }
    }
    return QLineEdit::event(event);
}

// Where several entries fit, or none, the user has to say which.
void TIntelligentSearch::TakeAndGoOn(Qt::Key key)
{
    if (m_marked < 0 && (text().isEmpty() || text() == m_chosen))
        return GoOn(key);
    const int named = m_marked >= 0 ? m_marked : m_entries->Named(text());
    const int index = named >= 0 ? named : m_entries->Only();
    if (index < 0)
        return;
    const QPointer<TIntelligentSearch> alive(this);
    PickEntry(index);
    if (alive && hasFocus()) // the form may have led on itself
        GoOn(key);
}

// The key comes once more when the list is closed: a cell of a grid leads to the next cell.
void TIntelligentSearch::GoOn(Qt::Key key)
{
    m_list->popup()->hide();
    QCoreApplication::postEvent(
        this, new QKeyEvent(QEvent::KeyPress, key, key == Qt::Key_Tab ? Qt::NoModifier : Qt::ShiftModifier));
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
        if (!rect().contains(position.toPoint())) {
            const QWidget *const list = m_list->popup();
            if (mouse->type() != QEvent::MouseButtonPress
                || list->rect().contains(list->mapFromGlobal(mouse->globalPosition().toPoint())))
                break;
            const QPointer<QWidget> form = window();
            m_list->popup()->hide();
            Settle(); // what is below works with the person that was just named
            if (form)
                PressBelow(*mouse, form);
            return true;
        }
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
