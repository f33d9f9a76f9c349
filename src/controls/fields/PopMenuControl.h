#pragma once

#include "KRVSpeedButton.h"

#include <functional>

// One entry of a drop-down menu; the code tells the form what was chosen.
struct TPopRec {
    QString Caption;
    QString Code;
    bool Visible = true;
    bool Enabled = true;
};

// A button that drops a menu, such as "导入", "导出" and "更多操作" above the lists.
class CONTROLS_API TPopControl : public TKRVSpeedButton {
    Q_OBJECT
    Q_PROPERTY(QString DefaultText MEMBER DefaultText)
    Q_PROPERTY(int ShowMaxCount MEMBER ShowMaxCount)

public:
    static constexpr TModalButtonKind bkUsually = mbkNormal;
    static constexpr TModalButtonKind bkUnUsually = mbkCancel;

    explicit TPopControl(QWidget *parent = nullptr) : TPopControl(QString(), parent) { }
    explicit TPopControl(const QString &text, QWidget *parent = nullptr);

    void AddItem(const TPopRec &item);
    void ClearItems();
    // Called by a click in place of the menu.
    void SetOnCustomClick(std::function<void()> handler);

    QString DefaultText; // shown while the button has no text
    int ShowMaxCount = 1000; // entries listed

signals:
    void PopSelect(const TPopRec &item);

protected:
    void initStyleOption(QStyleOptionButton *option) const override;

private:
    void OfferMenu(); // unless it is empty or replaced

    QMenu *m_menu;
    std::function<void()> m_customClick;
};
