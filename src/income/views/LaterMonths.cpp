/*
 * Finds out which declared months of a year are touched when another of them changes, and limits
 * how often the tax authority is asked about them. DeclaredMonths merges the records kept here
 * with the authority's list; LaterMonths and ChangedMonths pick from that the months after or
 * before the current one. Months are compared as text that starts with the four-digit year.
 * AskDeclared gets new answers, and lastAnswer lets one caller leave its answer to the next.
 */
#include "LaterMonths.h"

#include "Declaration.h"
#include "controls/style/Look.h"
#include "frame/Patience.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"

#include <QElapsedTimer>
#include <QHash>
#include <QLabel>

#include <map>

namespace {

constexpr qint64 Minute = 60 * 1000;

// The declaration may come without a Rest function; then no month rests on others.
bool RestsOnOthers(const QString &month)
{
    const TLaterMonths &later = ThisDeclaration().LaterMonths;
    return later.Rest && later.Rest(month);
}

struct TDeclaredThen {
    QDateTime Time;
    bool IsHere = false; // with the rows that were declared
};

// The months of the current one's year that are declared, here or elsewhere. Without an answer to those that were sent,
// unless only accepted ones are wanted.
std::map<QString, TDeclaredThen> DeclaredMonths(bool isAcceptedOnly)
{
    // Sorted by month, so the lists made from it run from the earliest to the latest.
    std::map<QString, TDeclaredThen> months;
    const QString year = Declarations()->GetSDYF().left(4);
    Ref<IKRV_DeclareInfos> records;
    if (Declarations()->LoadData({}, records) != 0)
        return months;
    for (int index = 0; index < records->GetCount(); ++index) {
        const IKRV_DeclareInfo &record = *records->At<IKRV_DeclareInfo>(index);
        // When those merely sent count too, an amendment counts in any state, and another record
        // only if it was sent and not voided.
        const bool isDeclared = isAcceptedOnly
            ? record.IsAccepted()
            : record.SBLX() == dtAmendment || (record.SBBZ() == dsSent && record.ZFBZ() != vsVoided);
        // Several records of one month share an entry, and the last one read replaces those before
        // it.
        if (isDeclared && record.SDYF().left(4) == year)
            months[record.SDYF()] = {record.SBSJ(), record.RowsHere() != rhElsewhere};
    }
    // Replaces only the time. A month that has no record here gets a new entry, whose IsHere stays
    // false.
    for (const TDeclaredMonth &there : Declarations()->DeclaredMonths(year))
        months[there.SDYF].Time = there.SBSJ; // by the authority's clock
    return months;
}

// Declared since the current month was, which still has the tax of before.
QStringList ChangedMonths()
{
    const Ref<const IKRV_DeclareInfo> current = Declarations()->GetDeclareInfo();
    if (!current->IsAccepted() || !RestsOnOthers(current->SDYF()))
        return {};
    std::map<QString, TDeclaredThen> months = DeclaredMonths(true);
    const QDateTime declared = months[current->SDYF()].Time;
    QStringList changed;
    for (const auto &[month, then] : months) {
        // If March is the current month and was declared on 10 May, a January declared on 12 May
        // is listed and a February declared on 8 May isn't.
        if (month < current->SDYF() && then.Time > declared)
            changed += MonthCaption(month);
    }
    return changed;
}

} // namespace

QStringList LaterMonths()
{
    const Ref<IKRV_DeclareInfo> current = Declarations()->GetDeclareInfo();
    if (!ThisDeclaration().LaterMonths.Rest)
        return {};
    QStringList later;
    for (const auto &[month, then] : DeclaredMonths(false)) {
        // What a month from elsewhere holds isn't known here: it may rest on whatever others could.
        if (month > current->SDYF() && RestsOnOthers(then.IsHere ? month : current->SDYF()))
            later += MonthCaption(month);
    }
    return later;
}

