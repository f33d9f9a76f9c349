/*
 * Fills three dictionaries from configuration that is delivered apart from the program: rent
 * deduction amounts by city, the declaration items opened for the current company, and a pair of
 * download addresses. Each does its work in DoUpdateDict, which returns 0 on success and otherwise
 * a failure result. The rent dictionary also keeps amounts parallel to its codes and their
 * maximum, and both have to be cleared with the codes.
 */
#include "BaseCodeDict.h"
#include "basefuncs/core/FileIO.h"
#include "basefuncs/core/Json.h"
#include "frame/Log.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "law/TaxLaw.h"
#include "tax/CalcExpr.h"

#include <QFile>
#include <QJsonArray>
#include <QJsonDocument>

// What differs from year to year, company to company and installation to installation.

class TZFZJDKJECodeDict final : public TBaseCodeDict, public IZFZJDKJECodeDict {
public:
    TZFZJDKJECodeDict() : TBaseCodeDict("住房租金工作城市抵扣金额编码字典", "zxkcdmGz") { }

    void ClearDict() override
    {
        // The amounts are found by the position of the code. Old ones left in front would give
        // every newly loaded city the amount of another.
        TBaseCodeDict::ClearDict();
        m_amounts.clear();
        m_maxAmount = {};
    }

    // An unknown city has position -1, for which QList::value returns a default Money instead of
    // failing.
    Money GetAmountByCode(const QString &cityCode) const override { return m_amounts.value(IndexOfCode(cityCode)); }
    Money GetMaxAmount() const override { return m_maxAmount; }

protected:
    // "city|code|amount" in the file of the income year, or else of the newest year before it.
    int DoUpdateDict(int) override
    {
        constexpr int FirstYear = TaxLaw::PresentLaw.Year();
        const int incomeYear = GlobalSystemBusinessInfo()->SDNF().toInt();
        int year = incomeYear;
        // For income year 2026 without a file, 2025 is tried next, and so on down to FirstYear. A
        // year setting that is not a number becomes 0, skips the loop and ends in the error below.
        while (year >= FirstYear && !QFile::exists(FileOf(year)))
            --year;
        const auto file = Base::ReadFile(FileOf(year));
        // The loop leaves year at FirstYear - 1 when it finds nothing. The message names the file
        // of the income year, not the last one tried.
        if (year < FirstYear || !file)
            return Fail(ecMessage, QStringLiteral("住房租金抵扣金额文件：%1不存在。").arg(FileOf(incomeYear)));
        for (const QString &line : QString::fromUtf8(*file).split(QLatin1Char('\n'))) {
            const QStringList fields = line.trimmed().split(QLatin1Char('|'));
            if (fields.size() < 3) // remarks
                continue;
            Add(fields.at(1), fields.at(0));
            // An amount that cannot be read counts as 0. The row is still appended, because Add
            // has already added its code and the two lists must keep the same length.
            m_amounts.append(Money::FromDouble(ReadNumber(fields.at(2)).value_or(0)));
            m_maxAmount = std::max(m_maxAmount, m_amounts.constLast());
        }
        return 0;
    }

private:
    static QString FileOf(int year) { return ConfigFile(QStringLiteral("ZFZJDKJE_%1").arg(year)); }

    QList<Money> m_amounts; // parallel to the codes
    Money m_maxAmount;
};

class THZSBKTXXCodeDict final : public TBaseCodeDict, public IHZSBKTXXCodeDict {
public:
    THZSBKTXXCodeDict() : TBaseCodeDict("汇总申报开通信息", "hzsbktxx") { }

    bool IsItemOpened(const QString &code) const override { return IndexOfCode(code) >= 0; }

protected:
    // Another company's permissions never count: only the company's own rule text will do.
    int DoUpdateDict(int) override
    {
        const auto rules = QJsonDocument::fromJson(GetConfigJOSNBySelf(GetTypeID(), CurrentCompany()).trimmed());
        if (!rules.isObject()) {
            LogMessage(QStringLiteral("字典未下发！[%1]").arg(GetTypeID()));
            return -1;
        }
        const QJsonValue opened = rules.object().value(QLatin1String("hzsbktxxLb"));
        const Ref<ISDXMCodeDict> items = GetSDXMCodeDict();
        for (const QJsonValue &value : opened.toArray()) {
            const QString category = value.toVariant().toString();
            // The category itself is added as well as its items, so IsItemOpened answers true for
            // both.
            Add(category, items->GetNameByCode(category));
            for (const TCategory &expanded : Categories) {
                if (category != QLatin1String(expanded.code))
                    continue;
                for (const QString &item : QString::fromLatin1(expanded.items).split(QLatin1Char(' ')))
                    Add(item, items->GetNameByCode(expanded.nameOfCategory ? category : item));
            }
        }
        // If the list is absent or not an array, toArray gave nothing to add, and the result tells
        // this apart from a valid list that is empty.
        return opened.isArray() ? 0 : -1;
    }

private:
    struct TCategory {
        const char *code;
        const char *items;
        bool nameOfCategory;
    };
    static constexpr TCategory Categories[] = {
        {"0100", "0101 0102 0103 0104 0105 0106 0107 0108 0109 0110 0112 0113 0111 0114", false},
        {"0400", "0401 0402 0403 0499", false},
        {"0500", "0501", true},
        {"0600", "0601", true},
    };
};

class TPelliskoDownLoadUrlCodeDict final : public TBaseCodeDict, public IPelliskoDownLoadUrlCodeDict {
public:
    TPelliskoDownLoadUrlCodeDict() : TBaseCodeDict("Pellisko下载地址编码字典", "AppDownLoad") { }

    // The single entry holds the web address as its name and the app address as its code. Before a
    // successful load, value(0) gives an empty string.
    QString GetWebUrl() const override { return m_names.Texts().value(0); }
    QString GetAppUrl() const override { return m_codes.Texts().value(0); }

protected:
    int DoUpdateDict(int) override
    {
        const QByteArray text = GetEncryptedConfig(GetTypeID()); // it says itself when there is none
        const auto addresses = QJsonDocument::fromJson(text);
        if (!addresses.isObject())
            return text.isEmpty()
                ? -1
                : Fail(ecMessage, QStringLiteral("文件：%1不是有效的JSon格式。").arg(ConfigFile(GetTypeID())));
        Add(Base::GetJsonStr(addresses.object(), QStringLiteral("AppUrl")),
            Base::GetJsonStr(addresses.object(), QStringLiteral("WebUrl")));
        return 0;
    }
};

// clang-format off
Ref<IZFZJDKJECodeDict> NewZFZJDKJECodeDict() { return MakeRef<TZFZJDKJECodeDict>(); }
Ref<IHZSBKTXXCodeDict> NewHZSBKTXXCodeDict() { return MakeRef<THZSBKTXXCodeDict>(); }
Ref<IPelliskoDownLoadUrlCodeDict> NewPelliskoDownLoadUrlCodeDict() { return MakeRef<TPelliskoDownLoadUrlCodeDict>(); }
// clang-format on
