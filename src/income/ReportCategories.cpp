#include "ReportCategories.h"

#include "frame/BusinessObject.h"
#include "frame/Error.h"
#include "frame/Guarded.h"
#include "frame/Items.h"
#include "frame/Value.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/ISubAppInfo.h"

#include <QFile>
#include <QScopeGuard>
#include <QUuid>
#include <QXmlStreamReader>

namespace {

// The schedule of donations is a window of another function, so no manager of its own stands behind it.
const QString DonationFunction = QStringLiteral("300-19-01-00-00");

IBusinessObject *Find(ReportManagers::Finder finder, const QString &guid)
{
    if (QUuid(guid).isNull())
        throw ConvertError(QStringLiteral("'%1' is not a valid GUID value").arg(guid));
    return finder(guid);
}

// Named entries in order. The codes of categories are found in any letter case, all else as it is written.
template <class IEntry, class IList, Qt::CaseSensitivity CodeCase>
class TEntries final : public TItems, public IList {
public:
    using Maker = Ref<IEntry> (*)(const ReportManagers &managers);

    TEntries(const ReportManagers &managers, Maker make) : m_managers(managers), m_make(make) { }

    IEntry *GetItem(int index) const override { return IItems::At<IEntry>(index); }
    int IndexOf(const IEntry *item) const override
    {
        return Search([item](const IEntry &entry) { return &entry == item; });
    }
    int IndexOfCode(const QString &code) const override
    {
        return Search([&code](const IEntry &entry) { return entry.GetCode().compare(code, CodeCase) == 0; });
    }
    int IndexOfName(const QString &name) const override
    {
        return Search([&name](const IEntry &entry) { return entry.GetName() == name; });
    }
    int NewItem(IEntry *&item) override
    {
        const Ref<IEntry> made = m_make(m_managers);
        item = made.Get();
        return Add(item);
    }
    int AddItem(IEntry *item) override { return Add(item); }
    void InsertItem(int index, IEntry *item) override
    {
        for (int last = Add(item); last > index; --last)
            Exchange(last - 1, last);
    }
    int RemoveItem(const IEntry *item) override
    {
        const int index = IndexOf(item);
        if (index >= 0)
            Delete(index);
        return index;
    }
    void AssignItems(const IList *source, bool clear) override
    {
        Guarded("TEntries.AssignItems", nullptr, false, [&] {
            if (clear)
                Clear();
            for (int index = 0, count = source->GetCount(); index < count; ++index) {
                IEntry *item = nullptr;
                NewItem(item);
                item->AssignFrom(source->GetItem(index));
            }
            return true;
        });
    }

private:
    template <class Match>
    int Search(Match match) const
    {
        for (int index = 0; index < GetCount(); ++index) {
            const IEntry *const entry = GetItem(index);
            if (entry && match(*entry))
                return index;
        }
        return -1;
    }

    ReportManagers m_managers;
    Maker m_make;
};

class TReportItem final : public TBusinessObject, public IKRV_ReportItem {
public:
    explicit TReportItem(const ReportManagers &managers) : m_managers(managers) { }

    const PropertyTable &Properties() const override
    {
        static const auto table = PropertyTable(BaseProperties())
                                      .Field<&TReportItem::m_name>("Name")
                                      .Field<&TReportItem::m_code>("Code")
                                      .Field<&TReportItem::m_enable>("Enable")
                                      .Field<&TReportItem::m_function>("NbFuncCode");
        return table;
    }

    QString GetName() const override { return m_name; }
    QString GetCode() const override { return m_code; }
    bool GetEnable() const override { return m_enable; }
    QString GetNbFuncCode() const override { return m_function; }
    void SetName(const QString &value) override { m_name = value; }
    void SetCode(const QString &value) override { m_code = value; }
    void SetEnable(bool value) override { m_enable = value; }
    void SetNbFuncCode(const QString &value) override { m_function = value; }
    void SetTaxItemManager(IBusinessObject *manager) override { m_manager = manager; }
    // Nothing follows the changes of an entry, so there is nothing to hold back.
    void BeginLoad() override { }
    void EndLoad() override { }

    IBusinessObject *GetTaxItemManager() override
    {
        if (!m_manager)
            m_manager = Find(m_managers.items, m_code);
        if (!m_manager)
            m_manager = m_managers.annexes(m_code);
        if (!m_manager)
            throw Error(QStringLiteral("未找到[%1]相关的税项管理对象！").arg(m_name));
        return m_manager.Get();
    }
    void AssignFrom(IBusinessObject *source) override
    {
        TBusinessObject::AssignFrom(source);
        if (auto *const report = As<IKRV_ReportItem>(source))
            m_manager = report->GetTaxItemManager();
    }

private:
    ReportManagers m_managers;
    QString m_name;
    QString m_code;
    bool m_enable = false;
    QString m_function;
    Ref<IBusinessObject> m_manager;
};

using TReportItems = TEntries<IKRV_ReportItem, IKRV_ReportItems, Qt::CaseSensitive>;

Ref<IKRV_ReportItems> MakeReports(const ReportManagers &managers)
{
    return MakeRef<TReportItems>(
        managers, [](const ReportManagers &its) -> Ref<IKRV_ReportItem> { return MakeRef<TReportItem>(its); });
}

class TCategoryItem final : public TBusinessObject, public IKRV_CategoryItem {
public:
    explicit TCategoryItem(const ReportManagers &managers) : m_managers(managers), m_reports(MakeReports(managers)) { }

