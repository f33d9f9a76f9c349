#include "controls/fields/IntelligentSearch.h"
#include "fixtures/PagesTest.h"

#include <QComboBox>

namespace {

class RoadTest : public PagesTest {
protected:
    // A row of occasional income through the item's own list.
    void FillIn(int person, const char *amount)
    {
        ClickCell(Reports(), 3, 6);
        Settle();
        ModalDriver user{
            [&](QWidget &form) {
                EXPECT_TRUE(Find<TIntelligentSearch>(form, "edtXM")->Pick(person));
                Find<QComboBox>(form, "cbbEdtSDXM")->setCurrentText("其他偶然所得");
                Find<QLineEdit>(form, "edtEdtSRE")->selectAll();
                QTest::keyClicks(Find<QLineEdit>(form, "edtEdtSRE"), amount);
                Click(form, "btnSave");
                form.close();
            },
            Says("新增成功"),
        };
        Click(Window(), "btn_Add");
        EXPECT_TRUE(user.Done());
        Click(Window(), "btnBack");
        Settle();
    }
    void Send()
    {
        const auto fetchNow = [](QWidget &countdown) {
            auto *const button = Find<QAbstractButton>(countdown, "btnFeedback");
            button ? button->click() : Says("the countdown")(countdown);
        };
        Do("btnSent", {fetchNow, Says("申报成功。")});
        EXPECT_EQ(Buttons(), QStringList({"获取反馈", "作废申报", "更正申报"}));
    }
    void UpdatePayment() { QTest::mouseClick(Find<QLabel>(Window(), "lblUpdate"), Qt::LeftButton); }
};

// The windows that take the clicks meant for the page below them.
class Blockers final : public QObject {
public:
    bool eventFilter(QObject *watched, QEvent *event) override
    {
        const auto *const window = event->type() == QEvent::Show ? qobject_cast<QWidget *>(watched) : nullptr;
        Count += window && window->isWindow() && window->isModal();
        return false;
    }

    int Count = 0;
};

} // namespace

TEST_F(RoadTest, FromTheFirstRowToTheLastAmendment)
{
    Open();
    SavePicture(Window(), "classified-empty");
    EXPECT_EQ(Text("lblSDYF"), "2024年05月");
    EXPECT_EQ(Line(Reports(), 3), "偶然所得|未填写|0|0.00|0.00|0.00|填写");
    FillIn(1, "1000");
    FillIn(2, "500");
    EXPECT_EQ(Line(Reports(), 3), "偶然所得|已填写|2|1500.00|300.00|300.00|填写  清除数据");
    SavePicture(Window(), "classified-income", true);
    Click(Window(), "btnTXFB");
    SavePicture(Window(), "classified-schedules");

    GoToSending();
    EXPECT_EQ(Line(Summary(), 0), "一般分类所得|2|1500.00|300.00|0.00|300.00|是");
    EXPECT_EQ(Buttons(), QStringList("发送申报"));
    SavePicture(Window(), "classified-sending", true);
    Send();
    EXPECT_TRUE(Memo().contains("申报反馈信息：申报成功。"));
    SavePicture(Window(), "classified-sent", true);
    UpdatePayment();
    EXPECT_EQ(Text("lblSbzt"), "申报成功,待缴款");
    EXPECT_TRUE(Memo().endsWith("缴款状态更新成功，请及时缴纳税款。"));

    Do("btnDelete", {Says("您确定要进行作废申报吗", Qt::Key_Escape)});
    Do("btnDelete", {Says("您确定要进行作废申报吗")});
    EXPECT_EQ(Text("lblSbzt"), "待申报");
    EXPECT_TRUE(Memo().contains("作废反馈信息：作废成功"));
    SavePicture(Window(), "classified-voided");

    Send();
    m_authority.PayTax(Declarations()->GetDeclareInfo()->SBXH());
    UpdatePayment();
    EXPECT_EQ(Text("lblSbzt"), "申报成功,缴款成功");
    Click(Window(), "btnTXBB");
    for (const auto *state : Window().findChildren<QLabel *>("lblMonthState")) // each step has one
        EXPECT_TRUE(!state->isVisible() || state->text() == "申报成功,缴款成功");
    EXPECT_TRUE(std::ranges::any_of(Window().findChildren<QLabel *>("lblMonthState"), &QLabel::isVisible));
    GoToSending();
    EXPECT_EQ(Buttons(), QStringList("更正申报"));

    Blockers later;
    Do("btnUpdate", {Says("是否确认要进行更正"), [&](QWidget &message) {
                         Says("已启动更正申报")(message);
                         qApp->installEventFilter(&later);
                     }});
    EXPECT_EQ(later.Count, 0) << "the user goes on at once";
    EXPECT_EQ(Text("lblSblx"), "更正申报");
    EXPECT_EQ(Buttons(), QStringList({"撤销更正", "发送申报"}));
    SavePicture(Window(), "classified-amendment");
    Click(Window(), "btnTXBB");
    FillIn(3, "300");
    EXPECT_EQ(Line(Reports(), 3), "偶然所得|已填写|3|1800.00|360.00|360.00|填写  清除数据");
    GoToSending();
    EXPECT_EQ(Line(Summary(), 0), "一般分类所得|3|1800.00|360.00|0.00|360.00|是");
    Do("btnCancel", {Says("撤销更正后")});
    EXPECT_EQ(Text("lblSbzt"), "申报成功,缴款成功");
    EXPECT_EQ(Line(Summary(), 0), "一般分类所得|2|1500.00|300.00|0.00|300.00|是");
    Click(Window(), "btnTXBB");
    EXPECT_EQ(Line(Reports(), 3), "偶然所得|已填写|2|1500.00|300.00|300.00|填写  清除数据");
}
