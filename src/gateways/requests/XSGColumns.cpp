/*
 * Gives pages the columns of the list and stores how the user arranges them. Each request reads
 * the column descriptions afresh from their file through WithColumns, while the user's settings
 * come from the shared layout manager under LayoutKey. ColumnsToJson turns both into the reply;
 * ApplyColumnSettings carries a page's wishes back into the settings, which Store then saves.
 * QueryPZB stands apart and serves a code list.
 */
#include "Replies.h"
#include "TaxXSGManager.h"
#include "frame/CommonObjects.h"
#include "frame/Error.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/ColumnSetManager.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/ISubAppInfo.h"

#include <QFileInfo>

namespace {

// Load, Apply and Save must use the same key; under another one, layouts already stored would no
// longer be found.
const QString LayoutKey = QStringLiteral("限售股转让所得");
constexpr int SummedType = 3; // of both field and column

// A type of its own, so that WithColumns answers only this failure itself and lets others pass to
// DoRoute.
class NoColumns final : public Error {
public:
    NoColumns() : Error(QStringLiteral("列配置文件读取失败。")) { }
};

Ref<IColumnInfos> LoadColumnInfos()
{
    const QString file = GlobalDKDJSubAppInfo()->ColumnInfoPath() + QStringLiteral("XSGZRSDB.dat");
    Ref<IColumnInfos> columns = CreateColumnInfos();
    if (!QFileInfo::exists(file) || !columns->Init(file))
        throw NoColumns();
    return columns;
}

IColumnSetManager &Layouts()
{
    IColumnSetManager *const manager = GetColumnSetManager();
    // Callers get a reference and needn't check for null.
    return manager ? *manager : throw Error(QStringLiteral("创建列设置管理接口失败！"));
}

// Only what a list can show: the others have no property, or no settings.
QJsonArray ColumnsToJson(const IColumnInfos &columns, const IColumnSetItems &settings)
{
    QJsonArray list;
    for (int index = 0; index < columns.GetCount(); ++index) {
        const IColumnInfo &column = *columns.Items(index);
        if (column.PropName().isEmpty() || !settings.Find(column.PropName()))
            continue;
        // IsSum needs both types to be 3: a FieldType of 3 with a ColumnType of 1 gives false.
        list.append(QJsonObject{{"column",
                                 QJsonObject{{"Caption", column.Caption()},
                                             {"Visible", column.Visible()},
                                             {"Fix", column.Fix()},
                                             {"Width", column.Width()},
                                             {"IsMust", column.IsMust()},
                                             {"IsImport", column.IsImport()},
                                             {"IsExport", column.IsExport()},
                                             {"ColumnType", column.ColumnType()},
                                             {"PropName", column.PropName()},
                                             {"FieldName", column.FieldName()},
                                             {"FieldType", column.FieldType()},
                                             {"FieldWidth", column.FieldWidth()},
                                             {"FieldKey", column.FieldKey()},
                                             {"FieldDef", column.FieldDef()},
                                             {"Tag", column.Tag()},
                                             {"Editable", column.Editable()}}},
                                {"IsSum", column.FieldType() == SummedType && column.ColumnType() == SummedType}});
    }
    return list;
}

// The order of the page becomes that of the list; columns that it doesn't name keep their settings.
void ApplyColumnSettings(const QJsonArray &wanted, IColumnInfos &columns, IColumnSetItems &settings)
{
    // The index in the page's list is also the target place in the settings. An entry that is
    // skipped still uses up its place.
    for (int place = 0; place < wanted.size(); ++place) {
        const QJsonObject column = wanted[place]["column"].toObject();
        // Columns of the person aren't stored, so they have no field.
        const QString field = column["FieldName"].toString();
        const QString name = field.isEmpty() ? column["PropName"].toString() : columns.PropNameOfFieldName(field);
        IColumnSetItem *const setting = name.isEmpty() ? nullptr : settings.Find(name);
        if (!setting)
            continue;
        // The variant accepts true, 1 and "1" alike; a missing flag hides the column.
        setting->SetShown(column["Visible"].toVariant().toBool());
        // A negative state marks a column without a total, which the page can't change.
        if (setting->TotalState() >= 0)
            setting->SetTotalState(wanted[place]["IsSum"].toVariant().toInt());
        // Places before this one are settled, so the search starts here. A column named twice
        // isn't found again and stays where it was first put.
        int current = place;
        while (current < settings.GetCount() && settings.Item(current) != setting)
            ++current;
        if (current != place && current < settings.GetCount()) {
            // The order numbers stay with the places. With A1 B2 C3 and C wanted first, C takes 1
            // and A takes 3, and the exchange gives C1 B2 A3. It has to come last, since
            // Item(place) must still be the old column until then.
            const int number = setting->OrderNumber();
            setting->SetOrderNumber(settings.Item(place)->OrderNumber());
            settings.Item(place)->SetOrderNumber(number);
            settings.Exchange(current, place);
        }
    }
}

template <class Body>
int WithColumns(QJsonObject &reply, Body &&body)
{
    try {
        // The columns live only until body returns, so it mustn't keep a reference to them. When
        // the file fails, the reply tells so and the result is still 0.
        body(*LoadColumnInfos());
    } catch (const NoColumns &reason) {
        reply = BuildErrorReply(reason.Message());
    }
    return 0;
}

void Store(IColumnSetItems &settings)
{
    // Anything but 0 is a failure. It raises, so callers build their success reply only after the
    // layout is stored.
    if (Layouts().Save(LayoutKey, &settings) != 0)
        throw Error(QStringLiteral("The columns could not be stored"));
}

} // namespace

