#include "ScheduleStep.h"

#include "Declaration.h"
#include "controls/style/Icons.h"
#include "controls/style/Look.h"

#include <QPainter>

static std::vector<IKRV_ReportItem *> EnabledSchedules()
{
    std::vector<IKRV_ReportItem *> schedules;
    for (IKRV_CategoryItem *category : EnabledItems(Categories()->GetAnnexCategories()))
        schedules.push_back(category->GetReportItems()->GetItem(0));
    return schedules;
}

QString ScheduleAttention()
{
    const std::vector<IKRV_ReportItem *> schedules = EnabledSchedules();
    const bool complete = std::ranges::all_of(schedules, [](IKRV_ReportItem *schedule) {
        const TScheduleState state = GetScheduleState(*schedule);
        return state.IsComplete() || state.LacksTreatiesOnly;
    });
    return complete ? QString() : QStringLiteral("(有附表待完善)");
}

TScheduleStep::TScheduleStep(ViewId declaration, QWidget *parent)
    : TStepList("pnlFLSDFB", QStringLiteral("其他附表"), declaration, parent)
{
    if (ThisDeclaration().ShowsScheduleAmounts) {
        m_shown = {Name, Persons, Amount, State, Link};
        SetColumns(
            {
                NameColumn("附表名称", 329),
                PlainColumn("填写人数", 130, Qt::AlignRight),
                PlainColumn("金额合计", 130, Qt::AlignRight),
                PlainColumn("填写状态", 130),
                LinkColumn(130),
            },
            3);
    } else {
        m_shown = {Name, State, Persons, Link};
        SetColumns(
            {
                NameColumn("附表名称", 425),
                PlainColumn("填写状态", 120),
                PlainColumn("填写人数", 120, Qt::AlignRight),
                LinkColumn(125),
            },
            1);
    }
    Grid()->OnAfterPaintCell = [this](const TVSTCell &cell, QPainter &painter, const QRect &rect) {
        if (cell.Column != 0 || m_states[cell.Row].IsComplete())
            return;
        constexpr int size = 16;
        const int after = 2 * Look::Gap + painter.fontMetrics().horizontalAdvance(Text(cell));
        const QPoint place(rect.left() + after + Look::Gap, rect.center().y() - size / 2);
        Look::Icon(QStringLiteral("warning")).paint(&painter, QRect(place, QSize(size, size)));
    };
}

void TScheduleStep::Enter(bool byUser)
{
    CleanReductions();
    TStepList::Enter(byUser);
}

void TScheduleStep::Refresh()
{
    TStepList::Refresh();
    std::vector<IBusinessObject *> rows;
    m_states.clear();
    for (IKRV_ReportItem *schedule : EnabledSchedules()) {
        m_states[schedule] = GetScheduleState(*schedule);
        rows.push_back(schedule);
    }
    Grid()->SetRows(rows);
}

QString TScheduleStep::Text(const TVSTCell &cell) const
{
    const auto *const schedule = As<IKRV_ReportItem>(cell.Row);
    const auto found = m_states.find(cell.Row);
    if (!schedule || found == m_states.end())
        return {};
    const TScheduleState &state = found->second;
    switch (m_shown.at(static_cast<size_t>(cell.Column))) {
    case Name:
        return schedule->GetName();
    case State:
        return state.Caption();
    case Persons:
        return state.Persons > 0 || ThisDeclaration().ShowsScheduleAmounts ? QString::number(state.Persons) : QString();
    case Amount:
        return state.Amount.ToText();
    default:
        return state.Caption().isEmpty() ? QString() : FillLink;
    }
}

void TScheduleStep::Fill(IBusinessObject *row)
{
    FillReport(As<IKRV_ReportItem>(row)->GetNbFuncCode(), Declaration());
}