void ShowAmendmentDue(QLabel *label)
{
    const QStringList changed = ChangedMonths();
    QString text;
    if (!changed.isEmpty())
        text = QStringLiteral("需要更正：本月申报后又申报了%1").arg(changed.front());
    // The number includes the month already named: with three changed months the text names the
    // first and says 3.
    if (changed.size() > 1)
        text += QStringLiteral("等%1个月").arg(changed.size());
    // Set even when empty, which clears a note left from another month.
    label->setText(text);
    label->setToolTip(text); // where there is no room for all of it
    QPalette palette = label->palette();
    palette.setColor(QPalette::WindowText, QColor(Look::ErrorText));
    label->setPalette(palette);
}

static QString WhoseMonth(const IKRV_DeclareInfo &record)
{
    // An answer is reused only for a record in which all three parts are the same.
    return QStringLiteral("%1 %2 %3").arg(record.KJYWRID()).arg(record.GetBBLB(), record.SDYF());
}

static struct {
    QString whose; // good for one look
    QElapsedTimer since;
} lastAnswer;

void NoteDeclaredAnswer()
{
    lastAnswer.whose = WhoseMonth(*Declarations()->GetDeclareInfo());
    lastAnswer.since.start();
}

bool AskDeclared(bool isToShow)
{
    const Ref<IKRV_DeclareInfo> record = Declarations()->GetDeclareInfo();
    const bool isLost = record->SBBZ() != dsSent && !record->YBLSH().isEmpty(); // what was sent, and may arrive yet
    // The exchange comes first and empties the note whatever the other conditions say, so a noted
    // answer serves one call at most. A second look within the same minute asks again.
    if (std::exchange(lastAnswer.whose, {}) == WhoseMonth(*record) && isToShow && !isLost
        && !lastAnswer.since.hasExpired(Minute))
        return true;
    const bool isAnswered = Declarations()->AskDeclared(record.Get(), GlobalUIService()->GetProgressView());
    // Only a call that isn't just for showing leaves its answer behind, for a showing call that
    // follows.
    if (isAnswered && !isToShow)
        NoteDeclaredAnswer();
    IErrorInfo *const news = Declarations()->GetErrorInfo();
    // Cleared once shown, or the same news would come up again after the next answer.
    if (isAnswered && !news->GetMessage().isEmpty()) {
        GlobalUIService()->ShowInfo(news->GetMessage());
        news->Clear();
    }
    return isAnswered;
}

bool AskDeclaredOnOpening()
{
    // Both last as long as the program runs, so the waiting times hold across pages that are
    // closed and opened again.
    static Patience patience;
    static QHash<QString, QElapsedTimer> answered;
    const QString wanted = WhoseMonth(*Declarations()->GetDeclareInfo());
    // A key not asked before yields a timer that was never started, hence the test of isValid
    // below.
    const QElapsedTimer last = answered.value(wanted);
    // False can also mean that nothing was asked, because patience is over or the last answer is
    // under five minutes old. A failed attempt starts no timer, so it doesn't count as an answer.
    if (patience.IsOver() || (last.isValid() && !last.hasExpired(5 * Minute))
        || !patience.Ask([] { return AskDeclared(); }))
        return false;
    answered[wanted].start();
    return true;
}

TDeclaredMonth DeclaredThere()
{
    const QString month = Declarations()->GetSDYF();
    for (const TDeclaredMonth &declared : Declarations()->DeclaredMonths(month.left(4))) {
        if (declared.SDYF == month)
            return declared;
    }
    // An empty entry stands for a month the authority doesn't list; DescribeDeclared recognises it
    // by its empty SBLSH.
    return {};
}

QString DescribeDeclared()
{
    const TDeclaredMonth there = DeclaredThere();
    const TRowsHere rows = Declarations()->GetDeclareInfo()->RowsHere();
    if (there.SBLSH.isEmpty() || rows == rhDeclared)
        return {};
    return (rows == rhChanged ? QStringLiteral("已申报的税额为%1元，此后修改的数据尚未申报，请启动更正")
                              : QStringLiteral("本月已在其他电脑或办税服务厅申报，税额为%1元"))
        .arg(FormatMoney(there.YBTSE));
}
