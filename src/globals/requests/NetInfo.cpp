#include "NetInfo.h"

#include "frame/Base64.h"
#include "frame/Gbk.h"
#include "frame/Log.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/IKjywrInfo.h"

static const QString SupplementHeader = QStringLiteral("rzxxDynr");

THttpHead::THttpHead()
{
    const IKjywrInfo *company = GlobalKjywrInfo();
    m_ZZDJXH = company && !company->XJHZBZ().isEmpty() ? company->XJHZBZ() : QStringLiteral("N");
}

bool THttpHead::EnabledCustomerHttpHeader()
{
    m_httpHeader = GetGlobalVars()->GetHttpClient()->NewCustomHeader();
    return static_cast<bool>(m_httpHeader);
}

QString THttpHead::GetRZXXDYNR() const
{
    return m_httpHeader ? FromGbk(Base64DecodeString(m_httpHeader->Value(SupplementHeader))) : QString();
}

void THttpHead::SetRZXXDYNR(const QString &value)
{
    if (EnabledCustomerHttpHeader())
        m_httpHeader->SetValue(SupplementHeader, Base64EncodeString(ToGbk(value)));
}

int TNetFileItems::IndexOf(INetFileItem *item) const
{
    for (int index = 0; index < GetCount(); ++index) {
        if (Get(index) == item)
            return index;
    }
    return -1;
}

void TNetFileItems::Insert(int index, INetFileItem *item)
{
    for (int last = Add(item); last > index; --last)
        Exchange(last, last - 1);
}

int TNetFileItems::Remove(INetFileItem *item)
{
    const int index = IndexOf(item);
    if (index >= 0)
        Delete(index);
    return index;
}

TNetInfo::TNetInfo()
    : m_head(new THttpHead), m_responseHead(new THttpHead), m_files(new TNetFileItems),
      m_responseFiles(new TNetFileItems)
{ }
