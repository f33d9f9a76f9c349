/*
 * Describes the fields of an instalment filing and of its persons in constexpr tables, one pair
 * for each of three kinds, and builds the two forms from them. FieldForm gets the table that fits
 * the kind and handles the single fields; the code here adds what depends on several of them. A
 * change in the head shows or hides the extra price method, and one in a row makes Compute work
 * out amounts from the basis. Awards and capital also have a five-year plan in a grid. Show a row
 * before storing it, or the plan's empty lines replace its dates and amounts.
 */
#include "InstalmentForms.h"

#include "FilingPage.h"
#include "controls/grid/EditLink.h"
#include "controls/grid/VstUtils.h"
#include "frame/BusinessObject.h"
#include "frame/Dates.h"
#include "frame/Items.h"
#include "frame/PropertyText.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/IKjywrInfo.h"

#include <QLayout>

namespace {

using enum FormField::Type;

constexpr FieldOption Payers[] = {
    {"rbLeader", "上市公司高管人员取得股票行权时纳税确有困难分期缴税", "1", true},
    {"rbIndividual", "个人认购股票等有价证券而从雇主取得折扣或补贴收入纳税确有困难分期纳税", "2"},
};
// ShowOtherMethod compares with the "4" of the last entry, so the two have to change together.
constexpr FieldOption PriceMethods[] = {
    {"rbSSGS", "上市公司股票", "1"},
    {"rbJZC", "净资产法", "2"},
    {"rbLB", "类比法", "3"},
    {"rbQT", "其他合理方法", "4"},
};

constexpr FormField Company = {.property = "Company", .caption = "扣缴单位名称", .name = "edtCompany", .isShown = true};
constexpr FormField Number = {
    .property = "DeclareNUM", .caption = "纳税人识别号", .name = "edtDeclareNUM", .isShown = true, .width = 2};
constexpr FormField Certificate = {.property = "GXJSQYZSBH",
                                   .caption = "高新技术企业证书编号",
                                   .length = 28,
                                   .isMust = true,
                                   .keys = FormField::CodeKeys};
constexpr FormField Address = {.property = "DZ", .caption = "地址", .length = 80, .isMust = true};
constexpr FormField Contact = {.property = "LXR", .caption = "联系人", .length = 50, .isMust = true};
constexpr FormField Telephone = {
    .property = "DH", .caption = "电话", .length = 40, .isMust = true, .keys = FormField::PhoneKeys};
constexpr FormField Capital = {.property = "GBZE", .caption = "总股本（实收资本）", .type = Amount, .isMust = true};

constexpr FormField OptionHead[] = {
    {.caption = "扣缴单位基本情况", .type = Heading},
    Company,
    Number,
    Address,
    Contact,
    {.property = "DH", .caption = "电话", .length = 40, .isMust = true},
    Capital,
    {.property = "FQJSLB", .caption = "分期缴税类别", .type = Options, .isMust = true, .options = Payers},
};
constexpr FormField AwardHead[] = {
    {.caption = "扣缴单位基本情况", .type = Heading},
    Company,
    Number,
    Certificate,
    Address,
    Contact,
    Telephone,
    Capital,
    {.property = "MGJG", .caption = "每股价格", .type = Amount, .isMust = true},
    {.property = "GQJGQDFF", .caption = "股权价格确定方法", .type = Options, .isMust = true, .options = PriceMethods},
    {.property = "GQJGQDFFXX", .caption = "其他合理方法", .length = 36, .isMust = true},
};
constexpr FormField CapitalHead[] = {
    {.caption = "扣缴单位基本情况", .type = Heading},
    Company,
    Number,
    Certificate,
    Address,
    Contact,
    Telephone,
    {.property = "NXSE", .caption = "年销售额", .type = Amount, .isMust = true},
    {.property = "ZCZE", .caption = "资产总额", .type = Amount, .isMust = true},
    {.property = "YGRS", .caption = "员工人数", .type = Whole, .isMust = true},
    Capital,
    {.caption = "转增股本情况", .type = Heading},
    {.property = "WFPLRZZJE", .caption = "未分配利润转增金额", .type = Amount},
    {.property = "YYGJZZJE", .caption = "盈余公积转增金额", .type = Amount},
    {.property = "ZBGJZZJE", .caption = "资本公积转增金额", .type = Amount},
};

// FQYS has no entries here; the constructor of InstalmentRowForm fills them in. This kind keeps
// its term in that one field and has no yearly plan.
constexpr FormField OptionRow[] = {
    {.caption = "分期缴税信息", .type = Heading},
    {.property = "YJZQZL",
     .caption = "有价证券种类",
     .length = 12,
     .isMust = true,
     .help = "填写取得（认购）有价证券的种类，如填写\"股票\"。",
     .keys = FormField::PlainKeys},
    {.property = "YJZQMC",
     .caption = "有价证券名称",
     .length = 12,
     .isMust = true,
     .help = "填写取得（认购）有价证券的具体标准名称，如填写股票名称。",
     .keys = FormField::PlainKeys},
    {.property = "YJZQDM",
     .caption = "有价证券代码",
     .length = 12,
     .help = "填写取得（认购）有价证券的代码，如填写股票代码。",
     .keys = FormField::PlainKeys},
    {.property = "XQRGSJ",
     .caption = "行权/认购时间",
     .type = Date,
     .isMust = true,
     .help = "填写纳税人实际行权（认购）有价证券的具体日期。纳税人在备案期限内多次取得有价证券的，需分别填写。"},
    {.property = "XQRGJG",
     .caption = "行权/认购价格",
     .type = Amount,
     .help = "填写纳税人实际行权（认购）有价证券的价格。"},
    {.property = "XQRGSL",
     .caption = "行权/认购数量",
     .type = Whole,
     .isMust = true,
     .help = "填写纳税人实际行权（认购）有价证券的数量"},
    {.property = "SCJG",
     .caption = "市场价格",
     .type = Amount,
     .isMust = true,
     .help = "填写纳税人实际行权（认购）有价证券时的市场价格。"},
    {.property = "YNSSDE",
     .caption = "应纳税所得额",
     .type = Amount,
     .isMust = true,
     .help = "应纳税所得额=（市场价格-行权/认购价格）*行权/认购数量，可修改。"},
    {.property = "FQYS",
     .caption = "分期月数",
     .type = List,
     .isMust = true,
     .help = "填写计划分期缴纳个人所得税的月份数。"},
};
// With this kind CGFS fills in JSJG, while changes of CGBL and JSJG start no calculation, so
// YNSSDE is left to the user.
constexpr FormField AwardRow[] = {
    {.caption = "分期缴税信息", .type = Heading},
    {.property = "GQJLSJ",
     .caption = "股权奖励时间",
     .type = Date,
     .isMust = true,
     .help = "填写纳税人实际获得股权奖励的具体日期。纳税人在一个月份中多次取得股权奖励的，可一并填写。"},
    {.property = "CGFS", .caption = "获得股份数", .type = Whole, .help = "填写纳税人实际取得的股权份额。"},
    {.property = "CGBL", .caption = "持股比例（0%-100%）", .type = Rate, .help = "填写纳税人实际取得的持股比例。"},
    {.property = "JSJG",
     .caption = "计税金额",
     .type = Amount,
     .isMust = true,
     .help = "计税金额=每股价格×获得股份数，或根据持股比例换算。"},
    {.property = "YNSSDE",
     .caption = "应缴个人所得税",
     .type = Amount,
     .isMust = true,
     .help = "应缴个人所得税=计税金额×税率－速算扣除数。单独适用综合所得年度税率表，不并入工资。"},
};
constexpr FormField CapitalRow[] = {
    {.caption = "分期缴税信息", .type = Heading},
    {.property = "CGFS", .caption = "持有股份数", .type = Whole, .help = "填写纳税人实际持有股权份额。"},
    {.property = "CGBL",
     .caption = "持股比例(0%-100%)",
     .type = Rate,
     .isMust = true,
     .help = "填写纳税人实际持股比例。"},
    {.property = "JSJG",
     .caption = "计税金额",
     .type = Amount,
     .isMust = true,
     .help = "计税金额=（未分配利润转增金额+盈余公积转增金额+资本公积转增金额）×持股比例。"},
    {.property = "YNSSDE",
     .caption = "应缴个人所得税",
     .type = Amount,
     .isMust = true,
     .help = "应缴个人所得税=计税金额*20%。"},
};

// A kind other than options and awards gets the capital table, so a further kind needs a branch
// here and in RowFields. The spans point into arrays with static storage, so a form may keep them.
std::span<const FormField> HeadFields(int kind)
{
    return kind == ikOptions ? std::span<const FormField>(OptionHead)
        : kind == ikAwards   ? std::span<const FormField>(AwardHead)
                             : std::span<const FormField>(CapitalHead);
}

std::span<const FormField> RowFields(int kind)
{
    return kind == ikOptions ? std::span<const FormField>(OptionRow)
        : kind == ikAwards   ? std::span<const FormField>(AwardRow)
                             : std::span<const FormField>(CapitalRow);
}

// Nothing for a product that is too large to mean anything.
Money Times(Money price, qint64 count)
{
    // Multiplies the integer inside Money, so nothing is rounded: 5.00 times 100 shares is 500.00.
    // When the product doesn't fit into 64 bits the builtin returns true, and a default Money is
    // returned instead of a wrapped one.
    qint64 product = 0;
    return __builtin_mul_overflow(price.Count(), count, &product) ? Money() : Money::FromCount(product);
}

} // namespace

