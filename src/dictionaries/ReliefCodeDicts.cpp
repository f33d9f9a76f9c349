#include "BaseCodeDict.h"
#include "CodePairs.h"
#include "basefuncs/core/FileIO.h"
#include "basefuncs/core/Json.h"
#include "frame/Error.h"
#include "frame/Guarded.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/dictionaries/ICodeDictService.h"
#include "interfaces/globals/ISystemBusinessInfo.h"

#include <QJsonArray>
#include <QJsonDocument>

Ref<IJMXXCodeDict> NewJMXXCodeDict();

namespace {

QString TextOf(const QJsonObject &object, const char *name)
{
    return Base::GetJsonStr(object, QLatin1String(name));
}

// A relief item with its natures.
struct TRelief {
    explicit TRelief(const QJsonObject &item) : code(TextOf(item, "jmsxdm")), name(TextOf(item, "jmsxmc"))
    {
        for (const QJsonValue &value : item.value(QLatin1String("jmxzLb")).toArray()) {
            const QJsonObject nature = value.toObject();
            natures.Add(TextOf(nature, "jmxzdm"), TextOf(nature, "jmxzmc"));
            if (const QString valid = TextOf(nature, "yxbz"); valid.isEmpty() || valid == QLatin1String("Y"))
                validNatures.Add(TextOf(nature, "jmxzdm"), TextOf(nature, "jmxzmc"));
        }
    }

    bool IsComplete() const { return !code.isEmpty() && !natures.IsEmpty(); }

    QString code;
    QString name;
    TCodePairs natures;
    TCodePairs validNatures;
};

// What the law gives for each content of a treaty.
struct TTreatyRelief {
    const char *contentCode;
    const char *itemCode;
    const char *itemName;
    const char *basisCode;
};
constexpr TTreatyRelief TreatyReliefs[] = {
    {"10", "SXA031900436", "税收协定减免股息所得个人所得税", "0005135401"},
    {"11", "SXA031900438", "税收协定减免利息所得个人所得税", "0005135501"},
    {"12", "SXA031900440", "税收协定减免特许权使用费所得个人所得税", "0005135601"},
};
const QString TreatyBasis = QStringLiteral("我国对外签订的避免双重征税协定及内地对香港和澳门签订的避免双重征税安排");

} // namespace

class TJMXXCodeDict final : public TBusinessObject, public IJMXXCodeDict {
public:
    TJMXXCodeDict() { TJMXXCodeDict::Update({}); }

    void Update(const QString &month) override
    {
        Guarded("TJMXXCodeDict.Update", nullptr, 0, [&] {
            DebugLog(QStringLiteral("更新编码字典[减免信息] 类型ID[jmxxGz]"));
            const QString incomeMonth = GlobalSystemBusinessInfo()->SDYF();
            const auto reliefsHold = ReadReliefs(month.isEmpty() ? incomeMonth : month);
            m_enabled = reliefsHold && ReadTreaties(incomeMonth > QLatin1String("201912") ? "ssxdGz_2020" : "ssxdGz")
                && *reliefsHold;
            return 0;
        });
    }
    Ref<IJMXXCodeDict> NewInstance() const override { return NewJMXXCodeDict(); }

    bool GetEnabled() const override { return m_enabled; }
    QString GetStartMonth() const override { return QStringLiteral("200006"); }

    QString GetItemCodes() const override { return Items(&TRelief::code, false); }
    QString GetItemNames() const override { return Items(&TRelief::name, false); }
    QString GetValidItemCodes() const override { return Items(&TRelief::code, true); }
    QString GetValidItemNames() const override { return Items(&TRelief::name, true); }
    QString GetNatureCodes(const QString &itemCode) const override { return Item(itemCode).natures.CodeLines(); }
    QString GetNatureNames(const QString &itemCode) const override { return Item(itemCode).natures.NameLines(); }
    QString GetValidNatureCodes(const QString &itemCode) const override
    {
        return Item(itemCode).validNatures.CodeLines();
    }
    QString GetValidNatureNames(const QString &itemCode) const override
    {
        return Item(itemCode).validNatures.NameLines();
    }
    QString GetItemName(const QString &itemCode) const override { return Item(itemCode).name; }
    QString GetValidItemCode(const QString &itemName) const override
    {
        return First([&](const TRelief &item) { return SameText(item.name, itemName) && !item.validNatures.IsEmpty(); })
            .code;
    }
    QString GetNatureName(const QString &itemCode, const QString &natureCode) const override
    {
        return Item(itemCode).natures.NameOf(natureCode);
    }
    QString GetValidNatureCode(const QString &itemCode, const QString &natureName) const override
    {
        return Item(itemCode).validNatures.CodeOf(natureName);
    }

