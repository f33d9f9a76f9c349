/*
 * Defines seven code dictionaries whose entries are compiled in, and one New function for each
 * that creates it and returns it as its interface. Six of them pass a static row table to the base
 * class; their getters either point at a row by position or look a value up in the lists, so the
 * order of rows matters. The education dictionary instead fills two lists of its own during the
 * update. A class that keeps lists beyond those of the base fills them in DoUpdateDict and has to
 * empty them in ClearDict.
 */
#include "BaseCodeDict.h"
#include "CodePairs.h"
#include "interfaces/dictionaries/ICodeDictService.h"

// Fixed lists of the preferential-treatment filings, donations and deductions.

class TFQBALXCodeDict final : public TBaseCodeDict, public IFQBALXCodeDict {
public:
    TFQBALXCodeDict() : TBaseCodeDict("分期备案类型", "9008", Rows) { }

private:
    static constexpr TCodeRow Rows[] = {
        {"1", "股票期权或认购股票个人所得税分期缴纳备案表"},
        {"2", "股权奖励个人所得税分期缴纳备案表"},
        {"3", "转增股本个人所得税分期缴纳备案表"},
    };
};

class TYXLZJZECodeDict final : public TBaseCodeDict, public IYXLZJZECodeDict {
public:
    TYXLZJZECodeDict() : TBaseCodeDict("捐赠方式", "", Rows) { }

    // RowName takes the name from the fixed table and IndexOfName finds its place in the
    // dictionary. The three getters therefore depend on the order of Rows: 0 is limited, 1 is full
    // and 2 is mixed deduction. Reordering the rows would silently change the meaning of the
    // answers.
    int IndexOfLimitedDeduction() const override { return IndexOfName(RowName(0)); }
    int IndexOfFullDeduction() const override { return IndexOfName(RowName(1)); }
    int IndexOfMixedDeduction() const override { return IndexOfName(RowName(2)); }
    QString GetDeductionRatio(const QString &code) const override
    {
        // Parallel to Rows: the position of the code picks the ratio. Code "1" is entry 1 and
        // gives "1.00", code "2" is entry 2 and gives "0.00". A row added to Rows needs a ratio
        // here as well, or the index would run past the array.
        constexpr const char *Ratios[] = {"0.30", "1.00", "0.00"};
        const int entry = IndexOfCode(code);
        // An unknown code gives a null string, so a caller can tell it from the "0.00" of the
        // mixed kind.
        return entry < 0 ? QString() : QString::fromLatin1(Ratios[entry]);
    }

private:
    static constexpr TCodeRow Rows[] = {
        {"0", "限额扣除"},
        {"1", "全额扣除"},
        {"2", "混合"},
    };
};

class TDYBASBLBCodeDict final : public TBaseCodeDict, public IDYBASBLBCodeDict {
public:
    TDYBASBLBCodeDict() : TBaseCodeDict("递延纳税申报类型", "9012", Rows) { }

    const PropertyTable &Properties() const override
    {
        // Built once, on the first call, and shared by all objects of the class. It starts from
        // the base properties so that those stay reachable by name. The names are plain strings,
        // so the compiler does not notice when one is tied to the wrong getter.
        static const auto table = PropertyTable(TBusinessObject::BaseProperties())
                                      .ReadOnly<&TDYBASBLBCodeDict::GetBALB_FSSGS>("BALB_FSSGS")
                                      .ReadOnly<&TDYBASBLBCodeDict::GetBALB_SSGS>("BALB_SSGS")
                                      .ReadOnly<&TDYBASBLBCodeDict::GetBALB_JSRG>("BALB_JSRG")
                                      .ReadOnly<&TDYBASBLBCodeDict::GetBALB_NDBGB>("BALB_NDBGB");
        return table;
    }
    // These getters read fixed rows by position: GetBALB_JSRG takes row 2, which is "DYBA03". A
    // row inserted in the middle would shift every getter behind it, so new rows belong at the
    // end.
    QString GetBALB_FSSGS() const override { return RowCode(0); }
    QString GetBALB_SSGS() const override { return RowCode(1); }
    QString GetBALB_JSRG() const override { return RowCode(2); }
    QString GetBALB_NDBGB() const override { return RowCode(3); }

private:
    static constexpr TCodeRow Rows[] = {
        {"DYBA01", "非上市公司递延纳税备案表"},
        {"DYBA02", "上市公司延期纳税备案表"},
        {"DYBA03", "技术成果投资入股递延纳税备案表"},
        {"DYBA04", "递延纳税情况年度报告表"},
    };
};

// A finer division of the form types in TDYBASBLBCodeDict: the first six characters of each code
// here are a code there, so "DYBA0203" belongs to "DYBA02". A change to the codes of one table has
// to be carried over to the other to keep this relation.
class TDYBASJLBCodeDict final : public TBaseCodeDict, public IDYBASJLBCodeDict {
public:
    TDYBASJLBCodeDict() : TBaseCodeDict("递延纳税数据类型", "9013", Rows) { }