InstalmentHeadForm::InstalmentHeadForm(int kind) : FieldForm(HeadFields(kind), 3)
{
    SetValue(QStringLiteral("Company"), GlobalKjywrInfo()->KJYWRMC());
    SetValue(QStringLiteral("DeclareNUM"), GlobalKjywrInfo()->KJYWRBM());
    // Set after the two names are filled in. The call that follows gives the extra field its first
    // state, before the user has changed anything.
    OnChange = [this](const QString &) { ShowOtherMethod(); };
    ShowOtherMethod();
}

void InstalmentHeadForm::ShowHead(IKRV_YHBA_FQBADeclareInfo *head)
{
    Show(head);
    ShowOtherMethod();
}

void InstalmentHeadForm::ShowOtherMethod()
{
    const QString other = QStringLiteral("GQJGQDFFXX");
    // Only the award table has this field; for the other kinds there is nothing to show or hide.
    if (!Control(other))
        return;
    const bool isOther = Value(QStringLiteral("GQJGQDFF")) == u'4';
    SetShown(other, isOther);
    // Otherwise a text typed before the method was switched would stay behind in the hidden field.
    if (!isOther)
        SetValue(other, {});
}

// The yearly plan as a grid of six Lines, five years and a total. Show copies the row's dates and
// amounts into the Lines, Take changes them on input, and Store writes the five years back. Until
// Store runs, the row keeps its old plan.
class InstalmentRowForm::Plan {
public:
    static constexpr int Years = 5;
    static constexpr int LineHeight = 30;
    // Room for the header, five years and the total: (5 + 2) * 30 + 2 = 212.
    static constexpr int Height = (Years + 2) * LineHeight + 2;

