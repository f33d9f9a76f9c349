#include "controls/fields/IntelligentSearch.h"
#include "controls/fields/KRVDateEdit.h"
#include "fixtures/Desktop.h"
#include "fixtures/PagesTest.h"
#include "frame/services/ExcelService.h"
#include "interfaces/globals/IUserConfig.h"

#include <QCheckBox>
#include <QComboBox>
#include <QRadioButton>
#include <QScrollBar>
#include <QTemporaryDir>
#include <QTreeWidget>
#include <QUrlQuery>

namespace {

// A partnership whose two investors owe tax of the second quarter.
class BusinessPagesTest : public PagesTest {
protected:
    BusinessPagesTest()
    {
        const PracticeLogin login(lkAccount, PracticeLogin::OtherCompany, PracticeLogin::OwnerOfBoth);
        EXPECT_EQ(GetTaxNsrManager()->DownloadNsrItems("138000", nullptr), 0);
        m_authority.GoTo("2026-07-10");
        Window().resize(1366, 760);
    }

    QTreeView *Items() { return Grid("pnlVST"); }
    std::vector<std::string> Lines()
    {
        std::vector<std::string> lines;
        for (int row = 0; row < Items()->model()->rowCount(); ++row)
            lines.push_back(Line(Items(), row).toStdString());
        return lines;
    }
    static constexpr int Quarter = 2; // first of its rows: behind last year's settlement, which is owed as well
    void Tick(int row) { ClickCell(Items(), row, 0, 12); }
    // A list of messages that contains this text.
    static ModalDriver::Step Lists(const QString &text, const QString &button = QStringLiteral("确定"))
    {
        return [text, button](QWidget &report) {
            const auto *const list = report.findChild<QPlainTextEdit *>();
            const QString shown = list ? list->toPlainText() : report.windowTitle();
            EXPECT_TRUE(shown.contains(text)) << qPrintable(shown) << " instead of " << qPrintable(text);
            Presses(button)(report);
        };
    }
    // The tip about orders that aren't paid, which comes once a month.
    static ModalDriver::Step KnowsTip()
    {
        return [](QWidget &tip) {
            tip.findChild<QCheckBox *>()->setChecked(true);
            Presses("确定")(tip);
        };
    }
};

} // namespace

TEST_F(BusinessPagesTest, StandsInTheMenuOfWhoNeedsIt)
{
    const auto entries = [this](const char *djxh) {
        const PracticeLogin login(lkAccount, djxh, PracticeLogin::OwnerOfBoth);
        Open("300-02-01-00-00"); // the menu follows
        return Window().findChild<QTreeWidget *>()->findItems("缴税", Qt::MatchEndsWith | Qt::MatchRecursive).size();
    };
    EXPECT_EQ(entries("10213101000000000002"), 5) << "a heading and four ways to pay";
    EXPECT_EQ(entries("10213101000000000001"), 0);
}

