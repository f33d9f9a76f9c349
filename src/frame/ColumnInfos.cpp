#include "ColumnInfos.h"

#include "ColumnInfo.h"
#include "Error.h"
#include "Log.h"
#include "services/BaseFuncs.h"
#include "services/GlobalVars.h"

#include <QFile>
#include <QScopeGuard>
#include <QXmlStreamReader>

namespace {

qint64 WholeNumber(const QString &text)
{
    return text.startsWith(QLatin1Char('$')) ? text.mid(1).toLongLong(nullptr, 16) : text.toLongLong();
}

// An attribute that is missing or makes no sense counts as no, 0 or nothing.
Ref<IColumnInfo> ReadColumn(const QXmlStreamAttributes &attributes)
{
    Ref<TColumnInfo> column = new TColumnInfo;
    const PropertyTable &properties = column->Properties();
    for (int index = 0; index < properties.Count(); ++index) {
        const PropertyInfo &property = properties.At(index);
        QString text = attributes.value(property.name).toString();
        if (property.type == pdtEnumeration) {
            const bool yes = text.compare(QLatin1String("true"), Qt::CaseInsensitive) == 0 || text.toDouble() != 0;
            text = QString::number(yes);
        } else if (property.type == pdtInteger) {
            text = QString::number(static_cast<int>(WholeNumber(text)));
        }
        property.parse(*column, text);
    }
    column->Assign(column.Get()); // trims the names
    return column;
}

} // namespace

size_t TColumnInfos::Checked(int index) const
{
    if (index < 0 || index >= GetCount())
        throw Error(QStringLiteral("List index out of bounds (%1)").arg(index));
    return static_cast<size_t>(index);
}

void TColumnInfos::Put(int index, IColumnInfo *column)
{
    m_columns[Checked(index)] = column;
    m_index.reset();
}

bool TColumnInfos::Init(const QString &fileName)
{
    const LogScope scope(QStringLiteral("TColumnInfos.Init"));
    Clear();
    try {
        const QString plain = GetBaseFuncs()->NewTempFileName(QStringLiteral(".~tmp"));
        const auto remove = qScopeGuard([&] { QFile::remove(plain); });
        QFile file(plain);
        if (!GetBaseFuncs()->CommonDecryptFile(fileName, plain, GetGlobalVars()->GetFileCryptKey(), false)
            || !file.open(QIODevice::ReadOnly)) {
            DebugLog(QStringLiteral("系统异常，解密失败！"));
            throw Error(QStringLiteral("系统异常，解密失败！"));
        }
        Load(file.readAll());
        return true;
    } catch (const std::exception &exception) {
        LogMessage(QStringLiteral("[%1]").arg(fileName));
        LogMessage(QStringLiteral("[TColumnInfos.Init]") + QString::fromUtf8(exception.what()));
        return false;
    }
}

void TColumnInfos::Load(const QByteArray &xml)
{
    QXmlStreamReader reader(xml);
    reader.readNextStartElement();
    while (reader.readNextStartElement()) {
        Add(ReadColumn(reader.attributes()).Get());
        reader.skipCurrentElement();
    }
    if (reader.hasError())
        throw Error(reader.errorString());
}

void TColumnInfos::Clear()
{
    m_columns.clear();
    m_index.reset();
}

void TColumnInfos::Delete(int index)
{
    m_columns.erase(m_columns.begin() + static_cast<qsizetype>(Checked(index)));
    m_index.reset();
}

void TColumnInfos::Exchange(int index1, int index2)
{
    std::swap(m_columns[Checked(index1)], m_columns[Checked(index2)]);
    m_index.reset();
}

int TColumnInfos::IndexOf(const IColumnInfo *column) const
{
    const auto found = std::find(m_columns.begin(), m_columns.end(), column);
    return found == m_columns.end() ? -1 : static_cast<int>(found - m_columns.begin());
}

const TColumnInfos::Index &TColumnInfos::Indexes()
{
    if (!m_index) {
        Index index;
        for (int position = 0; position < GetCount(); ++position) {
            const IColumnInfo *column = Items(position);
            index.byCaption.insert(column->Caption(), position);
            index.byPropName.insert(column->PropName(), position);
            index.byFieldName.insert(column->FieldName(), position);
        }
        m_index = std::move(index);
    }
    return *m_index;
}

QString TColumnInfos::Value(int index, QString (IColumnInfo::*value)() const) const
{
    return index < 0 ? QString() : (Items(index)->*value)();
}

QString TColumnInfos::CaptionOfPropName(const QString &propName)
{
    return Value(IndexOfPropName(propName), &IColumnInfo::Caption);
}

QString TColumnInfos::FieldNameOfPropName(const QString &propName)
{
    return Value(IndexOfPropName(propName), &IColumnInfo::FieldName);
}

QString TColumnInfos::PropNameOfCaption(const QString &caption)
{
    return Value(IndexOfCaption(caption), &IColumnInfo::PropName);
}

QString TColumnInfos::FieldNameOfCaption(const QString &caption)
{
    return Value(IndexOfCaption(caption), &IColumnInfo::FieldName);
}

QString TColumnInfos::PropNameOfFieldName(const QString &fieldName)
{
    return Value(IndexOfFieldName(fieldName), &IColumnInfo::PropName);
}

QString TColumnInfos::CaptionOfFieldName(const QString &fieldName)
{
    return Value(IndexOfFieldName(fieldName), &IColumnInfo::Caption);
}

int TColumnInfos::Add(IColumnInfo *column)
{
    m_columns.emplace_back(column);
    m_index.reset();
    return GetCount() - 1;
}

void TColumnInfos::Insert(int index, IColumnInfo *column)
{
    const int last = GetCount();
    m_columns.emplace(m_columns.begin() + (index == last ? last : static_cast<int>(Checked(index))), column);
    m_index.reset();
}

int TColumnInfos::Remove(const IColumnInfo *column)
{
    const int index = IndexOf(column);
    if (index >= 0)
        Delete(index);
    return index;
}

void TColumnInfos::Assign(const IColumnInfos *source)
{
    if (source == this)
        return;
    Clear();
    for (int index = 0; index < source->GetCount(); ++index) {
        Ref<IColumnInfo> column = new TColumnInfo;
        column->Assign(source->Items(index));
        Add(column.Get());
    }
}
