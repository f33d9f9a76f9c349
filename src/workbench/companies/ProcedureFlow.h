#pragma once

#include <QStringList>
#include <QWidget>

// The numbered steps of a wizard, joined by bars; the current one is marked.
class TProcedureFlow final : public QWidget {
    Q_OBJECT

public:
    // A step without a caption shows its number only.
    explicit TProcedureFlow(int steps, const QStringList &captions, QWidget *parent = nullptr);

    void LocateFlow(int step); // counted from 1; the nearest one for a number outside
    int Step() const { return m_step; }

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    const int m_steps;
    const QStringList m_captions;
    int m_step = 1;
};
