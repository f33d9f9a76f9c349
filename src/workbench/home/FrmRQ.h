#pragma once

#include <QDate>
#include <QFrame>

#include <functional>

class QAbstractButton;
class QLabel;

// The list of months that drops down below the month of the home page.
class TFrmRQ final : public QFrame {
    Q_OBJECT

public:
    explicit TFrmRQ(QWidget *parent);

    std::function<void(const QDate &month)> OnPick; // its first day; the list has closed

    void Open(QWidget *below, const QDate &chosen);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override; // of the buttons

private:
    void ShowYear(int year);
    void Pick(const QDate &month);

    int m_year = 0;
    QDate m_chosen;
    QLabel *m_title;
    std::vector<QAbstractButton *> m_months;
    QAbstractButton *m_usual; // the month that is declared now
};
