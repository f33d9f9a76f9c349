#pragma once

#include "frame/services/CodeDictService.h"
#include "frame/services/Deductions.h"
#include "interfaces/frame/IItems.h"
#include "taxpayer_manager/PersonsTest.h"

#include <QRegularExpression>

// Cases are written for 2026. In a later year their dates move with it; YYYY is the year itself.
inline QString Moved(const QString &text, const QString &year)
{
    static const QRegularExpression date(QStringLiteral("\\b20[0-9]{2}(?=-[0-9]{2})"));
    const int later = std::max(0, year.toInt() - 2026);
    QString moved;
    qsizetype end = 0;
    for (auto found = date.globalMatch(text); found.hasNext();) {
        const QRegularExpressionMatch match = found.next();
        moved += text.sliced(end, match.capturedStart() - end) + QString::number(match.captured().toInt() + later);
        end = match.capturedEnd();
    }
    moved += text.sliced(end);
    return moved.replace(QStringLiteral("YYYY"), year);
}

// Persons with deductions. A row is told by what matters in the case, "ZNJY FPBL=50 ZNCSNY=2022-05-31"; everything else
// is filled so that the row is in order.
class DeductionsTest : public PersonsTest {
protected:
    struct Group {
        IKRV_ZXFJKC_Manager *manager;
        bool isOther; // the second list
    };
    static Group GroupOf(const QString &kind)
    {
        const std::pair<const char *, Group> groups[] = {
            {"ZNJY", {GetZXFJKCZNJYManager(), false}},   {"YYZH", {GetZXFJKCYYZHManager(), false}},
            {"XLJY", {GetZXFJKCJXJYManager(), false}},   {"FXLJY", {GetZXFJKCJXJYManager(), true}},
            {"ZFDK", {GetZXFJKCZFDKZCManager(), false}}, {"ZFZJ", {GetZXFJKCZFZJZCManager(), false}},
            {"SYLR", {GetZXFJKCSYLRManager(), false}},   {"GTSYR", {GetZXFJKCSYLRManager(), true}},
            {"DBYL", {GetZXFJKCDBYLManager(), false}},
        };
        for (const auto &[name, group] : groups) {
            if (kind == QLatin1String(name))
                return group;
        }
        throw std::runtime_error("no such kind");
    }

    // Somebody new in the register.
    INsrItem *Employee(const QString &hired = {}, const QString &left = {})
    {
        const Ref<INsrItem> person = Person(QStringLiteral("林") + QChar(0x4e00 + m_persons),
                                            QStringLiteral("11010519900307%1X").arg(100 + m_persons));
        ++m_persons;
        if (!hired.isEmpty())
            person->SetRZSGRQ(QDate::fromString(hired, Qt::ISODate));
        if (!left.isEmpty()) {
            person->SetLZRQ(QDate::fromString(left, Qt::ISODate));
            person->SetNSRZT(1);
        }
        EXPECT_EQ(Save({person}), 0) << Message().toStdString();
        return Manager()->FindNsrByCertificate(person->ZZLX(), person->ZZHM());
    }

