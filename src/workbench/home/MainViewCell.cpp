#include "MainViewCell.h"

#include "FlowGridCell.h"
#include "controls/style/Icons.h"
#include "frame/Error.h"
#include "frame/Log.h"
#include "frame/Module.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/MenuManager.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/globals/ISysConfig.h"
#include "interfaces/host/IPlatformManager.h"

#include <QGridLayout>
#include <QPainter>

namespace {

struct FunctionCell {
    const char *code;
    const char *icon;
    const char *caption;
    const char *detail;
    QString (*function)();
};

QString OwnFunction(const char *code)
{
    return GlobalDKDJSubAppInfo()->Code() + QLatin1String(code);
}

QString PaymentFunction()
{
    return GlobalSysConfig()->PayType() == 1 ? QStringLiteral("M9300-20-00-00-00")
                                             : GetMenuManager()->PaymentFunction();
}

constexpr char Monthly[] = "工资薪金、劳务报酬、稿酬、特许权使用费等月度申报";

constexpr FunctionCell Table[] = {
    {"RYXXCJ", "users", "人员信息采集", "自然人基础信息登记、报送和公安系统身份验证",
     [] { return GetMenuManager()->PersonFunction(); }},
    {"ZXFJKCXXCJ", "edit", "专项附加扣除信息采集", "子女教育、住房租金等扣除信息采集",
     [] { return OwnFunction("300-08-00-00-00"); }},
    {"ZHSDSB", "calculator", "综合所得申报", Monthly, [] { return OwnFunction("300-06-01-00-00"); }},
    {"FLSDSB", "file", "分类所得申报", "利息股息红利、财产租赁、财产转让等月度申报",
     [] { return OwnFunction("300-05-01-00-00"); }},
    {"FJMSDSB", "globe", "非居民所得申报", Monthly, [] { return OwnFunction("300-09-01-00-00"); }},
    {"SKJN", "money", "税款缴纳", "个人所得税税款在线缴纳", PaymentFunction},
};

void DrawIcon(QPainter &painter, const QString &name, QRect &rect)
{
    constexpr int tile = 40;
    const QRect place(rect.right() + 1 - tile, rect.center().y() - tile / 2, tile, tile);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(Look::AccentSoft));
    painter.drawRoundedRect(place, 8, 8);
    Look::Icon(name, QColor(Look::Accent)).paint(&painter, place.adjusted(9, 9, -9, -9));
}

void DrawTitleMark(QPainter &painter, const QString &, QRect &rect)
{
    rect.setWidth(4);
    painter.fillRect(QRect(rect.left(), rect.center().y() - 7, 4, 16), QColor(Look::Accent));
}

void DrawWarning(QPainter &painter, int, const QRect &rect)
{
    Look::Icon(QStringLiteral("warning")).paint(&painter, QRect(0, 0, 14, 14).translated(rect.center() - QPoint(7, 7)));
}

QString PersonCount(int index, const QString &text)
{
    ITaxNsrManager *persons = GetTaxNsrManager();
    if (!persons)
        return {};
    const int count = index == 1 ? persons->GetVerifyFailedCount() : persons->GetUnsubmittedCount();
    return QString(text).replace(QStringLiteral("%d"), QString::number(count));
}

TSubElement Detail(const QString &text)
{
    TSubElement line;
    line.DisplayText = text;
    line.Link = false;
    return line;
}

TSubElement CountLine(const QString &text)
{
    TSubElement line = Detail({});
    line.Text = text;
    line.OnGetText = PersonCount;
    line.OnDrawMark = DrawWarning;
    line.MarkState = 1;
    line.Visible = false; // until the page has counted
    return line;
}

} // namespace

void OpenFunction(const QString &code, QString parameters)
{
    const bool opened = GlobalPlatformManager()->RunFunction(code, parameters);
    if (opened)
        return;
    LogMessage(QStringLiteral("执行代扣代缴功能点失败：%1").arg(code));
    GlobalUIService()->ShowInfo(GetParamValue(parameters, QStringLiteral("ExecuteMsg")));
}

bool IsInMenu(const TFlowGridCell &cell)
{
    const auto function =
        std::ranges::find(Table, cell.Code(), [](const FunctionCell &known) { return QLatin1String(known.code); });
    return function == std::end(Table) || !GetMenuManager()->IsHidden(function->function());
}

static void Click(const FunctionCell &function)
{
    try {
        OpenFunction(function.function());
    } catch (const std::exception &exception) {
        const QString message = QString::fromUtf8(exception.what());
        LogMessage(QStringLiteral("[TFlowGridCell.OnClick]") + message);
        GlobalUIService()->ShowInfo(message);
    }
}

TFlowGridCell *AddMainViewCells(QGridLayout *grid)
{
    for (int column = 0; column < 3; ++column) {
        auto *cell = new TFlowGridCell;
        cell->Cell.Framed = cell->Cell.Clickable = false;
        if (column == 0) {
            cell->Cell.Caption = QStringLiteral("常用功能");
            cell->Cell.OnDrawIcon = DrawTitleMark;
        }
        cell->Init();
        grid->addWidget(cell, 0, column);
    }
    TFlowGridCell *persons = nullptr;
    int place = 3;
    for (const FunctionCell &function : Table) {
        auto *cell = new TFlowGridCell(QString::fromLatin1(function.code));
        cell->Cell.Caption = QString::fromUtf8(function.caption);
        cell->Cell.IconName = QString::fromLatin1(function.icon);
        cell->Cell.OnDrawIcon = DrawIcon;
        cell->Cell.OnClick = [&function] { Click(function); };
        cell->Cell.Items.push_back(Detail(QString::fromUtf8(function.detail)));
        if (!persons) {
            persons = cell;
            cell->Cell.Items.push_back(CountLine(QStringLiteral("%d人身份验证未通过")));
            cell->Cell.Items.push_back(CountLine(QStringLiteral("%d人未报送")));
        }
        cell->Init();
        grid->addWidget(cell, place / 3, place % 3);
        ++place;
    }
    return persons;
}