    QString GetContentCodes() const override { return m_contents.CodeLines(); }
    QString GetContentNames() const override { return m_contents.NameLines(); }
    QString GetContentName(const QString &contentCode) const override { return m_contents.NameOf(contentCode); }
    QString GetContentCode(const QString &contentName) const override { return m_contents.CodeOf(contentName); }
    QString GetContentItemCode(const QString &contentCode) const override { return Content(contentCode, "ssyhsxdm"); }
    QString GetContentItemName(const QString &contentCode) const override { return Content(contentCode, "ssyhsxmc"); }
    QString GetContentBasisCode(const QString &contentCode) const override { return Content(contentCode, "jmjzdm"); }
    QString GetContentBasisName(const QString &contentCode) const override { return Content(contentCode, "jmjzmc"); }

    QString GetTreatyCodes() const override { return m_treaties.CodeLines(); }
    QString GetTreatyNames() const override { return m_treaties.NameLines(); }
    QString GetValidTreatyCodes() const override { return m_validTreaties.CodeLines(); }
    QString GetValidTreatyNames() const override { return m_validTreaties.NameLines(); }
    QString GetTreatyName(const QString &treatyCode) const override { return m_treaties.NameOf(treatyCode); }
    QString GetTreatyCode(const QString &treatyName) const override { return m_treaties.CodeOf(treatyName); }

    // The fixed codes hold from the first load on.
    QString GetDividendCode() const override { return m_loaded ? QStringLiteral("10") : QString(); }
    QString GetInterestCode() const override { return m_loaded ? QStringLiteral("11") : QString(); }
    QString GetRoyaltyCode() const override { return m_loaded ? QStringLiteral("12") : QString(); }
    QString GetDisabilityItemCode() const override { return m_loaded ? GetDisabilityItemCodeFixed() : QString(); }
    QString GetDisabilityItemCodeFixed() const override { return QStringLiteral("SXA031900042"); }
    QString GetDisabilityItemName() const override { return QStringLiteral("残疾、孤老、烈属减征个人所得税"); }

    QString GetTreatyItemCode(const QString &contentCode) const override
    {
        return Fixed(contentCode, std::nullopt, &TTreatyRelief::itemCode);
    }
    QString GetTreatyItemName(const QString &contentCode) const override
    {
        return Fixed(contentCode, std::nullopt, &TTreatyRelief::itemName);
    }
    QString GetTreatyBasisCode(const QString &contentCode, const QString &itemCode) const override
    {
        return Fixed(contentCode, itemCode, &TTreatyRelief::basisCode);
    }
    QString GetTreatyBasisName(const QString &contentCode, const QString &itemCode) const override
    {
        return GetTreatyBasisCode(contentCode, itemCode).isEmpty() ? QString() : TreatyBasis;
    }
    QString GetTreatyItemNameByCode(const QString &contentCode, const QString &itemCode) const override
    {
        return Fixed(contentCode, itemCode, &TTreatyRelief::itemName);
    }
    QString GetTreatyItemCodeByName(const QString &contentCode, const QString &itemName) const override
    {
        return GetTreatyItemName(contentCode) == itemName ? GetTreatyItemCode(contentCode) : QString();
    }
    QString GetTreatyBasisNameByCode(const QString &contentCode, const QString &itemCode,
                                     const QString &basisCode) const override
    {
        return GetTreatyBasisCode(contentCode, itemCode) == basisCode ? GetTreatyBasisName(contentCode, itemCode)
                                                                      : QString();
    }
    QString GetTreatyBasisCodeByName(const QString &contentCode, const QString &itemCode,
                                     const QString &basisName) const override
    {
        return basisName == TreatyBasis ? GetTreatyBasisCode(contentCode, itemCode) : QString();
    }

private:
    // What stands stays when a file is missing or damaged; the log names the file.
    static QJsonObject ReadConfig(const char *name, const char *firstList, const char *secondList = nullptr)
    {
        const QString path = TCodeDict::ConfigFile(QLatin1String(name));
        const auto file = Base::ReadFile(path);
        if (!file) {
            LogMessage(QStringLiteral("TJMXXCodeDict.Update 文件：%1不存在。").arg(path));
            return {};
        }
        const QJsonObject config = QJsonDocument::fromJson(*file).object();
        if (config.value(QLatin1String(firstList)).isArray()
            && (!secondList || config.value(QLatin1String(secondList)).isArray()))
            return config;
        LogMessage(QStringLiteral("TJMXXCodeDict.Update 文件：%1不是有效的JSon格式。").arg(path));
        return {};
    }

