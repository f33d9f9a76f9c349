#pragma once

#include "Field.h"

#include <QComboBox>

#include <functional>
#include <optional>

class LevelLists;

// Picks a value of up to four levels, such as an address by province, city, district and street. The form hands
// out each level's entries when they are needed; an entry without a further level completes the value.
class CONTROLS_API TVertListControl : public QComboBox, public TField {
    Q_OBJECT
    FIELD_PROPERTIES

public:
    static constexpr int Levels = 4;

    explicit TVertListControl(QWidget *parent = nullptr);

    // The entries below those chosen so far, one a line; with nothing chosen the first level's.
    std::function<QString(const QStringList &chosen)> OnListClick;

    // Level 1 to 4; a level is empty when nothing was chosen in it.
    QString LevelText(int level) const { return m_levels.value(level - 1); }
    void SetLevelText(int level, const QString &text);
    void ClearValue();
    QString Text() const; // the levels joined by "/"

    QString ContentText() const override;
    void showPopup() override;
    void hidePopup() override;

signals:
    void ValueChanged(); // by the user

protected:
    void paintEvent(QPaintEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void wheelEvent(QWheelEvent *event) override { event->ignore(); }

private:
    QRect ArrowRect() const;
    bool ShowsClear() const;
    std::optional<QStringList> Entries(const QStringList &chosen) const;
    void Take(const QStringList &levels);

    QStringList m_levels{QString(), QString(), QString(), QString()};
    LevelLists *m_lists = nullptr;
};
