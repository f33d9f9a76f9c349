/*
 * Reads the list of countries and regions from a file and answers which of them count as China and
 * which may be offered for a document type. The four codes 156, 344, 446 and 158 are fixed here,
 * while their short names come from the loaded list. The region filter compares short names with
 * the constants below, so the spelling in the list has to match them.
 */
#include "BaseCodeDict.h"
#include "frame/Error.h"
#include "interfaces/dictionaries/IGJDQCodeDict.h"

namespace {

const QString China = QStringLiteral("中国");
const QString HongKong = QStringLiteral("中国香港");
const QString Macao = QStringLiteral("中国澳门");
const QString Taiwan = QStringLiteral("中国台湾");

} // namespace

class TGJDQCodeDict final : public TBaseCodeDict, public IGJDQCodeDict {
public:
    TGJDQCodeDict() : TBaseCodeDict("国家或地区", "gjhdqGz") { }

    QString GetCode156() const override { return QStringLiteral("156"); }
    QString GetShortName156() const override { return GetShortNameByCode(GetCode156()); }
    QString GetCode344() const override { return QStringLiteral("344"); }
    QString GetShortName344() const override { return GetShortNameByCode(GetCode344()); }
    QString GetCode446() const override { return QStringLiteral("446"); }
    QString GetShortName446() const override { return GetShortNameByCode(GetCode446()); }
    QString GetCode158() const override { return QStringLiteral("158"); }
    QString GetShortName158() const override { return GetShortNameByCode(GetCode158()); }

    bool IsChinaCode(const QString &code) const override
    {
        return code == GetCode156() || code == GetCode344() || code == GetCode446() || code == GetCode158();
    }
    // Goes by way of the code, so the name has to be spelled as in the loaded list.
    bool IsChinaName(const QString &name) const override { return IsChinaCode(GetCodeByName(name)); }

    QString GetRegionNameList(const QString &documentType) const override
    {
        const bool hongKongOrMacao = documentType == QLatin1String("210") || documentType == QLatin1String("237");
        const bool foreign = documentType == QLatin1String("208") || documentType == QLatin1String("233");
        QStringList names;
        for (const QString &name : m_shortNames.Texts()) {
            const bool special = name == HongKong || name == Macao;
            // Types 210 and 237 get Hong Kong and Macao only. Types 208 and 233 get everything
            // except those two, Taiwan and China. Any other type gets the full list, since
            // !foreign is then true for each name.
            if (hongKongOrMacao ? special : !foreign || (!special && name != Taiwan && name != China))
                names.append(name);
        }
        return JoinLines(names);
    }

protected:
    int DoUpdateDict(int) override
    {
        const TRowFields fields{QStringLiteral("gjdm"), QStringLiteral("gjmc"), QStringLiteral("gjjc")};
        if (ReadListFile(QStringLiteral("国籍或地区"), QStringLiteral("gjhdqxxLb"), fields) != 0)
            return -1;
        const int taiwan = IndexOfCode(GetCode158());
        // Without this check the replacement below would run with position -1.
        if (taiwan < 0)
            throw Error(QStringLiteral("文件：%1缺少代码158。").arg(ConfigFile(GetTypeID())));
        // The codes and short names are parallel, so the position of code 158 is also that of its
        // short name. Setting the constant here makes sure that GetRegionNameList recognises the
        // entry, whatever short name the file has.
        m_shortNames.Replace(taiwan, Taiwan);
        return 0;
    }
};

Ref<IGJDQCodeDict> NewGJDQCodeDict()
{
    return MakeRef<TGJDQCodeDict>();
}
