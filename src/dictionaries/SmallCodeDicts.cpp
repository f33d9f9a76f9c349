/*
 * Provides a set of small code dictionaries whose rows are compiled in. Most classes hand a static
 * table to the base constructor, and their getters then pick a code or name by its row position in
 * that table. Position and code are separate things, so inserting or reordering rows changes what
 * the getters return unless their indexes change too. A few classes differ: one keeps two codes
 * that can be replaced, one has no rows, and one translates whole comma-separated lists. The
 * functions at the end create the objects and hand them out through their interfaces.
 */
#include "BaseCodeDict.h"
#include "frame/DelimitedList.h"
#include "interfaces/dictionaries/ICodeDictService.h"

// Short lists that are fixed in the program.

class TFWZSLXCodeDict final : public TBaseCodeDict, public IFWZSLXCodeDict {
public:
    // Rows can be passed to the base constructor although it is declared further down: a
    // constructor sees the whole class, and a static constexpr table does not wait for the object
    // to be built.
    TFWZSLXCodeDict() : TBaseCodeDict("房屋证书类型", "fwzslxGz", Rows) { }

private:
    static constexpr TCodeRow Rows[] = {
        {"01", "房屋所有权证"},
        {"02", "不动产权证"},
        {"03", "房屋买卖合同"},
        {"04", "房屋预售合同"},
    };
};

// Unlike its neighbours, this dictionary has state that callers can change: the fund loan and
// commercial loan codes start from the table but can be replaced.
class TDKFSCodeDict final : public TBaseCodeDict, public IDKFSCodeDict {
public:
    TDKFSCodeDict() : TBaseCodeDict("贷款方式", "dkfsGz", Rows) { }

    QString GetFundLoanCode() const override { return m_fundLoan; }
    QString GetCommercialLoanCode() const override { return m_commercialLoan; }
    // Only the field changes, not the table row, and the new code is not checked against the rows.
    // The value holds until it is set again or DoUpdateDict runs.
    void SetFundLoanCode(const QString &code) override { m_fundLoan = code; }
    void SetCommercialLoanCode(const QString &code) override { m_commercialLoan = code; }

protected:
    int DoUpdateDict(int flag) override
    {
        // An update puts both codes back to the table values, 1 and 2, so a caller that set its
        // own codes must set them again afterwards. The base then does the actual load with the
        // same flag.
        m_fundLoan = RowCode(0);
        m_commercialLoan = RowCode(1);
        return TBaseCodeDict::DoUpdateDict(flag);
    }

private:
    // Default initialisers run after the base constructor, which has received Rows by then, so
    // RowCode can already be used. They make both getters usable before the first update.
    QString m_fundLoan = RowCode(0);
    QString m_commercialLoan = RowCode(1);

    static constexpr TCodeRow Rows[] = {
        {"1", "公积金贷款"},
        {"2", "商业贷款"},
        {"3", "组合贷款"},
    };
};

class TJXJYLXCodeDict final : public TBaseCodeDict, public IJXJYLXCodeDict {
public:
    TJXJYLXCodeDict() : TBaseCodeDict("继续教育类型", "jxjylxGz", Rows) { }

    // The three getters follow the row order and return 10, 21 and 22. The codes are not
    // consecutive, so they cannot be worked out from the position.
    QString GetDegreeEduCode() const override { return RowCode(0); }
    QString GetSkillQualCode() const override { return RowCode(1); }
    QString GetProfQualCode() const override { return RowCode(2); }

private:
    static constexpr TCodeRow Rows[] = {
        {"10", "学历（学位）继续教育"},
        {"21", "技能人员职业资格"},
        {"22", "专业技术人员职业资格"},
    };
};

class TCZFLXCodeDict final : public TBaseCodeDict, public ICZFLXCodeDict {
public:
    TCZFLXCodeDict() : TBaseCodeDict("住房租赁出租方类型", "CZFLX", Rows) { }

    // The code for a person is the text 0. It is a real code and not a missing one, so test for
    // absence with isEmpty() and not by converting to a number.
    QString GetPersonLessorCode() const override { return RowCode(0); }
    QString GetOrgLessorCode() const override { return RowCode(1); }

private:
    static constexpr TCodeRow Rows[] = {
        {"0", "个人"},
        {"1", "组织"},
    };
};

class TSYLRFTFSCodeDict final : public TBaseCodeDict, public ISYLRFTFSCodeDict {
public:
    TSYLRFTFSCodeDict() : TBaseCodeDict("赡养老人分摊方式", "SYLRFTFS", Rows) { }

