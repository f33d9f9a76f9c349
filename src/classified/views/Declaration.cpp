#include "income/views/Declaration.h"

#include "frame/services/ClassifiedIncome.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"

namespace {

template <auto Accessor, class Manager>
Manager *Reach()
{
    return Accessor();
}

// Rows of an item that is taxed as wages now.
void RefusePensions()
{
    const int sending = Declarations()->GetDeclareInfo()->SBBZ();
    IKRV_FLSD_TaxItemManagerLGH *const interest = KRV_FLSD_TaxItemManagerLGH();
    if ((sending == 1 || sending == 3) && interest && interest->CheckExistSSDYXSYYLJ() == 5)
        GlobalUIService()->ShowInfo(
            QStringLiteral("根据相关政策规定，领取的税收递延型商业养老金收入，税款计入“工资、薪金所得”项目，"
                           "因此分类所得申报不再支持该所得项目，请删除已填待报的数据，"
                           "在综合所得申报对应所得项目中填写和申报。"));
}

} // namespace

const TDeclaration &ThisDeclaration()
{
    static const TDeclaration declaration{
        .Title = QStringLiteral("一般分类所得代扣代缴申报"),
        .Report = QStringLiteral("分类所得代扣代缴申报表"),
        .Income = QStringLiteral("一般分类所得"),
        .FuncCode = QStringLiteral("05-01-00-00"),
        .BusinessCode = QStringLiteral("A061005018"),
        .DonationKind = dkClassified,
        .Categories = &Reach<CategoryManager, IKRV_CategoryManager>,
        .Reductions = &Reach<KRV_FLSD_JMXXManager, IKRV_JMXXManager>,
        .ReductionLayouts = QStringLiteral("FLSD_QTFB_JMSXFB_"),
        .Donations = &Reach<KRV_FLSD_JZXXManager, IKRV_JZXXManager>,
        .ShareTransfers = &Reach<FLSD_GQZRFB_Manager, IGQZRFB_Manager>,
        .ShareTransferEditor = QStringLiteral("300-05-03-04-00"),
        .OnShown = &RefusePensions,
    };
    return declaration;
}