    explicit Plan(QWidget *panel) : m_grid(new TVSTGridViewer(panel))
    {
        TVstUtils::InitVst(m_grid, false, false);
        m_grid->SetAllowSort(false);
        m_grid->SetColumns(
            {{.Caption = QStringLiteral("分期"), .Width = 120, .Alignment = Qt::AlignCenter},
             {.Caption = QStringLiteral("计划缴税时间"), .Width = 240, .Editable = true},
             {.Caption = QStringLiteral("计划缴税金额"), .Width = 240, .Alignment = Qt::AlignRight, .Editable = true}});
        m_grid->SetRowHeight(LineHeight);
        m_grid->SetHeaderHeight(LineHeight);
        m_grid->SetAutoSizeColumn(1, 200);
        m_grid->SetEditable(true);
        // Keeps the total, whose year is 6, and the captions in column 0 from being edited.
        m_grid->OnEditing = [](const TVSTCell &cell) { return LineOf(cell).year <= Years && cell.Column > 0; };
        m_grid->OnGetText = [this](const TVSTCell &cell) { return CellText(LineOf(cell), cell.Column); };
        m_grid->OnCreateEditor = [](const TVSTCell &cell) {
            return std::make_unique<TPropertyEditLink>(cell.Column == 1 ? etDate : etAmount);
        };
        m_grid->OnNewText = [this](const TVSTCell &cell, const QString &text) { return Take(cell, text); };
        // Goes one past Years to make the total. At finds a Line by its position, so they have to
        // be added in this order.
        for (int year = 1; year <= Years + 1; ++year)
            m_lines->Add(MakeRef<Line>(year).Get());
        m_grid->SetRows(m_lines.Get());
    }

