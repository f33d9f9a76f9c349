#pragma once

#include "Fields.h"
#include "frame/BusinessObject.h"
#include "frame/Items.h"
#include "interfaces/filings/IFiling.h"
#include "interfaces/taxpayer/INsrItem.h"

#include <span>

class TFiling;
class TFilingRow;

// One kind of rows, with its sheet in a workbook.
struct FilingRows {
    const char *code; // SJLB; empty where a table has one kind
    const char *columns; // file in data/columns: grid, headings, import
    const char *sheet; // its name in a workbook
};

// One table of a kind; most kinds have one.
struct FilingTable {
    const char *code; // BALB; empty when it isn't one of a few, such as a year
    const char *title; // above the form
    const char *columns; // of the head fields
    std::span<const FilingRows> rows;
};

// What tells one kind of filing from the others. Store, sending and sheets follow from it.
struct FilingKind {
    const char *code; // BALX
    std::span<const FilingTable> tables;
    Ref<TFiling> (*newFiling)(const QString &table);
    Ref<TFilingRow> (*newRow)(const QString &rows); // by FilingRows::code
    QString (*caption)(const TFiling &filing); // in messages
    // What has to be mended before the filing, with its rows, can be sent; empty when it's fine.
    QString (*fault)(const TFiling &filing);
    bool hasCorrections = false; // an accepted one may be changed and sent again

    const FilingTable &Table(const QString &table) const; // the only one for any code
};

// A filing of any kind: the columns that all have, the fields of its own, and its rows where somebody has loaded them.
class TFiling : public TBusinessObject, public virtual IFiling {
public:
    TFiling(const FilingKind &kind, const QString &table); // of the current income month, with a new key

    virtual const PropertyTable &Fields() const = 0; // what is stored and sent of it
    virtual QJsonObject Sent() const { return SentFields(*this, Fields()); }
    virtual void Tidy() { } // before it is saved: drops what other fields have made pointless
    const PropertyTable &Properties() const override { return Fields(); }
    IItems *List(const QString & /*rows*/ = {}) const override { return m_list.Get(); }
    std::vector<TFilingRow *> Rows() const; // all but blank ones
    // A head field as a sheet shows and takes it: codes as names.
    virtual QString CellText(const PropertyInfo &field) const { return Text(field); }
    virtual void SetCellText(const PropertyInfo &field, const QString &caption, const QString &text);
    void AssignFrom(IBusinessObject *source) override; // everything, with rows of its own
    bool IsUnchanged(const IFiling *other) const override;
    bool IsOutdated() const override { return record.isOutdated; }

    QString WYSBH() const override { return record.key; }
    QString BALB() const override { return record.table; }
    QString SDYF() const override { return record.month; }
    int ZT() const override { return record.state; }
    bool GZBZ() const override { return record.isCorrection; }
    QString SBJLH() const override { return record.receipt; }
    QString BABH() const override { return record.number; }
    QString FKXX() const override { return record.answer; }
    int BARS() const override { return record.persons; }
    QDateTime BASJ() const override { return record.saved; }
    QDateTime SBSJ() const override { return record.sent; }

    const FilingTable &Table() const { return kind.Table(record.table); }
    int Outcome() const; // of the last sending, as lists have it: 0 none, 3 success, 4 failure, 5 in process
    QString Caption() const; // with the time when it was saved first

    const FilingKind &kind;
    struct Record {
        QString key, table, month;
        qint64 id = 0; // 0 before the first save
        int state = fisNew;
        bool isCorrection = false;
        QString sending, receipt, number, answer;
        QDateTime saved = NoTime, sent = NoTime;
        int persons = 0;
        qint64 lastRow = 0;
        bool isOutdated = false; // not stored: each sending asks
    } record;
    static inline const QDateTime NoTime = QDateTime(PropertyText::ClearedDate, QTime(0, 0));

private:
    Ref<IItems> m_list = MakeRef<TItems>();
};

class TFilingRow : public TBusinessObject, public virtual IFilingRow {
public:
    explicit TFilingRow(const QString &rows) : code(rows) { }

    virtual const PropertyTable &Fields() const = 0;
    const PropertyTable &Properties() const override { return Fields(); }
    virtual QJsonObject Sent() const { return SentFields(*this, Fields()); }
    bool IsBlankRow() const override; // without a person and values
    bool Equals(const IFilingRow *other) const override;
    // Likewise. What can't be taken raises a text for the user.
    virtual QString CellText(const PropertyInfo &field) const;
    virtual void SetCellText(const PropertyInfo &field, const QString &caption, const QString &text);
    virtual void Complete(const TFiling &) { } // works out what an import has found empty
    void AssignFrom(IBusinessObject *source) override;

    INsrItem *Person() const override { return m_person.Get(); }
    void SetPerson(INsrItem *person) override { m_person = person; }
    void SetFiling(const IFiling *filing) override { key = filing->WYSBH(); }
    QString PersonID() const { return m_person ? m_person->NSRID() : QString(); }

    // For the tables of the classes below: what lists show of the person.
    QString GH() const { return Person() ? Person()->GH() : QString(); }
    QString XM() const { return Person() ? Person()->XM() : QString(); }
    QString ZZLX() const { return Person() ? Person()->ZZLX() : QString(); }
    QString ZZHM() const { return Person() ? Person()->ZZHM() : QString(); }
    static PropertyTable WithPerson(PropertyTable fields);

    const QString code; // SJLB
    QString key; // of its filing
    qint64 number = 0; // XH, 0 before the first save
    int group = 0; // ZH

private:
    Ref<INsrItem> m_person;
};