    const PropertyTable &Properties() const override
    {
        // As in the class above, a getter is reachable by name only if it has a line here; adding
        // the method alone is not enough.
        static const auto table = PropertyTable(TBusinessObject::BaseProperties())
                                      .ReadOnly<&TDYBASJLBCodeDict::GetFSSGS_GPQQ>("FSSGS_GPQQ")
                                      .ReadOnly<&TDYBASJLBCodeDict::GetFSSGS_GQJL>("FSSGS_GQJL")
                                      .ReadOnly<&TDYBASJLBCodeDict::GetFSSGS_XZXGP>("FSSGS_XZXGP")
                                      .ReadOnly<&TDYBASJLBCodeDict::GetSSGS_GPQQ>("SSGS_GPQQ")
                                      .ReadOnly<&TDYBASJLBCodeDict::GetSSGS_GQJL>("SSGS_GQJL")
                                      .ReadOnly<&TDYBASJLBCodeDict::GetSSGS_XZXGP>("SSGS_XZXGP")
                                      .ReadOnly<&TDYBASJLBCodeDict::GetJSRG_BASE>("JSRG_BASE")
                                      .ReadOnly<&TDYBASJLBCodeDict::GetNDBGB>("NDBGB");
        return table;
    }
    // Rows 0 to 2 are for unlisted and rows 3 to 5 for listed companies, both in the order option,
    // equity award, restricted stock; rows 6 and 7 stand alone. GetSSGS_GQJL is thus row 4,
    // "DYBA0202".
    QString GetFSSGS_GPQQ() const override { return RowCode(0); }
    QString GetFSSGS_GQJL() const override { return RowCode(1); }
    QString GetFSSGS_XZXGP() const override { return RowCode(2); }
    QString GetSSGS_GPQQ() const override { return RowCode(3); }
    QString GetSSGS_GQJL() const override { return RowCode(4); }
    QString GetSSGS_XZXGP() const override { return RowCode(5); }
    QString GetJSRG_BASE() const override { return RowCode(6); }
    QString GetNDBGB() const override { return RowCode(7); }

private:
    static constexpr TCodeRow Rows[] = {
        {"DYBA0101", "非上市公司-股票期权"},   {"DYBA0102", "非上市公司-股权奖励"},
        {"DYBA0103", "非上市公司-限制性股票"}, {"DYBA0201", "上市公司-股票期权"},
        {"DYBA0202", "上市公司-股权奖励"},     {"DYBA0203", "上市公司-限制性股票"},
        {"DYBA0301", "技术成果投资入股"},      {"DYBA0401", "递延纳税情况年度报告表"},
    };
};

class TDYBAJSCGCodeDict final : public TBaseCodeDict, public IDYBAJSCGCodeDict {
public:
    TDYBAJSCGCodeDict() : TBaseCodeDict("递延纳税备案技术成果类型", "9014", Rows) { }

    // Numbers, not code texts. As the prompt row with code "0" comes first, each number equals
    // both the code and the position of its row: 3 is row 3 with code "3". Without the prompt row
    // the positions would no longer agree.
    int GetJSCGType1() const override { return 1; }
    int GetJSCGType2() const override { return 2; }
    int GetJSCGType3() const override { return 3; }
    int GetJSCGType4() const override { return 4; }
    int GetJSCGType5() const override { return 5; }
    int GetJSCGType6() const override { return 6; }

private:
    // Row 0 is a prompt to choose and not a kind of result, so code that walks the whole list has
    // to expect it.
    static constexpr TCodeRow Rows[] = {
        {"0", "－请选择－"},       {"1", "专利技术（含国防专利）"},
        {"2", "计算机软件著作权"}, {"3", "集成电路布图设计专有权"},
        {"4", "植物新品种权"},     {"5", "生物医药新品种"},
        {"6", "其他技术成果"},
    };
};

// Its two lists share codes with other meanings, so neither is the dictionary's own.
class TEduPhaseCodeDict final : public TBaseCodeDict, public IEduPhaseCodeDict {
public:
    // No rows go to the base class. Code "30", for example, is 高中阶段教育 as a phase but 大学专科 as a
    // degree, so a lookup has to go through the method for the list it means.
    TEduPhaseCodeDict() : TBaseCodeDict("教育阶段字典", "sjyjdGz") { }

    QString GetDegreeCodeList() const override { return m_degrees.CodeLines(); }
    QString GetDegreeNameList() const override { return m_degrees.NameLines(); }
    QString GetPhaseCodeList() const override { return m_phases.CodeLines(); }
    QString GetPhaseNameList() const override { return m_phases.NameLines(); }
    int IndexOfPhaseCode(const QString &code) const override { return m_phases.IndexOfCode(code); }
    int IndexOfDegreeCode(const QString &code) const override { return m_degrees.IndexOfCode(code); }
    // The first phase, 学前教育阶段. As a literal it is available even before the lists are filled.
    QString GetDefaultPhaseCode() const override { return QStringLiteral("10"); }
    QString GetPhaseNameByCode(const QString &code) const override { return m_phases.NameOf(code); }
    QString GetPhaseCodeByName(const QString &name) const override { return m_phases.CodeOf(name); }
    QString GetDegreeNameByCode(const QString &code) const override { return m_degrees.NameOf(code); }
    QString GetDegreeCodeByName(const QString &name) const override { return m_degrees.CodeOf(name); }

