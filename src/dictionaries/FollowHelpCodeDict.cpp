/*
 * Loads help texts from an XML file, answers lookups by property name, and can write changed
 * property names back. ReLoadDict remembers the path and turns each entry below the root into one
 * dictionary entry. SetCustomPropName changes codes in memory only, and Save then puts them into
 * the file by position, so the order of the entries must stay that of the file.
 */
#include "BaseCodeDict.h"
#include "XmlEntries.h"
#include "basefuncs/core/FileIO.h"
#include "frame/Error.h"
#include "frame/Guarded.h"
#include "interfaces/dictionaries/IFollowHelpCodeDict.h"

#include <QXmlStreamReader>

// The codes are names of properties or labels, the names are the help texts, the short names the captions.
class TFollowHelpCodeDict final : public TBaseCodeDict, public IFollowHelpCodeDict {
public:
    TFollowHelpCodeDict() : TBaseCodeDict("跟随式帮助", "") { }

    QString HintByPropName(const QString &propName, const QString &suffix) const override
    {
        if (!m_loaded)
            return QStringLiteral("");
        // The text for "name_suffix" is preferred. If there is none, or it is empty, the text for
        // the bare name is used.
        const QString hint = suffix.isEmpty() ? QString() : GetNameByCode(propName + QLatin1Char('_') + suffix);
        return hint.isEmpty() ? GetNameByCode(propName) : hint;
    }

    ResultCode ReLoadDict(const QString &path) override
    {
        return Guarded("TFollowHelpCodeDict.ReLoadDict", GetErrorInfo(), -1, [&] {
            ClearDict();
            // Must be set before ReadHelpFile, which takes the path from here.
            m_path = path;
            QXmlStreamReader xml(ReadHelpFile());
            xml.readNextStartElement();
            while (xml.readNextStartElement())
                ReadEntry(xml);
            if (xml.hasError()) {
                // Drops the entries read before the error, so that no half of a file stays in use.
                ClearDict();
                throw Error(QStringLiteral("%1: %2").arg(path, xml.errorString()));
            }
            m_loaded = true;
            return 0;
        });
    }

    ResultCode SetCustomPropName(const QString &caption, const QString &propName) override
    {
        const int entry = IndexOfShortName(caption);
        if (entry < 0)
            return -1;
        // Other entries keep their code, and the call still returns 0; only an unknown caption
        // gives -1. Once the new name lacks the marker, a second call no longer changes the entry.
        if (m_codes.At(entry).contains(QLatin1String("ZDYL"))) // a column that the user defines
            m_codes.Replace(entry, propName);
        return 0;
    }

    ResultCode Save() override
    {
        return Guarded("TFollowHelpCodeDict.Save", GetErrorInfo(), -1, [&] {
            if (m_path.isEmpty())
                return -1;
            // The file is read afresh and only PropName is replaced, so its other content is kept.
            // The result is complete before writing starts: an exception on the way leaves the
            // file as it was.
            const QByteArray file =
                ChangeXmlEntries(ReadHelpFile(), [this](int entry, QXmlStreamAttributes &attributes) {
                    if (entry >= m_codes.Count())
                        throw Error(QStringLiteral("%1: 第%2项不在字典中").arg(m_path).arg(entry + 1));
                    if (!m_codes.At(entry).isEmpty())
                        SetXmlAttribute(attributes, QStringLiteral("PropName"), m_codes.At(entry));
                });
            if (!Base::WriteFile(m_path, file))
                throw Error(QStringLiteral("文件：%1无法写入。").arg(m_path));
            return 0;
        });
    }

protected:
    int DoUpdateDict(int) override { return ReLoadDict(ConfigFile(QStringLiteral("FollowHelp"))); }

private:
    QByteArray ReadHelpFile() const
    {
        const auto file = Base::ReadFile(m_path);
        if (!file)
            throw Error(QStringLiteral("文件：%1不存在。").arg(m_path));
        return *file;
    }

    // An entry may carry its text in a child; the first child that has one wins.
    void ReadEntry(QXmlStreamReader &xml)
    {
        const QString hintName = QStringLiteral("Hint");
        // Copied before the loop, because the reader moves on to the children and their
        // attributes.
        const QXmlStreamAttributes entry = xml.attributes();
        QString childHint;
        while (xml.readNextStartElement()) {
            if (childHint.isEmpty())
                childHint = xml.attributes().value(hintName).toString();
            // Goes to the end of the child, so that the next step finds its sibling and not
            // something nested in it.
            xml.skipCurrentElement();
        }
        Add(entry.value(QLatin1String("PropName")).toString(),
            childHint.isEmpty() ? entry.value(hintName).toString() : childHint,
            entry.value(QLatin1String("Caption")).toString());
    }

    QString m_path;
    bool m_loaded = false;
};

Ref<IFollowHelpCodeDict> NewFollowHelpCodeDict()
{
    return MakeRef<TFollowHelpCodeDict>();
}
