#pragma once

#include <QTreeWidget>

// The menu of the main window: headings with the functions below them, the one that is shown clearly marked.
class Navigation final : public QTreeWidget {
    Q_OBJECT

public:
    Navigation();

    // Empty it with clear() first. An empty code is the home page.
    void AddHeading(const QString &title);
    void AddEntry(const QString &title, const QString &icon, const QString &code);
    void Mark(const QString &code);

signals:
    void Chosen(const QString &code); // by a click or Enter

protected:
    void keyPressEvent(QKeyEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;

private:
    void Choose(const QTreeWidgetItem *item);

    QString m_marked;
};