    Ref<IKRV_ZXFJKC_SBMXB> Row(const QString &text, const QString &year = {})
    {
        static const QHash<QString, QString> defaults = {
            {"ZNJY",
             "GX=2 ZNXM=小林 ZNZZLX=291 ZNGJDQ=156 ZNCSNY=2014-03-01 SJYJD=20 SJYRQQ=2020-09-01 SJYRQZ=2029-06-30 "
             "JDGJDQ=156 JDXX=川沙小学 FPBL=100"},
            {"YYZH", "GX=3 ZNXM=小林 ZNZZLX=291 ZNGJDQ=156 ZNCSNY=2024-01-01 FPBL=100"},
            {"XLJY", "JYJD=20 RXSJ=2024-09-01 BYSJ=2028-06-30"},
            {"FXLJY", "JXJYLX=22 ZSQDSJ=2025-06-18 FZJG=市人事局"},
            {"ZFDK", "FWZSLX=01 FWZSBH=H1 FWZLDZ_XXDZ=川沙路1号 GJJ_SCHKRQ=2020-01-01 GJJ_DKQX=360"},
            {"ZFZJ", "GZCS=110000 CZFLX=0 ZLRQQ=2025-01-01 ZLRQZ=2025-12-31"},
            {"SYLR", "XM=老林 ZZLX=299 GJDQ=156 YNSRGX=5 CSRQ=1950-01-01 BZ=军官证"},
            {"GTSYR", "XM=林兄 ZZLX=299 GJDQ=156 GX=7 BZ=军官证"},
            {"DBYL", "GX=0 HZXM=林 HZZZLX=299 HZGJDQ=156 GRFDJE=20000 YLZJE=50000 BZ=军官证"},
        };
        const QString kind = text.section(u' ', 0, 0), number = QStringLiteral("N%1").arg(++m_numbers);
        const Group group = GroupOf(kind);
        Ref<IKRV_ZXFJKC_SBMXB> row = group.manager->NewDetail();
        if (kind == QLatin1String("FXLJY"))
            row = GetZXFJKCJXJYManager()->NewJXJYDetail(1);
        if (kind == QLatin1String("GTSYR"))
            row = GetZXFJKCSYLRManager()->NewCoSupporter();
        for (const char *column : {"ZNZZHM", "ZZHM", "HZZZHM", "ZSBH"})
            row->SetPropValueByName(column, number);
        row->SetZSMC(GetZYJSRYZYZGCodeDict()->GetCodeList().section(QStringLiteral("\r\n"), 0, 0));
        for (const QString &value :
             Moved(defaults[kind] + u' ' + text.section(u' ', 1), year).split(u' ', Qt::SkipEmptyParts))
            row->SetPropValueByName(value.section(u'=', 0, 0), value.section(u'=', 1));
        return row;
    }

    // Adds the rows to what the person has; gives the message of the first group that is refused.
    QString Collect(INsrItem *person, const QString &year, const QStringList &rows)
    {
        QMap<IKRV_ZXFJKC_Manager *, Ref<IKRV_ZXFJKC_SBZB>> headers;
        for (const QString &text : rows) {
            const Group group = GroupOf(text.section(u' ', 0, 0));
            Ref<IKRV_ZXFJKC_SBZB> &header = headers[group.manager];
            if (!header)
                header = Header(group.manager, person, year);
            (group.isOther ? header->GetOtherDetails() : header->GetDetails())->Add(Row(text, year).Get());
        }
        for (const Ref<IKRV_ZXFJKC_SBZB> &header : headers) {
            if (m_share.isEmpty()) {
                header->SetNSRSF(QStringLiteral("10"));
                header->SetYKCJE(GetZXFJKCSYLRManager()->GetMonthlyLimit(year));
            } else {
                header->SetNSRSF(QStringLiteral("20"));
                header->SetFTFS(QStringLiteral("1"));
                header->SetYKCJE(Money::FromDouble(m_share.toDouble()));
            }
            if (!header->SaveHeader())
                return header->ErrorInfo()->GetMessage();
        }
        return {};
    }
    static Ref<IKRV_ZXFJKC_SBZB> Header(IKRV_ZXFJKC_Manager *manager, INsrItem *person, const QString &year)
    {
        Ref<IKRV_ZXFJKC_SBZB> header;
        EXPECT_EQ(manager->LoadHeader(year, person, header), 0);
        if (!header)
            header = manager->NewHeader();
        header->SetNsr(person);
        header->SetBSND(year);
        return header;
    }

    // "ZNJY 24000.00 SYLR 9000.00": what isn't nothing; "-" for who has no records.
    static QString Sums(const INsrItem *person, const QString &month)
    {
        QHash<QString, ZXFJKCAmounts> amounts;
        EXPECT_EQ(GetZXFJKCCategoryManager()->GetAccumulated(month, nullptr, amounts), 0);
        const auto found = amounts.constFind(person->NSRID());
        if (found == amounts.constEnd())
            return QStringLiteral("-");
        QStringList texts;
        const std::pair<const char *, Money> sums[] = {{"ZNJY", found->ZNJY}, {"YYZH", found->YYZH},
                                                       {"ZFDK", found->ZFDK}, {"ZFZJ", found->ZFZJ},
                                                       {"JXJY", found->JXJY}, {"SYLR", found->SYLR}};
        for (const auto &[name, sum] : sums) {
            if (!sum.IsZero())
                texts.append(QLatin1String(name) + u' ' + sum.ToText());
        }
        return texts.join(u' ');
    }

    QString m_share; // amount of who isn't an only child

private:
    int m_persons = 0;
    int m_numbers = 0;
};
