#include "DetailRows.h"

#include "frame/Painting.h"
#include "frame/ReportRow.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "income/Refusal.h"
#include "income/ReportKinds.h"
#include "income/declare/ReportParts.h"
#include "interfaces/basefuncs/IProgressView.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/taxpayer/INsrItem.h"

#include <QXmlStreamReader>

namespace {

// What the view shows of a row, by the element that it comes from. Without an element it is nothing at all, "0.00".
struct DetailKey {
    const char *key;
    const char *element;
};

constexpr DetailKey ComprehensiveKeys[] = {
    {"BQSRE", "bqsre"},
    {"BQFY", "bqfy"},
    {"BQMSSR", "bqmssr"},
    {"YJBJCFY", "yjbjcfy"},
    {"JBYLBXF", "jbylbxf"},
    {"JBYILBXF", "jbyilbxf"},
    {"SYBXF", "sybxf"},
    {"ZFGJJ", "zfgjj"},
    {"NJ", "nj"},
    {"SYJKBX", "syjkbx"},
    {"SYYLBX", "syylbx"},
    {"BQCCYZ", nullptr},
    {"YXKCDSF", "yxkcdsf"},
    {"QTJE", "qtje"},
    {"LJYNSSDE", "ljynssde"},
    {"SSKCS", "sskcs"},
    {"LJZYKCDJZE", "ljzykcdjze"},
    {"LJYNSE", "ljynse"},
    {"LJJMSE", "ljjmse"},
    {"LJYIYUJSE", "ljyiyujse"},
    {"YBTSE", "ybtse"},
    {"BZ", "bz"},
};

// Classified income and that of non-residents, where BQFY, SSKCS and QTJE differ.
constexpr DetailKey MonthlyKeys[] = {
    {"BQSRE", "sre"},           {"BQMSSR", "mssr"},     {"YJBJCFY", "jcfy"}, {"JBYLBXF", nullptr},
    {"JBYILBXF", nullptr},      {"SYBXF", nullptr},     {"ZFGJJ", nullptr},  {"NJ", nullptr},
    {"SYJKBX", nullptr},        {"SYYLBX", nullptr},    {"BQCCYZ", "ccyz"},  {"YXKCDSF", "yxkcdsf"},
    {"BQZYKCDJZE", "zykcdjze"}, {"LJYNSSDE", "ynssde"}, {"LJYNSE", "ynse"},  {"LJJMSE", "jmse"},
    {"LJYIYUJSE", "yikjse"},    {"YBTSE", "ybtse"},     {"BZ", "bz"},
};

constexpr DetailKey ShareKeys[] = {
    {"ZQZHH", "zqzhh"}, {"GPDM", "gpDm"}, {"GPMC", "gpmc"}, {"MGJSJG", "mgjsjg"}, {"ZRGFS", "zrgs"}, {"ZRSRE", "zrsre"},
    {"XJ", "xj"},       {"YZ", "xsgyz"},  {"HLSF", "hlsf"}, {"YNSSDE", "ynssde"}, {"KJSE", "kjse"},
};

// Since January, for items that are taxed on the income of the year so far.
constexpr DetailKey CumulativeKeys[] = {
    {"LJJBJCFY", "ljjbjcfy"},   {"LJZXKCHJ", "ljzxkcHj"}, {"ZNJYZC", "ljznjyzc"}, {"SYLRZC", "ljsylrzc"},
    {"ZFDKLXZC", "ljzfdklxzc"}, {"ZFZJZC", "ljzfzjzc"},   {"JXJYZC", "ljjxjyzc"}, {"YYZHZC", "ljyyezhzc"},
    {"LJQTKCHJ", "ljqtkcHj"},   {"LJGRYLJ", "ljgrylj"},
};

QString Shortest(double value)
{
    return QString::number(value, 'g', 15);
}

QString Shortest(Money value)
{
    return Shortest(value.ToDouble());
}

// 0.2 is 20%. An empty text is the usual ratio.
QString Percent(const QString &ratio, double usual)
{
    bool isNumber = false;
    const double value = ratio.toDouble(&isNumber);
    return Shortest((isNumber ? value : usual) * 100) + u'%';
}

// An object with texts only.
class JsonRow {
public:
    void Add(const char *key, const QString &text)
    {
        m_text += m_text.isEmpty() ? "{\"" : ",\"";
        m_text += key;
        m_text += "\":\"";
        for (const char character : text.toUtf8()) {
            if (character == '"' || character == '\\')
                m_text += '\\';
            if (static_cast<uchar>(character) < 0x20)
                m_text += "\\u00" + QByteArray::number(character, 16).rightJustified(2, '0');
            else
                m_text += character;
        }
        m_text += '"';
    }
    QByteArray Take() { return std::exchange(m_text, {}) + '}'; }

private:
    QByteArray m_text;
};

class Details {
public:
    Details(const ReportLayout &layout, const QJsonObject &condition)
        : m_layout(layout), m_item(Text(condition, "sdxmdm")), m_name(Text(condition, "nsrxm")),
          m_document(Text(condition, "sfzjlxdm")), m_number(Text(condition, "sfzjhm"))
    {
        if (ITaxNsrManager *const register_ = GetTaxNsrManager())
            m_persons = register_->GetAllNsrItems();
        const Ref<ISDXMCodeDict> items = GetSDXMCodeDict();
        m_wages = items->GetCode0101();
        m_severalMonths = items->GetCode0109();
        m_shares = items->GetCode0903();
        m_cumulative = {m_wages, items->GetCode0402(), items->GetCode0403(), items->GetCode0489()};
    }

