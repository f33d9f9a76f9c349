#pragma once

#include "controls/Export.h"

#include <QAbstractButton>

// A tab as underlined text. Tabs of one parent with the same Group above 0 exclude each other; a click does
// not activate a tab by itself, the form decides.
class CONTROLS_API TKRVTabControl : public QAbstractButton {
    Q_OBJECT
    Q_PROPERTY(bool Active READ Active WRITE SetActive)
    Q_PROPERTY(int Group MEMBER Group)
    Q_PROPERTY(int LineOffsetHorz READ LineOffsetHorz WRITE SetLineOffsetHorz)

public:
    explicit TKRVTabControl(QWidget *parent = nullptr) : TKRVTabControl(QString(), parent) { }
    explicit TKRVTabControl(const QString &caption, QWidget *parent = nullptr);

    bool Active() const { return m_active; }
    void SetActive(bool active);
    // How far the underline reaches beyond the text on either side.
    int LineOffsetHorz() const { return m_lineOffset; }
    void SetLineOffsetHorz(int pixels);

    int Group = 0;

    QSize sizeHint() const override;

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    int m_lineOffset = 6;
    bool m_active = false;
};
