#pragma once

#include <QObject>

#include <functional>

class QGridLayout;
class QLabel;
class TIntelligentSearch;
struct INsrItem;

// Two search boxes that find one of the persons who may have pension records, by name or by document, and his document
// type.
class TPersonChoice final : public QObject {
public:
    // In the first rows of the form.
    TPersonChoice(QGridLayout *layout, QWidget *form);

    void Fill();
    void Show(const INsrItem *person); // null empties the boxes
    void SetEnabled(bool enabled);
    void SetFocus();

    std::function<void(INsrItem *person)> OnChoose; // null when a box was emptied

private:
    TIntelligentSearch *m_name;
    QLabel *m_type;
    TIntelligentSearch *m_number;
};

// A row of a form: caption and control.
void AddFormRow(QGridLayout *layout, const QString &caption, QWidget *control, bool isMust);
