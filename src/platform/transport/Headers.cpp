#include "Headers.h"

#include "frame/Error.h"
#include "frame/SaveFile.h"

static auto FindField(auto &fields, const QString &name)
{
    return std::find_if(fields.begin(), fields.end(),
                        [&](const auto &field) { return field.name.compare(name, Qt::CaseInsensitive) == 0; });
}

QString TCustomerReqHeader::Value(const QString &name) const
{
    const auto field = FindField(m_fields, name);
    return field == m_fields.end() ? QString() : field->value;
}

void TCustomerReqHeader::SetValue(const QString &name, const QString &value)
{
    const auto field = FindField(m_fields, name);
    if (field == m_fields.end())
        Append(name, value);
    else
        field->value = value;
}

void TCustomerResHeader::Clear()
{
    m_fields.clear();
    m_data.clear();
}

void TCustomerResHeader::Fill(const QHash<QString, QString> &fields, const QByteArray &data)
{
    m_fields = fields;
    m_data = data;
}

void TCustomerResHeader::SaveDataFile(const QString &path)
{
    SaveFile file(path);
    if (!file.open(QIODevice::WriteOnly) || file.write(m_data) != m_data.size() || !file.commit())
        throw Error(QStringLiteral("%1: %2").arg(path, file.errorString()));
}
