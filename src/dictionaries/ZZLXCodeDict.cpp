#include "BaseCodeDict.h"
#include "frame/Log.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/dictionaries/IZZLXCodeDict.h"
#include "interfaces/globals/IKjywrInfo.h"

namespace {

struct TDocument {
    const char *code;
    const char *name;
    const char *shortName;
    const char *registrationType;
    std::string_view groups; // H all of persons but the identity card, C checked online, P of persons
};

constexpr TDocument Documents[] = {
    {"201", "居民身份证", "居民身份证", "431", "CP"},
    {"227", "中国护照", "中国护照", "431", "HCP"},
    {"210", "港澳居民来往内地通行证", "港澳居民来往内地通行证", "432", "HCP"},
    {"213", "台湾居民来往大陆通行证", "台湾居民来往大陆通行证", "432", "HCP"},
    {"237", "中华人民共和国港澳居民居住证", "港澳居民居住证", "432", "HCP"},
    {"238", "中华人民共和国台湾居民居住证", "台湾居民居住证", "432", "HCP"},
    {"208", "外国护照", "外国护照", "433", "HP"},
    {"233", "外国人永久居留身份证（外国人永久居留证）", "外国人永久居留身份证", "433", "HCP"},
    {"299", "其他个人证件", "其他个人证件", "299", "HP"},
    {"239", "中华人民共和国外国人工作许可证（A类）", "外国人工作许可证（A类）", "", ""},
    {"240", "中华人民共和国外国人工作许可证（B类）", "外国人工作许可证（B类）", "", ""},
    {"241", "中华人民共和国外国人工作许可证（C类）", "外国人工作许可证（C类）", "", ""},
    {"50", "特殊证件类型", "特殊证件类型", "431", "C"},
};

bool Has(const TDocument &document, char group)
{
    return document.groups.find(group) != std::string_view::npos;
}

const QString IdCard = QStringLiteral("201");
const QString IdCardAlias = QStringLiteral("身份证");
const QString Special = QStringLiteral("50"); // stands for companies and groups
const QString SpecialAlias = QStringLiteral("特别证件");
const QString ShareholderGroup = QStringLiteral("上市公司股东组");
const QString CreditUnionNo = QStringLiteral("NCXYS0000000000");
const QString ConsolidatedNo = QStringLiteral("HZSB0000000000");
const QString LineBreak = QStringLiteral("\r\n");

// What people write into their lists.
constexpr TCodeRow CommonNames[] = {
    {"201", "二代身份证"},
    {"201", "第二代身份证"},
    {"201", "二代居民身份证"},
    {"201", "中国居民身份证"},
    {"208", "护照"},
    {"227", "中国公民护照"},
    {"210", "回乡证"},
    {"210", "港澳通行证"},
    {"210", "港澳居民通行证"},
    {"210", "港澳回乡证"},
    {"213", "台胞证"},
    {"213", "台湾通行证"},
    {"213", "台湾居民通行证"},
    {"237", "港澳居住证"},
    {"238", "台湾居住证"},
    {"233", "外国人永久居留证"},
    {"233", "外国人永久居留身份证"},
    {"233", "永久居留证"},
};

// What a person without an identity card may show, without 299 其他个人证件.
const QStringList &NonIdCardCodes()
{
    static const QStringList codes = QStringLiteral("227,210,213,237,238,208,233,239,240,241").split(QLatin1Char(','));
    return codes;
}

// Documents that may stand beside another one.
constexpr struct {
    const char *code;
    const char *related;
} RelatedDocuments[] = {
    {"210", "237"}, {"237", "210"}, {"213", "238"}, {"238", "213"}, {"208", "208,233,239,240,241"},
    {"233", "208"}, {"239", "208"}, {"240", "208"}, {"241", "208"}, {"227", "227"},
};

} // namespace

