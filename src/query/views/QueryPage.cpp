#include "QueryPage.h"

#include "controls/forms/Handlers.h"
#include "controls/style/Look.h"
#include "frame/services/AuthorityDate.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "law/TaxLaw.h"

#include <QJsonDocument>
#include <QJsonObject>
#include <QLabel>
#include <QPointer>

void ShowInfo(const QString &message)
{
    GlobalUIService()->ShowInfo(message);
}

IProgressView *ProgressWindow()
{
    return GlobalUIService()->GetProgressView();
}

QString MonthOf(const QDate &date)
{
    return date.toString(QStringLiteral("yyyyMM"));
}

QString JsonText(const QJsonObject &object)
{
    return QString::fromUtf8(QJsonDocument(object).toJson(QJsonDocument::Compact));
}

TQueriedYear::TQueriedYear()
{
    const int year =
        std::max(TaxLaw::PresentLaw.Year(), GetBaseFuncs()->PeriodFirstDay(GlobalSystemBusinessInfo()->KJYF()).year());
    first = QDate(year, 1, 1);
    last = std::max(first, std::min(QDate(year, 12, 31), AuthorityDate()));
}

bool AskWorkbook(QString &fileName, const QString &title)
{
    return AskExportFile(fileName, title, QStringLiteral("导出Excel文件（*.xls）|*.xls"), QStringLiteral(".xls"));
}

TQueryPage::TQueryPage(const char *className, const QString &moduleCode)
    : Tfrm_CustomedViewer(moduleCode), m_layout(new QVBoxLayout(this)), m_className(className)
{
    m_layout->setContentsMargins(20, 16, 20, 16);
    m_layout->setSpacing(10);
}

void TQueryPage::AddLabel(QBoxLayout *line, const char *text)
{
    line->addWidget(new QLabel(QString::fromUtf8(text)));
}

TKRVDateEdit *TQueryPage::AddMonth(QBoxLayout *line, const char *name)
{
    auto *const edit = new TKRVDateEdit;
    edit->setObjectName(QLatin1StringView(name));
    edit->SetCalendarMode(cmMonths);
    edit->SetDateFmt(QStringLiteral("yyyy.m"));
    edit->setPlaceholderText(QStringLiteral("请选择日期"));
    edit->setFixedWidth(130);
    line->addWidget(edit);
    return edit;
}

TKRVSpeedButton *TQueryPage::AddButton(QBoxLayout *line, const char *name, const char *caption,
                                       std::function<void()> handler, bool isMain)
{
    auto *const button = new TKRVSpeedButton(QString::fromUtf8(caption));
    button->setObjectName(QLatin1StringView(name));
    if (!isMain)
        button->SetButtonKind(TKRVSpeedButton::mbkClose);
    connect(button, &QAbstractButton::clicked, this,
            [this, button, operation = QByteArray(name) + "Click", handler = std::move(handler)] {
                WhileDisabled(button, operation.constData(), handler);
            });
    line->addWidget(button);
    return button;
}

QWidget *TQueryPage::AddPanel(QBoxLayout *place, const char *name)
{
    auto *const panel = new QWidget;
    panel->setObjectName(QLatin1StringView(name));
    place->addWidget(panel, 1);
    return panel;
}

void TQueryPage::WhileDisabled(QAbstractButton *button, const char *operation, const std::function<void()> &work)
{
    if (!button->isEnabled())
        return;
    const QPointer<QAbstractButton> held = button;
    button->setEnabled(false);
    Run(operation, work);
    if (held)
        held->setEnabled(true);
}

void TQueryPage::Run(const char *operation, const std::function<void()> &work)
{
    Handle((QByteArray(m_className) + '.' + operation).constData(), work);
}
