#include "NsrItem.h"

#include "NsrRules.h"
#include "frame/Guarded.h"
#include "frame/services/BaseFuncs.h"

const PropertyTable &TNsrItem::Table()
{
    static const PropertyTable table = [] {
        PropertyTable columns(BaseProperties());
#define MAIN(Type, Name, ...) columns.Property<&TNsrItem::Name, &TNsrItem::Set##Name>(#Name);
#define FOREIGN MAIN
#include "interfaces/taxpayer/NsrColumns.def"
        return columns;
    }();
    return table;
}

IErrorInfo *TNsrItem::ErrorInfo()
{
    if (!m_error)
        m_error = CreateErrorInfo();
    return m_error.Get();
}

bool TNsrItem::SFWJR() const
{
    return !m_ZZLX.isEmpty() && m_ZZLX != NsrRules::ResidentCard && m_ZZLX != NsrRules::GroupDocument;
}

bool TNsrItem::IsVirtual() const
{
    return m_ZZLX == NsrRules::GroupDocument && m_NSRID.startsWith(NsrRules::GroupDocument + u'_');
}

int TNsrItem::VerifyByParams(QString &question, const QString &parameters)
{
    ErrorInfo()->Clear();
    return Guarded("TNsrItem.VerifyByParams", ErrorInfo(), -1, [&] {
        const QString message =
            NsrRules::Verify(*this, GetBaseFuncs()->GetValue(parameters, QStringLiteral("VERIFY_PROP")));
        if (!message.isEmpty()) {
            ErrorInfo()->SetError(ecMessage, message);
            return -1;
        }
        question = NsrRules::SaveQuestion(*this);
        return 0;
    });
}

void TNsrItem::DeriveFromProp(const QString &column)
{
    if (column != QLatin1String("ZZHM") || m_ZZLX != NsrRules::ResidentCard)
        return;
    const QDate born = QDate::fromString(GetBaseFuncs()->IDCardBirthDate(m_ZZHM), Qt::ISODate);
    if (!born.isValid())
        return;
    SetCSNY(born);
    SetXB(GetBaseFuncs()->IDCardSex(m_ZZHM));
}

int TNsrItem::CheckZZLXGJ(const QString &zzlx, const QString &gj) const
{
    return NsrRules::NationalityFits(zzlx, gj) ? 0 : -1;
}
