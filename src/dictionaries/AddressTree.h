#pragma once

#include "TextList.h"

#include <QHash>

#include <deque>

class QJsonArray;

// One administrative division. Codes, names and children are parallel.
struct TAddressNode {
    QString parentCode;
    QString code;
    QString name;
    TTextList codes;
    TTextList names;
    std::vector<TAddressNode *> children;

    void Add(TAddressNode *child);
};

// The divisions in four levels: provinces, cities, counties and streets.
class TAddressTree {
public:
    TAddressTree() = default;
    Q_DISABLE_COPY_MOVE(TAddressTree)

    void AddDivisions(const QJsonArray &rows); // provinces, cities and counties
    void AddStreets(const QJsonArray &rows); // after them

    const TAddressNode &Root() const { return m_root; }
    const TAddressNode *Find(const QString &code) const { return m_byCode.value(code); } // in whatever place

private:
    TAddressNode *New(const QString &parentCode, const QString &code, const QString &name);
    TAddressNode *Repeat(TAddressNode *node); // itself as its own child
    TAddressNode *CountyOfStreets(const QString &code);

    std::deque<TAddressNode> m_nodes;
    QHash<QString, const TAddressNode *> m_byCode;
    TAddressNode m_root; // its children are the provinces
};

bool IsSpecialRegion(const QString &provinceCode); // Hong Kong, Macao, Taiwan
