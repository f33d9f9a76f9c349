/*
 * Shows a risk warning: a guide for one of two kinds, the persons concerned, and a button that
 * saves them as a workbook. ShowRisk takes the kind from the JSON details and turns unknown kinds
 * away; the dialog then fetches its rows shortly after it has appeared. The fetched items stay in
 * m_items, and ShowRows picks from them those of the chosen month into m_rows, which both the grid
 * and the workbook follow. One table of columns per kind drives the two outputs. Closing marks the
 * message as read if it came with an id and its rows were loaded.
 */
#include "Dialogs.h"
#include "Lists.h"
#include "MessageDialog.h"
#include "controls/fields/KRVComboBox.h"
#include "controls/forms/Exported.h"
#include "controls/grid/FetchList.h"
#include "frame/Dates.h"
#include "frame/ParamText.h"
#include "frame/services/ExcelService.h"
#include "interfaces/messages/INoticeInfo.h"
#include "interfaces/messages/IRiskItems.h"
#include "interfaces/spreadsheet/IExcelSheet.h"

#include <QJsonDocument>
#include <QTimer>

#include <span>

namespace {

const QString Unverified = QStringLiteral("10300100"); // persons whose identity could not be verified
const QString Departed = QStringLiteral("10300200"); // wages of persons who had left
const QString AllMonths = QStringLiteral("－请选择－");

constexpr char UnverifiedGuide[] =
    "您单位报送的人员信息中存在身份验证不通过的人员，请尽快根据员工真实身份信息在【人员信息采集】菜单中及时修改并报送，"
    "具体修改方法如下：\n"
    "1、系统存在与下列名单信息一致的人员。如果【身份验证状态】为【待验证】，则先报送人员，成功后，再将身份信息修改正确"
    "；"
    "如果【身份验证状态】为【验证不通过】，则直接将身份信息修改正确。\n"
    "2、系统不存在与错误信息一致的人员。先按错误信息采集并报送成功，再将身份信息修改正确。\n"
    "身份信息修改正确后，需要重新报送，直至【身份验证状态】为【验证通过】。以下两种场景请前往办税服务厅处理。\n"
    "1、信息错误的人员在系统中已按正确的身份信息重新采集并报送成功（做并档处理）。\n"
    "2、验证不通过的人员，身份信息确实与证件一致（做特殊采集处理）。";
constexpr char DepartedGuide[] =
    "您单位存在员工离职后继续被您预扣预缴的疑点信息，请进行自查核实。对于已离职后继续被您错误扣缴申报的数据需"
    "进行更正删除。目前系统已支持批量导入删除，具体方法如下：\n"
    "1、疑点数据存在多个属期的，请从最早属期开始逐期更正。\n"
    "2、请先【保存】名单，再从首页切换税款所属月份到疑点数据所属的税款所属月份。\n"
    "3、进入对应申报表菜单，在【申报表报送】中启动【更正申报】。\n"
    "4、在【收入及减除填写】中选择对应所得项目，通过【更多操作】的【批量导入删除】功能删除疑点数据后重新报送。\n"
    "5、疑点数据不在客户端申报数据中的，经核实确实申报成功过的，请前往办税服务厅办理更正申报。\n"
    "6、如果员工在【人员信息采集】中仍是【在职】状态，请进行离职处理并进行报送。";

// A column of the list, with its heading in the workbook when that differs. Derived values come by a getter.
struct RiskColumn {
    const char *caption;
    const char *property; // sorts the list
    int width;
    // When set, it gives the text while the list is still sorted by property: 税款所属月份 shows
    // GetSKSSYF but sorts by skssqq. Without it the text is the value of property.
    QString (IRiskItem::*derived)() const = nullptr;
    const char *heading = nullptr;
    bool isAmount = false;
    // BuildGrid skips such a column and Save writes it, so its width has no effect.
    bool isOnlyExported = false;
};
constexpr RiskColumn PersonColumns[] = {{"姓名", "nsrxm", 150},
                                        {"证件类型", "zjlxmc", 130},
                                        {"证件号码", "zjhm", 200},
                                        {"国籍（地区）", "gjhdqmc", 200, nullptr, "国籍(地区)"}};
// The order holds for grid and workbook, but the places differ after 自然人档案号, which the grid leaves
// out: 税款所属月份 is column 4 in the grid and column 5 in the workbook, counted from the number column
// as 0.
constexpr RiskColumn WageColumns[] = {{"姓名", "nsrxm", 100},
                                      {"证件类型", "zjlxmc", 110},
                                      {"证件号码", "zjhm", 180},
                                      {"自然人档案号", "zrrdah", 0, nullptr, nullptr, false, true},
                                      {"税款所属月份", "skssqq", 110, &IRiskItem::GetSKSSYF},
                                      {"申报表类型", "yzpzzlDm", 170, &IRiskItem::GetSBBMC},
                                      {"所得项目", "sdxmmc", 120},
                                      {"本期收入", "bqsr", 100, nullptr, nullptr, true},
                                      {"应补（退）税额", "ybtse", 120, nullptr, "应补(退)税额", true},
                                      {"申报日期", "sbrq", 110}};

// Grid and workbook both take their texts from here, so what is saved reads like what is shown.
QString TextOf(const IRiskItem &item, const RiskColumn &column)
{
    return column.derived ? (item.*column.derived)() : item.GetPropValueByName(QLatin1StringView(column.property));
}

class Tfrm_RiskInfo final : public TMessageDialog {
public:
    // With an id the message is marked read here.
    Tfrm_RiskInfo(const QString &kind, const QString &title, const QString &sendTime, qint64 id, bool confirmNote)
        : TMessageDialog("frm_RiskInfo"), m_kind(kind), m_id(id), m_confirmNote(confirmNote),
          m_sent(StrToDateTimeDefEx(sendTime, QDateTime::currentDateTime()).date()), m_columns(ColumnsOf(kind))
    {
        constexpr int height = 240;
        const bool isPersons = kind == Unverified;
        setWindowTitle(QStringLiteral("【风险提示】  %1（%2）").arg(title, sendTime));
        CloseButton()->hide();
        QWidget *const area = AddArea(isPersons ? "pnlBTG" : "pnlMY", "");
        AddText(area, QString::fromUtf8(isPersons ? UnverifiedGuide : DepartedGuide));
        auto *const line = new QHBoxLayout;
        LayoutOf(area)->addLayout(line);
        line->addWidget(new QLabel(isPersons ? QStringLiteral("身份信息验证不通过的人员名单如下：")
                                             : QStringLiteral("人员名单如下：")));
        line->addStretch();
        // The field exists for both kinds, as LoadRows and ShowRows use it without asking. For
        // unverified persons it gets no place in the layout and has to be hidden.
        m_month->setVisible(!isPersons);
        if (!isPersons) {
            line->addWidget(new QLabel(QStringLiteral("税款所属月份：")));
            line->addWidget(m_month);
            m_month->setObjectName(QStringLiteral("cbxSKSSYF"));
            m_month->setMinimumWidth(140);
            connect(m_month, &QComboBox::currentIndexChanged, this,
                    [this] { Handle("Tfrm_RiskInfo.cbxSKSSYFChange", [this] { ShowRows(); }); });
        }
        m_grid = AddGrid(area, "vstRisk", height);
        BuildGrid();
        auto *const save = AddButton("btnSave", QStringLiteral("保存"), TKRVSpeedButton::mbkClose);
        connect(save, &QAbstractButton::clicked, this,
                [this] { Handle("Tfrm_RiskInfo.btnSaveClick", [this] { Save(); }); });
        auto *const confirm = AddButton("btnClose", QStringLiteral("确定"));
        confirm->setDefault(true);
        // Goes through reject like the Escape key, so the note and the marking as read can't be
        // passed by.
        connect(confirm, &QAbstractButton::clicked, this, &QDialog::reject);
    }