    TVSTGridViewer *Grid() const { return m_grid; }

    void Show(const IBusinessObject &row)
    {
        // An empty or unreadable date becomes an invalid QDate, which shows as an empty cell and
        // is stored as an empty text.
        for (int year = 1; year <= Years; ++year) {
            Line &line = At(year);
            line.day = QDate::fromString(row.GetPropValueByName(QStringLiteral("JXJNSJ_%1").arg(year)), Qt::ISODate);
            line.amount = PropertyText::ToMoney(row.GetPropValueByName(QStringLiteral("JXJNSE_%1").arg(year)));
        }
        // The total isn't read from the row but summed up: 100 + 200 + 300 + 0 + 0 gives 600.
        // Store leaves it out again.
        At(Years + 1).amount = Sum();
        m_grid->Refresh();
    }

    void Store(IBusinessObject *row) const
    {
        for (int year = 1; year <= Years; ++year) {
            const Line &line = At(year);
            row->SetPropValueByName(QStringLiteral("JXJNSJ_%1").arg(year), line.day.toString(Qt::ISODate));
            row->SetPropValueByName(QStringLiteral("JXJNSE_%1").arg(year), line.amount.ToText());
        }
    }

    // "JXJNSJ_2" is the day of the second line.
    void FocusOn(const QString &property)
    {
        // The last character is the year, so "JXJNSE_4" selects the fourth Line. Without a digit
        // there toInt gives 0, which qBound raises to the first Line.
        m_grid->Select(&At(qBound(1, property.right(1).toInt(), Years)));
        m_grid->Main()->setFocus();
    }

private:
    struct Line final : TBusinessObject {
        explicit Line(int year) : year(year) { }

        const int year; // behind the last one comes the total
        QDate day;
        Money amount;
    };

    static Line &LineOf(const TVSTCell &cell) { return *As<Line>(cell.Row); }
    Line &At(int year) const { return *m_lines->At<Line>(year - 1); }

    Money Sum() const
    {
        Money sum;
        for (int year = 1; year <= Years; ++year)
            sum += At(year).amount;
        return sum;
    }

    static QString CellText(const Line &line, int column)
    {
        const bool isTotal = line.year > Years;
        if (column == 0)
            return isTotal ? QStringLiteral("合计") : QStringLiteral("第%1年").arg(line.year);
        if (column == 2)
            return line.amount.ToText();
        return isTotal ? QString() : line.day.toString(Qt::ISODate);
    }

    // Returns true even for a date that can't be read: the Line then has no day, and the message
    // tells the user why the cell is empty.
    bool Take(const TVSTCell &cell, const QString &text)
    {
        Line &line = LineOf(cell);
        if (cell.Column == 1) {
            const QString typed = text.trimmed();
            line.day = StrToDateTimeDefEx(typed, {}).date();
            if (line.day == PropertyText::ClearedDate)
                line.day = QDate();
            if (!line.day.isValid() && !typed.isEmpty())
                ShowInfo(QStringLiteral("%1不是有效的时间。").arg(typed));
        } else {
            line.amount = PropertyText::ToMoney(text).Rounded();
            // The total is in another Line than the edited amount, so it is summed up again here
            // and the whole grid is refreshed.
            At(Years + 1).amount = Sum();
        }
        m_grid->Refresh();
        return true;
    }

    TVSTGridViewer *const m_grid;
    const Ref<IItems> m_lines = MakeRef<TItems>();
};

