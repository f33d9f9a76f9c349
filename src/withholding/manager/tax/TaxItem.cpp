#include "TaxItem.h"

#include "frame/Guarded.h"
#include "frame/services/CodeDictService.h"
#include "income/rows/ForeignPay.h"
#include "interfaces/taxpayer/INsrItem.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

namespace {

const QString OtherDeductions = QStringLiteral("根据政策要求，填写【其他】项，需在备注中写明具体扣除项目名称。");

QString Leaf(const QString &path)
{
    return path.mid(path.lastIndexOf(u'.') + 1);
}

} // namespace

const PropertyTable &TKRV_YKYJ_TaxItem::Properties() const
{
    using T = TKRV_YKYJ_TaxItem;
    using Row = TIncomeRow;
#define AMOUNT(Name) .Field<&T::m_##Name>(#Name)
#define COUNT AMOUNT
#define TEXT AMOUNT
    static const auto table = PropertyTable(RowProperties())
                                  .Field<&T::m_SRE>("SRE")
                                  .Property<&Row::MSSD, &Row::SetMSSD>("MSSD")
                                  .Field<&T::m_QT>("QT")
#include "interfaces/withholding/TaxItemColumns.def"
                                  // As the column configuration and the forms name them.
                                  .Field<&T::m_JBYLAOBXF>("BQZXKC.JBYLAOBXF")
                                  .Field<&T::m_JBYLBXF>("BQZXKC.JBYLBXF")
                                  .Field<&T::m_SYBXF>("BQZXKC.SYBXF")
                                  .Field<&T::m_ZFGJJ>("BQZXKC.ZFGJJ")
                                  .Field<&T::m_BQZXKCHJ>("BQZXKC.BQZXKCHJ")
                                  .Field<&T::m_NJ>("BQQTKC.NJ")
                                  .Field<&T::m_SYJKBX>("BQQTKC.SYJKBX")
                                  .Field<&T::m_SYYLBX>("BQQTKC.SYYLBX")
                                  .Field<&T::m_YXKCDSF>("BQQTKC.YXKCDSF")
                                  .Field<&T::m_ZYCB>("BQQTKC.ZYCB")
                                  .Field<&T::m_QT>("BQQTKC.QT")
                                  .Field<&T::m_BQQTKCHJ>("BQQTKC.BQQTKCHJ")
                                  .Field<&T::m_ZNJYZC>("LJZXFJKC.ZNJYZC")
                                  .Field<&T::m_ZFDKLXZC>("LJZXFJKC.ZFDKLXZC")
                                  .Field<&T::m_ZFZJZC>("LJZXFJKC.ZFZJZC")
                                  .Field<&T::m_JXJYZC>("LJZXFJKC.JXJYZC")
                                  .Field<&T::m_SYLRZC>("LJZXFJKC.SYLRZC")
                                  .Field<&T::m_YYZHZC>("LJZXFJKC.YYZHZC")
                                  .ReadOnly<&T::LJZXFJKCHJ>("LJZXFJKCHJ")
                                  .Field<&T::m_YNSSDE>("YNSSDE")
                                  .Field<&T::m_SL>("SL")
                                  .Field<&T::m_SSKCS>("SSKCS")
                                  .Field<&T::m_YNSE>("YNSE")
                                  .Field<&T::m_JMSE>("JMSE")
                                  .Field<&T::m_YINGKJSE>("YINGKJSE")
                                  .Field<&T::m_YKJSE>("YKJSE")
                                  .Field<&T::m_YBTSE>("YBTSE")
                                  .Field<&T::m_BZ>("BZ")
                                  .Field<&T::m_exemptOf>("MSSDSRE")
                                  .Field<&T::m_Tag>("Tag")
                                  .ReadOnly<&Row::GetUniqueID>("UniqueID")
                                  .Field<&T::m_ErrorMsg>("ErrorMsg")
                                  .Field<&T::m_ExcelContent>("ExcelContent");
#undef AMOUNT
#undef COUNT
#undef TEXT
    return table;
}

