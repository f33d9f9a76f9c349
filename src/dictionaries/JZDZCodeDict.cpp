#include "AddressTree.h"
#include "CodeDict.h"
#include "CodePairs.h"
#include "basefuncs/core/FileIO.h"
#include "frame/Guarded.h"
#include "interfaces/dictionaries/IJZDZCodeDict.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QMutex>
#include <QThreadPool>
#include <QWaitCondition>

namespace {

// Cities that plan for themselves stand beside the provinces.
constexpr std::pair<const char *, const char *> PlanCities[] = {
    {"440300", "深圳市"}, {"210200", "大连市"}, {"370200", "青岛市"}, {"330200", "宁波市"}, {"350200", "厦门市"},
};

// Everything that a load finds, whole before anyone sees it.
struct TAddresses {
    TAddressTree tree;
    TCodePairs mainland;
    TCodePairs provinceLevel;
    QString failure;
};

// Where the rows of one list may come from; the rule text counts when the file is missing or damaged.
struct TSource {
    TSource(const char *typeID, int company)
        : path(TCodeDict::ConfigFile(QLatin1String(typeID))),
          ruleText(TCodeDict::GetConfigJOSN(QLatin1String(typeID), company))
    { }

    QJsonArray Rows(QString &failure) const
    {
        for (const QByteArray &text : {Base::ReadFile(path).value_or(QByteArray()), ruleText}) {
            if (const QJsonValue rows = QJsonDocument::fromJson(text).object().value(QLatin1String("gzLb"));
                rows.isArray())
                return rows.toArray();
        }
        failure = QStringLiteral("字典未下发！文件：%1缺失或不是有效的JSon格式。").arg(path);
        return {};
    }

    QString path;
    QByteArray ruleText;
};

} // namespace

// A load works beside the caller: it builds a tree of its own and changes it for the standing one at the end.
class TJZDZCodeDict final : public TCodeDict, public IJZDZCodeDict {
public:
    TJZDZCodeDict() : TCodeDict("居住地址", "jzdzGz") { m_loads.setMaxThreadCount(1); }

    // Look-ups keep what stands until the new tree is there.
    ResultCode UpdateDict(int flag) override
    {
        TCodeDict::ClearDict();
        return Guarded("TJZDZCodeDict.DoUpdateDict", TCodeDict::GetErrorInfo(), -1, [&] { return DoUpdateDict(flag); });
    }

    void ClearDict() override
    {
        TCodeDict::ClearDict();
        m_loads.waitForDone(); // or it would be filled again
        Exchange(nullptr);
    }

    // Waits for the first load, to say how it went.
    IErrorInfo *GetErrorInfo() const override
    {
        IErrorInfo *error = TCodeDict::GetErrorInfo();
        if (const QString failure = Addresses()->failure; !failure.isEmpty())
            error->SetError(ecMessage, failure);
        return error;
    }

    QString GetProvinceCodeList() const override { return CodesIn({}); }
    QString GetProvinceNameList() const override { return NamesIn({}); }
    QString GetProvinceNameByCode(const QString &province) const override { return NameOf({province}); }
    QString GetProvinceCodeByName(const QString &province) const override { return CodeOf({province}); }
    QString GetCityCodeByName(const QString &province, const QString &city) const override
    {
        return CodeOf({province, city});
    }
    QString GetCityCodeList(const QString &province) const override { return CodesIn({province}); }
    QString GetCityNameByCode(const QString &province, const QString &city) const override
    {
        return NameOf({province, city});
    }
    QString GetCityNameList(const QString &province) const override { return NamesIn({province}); }
    QString GetCountyCodeByName(const QString &province, const QString &city, const QString &county) const override
    {
        return CodeOf({province, city, county});
    }
    QString GetCountyCodeList(const QString &province, const QString &city) const override
    {
        return CodesIn({province, city});
    }
    QString GetCountyNameByCode(const QString &province, const QString &city, const QString &county) const override
    {
        return NameOf({province, city, county});
    }
    QString GetCountyNameList(const QString &province, const QString &city) const override
    {
        return NamesIn({province, city});
    }
    QString GetStreetCodeByName(const QString &province, const QString &city, const QString &county,
                                const QString &street) const override
    {
        return CodeOf({province, city, county, street});
    }
    QString GetStreetCodeList(const QString &province, const QString &city, const QString &county) const override
    {
        return CodesIn({province, city, county});
    }
    QString GetStreetNameByCode(const QString &province, const QString &city, const QString &county,
                                const QString &street) const override
    {
        return NameOf({province, city, county, street});
    }
    QString GetStreetNameList(const QString &province, const QString &city, const QString &county) const override
    {
        return NamesIn({province, city, county});
    }

