#pragma once

#include "KRVEdit.h"

class DropDown;
class QListWidget;

// Several choices in one field: a click, Space or the down arrow drops a list with check boxes, and the field shows
// the ticked names joined by ",". Esc takes back what was ticked since.
class CONTROLS_API TKRVCheckListEdit final : public TKRVEdit {
    Q_OBJECT
    Q_PROPERTY(bool readOnly READ IsFixed) // to the style: nothing can be typed, but the field can be filled

public:
    explicit TKRVCheckListEdit(QWidget *parent = nullptr);

    void SetItems(const QStringList &names); // unticked
    QStringList Checked() const; // in the order of the list
    void SetChecked(const QStringList &names); // unknown ones are passed over
    void SetCheckedText(const QString &joined) { SetChecked(joined.split(u',')); }
    void Open();
    bool IsFixed() const { return false; }

signals:
    void Changed();

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void initStyleOption(QStyleOptionFrame *option) const override;

private:
    void ShowChecked();

    DropDown *m_drop;
    QListWidget *m_list;
    Qt::CheckState m_pressed = Qt::Unchecked; // of the line under the mouse, before the click
    QStringList m_before; // when the list opened
};