    void ClearDict() override
    {
        // The base class does not know the two pair lists. If they were not reset here, the next
        // update would add its rows to the old ones.
        TBaseCodeDict::ClearDict();
        m_phases = {};
        m_degrees = {};
    }

protected:
    int DoUpdateDict(int) override
    {
        static constexpr TCodeRow Phases[] = {
            {"10", "学前教育阶段"},
            {"20", "义务教育"},
            {"30", "高中阶段教育"},
            {"40", "高等教育"},
        };
        // The codes are not in ascending order. Rows are added as they stand here, which decides
        // the positions that IndexOfDegreeCode returns: "30" comes first and "91" last.
        static constexpr TCodeRow Degrees[] = {
            {"30", "大学专科"}, {"20", "大学本科"}, {"14", "硕士研究生"}, {"11", "博士研究生"}, {"91", "其他"},
        };
        for (const TCodeRow &row : Phases)
            m_phases.Add(QString::fromUtf8(row.code), QString::fromUtf8(row.name));
        for (const TCodeRow &row : Degrees)
            m_degrees.Add(QString::fromUtf8(row.code), QString::fromUtf8(row.name));
        return 0;
    }

private:
    TCodePairs m_phases;
    TCodePairs m_degrees;
};

// Parameters by name. All have a code; one has an entry.
class TXTCSCodeDict final : public TBaseCodeDict, public IXTCSCodeDict {
public:
    TXTCSCodeDict() : TBaseCodeDict("系统参数字典", "xtcsGz", Rows) { }

    void ClearDict() override
    {
        // Notes and values must go together with the codes. A value left behind would keep
        // position 0 and be taken for that of the first code in the next fill.
        TBaseCodeDict::ClearDict();
        m_notes.Clear();
        m_values.Clear();
    }

    QString GetParamNoteList() const override { return m_notes.Lines(); }
    QString GetParamValueList() const override { return m_values.Lines(); }
    int IndexOfParamNote(const QString &note) const override { return m_notes.IndexOf(note); }
    int IndexOfParamValue(const QString &value) const override { return m_values.IndexOf(value); }
    // The position of the code in m_codes selects the entry of m_values: "qzsbbs" is at 0 and
    // gives "N".
    QString GetNRByCode(const QString &code) const override { return Find(m_codes, code, m_values); }

// Makes three getters for a parameter: the code comes from the literal, the name and the value are
// looked up by it. PARAMETER(Qzsbbs, "qzsbbs") yields GetQzsbbsCode, GetQzsbbsName and
// GetQzsbbsValue.
#define PARAMETER(name, code)                                                                                          \
    QString Get##name##Code() const override                                                                           \
    {                                                                                                                  \
        return QStringLiteral(code);                                                                                   \
    }                                                                                                                  \
    QString Get##name##Name() const override                                                                           \
    {                                                                                                                  \
        return GetNameByCode(QStringLiteral(code));                                                                    \
    }                                                                                                                  \
    QString Get##name##Value() const override                                                                          \
    {                                                                                                                  \
        return GetNRByCode(QStringLiteral(code));                                                                      \
    }
    PARAMETER(Hqsb, "hqsb")
    PARAMETER(Qzsbbs, "qzsbbs")
    PARAMETER(Sfrz, "sfrz")
    PARAMETER(Sbcsqz, "sbcsqz")
    PARAMETER(GzSfyzcxkg, "GZ_SFYZCXKG")
#undef PARAMETER

protected:
    int DoUpdateDict(int flag) override
    {
        // One empty note and one value for the single row of Rows. Each further row needs its own
        // pair here, in the same order, or the lists no longer match the codes.
        m_notes.Add({});
        m_values.Add(QStringLiteral("N"));
        return TBaseCodeDict::DoUpdateDict(flag);
    }

private:
    TTextList m_notes; // both parallel to the codes
    TTextList m_values;

    static constexpr TCodeRow Rows[] = {{"qzsbbs", "强制申报标识"}};
};

// clang-format off
Ref<IFQBALXCodeDict> NewFQBALXCodeDict() { return MakeRef<TFQBALXCodeDict>(); }
Ref<IYXLZJZECodeDict> NewYXLZJZECodeDict() { return MakeRef<TYXLZJZECodeDict>(); }
Ref<IDYBASBLBCodeDict> NewDYBASBLBCodeDict() { return MakeRef<TDYBASBLBCodeDict>(); }
Ref<IDYBASJLBCodeDict> NewDYBASJLBCodeDict() { return MakeRef<TDYBASJLBCodeDict>(); }
Ref<IDYBAJSCGCodeDict> NewDYBAJSCGCodeDict() { return MakeRef<TDYBAJSCGCodeDict>(); }
Ref<IEduPhaseCodeDict> NewEduPhaseCodeDict() { return MakeRef<TEduPhaseCodeDict>(); }
Ref<IXTCSCodeDict> NewXTCSCodeDict() { return MakeRef<TXTCSCodeDict>(); }
// clang-format on
