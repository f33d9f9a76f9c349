#pragma once

#include "DeclarationExport.h"
#include "interfaces/dictionaries/IGJDQCodeDict.h"
#include "interfaces/dictionaries/IJMXXYHCodeDict.h"
#include "interfaces/dictionaries/ISDXMCodeDict.h"
#include "interfaces/dictionaries/IZZLXCodeDict.h"
#include "interfaces/income/IGQZRFB_Manager.h"
#include "interfaces/income/IKRV_ScheduleManager.h"

struct INsrItem;

// How the forms write what has a code: 居民身份证|201, or 201|居民身份证 on those of non-residents.
class INCOME_API FormTexts {
public:
    enum Order { NameFirst, CodeFirst };

    explicit FormTexts(Order order = NameFirst);

    const ISDXMCodeDict &IncomeItems() const { return *m_items; }
    QString Document(const QString &code) const; // these two are empty without a code
    QString Country(const QString &code) const;
    QString IncomeItem(const QString &code) const; // with narrow parentheses
    QString Reduction(const QString &code) const; // __name__code__
    QString ReductionNature(int kind, const QString &sdxm, const QString &jmsx, const QString &jmxz) const;
    void AddPerson(ExportLine &line, const INsrItem &person) const; // name, document, its number, country
    QString Ordered(const QString &name, const QString &code, const QString &separator) const;

private:
    const bool m_codeFirst;
    const Ref<ISDXMCodeDict> m_items;
    const Ref<IZZLXCodeDict> m_documents;
    const Ref<IGJDQCodeDict> m_countries;
    const Ref<IJMXXYHCodeDict> m_reductions;
};

INCOME_API bool IsDeclaredAlone(const INsrItem &person); // not in the company's summary
INCOME_API const INsrItem &RequirePerson(QStringView nsrid); // raises for a row whose person is gone

// Company, period, day and operator, above the declaration of a hall form.
INCOME_API std::vector<ExportText> HallHead(const IKRV_DeclareInfo &record);

// The sheets of the attached schedules, which the hall forms of all declarations have.
INCOME_API ExportLines ReductionLines(const IncomeMonth &month, const QString &table, int kind, const FormTexts &texts);
INCOME_API ExportLines DonationLines(const IncomeMonth &month, TDonationKind kind, const FormTexts &texts);
INCOME_API ExportLines ShareTransferLines(const IncomeMonth &month, IGQZRFB_Manager *manager, const FormTexts &texts);
