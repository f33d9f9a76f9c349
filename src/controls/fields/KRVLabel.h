#pragma once

#include "controls/Export.h"

#include <QLabel>

// The label of the forms. It can bear the "*" of a field that must be filled, take another font below the mouse like
// a link, and show a simple markup: <b>, <i>, <u>, <fs=12> (size), <ff=Arial> (family), <fc=#d93025> (colour),
// <color=...> (background), each up to its closing tag, and <br>, which alone begins a new line.
class CONTROLS_API TKRVLabel : public QLabel {
    Q_OBJECT
    Q_PROPERTY(QString Caption READ Caption WRITE SetCaption)
    Q_PROPERTY(bool Marked READ Marked WRITE SetMarked)
    Q_PROPERTY(bool IsLink READ IsLink WRITE SetIsLink)
    Q_PROPERTY(QFont LinkFont MEMBER LinkFont)
    Q_PROPERTY(bool IsHtml READ IsHtml WRITE SetIsHtml)

public:
    explicit TKRVLabel(QWidget *parent = nullptr) : TKRVLabel(QString(), parent) { }
    explicit TKRVLabel(const QString &caption, QWidget *parent = nullptr);

    QString Caption() const { return m_caption; }
    void SetCaption(const QString &caption);
    bool Marked() const { return m_marked; }
    void SetMarked(bool marked); // shows in labels that are aligned to the left
    bool IsLink() const { return m_isLink; }
    void SetIsLink(bool link);
    bool IsHtml() const { return m_isHtml; }
    void SetIsHtml(bool html);

    QFont LinkFont; // the label's own, underlined, unless the form sets another

signals:
    void Clicked();

protected:
    void paintEvent(QPaintEvent *event) override;
    void enterEvent(QEnterEvent *event) override;
    void leaveEvent(QEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;

private:
    QString m_caption;
    QFont m_font; // while the mouse is over a link
    bool m_marked = false;
    bool m_isLink = false;
    bool m_isHtml = false;
};
