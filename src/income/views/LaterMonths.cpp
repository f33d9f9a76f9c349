#include "LaterMonths.h"

#include "Declaration.h"
#include "controls/style/Look.h"

#include <QLabel>

#include <functional>

namespace {

using TRecordCheck = std::function<bool(const IKRV_DeclareInfo &record)>;

bool RestsOnOthers(const IKRV_DeclareInfo &record)
{
    const TLaterMonths &later = ThisDeclaration().LaterMonths;
    return later.Rest && later.Rest(record.SDYF());
}

bool IsAccepted(const IKRV_DeclareInfo &record)
{
    return record.SBBZ() == dsSent && record.SBFKBZ() == fsAccepted && record.ZFBZ() != vsVoided;
}

// Other months of the current one's year, by their newest record.
QStringList MonthsOfYear(const TRecordCheck &check)
{
    QStringList months;
    Ref<IKRV_DeclareInfos> records;
    if (Declarations()->LoadData({}, records) != 0)
        return months;
    const QString current = Declarations()->GetSDYF();
    for (int index = 0; index < records->GetCount(); ++index) {
        const IKRV_DeclareInfo &record = *records->At<IKRV_DeclareInfo>(index);
        if (record.SDYF() != current && record.SDYF().left(4) == current.left(4) && check(record))
            months += MonthCaption(record.SDYF());
    }
    return months;
}

// Declared since the current month was, which still has the tax of before.
QStringList ChangedMonths()
{
    const Ref<const IKRV_DeclareInfo> current = Declarations()->GetDeclareInfo();
    if (!IsAccepted(*current) || !RestsOnOthers(*current))
        return {};
    return MonthsOfYear([&](const IKRV_DeclareInfo &record) {
        return record.SDYF() < current->SDYF() && IsAccepted(record) && record.SBSJ() > current->SBSJ();
    });
}

} // namespace

QStringList LaterMonths()
{
    const Ref<IKRV_DeclareInfo> current = Declarations()->GetDeclareInfo();
    if (!ThisDeclaration().LaterMonths.Rest || Declarations()->HasLaterDeclared(current.Get()) != 1)
        return {};
    return MonthsOfYear([&](const IKRV_DeclareInfo &record) {
        const bool isDeclared = record.SBLX() == dtAmendment || (record.SBBZ() == dsSent && record.ZFBZ() != vsVoided);
        return record.SDYF() > current->SDYF() && isDeclared && RestsOnOthers(record);
    });
}

void ShowAmendmentDue(QLabel *label)
{
    const QStringList changed = ChangedMonths();
    QString text;
    if (!changed.isEmpty())
        text = QStringLiteral("需要更正：本月申报后又申报了%1").arg(changed.front());
    if (changed.size() > 1)
        text += QStringLiteral("等%1个月").arg(changed.size());
    label->setText(text);
    label->setToolTip(text); // where there is no room for all of it
    QPalette palette = label->palette();
    palette.setColor(QPalette::WindowText, QColor(Look::ErrorText));
    label->setPalette(palette);
}
