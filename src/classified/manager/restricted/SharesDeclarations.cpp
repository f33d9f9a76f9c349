/*
 * Declares the month's transfers of restricted shares: it writes the report and adapts the general
 * declare manager to this income. SharesReport reads the rows page by page, checks each person,
 * and hands the values by name to ReportWriter, whose layout decides which of them go where. The
 * sums gathered on the way close the file and fill the returned DeclareReport. The manager adds
 * its own conditions for declaring and amending, and is registered under its interface at the end.
 */
#include "SharesRow.h"
#include "frame/Module.h"
#include "frame/RowReader.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/RestrictedShares.h"
#include "income/Dictionaries.h"
#include "income/declare/DeclareManager.h"
#include "income/declare/ReportParts.h"
#include "income/declare/ReportWriter.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/classified/IKRV_XSGZR_DeclareInfo.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/income/IMonthRows.h"
#include "interfaces/taxpayer/INsrItem.h"

namespace {

class TKRV_XSGZR_DeclareInfo final : public TKRV_DeclareInfo, public IKRV_XSGZR_DeclareInfo {
public:
    using TKRV_DeclareInfo::TKRV_DeclareInfo;

    QString GetTypeCaption() const override
    {
        // Any type other than an amendment is shown as a normal declaration.
        return SBLX() == dtAmendment ? QStringLiteral("更正申报") : QStringLiteral("正常申报");
    }
};

// The month's transfers in the tax authority's form.
class SharesReport {
    using Values = QHash<QString, QString>; // by the names that answers have for them

    // The constructor dereferences the result without comparing it with the end, so ReportLayouts
    // must have an entry for Shares.
    static const ReportLayout *Layout()
    {
        return std::ranges::find(ReportLayouts, ReportMember::Shares, &ReportLayout::rows);
    }
    static auto Source(Values values)
    {
        // The map is moved into the lambda, which may therefore outlive the function that filled
        // it. A name that isn't in the map gives an empty text, so a misspelt key shows up as an
        // empty member and not as an error.
        return [values = std::move(values)](const ReportMember &member) {
            return values.value(QLatin1String(member.source));
        };
    }

    auto HeadValues()
    {
        const IKjywrInfo *const company = GlobalKjywrInfo();
        // Read once, so that the three dates of the head agree even around midnight.
        const QString today = QDate::currentDate().toString(Qt::ISODate);
        return Source({{"tbrq", today},
                       {"sbrq", today},
                       {"slrq", today},
                       {"skssqq", GetBaseFuncs()->PeriodFirstDay(m_record.SDYF()).toString(Qt::ISODate)},
                       {"skssqz", GetBaseFuncs()->PeriodLastDay(m_record.SDYF()).toString(Qt::ISODate)},
                       {"jbrmc", ReportHandler()},
                       {"slrDm", QStringLiteral("99999999999")},
                       {"slswjgDm", company->ZGSWSKFJ_DM()},
                       {"jdxzDm", company->JDXZDM()}});
    }

public:
    SharesReport(const IKRV_DeclareInfo &record, const QString &folder)
        : m_record(record), m_xml(folder, *Layout()), m_documents(GetZZLXCodeDict()), m_countries(GetGJDQCodeDict())
    { }

    DeclareReport Write()
    {
        // The number of people comes from the record, not from the rows read below, and is set
        // before the head is written.
        m_xml.SetPersonCount(m_record.SBRS());
        m_xml.WriteHead(m_record.SBLX(), HeadValues());
        // One row object serves for the whole month: the reader fills it anew for each record, so
        // nothing may keep a reference to it.
        const auto row = MakeRef<TKRV_FLSD_XSGItem>();
        MonthRows rows(QStringLiteral("KRV_FLSD_XSGZR_MXB"), QStringLiteral("r.*"),
                       {m_record.KJYWRID(), m_record.SDYF()});
        QStringList faults;
        while (const Ref<IDBQuery> page = rows.NextPage()) {
            // The row number is the first column here as well, ahead of those of the table.
            IDBValue *const number = page->Record()->Value(0);
            // The reader is bound to the query of one page and is made again for the next.
            for (const RowReader reader(page.Get(), row->Properties()); !page->Eof(); page->Next()) {
                rows.Passed(number->AsInteger());
                reader.Read(*row);
                const INsrItem *const person = FindItemPerson(row->NSRID());
                // The else branch dereferences the person, so a missing one must be reported as a
                // fault. Reading goes on after a fault in order to gather them all.
                if (const QString fault = PersonFault(person, row->NSRID()); !fault.isEmpty())
                    faults.append(fault);
                else
                    Add(*row, *person);
            }
        }
        if (!faults.isEmpty())
            throw Refusal(ecMessage, faults.join(QStringLiteral("\r\n")));
        // The sums are complete only after the last page, which is why they are passed when the
        // file is closed.
        const QString file = m_xml.Finish(m_deducted, m_taxable, m_report.YNSE);
        m_report.files = {file};
        // The report has no separate amounts for these two, so both take the tax: with YNSE 2000
        // in total, each is 2000.
        m_report.YINGKJSE = m_report.YBTSE = m_report.YNSE;
        return m_report;
    }

private:
    void Add(const TKRV_FLSD_XSGItem &row, const INsrItem &person)
    {
        // Fetches a value as text by its property name, in the form that the row itself gives it.
        const auto text = [&](const char *name) { return row.GetPropValueByName(QString::fromLatin1(name)); };
        // The sum needs the amount as Money and not as text, so it is taken from the property
        // table. The property must exist and hold Money: the pointer isn't tested, and std::get
        // throws on another type.
        const auto deducted = std::get<Money>(row.Properties().Find(QStringLiteral("XSGYZHHLSFXJ"))->value(row));
        // The names on the left are those the layout asks for, those on the right the row's
        // properties. The rate goes through ReportedRate with the person, so it can differ from
        // the one stored in the row.
        m_xml.WriteRow(Source({{"nsrxm", person.XM()},
                               {"sfzjlxDm", m_documents->GetNewCodeByCode(person.ZZLX())},
                               {"sfzjlxmc", m_documents->GetNameByCode(person.ZZLX())},
                               {"sfzjhm", person.ZZHM()},
                               {"zrrdah", person.ZRRDZDAH()},
                               {"gjhdqDm", person.GJ()},
                               {"gjhdqmc", Known(m_countries->GetNameByCode(person.GJ()), *m_countries)},
                               {"zqzh", text("ZQZH")},
                               {"gpDm", text("GPDM")},
                               {"gpmc", text("GPMC")},
                               {"mgjsjg", text("MGJSJG")},
                               {"zrgfs", text("ZRGFS")},
                               {"zrsre", text("SRE")},
                               {"xsgyzhhlsfxj", text("XSGYZHHLSFXJ")},
                               {"xsgyz", text("XSGYZ")},
                               {"hlsf", text("HLSF")},
                               {"ynssde", text("YNSSDE")},
                               {"sl1", QString::number(ReportedRate(row.SL(), person).ToDouble())},
                               {"ynse", text("YNSE")}}));
        // Added after the row has been written; faulty rows never get here, so they don't count in
        // any sum.
        m_deducted += deducted;
        m_taxable += row.YNSSDE();
        m_report.SRE += row.SRE();
        m_report.YNSE += row.YNSE();
    }