class TZZLXCodeDict final : public TBaseCodeDict, public IZZLXCodeDict {
public:
    TZZLXCodeDict() : TBaseCodeDict("证件类型对照表", "zzlxGz") { }

    void ClearDict() override
    {
        TBaseCodeDict::ClearDict();
        m_registrationTypes.Clear();
        m_personCodes.Clear();
        m_personNames.Clear();
        m_nonIdCardPersonCodes.clear();
        m_checkedOnline.clear();
    }

    // Never null: what is no name may still be a short name.
    QString GetCodeByName(const QString &name) const override
    {
        return name == IdCardAlias ? IdCard : GetCodeByAnyName(name);
    }

    QString GetCodeByAnyName(const QString &name) const override
    {
        const QString code = TBaseCodeDict::GetCodeByAnyName(name);
        const auto *const common =
            std::ranges::find_if(CommonNames, [&](const TCodeRow &row) { return name == QString::fromUtf8(row.name); });
        return code.isEmpty() && common != std::end(CommonNames) ? QString::fromLatin1(common->code) : code;
    }

    QString GetCodeOrName(const QString &text) const override
    {
        const QString found = TBaseCodeDict::GetCodeOrName(text);
        return found.isNull() && (text == ShareholderGroup || text == SpecialAlias) ? Special : found;
    }

    QString GetNameList() const override
    {
        QStringList names = m_names.Texts();
        names.removeOne(GetNameByCode(Special));
        return names.join(LineBreak);
    }

    int IndexOfName(const QString &name) const override
    {
        if (name == IdCardAlias)
            return IndexOfCode(IdCard);
        const int index = TBaseCodeDict::IndexOfName(name);
        return index < 0 ? IndexOfShortName(name) : index;
    }

    int IndexOfShortName(const QString &name) const override
    {
        return name == SpecialAlias ? IndexOfCode(Special) : TBaseCodeDict::IndexOfShortName(name);
    }

    // The codes are all current.
    QString GetNewCodeByCode(const QString &code) const override { return Find(m_codes, code, m_codes); }
    QString GetCodeByNewCode(const QString &newCode) const override { return Find(m_codes, newCode, m_codes); }
    int IndexOfNewCode(const QString &newCode) const override { return IndexOfCode(newCode); }

