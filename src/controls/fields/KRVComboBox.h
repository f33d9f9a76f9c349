#pragma once

#include "Field.h"

#include <QComboBox>

// The drop-down list of the forms. Each entry can carry a related text, mostly its code, which is the entry's
// data: currentData() is the chosen code, findData() looks one up.
class CONTROLS_API TKRVComboBox : public QComboBox, public TField {
    Q_OBJECT
    FIELD_PROPERTIES
    Q_PROPERTY(bool AutoCalDropArrayWidth MEMBER AutoCalDropArrayWidth)
    Q_PROPERTY(bool ActiveHintWhenHidden MEMBER ActiveHintWhenHidden)
    Q_PROPERTY(bool ShowRelateItems MEMBER ShowRelateItems)
    Q_PROPERTY(QString ItemsHeaderWord MEMBER ItemsHeaderWord)
    Q_PROPERTY(QString RelateItemsHeaderWord MEMBER RelateItemsHeaderWord)

public:
    explicit TKRVComboBox(QWidget *parent = nullptr);

    // One entry a line, as the dictionaries give them; nothing is chosen afterwards.
    void SetItems(const QString &lines);
    void SetRelateItems(const QString &lines);
    QString RelateItem(int index) const { return itemData(index).toString(); }

    bool AutoCalDropArrayWidth = true; // the list is as wide as its longest entry
    bool ActiveHintWhenHidden = false; // an entry too wide for the box shows its whole text in a tip
    bool ShowRelateItems = false; // with its related text
    QString ItemsHeaderWord;
    QString RelateItemsHeaderWord;

    QString HintOfItem(int index) const;
    QString ContentText() const override { return currentText(); }
    void showPopup() override;

protected:
    void wheelEvent(QWheelEvent *event) override;
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    bool PressedBeside(const QMouseEvent &press);
    int TextWidth(int index) const;
    void ShowItemHint(int index);
};

// Every box can have a list wider than itself and related texts.
using TKRVComboBoxEx = TKRVComboBox;
