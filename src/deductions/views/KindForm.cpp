#include "KindForm.h"

#include "interfaces/taxpayer/INsrItem.h"

void TKindForm::Open(IKRV_ZXFJKC_ZRRXXItem &item, EditMode mode)
{
    const bool isNew = m_person.Get() != item.GetNsr() || m_year != item.BSND() || m_mode != mode;
    m_mode = mode;
    if (!isNew)
        return;
    m_person = item.GetNsr();
    m_year = item.BSND();
    m_isChanged = false;
    Load(item);
}

void TKindForm::Saved()
{
    m_isChanged = false;
    Refresh();
}