const TaxItemGroup &TKRV_YKYJ_TaxItem::Group() const
{
    if (!m_group)
        m_group = TaxItemGroups::Find(m_SDXM);
    return m_group ? *m_group : TaxItemGroups::Wages;
}

void TKRV_YKYJ_TaxItem::SetSDXM(const QString &value)
{
    m_SDXM = StoredItemCode(value);
    m_group = nullptr;
}

// An exempt amount that comes back unchanged from a form doesn't count as entered for another income.
void TKRV_YKYJ_TaxItem::SetMSSD(Money value)
{
    if (value != m_MSSD)
        m_exemptOf = m_SRE;
    m_MSSD = value;
}

bool TKRV_YKYJ_TaxItem::HasProperty(const QString &name) const
{
    thread_local QHash<std::pair<const TaxItemGroup *, QString>, bool> known; // grids ask for every cell
    const std::pair<const TaxItemGroup *, QString> key(&Group(), name);
    const auto answer = known.constFind(key);
    if (answer != known.constEnd())
        return *answer;
    const QString column = Leaf(name);
    return *known.insert(key, TIncomeRow::HasProperty(column) && Group().Has(column));
}

QString TKRV_YKYJ_TaxItem::GetPropValueByName(const QString &name) const
{
    return TIncomeRow::GetPropValueByName(Leaf(name));
}

void TKRV_YKYJ_TaxItem::SetPropValueByName(const QString &name, const QString &text)
{
    TIncomeRow::SetPropValueByName(Leaf(name), text);
}

QByteArrayList TKRV_YKYJ_TaxItem::ResultColumns()
{
    return {"MSSD",  "FY",    "FTYSRE", "NJJCFY",   "BQZXKCHJ", "ZYCB",   "BQQTKCHJ",   "JCFY",   "KCJJCHJ",
            "LJSRE", "LJFY",  "LJMSSR", "LJJCFY",   "LJZXKC",   "LJQTKC", "LJZYKCDJZE", "LJJMSE", "YNSSDE",
            "SL",    "SSKCS", "YNSE",   "YINGKJSE", "YKJSE",    "YBTSE",  "BLJCFY"};
}

int TKRV_YKYJ_TaxItem::Fingerprint() const
{
    quint32 hash = 2166136261u;
    const auto add = [&](qint64 value) {
        for (int half = 0; half < 2; ++half, value >>= 32)
            hash = (hash ^ static_cast<quint32>(value)) * 16777619u;
    };
    for (const Money amount :
         {m_SRE,     m_MSSD, m_JBYLAOBXF, m_JBYLBXF,  m_SYBXF,  m_ZFGJJ,  m_NJ,     m_SYJKBX,  m_SYYLBX,
          m_YXKCDSF, m_QT,   m_ZNJYZC,    m_ZFDKLXZC, m_ZFZJZC, m_JXJYZC, m_SYLRZC, m_YYZHZC,  m_GRYLJ,
          m_JNTS,    m_JWTS, m_JNZF,      m_JWZF,     m_YWSJFE, m_QBJFE,  m_JMSE,   m_ZYKCDJZE})
        add(amount.Count());
    if (Code() == ShareIncentives) {
        add(m_LJSRE.Count());
        add(m_YKJSE.Count());
    }
    add(m_FTYFS);
    add(m_YEARNUM);
    for (const QString *text : {&m_SYGS, &m_LQFS, &m_LQYY, &m_SDXM}) {
        for (const QChar letter : *text)
            add(letter.unicode());
    }
    return hash == 0 ? 1 : static_cast<int>(hash);
}

bool TKRV_YKYJ_TaxItem::MayBeZero() const
{
    return Group().cumulative || Code() == ShareIncentives;
}