    const IKRV_DeclareInfo &m_record;
    ReportWriter m_xml;
    const Ref<IZZLXCodeDict> m_documents;
    const Ref<IGJDQCodeDict> m_countries;
    DeclareReport m_report;
    Money m_deducted;
    Money m_taxable;
};

class TKRV_XSGZR_DeclareManager final : public TDeclareManager, public IKRV_XSGZR_DeclareManager {
public:
    TKRV_XSGZR_DeclareManager()
        : TDeclareManager({
            .manager = "TKRV_XSGZR_DeclareManager",
            .name = QStringLiteral("限售股转让所得扣缴"),
            .reportKind = QStringLiteral("SB0636"),
            .businessKind = QStringLiteral("A061005002"),
            .stateFileKind = QStringLiteral("4"),
            .table = QStringLiteral("KRV_FLSD_XSGZR_SBZB"),
            .rowTables = {QStringLiteral("KRV_FLSD_XSGZR_MXB")},
            .amendedTables = {QStringLiteral("KRV_FLSD_XSGZR_MXB")},
        })
    { }

    // A month without rows has nothing to declare, and one that was voided can be declared again.
    bool IsWaitDeclare() override
    {
        const Ref<const IKRV_DeclareInfo> record = GetDeclareInfo();
        // Both conditions are needed: the record must allow declaring, and it must count at least
        // one person.
        return record->GetDeclareActions().testFlag(daDeclare) && record->SBRS() > 0;
    }

    ResultCode StartAmend(IKRV_DeclareInfo *record, IProgressView *progress) override
    {
        // Who has asked already says so.
        const ISharedValues *const values = GetServiceFactory()->SharedValues();
        // A shared value of "1" suppresses the question below.
        const bool isAsked = values->Value(QStringLiteral("XSG_AMEND_SKIPTIP")) == QLatin1String("1");
        // The record may be null. Then, or when amending isn't allowed, no question is asked and
        // the base class decides what to answer.
        const bool canAmend = record && record->GetDeclareActions().testFlag(daStartAmend);
        if (canAmend && !isAsked
            && !GlobalUIService()->Confirm(
                QStringLiteral("是否确认要进行更正（更正后，后续所得月份无需逐月更正）？"))) {
            // Declining is reported as an error with its own message, and the base class isn't
            // called, so the amendment isn't started.
            GetErrorInfo()->SetError(ecMessage, QStringLiteral("已取消更正。"));
            return -1;
        }
        return TDeclareManager::StartAmend(record, progress);
    }

protected:
    // Makes this file's record type, so that the captions of GetTypeCaption apply.
    Ref<TKRV_DeclareInfo> EmptyRecord() const override { return MakeRef<TKRV_XSGZR_DeclareInfo>(Kind().reportKind); }
    DeclareReport WriteReport(const IKRV_DeclareInfo &record, const QString &folder) override
    {
        // A full report without people is refused before a file is begun. WriteMainReport has no
        // such check.
        if (record.SBRS() == 0)
            throw Refusal(ecMessage, QStringLiteral("当前月份申报数据未填写！"));
        return SharesReport(record, folder).Write();
    }
    DeclareReport WriteMainReport(const IKRV_DeclareInfo &record, const QString &folder) override
    {
        return SharesReport(record, folder).Write();
    }
    // This income belongs to no category manager, so callers in the base class get null.
    IKRV_CategoryManager *Categories() const override { return nullptr; }
    void RowsRestored() override
    {
        // The cast gives null when the manager is missing or doesn't keep month rows, and then
        // nothing is reset. The result of ReSet is dropped on purpose.
        if (auto *const rows = dynamic_cast<IMonthRows *>(GetFLSDXSGMgr()))
            (void)rows->ReSet();
    }
};

// Makes the manager available under its interface when static objects are initialised.
const ServiceRegistration<IKRV_XSGZR_DeclareManager, TKRV_XSGZR_DeclareManager> registration;

} // namespace