TEST_F(BusinessPagesTest, PaysByAgreement)
{
    Open("300-15-01-00-00");
    EXPECT_THAT(Lines(),
                testing::ElementsAre(testing::EndsWith("|2025-01-01|2025-12-31|年度汇算清缴|正常申报|待缴款|2026-03-31|"
                                                       "1800.00|90.90|"),
                                     testing::_, testing::StartsWith("|陈芳|居民身份证|"), testing::_,
                                     testing::EndsWith("|2026-01-01|2026-06-30|预缴纳税申报|正常申报|待缴款|2026-07-15|"
                                                       "13500.00|0.00|"),
                                     testing::EndsWith("|4500.00|0.00|")));
    SavePicture(Window(), "business-agreement");
    Do("btnTaxPay", {Lists("请选择列表中需要缴款的记录。")});
    Tick(2);
    Tick(5);
    Do("btnTaxPay", {[](QWidget &report) {
           EXPECT_EQ(report.findChild<QPlainTextEdit *>()->toPlainText().trimmed().toStdString(),
                     "陈芳（2026-01-01至2026-03-31）已缴款，无需重复缴款。\n"
                     "高静强（2026-01-01至2026-06-30）未选择个人三方协议账户。");
           report.close();
       }});
    EXPECT_GT(Items()->horizontalScrollBar()->value(), 0) << "the accounts are in sight now";

    // One of two accounts has to be chosen, which leaves the ticks alone; who isn't paid is told with the outcome.
    Tick(2);
    ClickCell(Items(), 4, 2);
    ClickCell(Items(), 4, 12);
    auto *const accounts = Items()->findChild<QComboBox *>();
    ASSERT_TRUE(accounts);
    accounts->setCurrentText("中国工商银行-6222021001000000073");
    QTest::keyClick(accounts, Qt::Key_Return);
    EXPECT_THAT(Lines()[4], testing::EndsWith("|中国工商银行-6222021001000000073"));
    const int pressed = QTest::lastMouseTimestamp;
    Do("btnTaxPay",
       {Lists("高静强（2026-01-01至2026-06-30）未选择个人三方协议账户。\n陈芳（2026-01-01至2026-06-30）缴款成功。")});
    EXPECT_THAT(Lines()[4], testing::HasSubstr("|缴款成功|"));
    {
        const ModalDriver nobody{};
        QTest::lastMouseTimestamp = pressed + 100; // it was pressed while the first one was at work
        const QWidget *const pay = Find<QWidget>(Window(), "btnTaxPay"); // the other half of a double click
        QTest::mouseClick(Window().windowHandle(), Qt::LeftButton, {}, pay->mapTo(&Window(), pay->rect().center()));
        EXPECT_TRUE(nobody.Done());
    }

    Find<TKRVDateEdit>(Window(), "dtFrom")->setText("2025.1");
    Do("btnQuery", {});
    EXPECT_EQ(Find<TKRVDateEdit>(Window(), "dtTo")->CustomedHintText(), "税款所属期起止必须为同一年度");
    Find<TKRVDateEdit>(Window(), "dtTo")->setText("2025.12");
    m_authority.Fail("NM001", {.kind = Failure::Refused, .errorMessage = "系统维护中"});
    Do("btnQuery", {Says("未能获取缴款信息：系统维护中", Qt::Key_Escape)});
    EXPECT_EQ(Lines().size(), 6) << "the list stays as it was";
    QTest::keyClick(Find<TKRVDateEdit>(Window(), "dtTo"), Qt::Key_Return);
    EXPECT_EQ(Window().focusWidget()->objectName(), "btnQuery") << "not the next one, which clears the conditions";
    EXPECT_EQ(Lines().size(), 11) << "eight paid quarters, and all that is owed";
    EXPECT_LE(Find<QWidget>(Window(), "pnlSearchPanel")->parentWidget()->minimumSizeHint().width(), 960);
}

TEST_F(BusinessPagesTest, PrintsVouchers)
{
    const Desktop desktop;
    Run("DELETE FROM KRV_NSRJCXXZB WHERE XM='高静强'"); // still an investor who can pay at the bank
    GetTaxNsrManager()->ReSet();
    Open("300-15-02-00-00");
    ASSERT_EQ(Lines().size(), 4);
    EXPECT_THAT(Lines()[3], testing::StartsWith("|高静强|||2026-01-01|"));
    SavePicture(Window(), "business-voucher");
    Tick(Quarter);
    Tick(Quarter + 1);
    Do("btnDYJSPZ", {KnowsTip()});
    const QString file = desktop.Address().toLocalFile();
    ASSERT_TRUE(GetExcelService()->Open(file)) << file.toStdString();
    EXPECT_EQ(GetExcelService()->Sheets()->Count(), 2);

    Tick(0);
    Do("btnDYJSPZ", {Lists("“不予加收滞纳金申请”", "取消")});
}

