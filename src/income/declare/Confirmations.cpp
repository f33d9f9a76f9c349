#include "Confirmations.h"

#include "frame/services/AuthorityDate.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/NoticeManager.h"
#include "income/Refusal.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/income/IKRV_DeclareManager.h"

QDateTime DeclarationTime(IKRV_DeclareManager &declarations, IKRV_DeclareInfo &record)
{
    Ref<IKRV_DeclareInfo> normal;
    if (record.SBLX() == dtAmendment && declarations.GetNormalDeclareByAmend(&record, normal) == 0 && normal)
        return normal->SBSJ();
    return AuthorityTime();
}

void CollectConfirmations(IKRV_DeclareManager &declarations, Ref<IDeclareConfirmationItems> &persons,
                          IProgressView *progress)
{
    persons->Clear();
    const Ref<IKRV_DeclareInfo> record = declarations.GetDeclareInfo();
    if (GlobalKjywrInfo()->SFMYBMDBZ() == QLatin1String("1") || record->SBBZ() == dsSent)
        return;
    QStringList declared;
    if (declarations.LoadAllNsridListBySDYF(record->SDYF(), declared, progress) != 0)
        throw Refusal(declarations.GetErrorInfo());
    if (declared.isEmpty())
        return;
    INoticeManager *const notices = GetNoticeManager();
    const int result = notices->QueryZyssQrzt4Declare(record->SDYF(), declared, persons,
                                                      DeclarationTime(declarations, *record), progress);
    const QString agreed = GetYQQRZTCodeDict()->GetAgreedCode();
    for (int index = persons->GetCount() - 1; index >= 0; --index) {
        if (persons->GetItem(index)->QRZT() == agreed)
            persons->Delete(index);
    }
    if (result != 0)
        throw Refusal(notices->GetErrorInfo());
}