    QString GetHxscCodeList() const override { return JoinLines(m_nonIdCardPersonCodes); }
    QString GetNonIdCardNameList() const override { return NamesOf(NonIdCardCodes()); }
    QString GetDefaultName() const override { return GetNameByCode(IdCard); }
    QString GetSfzAlias() const override { return IdCardAlias; }

#define GETTERS(code)                                                                                                  \
    QString GetCode##code() const override                                                                             \
    {                                                                                                                  \
        return QStringLiteral(#code);                                                                                  \
    }                                                                                                                  \
    QString GetName##code() const override                                                                             \
    {                                                                                                                  \
        return ConstantName(QStringLiteral(#code));                                                                    \
    }
    IDENTITY_DOCUMENT_GETTERS(GETTERS)
#undef GETTERS

    QString GetNcxysNo() const override
    {
        return CreditUnionNo;
    }
    QString GetCompanyNo() const override
    {
        const IKjywrInfo *company = GlobalKjywrInfo();
        return QLatin1String("XX") + (company ? company->KJYWRBM() : QString());
    }
    QString GetSsgsgdzName() const override
    {
        return ShareholderGroup;
    }
    QString GetNcxysName() const override
    {
        return QStringLiteral("农村信用社");
    }
    QString GetCompanySpecialNo() const override
    {
        return SpecialNo(GetCompanyNo());
    }
    QString GetNcxysSpecialNo() const override
    {
        return SpecialNo(CreditUnionNo);
    }
    QString GetHzsbSpecialNo() const override
    {
        return SpecialNo(ConsolidatedNo);
    }
    QString GetHzsbNo() const override
    {
        return ConsolidatedNo;
    }
    QString GetHzsbName() const override
    {
        return {};
    }

    bool IsNotCode201(const QString &code) const override
    {
        return !code.isEmpty() && code != QLatin1String("-1") && code != IdCard;
    }
    QString GetNon201CodesQuoted(const QString &separator, const QString &quote) const override
    {
        return quote + NonIdCardCodes().join(quote + separator + quote) + quote;
    }
    QString GetCode201Quoted(const QString &, const QString &quote) const override
    {
        return quote + IdCard + quote;
    }
    QString GetCurrentName233() const override
    {
        return GetName233();
    }

    QString GetZRRDJZCLXByCode(const QString &code) const override
    {
        if (code.isEmpty())
            return QStringLiteral("431");
        if (code == QLatin1String("99"))
            return QStringLiteral("433");
        const QString type = Find(m_codes, code, m_registrationTypes);
        if (type.isEmpty())
            LogMessage(QStringLiteral("[TZZLXCodeDict.GetZRRDJZCLXByCode]获取不到登记注册类型ACode：%1").arg(code));
        return type;
    }

    QStringList GetSfdsfjyList() const override
    {
        return m_checkedOnline;
    }

    QString GetRelatedNames(const QString &name) const override
    {
        const QString code = m_codes.Texts().value(m_names.Texts().indexOf(name));
        for (const auto &document : RelatedDocuments) {
            if (code == QLatin1String(document.code))
                return NamesOf(QString::fromLatin1(document.related).split(QLatin1Char(',')));
        }
        return {};
    }

    QString GetPersonCodeList() const override
    {
        return m_personCodes.Lines();
    }
    QString GetPersonNameList() const override
    {
        return m_personNames.Lines();
    }
    QString GetPersonCodeByName(const QString &name) const override
    {
        return Find(m_personNames, name, m_personCodes);
    }
    QString GetPersonNameByCode(const QString &code) const override
    {
        return Find(m_personCodes, code, m_personNames);
    }
    int IndexOfPersonCode(const QString &code) const override
    {
        return m_personCodes.IndexOf(code);
    }
    int IndexOfPersonName(const QString &name) const override
    {
        return m_personNames.IndexOf(name);
    }

protected:
    int DoUpdateDict(int) override
    {
        for (const TDocument &document : Documents) {
            const QString code = QString::fromUtf8(document.code);
            const QString name = QString::fromUtf8(document.name);
            Add(code, name, QString::fromUtf8(document.shortName));
            m_registrationTypes.Add(QString::fromUtf8(document.registrationType));
            if (Has(document, 'H'))
                m_nonIdCardPersonCodes.append(code);
            if (Has(document, 'C'))
                m_checkedOnline.append(code);
            if (Has(document, 'P'))
                AddPerson(code, name);
        }
        AddPerson(QStringLiteral("291"), QStringLiteral("出生医学证明"));
        return 0;
    }

private:
    void AddPerson(const QString &code, const QString &name)
    {
        m_personCodes.Add(code);
        m_personNames.Add(name);
    }

    // Documents that are no longer issued have a code only.
    QString ConstantName(const QString &code) const
    {
        if (code == QLatin1String("99"))
            return QStringLiteral("外籍人编码");
        const QString name = GetNameByCode(code);
        return name.isNull() ? GetPersonNameByCode(code) : name;
    }

    QString NamesOf(const QStringList &codes) const
    {
        QStringList names;
        for (const QString &code : codes)
            names.append(GetNameByCode(code));
        return names.join(LineBreak);
    }

    static QString SpecialNo(const QString &number)
    {
        return Special + QLatin1Char('_') + number;
    }

    TTextList m_registrationTypes; // parallel to the codes
    TTextList m_personCodes;
    TTextList m_personNames;
    QStringList m_nonIdCardPersonCodes;
    QStringList m_checkedOnline;
};

Ref<IZZLXCodeDict> NewZZLXCodeDict()
{
    return MakeRef<TZZLXCodeDict>();
}
