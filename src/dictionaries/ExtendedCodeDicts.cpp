/*
 * Defines four dictionaries that differ in where their entries come from and in which count as
 * valid. Education levels come from a plain file, banks from a file or else the rule text,
 * deduction kinds from the rule text alone, and relationships from rows in the program. Each
 * loader relies on UpdateDict having cleared the lists, so a class with lists of its own extends
 * ClearDict. The functions at the end make the objects.
 */
#include "BaseCodeDictEx.h"
#include "basefuncs/core/Json.h"
#include "frame/Log.h"
#include "interfaces/dictionaries/ICodeDictService.h"

#include <QJsonArray>

// Lists that the tax authority hands down, and the relationships, which look like one.

class TXELICodeDict final : public TBaseCodeDict, public IXELICodeDict {
public:
    TXELICodeDict() : TBaseCodeDict("学历", "xlGz") { }

protected:
    // Reads "xlGz.dat" with the default members, "dm" for the code and "mc" for the name, which
    // also serves as short name.
    int DoUpdateDict(int) override { return ReadListFile(QStringLiteral("学历字典"), QStringLiteral("gzLb")); }
};

// Withdrawn banks stand in lists of their own, outside the main ones. Searches by name, the code
// lists and GetCodeOrName therefore pass them over, and only GetNameByCode knows them.
class TBanksCodeDict final : public TBaseCodeDictEx, public IBanksCodeDict {
public:
    TBanksCodeDict() : TBaseCodeDictEx("开户银行字典", "khyhGz") { }

    void ClearDict() override
    {
        TBaseCodeDictEx::ClearDict();
        // Without this, withdrawn banks would pile up with each update.
        m_withdrawnCodes.Clear();
        m_withdrawnNames.Clear();
    }

    // Accounts at a bank that is withdrawn still show its name.
    QString GetNameByCode(const QString &code) const override
    {
        const QString name = TBaseCodeDictEx::GetNameByCode(code);
        // The second search runs only when the main lists lack the code, so a bank in use goes
        // before a withdrawn one with the same code.
        return name.isNull() ? Find(m_withdrawnCodes, code, m_withdrawnNames) : name;
    }

protected:
    int DoUpdateDict(int) override
    {
        const QJsonValue banks = GetConfigJSonEx(GetTypeID(), CurrentCompany()).value(QLatin1String("gzLb"));
        // Also true when neither the file nor the rule text gave an object, as the value is then
        // undefined.
        if (!banks.isArray())
            return Fail(ecMessage, QStringLiteral("解析开户银行信息文件异常，请联系主管税务机关。"),
                        QStringLiteral("TBanksCodeDict.PraseGzxx 文件：%1缺失，或节点【gzLb】缺失或不是数组类型。")
                            .arg(ConfigFile(GetTypeID())));
        for (const QJsonValue &value : banks.toArray()) {
            const QJsonObject bank = value.toObject();
            const QString code = Base::GetJsonStr(bank, QStringLiteral("dm")).trimmed();
            const QString name = Base::GetJsonStr(bank, QStringLiteral("mc")).trimmed();
            // Whatever is not "Y" counts as withdrawn.
            if (SameText(Base::GetJsonStr(bank, QStringLiteral("xybz")).trimmed(), u"Y")) {
                Add(code, name);
                AddValid(code, name);
            } else {
                m_withdrawnCodes.Add(code);
                m_withdrawnNames.Add(name);
            }
        }
        return 0;
    }

private:
    TTextList m_withdrawnCodes;
    TTextList m_withdrawnNames;
};

// Unlike with the banks, a kind that is not marked "Y" still stands in the main lists and is
// missing only from the valid ones.
class TTaxDeductCodeDict final : public TBaseCodeDictEx, public ITaxDeductCodeDict {
public:
    TTaxDeductCodeDict() : TBaseCodeDictEx("扣除项目字典", "zxkcdmGz") { }

