#pragma once

#include <QProgressBar>

#include <vector>

// The bar of the progress window. Its scale can be narrowed to a part of itself for a while: whoever works
// inside counts on a scale of their own.
class TSBProgressBar final : public QProgressBar {
    Q_OBJECT

public:
    explicit TSBProgressBar(QWidget *parent = nullptr);

    // Of the innermost part.
    int Max() const { return qRound(m_ranges.back().max); }
    int Min() const { return qRound(m_ranges.back().min); }
    int Progress() const { return qRound(m_ranges.back().position); }
    void SetMax(int value);
    void SetMin(int value);
    void SetProgress(int value);

    void BeginSubRange(int fromPercent, int toPercent); // of the current part, the first below the second
    void EndSubRange(); // leaves the enclosing part where the inner one ended

    int Percent() const; // of the whole bar
    QString text() const override;

    bool Percentage = true; // else the text is the position
    QString PosTextPrefix;
    QString PosTextSuffix;

private:
    struct Range {
        double low = 0, high = 100; // percent of the whole bar
        double min = 0, max = 100, position = 0;
        double end = 100; // percent of the enclosing part
    };

    void Redraw();

    std::vector<Range> m_ranges{Range()};
};