// A code that nobody has used keeps its tax from being paid until it is void.
TEST_F(BusinessPagesTest, ShowsACodeForThePhone)
{
    const auto leaves = [](QWidget &preview) {
        SavePicture(preview, "business-code");
        Presses("支付未完成")(preview);
    };
    Open("300-15-05-00-00");
    Tick(Quarter);
    Do("btnSCEWM", {[](QWidget &tip) { tip.close(); }}); // which orders nothing
    Do("btnSCEWM", {KnowsTip(), Lists("二维码已生成，请在30分钟内扫码支付。"), leaves});
    Tick(Quarter);
    Do("btnSCEWM", {Lists("陈芳（2026-01-01至2026-06-30）已有未完成的缴款")});
    Do("btnOrde",
       {[this](QWidget &dialog) {
            Settle();
            auto *const orders = dialog.findChild<QTreeView *>();
            EXPECT_THAT(Line(orders, 0).toStdString(), testing::StartsWith("|1|预缴纳税申报|33101"));
            SavePicture(dialog, "business-orders");
            Click(dialog, "btnZF");
            auto *const name = Find<QLineEdit>(dialog, "edtXM");
            name->setText("高");
            QTest::keyClick(name, Qt::Key_Return);
            EXPECT_EQ(orders->model()->rowCount(), 0);
            name->setText("陈");
            QTest::keyClick(name, Qt::Key_Return);
            ClickCell(orders, 0, 0, 12);
            Click(dialog, "btnZF");
            EXPECT_EQ(orders->model()->rowCount(), 0);
            dialog.close();
        },
        Says("请选择需要作废的记录。"), Says("确认需要作废选中的电子税票吗？"), Lists("作废成功。")});
    Tick(Quarter);
    Do("btnSCEWM", {Lists("二维码已生成，请在30分钟内扫码支付。"), leaves});
}

TEST_F(BusinessPagesTest, PaysByUnionPay)
{
    const Desktop desktop;
    Open("300-15-04-00-00");
    SavePicture(Window(), "business-unionpay");
    Tick(Quarter);
    Tick(Quarter + 1);
    Do("btnTaxPay", {Says("当前缴款方式不支持批量缴款，请选择一笔待缴款记录。")});
    Tick(Quarter + 1);
    Do("btnTaxPay", {KnowsTip(), Presses("支付完成"), Lists("缴款状态为【待缴款】，请先缴款后再获取反馈。")});
    EXPECT_EQ(desktop.Address().path(), "/dkdj/api/scjy/yljkPage");

    m_authority.Later(31); // the order has run out, which the page finds out by itself
    Tick(Quarter);
    Do("btnTaxPay",
       {[&](QWidget &question) {
            const QString order = QUrlQuery(desktop.Address()).queryItemValue("content");
            const QString number = m_authority.Document("payorder", order)["dzsphm"].toString();
            EXPECT_TRUE(m_authority.PayAtCounter(number, "13500").contains("已缴款"));
            Presses("支付完成")(question);
        },
        Lists("陈芳[居民身份证:310115197501250003]缴款状态为【缴款成功】。")});
    EXPECT_EQ(Lines().size(), 3);
}

// Records are asked for once, and filtered by investor here.
TEST_F(BusinessPagesTest, ShowsWhatWasPaid)
{
    Open("300-15-03-00-00");
    Do("btnQuery", {});
    EXPECT_EQ(Lines().size(), 2);
    auto *const name = Find<TIntelligentSearch>(Window(), "edtXM");
    EXPECT_TRUE(name->Pick("陈芳[00005]"));
    EXPECT_EQ(name->text() + Find<TIntelligentSearch>(Window(), "edtZZHM")->text(), "陈芳310115197501250003");
    m_authority.Fail("NM006", {.kind = Failure::Refused, .errorMessage = "asked again"});
    Do("btnQuery", {});
    SavePicture(Window(), "business-records");
    EXPECT_EQ(Lines().size(), 1);
    Do("btnClear", {});
    Do("btnQuery", {});
    EXPECT_EQ(Lines().size(), 2);

    const QTemporaryDir folder;
    Do("btnWSZMKJ", {Says("请先勾选需要开具完税证明的记录。")});
    Tick(0);
    Do("btnWSZMKJ",
       {Says("确认需要对选中的记录开具完税证明吗？"), Lists("完税证明开具成功。"),
        [&](QWidget &dialog) {
            dynamic_cast<QFileDialog &>(dialog).setDirectory(folder.path());
            QMetaObject::invokeMethod(&dialog, "accept");
        },
        Says("完税证明已保存到指定目录，请自行获取。")});
    const QStringList days = QDir(folder.path()).entryList(QDir::Dirs | QDir::NoDotAndDotDot);
    ASSERT_EQ(days, QStringList("经营所得个人所得税完税证明_" + QDate::currentDate().toString("yyyyMMdd")));
    EXPECT_EQ(QDir(folder.filePath(days.front())).entryList(QDir::Files).size(), 1);
}

