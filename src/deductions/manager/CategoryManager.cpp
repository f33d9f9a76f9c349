#include "Accumulated.h"
#include "frame/Ask.h"
#include "frame/BusinessObject.h"
#include "frame/ErrorInfo.h"
#include "frame/Module.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "income/Refusal.h"
#include "income/ResultFile.h"
#include "interfaces/globals/IKjywrInfo.h"

class TDeductionCategoryManager final : public TBusinessObject, public IKRV_ZXFJKC_CategoryManager {
public:
    IErrorInfo *GetErrorInfo() override { return m_error.Get(); }

    int CheckBeforePrefill(int kjywrid, const QString &year, IProgressView *view, const QString &,
                           INsrItems *persons) override
    {
        const Progress progress(view, QStringLiteral("正在检查专项附加扣除信息，请稍候..."));
        return Run("CheckBeforePrefill", -1, [&] {
            m_year.Follow(kjywrid, year.toInt());
            QStringList lines;
            for (const QString &nsrid : Asked(persons)) {
                for (const QString &conflict : m_year.Conflicts(nsrid))
                    lines.append(NameOf(nsrid) + QStringLiteral("：") + conflict);
            }
            if (lines.isEmpty())
                return 0;
            GiveResultFile(lines.join(QStringLiteral("\r\n")), m_error.Get());
            return 1;
        });
    }

    int PersonsNotReported() override
    {
        return Run("PersonsNotReported", -1, [&] {
            const INsrItems *const persons = GetTaxNsrManager()->GetNormalNsrItems();
            int result = 1;
            for (int index = 0; index < persons->GetCount(); ++index) {
                const INsrItem &person = *persons->GetNsrItem(index);
                if (person.RZSGLX() != 10)
                    continue;
                if (!person.ZRRDZDAH().isEmpty())
                    return 0;
                result = 2;
            }
            return result;
        });
    }

    bool HasDeductions(const QString &year) override
    {
        return Run("HasDeductions", false, [&] {
            m_year.Follow(Company(), year.toInt());
            return !m_year.IsEmpty();
        });
    }

    int GetAccumulated(const QString &month, INsrItems *persons, QHash<QString, ZXFJKCAmounts> &amounts) override
    {
        return Run("GetAccumulated", -1, [&] {
            const QDate first = QDate::fromString(month + QStringLiteral("01"), QStringLiteral("yyyyMMdd"));
            if (!first.isValid())
                throw Error(QStringLiteral("%1 is no month").arg(month));
            m_year.Follow(Company(), first.year());
            QHash<QString, ZXFJKCAmounts> sums;
            for (const QString &nsrid : Asked(persons))
                sums.insert(nsrid, m_year.Sum(nsrid, MonthOf(first)));
            amounts = std::move(sums);
            return 0;
        });
    }

private:
    template <class Result, class Body>
    Result Run(const char *operation, Result failure, Body &&body)
    {
        m_error->Clear();
        return GuardedOrRefused(QByteArray("TDeductionCategoryManager.") + operation, m_error.Get(), failure, body);
    }

    static int Company()
    {
        const IKjywrInfo *const company = GlobalKjywrInfo();
        return company ? company->KJYWRID() : 0;
    }
    static QString NameOf(const QString &nsrid)
    {
        const INsrItem *const person = GetTaxNsrManager()->FindNsrByID(nsrid);
        return person ? person->XM() : nsrid;
    }

    // Those of the list who have records in the year.
    QStringList Asked(const INsrItems *persons) const
    {
        if (!persons)
            return m_year.Persons();
        QStringList asked;
        for (int index = 0; index < persons->GetCount(); ++index) {
            if (const QString nsrid = persons->GetNsrItem(index)->NSRID(); m_year.Knows(nsrid))
                asked.append(nsrid);
        }
        return asked;
    }

    const Ref<IErrorInfo> m_error = CreateErrorInfo();
    DeductionYear m_year;
};

static const ServiceRegistration<IKRV_ZXFJKC_CategoryManager, TDeductionCategoryManager> registration;