    // Positions count from 0 but the codes from 1, so row 1 holds code 2. Each code getter and its
    // name getter must use the same position, or the pair would describe different rows.
    QString GetEvenShareCode() const override { return RowCode(0); }
    QString GetEvenShareName() const override { return RowName(0); }
    QString GetAgreedShareCode() const override { return RowCode(1); }
    QString GetAgreedShareName() const override { return RowName(1); }
    QString GetAssignedShareCode() const override { return RowCode(2); }
    QString GetAssignedShareName() const override { return RowName(2); }

private:
    static constexpr TCodeRow Rows[] = {
        {"1", "赡养人平均分摊"},
        {"2", "赡养人约定分摊"},
        {"3", "被赡养人指定分摊"},
    };
};

class TNSRSFCodeDict final : public TBaseCodeDict, public INSRSFCodeDict {
public:
    TNSRSFCodeDict() : TBaseCodeDict("纳税人身份", "NSRSF", Rows) { }

    // Row 0 gives 10 with 独生子女 and row 1 gives 20 with 非独生子女; a code and its name share one index.
    QString GetOnlyChildCode() const override { return RowCode(0); }
    QString GetOnlyChildName() const override { return RowName(0); }
    QString GetNotOnlyChildCode() const override { return RowCode(1); }
    QString GetNotOnlyChildName() const override { return RowName(1); }

private:
    static constexpr TCodeRow Rows[] = {
        {"10", "独生子女"},
        {"20", "非独生子女"},
    };
};

// It has codes to hand out, but no entries.
class TZXFJKCCodeDict final : public TBaseCodeDict, public IZXFJKCCodeDict {
public:
    TZXFJKCCodeDict() : TBaseCodeDict("", "") { }

    // These codes are literals because there is no table for RowCode to read. Their order here is
    // not numeric and has no effect on the results.
    QString GetCode0203() const override { return QStringLiteral("0203"); }
    QString GetCode0204() const override { return QStringLiteral("0204"); }
    QString GetCode0202() const override { return QStringLiteral("0202"); }
    QString GetCode0206() const override { return QStringLiteral("0206"); }
    QString GetCode0205() const override { return QStringLiteral("0205"); }
    QString GetCode0201() const override { return QStringLiteral("0201"); }
    QString GetCode0207() const override { return QStringLiteral("0207"); }

protected:
    // Replaces the base load, as the constructor passed no rows. Nothing is added, so the codes
    // handed out above do not appear as entries.
    int DoUpdateDict(int) override { return 0; }
};

class TRZSGCYLXCodeDict final : public TBaseCodeDict, public IRZSGCYLXCodeDict {
public:
    TRZSGCYLXCodeDict() : TBaseCodeDict("任职受雇从业类型", "RZSGCYLX", Rows) { }

    QString GetEmployeeCode() const override { return RowCode(0); }
    QString GetInsuranceAgentCode() const override { return RowCode(1); }
    QString GetSecuritiesBrokerCode() const override { return RowCode(2); }
    // The indexes cross here: other employment is row 4 with code 29, and the intern getter below
    // reads row 3 with code 23. Follow the table and not the order of the getters.
    QString GetOtherEmploymentCode() const override { return RowCode(4); }
    QString GetInternCode() const override { return RowCode(3); }

private:
    static constexpr TCodeRow Rows[] = {
        {"10", "雇员"}, {"21", "保险营销员"}, {"22", "证券经纪人"}, {"23", "实习学生（全日制学历教育）"},
        {"29", "其他"},
    };
};

class TSSSYCodeDict final : public TBaseCodeDict, public ISSSYCodeDict {
public:
    TSSSYCodeDict() : TBaseCodeDict("涉税事由", "SSSY", Rows) { }

    QString CodeListByNameList(const QString &names) const override
    {
        // Each name is looked up on its own, so 任职受雇,其他 becomes 10,90. The lambda captures this
        // because Translated is static and has no dictionary of its own.
        return Translated(names, [this](const QString &name) { return GetCodeByName(name); });
    }
    QString NameListByCodeList(const QString &codes) const override
    {
        return Translated(codes, [this](const QString &code) { return GetNameByCode(code); });
    }

private:
    // Holds the splitting and joining for both directions; the caller supplies only the lookup for
    // one item, which may return an empty text for an unknown one.
    template <class LookUp>
    static QString Translated(const QString &list, LookUp &&lookUp)
    {
        QStringList found;
        for (const QString &item : DelimitedList(list, QLatin1Char(','))) {
            // Items without a result are dropped, and joining afterwards leaves no stray comma:
            // the codes 10,55,30 give 任职受雇,转让财产. The result can therefore be shorter than the
            // input, and positions in the two lists need not match.
            if (const QString text = lookUp(item); !text.isEmpty())
                found.append(text);
        }
        return found.join(QLatin1Char(','));
    }