ResultCode TKRV_YKYJ_TaxItem::Verify(QString &propName, const QString &params)
{
    return Guarded("TKRV_YKYJ_TaxItem.Verify", GetErrorInfo(), -1, [&] {
        Findings found(*this, propName, params);
        const bool ofYear = Code() == ShareIncentives;
        found.Error(!GetNsr(), "XM", QStringLiteral("纳税人信息不全，系统不能保存，请检查。"));
        found.Error(m_ZZRQ < m_QSRQ, "QSRQ", QStringLiteral("所得起始日期不能大于所得终止日期。"));
        found.TooLarge(m_SRE, "SRE", "收入");
        if (MayBeZero())
            found.Error(m_SRE < 0, "SRE", QStringLiteral("收入不能小于零，请检查。"));
        else
            found.Error(m_SRE <= 0, "SRE", QStringLiteral("收入不能小于等于零，请检查。"));

        const char *const exempt = ofYear ? "本年累计免税收入" : "免税收入";
        found.Error(m_MSSD > m_SRE && !ofYear, "MSSD", QStringLiteral("免税收入不能大于收入，请检查。"))
            || found.TooLarge(m_MSSD, "MSSD", exempt);
        found.Error(m_MSSD > m_SRE - m_FY && !m_FY.IsZero(), "MSSD",
                    QStringLiteral("免税收入不能大于（收入-费用），请检查。"));
        found.NotNegative(m_MSSD, "MSSD", exempt);

        const char *const other = ofYear ? "本年累计其他" : "其他";
        const Money income = ofYear ? m_LJSRE + m_SRE : m_SRE;
        if (!found.TooLarge(m_QT, "QT", other)
            && !found.Error(m_QT > income, "QT", QStringLiteral("%1不能大于收入").arg(QString::fromUtf8(other))))
            found.Error(m_QT > 0 && m_BZ.trimmed().isEmpty(), "BZ", OtherDeductions);
        found.NotNegative(m_QT, "QT", other);

        struct Amount {
            Money value;
            const char *property;
            const char *caption;
        };
        for (const Amount &amount : {
                 Amount{m_JBYLAOBXF, "BQZXKC.JBYLAOBXF", "基本养老保险费"},
                 Amount{m_JBYLBXF, "BQZXKC.JBYLBXF", "基本医疗保险费"},
                 Amount{m_SYBXF, "BQZXKC.SYBXF", "失业保险费"},
                 Amount{m_ZFGJJ, "BQZXKC.ZFGJJ", "住房公积金"},
                 Amount{m_NJ, "BQQTKC.NJ", "企业(职业)年金"},
                 Amount{m_SYJKBX, "BQQTKC.SYJKBX", "商业健康保险"},
                 Amount{m_SYYLBX, "BQQTKC.SYYLBX", "税延养老保险"},
                 Amount{m_YXKCDSF, "BQQTKC.YXKCDSF", "允许扣除的税费"},
                 Amount{m_ZNJYZC, "LJZXFJKC.ZNJYZC", "累计子女教育"},
                 Amount{m_ZFDKLXZC, "LJZXFJKC.ZFDKLXZC", "累计住房贷款利息"},
                 Amount{m_ZFZJZC, "LJZXFJKC.ZFZJZC", "累计住房租金"},
                 Amount{m_JXJYZC, "LJZXFJKC.JXJYZC", "累计继续教育"},
                 Amount{m_SYLRZC, "LJZXFJKC.SYLRZC", "累计赡养老人"},
                 Amount{m_YYZHZC, "LJZXFJKC.YYZHZC", "累计3岁以下婴幼儿照护"},
                 Amount{m_GRYLJ, "GRYLJ", "累计个人养老金"},
                 Amount{m_ZYKCDJZE, "ZYKCDJZE", "准予扣除的捐赠额"},
                 Amount{m_JMSE, "JMSE", "减免税额"},
                 Amount{m_YKJSE, "YKJSE", "已缴税额"},
                 Amount{m_LJSRE, "LJSRE", "本年累计收入"},
                 Amount{m_YWSJFE, "YWSJFE", "已完税缴费额"},
                 Amount{m_QBJFE, "QBJFE", "全部缴费额"},
             }) {
            found.NotNegative(amount.value, amount.property, amount.caption);
            found.TooLarge(amount.value, amount.property, amount.caption);
        }

        const Ref<IZHCSCodeDict> limits = GetZHCSCodeDict();
        const auto above = [&](Money value, Money limit, const char *property, const char *caption) {
            if (!limit.IsZero() && value > limit)
                found.Hint(true, property,
                           QStringLiteral("%1超过可扣除上限%2元。").arg(QString::fromUtf8(caption), limit.ToText()));
        };
        above(m_ZFGJJ, limits->GetZYKCGJJBySDYF(m_SDYF), "BQZXKC.ZFGJJ", "住房公积金");
        above(m_NJ, limits->GetZYKCNJBySDYF(m_SDYF), "BQQTKC.NJ", "企业(职业)年金");
        above(m_SYJKBX, 200, "BQQTKC.SYJKBX", "商业健康保险");

        switch (Code()) {
        case LegalAid:
            found.Error(m_SDYF < QLatin1String("202201"), "SDXM",
                        QStringLiteral("当前属期不允许填写%1。").arg(GetSDXMCodeDict()->GetNameByCode(m_SDXM)));
            found.Error(m_JMSE > 0, "JMSE", QStringLiteral("减免税额不能大于0。"));
            break;
        case OtherContinuousLabour:
            found.Error(m_SDYF < QLatin1String("202007"), "SDXM",
                        QStringLiteral("当前属期不允许填写%1。").arg(GetSDXMCodeDict()->GetNameByCode(m_SDXM)));
            break;
        case InternalRetirement:
            found.Error(m_FTYFS < 1 || m_FTYFS > 999, "FTYFS", QStringLiteral("分摊月份数不能小于等于0或大于999"));
            break;
        case EarlyRetirement:
            found.Error(m_YEARNUM < 1 || m_YEARNUM > 99, "YEARNUM", QStringLiteral("分摊年度数不能小于等于0或大于99"));
            break;
        case Severance:
            found.Hint(GetZHCSCodeDict()->GetDDZGNDPJGZ().IsZero(), "MSSD",
                       QStringLiteral("未取得本地区年平均工资，免税收入请核对。"));
            break;
        case Annuities:
            found.Error(m_LQFS.isEmpty() && m_LQYY.isEmpty(), "LQFS", QStringLiteral("请选择领取方式。"));
            break;
        default:
            break;
        }
        VerifyForeignPay(found, {m_SYGS, m_JNTS, m_JWTS, m_JNZF, m_JWZF});

        // The limit of wages follows from the whole year, which their manager knows.
        if (Group().Has(u"ZYKCDJZE") && !Group().cumulative) {
            const Money income = IncomeBeforeDonations();
            if (!found.Error(m_ZYKCDJZE > std::max(Money(), income), "ZYKCDJZE",
                             QStringLiteral("准予扣除的捐赠额不能大于应纳税所得额。")))
                found.Hint(m_ZYKCDJZE > DonationLimit(income), "ZYKCDJZE", DonationHint());
            AskToConfirm(QStringLiteral("ZYKCDJZE"));
        }
        return found.Result();
    });
}

int TKRV_YKYJ_TaxItem::GetSLList(QString &list, int &defaultIndex)
{
    return Guarded("TKRV_YKYJ_TaxItem.GetSLList", GetErrorInfo(), -1, [&] {
        list = GetJSGSCodeDict()->GetRateList(DictionaryItemCode(m_SDXM), m_SDYF);
        defaultIndex = 0;
        return 0;
    });
}

QString TKRV_YKYJ_TaxItem::DonationHint()
{
    return QStringLiteral("准予扣除的捐赠额超过应纳税所得额的30%，仅全额扣除的捐赠允许超过，是否继续？");
}
