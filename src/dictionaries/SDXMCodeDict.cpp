/*
 * Maps income item codes to names and to collection item codes, using tables compiled into the
 * program. DoUpdateDict copies the tables into the base dictionary and into lists kept here, and
 * the lookups then search one list and read another at the same position. A code that the current
 * table lacks can still get its name from a second table of former names. The non-wage codes are
 * worked out during the same load, so the methods that read them need the load to have run.
 */
#include "BaseCodeDict.h"
#include "interfaces/dictionaries/ISDXMCodeDict.h"

namespace {

struct TIncomeItem {
    const char *code;
    const char *name;
    const char *collectionItem;
};

// Row order becomes the order of the entries and of the non-wage lists. Rows can share a
// collection item, so an item does not lead back to one code: 101060100 belongs to both 0100 and
// 0101.
constexpr TIncomeItem Items[] = {
    {"0100", "工资薪金所得", "101060100"},
    {"0101", "正常工资薪金", "101060100"},
    {"0102", "无住所个人正常工资薪金", "101060100"},
    {"0103", "全年一次性奖金收入", "101060100"},
    {"0104", "无住所个人数月奖金", "101060100"},
    {"0107", "内退一次性补偿金", "101060100"},
    {"0108", "解除劳动合同一次性补偿金", "101060100"},
    {"0109", "个人股权激励收入", "101060100"},
    {"0110", "年金领取", "101060100"},
    {"0111", "提前退休一次性补贴", "101060100"},
    {"0112", "央企负责人绩效薪金延期兑现收入和任期奖励", "101060100"},
    {"0113", "单位低价向职工售房", "101060100"},
    {"0114", "税收递延型商业养老金", "101060100"},
    {"0200", "经营所得", ""},
    {"0400", "劳务报酬", "101060400"},
    {"0401", "一般劳务报酬所得", "101060400"},
    {"0402", "保险营销员佣金收入", "101060400"},
    {"0403", "证券经纪人佣金收入", "101060400"},
    {"0404", "法律援助补贴劳务报酬", "101060400"},
    {"0489", "其他连续劳务报酬", "101060400"},
    {"0499", "其他非连续劳务报酬", "101060400"},
    {"0500", "稿酬所得", "101060500"},
    {"0600", "特许权使用费所得", "101060600"},
    {"0701", "上市公司股息红利所得(沪市、深市、创业板)", "101060799"},
    {"0702", "三板市场股息红利所得", "101060799"},
    {"0703", "证券资金利息所得", "101060799"},
    {"0704", "国债利息", "101060799"},
    {"0705", "国家发行的金融债券利息", "101060799"},
    {"0706", "地方政府债券利息", "101060799"},
    {"0707", "储蓄存款利息所得", "101060701"},
    {"0708", "税收递延型商业养老金（已失效）", "101060799"},
    {"0709", "持有创新企业境内发行存托凭证", "101060799"},
    {"0799", "其他利息、股息、红利所得", "101060799"},
    {"0800", "财产租赁所得", "101060899"},
    {"0801", "个人房屋出租所得", "101060801"},
    {"0899", "其他财产租赁所得", "101060899"},
    {"0900", "财产转让所得", "101060900"},
    {"0901", "股票转让所得", "101060904"},
    {"0902", "个人房屋转让所得", "101060902"},
    {"0903", "限售股转让所得", "101060901"},
    {"0904", "财产拍卖所得及回流文物拍卖所得", "101060903"},
    {"0905", "股权转让所得", "101060905"},
    {"0999", "其他财产转让所得", "101060999"},
    {"1001", "省级、部级、军级奖金", "101061000"},
    {"1002", "外国组织和国际组织奖金", "101061000"},
    {"1003", "见义勇为奖金", "101061000"},
    {"1004", "举报、协查违法犯罪奖金", "101061000"},
    {"1005", "社会福利募捐奖金、体彩奖金", "101061000"},
    {"1006", "有奖发票奖金", "101061000"},
    {"1008", "随机赠送礼品", "101061000"},
    {"1099", "其他偶然所得", "101061000"},
};

// Names that older codes had; they are used for what the list no longer has.
constexpr TCodeRow FormerItems[] = {
    {"0100", "工资薪金"},     {"0200", "生产、经营"},   {"0301", "承包经营、承租经营"},
    {"0902", "房屋转让所得"}, {"0800", "财产租赁所得"}, {"0900", "财产转让所得"},
};

} // namespace

class TSDXMCodeDict final : public TBaseCodeDict, public ISDXMCodeDict {
public:
    TSDXMCodeDict() : TBaseCodeDict("所得项目", "sdxxGz") { }

    // DoUpdateDict only appends, so these lists have to be emptied together with the base lists.
    // If m_collectionItems kept its old rows, its positions would no longer match the codes.
    void ClearDict() override
    {
        TBaseCodeDict::ClearDict();
        m_collectionItems.Clear();
        m_formerCodes.Clear();
        m_formerNames.Clear();
        m_nonWageCodes.Clear();
    }

    QString GetNameByCode(const QString &code) const override
    {
        // The former names are asked only when the base gives null, so a current name wins. 0100
        // gives 工资薪金所得 and not the former 工资薪金, while 0301 is found only among the former items.
        const QString name = TBaseCodeDict::GetNameByCode(code);
        return name.isNull() ? Find(m_formerCodes, code, m_formerNames) : name;
    }