    // The row as the view gets it; nothing when it isn't asked for.
    QByteArray Read(const ReportRow &row)
    {
        const bool isShares = m_layout.rows == ReportMember::Shares, isSummary = row.IsSummary();
        const QString none = QLatin1StringView("");
        const QString item = isShares ? m_shares : row.Text("sdxmdm"); // theirs is but one
        const QString name = isSummary ? QStringLiteral("汇总申报") : row.Text("nsrxm");
        const QString document = isSummary ? none : row.Text(isShares ? "sfzjlxDm" : "sfzjlxdm");
        const QString number = isSummary ? none : row.Text("sfzjhm");
        if (!Matches(item, name, document, number))
            return {};
        Add("NSRXM", name);
        Add("SFZJLXDM", document);
        Add("SFZJHM", number);
        if (isShares) {
            AddAll(row, ShareKeys);
            AddPercent("SL", row.Text("sl1"), 0);
            return m_row.Take();
        }
        Add("SFFJMGR", m_layout.rows == ReportMember::NonResident ? QStringLiteral("是") : QStringLiteral("否"));
        Add("SDXM", item);
        Add("NSRSBH", isSummary ? none : TaxNumber(document, number));
        if (m_layout.rows == ReportMember::Comprehensive)
            AddComprehensive(row, item);
        else
            AddMonthly(row, item);
        return m_row.Take();
    }

private:
    static QString Text(const QJsonObject &condition, const char *name)
    {
        return condition[QLatin1StringView(name)].toString();
    }

    // An item such as 0400 stands for all of its group.
    bool Matches(const QString &item, const QString &name, const QString &document, const QString &number) const
    {
        if (!m_item.isEmpty()) {
            const bool isGroup = m_item.mid(2, 2) == u"00";
            if (isGroup ? item.left(2) != m_item.left(2) : item != m_item)
                return false;
        }
        return name.contains(m_name) && (m_document.isEmpty() || document == m_document) && number.contains(m_number);
    }

    // Null for somebody who isn't in the register of this computer.
    QString TaxNumber(const QString &document, const QString &number) const
    {
        const INsrItem *const person = m_persons ? m_persons->FindByCertificate(document, number) : nullptr;
        return person ? person->NSRSBH() : QString();
    }

    // What the report lacks is left out.
    void Add(const char *key, const QString &text)
    {
        if (!text.isNull())
            m_row.Add(key, text);
    }
    void AddNothing(const char *key) { m_row.Add(key, QStringLiteral("0.00")); }
    template <size_t Count>
    void AddAll(const ReportRow &row, const DetailKey (&keys)[Count])
    {
        for (const DetailKey &key : keys) {
            if (key.element)
                Add(key.key, row.Text(key.element));
            else
                AddNothing(key.key);
        }
    }
    void AddPercent(const char *key, const QString &ratio, double usual)
    {
        if (!ratio.isNull())
            m_row.Add(key, Percent(ratio, usual));
    }

    void AddComprehensive(const ReportRow &row, const QString &item)
    {
        AddAll(row, ComprehensiveKeys);
        AddPercent("SL", row.Text("sl1"), 0);
        m_row.Add("JAJSBL", QStringLiteral("100%"));
        if (!m_cumulative.contains(item)) {
            Add("BQZYKCDJZE", row.Text("bqzykcdjze"));
            AddNothing("LJSRE");
            for (const DetailKey &key : CumulativeKeys)
                AddNothing(key.key);
            return;
        }
        const Money exempt = row.Amount("ljmssr");
        Add("LJMSSR", row.Text("ljmssr"));
        if (!exempt.IsZero() && item != m_wages)
            Add("LJFY", row.Text("ljfy"));
        Add("LJSRE",
            exempt.IsZero() ? row.Text("ljsre")
                            : Shortest(ShownIncomeOfYear(item, row.Amount("ljsre"), row.Amount("ljfy"), exempt)));
        AddAll(row, CumulativeKeys);
        Add("BQZYKCDJZE", row.Text("ljzykcdjze"));
    }

