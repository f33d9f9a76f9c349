/*
 * Steps a list through the pages of an IPageInfo and lets the user change the page size. Show
 * hands over the page object and fills the labels; until then no page is turned and no size is
 * stored. A click or a new size first asks OnLeave, then alters the page object, then calls
 * OnShowPage, which must be set by that time because it is called without a test.
 */
#include "PageLine.h"

#include "controls/fields/KRVEdit.h"
#include "controls/fields/KRVSpeedButton.h"
#include "controls/style/Look.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IPageInfo.h"
#include "interfaces/globals/ISubAppInfo.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QRegularExpressionValidator>

TPageLine::TPageLine(QWidget *parent)
    : QWidget(parent), m_count(new QLabel(this)), m_place(new QLabel(this)), m_prior(new TKRVSpeedButton(this)),
      m_next(new TKRVSpeedButton(this)), m_size(new TKRVEdit(this))
{
    m_count->setObjectName(QStringLiteral("lblPageRecCount"));
    m_place->setObjectName(QStringLiteral("lblPageInfo"));
    m_prior->setObjectName(QStringLiteral("btnPagePre"));
    m_prior->setText(QStringLiteral("上一页"));
    m_next->setObjectName(QStringLiteral("btnPageNext"));
    m_next->setText(QStringLiteral("下一页"));
    for (TKRVSpeedButton *button : {m_prior, m_next}) {
        button->SetButtonKind(TKRVSpeedButton::mbkClose);
        button->IsStepper = true;
    }
    m_size->setObjectName(QStringLiteral("edtPageNum"));
    m_size->setMaximumWidth(72);
    // At most five digits can be typed, so toInt can't overflow. Empty text is acceptable too, so
    // editingFinished still comes for it and ChangePageSize reads it as 0.
    m_size->setValidator(new QRegularExpressionValidator(QRegularExpression(QStringLiteral("[0-9]{0,5}")), m_size));
    auto *const caption = new QLabel(QStringLiteral("每页显示条数"), this);
    caption->setBuddy(m_size);

    auto *const layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(Look::Gap);
    layout->addWidget(m_count);
    layout->addStretch();
    for (QWidget *widget : std::initializer_list<QWidget *>{m_prior, m_place, m_next, caption, m_size})
        layout->addWidget(widget);

    connect(m_prior, &QAbstractButton::clicked, this, [this] { Turn(&IPageInfo::PriorPage); });
    connect(m_next, &QAbstractButton::clicked, this, [this] { Turn(&IPageInfo::NextPage); });
    connect(m_size, &QLineEdit::editingFinished, this, &TPageLine::ChangePageSize);
}

void TPageLine::Show(IPageInfo *pages)
{
    m_pages = pages;
    // An empty list with index 0 and count 0 shows as 1/1.
    m_place->setText(QStringLiteral("%1/%2").arg(std::max(pages->PageIndex(), 1)).arg(std::max(pages->PageCount(), 1)));
    m_count->setText(QStringLiteral("共%1条记录").arg(pages->TotalCount()));
    m_next->setEnabled(!pages->IsLastPage());
    m_prior->setEnabled(!pages->IsFirstPage());
    m_size->setText(QString::number(pages->PageSize() > 0 ? pages->PageSize() : 1000));
}

void TPageLine::Turn(bool (IPageInfo::*turn)())
{
    // OnLeave is asked before the page moves, since a refusal has to leave the page object
    // untouched.
    if (!m_pages || (OnLeave && !OnLeave()))
        return;
    (m_pages->*turn)();
    OnShowPage();
}

// The size holds for all lists of the user.
void TPageLine::ChangePageSize()
{
    constexpr int largest = 10000;
    int size = m_size->text().toInt();
    // With UsualSize 500, an empty box or 0 becomes 500, and 20000 becomes 10000 if TakesLargest
    // is set, else 500.
    if (UsualSize > 0 && (size < 1 || size > largest)) {
        if (size > largest)
            GlobalUIService()->ShowInfo(QStringLiteral("每页最多显示10000条！"));
        size = size > largest && TakesLargest ? largest : UsualSize;
        m_size->setText(QString::number(size));
    }
    // Merely leaving the box also ends the editing, so an unchanged size must not reload the list.
    if (!m_pages || size == m_pages->PageSize())
        return;
    if (size == 0 || (OnLeave && !OnLeave()))
        return Show(m_pages); // as it was
    GlobalDKDJSubAppInfo()->WriteUserIni(QStringLiteral("SysConfig"), QStringLiteral("PageSize"),
                                         QString::number(size));
    m_pages->SetPageSize(size);
    // The old page may not exist at the new size: 800 rows have 8 pages of 100, but only 2 of 500.
    m_pages->SetPageIndex(1);
    OnShowPage();
}

int GetPageSize()
{
    ISubAppInfo *const settings = GlobalDKDJSubAppInfo();
    const QString section = QStringLiteral("SysConfig"), key = QStringLiteral("PageSize");
    const int own = settings->ReadUserIni(section, key, QStringLiteral("0")).toInt();
    // A missing, zero or unreadable size of the user falls back to the system setting, whose
    // default is 1000.
    return own > 0 ? own : settings->ReadSysConfig(section, key, QStringLiteral("1000")).toInt();
}