    static constexpr TCodeRow Rows[] = {
        {"10", "任职受雇"}, {"20", "提供临时劳务"}, {"30", "转让财产"}, {"40", "从事投资和经营活动"}, {"90", "其他"},
    };
};

class TLJJZTSCodeDict final : public TBaseCodeDict, public ILJJZTSCodeDict {
public:
    TLJJZTSCodeDict() : TBaseCodeDict("累计居住天数", "", Rows) { }

    // In this table the row position equals the numeric value of the code, 0 to 5. The getters
    // still go by position, so a new row belongs at the end if the existing indexes are to stay
    // valid.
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
    // The ranges overlap, so a day count alone does not settle the code: 100 days fits both row 1
    // and row 2. Rows 3 and 4 are told apart by the number of consecutive years, not by days.
    static constexpr TCodeRow Rows[] = {
        {"0", "不超过90天"},
        {"1", "超过90天不满183天"},
        {"2", "不超过183天"},
        {"3", "满183天的年度连续不满六年"},
        {"4", "满183天的年度连续满六年"},
        {"5", "税收协定居民超过183天，但满183天的年度连续不满六年"},
    };
};

class TSBFSCodeDict final : public TBaseCodeDict, public ISBFSCodeDict {
public:
    TSBFSCodeDict() : TBaseCodeDict("申报方式类型", "SBFSLX", Rows) { }

    // Detailed declaration gives 1 and summary declaration gives 2, each one higher than its row
    // position.
    QString GetDetailDeclareCode() const override { return RowCode(0); }
    QString GetSummaryDeclareCode() const override { return RowCode(1); }

private:
    static constexpr TCodeRow Rows[] = {
        {"1", "明细申报"},
        {"2", "汇总申报"},
    };
};

class TKCBLCodeDict final : public TBaseCodeDict, public IKCBLCodeDict {
public:
    TKCBLCodeDict() : TBaseCodeDict("", "", Rows) { }

    // The result is the code and not the percentage: 30% has code 1 and 100% has code 2. The ratio
    // itself exists only as the text of the name, so do not calculate with the code.
    QString GetRatio30Code() const override { return RowCode(0); }
    QString GetRatio100Code() const override { return RowCode(1); }

private:
    static constexpr TCodeRow Rows[] = {
        {"1", "30%"},
        {"2", "100%"},
    };
};

class TRZNDJYQKCodeDict final : public TBaseCodeDict, public IRZNDJYQKCodeDict {
public:
    TRZNDJYQKCodeDict() : TBaseCodeDict("入职年度就业情形", "RZNDJYQK", Rows) { }

    // The second row has code 99, not 02, so the code has to come from the table and not from
    // counting.
    QString GetFirstJobStudentCode() const override { return RowCode(0); }
    QString GetFirstJobOtherCode() const override { return RowCode(1); }

private:
    static constexpr TCodeRow Rows[] = {
        {"01", "当年首次入职学生"},
        {"99", "当年首次入职其他人员"},
    };
};

class TYQQRZTCodeDict final : public TBaseCodeDict, public IYQQRZTCodeDict {
public:
    TYQQRZTCodeDict() : TBaseCodeDict("邀请确认状态", "YQQRZT", Rows) { }

    // The getters do not follow the table order. Pending reads row 2, agreed row 3 and disagreed
    // row 1, which yields the codes 2, 3 and 1.
    QString GetNotSentCode() const override { return RowCode(0); }
    QString GetPendingCode() const override { return RowCode(2); }
    QString GetAgreedCode() const override { return RowCode(3); }
    QString GetDisagreedCode() const override { return RowCode(1); }

private:
    static constexpr TCodeRow Rows[] = {
        {"0", "未发送"},
        {"1", "不同意"},
        {"2", "待确认"},
        {"3", "同意"},
    };
};

class TSKZLCodeDict final : public TBaseCodeDict, public ISKZLCodeDict {
public:
    TSKZLCodeDict() : TBaseCodeDict("税款种类代码", "SKZLDM", Rows) { }

    // Principal tax gives 10 and the late fee gives 20.
    QString GetPrincipalTaxCode() const override { return RowCode(0); }
    QString GetLateFeeCode() const override { return RowCode(1); }

private:
    static constexpr TCodeRow Rows[] = {
        {"10", "正税"},
        {"20", "滞纳金"},
    };
};

class TXSXZFXXCLXCodeDict final : public TBaseCodeDict, public IXSXZFXXCLXCodeDict {
public:
    TXSXZFXXCLXCodeDict() : TBaseCodeDict("线上询证风险消除类型代码", "XSXZFXXCLX", Rows) { }