    const PropertyTable &Properties() const override
    {
        static const auto table = PropertyTable(BaseProperties())
                                      .Field<&TCategoryItem::m_name>("Name")
                                      .Field<&TCategoryItem::m_code>("Code")
                                      .ReadOnly<&TCategoryItem::GetEnable>("Enable");
        return table;
    }

    QString GetName() const override { return m_name; }
    QString GetCode() const override { return m_code; }
    void SetName(const QString &value) override { m_name = value; }
    void SetCode(const QString &value) override { m_code = value; }
    IKRV_ReportItems *GetReportItems() override { return m_reports.Get(); }
    Ref<IKRV_ReportItems> NewReportItems() override { return MakeReports(m_managers); }

    bool GetEnable() const override
    {
        for (int index = 0; index < m_reports->GetCount(); ++index) {
            if (m_reports->GetItem(index)->GetEnable())
                return true;
        }
        return false;
    }
    void AssignFrom(IBusinessObject *source) override
    {
        TBusinessObject::AssignFrom(source);
        if (auto *const category = As<IKRV_CategoryItem>(source))
            m_reports->AssignItems(category->GetReportItems(), false);
    }

private:
    ReportManagers m_managers;
    QString m_name;
    QString m_code;
    Ref<IKRV_ReportItems> m_reports;
};

using TCategoryItems = TEntries<IKRV_CategoryItem, IKRV_CategoryItems, Qt::CaseInsensitive>;

Ref<IKRV_CategoryItems> MakeCategories(const ReportManagers &managers)
{
    return MakeRef<TCategoryItems>(
        managers, [](const ReportManagers &its) -> Ref<IKRV_CategoryItem> { return MakeRef<TCategoryItem>(its); });
}

QByteArray Decipher(const QString &path)
{
    const QString plain = GetBaseFuncs()->NewTempFileName(QStringLiteral(".~tmp"));
    const auto remove = qScopeGuard([&] { QFile::remove(plain); });
    QFile file(plain);
    if (!GetBaseFuncs()->CommonDecryptFile(path, plain, GetGlobalVars()->GetFileCryptKey(), false)
        || !file.open(QIODevice::ReadOnly))
        throw Error(QStringLiteral("系统异常，解密失败！"));
    return file.readAll();
}

// The next element of that name below the current one; others are passed over.
bool NextChild(QXmlStreamReader &xml, const char *name)
{
    while (xml.readNextStartElement()) {
        if (xml.name() == QLatin1String(name))
            return true;
        xml.skipCurrentElement();
    }
    if (xml.hasError())
        throw Error(xml.errorString());
    return false;
}

QString Attribute(const QXmlStreamReader &xml, const char *name)
{
    return xml.attributes().value(QLatin1String(name)).toString();
}

QString RequiredAttribute(const QXmlStreamReader &xml, const char *name)
{
    if (!xml.attributes().hasAttribute(QLatin1String(name)))
        throw ConvertError(QStringLiteral("%1 of %2 is missing").arg(QLatin1String(name), xml.name()));
    return Attribute(xml, name);
}

} // namespace

ReportCategories::ReportCategories(const ReportManagers &managers)
    : m_managers(managers), m_reports(MakeCategories(managers)), m_annexes(MakeCategories(managers))
{ }

void ReportCategories::Load(const QString &fileName, const QStringList &hidden)
{
    QXmlStreamReader xml(Decipher(GlobalDKDJSubAppInfo()->ConfigsPath() + fileName));
    if (!NextChild(xml, "Root"))
        throw Error(QStringLiteral("%1 has no Root").arg(fileName));
    while (NextChild(xml, "RepType")) {
        bool isNumber = false;
        const int type = RequiredAttribute(xml, "TYPE").toInt(&isNumber);
        if (!isNumber)
            throw ConvertError(QStringLiteral("'%1' is not a valid integer value").arg(Attribute(xml, "TYPE")));
        if (type != 1 && type != 2) {
            xml.skipCurrentElement();
            continue;
        }
        const bool isAnnex = type == 2;
        IKRV_CategoryItems *const categories = isAnnex ? Annexes() : Reports();
        while (NextChild(xml, "RepCategory")) {
            IKRV_CategoryItem *category = nullptr;
            categories->NewItem(category);
            category->SetName(Attribute(xml, "CAPTION"));
            category->SetCode(RequiredAttribute(xml, "CODE"));
            for (; NextChild(xml, "Report"); xml.skipCurrentElement()) {
                const QString guid = Attribute(xml, "CLASS");
                const QString caption = Attribute(xml, "CAPTION");
                const QString function = Attribute(xml, "NbFuncCode");
                const bool enable = Attribute(xml, "ENABLE").compare(QLatin1String("TRUE"), Qt::CaseInsensitive) == 0;
                IBusinessObject *manager = nullptr;
                if (!isAnnex || function != DonationFunction) {
                    manager = Find(isAnnex ? m_managers.annexes : m_managers.items, guid);
                    if (!manager || !enable || (!isAnnex && hidden.contains(caption)))
                        continue;
                }
                IKRV_ReportItem *report = nullptr;
                category->GetReportItems()->NewItem(report);
                report->SetName(caption);
                report->SetCode(guid);
                report->SetNbFuncCode(function);
                report->SetEnable(enable);
                report->SetTaxItemManager(manager);
            }
            if (category->GetReportItems()->GetCount() == 0)
                categories->RemoveItem(category);
        }
    }
}
