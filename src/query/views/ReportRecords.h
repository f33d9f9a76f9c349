#pragma once

#include "frame/BusinessObject.h"
#include "interfaces/frame/ResultCode.h"

#include <QJsonArray>
#include <QJsonObject>

#include <vector>

// A month with its declarations, or one declaration. What a month doesn't have is "--".
class TDeclareReportInfo final : public TBusinessObject {
public:
    const PropertyTable &Properties() const override;

    bool IsMonth() const { return ReportCode.isEmpty(); }
    QString Caption() const; // the month as 2024年05月, or the report's name

    QString Month; // yyyyMM
    QString BBLB; // SB0701
    QString SBLX; // 正常申报
    QString SBSJ;
    int SBRC = 0;
    Money DQSRE;
    Money YBTSE;
    QString SBQD;
    QString SBLSH;
    QString SBXH;
    QString SFYZ; // "1" when the details can be seen
    QString ReportName;
    QString ReportCode; // ywlxDm
    QString YWWYM;
    QString BMBH;
    std::vector<Ref<TDeclareReportInfo>> Records;
};

// What the company has declared in some months.
class TReportDataProvider {
public:
    int Count() const { return static_cast<int>(m_months.size()); }
    TDeclareReportInfo *GetInfo(int index) const { return m_months[static_cast<size_t>(index)].Get(); }
    ResultCode LoadData(const QString &firstMonth, const QString &lastMonth); // when that fails, all stays as it was
    void Sort(bool ascending);

private:
    void Read(const QJsonArray &months);

    std::vector<Ref<TDeclareReportInfo>> m_months;
};

// Milliseconds of local time, as queries ask for months.
qint64 StartOfMonth(const QString &month);
qint64 EndOfMonth(const QString &month);
