/*
 * Holds a code list as three parallel text lists and answers each look-up by finding a key's place
 * in one list and reading the same place in another. The entries come from rows fixed in the
 * program or, through ReadListFile, from a JSON file. Both ways append, so the lists have to be
 * cleared first, as UpdateDict does. A null text means "not found" between the look-ups, which is
 * how one search falls back on the next.
 */
#include "BaseCodeDict.h"

#include "basefuncs/core/FileIO.h"
#include "basefuncs/core/Json.h"

#include <QJsonArray>
#include <QJsonDocument>

// The span doesn't own the rows: the array must outlive the dictionary, as a static one does.
TBaseCodeDict::TBaseCodeDict(const char *title, const char *typeID, std::span<const TCodeRow> rows)
    : TCodeDict(title, typeID), m_rows(rows)
{ }

int TBaseCodeDict::DoUpdateDict(int)
{
    // A dictionary that passes no rows has to override this method, or each update fails here.
    if (m_rows.empty())
        return Fail(2000005, QStringLiteral("编码字典[%1]配置文件不存在！").arg(GetTitle()));
    for (const TCodeRow &row : m_rows)
        Add(QString::fromUtf8(row.code), QString::fromUtf8(row.name),
            QString::fromUtf8(row.shortName ? row.shortName : row.name));
    return 0;
}

void TBaseCodeDict::ClearDict()
{
    TCodeDict::ClearDict();
    for (TTextList *list : {&m_codes, &m_names, &m_shortNames})
        list->Clear();
}

void TBaseCodeDict::Add(const QString &code, const QString &name, const QString &shortName)
{
    // All three lists get an entry each time, even when texts repeat, or the places would no
    // longer match.
    m_codes.Add(code);
    m_names.Add(name);
    m_shortNames.Add(shortName);
}

QString TBaseCodeDict::Find(const TTextList &keys, const QString &key, const TTextList &values)
{
    const int index = keys.IndexOf(key);
    return index < 0 ? QString() : values.At(index);
}

QString TBaseCodeDict::GetCodeByName(const QString &name) const
{
    return Find(m_names, name, m_codes);
}

QString TBaseCodeDict::GetNameByCode(const QString &code) const
{
    return Find(m_codes, code, m_names);
}

QString TBaseCodeDict::GetShortNameByCode(const QString &code) const
{
    return Find(m_codes, code, m_shortNames);
}

QString TBaseCodeDict::FindCode(const QString &anyName) const
{
    const QString code = Find(m_names, anyName, m_codes);
    // Full names go before short names, so a text that is both gives the code of the full name.
    return code.isNull() ? Find(m_shortNames, anyName, m_codes) : code;
}

QString TBaseCodeDict::GetCodeByAnyName(const QString &name) const
{
    const QString code = FindCode(name);
    // Callers get an empty text that is not null here, unlike from GetCodeByName.
    return code.isNull() ? QStringLiteral("") : code;
}

QString TBaseCodeDict::GetCodeOrName(const QString &text) const
{
    const QString code = FindCode(text);
    // A text that is both a name and a code counts as a name. Null when it is neither.
    return code.isNull() ? Find(m_codes, text, m_names) : code;
}

int TBaseCodeDict::ReadListFile(const QString &subject, const QString &key, const TRowFields &fields)
{
    const QString operation = ClassName() + QLatin1String(".PraseGzxx");
    const QString path = ConfigFile(GetTypeID());
    const auto file = Base::ReadFile(path);
    if (!file)
        return Fail(ecMessage, QStringLiteral("%1文件丢失，请联系主管税务机关。").arg(subject),
                    QStringLiteral("%1 文件：%2不存在。").arg(operation, path));
    const QString damaged = QStringLiteral("解析%1文件异常，请联系主管税务机关。").arg(subject);
    const QJsonDocument document = QJsonDocument::fromJson(*file);
    // Text that can't be parsed gives a null document, so this catches it as well as JSON with an
    // array at the top. The checks come before the first Add, so a failure leaves the lists as
    // they were.
    if (!document.isObject())
        return Fail(ecMessage, damaged, QStringLiteral("%1 文件：%2不是有效的JSon格式。").arg(operation, path));
    const QJsonValue rows = document.object().value(key);
    if (!rows.isArray())
        return Fail(ecMessage, damaged,
                    QStringLiteral("%1 文件：%2节点【%3】缺失或不是数组类型。").arg(operation, path, key));
    for (const QJsonValue &row : rows.toArray()) {
        const QJsonObject entry = row.toObject();
        const QString name = Base::GetJsonStr(entry, fields.name);
        Add(Base::GetJsonStr(entry, fields.code), name,
            fields.shortName.isEmpty() ? name : Base::GetJsonStr(entry, fields.shortName));
    }
    return 0;
}