    // Whether there are any in the month; nothing when the file can't be read.
    std::optional<bool> ReadReliefs(const QString &month)
    {
        const QJsonObject config = ReadConfig("jmxxGz", "jmxxLb");
        if (config.isEmpty())
            return std::nullopt;
        const QJsonArray reliefs = config.value(QLatin1String("jmxxLb")).toArray();
        m_items.clear();
        for (const QJsonValue &value : reliefs) {
            if (TRelief item(value.toObject()); item.IsComplete())
                m_items.push_back(std::move(item));
        }
        return !reliefs.isEmpty() && month >= GetStartMonth();
    }

    bool ReadTreaties(const char *name)
    {
        const QJsonObject config = ReadConfig(name, "xdnrxxLb", "ssxdxxLb");
        if (config.isEmpty())
            return false;
        const auto isValid = [](const QJsonObject &row) {
            return SameText(TextOf(row, "yxbz"), u"Y") && SameText(TextOf(row, "xybz"), u"Y");
        };
        m_contents = m_treaties = m_validTreaties = {};
        m_contentRows.clear();
        for (const QJsonValue &value : config.value(QLatin1String("xdnrxxLb")).toArray()) {
            const QJsonObject content = value.toObject();
            if (!isValid(content))
                continue;
            m_contents.Add(TextOf(content, "xdnrdm"), TextOf(content, "xdnrmc"));
            m_contentRows.append(content);
        }
        for (const QJsonValue &value : config.value(QLatin1String("ssxdxxLb")).toArray()) {
            const QJsonObject treaty = value.toObject();
            m_treaties.Add(TextOf(treaty, "ssxddm"), TextOf(treaty, "ssxdmc"));
            if (isValid(treaty))
                m_validTreaties.Add(TextOf(treaty, "ssxddm"), TextOf(treaty, "ssxdmc"));
        }
        m_loaded = true;
        return true;
    }

    template <class Condition>
    const TRelief &First(Condition &&condition) const
    {
        static const TRelief none{QJsonObject()};
        const auto item = std::ranges::find_if(m_items, condition);
        return item == m_items.end() ? none : *item;
    }
    const TRelief &Item(const QString &code) const
    {
        return First([&](const TRelief &item) { return SameText(item.code, code); });
    }
    QString Items(QString TRelief::*field, bool valid) const
    {
        QStringList texts;
        for (const TRelief &item : m_items) {
            if (!valid || !item.validNatures.IsEmpty())
                texts.append(item.*field);
        }
        return JoinLines(texts);
    }
    QString Content(const QString &contentCode, const char *member) const
    {
        return TextOf(m_contentRows.value(m_contents.IndexOfCode(contentCode)), member);
    }
    // Of the row for the content, and for the item where one is given.
    QString Fixed(const QString &contentCode, const std::optional<QString> &itemCode,
                  const char *TTreatyRelief::*field) const
    {
        for (const TTreatyRelief &relief : TreatyReliefs) {
            if (m_loaded && contentCode == QLatin1String(relief.contentCode)
                && (!itemCode || *itemCode == QLatin1String(relief.itemCode)))
                return QString::fromUtf8(relief.*field);
        }
        return {};
    }

