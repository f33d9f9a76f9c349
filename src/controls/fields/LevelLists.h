#pragma once

#include "DropDown.h"

#include <QListView>
#include <QStringList>

#include <array>
#include <functional>
#include <optional>

// The lists that drop from a cascading selector, one beside the other for each level.
class LevelLists final : public DropDown {
    Q_OBJECT

public:
    // The entries below the chosen ones; none at all when they could not be told.
    using Source = std::function<std::optional<QStringList>(const QStringList &chosen)>;

    LevelLists(QWidget *field, Source source);

    // Opens with the chosen entries marked; false when there is nothing to choose from.
    bool OpenAt(const QStringList &chosen);

signals:
    void Completed(const QStringList &chosen);

protected:
    void paintEvent(QPaintEvent *event) override;
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    class EntryDelegate;

    void Fill(int level, const QStringList &entries, const QString &chosen);
    void Choose(int level, const QModelIndex &index);
    QStringList Chosen(int levels) const;

    Source m_source;
    std::array<QListView *, 4> m_columns;
};
