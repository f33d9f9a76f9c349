#pragma once

#include "CodeDict.h"
#include "TextList.h"
#include "interfaces/dictionaries/IBaseCodeDict.h"

#include <span>

// A row of a list that is fixed in the program; without a short name it is the name.
struct TCodeRow {
    const char *code;
    const char *name;
    const char *shortName = nullptr;
};

// The members of a JSON row that hold an entry; without one for the short name it is the name.
struct TRowFields {
    QString code = QStringLiteral("dm");
    QString name = QStringLiteral("mc");
    QString shortName = {};
};

// A list of codes, names and short names with the look-ups between them.
//
// A dictionary with fixed rows is a class that hands them to the constructor:
//
//   class TCZFLXCodeDict final : public TBaseCodeDict, public ICZFLXCodeDict {
//   public:
//       TCZFLXCodeDict() : TBaseCodeDict("住房租赁出租方类型", "CZFLX", Rows) { }
//       QString GetPersonLessorCode() const override { return RowCode(0); }
//       ...
//   private:
//       static constexpr TCodeRow Rows[] = {{"0", "个人"}, {"1", "组织"}};
//   };
//   Ref<ICZFLXCodeDict> NewCZFLXCodeDict() { return MakeRef<TCZFLXCodeDict>(); } // what the service calls
class TBaseCodeDict : public TCodeDict, public virtual IBaseCodeDict {
public:
    void ClearDict() override;
    QString GetCodeByName(const QString &name) const override;
    QString GetNameByCode(const QString &code) const override;
    QString GetCodeByAnyName(const QString &name) const override;
    QString GetShortNameByCode(const QString &code) const override;
    QString GetCodeOrName(const QString &text) const override;
    QString GetCodeList() const override { return m_codes.Lines(); }
    QString GetNameList() const override { return m_names.Lines(); }
    QString GetShortNameList() const override { return m_shortNames.Lines(); }
    int IndexOfCode(const QString &code) const override { return m_codes.IndexOf(code); }
    int IndexOfName(const QString &name) const override { return m_names.IndexOf(name); }
    int IndexOfShortName(const QString &name) const override { return m_shortNames.IndexOf(name); }

protected:
    TBaseCodeDict(const char *title, const char *typeID, std::span<const TCodeRow> rows = {});

    // Of the fixed rows, loaded or not.
    QString RowCode(size_t row) const { return QString::fromUtf8(m_rows[row].code); }
    QString RowName(size_t row) const { return QString::fromUtf8(m_rows[row].name); }

    int DoUpdateDict(int flag) override; // the fixed rows; an error when there are none
    void Add(const QString &code, const QString &name) { Add(code, name, name); }
    void Add(const QString &code, const QString &name, const QString &shortName);
    // From the array under the key in the plain file "<type id>.dat"; the subject names it to the user.
    int ReadListFile(const QString &subject, const QString &key, const TRowFields &fields = {});

    // The value at the key's place in another list; null when the key is absent.
    static QString Find(const TTextList &keys, const QString &key, const TTextList &values);

    // Parallel: one place in the three is one entry.
    TTextList m_codes;
    TTextList m_names;
    TTextList m_shortNames;

private:
    QString FindCode(const QString &anyName) const;

    const std::span<const TCodeRow> m_rows;
};
