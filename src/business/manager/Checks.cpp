/*
 * Checks a declaration before it goes out: shares, amounts on the main sheet against their
 * schedules, limits of donations and a reduction that wasn't claimed. Each check returns silently
 * when it is fulfilled or doesn't apply, and otherwise raises a Refusal with the text for the
 * user. Most look at one row; the check of the shares goes over all rows of the manager.
 */
#include "BusinessTaxManager.h"
#include "frame/services/Business.h"
#include "law/TaxLaw.h"

// What both declarations have to fulfil.

void TBusinessTaxManager::Refuse(const Row &row, const QString &message)
{
    throw Refusal(ecMessage, NameOf(row) + u' ' + message);
}

void TBusinessTaxManager::RequireNotNegative(const Row &row, std::initializer_list<Captioned> values)
{
    for (const auto &[value, caption] : values) {
        if (value < 0)
            Refuse(row, QStringLiteral("[%1]不能小于0。").arg(QString::fromUtf8(caption)));
    }
}

void TBusinessTaxManager::RequireWholeShares() const
{
    if (Company().QYLX() != 3)
        return;
    Money total;
    // Deleted rows count as zero, so a replaced investor's share isn't added twice: 60 deleted, 60
    // new and 40 make 100 and pass.
    for (const Row *row : RowsOf(&Rows()))
        total += row->HasBeen(rsDeleted) ? Money() : row->FPBL();
    if (total > 100)
        throw Refusal(ecMessage, QStringLiteral("当前投资者分配比例合计超过100%，请修改分配比例后再申报。"));
}

void TBusinessTaxManager::RequireHealthInsurance(const Row &row) const
{
    if (row.GetSYJKBXItems()->GetTotal() != row.HealthInsurance())
        Refuse(row, QStringLiteral("[商业健康保险]的主、附表填写金额不一致。"));
}

void TBusinessTaxManager::RequirePensionInsurance(const Row &row) const
{
    if (row.GetSYYLBXItems()->GetTotal() != row.PensionInsurance())
        Refuse(row, QStringLiteral("[税延养老保险]的主、附表填写金额不一致。"));
}

void TBusinessTaxManager::RequireReductions(const Row &row) const
{
    if (row.JMSE() > row.YNSE())
        Refuse(row, QStringLiteral("[减免税额]不能超过应纳税额！"));
    const ISSXDItem &treaty = *row.GetSSXDItem();
    // The treaty's amount isn't in the list of reductions and is added here, unless it was marked
    // as deleted: 300 in the list and 200 by treaty need 500 on the main sheet.
    const Money entered =
        row.GetJMSXItems()->GetTotal() + (treaty.UPDATESTATUS() == rsDeleted ? Money() : treaty.JMSE());
    if (row.JMSE() != entered)
        Refuse(row, QStringLiteral("[减免税额]的主、附表填写金额不一致。"));
}

void TBusinessTaxManager::RequireDonations(Row &row, QString (*text)(Money)) const
{
    IDonationSchedule *const schedule = row.GetScheduleItem();
    if (!schedule)
        return;
    const Money base = DonationBase(row);
    // Compares the year as text, which works for four digits. Periods before 2021 are held against
    // the whole base, and their single donations aren't checked.
    const bool hasLimits = row.SKSSQQ().left(4) >= u"2021";
    // The base has to be set before the limits are asked for, as the schedule gets it from here.
    schedule->SetBase(base);
    const Money limit = hasLimits ? schedule->GetLimit() : base;
    if (row.ZYKCDGRJZZC() > limit)
        Refuse(row, QStringLiteral("[%1]不能超过上限【%2】！").arg(m_form.donation, text(limit)));
    const IDonationItems &donations = *schedule->GetItems();
    for (int index = 0; hasLimits && index < donations.GetCount(); ++index) {
        const Money most = schedule->GetItemLimit(index);
        if (donations.GetItem(index)->KCJE() > most)
            throw Refusal(ecMessage,
                          NameOf(row)
                              + QStringLiteral("【捐赠扣除附表】第%1行：[实际扣除金额]不能超过上限【%2】！")
                                    .arg(index + 1)
                                    .arg(most.ToText()));
    }
}

// Whoever can have half of his tax has to claim it.
void TBusinessTaxManager::RequireHalving(const Row &row) const
{
    IJMSXManager &reductions = *GetJMSXManager();
    if (!reductions.IsGtgsjbzsApplicable(row.SKSSQQ(), row.SKSSQZ())
        || row.GetJMSXItems()->Find(HalvingItem, HalvingNature))
        return;
    // The reduction is tried out in a list of its own, so that the row's list doesn't gain an
    // entry the user never made.
    const auto trial = MakeRef<TJMSXItems>();
    trial->Assign(row.GetJMSXItems());
    const auto halving = MakeRef<TJMSXItem>();
    halving->SetSKSSQQ(row.SKSSQQ());
    halving->SetSKSSQZ(row.SKSSQZ());
    halving->SetJMSXDM(HalvingItem);
    halving->SetJMXZDM(HalvingNature);
    trial->Add(halving.Get());
    if (reductions.CalcGtgshGbzs(trial.Get(), row.YNSSDE(), row.GetSSXDItem()->JMSE()) == -1)
        throw Refusal(reductions.GetErrorInfo());
    // The result is read from the entry added above, which the calculation fills in. Zero means
    // that there is nothing to claim, and the row passes.
    if (!halving->JMSE().IsZero())
        throw Refusal(ecMessage,
                      QStringLiteral("纳税人符合个体工商户减半征收个人所得税优惠政策，但未享受该减免，请修改。"));
}