    // What the program calls an item elsewhere, and what others call it: 正常工资薪金所得, 全年一次性奖金.
    QString GetCodeByAnyName(const QString &name) const override
    {
        // The name is tried as it stands, then each ending is taken off if present or added if
        // not, always starting from the original name. The first code found is kept. 正常工资薪金所得
        // loses 所得 and gives 0101; 全年一次性奖金 fails with 所得 added, then matches 全年一次性奖金收入 and gives
        // 0103.
        QString code = TBaseCodeDict::GetCodeByAnyName(name);
        for (const QString &end : {QStringLiteral("所得"), QStringLiteral("收入")}) {
            if (code.isEmpty())
                code = TBaseCodeDict::GetCodeByAnyName(name.endsWith(end) ? name.chopped(end.size()) : name + end);
        }
        return code;
    }

    QString GetZspmByName(const QString &name) const override { return Find(m_names, name, m_collectionItems); }
    QString GetZspmByCode(const QString &code) const override { return Find(m_codes, code, m_collectionItems); }
    QString GetZspmByAny(const QString &text) const override
    {
        // A text that is no item name gives null here and is then tried as a code, so 0401 leads
        // to 101060400.
        const QString item = GetZspmByName(text); // the short names are the names
        return item.isNull() ? GetZspmByCode(text) : item;
    }
    // The same list is searched and read, so a current code comes back unchanged. Former codes
    // such as 0301 are not in it.
    QString GetNewCodeByCode(const QString &code) const override { return Find(m_codes, code, m_codes); }

// The # operator turns the code into text exactly as written, so 0101 keeps its leading zero and
// is never read as an octal number. The name getter calls the base lookup by its full name and so
// bypasses the former names.
#define GETTERS(code)                                                                                                  \
    QString GetCode##code() const override                                                                             \
    {                                                                                                                  \
        return QStringLiteral(#code);                                                                                  \
    }                                                                                                                  \
    QString GetName##code() const override                                                                             \
    {                                                                                                                  \
        return TBaseCodeDict::GetNameByCode(QStringLiteral(#code));                                                    \
    }
    INCOME_ITEM_GETTERS(GETTERS)
#undef GETTERS

    bool IsNonWageCode(const QString &code) const override
    {
        // False does not prove that a code is a wage item: 0903 and unknown codes are not in the
        // list either.
        return m_nonWageCodes.IndexOf(code) >= 0;
    }

    QString GetNonWageCodesQuoted(const QString &separator, const QString &quote) const override
    {
        return Quoted(m_nonWageCodes.Texts(), separator, quote);
    }

    QString GetNonWageNamesQuoted(const QString &separator, const QString &quote) const override
    {
        QStringList names;
        for (const QString &code : m_nonWageCodes.Texts())
            names.append(GetNameByCode(code));
        return Quoted(names, separator, quote);
    }

    QString GetNamesByCodes(const QString &codes) const override
    {
        const QStringList items = codes.split(QLatin1Char(','));
        QString names;
        for (qsizetype index = 0; index < items.size(); ++index) {
            const QString name = GetNameByCode(items.at(index));
            // An unknown code adds neither a name nor a comma, so 0101,9999,0400 gives
            // 正常工资薪金,劳务报酬. The codes are not trimmed before the lookup.
            names += name;
            if (!name.isEmpty() && index < items.size() - 1)
                names += QLatin1Char(',');
        }
        return names;
    }

    // No item has sub-items at present; a known code gives an empty list, an unknown one null.
    QString GetSubItemValues(const QString &code) const override
    {
        return IndexOfCode(code) < 0 ? QString() : Empty();
    }
    QString GetSubItemNames(const QString &code) const override
    {
        return GetSubItemValues(code);
    }
    int IndexOfSubItemName(const QString &, const QString &) const override
    {
        return -1;
    }
    int IndexOfSubItemValue(const QString &, const QString &) const override
    {
        return -1;
    }
    int GetSubItemCount(const QString &) const override
    {
        return 0;
    }
    QString GetSubItemValue(const QString &, const QString &) const override
    {
        return Empty();
    }
    QString GetSubItemName(const QString &, const QString &) const override
    {
        return Empty();
    }

protected:
    int DoUpdateDict(int) override
    {
        for (const TIncomeItem &item : Items) {
            const QString code = QString::fromUtf8(item.code);
            // This Add and the one for the collection item must stay paired, one of each per row,
            // because the two lists are matched by position.
            Add(code, QString::fromUtf8(item.name));
            m_collectionItems.Add(QString::fromUtf8(item.collectionItem));
            // Wage items are those that start with 01; 0903 is left out as well although it is no
            // wage code. 1001 starts with 10, so it does go into the list.
            if (!code.startsWith(QLatin1String("01")) && code != QLatin1String("0903"))
                m_nonWageCodes.Add(code);
        }
        // These rows bypass the base Add, so they serve name lookup without becoming entries of
        // the dictionary.
        for (const TCodeRow &item : FormerItems) {
            m_formerCodes.Add(QString::fromUtf8(item.code));
            m_formerNames.Add(QString::fromUtf8(item.name));
        }
        return 0;
    }

private:
    // Empty but not null, unlike QString(). GetSubItemValues relies on that difference to tell a
    // known code from an unknown one.
    static QString Empty()
    {
        return QStringLiteral("");
    }
    static QString Quoted(const QStringList &texts, const QString &separator, const QString &quote)
    {
        // The inner quotes come from the join and the outer two are added around it: a and b with
        // a comma and a single quote give 'a','b'. An empty list gives null instead of a bare pair
        // of quotes.
        return texts.isEmpty() ? QString() : quote + texts.join(quote + separator + quote) + quote;
    }

    TTextList m_collectionItems; // parallel to the codes
    TTextList m_formerCodes;
    TTextList m_formerNames;
    TTextList m_nonWageCodes;
};

Ref<ISDXMCodeDict> NewSDXMCodeDict()
{
    return MakeRef<TSDXMCodeDict>();
}
