#pragma once

#include "frame/ErrorInfo.h"
#include "frame/Items.h"
#include "interfaces/frame/IColumnInfos.h"

#include <array>

struct IProgressView;

// What was declared for one person in some months of a year: in sum, and in each kind of declaration.
class TGRSBDataProvider {
public:
    enum Kind { Summary, Comprehensive, Classified, Shares, NonResident, KindCount };

    struct Query {
        QString firstMonth, lastMonth; // yyyyMM
        QString name, documentType, documentNumber, country;
        QString taxNumber;
        QString zrrdah;
        QStringList formerArchives; // what was declared before his document changed may still stand under them
    };

    TGRSBDataProvider();

    int Init(); // reads the columns of all lists; -1 with the reason, as in all of these
    int LoadData(const Query &query, IProgressView *progress);
    int ExportObjects(const QString &fileName, IProgressView *progress);
    void Sort(Kind kind, bool ascending); // by month

    IErrorInfo *GetErrorInfo() const { return m_error.Get(); }
    IItems *Rows(Kind kind) const { return m_rows[kind].Get(); }
    IColumnInfos *Columns(Kind kind) const { return m_columns[kind].Get(); }
    const Query &Queried() const { return m_query; } // what the rows belong to
    bool IsEmpty() const;

private:
    void AddRows(IItems &rows, const QJsonObject &answer, int kind) const;

    Query m_query;
    std::array<Ref<IItems>, KindCount> m_rows;
    std::array<Ref<IColumnInfos>, KindCount> m_columns;
    const Ref<IErrorInfo> m_error = CreateErrorInfo();
};

// Whether the item, which rows have by name, is taxed on the income since January.
bool IsCumulativeItem(const QString &itemName);
QString MonthOfPeriod(const QString &period); // 2024年05月, or the text as it came

// Statements of what a person got and paid, by kind of income. Raise what the user has to know.
void WriteComprehensiveStatement(const QString &fileName, const TGRSBDataProvider &provider);
void WriteClassifiedStatement(const QString &fileName, const TGRSBDataProvider &provider);
