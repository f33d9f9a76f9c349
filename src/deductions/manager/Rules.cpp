#include "Rules.h"

#include "DeductionHeader.h"
#include "Law.h"
#include "Months.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "income/Refusal.h"

#include <QHash>

namespace DeductionRules {

namespace {

const QString Unnamed = QStringLiteral("299"); // a document of another kind: the remark has to name it

QString Text(const DeductionColumn &column, const char *reason)
{
    return QStringLiteral("【%1】%2").arg(QString::fromUtf8(column.caption), QString::fromUtf8(reason));
}

bool IsMissing(const TDeductionRow &row, const char *name)
{
    const PropertyInfo &property = *TDeductionRow::Table().Find(QString::fromLatin1(name));
    if (property.type == pdtDate)
        return !HasDate(std::get<QDate>(property.value(row)));
    if (property.type == pdtMoney)
        return std::get<Money>(property.value(row)).IsZero();
    const QString text = property.text(row).trimmed();
    return text.isEmpty() || text == QStringLiteral("－请选择－");
}

QString ColumnFault(const TDeductionRow &row, const DeductionColumn &column)
{
    if (IsMissing(row, column.name))
        return column.need == DeductionColumn::Required ? Text(column, "未填写，请检查") : QString();
    return column.isKnown && !column.isKnown(row.Value(column.name)) ? Text(column, column.unknown) : QString();
}

bool CountryFits(const QString &paper, const QString &country)
{
    static const QStringList china = {"156", "158", "344", "446"};
    if (paper == QLatin1String("201") || paper == QLatin1String("227"))
        return country == QLatin1String("156");
    if (paper == QLatin1String("213") || paper == QLatin1String("238"))
        return country == QLatin1String("158");
    if (paper == QLatin1String("210") || paper == QLatin1String("237"))
        return country == QLatin1String("344") || country == QLatin1String("446");
    return (paper != QLatin1String("208") && paper != QLatin1String("233")) || !china.contains(country);
}

QString PersonFault(const TDeductionRow &row)
{
    const PersonColumns &person = InfoOf(row.Kind()).person;
    if (!person.name)
        return {};
    const QString paper = row.Value(person.type);
    if (!CountryFits(paper, row.Value(person.country)))
        return QStringLiteral("证件类型与国籍(地区)不匹配，请确认。");
    QString reason;
    if (paper == QLatin1String("201") && GetBaseFuncs()->CheckIDCard(row.Value(person.number), reason) != 0)
        return QStringLiteral("【证件号码】不正确，请检查：") + reason;
    if (paper == Unnamed && row.BZ().trimmed().isEmpty())
        return QStringLiteral("【备注】未填写，请检查");
    if (person.birth) {
        const QDate birth = std::get<QDate>(TDeductionRow::Table().Find(QString::fromLatin1(person.birth))->value(row));
        if (birth > QDate::currentDate())
            return QStringLiteral("【出生日期】不正确，请检查");
    }
    return {};
}

bool IsShare(Money percent)
{
    return percent == Money(50) || percent == Money(100);
}

QString ChildFault(const TDeductionRow &row)
{
    if (!IsShare(row.FPBL()))
        return QStringLiteral("【分配比例】不正确，请检查");
    if (row.Kind() == TDeductionKind::YYZH)
        return row.BSND() < QLatin1String("2022") ? QStringLiteral("该扣除年度不支持采集3岁以下婴幼儿照护。")
                                                  : QString();
    if (HasDate(row.SJYRQZ()) && row.SJYRQZ().year() < row.BSND().toInt())
        return QStringLiteral("【受教育日期止】不能早于当前扣除年度");
    if (row.SJYJD() == GetEduPhaseCodeDict()->GetDefaultPhaseCode())
        return {};
    for (const DeductionColumn &column : InfoOf(row.Kind()).columns) {
        const std::string_view name = column.name;
        const bool isOfSchool = name == "SJYRQQ" || name == "JDGJDQ" || name == "JDXX";
        if (isOfSchool && IsMissing(row, column.name))
            return Text(column, "未填写，请检查");
    }
    if (row.SJYRQQ() < row.ZNCSNY())
        return QStringLiteral("【受教育日期起】必须晚于【出生日期】");
    if (HasDate(row.SJYRQZ()) && row.SJYRQZ() < row.SJYRQQ())
        return QStringLiteral("【受教育日期止】不能早于【受教育日期起】");
    return {};
}

QString LoanFault(const TDeductionRow &row)
{
    const bool hasFund = HasDate(row.GJJ_SCHKRQ()) || row.GJJ_DKQX() > 0;
    const bool hasCommercial = HasDate(row.SYD_SCHKRQ()) || row.SYD_DKQX() > 0;
    if ((hasFund && !HasDate(row.GJJ_SCHKRQ())) || (hasCommercial && !HasDate(row.SYD_SCHKRQ()))
        || (!hasFund && !hasCommercial))
        return QStringLiteral("【首次还款日期】未填写，请检查");
    if ((hasFund && row.GJJ_DKQX() <= 0) || (hasCommercial && row.SYD_DKQX() <= 0))
        return QStringLiteral("【贷款期限(月数)】未填写，请检查");
    if (hasCommercial && row.SYD_JRJGMC().trimmed().isEmpty())
        return QStringLiteral("【贷款银行】未填写，请检查");
    if (!IsShare(row.KCBL()))
        return QStringLiteral("【扣除比例】不正确，请检查");
    if (row.SFJKR() != 1 && (row.SFHQST() == 1 || row.KCBL() != Money(100)))
        return QStringLiteral("本人非借款人的，“是否婚前各自首套房贷款，且婚后分别"
                              "扣除50%”只能为“否”");
    return {};
}

QString KindFault(const TDeductionRow &row)
{
    switch (row.Kind()) {
    case TDeductionKind::ZNJY:
    case TDeductionKind::YYZH:
        return ChildFault(row);
    case TDeductionKind::XLJY:
        return row.BYSJ() <= row.RXSJ() ? QStringLiteral("【(预计)毕业时间】必须晚于【入学时间起】") : QString();
    case TDeductionKind::FXLJY:
        return row.ZSQDSJ().year() != row.BSND().toInt() ? QStringLiteral("【发证(批准)日期】不在当前扣除年度，请检查")
                                                         : QString();
    case TDeductionKind::ZFDK:
        return LoanFault(row);
    case TDeductionKind::DBYL:
        return row.GRFDJE() > row.YLZJE() ? QStringLiteral("【个人负担金额】不能大于【医疗支出总金额】") : QString();
    default:
        return {};
    }
}

QString WindowFault(const TDeductionRow &row)
{
    return row.KCYXQQ() > row.KCYXQZ() ? QStringLiteral("扣除有效期起不能晚于扣除有效期止。") : QString();
}

[[noreturn]] void Refuse(const TDeductionHeader &header, const TDeductionRow *row, const QString &reason)
{
    if (!row)
        throw Refusal(ecMessage, QStringLiteral("【%1】%2").arg(QString::fromUtf8(header.Info().caption), reason));
    const IItems *const list = row->Kind() == header.Info().kind
        ? const_cast<TDeductionHeader &>(header).GetDetails()
        : const_cast<TDeductionHeader &>(header).GetOtherDetails();
    int line = 0;
    while (line < list->GetCount() && list->At<TDeductionRow>(line) != row)
        ++line;
    throw Refusal(ecMessage,
                  QStringLiteral("【%1】第%2行：%3")
                      .arg(QString::fromUtf8(InfoOf(row->Kind()).caption))
                      .arg(line + 1)
                      .arg(reason));
}

// Rows that say the same, and leases that share a month.
void CheckTwins(const TDeductionHeader &header, const std::vector<TDeductionRow *> &rows)
{
    QHash<QString, int> lines;
    int line = 0, lineOfOthers = 0;
    for (const TDeductionRow *row : rows) {
        const int own = ++(row->Kind() == header.Info().kind ? line : lineOfOthers);
        if (row->IsOfTaxpayer() || InfoOf(row->Kind()).key.empty())
            continue;
        const QString key = QString::number(static_cast<int>(row->Kind())) + u'\n' + row->Key();
        if (const int twin = lines.value(key))
            Refuse(header, row, QStringLiteral("与第%1行重复，请检查").arg(twin));
        lines.insert(key, own);
        if (row->Kind() != TDeductionKind::ZFZJ)
            continue;
        for (const TDeductionRow *other : rows) {
            if (other == row) // those before it
                break;
            if (!other->IsOfTaxpayer() && MonthOf(row->ZLRQQ()) <= MonthOf(other->ZLRQZ())
                && MonthOf(other->ZLRQQ()) <= MonthOf(row->ZLRQZ()))
                Refuse(header, row, QStringLiteral("租赁期不能重叠。"));
        }
    }
}

void CheckElders(const TDeductionHeader &header, const std::vector<TDeductionRow *> &rows)
{
    const bool hasOwn = std::ranges::any_of(rows, [](const TDeductionRow *row) { return !row->IsOfTaxpayer(); });
    if (!hasOwn)
        return;
    const DeductionLaw &law = DeductionLaw::Of(header.BSND());
    if (header.IsOnlyChild()) {
        if (header.YKCJE() != law.SYLR)
            Refuse(header, nullptr, QStringLiteral("独生子女的月扣除金额应为%1元。").arg(law.SYLR.ToText()));
        return;
    }
    if (header.NSRSF().isEmpty())
        Refuse(header, nullptr, QStringLiteral("【是否独生子女】未填写，请检查"));
    if (header.YKCJE() < Money())
        Refuse(header, nullptr, QStringLiteral("【本年度月扣除金额】不正确，请检查"));
    Money most = law.SYLRShared;
    const auto supporters =
        std::ranges::count_if(rows, [](const TDeductionRow *row) { return row->Kind() == TDeductionKind::GTSYR; });
    if (header.FTFS() == GetSYLRFTFSCodeDict()->GetEvenShareCode() && supporters > 0)
        most = std::min(most, Money::FromCount(law.SYLR.Count() / (supporters + 1)).Rounded());
    if (header.YKCJE() > most)
        Refuse(header, nullptr, QStringLiteral("【本年度月扣除金额】不能超过%1元。").arg(most.ToText()));
}

} // namespace

QString Fault(const TDeductionRow &row, const QString &only)
{
    if (row.IsOfTaxpayer())
        return {};
    for (const DeductionColumn &column : InfoOf(row.Kind()).columns) {
        if (!only.isEmpty() && only.compare(QLatin1String(column.name), Qt::CaseInsensitive) != 0)
            continue;
        if (const QString fault = ColumnFault(row, column); !fault.isEmpty())
            return fault;
    }
    if (!only.isEmpty())
        return {};
    for (const auto check : {PersonFault, KindFault, WindowFault}) {
        if (const QString fault = check(row); !fault.isEmpty())
            return fault;
    }
    return {};
}

void CheckState(int state)
{
    if (state == dsAwaitingFeedback)
        throw Refusal(ecMessage, QStringLiteral("该人员的专项附加扣除信息待反馈，请先获取反馈后再修改。"));
    if (state == dsFrozen)
        throw Refusal(ecMessage, QStringLiteral("该人员的专项附加扣除信息已冻结，不能修改。"));
}

void Check(const TDeductionHeader &header)
{
    const std::vector<TDeductionRow *> rows = header.RowsThatStay();
    for (const TDeductionRow *row : rows) {
        if (const QString fault = Fault(*row); !fault.isEmpty())
            Refuse(header, row, fault);
    }
    CheckTwins(header, rows);
    if (header.Group() == DeductionGroup::SYLR)
        CheckElders(header, rows);
    if (header.Group() != DeductionGroup::ZFDK || rows.empty() || rows.front()->IsOfTaxpayer())
        return;
    if (rows.size() > 1)
        Refuse(header, rows[1], QStringLiteral("只能采集一套住房的贷款信息。"));
    if (rows.front()->SFJKR() != 1 && !header.HASPO())
        Refuse(header, rows.front(), QStringLiteral("本人非借款人的，必须录入配偶信息"));
}

} // namespace DeductionRules