    bool IsLoaded() const { return m_isLoaded; }

    void reject() override // there is only one way out
    {
        // From the first show event until the rows are there the window can't be closed, as the
        // delayed load still works with its members.
        if (m_isLoading)
            return;
        if (m_confirmNote)
            ShowInfo(
                QStringLiteral("您已确认收到该消息通知，请及时处理。如需再次查看内容，请从右上角【消息中心】中进入。"));
        // An id of -1 stands for no id. When the rows could not be loaded the message stays
        // unread, since the user hasn't seen the list.
        if (m_id != -1 && m_isLoaded)
            Handle("Tfrm_RiskInfo.DoSaveNotice", [this] { MarkRead(); });
        TMessageDialog::reject();
    }

protected:
    void showEvent(QShowEvent *event) override
    {
        constexpr int moment = 50; // the window is there before it works
        TMessageDialog::showEvent(event);
        // The exchange sets the flag and tells whether it was set before, so a second show event
        // during the delay starts no second load. After a failed load both flags are false, and
        // the next show event tries again.
        if (m_isLoaded || std::exchange(m_isLoading, true))
            return;
        QTimer::singleShot(moment, this, [this] {
            setEnabled(false);
            Handle("Tfrm_RiskInfo.InitDataList", [this] { LoadRows(); });
            // Has to come before setFocus below, because a disabled widget doesn't take the focus.
            setEnabled(true);
            m_isLoading = false;
            m_grid->Main()->setFocus();
        });
    }

private:
    // The span refers to constant tables that outlive the dialog. Any kind but Unverified gets the
    // wage columns; ShowRisk lets only Departed through besides.
    static std::span<const RiskColumn> ColumnsOf(const QString &kind)
    {
        if (kind == Unverified)
            return PersonColumns;
        return WageColumns;
    }

