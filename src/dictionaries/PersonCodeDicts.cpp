#include "BaseCodeDict.h"
#include "basefuncs/core/FileIO.h"
#include "basefuncs/core/Texts.h"
#include "frame/Gbk.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/ISubAppInfo.h"

// The small dictionaries that describe a person.

class TZIWUCodeDict final : public TBaseCodeDict, public IZIWUCodeDict {
public:
    TZIWUCodeDict() : TBaseCodeDict("职务", "9002", Rows) { }

    QString GetCode1() const override { return QStringLiteral("1"); }
    QString GetName1() const override { return QStringLiteral("高层"); }
    QString GetCode2() const override { return QStringLiteral("2"); }
    QString GetName2() const override { return QStringLiteral("中层"); }
    QString GetCode3() const override { return QStringLiteral("3"); }
    QString GetName3() const override { return QStringLiteral("普通"); }

private:
    static constexpr TCodeRow Rows[] = {{"1", "高层"}, {"3", "普通"}};
};

class TNSRZTCodeDict final : public TBaseCodeDict, public INSRZTCodeDict {
public:
    TNSRZTCodeDict() : TBaseCodeDict("纳税人状态", "9003", Rows) { }

private:
    static constexpr TCodeRow Rows[] = {{"0", "正常"}, {"1", "非正常"}};
};

class TNSRXBCodeDict final : public TBaseCodeDict, public INSRXBCodeDict {
public:
    TNSRXBCodeDict() : TBaseCodeDict("性别", "9004", Rows) { }

private:
    static constexpr TCodeRow Rows[] = {{"-1", "－请选择－"}, {"1", "男"}, {"2", "女"}};
};

class TSYGSCodeDict final : public TBaseCodeDict, public ISYGSCodeDict {
public:
    TSYGSCodeDict() : TBaseCodeDict("外籍人员适用公式", "9001", Rows) { }

    QString GetFormulaCode0() const override { return RowCode(0); }
    QString GetFormulaName0() const override { return RowName(0); }
    QString GetFormulaCode1() const override { return RowCode(1); }
    QString GetFormulaName1() const override { return RowName(1); }
    QString GetFormulaCode2() const override { return RowCode(2); }
    QString GetFormulaName2() const override { return RowName(2); }
    QString GetFormulaCode3() const override { return RowCode(3); }
    QString GetFormulaName3() const override { return RowName(3); }
    QString GetFormulaCode4() const override { return RowCode(4); }
    QString GetFormulaName4() const override { return RowName(4); }
    QString GetFormulaCode5() const override { return RowCode(5); }
    QString GetFormulaName5() const override { return RowName(5); }
    QString GetFormulaCode6() const override { return RowCode(6); }
    QString GetFormulaName6() const override { return RowName(6); }
    QString GetFormulaCode7() const override { return RowCode(7); }
    QString GetFormulaName7() const override { return RowName(7); }
    QString GetFormulaCode8() const override { return RowCode(8); }
    QString GetFormulaName8() const override { return RowName(8); }

    QString GetFormulaCode(bool hasDomicile, bool isTreatyResident, bool isExecutive,
                           const QString &daysCode) const override
    {
        if (hasDomicile)
            return GetFormulaCode8();
        const auto days = GetLJJZTSCodeDict();
        if (isTreatyResident) {
            if (daysCode == days->GetNotOver183Code())
                return GetFormulaCode4();
            return daysCode == days->GetTreatyResidentCode() ? GetFormulaCode6() : QString();
        }
        if (daysCode == days->GetNotOver90Code())
            return isExecutive ? GetFormulaCode1() : GetFormulaCode0();
        if (daysCode == days->GetOver90Under183Code())
            return isExecutive ? GetFormulaCode3() : GetFormulaCode2();
        if (daysCode == days->GetSixYearsCode())
            return GetFormulaCode7();
        return daysCode == days->GetUnderSixYearsCode() ? GetFormulaCode5() : QString();
    }

private:
    static constexpr TCodeRow Rows[] = {
        {"0", "公式(1) 不超过90天(非高管)"},
        {"1", "公式(4) 不超过90天(高管)"},
        {"2", "公式(2) 超过90天不满183天(非高管)"},
        {"3", "公式(3) 超过90天不满183天(高管)"},
        {"4", "公式(1) 税收协定居民不超过183天"},
        {"5", "公式(3) 满183天的年度连续不满六年"},
        {"6", "公式(2) 税收协定居民超过183天，但满183天的年度连续不满六年"},
        {"7", "公式(5) 满183天的年度连续满六年"},
        {"8", "公式(5) 有住所居民"},
    };
};