int TTaxXSGManager::LoadColumns(const QJsonObject &, QJsonObject &reply)
{
    return WithColumns(reply, [&](IColumnInfos &columns) {
        const Ref<IColumnSetItems> settings = Layouts().Load(LayoutKey, &columns);
        if (!settings)
            throw Error(QStringLiteral("The columns of the user can't be read"));
        // ColumnsToJson takes values such as Visible and Width from the columns and uses the
        // settings only as a filter, so the user's layout has to be applied to the columns first.
        Layouts().Apply(LayoutKey, &columns);
        reply = BuildSuccessReply(ColumnsToJson(columns, *settings), "columns");
    });
}

int TTaxXSGManager::SaveColumns(const QJsonObject &data, QJsonObject &reply)
{
    return WithColumns(reply, [&](IColumnInfos &columns) {
        // Starts from the defaults, not from the stored layout: a column that the page leaves out
        // is stored with its default visibility.
        const Ref<IColumnSetItems> settings = Layouts().Defaults(&columns);
        // When params is no list, toArray gives an empty one and the plain defaults are stored.
        ApplyColumnSettings(data["params"].toArray(), columns, *settings);
        Store(*settings);
        reply = BuildSuccessReply();
    });
}

int TTaxXSGManager::ResetColumns(const QJsonObject &, QJsonObject &reply)
{
    return WithColumns(reply, [&](IColumnInfos &columns) {
        const Ref<IColumnSetItems> settings = Layouts().Defaults(&columns);
        // Overwrites the user's layout. The reply then shows the columns as the file describes
        // them, with no layout applied.
        Store(*settings);
        reply = BuildSuccessReply(ColumnsToJson(columns, *settings), "columns");
    });
}

int TTaxXSGManager::QueryPZB(const QJsonObject &data, QJsonObject &reply)
{
    const QString kind = TextOf(data, "params.LXDM");
    // The only kind served, in any letter case; another gets an error reply, though the result is
    // 0.
    if (kind.compare(QLatin1String("ZZLX"), Qt::CaseInsensitive) != 0) {
        reply = BuildErrorReply(QStringLiteral("数据字典类型代码[%1]未定义。").arg(kind));
        return 0;
    }
    const Ref<IZZLXCodeDict> documents = GetZZLXCodeDict();
    const QString end = QStringLiteral("\r\n");
    const QStringList codes = documents->GetCodeList().split(end, Qt::SkipEmptyParts);
    const QStringList names = documents->GetNameList().split(end, Qt::SkipEmptyParts);
    QJsonArray list;
    // Codes and names are paired by their place. The shorter list sets the end: three codes and
    // two names give two entries.
    for (qsizetype index = 0; index < std::min(codes.size(), names.size()); ++index)
        list.append(QJsonObject{{"CODE", codes[index]}, {"NAME", names[index]}});
    reply = BuildSuccessReply(list, "lists");
    return 0;
}
