#include "Requests.h"
#include "controls/forms/CustomedViewer.h"
#include "fixtures/PagesTest.h"
#include "interfaces/host/IHostKit.h"
#include "interfaces/host/PortalExports.h"
#include "platform/system/Paths.h"

#include <QTextBrowser>

namespace {

class GatewayTest : public PagesTest {
protected:
    static void Portal(const char *entry, QString parameters)
    {
        const auto open = reinterpret_cast<PortalEntry>(ModuleLoader::FindExport("PortalView", entry));
        ASSERT_TRUE(open) << entry;
        open(0, 0, parameters);
        Settle();
    }
    QWidget *Wrapper()
    {
        for (QWidget *widget : Window().findChildren<QWidget *>()) {
            if (widget->inherits("Tfrm_DKDJWarpedCustom"))
                return widget;
        }
        return nullptr;
    }
};

// A view that lets nobody close it until it is told to.
class Stubborn final : public Tfrm_CustomedViewer {
public:
    bool CanClose() override { return mayClose; }
    bool mayClose = false;
};

// A step of the ModalDriver that reads the box and closes it.
ModalDriver::Step Reads(QString &text)
{
    return [&text](QWidget &box) {
        for (const QLabel *label : box.findChildren<QLabel *>())
            text += label->text();
        for (const QPlainTextEdit *memo : box.findChildren<QPlainTextEdit *>())
            text += memo->toPlainText();
        for (const QTextEdit *memo : box.findChildren<QTextEdit *>())
            text += memo->toPlainText();
        box.close();
    };
}

} // namespace

TEST_F(GatewayTest, AnswersEveryRequest)
{
    const struct {
        QByteArray request;
        const char *failure;
    } cases[] = {
        {"no JSON", "请求报文格式有误。"},
        {"", "请求报文格式有误。"},
        {R"({"data":{"funcode":"PublicIntf.InfoDialog","params":"!!!!"}})", "请求参数格式有误。"},
        {R"({"data":{"funcode":"LoadObjects"}})", "对应类未定义。"},
        {R"({"data":{"funcode":"Other.Operation"}})", "Other对应类未定义。"},
        {R"({"data":{"funcode":"taxxsgmanager.deleteLater"}})", "TTaxXSGManager.deleteLater功能未实现。"},
        {R"({"data":{"funcode":"TAXXSGMANAGER.querypzb"}})", "数据字典类型代码[]未定义。"},
    };
    for (const auto &test : cases) {
        SCOPED_TRACE(test.request.toStdString());
        const Reply reply = Send(test.request);
        EXPECT_EQ(reply.Failure(), test.failure);
        EXPECT_EQ(reply.All()["messageCode"], "99999999");
        EXPECT_EQ(reply.All()["zipTag"], false);
    }
    EXPECT_TRUE(Call("TaxXSGManager.gotoPayTaxView").IsGood()) << "nothing to offer is no failure";

    // Characters that GBK lacks reach the user, and come back from the register.
    QString shown;
    ModalDriver user{Reads(shown)};
    const QByteArray request =
        R"({"data":{"funcode":"PublicIntf.InfoDialog","params":"eyJtZXNzYWdlIjoi5L2g5aW977yM8KytuCJ9"}})";
    EXPECT_TRUE(Send(request).IsGood());
    EXPECT_TRUE(user.Done());
    EXPECT_THAT(shown.toStdString(), testing::HasSubstr("你好，𬭸"));
    Run("UPDATE KRV_NSRJCXXZB SET XM='𬭸' WHERE NSRID=?", {Person(0)});
    GetTaxNsrManager()->ReSet();
    EXPECT_THAT(Call("TaxXSGManager.QueryNsrInfos").text.toStdString(), testing::HasSubstr(R"("XM":"\ud872\udf78")"));
}

// Pages ask the user through the program's own windows. Who cancels has chosen nothing, and that is no failure.
TEST_F(GatewayTest, AsksTheUserForPages)
{
    const QTemporaryDir folder;
    const QString file = folder.filePath("list.xls");
    const auto ask = [](const char *operation, const QJsonObject &params,
                        std::initializer_list<ModalDriver::Step> steps) -> QJsonValue {
        ModalDriver user(steps);
        const Reply reply = Call(QString("PublicIntf.") + operation, params);
        EXPECT_TRUE(user.Done()) << operation;
        EXPECT_TRUE(reply.IsGood()) << operation;
        return reply.All().value("data");
    };
    const auto cancel = [](QWidget &dialog) { dialog.close(); };
    const QJsonObject save{{"defaultFilename", folder.filePath("list")}, {"defaultExt", "xls"}};
    const QJsonObject question{{"message", "是否继续？"}};
    EXPECT_TRUE(ask("SaveAsDialog", save, {cancel}).isUndefined());
    EXPECT_EQ(ask("SaveAsDialog", save, {[](QWidget &dialog) { QMetaObject::invokeMethod(&dialog, "accept"); }}),
              (QJsonObject{{"filename", file}}));
    QFile existing(file);
    ASSERT_TRUE(existing.open(QIODevice::WriteOnly));
    existing.close();
    EXPECT_TRUE(ask("SaveAsDialog", save, {Picks(file), cancel}).isUndefined()) << "it would be replaced";
    EXPECT_TRUE(ask("OpenDialog", {}, {cancel}).isUndefined());
    EXPECT_EQ(ask("OpenDialog", {}, {Picks(file)}), (QJsonObject{{"filename", file}}));
    EXPECT_EQ(ask("ConfirmDialogA", question, {Says("是否继续？")}), (QJsonObject{{"result", true}}));
    EXPECT_EQ(ask("ConfirmDialogA", question, {Says("是否继续？", Qt::Key_Escape)}), (QJsonObject{{"result", false}}));
    for (const char *box : {"InfoDialog", "WarnDialog", "ErrorDialog"})
        EXPECT_TRUE(ask(box, question, {Says("是否继续？")}).isUndefined());
}