    bool m_enabled = false;
    bool m_loaded = false;
    std::vector<TRelief> m_items;
    TCodePairs m_contents;
    QList<QJsonObject> m_contentRows; // parallel to the contents
    TCodePairs m_treaties;
    TCodePairs m_validTreaties;
};

class TJMXXYHCodeDict final : public TBaseCodeDict, public IJMXXYHCodeDict {
public:
    TJMXXYHCodeDict() : TBaseCodeDict("减免信息优惠类型", "jmxxyhGz") { }

    QString GetItemCodeList(int kind, const QString &incomeItem) const override
    {
        return JoinLines(Items(kind, incomeItem, &TRelief::code));
    }
    QString GetItemNameList(int kind, const QString &incomeItem) const override
    {
        return JoinLines(Items(kind, incomeItem, &TRelief::name));
    }
    QString GetValidNatureCodes(int kind, const QString &incomeItem, const QString &itemCode) const override
    {
        return Item(kind, incomeItem, itemCode).validNatures.CodeLines();
    }
    QString GetValidNatureNames(int kind, const QString &incomeItem, const QString &itemCode) const override
    {
        return Item(kind, incomeItem, itemCode).validNatures.NameLines();
    }
    QString GetNatureCodes(int kind, const QString &incomeItem, const QString &itemCode) const override
    {
        return Item(kind, incomeItem, itemCode).natures.CodeLines();
    }
    QString GetNatureNames(int kind, const QString &incomeItem, const QString &itemCode) const override
    {
        return Item(kind, incomeItem, itemCode).natures.NameLines();
    }
    QString GetItemNameByCode(const QString &itemCode) const override
    {
        return First([&](const TItem &item) { return SameText(item.code, itemCode); }).name;
    }
    QString GetItemCodeByName(const QString &itemName) const override
    {
        return First([&](const TItem &item) { return !item.validNatures.IsEmpty() && SameText(item.name, itemName); })
            .code;
    }
    QString GetNatureNameByCode(int kind, const QString &incomeItem, const QString &itemCode,
                                const QString &natureCode) const override
    {
        return Item(kind, incomeItem, itemCode).natures.NameOf(natureCode);
    }
    QString GetNatureCodeByName(int kind, const QString &incomeItem, const QString &itemCode,
                                const QString &natureName) const override
    {
        return Item(kind, incomeItem, itemCode).validNatures.CodeOf(natureName);
    }
    int VerifyJMSXDM(int kind, const QString &incomeItem, const QString &itemCode) const override
    {
        return Item(kind, incomeItem, itemCode).IsComplete() ? 0 : -1;
    }
    int VerifyJMXZDM(int kind, const QString &incomeItem, const QString &itemCode,
                     const QString &natureCode) const override
    {
        return Item(kind, incomeItem, itemCode).validNatures.IndexOfCode(natureCode) < 0 ? -1 : 0;
    }

    QString GetPeriodItemCodeList(int kind, const QString &incomeItem, const QString &start,
                                  const QString &end) const override
    {
        return JoinLines(PeriodItems(kind, incomeItem, start, end));
    }
    QString GetPeriodItemNameList(int kind, const QString &incomeItem, const QString &start,
                                  const QString &end) const override
    {
        QStringList names = PeriodItems(kind, incomeItem, start, end);
        for (QString &name : names)
            name = GetItemNameByCode(name);
        return JoinLines(names);
    }
    QString GetPeriodNatureCodes(int kind, const QString &incomeItem, const QString &itemCode, const QString &start,
                                 const QString &end) const override
    {
        return JoinLines(PeriodNatures(kind, incomeItem, itemCode, start, end));
    }
    QString GetPeriodNatureNames(int kind, const QString &incomeItem, const QString &itemCode, const QString &start,
                                 const QString &end) const override
    {
        QStringList names = PeriodNatures(kind, incomeItem, itemCode, start, end);
        for (QString &name : names)
            name = GetNatureNameByCode(kind, incomeItem, itemCode, name);
        return JoinLines(names);
    }

protected:
    // The entries that stand stay when the file can't be read.
    int DoUpdateDict(int) override
    {
        const QByteArray text = GetEncryptedConfig(QStringLiteral("JMXXYH")).trimmed();
        if (text.isEmpty())
            return -1;
        const QString path = ConfigFile(QStringLiteral("JMXXYH"));
        const QJsonDocument config = QJsonDocument::fromJson(text);
        if (!config.isObject())
            throw Error(QStringLiteral("文件：%1不是有效的JSon格式。").arg(path));
        m_items.clear();
        const QJsonValue reliefs = config.object().value(QLatin1String("jmxxLb"));
        for (const QJsonValue &value : reliefs.toArray()) {
            if (!value.toObject().value(QLatin1String("jmxzLb")).isArray())
                throw Error(QStringLiteral("文件：%1节点【jmxzLb】缺失或不是数组类型。").arg(path));
            if (TItem item(value.toObject()); item.IsComplete())
                m_items.push_back(std::move(item));
        }
        if (!reliefs.isArray())
            throw Error(QStringLiteral("文件：%1节点【jmxxLb】缺失或不是数组类型。").arg(path));
        return 0;
    }

private:
    struct TNaturePeriod {
        QString code;
        QString from;
        QString until;
    };

