/*
 * Builds the head form of a deferral filing from one of four field arrays, picked by the table's
 * code. The constructor fills what doesn't come from the record: the company's name and number,
 * and the entries of the lists. ShowHead puts a record into the fields and then opens or closes
 * the award fields to match. A click on a form of incentive comes in through OnChange, which sets
 * those fields again and passes the box on to OnBoxClick, where the page deals with the stored
 * rows.
 */
#include "DeferralForms.h"
#include "controls/forms/FollowHelp.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/IKjywrInfo.h"

namespace {

using enum FormField::Type;

// The last text of an option is the property of its box. It has to begin with GQJLFS: OnChange
// ignores properties with another beginning, so such a box would neither reach the page nor open
// the award fields.
constexpr FieldOption UnlistedBoxes[] = {{"chkGQJLFSGPQQ", "股票（权）期权", "GQJLFSGPQQ"},
                                         {"chkGQJLFSXZXGP", "限制性股票", "GQJLFSXZXGP"},
                                         {"chkGQJLFSGQJL", "股权奖励", "GQJLFSGQJL"}};
constexpr FieldOption ListedBoxes[] = {{"chkGQJLFSGPQQ", "股票期权", "GQJLFSGPQQ"},
                                       {"chkGQJLFSXZXGP", "限制性股票", "GQJLFSXZXGP"},
                                       {"chkGQJLFSGQJL", "股权奖励", "GQJLFSGQJL"}};
// Only the report has the fourth box; the first three share their properties with the other
// tables, so the page can look boxes up the same way.
constexpr FieldOption ReportBoxes[] = {{"chkGQJLFSGPQQ", "股票期权", "GQJLFSGPQQ"},
                                       {"chkGQJLFSXZXGP", "限制性股票", "GQJLFSXZXGP"},
                                       {"chkGQJLFSGQJL", "股权奖励", "GQJLFSGQJL"},
                                       {"chkGQJLFSJSRG", "技术成果投资入股", "GQJLFSJSRG"}};

// Not called after the record's columns: the company's name isn't a field of the filing.
constexpr FormField Company = {.property = "Company", .caption = "公司名称", .name = "edtGS", .isShown = true};
constexpr FormField Number = {.property = "Number", .caption = "纳税人识别号", .name = "edtNSRSBH", .isShown = true};
constexpr FormField Contact = {.property = "LXR", .caption = "联系人", .length = 40};
constexpr FormField Telephone = {.property = "LXDH", .caption = "联系电话", .length = 20, .keys = FormField::CodeKeys};
// For a heading, length is the number of fields in a line and not a text length: 4 for Unlisted, 3
// for Listed, 2 for Report.
constexpr FormField CompanyHeading(int fieldsInLine)
{
    return {.caption = "公司基本情况", .type = Heading, .length = fieldsInLine};
}

// The four fields below the last heading are named again in OpenAwardFields; whoever adds or
// renames one has to change both places.
constexpr FormField Unlisted[] = {
    CompanyHeading(4),
    Company,
    Number,
    Contact,
    Telephone,
    {.caption = "股权激励基本情况", .type = Heading, .length = 4},
    {.property = "GQJLFS",
     .caption = "股权激励方式",
     .type = Checks,
     .isMust = true,
     .options = UnlistedBoxes,
     .width = 2},
    {.property = "NSRS", .caption = "股权奖励人数", .type = Whole, .isShown = true},
    {.property = "LYPJRS", .caption = "近6个月平均人数", .type = Whole, .isMust = true},
    {.caption = "该栏由实施“股权奖励”公司填写", .type = Heading, .length = 2},
    {.property = "BGSSFXZXHY", .caption = "本公司是否为限制性行业", .type = List, .name = "cbxBGSSFXZXHY"},
    {.property = "BDGSMC", .caption = "标的公司名称", .length = 40},
    {.property = "BDGSSFXZXHY", .caption = "标的公司是否为限制性行业", .type = List, .name = "cbxBDGSSFXZXHY"},
    {.property = "BDGSNSRSBH", .caption = "标的公司纳税人识别号", .length = 20, .keys = FormField::CodeKeys},
};
constexpr FormField Listed[] = {
    CompanyHeading(3),
    Company,
    Number,
    {.property = "GPDM", .caption = "股票代码", .length = 20, .isMust = true, .keys = FormField::CodeKeys},
    Contact,
    Telephone,
    {.property = "GQJLFS", .caption = "股权激励方式", .type = Checks, .isMust = true, .options = ListedBoxes},
};
constexpr FormField Technology[] = {
    {.caption = "被投资单位基本情况", .type = Heading, .length = 4},
    Company,
    Number,
    Contact,
    Telephone,
    {.caption = "技术成果基本情况", .type = Heading, .length = 2},
    {.property = "JSCGMC", .caption = "技术成果名称", .length = 80, .isMust = true},
    {.property = "JSCGLX", .caption = "技术成果类型", .type = List, .isMust = true, .name = "cbxJSCGLX"},
    {.property = "FZBM", .caption = "发证部门", .length = 40, .isMust = true},
    {.property = "JSCGZSBH", .caption = "技术成果证书编号", .length = 40, .isMust = true},
    {.caption = "技术成果投资入股情况", .type = Heading, .length = 4},
    {.property = "NSRS", .caption = "涉及人数", .type = Whole, .isShown = true},
    {.property = "PGJ", .caption = "评估价", .type = Amount, .isMust = true},
    {.property = "JSCGYZ", .caption = "技术成果原值", .type = Amount, .isMust = true},
    {.property = "HLSF", .caption = "合理税费", .type = Amount, .isMust = true},
};
constexpr FormField Report[] = {
    CompanyHeading(2),
    Company,
    Number,
    Contact,
    Telephone,
    {.property = "GQJLFS", .caption = "递延纳税股票（权）形式", .type = Checks, .isMust = true, .options = ReportBoxes},
};

// A code other than the first three gets the report's fields without an error; the page's TableOf
// throws for an unknown code before it makes a form. The spans stay valid because the arrays live
// as long as the program.
std::span<const FormField> FieldsOf(const QString &table)
{
    if (table == u"DYBA01")
        return Unlisted;
    if (table == u"DYBA02")
        return Listed;
    // Without the explicit spans both arrays would decay to pointers here and lose their lengths.
    return table == u"DYBA03" ? std::span<const FormField>(Technology) : std::span<const FormField>(Report);
}

} // namespace