    void AddMonthly(const ReportRow &row, const QString &item)
    {
        const bool isClassified = m_layout.rows == ReportMember::Classified;
        AddAll(row, MonthlyKeys);
        AddPercent("SL", row.Text("sl1"), 0);
        AddPercent("JAJSBL", row.Text("jjbl"), 1);
        for (const DetailKey &key : CumulativeKeys)
            AddNothing(key.key);
        if (isClassified) {
            AddNothing("BQFY");
            AddNothing("SSKCS");
            AddNothing("LJSRE");
            const Money invested = row.Amount("tzdk");
            Add("QTJE", invested.IsZero() ? row.Text("qtje") : Shortest(row.Amount("qtje") + invested));
            Add("TZDK", row.Text("tzdk"));
            return;
        }
        Add("BQFY", row.Text("fy"));
        Add("SSKCS", row.Text("sskcs"));
        Add("QTJE", row.Text("qtje"));
        if (item == m_severalMonths)
            Add("LJSRE", Shortest(row.Amount("sre") - row.Amount("mssr")));
        else
            AddNothing("LJSRE");
    }

    const ReportLayout &m_layout;
    const QString m_item, m_name, m_document, m_number;
    const INsrItems *m_persons = nullptr;
    QString m_wages, m_severalMonths, m_shares;
    QStringList m_cumulative;
    JsonRow m_row;
};

QString FormatMessage(const ReportLayout &layout)
{
    static const QString names[] = {
        QStringLiteral("综合所得个人所得税预扣预缴报告表"), QStringLiteral("分类所得个人所得税代扣代缴申报表"),
        QStringLiteral("非居民个人所得税代扣代缴报告表"), QStringLiteral("限售股转让所得扣缴个人所得税报告表")};
    return QStringLiteral("解析%1出错，报文格式错误。").arg(names[&layout - ReportLayouts]);
}

// False when the head lacks what has to be compared.
bool CheckHead(QXmlStreamReader &xml, const ReportLayout &layout)
{
    ReportRow head;
    ReadReportRow(xml, layout.head, head);
    const IKjywrInfo &company = *GlobalKjywrInfo();
    const bool hasDepartment = layout.rows == ReportMember::Comprehensive || layout.rows == ReportMember::NonResident;
    const QString &djxh = head.Text("kjywrdjxh"), &department = head.Text("bmbh");
    if (djxh.isNull() || (hasDepartment && department.isNull()))
        return false;
    if (djxh != company.DJXH())
        throw Refusal(ecMessage, QStringLiteral("所查询的单位数据不存在。"));
    if (hasDepartment && !department.isEmpty() && department != company.BMBH()) // none: before there were any
        throw Refusal(ecMessage, QStringLiteral("所查询的部门数据不存在。"));
    return true;
}

} // namespace

QByteArray ReadDetails(QIODevice &report, const QJsonObject &condition, IProgressView *progress)
{
    const ReportKind *const kind = FindReportKind(condition["yzpzzlDm"].toString());
    const auto layout = std::ranges::find_if(ReportLayouts, [&](const ReportLayout &layout) {
        return kind && kind->kind == QLatin1StringView(layout.kind);
    });
    if (layout == std::end(ReportLayouts))
        throw Refusal(ecMessage, {});
    if (progress)
        progress->SetPrompt(QStringLiteral("正在加载数据..."));

    const QString headElement =
        layout->rows == ReportMember::Shares ? QStringLiteral("xsgzrsdkjgrsdsbgbHead") : QStringLiteral("head");
    Details details(*layout, condition);
    QXmlStreamReader xml(&report);
    std::vector<QByteArray> rows;
    ReportRow row;
    bool hasHead = false, hasList = false;
    int count = 0;
    qsizetype size = 0;
    while (!xml.atEnd()) {
        if (xml.readNext() != QXmlStreamReader::StartElement)
            continue;
        if (!hasHead && xml.name() == headElement) {
            if (!CheckHead(xml, *layout))
                break;
            hasHead = true;
        } else if (xml.name() == QLatin1StringView(layout->list)) {
            hasList = true;
        } else if (hasHead && hasList && xml.name() == QLatin1StringView(layout->row)) {
            ReadReportRow(xml, layout->rows, row);
            if (QByteArray text = details.Read(row); !text.isEmpty()) {
                size += text.size() + 1;
                rows.push_back(std::move(text));
            }
            if (progress && ++count % 1000 == 0)
                progress->SetPosition(static_cast<int>(report.pos() * 100 / std::max<qint64>(1, report.size())));
        }
    }
    if (!hasHead || !hasList || xml.hasError())
        throw Refusal(ecMessage, FormatMessage(*layout));

    QByteArray result;
    result.reserve(size + 16);
    result += "{\"data\":[";
    for (auto text = rows.rbegin(); text != rows.rend(); ++text) {
        PaintNowAndThen();
        if (text != rows.rbegin())
            result += ',';
        result += *text;
        *text = {};
    }
    return result += "]}";
}
