#pragma once

#include "frame/BusinessObject.h"
#include "interfaces/income/IKRV_DeclareInfo.h"

#include <optional>
#include <vector>

// A line of what is going to be declared: the report itself, an income item below it, or an attached schedule.
class TReportItem final : public TBusinessObject {
public:
    QString Name;
    QString FuncCode; // of the view that fills it in; empty for a group
    int RS = 0;
    Money SRE;
    std::optional<Money> LJSRE; // since January, where that matters
    Money YNSE;
    Money YKJSE;
    Money YBTSE;
    bool CanDeclare = true;
    bool IsSchedule = false;
    bool IsOutdated = false; // its tax has to be calculated first
    QString Problems; // each ends its line
    std::vector<Ref<TReportItem>> Children;

    void Add(const Ref<TReportItem> &item); // below this one, with its amounts

    // Of a line at the top: nothing holds the declaration back.
    bool IsReady() const { return CanDeclare && (IsSchedule || RS > 0); }
};

Ref<TReportItem> NewReportItem(const QString &name, const QString &functionCode = {});
// What is wrong with a schedule, set off from what follows.
QString ScheduleProblems(const QString &text);

// The report first, then the schedules that have persons or problems. The reasons are looked for only while the
// month can still be declared.
std::vector<Ref<TReportItem>> SummarizeDeclaration(const IKRV_DeclareInfo &record);