DeferralHeadForm::DeferralHeadForm(const QString &table) : FieldForm(FieldsOf(table), 3)
{
    SetValue(QStringLiteral("Company"), GlobalKjywrInfo()->KJYWRMC());
    SetValue(QStringLiteral("Number"), GlobalKjywrInfo()->KJYWRBM());
    if (table == u"DYBA01") {
        for (const QString &property : {QStringLiteral("BGSSFXZXHY"), QStringLiteral("BDGSSFXZXHY")})
            SetEntries(property,
                       {{QStringLiteral("否"), QStringLiteral("0")}, {QStringLiteral("是"), QStringLiteral("1")}});
    }
    if (table == u"DYBA03") {
        // The dictionary gives its names as one text with a name per line; empty lines are
        // skipped. The list shows the name and stores the code.
        const Ref<IDYBAJSCGCodeDict> types = GetDYBAJSCGCodeDict();
        QList<std::pair<QString, QString>> entries;
        for (const QString &name : types->GetNameList().split(QStringLiteral("\r\n"), Qt::SkipEmptyParts))
            entries.append({name, types->GetCodeByName(name)});
        SetEntries(QStringLiteral("JSCGLX"), entries);
    }
    (new TFollowHintMgr(this))->BindForm(table + QStringLiteral("_Head"), this);
    OnChange = [this](const QString &property) {
        if (!property.startsWith(QLatin1String("GQJLFS")))
            return;
        // Comes before OnBoxClick, so that the fields already fit the boxes when the page's
        // ChangeForm stores and checks the form.
        OpenAwardFields();
        if (OnBoxClick)
            OnBoxClick(property);
    };
}

void DeferralHeadForm::ShowHead(IKRV_YHBA_DYBADeclareItem *head)
{
    // The record has to be shown first, since OpenAwardFields reads the box from the form and not
    // from the record.
    Show(head);
    OpenAwardFields();
}

void DeferralHeadForm::OpenAwardFields()
{
    // Only DYBA01 has these fields; for the other tables there is nothing to open.
    if (!Control(QStringLiteral("BDGSMC")))
        return;
    for (const char *property : {"BGSSFXZXHY", "BDGSMC", "BDGSSFXZXHY", "BDGSNSRSBH"})
        SetOpen(QLatin1String(property), Has(QStringLiteral("GQJLFSGQJL")));
}