    QString GetCode0100() const override { return QStringLiteral("0100"); }
    // Comes from the loaded entries, so it is null until an update has brought code 0100.
    QString GetName0100() const override { return GetNameByCode(GetCode0100()); }
    QString GetCode0200() const override { return QStringLiteral("0200"); }
    QString GetName0200() const override { return GetNameByCode(GetCode0200()); }

protected:
    // The kinds at the top only: those with a parent are its parts.
    int DoUpdateDict(int) override
    {
        const auto rules = RuleText(GetTypeID());
        if (!rules) {
            LogMessage(QStringLiteral("字典未下发！[%1]").arg(GetTypeID()));
            return -1;
        }
        const QJsonValue kinds = rules->value(QLatin1String("gzLb"));
        for (const QJsonValue &value : kinds.toArray()) {
            const QJsonObject kind = value.toObject();
            if (!Base::GetJsonStr(kind, QStringLiteral("sjdm")).isEmpty())
                continue;
            const QString code = Base::GetJsonStr(kind, QStringLiteral("dm"));
            const QString name = Base::GetJsonStr(kind, QStringLiteral("mc"));
            Add(code, name);
            if (SameText(Base::GetJsonStr(kind, QStringLiteral("xybz")), u"Y"))
                AddValid(code, name);
        }
        // If "gzLb" is no array, toArray gave an empty one and the loop did nothing. An empty
        // array is a success with no entries.
        return kinds.isArray() ? 0 : -1;
    }
};

class TRelationShipCodeDict final : public TBaseCodeDictEx, public IRelationShipCodeDict {
public:
    // The rows go to the base class, which fills the main lists from them and serves RowCode and
    // RowName.
    TRelationShipCodeDict() : TBaseCodeDictEx("与纳税人关系字典", "nsrgxGz", Rows) { }

    void ClearDict() override
    {
        TBaseCodeDictEx::ClearDict();
        m_elderCodes.Clear();
    }

    // These accessors go by the place in Rows and work before the first update too. Place 4, the
    // grandchildren, has none.
    QString GetSelfCode() const override { return RowCode(0); }
    QString GetSpouseCode() const override { return RowCode(1); }
    QString GetSonCode() const override { return RowCode(2); }
    QString GetDaughterCode() const override { return RowCode(3); }
    QString GetParentsCode() const override { return RowCode(5); }
    QString GetGrandparentsCode() const override { return RowCode(6); }
    QString GetSiblingCode() const override { return RowCode(7); }
    // Filled by an update and empty after ClearDict, whereas the names below are read from the
    // rows at any time.
    QString GetElderCodeList() const override { return m_elderCodes.Lines(); }
    QString GetElderNameList() const override { return JoinLines({RowName(5), RowName(6)}); }
    QString GetChildRelationCodeList() const override { return JoinLines({GetSonCode(), GetDaughterCode()}); }
    QString GetSpareCodeList() const override { return QStringLiteral(""); }
    int IndexOfElderCode(const QString &code) const override { return m_elderCodes.IndexOf(code); }

protected:
    int DoUpdateDict(int flag) override
    {
        // Each relationship is valid, so the valid lists match the main ones, which the base class
        // fills afterwards.
        for (const TCodeRow &row : Rows)
            AddValid(QString::fromUtf8(row.code), QString::fromUtf8(row.name));
        m_elderCodes.Add(GetParentsCode());
        m_elderCodes.Add(GetGrandparentsCode());
        return TBaseCodeDictEx::DoUpdateDict(flag);
    }

private:
    TTextList m_elderCodes;

    // The order matters: a row put in before "父母" would move it from place 5, and GetParentsCode
    // would then return another code. New rows belong at the end.
    static constexpr TCodeRow Rows[] = {
        {"0", "本人或户主"},
        {"1", "配偶"},
        {"2", "子"},
        {"3", "女"},
        {"4", "孙子、孙女，或外孙子、外孙女"},
        {"5", "父母"},
        {"6", "祖（外祖）父母"},
        {"7", "兄、弟、姐、妹"},
        {"8", "其他"},
    };
};

// clang-format off
Ref<IXELICodeDict> NewXELICodeDict() { return MakeRef<TXELICodeDict>(); }
// The service's macro puts these names together as New, the entry's name and CodeDict, so a
// function renamed here would no longer be found when linking.
Ref<IBanksCodeDict> NewBanksCodeDict() { return MakeRef<TBanksCodeDict>(); }
Ref<ITaxDeductCodeDict> NewTaxDeductCodeDict() { return MakeRef<TTaxDeductCodeDict>(); }
Ref<IRelationShipCodeDict> NewRelationShipCodeDict() { return MakeRef<TRelationShipCodeDict>(); }
// clang-format on