    void BuildGrid()
    {
        m_grid->Columns.Add({.Caption = QStringLiteral("序号"), .Width = 60, .Fixed = true, .SortType = stNone});
        for (const RiskColumn &column : m_columns) {
            if (column.isOnlyExported)
                continue;
            // Keeps the address of the table entry, so the loop must go by reference. Entry n of
            // m_shown belongs to grid column n + 1, as the row number takes column 0.
            m_shown << &column;
            // The entry is in m_shown already, so a size of 1 means the first one: the name stays
            // fixed next to the row number.
            m_grid->Columns.Add({.Caption = QString::fromUtf8(column.caption),
                                 .PropName = QLatin1StringView(column.property),
                                 .Width = column.width,
                                 .Alignment = column.isAmount ? Qt::AlignRight : Qt::AlignLeft,
                                 .Fixed = m_shown.size() == 1,
                                 .SortType = column.isAmount ? stNumber : stText});
        }
        m_grid->BuildColumns();
        // With the row number in column 0 the size is the index of the last column: four shown
        // entries make it column 4.
        m_grid->SetAutoSizeColumn(static_cast<int>(m_shown.size()), m_shown.last()->width);
        m_grid->SetAllowSort(true);
        m_grid->OnGetText = [this](const TVSTCell &cell) {
            return cell.Column == 0 ? QString::number(cell.Index.row() + 1)
                                    : TextOf(*As<IRiskItem>(cell.Row), *m_shown[cell.Column - 1]);
        };
        // Sorts the items themselves and then filters them again. The month stays chosen, and a
        // workbook saved afterwards has the new order.
        m_grid->OnSort = [this](TVSTColumn &column, bool ascending) {
            As<ISortIntf>(m_items.Get())->Sort(column.PropName, ascending);
            ShowRows();
        };
    }

    void LoadRows()
    {
        INoticeManager *const manager = GetNoticeManager();
        // After a failure m_isLoaded stays false; reject then leaves the message unread, and
        // ShowRisk returns false.
        if (!FetchList(*m_grid, QStringLiteral("疑点信息"), QStringLiteral("未查询到疑点信息。"),
                       manager->GetErrorInfo(), [&] { return manager->OpenRisk(m_kind, m_items, ProgressWindow()); }))
            return;
        // The months come as one text with commas and SetItems gets them as lines. The entry for
        // all months is put in front afterwards, so that index 0 can be chosen whatever the list
        // holds.
        m_month->SetItems(m_items->GetSKSSYFList().replace(u',', QStringLiteral("\r\n")));
        m_month->insertItem(0, AllMonths);
        m_month->setCurrentIndex(0);
        m_isLoaded = true;
        // Needed although the month was just set: for unverified persons no handler is connected
        // to the field.
        ShowRows();
    }

    void ShowRows()
    {
        const QString month = m_month->currentText();
        // The same items go into two lists, one in the type the grid takes and one for Save. Both
        // hold plain pointers, so m_items must keep the items for as long as they are shown.
        std::vector<IBusinessObject *> rows;
        m_rows.clear();
        for (int index = 0; index < m_items->GetCount(); ++index) {
            IRiskItem *const item = m_items->GetItem(index);
            // The month is compared as text with what GetSKSSYF returns, so the entries of the
            // field must be written the same way. Unverified persons are listed whatever the field
            // says.
            if (m_kind == Unverified || month == AllMonths || item->GetSKSSYF() == month) {
                rows.push_back(item);
                m_rows << item;
            }
        }
        m_grid->SetRows(rows);
    }