class TSIFUCodeDict final : public TCodeDict, public ISIFUCodeDict {
public:
    TSIFUCodeDict() : TCodeDict("是否", "9006") { }

    QString GetPrompt() const override { return m_prompt; }
    QString GetYesText() const override { return m_yes; }
    QString GetNoText() const override { return m_no; }
    QString GetDictTitle() const override { return GetTitle(); }
    QString GetYesNoList() const override { return m_yes + QLatin1String("\r\n") + m_no; }

    signed char ParseYesNo(const QString &text) const override
    {
        // Every way in which people and spreadsheets write it, in just this letter case.
        static const QStringList yes = QStringLiteral("是|有|T|Y|Yes|OK|确定|正确").split(QLatin1Char('|'));
        static const QStringList no = QStringLiteral("否|不|无|F|N|No|Cancel|取消|错误").split(QLatin1Char('|'));
        return yes.contains(text) ? 1 : no.contains(text) ? 0 : -1;
    }
    int ParseYesNoInt(const QString &text) const override { return ParseYesNo(text); }

    QString GetTextOfValue(quint8 value) const override { return value == 0 ? m_no : value == 1 ? m_yes : m_prompt; }
    QString GetTextOfCode(const QString &code) const override
    {
        if (code.isEmpty())
            return {};
        bool read = false;
        const int value = code.toInt(&read);
        return GetTextOfValue(static_cast<quint8>(read ? value : -1));
    }
    QString GetValueList() const override { return QStringLiteral("-1\r\n1\r\n0"); }
    QString GetTextList() const override { return m_prompt + QLatin1String("\r\n") + GetYesNoList(); }

    void SetPrompt(const QString &text) override { m_prompt = text; }
    void SetYesText(const QString &text) override { m_yes = text; }
    void SetNoText(const QString &text) override { m_no = text; }

protected:
    int DoUpdateDict(int) override { return 0; }

private:
    QString m_prompt = QStringLiteral("－请选择－");
    QString m_yes = QStringLiteral("是");
    QString m_no = QStringLiteral("否");
};

class TXZQHDMCodeDict final : public TBaseCodeDict, public IXZQHDMCodeDict {
public:
    TXZQHDMCodeDict() : TBaseCodeDict("行政区划代码", "9007") { }

    QString GetFullName(const QString &code) const override
    {
        const QString province = GetNameByCode(code.left(2) + QLatin1String("00"));
        const QString city = GetNameByCode(code.left(4));
        // Below a municipality there are only its districts and counties as a whole.
        const bool isCity = city != QStringLiteral("市辖区") && city != QStringLiteral("县");
        return (province + QLatin1String("  ") + (isCity ? city : QString())).trimmed();
    }

protected:
    // GBK lines of four digits and a name; others are remarks.
    int DoUpdateDict(int) override
    {
        QString path = GlobalDKDJSubAppInfo()->UserDataPath() + QLatin1String("CantonCode4.dat"); // a downloaded one
        if (!QFile::exists(path))
            path = GlobalDKDJSubAppInfo()->ReportsPath() + QLatin1String("CantonCode4.dat");
        const auto file = Base::ReadFile(path);
        if (!file)
            LogMessage(QStringLiteral("TXZQHDMCodeDict.DoUpdateDict 文件：%1不存在。").arg(path));
        for (const QString &line : FromGbk(file.value_or(QByteArray())).split(QLatin1Char('\n'))) {
            const QString code = line.left(4);
            if (code.size() == 4 && Base::IsDigitsOnly(code))
                Add(code, Base::TrimAll(line.mid(4)));
        }
        return 0;
    }
};

// clang-format off
Ref<IZIWUCodeDict> NewZIWUCodeDict() { return MakeRef<TZIWUCodeDict>(); }
Ref<INSRZTCodeDict> NewNSRZTCodeDict() { return MakeRef<TNSRZTCodeDict>(); }
Ref<INSRXBCodeDict> NewNSRXBCodeDict() { return MakeRef<TNSRXBCodeDict>(); }
Ref<ISYGSCodeDict> NewSYGSCodeDict() { return MakeRef<TSYGSCodeDict>(); }
Ref<ISIFUCodeDict> NewSIFUCodeDict() { return MakeRef<TSIFUCodeDict>(); }
Ref<IXZQHDMCodeDict> NewXZQHDMCodeDict() { return MakeRef<TXZQHDMCodeDict>(); }
// clang-format on
