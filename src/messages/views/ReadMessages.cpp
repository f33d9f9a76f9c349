/*
 * Lists the messages that are read or dealt with, ten to a page, and opens the chosen one. The
 * constructor builds the condition fields, the grid and the pager and then loads once; the search
 * button runs the same load again with what the fields hold by then. Each load starts at page 1,
 * and the page number goes into the row numbers that CellText returns to the grid.
 */
#include "Lists.h"
#include "controls/fields/KRVComboBox.h"
#include "controls/fields/KRVDateEdit.h"
#include "controls/forms/ViewHelpers.h"
#include "frame/Dates.h"
#include "frame/services/AuthorityDate.h"

namespace {

// The types go unchanged from the item data into the query. They are separated by semicolons, so
// one choice can cover several: 异议申诉 asks for ZYSS and ZYSSFX.
struct TypeChoice {
    const char *caption;
    const char *types;
};
constexpr TypeChoice Types[] = {{"-请选择-", ""},     {"通知公告", "TZGG"},           {"异议申诉", "ZYSS;ZYSSFX"},
                                {"风险提示", "FXTS"}, {"线上询证", "XSXZ;QYSDSXSXZ"}, {"企业所得税核查", "QYSDSHC"}};

// What has been read or dealt with, month by month.
class TfrmReadMessages final : public TMessageList {
public:
    TfrmReadMessages() : TMessageList("frmReadMessages", 10, 10)
    {
        // Ten rows of 35 and 46 for the rest make 396. The 10 and the 35 must follow the page size
        // and the row height set in this constructor.
        constexpr int height = 44 + 10 * 35 + 2;
        setWindowTitle(QStringLiteral("历史消息列表"));
        // Must come before LoadReadMessages, which reads the three fields created here.
        AddConditions();
        m_grid = AddGrid(AddArea("pnlMessages", ""), "vstMessages", height);
        m_grid->SetRowHeight(35);
        m_titleColumn = 2;
        m_grid->SetColumns({TextColumn("序号", 60), TextColumn("消息类型", 150, "XXLX"), TitleColumn(),
                            TextColumn("发送时间", 170, "FBGXSJ"), TextColumn("状态", 90)});
        m_grid->SetAutoSizeColumn(m_titleColumn, 200);
        m_grid->OnGetText = [this](const TVSTCell &cell) { return CellText(cell); };
        ConnectGrid();
        auto *const line = new QHBoxLayout;
        line->addStretch();
        AddPages(line);
        m_layout->addLayout(line);
        LoadReadMessages();
    }

protected:
    void OpenRow(INoticeInfo &notice) override { OpenMessage(notice, notice.BT(), false, false, 0); }

private:
    void AddConditions()
    {
        auto *const line = new QHBoxLayout;
        m_layout->addLayout(line);
        const auto add = [&](const char *caption, const char *name, auto *field, int width) {
            field->setObjectName(QLatin1StringView(name));
            field->setMinimumWidth(width);
            line->addWidget(new QLabel(QString::fromUtf8(caption)));
            line->addWidget(field);
            return field;
        };
        m_month = add("时间", "edtMonth", new TKRVDateEdit, 130);
        m_month->SetCalendarMode(cmMonths);
        m_month->SetDateFmt(QStringLiteral("yyyy年mm月"));
        // The load at the end of the constructor already uses this date, so the list opens with
        // one month and not with all of them.
        m_month->SetDate(AuthorityDate());
        m_title = add("标题关键字", "edtTitle", new TKRVEdit, 160);
        m_type = add("类型", "cbxType", new TKRVComboBox, 150);
        for (const TypeChoice &type : Types)
            m_type->addItem(QString::fromUtf8(type.caption), QLatin1StringView(type.types));
        auto *const search = new TKRVSpeedButton(QStringLiteral("查询"));
        search->setObjectName(QStringLiteral("btnSearch"));
        line->addWidget(search);
        connect(search, &QAbstractButton::clicked, this, [this] {
            Handle("TfrmReadMessages.btnSearchClick", [this] {
                if (!HasWrongDate(this))
                    LoadReadMessages();
            });
        });
        SearchOnEnter(Body(), search);
    }

    void LoadReadMessages()
    {
        const Ref<INoticeQuery> query = GetNoticeManager()->NewNoticeQuery();
        query->SetISREAD(QStringLiteral("1"));
        query->SetCheckYXQ(true);
        query->SetCheckFSSJ(HasDate(m_month->Date())); // without a month: of all months
        query->SetFSSJ(m_month->Date().startOfDay());
        query->SetXXBT(m_title->text().trimmed());
        query->SetYXQQSort(QStringLiteral("1"));
        query->SetXXLXList(m_type->currentData().toString());
        Load(query.Get(), "[TfrmReadMessages.FormCreate]加载通知公告失败");
        // The new result can have fewer pages than the one before, so the page shown until now may
        // no longer exist.
        SetCurrentPage(1);
    }

    QString CellText(const TVSTCell &cell) const
    {
        const auto *const notice = As<INoticeInfo>(cell.Row);
        const QString type = notice->XXLX();
        switch (cell.Column) {
        case 0:
            // The number runs on across pages: the first row of page 3 gets (3 - 1) * 10 + 0 + 1 =
            // 21.
            return QString::number((m_page - 1) * 10 + cell.Index.row() + 1);
        case 1:
            return TypeCaption(type).isEmpty() ? type : TypeCaption(type);
        case 4:
            // TZGG, FXTS and types without a caption count as read; any other type counts as dealt
            // with.
            return type == u"TZGG" || type == u"FXTS" || TypeCaption(type).isEmpty() ? QStringLiteral("已读")
                                                                                     : QStringLiteral("已处理");
        default:
            return m_grid->PropertyText(cell);
        }
    }

    TKRVDateEdit *m_month;
    TKRVEdit *m_title;
    TKRVComboBox *m_type;
};

} // namespace

void ShowReadMessages()
{
    constexpr int width = 900;
    Handle("ShowReadMessages", [] { TfrmReadMessages().Show(width); });
}