// Small companies may wait with all of it; who declines has to say why, and so has who pays before the new deadline.
TEST_F(BusinessPagesTest, AsksAboutTheDeferral)
{
    const auto declines = [](const char *reason) {
        return [reason](QWidget &dialog) {
            SavePicture(dialog, "business-delay");
            EXPECT_TRUE(Find<QLabel>(dialog, "lblHint")->text().contains("制造业小微企业，并选择享受"));
            Find<QRadioButton>(dialog, "rbDecline")->click();
            Find<QComboBox>(dialog, "cbxReason")->setCurrentText(reason);
            Click(dialog, "btnOK");
            dialog.close();
        };
    };
    m_authority.GoTo("2022-04-10");
    Open("300-15-02-00-00");
    ASSERT_EQ(Lines().size(), 4);
    Tick(Quarter);
    Do("btnDYJSPZ",
       {[](QWidget &dialog) {
            Click(dialog, "btnOK");
            Find<QRadioButton>(dialog, "rbEnjoy")->click();
            Click(dialog, "btnOK");
        },
        Says("请确认是否享受该政策。"), Lists("延缓缴纳6000.00元，缴税期限延至2023-02-15。")});
    EXPECT_THAT(Lines(), testing::Contains(testing::EndsWith("|2023-02-15|6000.00|0.00")));

    const Desktop desktop;
    Tick(Quarter);
    Do("btnDYJSPZ",
       {[](QWidget &dialog) {
            SavePicture(dialog, "business-early");
            Find<QRadioButton>(dialog, "rbYes")->click();
            Find<QPlainTextEdit>(dialog, "mmoReason")->setPlainText("提前办理注销手续");
            Click(dialog, "btnOK");
            Find<QPlainTextEdit>(dialog, "mmoReason")->setPlainText("公司提前办理注销手续");
            Click(dialog, "btnOK");
        },
        Says("请输入至少10个汉字的提前缴纳原因说明。"), KnowsTip()});
    EXPECT_FALSE(desktop.Address().isEmpty());

    Tick(Quarter + 1);
    Do("btnDYJSPZ", {declines("其他"), Says("请输入至少10个汉字的不享受原因说明。")});
    const QUrl before = desktop.Address();
    Do("btnDYJSPZ", {declines("不是制造业")});
    EXPECT_NE(desktop.Address(), before);
    Tick(Quarter + 1);
    Do("btnDYJSPZ", {}); // nobody asks again
}

// A medium company defers a half, and should pay the other one first.
TEST_F(BusinessPagesTest, NamesWhatIsDueEarlier)
{
    m_authority.GoTo("2022-04-10");
    Open("300-15-04-00-00");
    QJsonObject business = m_authority.Document("business", PracticeLogin::OtherCompany);
    const auto setSize = [&](const char *size) {
        business["qyhxlxDm"] = size;
        m_authority.SetDocument("business", PracticeLogin::OtherCompany, PracticeLogin::OtherCompany, business);
    };
    setSize("000000000050"); // a large one, which can't defer anything
    Tick(Quarter);
    Do("btnTaxPay", {Lists("请选择列表中需要缴款的记录。")});
    setSize("000000000051");
    Do("btnTaxPay",
       {[](QWidget &dialog) {
            EXPECT_TRUE(Find<QLabel>(dialog, "lblHint")->text().contains("制造业中型企业"));
            Find<QRadioButton>(dialog, "rbEnjoy")->click();
            Click(dialog, "btnOK");
        },
        Lists("延缓缴纳3000.00元")});
    ASSERT_EQ(Lines().size(), 5);
    EXPECT_THAT(Lines()[3], testing::EndsWith("|2023-02-15|3000.00|0.00"));
    Tick(Quarter + 1);
    Do("btnTaxPay", {[](QWidget &dialog) {
           EXPECT_TRUE(Find<QLabel>(dialog, "lblHint")->text().contains("建议您先勾选未享受缓缴政策的税款"));
           Find<QRadioButton>(dialog, "rbNo")->click();
           Click(dialog, "btnOK");
       }});
    EXPECT_EQ(Lines().size(), 5);
}
