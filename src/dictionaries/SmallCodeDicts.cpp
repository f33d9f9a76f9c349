#include "BaseCodeDict.h"
#include "interfaces/ICodeDictService.h"

// Short lists that are fixed in the program.

class TLJJZTSCodeDict final : public TBaseCodeDict, public ILJJZTSCodeDict {
public:
    TLJJZTSCodeDict() : TBaseCodeDict("累计居住天数", "", Rows) { }

    QString GetNotOver90Code() const override { return RowCode(0); }
    QString GetNotOver90Name() const override { return RowName(0); }
    QString GetOver90Under183Code() const override { return RowCode(1); }
    QString GetOver90Under183Name() const override { return RowName(1); }
    QString GetNotOver183Code() const override { return RowCode(2); }
    QString GetNotOver183Name() const override { return RowName(2); }
    QString GetUnderSixYearsCode() const override { return RowCode(3); }
    QString GetUnderSixYearsName() const override { return RowName(3); }
    QString GetSixYearsCode() const override { return RowCode(4); }
    QString GetSixYearsName() const override { return RowName(4); }
    QString GetTreatyResidentCode() const override { return RowCode(5); }
    QString GetTreatyResidentName() const override { return RowName(5); }

private:
    static constexpr TCodeRow Rows[] = {
        {"0", "不超过90天"},
        {"1", "超过90天不满183天"},
        {"2", "不超过183天"},
        {"3", "满183天的年度连续不满六年"},
        {"4", "满183天的年度连续满六年"},
        {"5", "税收协定居民超过183天，但满183天的年度连续不满六年"},
    };
};

class TRZNDJYQKCodeDict final : public TBaseCodeDict, public IRZNDJYQKCodeDict {
public:
    TRZNDJYQKCodeDict() : TBaseCodeDict("入职年度就业情况", "RZNDJYQK", Rows) { }

    QString GetFirstJobStudentCode() const override { return RowCode(0); }
    QString GetFirstJobOtherCode() const override { return RowCode(1); }

private:
    static constexpr TCodeRow Rows[] = {{"01", "当年首次入职学生"}, {"99", "当年首次入职其他人员"}};
};

// clang-format off
Ref<ILJJZTSCodeDict> NewLJJZTSCodeDict() { return MakeRef<TLJJZTSCodeDict>(); }
Ref<IRZNDJYQKCodeDict> NewRZNDJYQKCodeDict() { return MakeRef<TRZNDJYQKCodeDict>(); }
// clang-format on
