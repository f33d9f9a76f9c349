/*
 * Matches the column captions of a table to known fields. LoadFromFile reads the fields with their
 * base and alternative captions from XML, and LoadMatches lays the captions stored for the current
 * section over them. Match then searches for a field, SetMatch records a choice in memory, and
 * Save writes the choices to the user settings. UpdateDict is separate: it writes field names and
 * base captions back to the XML file. The section and the file may be set in either order, since
 * both steps load the stored captions.
 */
#include "TextList.h"
#include "XmlEntries.h"
#include "basefuncs/core/FileIO.h"
#include "frame/Guarded.h"
#include "frame/InterfacedObject.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/dictionaries/IInterLigentMatchDict.h"
#include "interfaces/globals/IUserConfig.h"

#include <QFile>
#include <QXmlStreamReader>

namespace {

// Save skips empty captions, so a plain blank would leave no trace in the settings. LoadMatches
// turns this marker back into a blank.
const QString RemovedMatch = QStringLiteral("Empty"); // stored for a match that the user took back
const QString FieldNameAttribute = QStringLiteral("FieldName");
const QString BaseCaptionAttribute = QStringLiteral("BaseCaption");

} // namespace

class TMatchDictItem final : public TInterfacedObject, public IMatchDictItem {
public:
    QString GetBaseCaption() const override { return m_baseCaption; }
    QString GetExCaptions() const override { return m_exCaptions.Lines(); }
    QString GetFieldName() const override { return m_fieldName; }
    QString GetMatchedCaption() const override { return m_matchedCaption; }
    void SetBaseCaption(const QString &caption) override { m_baseCaption = caption; }
    void SetFieldName(const QString &name) override { m_fieldName = name; }
    void SetMatchedCaption(const QString &caption) override { m_matchedCaption = caption; }
    int IndexOfExCaption(const QString &caption) const override { return m_exCaptions.IndexOf(caption); }
    int AddExCaption(const QString &caption) override
    {
        m_exCaptions.Add(caption);
        return m_exCaptions.Count() - 1;
    }
    int GetMatchKind() const override { return m_matchKind; }
    void SetMatchKind(int kind) override { m_matchKind = kind; }

    QStringList AllCaptions() const
    {
        const QStringList captions = QStringList{m_baseCaption} + m_exCaptions.Texts();
        // The user's own caption comes first if there is one, then the base caption, then the
        // alternatives. The base caption is included even when empty.
        return m_matchedCaption.isEmpty() ? captions : QStringList{m_matchedCaption} + captions;
    }

    bool Matches(const QString &caption, int kind) const
    {
        // 1 is the user's caption, 2 the base caption, 3 an alternative caption; any other kind
        // accepts a caption that contains one of these as a part.
        switch (kind) {
        case 1:
            return SameText(m_matchedCaption, caption);
        case 2:
            return SameText(m_baseCaption, caption);
        case 3:
            return IndexOfExCaption(caption) >= 0;
        default: {
            const QStringList captions = AllCaptions();
            return std::any_of(captions.begin(), captions.end(),
                               [&](const QString &part) { return !part.isEmpty() && caption.contains(part); });
        }
        }
    }

private:
    QString m_fieldName;
    QString m_baseCaption;
    QString m_matchedCaption;
    TTextList m_exCaptions;
    // The kind by which Match last found this item, 1 to 4; 0 until then.
    int m_matchKind = 0;
};

class TInterLigentMatchDict final : public TInterfacedObject, public IInterLigentMatchDict {
public:
    bool LoadFromFile(const QString &path) override
    {
        return Guarded("TInterLigentMatchDict.LoadFromFile", nullptr, false, [&] {
            // Returns before Clear, so a missing file leaves the items loaded earlier in place.
            if (!QFile::exists(path))
                return false;
            Clear();
            m_path = path;
            std::vector<Ref<TMatchDictItem>> items;
            // A file that cannot be read becomes empty input, which the XML reader reports as an
            // error at RaiseErrorOf.
            QXmlStreamReader xml(Base::ReadFile(path).value_or(QByteArray()));
            xml.readNextStartElement();
            while (xml.readNextStartElement())
                items.push_back(ReadItem(xml));
            RaiseErrorOf(xml);
            // Items are collected aside and taken over only after the error check, so a broken
            // file leaves the list empty and not half filled.
            m_items = std::move(items);
            LoadMatches();
            return true;
        });
    }

    ResultCode SetMatchSection(const QString &section) override
    {
        // What the user chose for one company is not to be saved as another's choice.
        if (!m_section.isEmpty() && section != m_section) {
            for (const auto &item : m_items)
                item->SetMatchedCaption({});
        }
        m_section = section;
        Guarded("TInterLigentMatchDict.SetMatchSection", nullptr, 0, [&] {
            // Choosing the same section again also rereads it, and stored captions then replace
            // choices that were not saved.
            LoadMatches();
            return 0;
        });
        return 1;
    }

    IMatchDictItem *GetItem(int index) const override
    {
        // The list keeps ownership. The pointer should not be used after Clear or another load,
        // which release the list's hold on the item.
        return index >= 0 && index < GetCount() ? m_items[static_cast<size_t>(index)].Get() : nullptr;
    }