TEST_F(GatewayTest, OpensViewsInPagesOfTheirOwn)
{
    // Whatever the spelling of the key; the name of the entry doesn't count.
    Portal("ShowGRYLJMgr", "FuncCode=M9300-22-00-00-00;");
    QWidget *const wrapper = Wrapper();
    ASSERT_TRUE(wrapper);
    EXPECT_TRUE(wrapper->isVisible());
    EXPECT_EQ(Window().CurrentFunction(), "M9300-22-00-00-00");
    auto *const list = Find<QWidget>(*wrapper, "pnlVST");
    ASSERT_TRUE(list);
    SavePicture(Window(), "portal-pension");

    // A view may put another one in its place. What is no view, or the page itself, changes nothing.
    const QPointer<QWidget> page = wrapper;
    const QPointer<QWidget> former = list;
    const ViewId id = dynamic_cast<Tfrm_CustomedViewer &>(*wrapper).Id();
    SendViewMessage(id, vmReplaceView, 999999);
    SendViewMessage(id, vmReplaceView, id);
    EXPECT_TRUE(former && former->isVisible());
    auto *const next = new Stubborn;
    const QPointer<QWidget> inner = next;
    next->setAttribute(Qt::WA_DeleteOnClose);
    SendViewMessage(id, vmReplaceView, next->Id());
    Settle();
    EXPECT_TRUE(!former || !former->isVisible());
    EXPECT_EQ(next->size(), wrapper->size());

    // Closing asks the view inside, and takes it along.
    EXPECT_FALSE(Window().CloseOtherViews());
    EXPECT_TRUE(Window().CloseOtherViews(next->Id())) << "it has sent the others away, and stays";
    EXPECT_TRUE(page && inner && inner->isVisible());
    next->mayClose = true;
    EXPECT_TRUE(Window().CloseOtherViews());
    Settle();
    EXPECT_FALSE(page || inner);

    // Nor does the spelling of the code.
    Portal("ShowGRYLJMgr", "funccode=300-22-00-00-00;");
    EXPECT_EQ(Window().CurrentFunction(), "M9300-22-00-00-00");
    EXPECT_TRUE(Window().CloseOtherViews());
    Settle();

    // What doesn't stand tells the caller, and the user sees nothing.
    for (const char *code : {"M9300-21-01-00-00", "M9300-77-00-00-00", ""}) {
        Portal("ShowXSGMgr", QString("funccode=%1;").arg(code));
        EXPECT_FALSE(Wrapper()) << code;
    }
}

// Only pages that ship may call the program.
TEST_F(GatewayTest, ServesLinksOfItsOwnPages)
{
    const QTemporaryDir folder;
    const QByteArray html = R"(<a href="dkdj:PublicIntf.InfoDialog?eyJtZXNzYWdlIjoiaGVsbG8ifQ==">x</a>)"
                            R"(<a href="dkdj:PublicIntf.Nothing">y</a>)";
    m_system.ReplaceData("manual/test.html", html);
    QFile elsewhere(folder.filePath("test.html"));
    ASSERT_TRUE(elsewhere.open(QIODevice::WriteOnly) && elsewhere.write(html) > 0);
    elsewhere.close();

    QWidget panel;
    const auto click = [&](const QString &file, const char *link) {
        GlobalPlatformManager()->ShowWebPage(&panel, file);
        QString shown;
        ModalDriver user{Reads(shown)};
        emit panel.findChild<QTextBrowser *>()->anchorClicked(QUrl(link));
        return shown.toStdString();
    };
    const char *const hello = "dkdj:PublicIntf.InfoDialog?eyJtZXNzYWdlIjoiaGVsbG8ifQ==";
    const QString own = Paths::Data() + "/manual/test.html";
    EXPECT_THAT(click(own, hello), testing::HasSubstr("hello"));
    EXPECT_THAT(click(own, "dkdj:PublicIntf.Nothing"), testing::HasSubstr("TPublicIntf.Nothing功能未实现。"));
    EXPECT_EQ(click(elsewhere.fileName(), hello), "");
    EXPECT_EQ(click(Paths::Data() + "/manual/../../" + QFileInfo(elsewhere).fileName(), hello), "");
    EXPECT_EQ(click("http://example.com/" + own, hello), "");
}