// The basis is fixed for the life of the form; a later change of the head counts for the next
// form. Options return before the plan is made, so the other methods check m_plan for null.
InstalmentRowForm::InstalmentRowForm(int kind, Money basis)
    : FieldForm(RowFields(kind), 2), m_kind(kind), m_basis(basis)
{
    OnChange = [this](const QString &property) { Compute(property); };
    if (kind == ikOptions) {
        QList<std::pair<QString, QString>> months;
        for (int count = 1; count <= 6; ++count)
            months.append({QString::number(count), QString::number(count)});
        SetEntries(QStringLiteral("FQYS"), months);
        return;
    }
    layout()->addWidget(NewHeading(QStringLiteral("分期缴税计划")));
    auto *const panel = new QWidget;
    panel->setObjectName(QStringLiteral("VSTData"));
    panel->setFixedHeight(Plan::Height);
    layout()->addWidget(panel);
    m_plan = std::make_unique<Plan>(panel);
    // The plan's ten properties aren't in the field table, so the base gets their names here, from
    // JXJNSJ_1 to JXJNSE_5.
    for (int year = 1; year <= Plan::Years; ++year)
        Others << QStringLiteral("JXJNSJ_%1").arg(year) << QStringLiteral("JXJNSE_%1").arg(year);
}

// Defined here because the unique_ptr needs the complete Plan to delete it, and the header merely
// declares that class.
InstalmentRowForm::~InstalmentRowForm() = default;

void InstalmentRowForm::ShowRow(IKRV_YHBA_FQBAItem *row)
{
    Show(row);
    if (m_plan)
        m_plan->Show(*row);
}

// The plan is written from its Lines, which get a typed text through Take. A cell still being
// edited therefore has to be ended first, or its text is missing from the row.
void InstalmentRowForm::StoreRow(IKRV_YHBA_FQBAItem *row) const
{
    Store(row);
    if (m_plan)
        m_plan->Store(row);
}

void InstalmentRowForm::SetRowReadOnly()
{
    SetReadOnly();
    if (m_plan)
        m_plan->Grid()->SetEditable(false);
}

void InstalmentRowForm::EndEdit()
{
    if (m_plan)
        m_plan->Grid()->EndEdit();
}

void InstalmentRowForm::FocusOnRow(const QString &property)
{
    if (m_plan && property.startsWith(QLatin1String("JXJN")))
        m_plan->FocusOn(property);
    else
        FocusOn(property);
}

// Reads the form and not the row, so Compute sees what was typed or put there last.
Money InstalmentRowForm::Number(const char *property) const
{
    return PropertyText::ToMoney(Value(QString::fromLatin1(property)));
}

void InstalmentRowForm::Put(const char *property, Money value)
{
    SetValue(QString::fromLatin1(property), value.ToText());
}

// The user may overwrite what is worked out.
void InstalmentRowForm::Compute(const QString &property)
{
    if (m_kind == ikOptions) {
        // Changes of other fields end here, so a YNSSDE the user has corrected stays until a price
        // or the count changes.
        if (property != u"XQRGJG" && property != u"XQRGSL" && property != u"SCJG")
            return;
        const Money paid = Number("XQRGJG"), worth = Number("SCJG");
        const qint64 count = Value(QStringLiteral("XQRGSL")).toLongLong();
        // Bought at 10 and worth 15, 100 pieces give (15 - 10) * 100 = 500. A purchase price above
        // the market price gives zero, not a negative amount. While one of the three is zero,
        // YNSSDE keeps what it has.
        if (!paid.IsZero() && !worth.IsZero() && count != 0)
            Put("YNSSDE", paid > worth ? Money() : Times(worth - paid, count));
    } else if (m_kind == ikAwards) {
        // At 12.50 a share, 1000 shares give 12500.00.
        if (property == u"CGFS")
            Put("JSJG", Times(m_basis, Value(property).toLongLong()));
    } else if (property == u"CGBL" || property == u"JSJG") {
        // With a basis of 1,000,000, a CGBL of 30 gives a JSJG of 300,000 and then a YNSSDE of
        // 60,000. A JSJG typed by hand skips the first step.
        if (property == u"CGBL")
            Put("JSJG", Money::FromDouble(m_basis.ToDouble() * Number("CGBL").ToDouble() / 100));
        // Reads JSJG back from the form, so it has to come after the Put above. Dividing by 5 is
        // the 20% of the field's help text.
        Put("YNSSDE", Money::FromDouble(Number("JSJG").ToDouble() / 5));
    }
}