    void Save()
    {
        // The file name carries the day the message was sent, not the day of saving: 5 March 2024
        // gives 2024-03-05.
        const QString day = m_sent.toString(Qt::ISODate);
        QString fileName =
            (m_kind == Unverified ? QStringLiteral("身份验证不通过人员名单_%1") : QStringLiteral("身份冒用疑点信息_%1"))
                .arg(day);
        if (!AskExportFile(fileName, QStringLiteral("保存"), QStringLiteral("所有文件(*.xls)|*.xls"),
                           QStringLiteral(".xls")))
            return;
        IExcelService *const excel = GetExcelService();
        excel->Reset();
        IExcelSheet *const sheet = excel->ActiveSheet();
        // Cells are addressed by column first, then row. Row 0 has the headings and column 0 the
        // numbers, so the third person stands in row 3 with the number 3.
        sheet->Cells()->WriteText(0, 0, QStringLiteral("序号"));
        for (int row = 0; row < m_rows.size(); ++row)
            sheet->Cells()->WriteInteger(0, row + 1, row + 1);
        // Runs over m_columns and not m_shown, as the columns that are only exported belong here
        // too. The rows are those of the chosen month.
        for (size_t index = 0; index < m_columns.size(); ++index) {
            const RiskColumn &column = m_columns[index];
            const int place = static_cast<int>(index) + 1;
            sheet->Cells()->WriteText(place, 0, QString::fromUtf8(column.heading ? column.heading : column.caption));
            for (int row = 0; row < m_rows.size(); ++row)
                sheet->Cells()->WriteText(place, row + 1, TextOf(*m_rows[row], column));
            sheet->FitColumnWidth(place);
        }
        if (excel->SaveAs(fileName))
            ShowExported(fileName, QStringLiteral("保存成功。"));
        else
            ShowInfo(QStringLiteral("保存失败。"));
    }

    // Looks the message up among the unread ones of type FXTS and saves it alone in a new list. If
    // it isn't among them, nothing is saved. Failures are only logged, so they don't keep the
    // dialog from closing.
    void MarkRead() const
    {
        INoticeManager *const manager = GetNoticeManager();
        const Ref<INoticeQuery> query = manager->NewNoticeQuery();
        query->SetISREAD(QStringLiteral("0"));
        query->SetXXLX(QStringLiteral("FXTS"));
        Ref<INoticeInfos> unread;
        if (manager->LoadNotices(query.Get(), unread) != 0)
            return LogMessage(QStringLiteral("[Tfrm_RiskInfo.DoSaveNotice]加载通知公告失败"));
        const Ref<INoticeInfo> notice = unread->Get(unread->IndexOfID(m_id));
        if (!notice)
            return;
        notice->SetISREAD(1);
        notice->SetREADTIME(QDateTime::currentDateTime().toString(u"yyyy-MM-dd hh:mm:ss"));
        const Ref<INoticeInfos> changed = manager->NewNoticeInfos();
        changed->Add(notice.Get());
        if (manager->SaveNotices(changed.Get()) != 0)
            LogMessage(QStringLiteral("[Tfrm_RiskInfo.DoSaveNotice]保存通知公告已读状态失败"));
    }

    const QString m_kind;
    const qint64 m_id;
    const bool m_confirmNote;
    const QDate m_sent;
    const std::span<const RiskColumn> m_columns;
    QList<const RiskColumn *> m_shown;
    TKRVComboBox *m_month = new TKRVComboBox(this);
    TVSTGridViewer *m_grid;
    Ref<IRiskItems> m_items = GetNoticeManager()->NewRiskItems();
    QList<IRiskItem *> m_rows; // as shown
    bool m_isLoading = false;
    bool m_isLoaded = false;
};

bool ShowRisk(const QString &details, const QString &title, const QString &sendTime, qint64 id, bool confirmNote)
{
    // Going through a variant accepts the kind as a JSON number as well as a text: 10300100 and
    // "10300100" give the same string. Details that are no valid JSON give an empty kind.
    const QString kind = QJsonDocument::fromJson(details.toUtf8())["YDLXXL"].toVariant().toString();
    bool isLoaded = true;
    // Without a kind there is nothing to show, and this counts as success.
    if (kind.isEmpty())
        return isLoaded;
    Handle("ShowFXTSInfo", [&] {
        // Set before any work, so that each early way out of the block reports a failure.
        isLoaded = false;
        if (kind != Unverified && kind != Departed)
            return ShowInfo(QStringLiteral("疑点类型不正确！"));
        Tfrm_RiskInfo dialog(kind, title, sendTime, id, confirmNote);
        dialog.Show(kind == Unverified ? 960 : 1240); // with all columns
        isLoaded = dialog.IsLoaded();
    });
    return isLoaded;
}

} // namespace

bool ShowFXTSInfo(const QString &details, const QString &caption, const QString &sendTime, bool confirmNote)
{
    // The type's caption is cut out of the title because the window title has its own. With -1 as
    // the id this dialog doesn't mark the message as read.
    return ShowRisk(details, QString(caption).remove(TypeCaption(QStringLiteral("FXTS"))), sendTime, -1, confirmNote);
}

bool ShowRiskInfoFunc(const QString &params)
{
    const auto value = [&](const char *name) { return GetParamText(params, QLatin1StringView(name)); };
    bool isNumber = false;
    // The flag is needed because toLongLong returns 0 for a text that is no number, and 0 would
    // pass for an id.
    const qint64 id = value("id").toLongLong(&isNumber);
    return ShowRisk(value("ywkzzd"), value("bt"), value("sj"), isNumber ? id : -1, true);
}