    // From the strictest way to the loosest; a column without a caption belongs to no field.
    IMatchDictItem *Match(const QString &caption) override
    {
        // The kind is the outer loop, so a strict match in a late item beats a loose one in an
        // early item. With base captions "A" and "AB", the caption "AB" finds the second at kind
        // 2, although it also contains "A".
        for (int kind = 1; kind <= 4 && !caption.isEmpty(); ++kind) {
            for (const auto &item : m_items) {
                if (item->Matches(caption, kind)) {
                    item->SetMatchKind(kind);
                    return item.Get();
                }
            }
        }
        return nullptr;
    }

    int GetCount() const override { return static_cast<int>(m_items.size()); }
    void Clear() override { m_items.clear(); }

    void Save() override
    {
        Guarded("TInterLigentMatchDict.Save", nullptr, 0, [&] {
            IUserConfig *settings = GlobalUserConfig();
            // Erased first, so that fields without a caption do not keep an old entry in the
            // settings.
            settings->EraseSection(m_section);
            for (const auto &item : m_items) {
                if (!item->GetMatchedCaption().isEmpty())
                    settings->WriteValue(m_section, item->GetFieldName(), item->GetMatchedCaption());
            }
            return 0;
        });
    }

    void SetMatch(const QString &caption, const QString &fieldName, const QString &newCaption) override
    {
        // The old holder is marked before the new one is set. If both are the same item, the
        // second assignment replaces the marker and the new caption stands.
        if (IMatchDictItem *before = Match(caption))
            before->SetMatchedCaption(RemovedMatch);
        if (IMatchDictItem *item = FindByFieldName(fieldName))
            item->SetMatchedCaption(newCaption);
    }

    IMatchDictItem *FindByFieldName(const QString &fieldName) const override
    {
        const auto item = std::find_if(m_items.begin(), m_items.end(), [&](const Ref<TMatchDictItem> &candidate) {
            return candidate->GetFieldName() == fieldName;
        });
        return item == m_items.end() ? nullptr : item->Get();
    }

    QString GetAllCaptions() const override
    {
        QStringList captions;
        for (const auto &item : m_items)
            captions += item->AllCaptions();
        return JoinLines(captions);
    }

    void UpdateDict() override
    {
        Guarded("TInterLigentMatchDict.UpdateDict", nullptr, 0, [&] {
            const auto file = Base::ReadFile(m_path);
            // WithNames throws before anything is written if the items do not fit the file. A file
            // that cannot be read is passed over without an error.
            if (file && !Base::WriteFile(m_path, WithNames(*file)))
                throw Error(QStringLiteral("异常") + m_path);
            return 0;
        });
    }

private:
    static Ref<TMatchDictItem> ReadItem(QXmlStreamReader &xml)
    {
        const auto item = MakeRef<TMatchDictItem>();
        item->SetFieldName(xml.attributes().value(FieldNameAttribute).toString());
        item->SetBaseCaption(xml.attributes().value(BaseCaptionAttribute).toString());
        while (xml.readNextStartElement()) {
            item->AddExCaption(xml.attributes().value(QLatin1String("ExCaption")).toString());
            xml.skipCurrentElement();
        }
        return item;
    }

    void RaiseErrorOf(const QXmlStreamReader &xml) const
    {
        if (xml.hasError())
            throw Error(QStringLiteral("%1: %2").arg(m_path, xml.errorString()));
    }

    void LoadMatches()
    {
        // Without a stored section the items keep their captions. With one, a field that has no
        // entry in it gets a blank caption.
        if (m_section.isEmpty() || !GlobalUserConfig()->SectionExists(m_section))
            return;
        for (const auto &item : m_items) {
            const QString caption = GlobalUserConfig()->ReadValue(m_section, item->GetFieldName(), {});
            item->SetMatchedCaption(caption == RemovedMatch ? QString() : caption);
        }
    }

    // The field description with the items' names and base captions in place of its own.
    QByteArray WithNames(const QByteArray &file) const
    {
        int count = 0;
        const QByteArray result = ChangeXmlEntries(file, [&](int index, QXmlStreamAttributes &attributes) {
            // Items and XML entries correspond by position. An entry without an item gets empty
            // names for the moment, but it also makes the count differ, so the result is discarded
            // below.
            const IMatchDictItem *item = GetItem(index);
            SetXmlAttribute(attributes, FieldNameAttribute, item ? item->GetFieldName() : QString());
            SetXmlAttribute(attributes, BaseCaptionAttribute, item ? item->GetBaseCaption() : QString());
            ++count;
        });
        // Catches both cases, more entries than items and fewer, for instance when the file has
        // changed since it was loaded.
        if (count != GetCount())
            throw Error(QStringLiteral("异常") + m_path);
        return result;
    }

    std::vector<Ref<TMatchDictItem>> m_items;
    QString m_path;
    QString m_section;
};

Ref<IInterLigentMatchDict> NewInterLigentMatchDict()
{
    return MakeRef<TInterLigentMatchDict>();
}
