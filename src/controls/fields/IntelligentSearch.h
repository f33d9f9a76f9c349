#pragma once

#include "Field.h"
#include "interfaces/frame/Interface.h"

#include <QLineEdit>

class QCompleter;

// Picks one entry of a long list, such as a person by name or number, by typing a few characters: an entry stays
// while the typed text occurs in it or in its pinyin initials. Enter picks the first one, Tab and a click elsewhere
// what leaves no doubt. Only a pick or emptying changes the field; what was typed and not picked goes when the list
// closes.
class CONTROLS_API TIntelligentSearch : public QLineEdit, public TField {
    Q_OBJECT
    FIELD_PROPERTIES
    Q_PROPERTY(int ShowMaxCount MEMBER ShowMaxCount)

public:
    explicit TIntelligentSearch(QWidget *parent = nullptr);
    ~TIntelligentSearch() override;

    // The data is handed back by CompleteSelect; it has to live as long as the entry. Blank texts are left out.
    void AddItem(const QString &text, IInterface *data = nullptr);
    void AddItemWithKey(const QString &text, const QString &key, IInterface *data = nullptr);
    void ClearItems();
    void ExplainNothing(const QString &reason); // why somebody may not be among the entries; shown when nothing fits
    // Offers the same entries, without copying them: a long list for many short-lived fields.
    void ShareItems(const TIntelligentSearch &source);

    // Picks as the user would: the entry with that text, in any letter case, or the one at that place of the list
    // (from 1). False when there is none.
    bool Pick(const QString &text);
    bool Pick(int number);

    // Opens the list, on all entries whatever the field holds.
    void ShowPopup();

    int ShowMaxCount = 1000; // entries listed

    QString ContentText() const override { return m_chosen; }

signals:
    void CompleteSelect(IInterface *data, int index); // in the order of adding; null and -1 when the field was emptied

protected:
    bool event(QEvent *event) override;
    void focusInEvent(QFocusEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    class Entries;

    bool IsOpen() const;
    void List(const QString &typed);
    void PickRow(int row);
    void PickEntry(int index);
    void ShowUnpicked(const QString &text);
    void ListClosed();
    void Settle();
    void TakeAndGoOn(Qt::Key key);
    void GoOn(Qt::Key key);

    Entries *m_entries;
    QCompleter *m_list;
    QString m_chosen;
    int m_marked = -1; // the entry that the arrow keys have reached
    int m_taken = -1; // the entry that the closing list left in the field; the form doesn't know yet
    bool m_typing = false; // the text is about to change by hand
};
