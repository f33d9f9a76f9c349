/*
 * Fetches the shared picture from the base functions and turns a failure into null, so that
 * windows work without it.
 */
#include "SharedPicture.h"

#include "frame/services/BaseFuncs.h"

IShareDataInf *SharedPicture()
{
    try {
        return ServiceFactoryAvailable() ? GetBaseFuncs()->GetShareData() : nullptr;
    } catch (const std::exception &) {
        return nullptr;
    }
}

IShareDataInf *ActiveSharedPicture()
{
    IShareDataInf *picture = SharedPicture();
    return picture && !picture->IsInactive() ? picture : nullptr;
}

void WriteSharedLog(const QString &message)
{
    if (IShareDataInf *picture = SharedPicture())
        picture->WriteLog(message);
}

// The pointer is kept so that the destructor restores the same picture that was backed up here.
PopupRecord::PopupRecord() : m_picture(SharedPicture())
{
    if (m_picture)
        m_picture->BackupPopupView();
}

PopupRecord::~PopupRecord()
{
    if (m_picture)
        m_picture->RestorePopupView();
}