    // Code 0 means eliminated and 1 means not eliminated, the reverse of a yes/no flag. Compare
    // with these getters instead of treating the code as true or false.
    QString GetNotEliminatedCode() const override { return RowCode(1); }
    QString GetEliminatedCode() const override { return RowCode(0); }
    QString GetRevokedCode() const override { return RowCode(2); }

private:
    static constexpr TCodeRow Rows[] = {
        {"0", "已消除"},
        {"1", "未消除"},
        {"2", "已撤销"},
    };
};

class TNJLQFSCodeDict final : public TBaseCodeDict, public INJLQFSCodeDict {
public:
    TNJLQFSCodeDict() : TBaseCodeDict("年金领取方式类型代码", "NJLQFS", Rows) { }

    // The codes are text with a leading zero, 01 to 03. Passing them through a number would turn
    // 01 into 1, which no longer equals the table entry.
    QString GetMonthlyCode() const override { return RowCode(0); }
    QString GetQuarterlyCode() const override { return RowCode(1); }
    QString GetYearlyCode() const override { return RowCode(2); }

private:
    static constexpr TCodeRow Rows[] = {
        {"01", "按月"},
        {"02", "按季"},
        {"03", "按年"},
    };
};

class TNJLQYYCodeDict final : public TBaseCodeDict, public INJLQYYCodeDict {
public:
    TNJLQYYCodeDict() : TBaseCodeDict("年金领取原因类型代码", "NJLQYY", Rows) { }

    // Emigration and death share the single code 01, so the code does not tell which of the two
    // applied.
    QString GetEmigrationOrDeathCode() const override { return RowCode(0); }
    QString GetOtherReasonCode() const override { return RowCode(1); }

private:
    static constexpr TCodeRow Rows[] = {
        {"01", "出国定居或个人死亡"},
        {"02", "其他"},
    };
};

// clang-format off
Ref<IFWZSLXCodeDict> NewFWZSLXCodeDict() { return MakeRef<TFWZSLXCodeDict>(); }
// Codes replaced through the setters belong to one object; an object created here starts again
// with the table values 1 and 2.
Ref<IDKFSCodeDict> NewDKFSCodeDict() { return MakeRef<TDKFSCodeDict>(); }
Ref<IJXJYLXCodeDict> NewJXJYLXCodeDict() { return MakeRef<TJXJYLXCodeDict>(); }
Ref<ICZFLXCodeDict> NewCZFLXCodeDict() { return MakeRef<TCZFLXCodeDict>(); }
Ref<ISYLRFTFSCodeDict> NewSYLRFTFSCodeDict() { return MakeRef<TSYLRFTFSCodeDict>(); }
Ref<INSRSFCodeDict> NewNSRSFCodeDict() { return MakeRef<TNSRSFCodeDict>(); }
Ref<IZXFJKCCodeDict> NewZXFJKCCodeDict() { return MakeRef<TZXFJKCCodeDict>(); }
Ref<IRZSGCYLXCodeDict> NewRZSGCYLXCodeDict() { return MakeRef<TRZSGCYLXCodeDict>(); }
Ref<ISSSYCodeDict> NewSSSYCodeDict() { return MakeRef<TSSSYCodeDict>(); }
Ref<ILJJZTSCodeDict> NewLJJZTSCodeDict() { return MakeRef<TLJJZTSCodeDict>(); }
Ref<ISBFSCodeDict> NewSBFSCodeDict() { return MakeRef<TSBFSCodeDict>(); }
Ref<IKCBLCodeDict> NewKCBLCodeDict() { return MakeRef<TKCBLCodeDict>(); }
Ref<IRZNDJYQKCodeDict> NewRZNDJYQKCodeDict() { return MakeRef<TRZNDJYQKCodeDict>(); }
Ref<IYQQRZTCodeDict> NewYQQRZTCodeDict() { return MakeRef<TYQQRZTCodeDict>(); }
Ref<ISKZLCodeDict> NewSKZLCodeDict() { return MakeRef<TSKZLCodeDict>(); }
Ref<IXSXZFXXCLXCodeDict> NewXSXZFXXCLXCodeDict() { return MakeRef<TXSXZFXXCLXCodeDict>(); }
Ref<INJLQFSCodeDict> NewNJLQFSCodeDict() { return MakeRef<TNJLQFSCodeDict>(); }
Ref<INJLQYYCodeDict> NewNJLQYYCodeDict() { return MakeRef<TNJLQYYCodeDict>(); }
// clang-format on