    // A relief of one kind for one income item or category.
    struct TItem : TRelief {
        explicit TItem(const QJsonObject &item)
            : TRelief(item), kind(TextOf(item, "jmlx") == QLatin1String("1") ? 0 : 1),
              incomeItem(TextOf(item, "sdxmdm"))
        {
            for (const QJsonValue &value : item.value(QLatin1String("jmxzLb")).toArray()) {
                const QJsonObject nature = value.toObject();
                if (TextOf(nature, "yxbz") != QLatin1String("N"))
                    periods.append(
                        {TextOf(nature, "jmxzdm"), TextOf(nature, "yxqq").left(10), TextOf(nature, "yxqz").left(10)});
            }
        }

        int kind;
        QString incomeItem;
        QList<TNaturePeriod> periods;
    };

    // Reliefs belong to an income category, but for one item that has its own.
    static QString Category(const QString &incomeItem)
    {
        return incomeItem == QLatin1String("0404") ? incomeItem : incomeItem.left(2) + QLatin1String("00");
    }

    template <class Condition>
    const TItem &First(Condition &&condition) const
    {
        static const TItem none{QJsonObject()};
        const auto item = std::ranges::find_if(m_items, condition);
        return item == m_items.end() ? none : *item;
    }
    const TItem &Item(int kind, const QString &incomeItem, const QString &code) const
    {
        const QString category = Category(incomeItem);
        return First([&](const TItem &item) {
            return item.kind == kind && item.incomeItem == category && SameText(item.code, code);
        });
    }

    QStringList Items(int kind, const QString &incomeItem, QString TRelief::*field) const
    {
        const QString category = Category(incomeItem);
        QStringList texts;
        for (const TItem &item : m_items) {
            if (item.kind == kind && (incomeItem.isEmpty() || item.incomeItem == category)
                && !item.validNatures.IsEmpty())
                texts.append(item.*field);
        }
        return texts;
    }
    QStringList PeriodItems(int kind, const QString &incomeItem, const QString &start, const QString &end) const
    {
        QStringList codes = Items(kind, incomeItem, &TRelief::code);
        codes.removeIf(
            [&](const QString &code) { return PeriodNatures(kind, incomeItem, code, start, end).isEmpty(); });
        return codes;
    }
    QStringList PeriodNatures(int kind, const QString &incomeItem, const QString &itemCode, const QString &start,
                              const QString &end) const
    {
        const QString category = Category(incomeItem);
        QStringList codes;
        for (const TItem &item : m_items) {
            if (item.kind != kind || item.incomeItem != category || !SameText(item.code, itemCode))
                continue;
            for (const TNaturePeriod &nature : item.periods) {
                if (start <= nature.until && end >= nature.from)
                    codes.append(nature.code);
            }
        }
        return codes;
    }

    std::vector<TItem> m_items;
};

Ref<IJMXXCodeDict> NewJMXXCodeDict()
{
    return MakeRef<TJMXXCodeDict>();
}

Ref<IJMXXYHCodeDict> NewJMXXYHCodeDict()
{
    return MakeRef<TJMXXYHCodeDict>();
}
