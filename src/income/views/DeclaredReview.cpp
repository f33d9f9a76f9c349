/*
 * Settles what an open amendment does with rows that were declared from somewhere else.
 * ReviewDeclared first asks for the current state of the declaration, then looks at the mark in
 * the record's MD5BM; only with that mark does it fetch the declared rows, compare them and let
 * the user choose. The mark is the memory between calls: once it is cleared and saved, the next
 * review passes without a question, and as long as it stays, the comparison is offered again.
 */
#include "DeclaredReview.h"

#include "Declaration.h"
#include "controls/forms/DeclarationDownload.h"
#include "frame/services/GlobalVars.h"
#include "income/Refusal.h"
#include "income/declare/DeclareInfo.h"
#include "income/declare/DeclaredRows.h"
#include "income/declare/QueryFile.h"
#include "interfaces/basefuncs/IUIService.h"

namespace {

// The file with the rows that the amendment corrects; empty when they can't be had.
QString FetchDeclared(const IKRV_DeclareInfo &record)
{
    // A file already downloaded for the same kind, month and number is used again; the download
    // runs only when there is none.
    const QString kind = record.GetBBLB(), month = record.SDYF(), sblsh = record.YSBLSH();
    if (!HasDownloadedQueryFile(kind, month, sblsh)
        && !DownloadDeclaration(
            {{"SBLX", dtAmendment}, {"SBLSH", sblsh}, {"WYSBH", ""}, {"SDYF", month}, {"BBLB", kind}},
            ThisDeclaration().BusinessCode))
        return {};
    return GetQueryFileName(kind, month, 0);
}

// False when some of them are still to be had, as those of persons who aren't in the register.
bool TakeRows(DeclaredRows &rows)
{
    // Take returns a text for each person left open, and an empty list means that everything was
    // taken over.
    const QStringList open = rows.Take();
    const QString next = ThisDeclaration().IsOfYear ? QStringLiteral("请重新计算税款，核对后再发送申报。")
                                                    : QStringLiteral("请核对后再发送申报。");
    if (open.isEmpty()) {
        GlobalUIService()->ShowInfo(QStringLiteral("已采用税务局的申报数据，") + next);
    } else {
        GlobalUIService()->ShowResultList(
            QStringLiteral("已采用税务局的申报数据，以下人员除外。请按提示处理，再点击【核对税务局申报明细】。\r\n")
                + open.join(QStringLiteral("\r\n")),
            QStringLiteral("保存;关闭"), QStringLiteral("核对申报明细"));
    }
    return open.isEmpty();
}

} // namespace

TDeclaredReview ReviewDeclared(bool isSending)
{
    const Ref<IKRV_DeclareInfo> record = Declarations()->GetDeclareInfo();
    // Only an amendment that hasn't been sent can still be changed, so for other records nothing
    // is asked.
    if (record->SBLX() != dtAmendment || record->SBBZ() == dsSent)
        return TDeclaredReview::Settled;
    IUIService &ui = *GlobalUIService();
    // What the amendment corrects may have changed since it began, or be void.
    if (Declarations()->AskDeclared(record.Get(), ui.GetProgressView())) {
        // Looked up only if the query succeeded. A month missing from its year's declared months
        // has nothing to compare with.
        const std::vector<TDeclaredMonth> year = Declarations()->DeclaredMonths(record->SDYF().left(4));
        if (std::ranges::find(year, record->SDYF(), &TDeclaredMonth::SDYF) == year.end())
            return TDeclaredReview::Settled;
        if (Declarations()->IsReplaced()) {
            (void)Declarations()->TakeOver(record.Get(), ui.GetProgressView()); // else the sending finds out
            // The result of TakeOver is ignored, so its error must not linger and be shown for a
            // later step.
            Declarations()->GetErrorInfo()->Clear();
        }
    }
    if (record->MD5BM() != DeclaredElsewhere)
        return TDeclaredReview::Settled;
    // Clears the mark and saves it. If saving fails, the answer is Open whatever the user decided.
    const auto settle = [&](TDeclaredReview review) {
        record->SetMD5BM({});
        if (Declarations()->SaveDeclareInfo(record.Get()) == 0)
            return review;
        ShowErrorInfo(Declarations()->GetErrorInfo());
        return TDeclaredReview::Open;
    };
    if (!ui.Confirm(
            QStringLiteral("本月的申报记录是在其他地方申报的，本机的申报明细可能与其不一致。是否从税务局获取申报明"
                           "细进行核对？"))) {
        // When sending, a refusal to compare isn't the end: control goes on to the last question,
        // as it does when no file could be had.
        if (!isSending)
            return TDeclaredReview::Open;
    } else if (const QString file = FetchDeclared(*record); !file.isEmpty()) {
        try {
            DeclaredRows rows(*Categories(), record->GetBBLB(), file);
            if (rows.Differences().empty()) {
                ui.ShowInfo(QStringLiteral("本机的申报明细与税务局的一致。"));
                return settle(TDeclaredReview::Settled);
            }
            constexpr int take = 1, keep = 2;
            const int answer = ui.ShowResultList(
                QStringLiteral(
                    "以下人员在税务局申报的收入或税额与本机不一致。采用申报数据：本机未修改过的，以税务局申报的为"
                    "准；保留本机数据：本次更正将替换税务局申报的数据。\r\n\r\n")
                    + rows.Describe(),
                QStringLiteral("采用申报数据;保留本机数据;取消"), QStringLiteral("核对申报明细"));
            if (answer == take) {
                // With persons still open the rows have changed, but the mark stays, so that the
                // next review compares again.
                return TakeRows(rows) ? settle(TDeclaredReview::Taken) : TDeclaredReview::Taken;
            }
            // Any answer other than the first two buttons leaves the matter open.
            return answer == keep ? settle(TDeclaredReview::Settled) : TDeclaredReview::Open;
        } catch (const Refusal &refusal) {
            // After a refusal the user still gets the last question if he is sending; otherwise
            // the review stays open.
            ui.ShowInfo(refusal.Message());
        }
    }
    if (!isSending)
        return TDeclaredReview::Open;
    return ui.Confirm(
               QStringLiteral("未核对税务局的申报明细。继续发送后，本次更正将以本机的数据替换税务局已申报的数据，"
                              "是否继续？"))
        ? settle(TDeclaredReview::Settled)
        : TDeclaredReview::Open;
}