    QString GetProvincesCodeListWithoutGAT() const override { return Addresses()->mainland.CodeLines(); }
    QString GetProvincesNameListWithoutGAT() const override { return Addresses()->mainland.NameLines(); }
    QString GetProvinceLevelCodeList() const override { return Addresses()->provinceLevel.CodeLines(); }
    QString GetProvinceLevelNameList() const override { return Addresses()->provinceLevel.NameLines(); }
    QString GetProvinceLevelNameByCode(const QString &code) const override
    {
        return Addresses()->provinceLevel.NameOf(code);
    }
    QString GetProvinceLevelCodeByName(const QString &name) const override
    {
        return Addresses()->provinceLevel.CodeOf(name);
    }

    bool AddressCodeExist(const QString &code) const override { return Addresses()->tree.Find(code); }
    QString GetUpperCode(const QString &code) const override
    {
        const auto addresses = Addresses();
        const TAddressNode *node = addresses->tree.Find(code);
        return !node ? QString() : node->parentCode.isEmpty() ? code : node->parentCode;
    }

protected:
    // The database belongs to the caller's thread: what comes from there is read before the load starts.
    int DoUpdateDict(int) override
    {
        DebugLog(QStringLiteral("更新编码字典[%1] 类型ID[%2]").arg(GetTitle(), GetTypeID()));
        const int company = CurrentCompany();
        const TSource divisions("jzdzGz", company);
        const TSource streets("jdxzGz", company);
        {
            const QMutexLocker lock(&m_lock);
            ++m_pending;
        }
        m_loads.start([this, divisions, streets] {
            const auto addresses = std::make_shared<TAddresses>();
            Guarded("TJZDZCodeDict.DoUpdateJZDZ", nullptr, 0, [&] { return Load(divisions, streets, *addresses); });
            Exchange(addresses, 1);
        });
        return 0;
    }

private:
    using Path = std::initializer_list<QString>;

    static ResultCode Load(const TSource &divisions, const TSource &streets, TAddresses &addresses)
    {
        addresses.tree.AddDivisions(divisions.Rows(addresses.failure));
        for (const TAddressNode *province : addresses.tree.Root().children) {
            addresses.provinceLevel.Add(province->code, province->name);
            if (!IsSpecialRegion(province->code))
                addresses.mainland.Add(province->code, province->name);
        }
        if (addresses.failure.isEmpty()) {
            for (const auto &[code, name] : PlanCities)
                addresses.provinceLevel.Add(QString::fromUtf8(code), QString::fromUtf8(name));
            addresses.tree.AddStreets(streets.Rows(addresses.failure));
        }
        if (!addresses.failure.isEmpty())
            LogMessage(addresses.failure);
        return 0;
    }

    void Exchange(std::shared_ptr<const TAddresses> addresses, int finishedLoads = 0)
    {
        const QMutexLocker lock(&m_lock);
        m_addresses.swap(addresses);
        m_pending -= finishedLoads;
        m_loaded.wakeAll();
    }

    std::shared_ptr<const TAddresses> Addresses() const
    {
        const QMutexLocker lock(&m_lock);
        while (!m_addresses && m_pending > 0)
            m_loaded.wait(&m_lock);
        return m_addresses ? m_addresses : std::make_shared<TAddresses>();
    }

    // The division to which the codes or names lead, level by level; null when there is none.
    static const TAddressNode *Descend(const TAddressTree &tree, const TTextList TAddressNode::*keys, Path path)
    {
        const TAddressNode *node = &tree.Root();
        for (const QString &key : path) {
            const int place = (node->*keys).IndexOf(key);
            if (place < 0)
                return nullptr;
            node = node->children[static_cast<size_t>(place)];
        }
        return node;
    }
    QString NameOf(Path codes) const
    {
        const auto addresses = Addresses();
        const TAddressNode *node = Descend(addresses->tree, &TAddressNode::codes, codes);
        return node ? node->name : QString();
    }
    QString CodeOf(Path names) const
    {
        const auto addresses = Addresses();
        const TAddressNode *node = Descend(addresses->tree, &TAddressNode::names, names);
        return node ? node->code : QString();
    }
    QString CodesIn(Path names) const
    {
        const auto addresses = Addresses();
        const TAddressNode *node = Descend(addresses->tree, &TAddressNode::names, names);
        return node ? node->codes.Lines() : QString();
    }
    QString NamesIn(Path names) const
    {
        const auto addresses = Addresses();
        const TAddressNode *node = Descend(addresses->tree, &TAddressNode::names, names);
        return node ? node->names.Lines() : QString();
    }

    mutable QMutex m_lock;
    mutable QWaitCondition m_loaded;
    std::shared_ptr<const TAddresses> m_addresses; // null before the first load and when cleared
    int m_pending = 0;
    QThreadPool m_loads; // the last member: it waits for a running load before the others go
};

Ref<IJZDZCodeDict> NewJZDZCodeDict()
{
    return MakeRef<TJZDZCodeDict>();
}
