/*
 * Builds a tree of divisions from flat JSON rows so that a street stands below a province, a city
 * and a county even where the data skips a level. AddDivisions places the upper three levels and
 * puts a copy of a node beneath itself where a level is lacking; AddStreets hangs streets on the
 * counties and so must run after it. m_nodes owns the nodes, while the tree and m_byCode only
 * point at them. Copies are not entered in m_byCode, so Find gives the node made from the row.
 */
#include "AddressTree.h"

#include "basefuncs/core/Json.h"

#include <QJsonArray>

namespace {

QString Text(const QJsonObject &row, const char *name)
{
    return Base::GetJsonStr(row, QLatin1String(name)).trimmed();
}

QString ProvinceOf(const QString &code)
{
    // "110105" gives "110000".
    return code.left(2) + QLatin1String("0000");
}

// The child with the code; null when there is none.
TAddressNode *ChildOf(const TAddressNode &node, const QString &code)
{
    const int place = node.codes.IndexOf(code);
    return place < 0 ? nullptr : node.children[static_cast<size_t>(place)];
}

} // namespace

bool IsSpecialRegion(const QString &provinceCode)
{
    return provinceCode == QLatin1String("810000") || provinceCode == QLatin1String("820000")
        || provinceCode == QLatin1String("710000");
}

void TAddressNode::Add(TAddressNode *child)
{
    // The three lists must grow together, as ChildOf uses a place in codes as the place in
    // children.
    codes.Add(child->code);
    names.Add(child->name);
    children.push_back(child);
}

TAddressNode *TAddressTree::New(const QString &parentCode, const QString &code, const QString &name)
{
    // A deque that grows at its end leaves its elements where they are, so pointers to nodes stay
    // valid; a vector could move them.
    m_nodes.push_back({parentCode, code, name, {}, {}, {}});
    return &m_nodes.back();
}

TAddressNode *TAddressTree::Repeat(TAddressNode *node)
{
    TAddressNode *child = New(node->parentCode, node->code, node->name);
    node->Add(child);
    return child;
}

void TAddressTree::AddDivisions(const QJsonArray &rows)
{
    struct TPending {
        TAddressNode *node;
        bool isCity;
    };
    // A parent may come later in the rows than its children, so this pass places only the
    // provinces.
    std::vector<TPending> pending;
    for (const QJsonValue &value : rows) {
        const QJsonObject row = value.toObject();
        TAddressNode *node = New(Text(row, "sjdm"), Text(row, "dm"), Text(row, "mc"));
        if (node->code.isEmpty() || node->name.isEmpty())
            continue;
        m_byCode.insert(node->code, node);
        if (!node->parentCode.isEmpty()) {
            pending.push_back({node, Text(row, "jc") == QLatin1String("2")});
            continue;
        }
        m_root.Add(node);
        // 810000 becomes province, city and county at once.
        if (IsSpecialRegion(node->code))
            Repeat(Repeat(node));
    }

    // Cities first; a province with counties of its own stands among its cities too.
    std::vector<TAddressNode *> counties;
    for (const auto &[node, isCity] : pending) {
        TAddressNode *province = ChildOf(m_root, node->parentCode);
        if (province && isCity) {
            province->Add(node);
            continue;
        }
        // A county right under province 110000 needs a city there, so the province is repeated
        // once as city 110000, which the next loop finds.
        if (province && !ChildOf(*province, province->code))
            Repeat(province);
        counties.push_back(node);
    }
    for (TAddressNode *node : counties) {
        // Parent 440300 leads to province 440000 and city 440300. A county without such a city
        // stays out of the tree, but Find still gives it.
        const TAddressNode *province = ChildOf(m_root, ProvinceOf(node->parentCode));
        if (TAddressNode *city =
                province ? ChildOf(*province, node->parentCode.left(4) + QLatin1String("00")) : nullptr)
            city->Add(node);
    }
    for (const TAddressNode *province : m_root.children) {
        for (TAddressNode *city : province->children) {
            if (city->children.empty())
                Repeat(city);
        }
    }
}

TAddressNode *TAddressTree::CountyOfStreets(const QString &code)
{
    const TAddressNode *province = ChildOf(m_root, ProvinceOf(code));
    if (!province)
        return nullptr;
    for (TAddressNode *city : province->children) {
        if (TAddressNode *county = ChildOf(*city, code))
            return county;
        // Streets right under a city that has other counties: the city becomes one more county of
        // its own, which ChildOf finds the next time.
        if (city->code == code)
            return Repeat(city);
    }
    return nullptr;
}

void TAddressTree::AddStreets(const QJsonArray &rows)
{
    m_byCode.reserve(m_byCode.size() + rows.size());
    QString countyCode;
    TAddressNode *county = nullptr;
    for (const QJsonValue &value : rows) {
        const QJsonObject row = value.toObject();
        const QString parentCode = Text(row, "xzqhszdm");
        const QString code = Text(row, "dm");
        const QString name = Text(row, "mc");
        if (parentCode.isEmpty() || code.isEmpty() || name.isEmpty())
            continue;
        TAddressNode *street = New(parentCode, code, name);
        m_byCode.insert(code, street);
        if (parentCode != countyCode) { // the streets of a county mostly stand together
            countyCode = parentCode;
            // A null result is kept too, so a run of streets with an unknown parent is searched
            // for once.
            county = CountyOfStreets(parentCode);
        }
        if (county)
            county->Add(street);
    }
}
