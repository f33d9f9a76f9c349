#include "TaxOffices.h"

#include "frame/Ask.h"
#include "frame/Log.h"
#include "interfaces/globals/IKjywrInfos.h"

void FillTaxOfficeNames(IKjywrInfos *companies, IProgressView *progress)
{
    constexpr qsizetype most = 100; // codes of one request
    QStringList codes;
    for (int index = 0; index < companies->Count(); ++index) {
        const IKjywrInfo *company = companies->Item(index);
        if (company->ZGSWJGMC().isEmpty())
            codes << company->ZGSWJG() << company->ZGSWSKFJ_DM();
    }
    codes.removeAll(QString());
    codes.removeDuplicates();
    if (codes.isEmpty())
        return;
    Progress shown(progress, QStringLiteral("正在处理，请稍候..."));
    QHash<QString, QString> names;
    for (qsizetype start = 0; start < codes.size(); start += most) {
        QJsonArray part;
        for (const QString &code : codes.mid(start, most)) {
            bool isNumber = false;
            const qint64 number = code.toLongLong(&isNumber);
            part << (isNumber && !code.startsWith(u'0') ? QJsonValue(number) : QJsonValue(code));
        }
        try {
            for (const QJsonValue &answer : Ask("NC002", {{"codeType", "DM_GY_SWJG"}, {"codes", part}}).toArray())
                names.insert(answer["code"].toVariant().toString(), answer["name"].toString());
        } catch (const AskError &error) {
            LogMessage(QStringLiteral("[FillTaxOfficeNames]") + error.Message());
        }
        shown.MoveTo(static_cast<int>(90 * qMin(start + most, codes.size()) / codes.size()));
    }
    for (int index = 0; index < companies->Count(); ++index) {
        IKjywrInfo *company = companies->Item(index);
        if (company->ZGSWJGMC().isEmpty())
            company->SetZGSWJGMC(names.value(company->ZGSWJG()));
        if (company->ZGSWSKFJ_MC().isEmpty())
            company->SetZGSWSKFJ_MC(names.value(company->ZGSWSKFJ_DM()));
    }
}

QJsonObject AskCompany(const QString &number, const QString &djxh)
{
    for (const QJsonValue &found : ListIn(Ask("NL001", {{"nsrsbh", number}}), "companies")) {
        if (found["DJXH"].toString() == djxh)
            return found.toObject();
    }
    return {};
}
