/*
 * Plays a user who works through the message windows against the practice authority. A test
 * declares something or puts documents at the authority, and Play() then opens a function while a
 * list of steps answers the windows. The steps are used in the order in which windows open, also
 * when one opens while the step of another is still running, so message boxes and file choices
 * stand after the dialogs that cause them. What a step saves changes the authority, and the next
 * Play() starts from there.
 */
#include "controls/grid/GridViewer.h"
#include "fixtures/PagesTest.h"
#include "frame/Base64.h"
#include "frame/ParamText.h"
#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/ExcelService.h"
#include "frame/services/NoticeManager.h"
#include "interfaces/basefuncs/IProgressView.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/messages/IDeclareConfirmationItems.h"
#include "interfaces/messages/INoticeInfo.h"
#include "interfaces/spreadsheet/IExcelSheet.h"

#include <QComboBox>
#include <QDesktopServices>
#include <QImage>
#include <QJsonArray>
#include <QJsonDocument>
#include <QRadioButton>
#include <QTextBrowser>

namespace {

// Numbers for RunFunction: the list of unread messages, the history, and the notices that show
// themselves. A single message is opened by another number together with parameters that describe
// it.
const char Unread[] = "300-12-01-02-00", History[] = "300-12-01-03-00", PopUps[] = "300-12-01-01-00";

class MessagesTest : public PagesTest {
protected:
    // A prize whose winner says something about it.
    void DeclarePrize(const char *remark)
    {
        // The messages follow from the accepted report, so it is declared and its feedback fetched
        // here. ASSERT leaves only this function, not the test that called it.
        Earn(KRV_FLSD_TaxItemManagerORSD(), 1, GetSDXMCodeDict()->GetCode1001(), {{"SRE", "1000"}, {"BZ", remark}});
        const Ref<IKRV_DeclareInfo> record = Declarations()->GetDeclareInfo();
        ASSERT_EQ(Declarations()->Declare(record.Get(), nullptr), 0);
        ASSERT_EQ(Declarations()->Feedback(record.Get(), nullptr), 0);
        ASSERT_EQ(record->SBFKBZ(), fsAccepted) << record->SBFKXX().toStdString();
    }
    // Opens a function, whose windows the steps answer.
    void Play(const char *function, const QString &params, std::initializer_list<ModalDriver::Step> steps)
    {
        // The driver must exist before the function runs, because the windows are modal and
        // RunFunction comes back only after they were answered. A step left over at the end means
        // that an expected window never came.
        ModalDriver user(steps);
        QString parameters = params;
        // RunFunction takes the parameters by reference and may write to them, so it gets a copy,
        // and that text is printed if it fails.
        EXPECT_TRUE(GlobalPlatformManager()->RunFunction(function, parameters)) << parameters.toStdString();
        Settle();
        EXPECT_TRUE(user.Done()) << function;
    }
    // Dates the notice to yesterday at 09 and its number as the minute: 7 gives 09:07:00. A higher
    // number is newer, and the number has to stay below 60 to be a minute.
    void Send(int number, const char *type, const QString &title, const QString &content, const QJsonObject &extra = {})
    {
        m_authority.SetDocument("notice", QStringLiteral("90%1").arg(number, 3, 10, QLatin1Char('0')),
                                PracticeLogin::Company,
                                {{"xxid", 900 + number},
                                 {"xxlx", type},
                                 {"xxbt", title},
                                 {"xxnr", Base64EncodeString(content.toUtf8())},
                                 {"xxfssj",
                                  QDate::currentDate().addDays(-1).toString(Qt::ISODate)
                                      + QStringLiteral(" 09:%1:00").arg(number, 2, 10, QLatin1Char('0'))},
                                 {"ywkzzd", extra}});
    }
    static QTreeView *List(QWidget &dialog) { return dialog.findChild<QTreeView *>(); }
    // The answer that a dialog shows is polled.
    static void WaitForRows(QWidget &dialog, int count)
    {
        // qWaitFor keeps events running, which the polling needs, and returns as soon as the rows
        // are there. The minute is only the limit.
        EXPECT_TRUE(QTest::qWaitFor([&] { return List(dialog)->model()->rowCount() == count; }, 60000));
    }
    // Opens the message of a list whose title has this text.
    static void OpenTitle(QWidget &dialog, const QString &text, int column = 1)
    {
        // Opens the first row that contains the text and returns at once, since the click can
        // change the list that is being searched.
        QTreeView *const list = List(dialog);
        for (int row = 0; row < list->model()->rowCount(); ++row) {
            if (list->model()->index(row, column).data().toString().contains(text))
                return ClickCell(list, row, column);
        }
        ADD_FAILURE() << qPrintable(text);
    }
    // The height is half the width, and the suffix of the name decides the format: 60 gives 60 x
    // 30 pixels, 1600 gives 1600 x 800.
    QString Picture(const char *name, int width = 60)
    {
        const QString file = m_folder.filePath(name);
        QImage image(width, width / 2, QImage::Format_RGB32);
        for (int y = 0; y < image.height(); ++y) { // noise can't be packed
            for (int x = 0; x < image.width(); ++x)
                image.setPixel(x, y, static_cast<uint>(x * 2654435761u ^ y * 40503u * 2654435761u));
        }
        EXPECT_TRUE(image.save(file));
        return file;
    }

    // Removed with its pictures when the fixture is destroyed.
    const QTemporaryDir m_folder;
};

// One remark leads through every dialog of an appeal that the company denies.
TEST_F(MessagesTest, LeadFromAnAppealToItsProof)
{
    DeclarePrize("申诉");
    Play(Unread, {},
         {[](QWidget &list) {
              SavePicture(list, "messages-unread");
              OpenTitle(list, "【异议申诉】");
              list.close();
          },
          [](QWidget &appeal) {
              SavePicture(appeal, "messages-appeal");
              // Each of the four saves below meets the next hurdle: no explanation, a wrong phone
              // number, no choice for the income, and then success. The texts at the end of this
              // list are in that order.
              Click(appeal, "btnSave");
              EXPECT_EQ(appeal.focusWidget()->objectName(), "edtfksm");
              Type(appeal, "已核实");
              Find<QLineEdit>(appeal, "edtfkrxm")->setText("王晓梅");
              // This number has eleven digits and is refused all the same, so the check looks at
              // more than the length.
              Find<QLineEdit>(appeal, "edtfkrlxdh")->setText("14800138000");
              Click(appeal, "btnSave");
              Find<QLineEdit>(appeal, "edtfkrlxdh")->setText("13800138000");
              Click(appeal, "btnSave");
              // The cell gets its combo box only when it is clicked, so it can't be looked up
              // before events have run.
              ClickCell(List(appeal), 0, 5);
              Settle();
              auto *const choice = appeal.findChild<QComboBox *>();
              ASSERT_TRUE(choice);
              // With its popup open the box would not get the keys itself. It is closed first, so
              // that Return ends the editing and the choice reaches the list before the save.
              choice->hidePopup();
              choice->setCurrentText("是");
              Press(*choice, Qt::Key_Return);
              Click(appeal, "btnSave");
              // An answer can be given once: the button is locked and the date of the answer is
              // shown as soon as the save has succeeded.
              EXPECT_FALSE(Find<QWidget>(appeal, "btnSave")->isEnabled());
              EXPECT_FALSE(Find<QLineEdit>(appeal, "edtfkrq")->text().isEmpty());
              appeal.close();
          },
          Says("请输入反馈说明"), Says("11位手机号码"), Says("请选择是否存在该笔收入"), Says("提交反馈成功。")});

    Play(Unread, {},
         {[](QWidget &list) {
              OpenTitle(list, "补充反馈");
              list.close();
          },
          [](QWidget &feedback) {
              SavePicture(feedback, "messages-feedback");
              Find<QLineEdit>(feedback, "edtfksm")->setText("已发放");
              Find<QLineEdit>(feedback, "edtfkrxm")->setText("王晓梅");
              Find<QLineEdit>(feedback, "edtfkrlxdh")->setText("13800138000");
              Click(feedback, "btnSave");
              feedback.close();
          },
          Says("提交反馈成功。")});

    const QString proof = Picture("发放凭证.png"), text = m_folder.filePath("broken.jpg");
    QFile broken(text);
    ASSERT_TRUE(broken.open(QIODevice::WriteOnly) && broken.write("no picture") > 0);
    // Closing writes the buffered bytes to disk before the dialog reads the file. Its suffix fits
    // a picture but its content doesn't, so only the compression can notice.
    broken.close();
    Play(Unread, {},
         {[](QWidget &list) {
              OpenTitle(list, "证明材料");
              list.close();
          },
          [](QWidget &inquiry) {
              SavePicture(inquiry, "messages-inquiry");
              // Return opens the detail of the selected line, and the next line runs after that
              // window was closed. By then the list has to show the new number of proofs without
              // being opened again.
              Press(*List(inquiry), Qt::Key_Return);
              EXPECT_EQ(List(inquiry)->model()->index(0, 6).data().toString(), "1") << "one proof was sent";
              // The window asks whether everything was uploaded. "未上传" leaves it open, while "已上传"
              // in the next round closes it.
              Click(inquiry, "btnClose");
              EXPECT_TRUE(inquiry.isVisible()) << "not all is there yet";
              inquiry.close();
          },
          [](QWidget &detail) {
              Click(detail, "btnYyss");
              Click(detail, "btnSave");
              // The first click picks the broken file and fails, the second picks the real
              // picture. The failed one must not take a place, so the second place stays hidden.
              Click(detail, "lblFj");
              Click(detail, "lblFj");
              SavePicture(detail, "messages-proof");
              // The name is shortened for the button: "发放凭证.png" keeps two characters, three dots
              // and its suffix.
              EXPECT_EQ(Find<QPushButton>(detail, "lblWjm1")->text(), "发放....png");
              EXPECT_FALSE(Find<QWidget>(detail, "lblWjm2")->isVisible());
              Click(detail, "btnSave");
              detail.close();
          },
          [](QWidget &original) {
              EXPECT_FALSE(Find<QWidget>(original, "btnSave")->isEnabled());
              original.close();
          },
          Says("请上传证明材料。"), Picks(text), Says("图片压缩失败。"), Picks(proof), Says("提交反馈成功。"),
          Presses("未上传")});
    // The office wants more: a second proof joins the first, and both are there when the appeal is opened once more.
    const QString number = "310000000001";
    // The state of the task and the mark in its line are changed at the authority, which opens the
    // inquiry for an answer again. The line is a copy and has to be put back into the array.
    QJsonObject task = m_authority.Document("task", number), line = task["lines"][0].toObject();
    line["fxsfxc"] = "1";
    task["lines"] = QJsonArray{line};
    task["rwzt"] = "15";
    m_authority.SetDocument("task", number, PracticeLogin::Company, task);
    Play(Unread, {},
         {[](QWidget &list) {
              OpenTitle(list, "证明材料");
              list.close();
          },
          [](QWidget &inquiry) {
              // The detail is opened twice: the first time a proof is added and sent, the second
              // time both have to come back from the authority.
              Press(*List(inquiry), Qt::Key_Return);
              Press(*List(inquiry), Qt::Key_Return);
              EXPECT_EQ(List(inquiry)->model()->index(0, 6).data().toString(), "2");
              Click(inquiry, "btnClose");
          },
          [](QWidget &detail) {
              EXPECT_TRUE(Find<QWidget>(detail, "lblWjm1")->isVisible());
              EXPECT_FALSE(Find<QWidget>(detail, "lblDel1")->isEnabled()) << "the office has it";
              Click(detail, "lblFj");
              // A proof can be taken out until it is sent. The save below locks its button, just
              // as that of the first proof was locked from the start.
              EXPECT_TRUE(Find<QWidget>(detail, "lblDel2")->isEnabled());
              Click(detail, "btnSave");
              EXPECT_FALSE(Find<QWidget>(detail, "lblDel2")->isEnabled());
              detail.close();
          },
          Picks(Picture("合同.png")), Says("提交反馈成功。"),
          [](QWidget &detail) {
              EXPECT_TRUE(Find<QWidget>(detail, "lblWjm2")->isVisible());
              detail.close();
          },
          Presses("已上传")});
    const Ref<IDeclareConfirmationItems> persons = GetNoticeManager()->NewDeclareConfirmationItems();
    EXPECT_EQ(GetNoticeManager()->GetObjectionAppealData(persons.Get(), nullptr, false), 0);
    EXPECT_EQ(persons->GetCount(), 0) << "nobody has to agree any more";
    Play(History, {}, {[](QWidget &list) {
             SavePicture(list, "messages-history");
             // The three messages answered above are in the history now. The type box takes effect
             // with the search button and leaves one of them.
             EXPECT_EQ(List(list)->model()->rowCount(), 3);
             EXPECT_EQ(List(list)->model()->index(0, 4).data().toString(), "已处理");
             Find<QComboBox>(list, "cbxType")->setCurrentText("线上询证");
             Click(list, "btnSearch");
             EXPECT_EQ(List(list)->model()->rowCount(), 1);
             list.close();
         }});
}

// An employment that the company denies needs proof already with the feedback.
TEST_F(MessagesTest, ProveAnEmploymentWithTheFeedback)
{
    DeclarePrize("任职申诉");
    // Serves both windows, as their fields have the same names. It ends with a click on save,
    // which succeeds in the first window and is refused in the second for want of a proof.
    const auto answer = [](QWidget &appeal) {
        Find<QLineEdit>(appeal, "edtfksm")->setText("在职");
        Find<QLineEdit>(appeal, "edtfkrxm")->setText("王晓梅");
        Find<QLineEdit>(appeal, "edtfkrlxdh")->setText("13800138000");
        Find<QRadioButton>(appeal, "rYes")->setChecked(true);
        Click(appeal, "btnSave");
    };
    // The follow-up message carries the same words in its title, and the first one is no longer
    // unread by then, so this finds the right one both times.
    const auto open = [](QWidget &list) {
        OpenTitle(list, "【异议申诉】");
        list.close();
    };
    Play(Unread, {},
         {open,
          [&](QWidget &appeal) {
              answer(appeal);
              appeal.close();
          },
          Says("提交反馈成功。")});
    Play(Unread, {},
         {open,
          [&](QWidget &feedback) {
              // Measured before "yes" is chosen, because that choice shows the panel for proofs
              // and makes the window grow. "No" has to bring back exactly this height.
              const int height = feedback.height();
              answer(feedback);
              SavePicture(feedback, "messages-employment-proof");
              const auto *const proofs = Find<QWidget>(feedback, "pnlZmcl");
              EXPECT_LT(feedback.height() - height, proofs->height() + 20) << "only as much as the proofs need";
              Find<QRadioButton>(feedback, "rNo")->setChecked(true);
              EXPECT_EQ(feedback.height(), height);
              // "No" has hidden the panel, so "yes" is needed again before a proof can be
              // attached.
              Find<QRadioButton>(feedback, "rYes")->setChecked(true);
              Click(feedback, "lblFj");
              Click(feedback, "btnSave");
              feedback.close();
          },
          Says("证明材料不能为空。"), Picks(Picture("合同.png")), Says("提交反馈成功。")});
}

// An employment that the company admits: its own tax is looked into, and it proves what it has corrected.
TEST_F(MessagesTest, LeadFromAnEmploymentToItsCorrection)
{
    DeclarePrize("任职申诉");
    const QString proof = Picture("凭证.png", 1600);
    // The test is worth something only if the picture is above this size, so it stops here if the
    // noise should ever be packed smaller.
    ASSERT_GT(QFileInfo(proof).size(), 1536 * 1024);
    Play(Unread, {},
         {[](QWidget &list) {
              OpenTitle(list, "【异议申诉】");
              list.close();
          },
          [](QWidget &appeal) {
              SavePicture(appeal, "messages-employment");
              EXPECT_FALSE(List(appeal)->isVisible());
              Find<QLineEdit>(appeal, "edtfksm")->setText("已离职");
              Find<QLineEdit>(appeal, "edtfkrxm")->setText("王晓梅");
              Find<QLineEdit>(appeal, "edtfkrlxdh")->setText("13800138000");
              // In order: nothing is chosen, then "no" warns at once, and the save repeats the
              // warning because no leaving date is recorded. With the date there, the first
              // question is declined with Escape, and the second is accepted and the answer sent.
              Click(appeal, "btnSave");
              Click(appeal, "rNo"); // he is told before he types on
              Click(appeal, "btnSave");
              Run("UPDATE KRV_NSRJCXXZB SET LZRQ='2024-04-30'");
              // The date was written straight into the table, past the manager, which has to be
              // reset before the dialog asks it for the person again.
              GetTaxNsrManager()->ReSet();
              Click(appeal, "btnSave");
              Click(appeal, "btnSave");
              appeal.close();
          },
          Says("请选择目前是否在职"), Says("请先通过人员信息采集菜单"), Says("请先通过人员信息采集菜单"),
          Says("请确认已通过人员信息采集菜单", Qt::Key_Escape), Says("请确认已通过人员信息采集菜单"),
          Says("提交反馈成功。")});
    Play(Unread, {},
         {[](QWidget &list) {
              OpenTitle(list, "【企业所得税核查】");
              list.close();
          },
          [this](QWidget &task) {
              SavePicture(task, "messages-verification");
              auto *const grid = Find<QWidget>(task, "VSTEdit")->findChild<TVSTGridViewer *>();
              QTreeView *const lines = grid->Main();
              EXPECT_EQ(Line(lines, 0), "2024-01|||0.00||新增  删除") << "the year's first month";
              // Hands a text to row 0 as if its editor had been closed, so that the checks of the
              // grid run without any typing.
              const auto enter = [&](int column, const char *text) {
                  return grid->StoreText({grid->Row(0), column, 0, nullptr, lines->model()->index(0, column)}, text);
              };
              // The line begins in January 2024, so an end in 2023 breaks the rule of one year.
              // The message appears and the cell stays empty, and a text that is no time fares the
              // same below.
              enter(1, "2023-12-01");
              EXPECT_EQ(lines->model()->index(0, 1).data().toString(), "") << "refused";
              enter(2, "6月");
              EXPECT_EQ(lines->model()->index(0, 2).data().toString(), "");
              enter(1, "2024-12-01");
              // The period is complete now, but the date in column 2 is still missing, so the save
              // names the first line and sends nothing.
              Click(task, "btnSave");
              enter(2, "2024-06-03");
              enter(3, "1234.50");
              grid->OnLinkClick(grid->GetFocusedCell(), "新增");
              EXPECT_EQ(grid->RowCount(), 2);
              // The second line is removed again, since an empty one would fail the check when the
              // task is saved.
              grid->OnLinkClick({grid->Row(1)}, "删除");
              task.close();
              EXPECT_TRUE(task.isVisible()) << "what was entered would be lost";
              // The first save is confirmed but its reply gets lost. The window has to stay
              // usable, so that the second one can be confirmed and succeed.
              m_authority.Fail("NO020", {Failure::LostReply});
              Click(task, "btnSave");
              Click(task, "btnSave");
          },
          Says("申报表所属期起止必须为同一年度。"), Says("6月不是有效的时间。"),
          Says("第1行：【申报/更正申报日期】不能为空。"), Says("存在已填写的数据，是否确认关闭？", Qt::Key_Escape),
          Says("整改说明提交后将无法修改"),
          [](QWidget &message) {
              const QString shown = Find<QTextEdit>(message, "lblMsg")->toPlainText();
              EXPECT_TRUE(shown.startsWith("提交反馈失败，原因：网络异常")) << shown.toStdString();
              Press(message, Qt::Key_Return);
          },
          Says("整改说明提交后将无法修改"), Says("提交反馈成功。")});
    Play(Unread, {},
         {[](QWidget &list) {
              OpenTitle(list, "企业所得税整改");
              list.close();
          },
          [](QWidget &inquiry) {
              SavePicture(inquiry, "messages-verification-proof");
              Click(inquiry, "btnSave");
              Click(inquiry, "lblFj");
              // The suffix changes from png to jpg, because the picture is packed anew as JPEG
              // before it is sent.
              EXPECT_EQ(Find<QPushButton>(inquiry, "lblWjm1")->text(), "凭证.jpg");
              Click(inquiry, "btnSave");
          },
          Says("请上传证明材料。"), Picks(proof), Says("是否确认提交证明材料？"), Says("提交反馈成功。")});
    const QJsonObject sent = m_authority.Document("proof", "310000000001");
    const QImage picture = QImage::fromData(Base64DecodeString(sent["fileBytes"].toString()), "jpeg");
    // Measured on what arrived at the authority: 1600 x 800 became 1920 x 960, so the sides keep
    // their ratio of two to one.
    EXPECT_EQ(picture.size(), QSize(1920, 960)) << "too large to send as it was";
}

// The last day counts as a whole, with a time behind it or without.
TEST_F(MessagesTest, TakeAnswersUntilTheDeadline)
{
    DeclarePrize("申诉");
    const QString number = "310000000001";
    QJsonObject appeal = m_authority.Document("appeal", number);
    const auto in = [](int days) { return QDate::currentDate().addDays(days).toString(Qt::ISODate); };
    // Changes only the deadline and puts the whole appeal back. None of the rounds answers it, so
    // the same message stays unread and can be opened each time.
    const auto open = [&](const QJsonValue &deadline, std::initializer_list<ModalDriver::Step> steps) {
        appeal["xqfkrq"] = deadline;
        m_authority.SetDocument("appeal", number, PracticeLogin::Company, appeal);
        Play(Unread, {}, steps);
    };
    const auto choose = [](QWidget &list) {
        OpenTitle(list, "【异议申诉】");
        list.close();
    };
    // The step runs after this function has returned, so it holds its own copy of the flag.
    const auto expect = [](bool isOpen) {
        return [isOpen](QWidget &dialog) {
            EXPECT_EQ(Find<QWidget>(dialog, "btnSave")->isEnabled(), isOpen);
            dialog.close();
        };
    };
    open(QJsonValue::Null, {choose, expect(true)}); // there is none
    // Moves the day of the authority, not that of this computer. The new day is learned only at a
    // login, which the changed login kind brings about.
    const auto goTo = [&](int days) {
        m_authority.GoTo(in(days));
        GetDKDJCompanyManager()->SetLoginKind(lkAccount); // who logs in asks for the day
    };
    goTo(-1); // this computer's clock is a day ahead
    // The authority is at yesterday, so a deadline of yesterday is its today and still open. After
    // goTo(0) the same deadline has passed, and the window says so before it opens locked.
    open(in(-1), {choose, expect(true)});
    open(in(0), {choose, expect(true)});
    goTo(0);
    open(in(-1), {choose, Says("已超过限期反馈日期"), expect(false)});
}

// A task that can't be answered any more says why.
TEST_F(MessagesTest, SayWhyATaskIsClosed)
{
    // An empty note means that the task can still be answered. For QYSDSHC a passed deadline is
    // named before the finished state, as the second case with "32" shows; for QYSDSXSXZ the
    // deadline and the state "20" close nothing.
    const struct {
        const char *type, *state;
        int daysLeft;
        const char *note;
    } cases[] = {
        {"QYSDSHC", "15", 0, ""},
        {"QYSDSHC", "15", -1, "已超过限期反馈日期，不能通过系统提交反馈"},
        {"QYSDSHC", "32", 0, "风险任务已办结，无需提交反馈。"},
        {"QYSDSHC", "32", -1, "已超过限期反馈日期，不能通过系统提交反馈"},
        {"QYSDSHC", "20", 0, "当前渠道已不支持提交反馈"},
        {"QYSDSXSXZ", "32", -1, "风险任务已办结，无需提交反馈。"},
        {"QYSDSXSXZ", "20", -1, ""},
    };
    for (const auto &[type, state, daysLeft, note] : cases) {
        // The same task is replaced in each round, so only its type, state and deadline differ
        // between the cases.
        m_authority.SetDocument("task", "7", PracticeLogin::Company,
                                {{"rwxh", "7"},
                                 {"djxh", PracticeLogin::Company},
                                 {"rwzt", state},
                                 {"bjqx", QDate::currentDate().addDays(daysLeft).toString(Qt::ISODate)}});
        QString params = SetParamTextInPlace({}, "xxlx", type);
        params = SetParamTextInPlace(params, "ywkzzd", R"({"rwxh":"7"})") + ';';
        const bool isOpen = !*note;
        const ModalDriver::Step look = [isOpen](QWidget &task) {
            EXPECT_EQ(Find<QWidget>(task, "btnSave")->isEnabled(), isOpen);
            task.close();
        };
        // When there is a note its message box comes first, and the window opens behind it with
        // the save button locked.
        isOpen ? Play("300-12-01-04-00", params, {look}) : Play("300-12-01-04-00", params, {Says(note), look});
    }
}

// Notices come up by themselves once. They are foreign pages: they bring nothing along, and open only web pages.
TEST_F(MessagesTest, PopUpOnceAsForeignPages)
{
    const QString picture = Picture("secret.png");
    // Both the image and the link name a file of this computer, which a page from outside must
    // neither show nor open.
    Send(1, "TZGG", "缴款提醒",
         QStringLiteral("<p>𬭸<img src=\"file://%1\"><a href=\"file://%1\">本地</a></p>").arg(picture),
         {{"isTop", "1"}, {"subTitle", "期限"}});
    ASSERT_EQ(GetNoticeManager()->GetNotices({}), 0);
    Play(PopUps, {}, {[&](QWidget &page) {
             SavePicture(page, "messages-notice");
             auto *const text = page.findChild<QTextBrowser *>();
             EXPECT_TRUE(text->toPlainText().contains("𬭸"));
             // The real picture is 60 pixels wide, so a width of 1 proves that a substitute was
             // put in its place.
             const QVariant image =
                 text->document()->resource(QTextDocument::ImageResource, QUrl::fromLocalFile(picture));
             EXPECT_EQ(image.value<QImage>().width(), 1) << "nothing of this computer is shown";
             emit text->anchorClicked(QUrl::fromLocalFile(picture));
             EXPECT_TRUE(text->toPlainText().contains("本地")) << "still the same page";
             page.close();
         }});
    // No steps this time: the notice has been shown, and a window that came up again would find
    // nobody to answer it.
    Play(PopUps, {}, {});
}

TEST_F(MessagesTest, ShowThatTheyAreFetched)
{
    // The slow reply leaves the timer, which looks every 20 milliseconds, several chances to see
    // the progress window. Once seen, the flag stays true.
    m_authority.Fail("NO003", {.kind = Failure::SlowReply, .milliseconds = 300});
    bool isShown = false;
    QTimer look;
    QObject::connect(&look, &QTimer::timeout, [&] { isShown |= GlobalUIService()->GetProgressView()->IsShowing(); });
    look.start(20);
    Play(Unread, {}, {[](QWidget &list) { list.close(); }});
    EXPECT_TRUE(isShown);
}

TEST_F(MessagesTest, AreShownPageByPage)
{
    for (int number = 1; number <= 10; ++number)
        Send(number, "TZGG", QStringLiteral("公告%1").arg(number), "<p>内容</p>");
    const auto titles = [](QWidget &list) {
        QStringList found;
        for (int row = 0; row < List(list)->model()->rowCount(); ++row)
            found << List(list)->model()->index(row, 1).data().toString().remove("【通知公告】");
        return found.join(',');
    };
    // Two messages come with the authority, the ten are older.
    Play(Unread, {},
         {[&](QWidget &list) {
              // Twelve messages make pages of five, newest first: the two of the authority with 10
              // to 8, then 7 to 3, then 2 and 1. Going on from the last page changes nothing.
              EXPECT_TRUE(titles(list).endsWith("公告10,公告9,公告8")) << titles(list).toStdString();
              Click(list, "btnNext");
              EXPECT_EQ(titles(list), "公告7,公告6,公告5,公告4,公告3");
              Click(list, "btnPage3");
              EXPECT_EQ(titles(list), "公告2,公告1");
              Click(list, "btnNext");
              EXPECT_EQ(titles(list), "公告2,公告1");
              // Only the title opens a message, so this click leaves the list as it is. The next
              // one opens 公告1, which is read then and leaves the page.
              ClickCell(List(list), 1, 2); // not on its title
              ClickCell(List(list), 1, 1);
              EXPECT_EQ(titles(list), "公告2");
              Press(*List(list), Qt::Key_Return);
              EXPECT_EQ(titles(list), "公告7,公告6,公告5,公告4,公告3") << "the page before";
              Click(list, "lblAllRead");
              // The risk warning is left out when everything is marked as read. It goes only after
              // it was opened itself, with the key press below.
              EXPECT_EQ(titles(list), "【风险提示】请核实人员身份信息");
              EXPECT_FALSE(Find<QWidget>(list, "lblAllRead")->isVisible());
              Press(*List(list), Qt::Key_Return);
              EXPECT_EQ(titles(list), "");
              list.close();
          },
          [](QWidget &page) { page.close(); }, [](QWidget &page) { page.close(); },
          [](QWidget &warning) {
              WaitForRows(warning, 2);
              EXPECT_TRUE(warning.windowTitle().startsWith("【风险提示】  请核实人员身份信息（"));
              Click(warning, "btnClose");
          }});

    // What can't be fetched is said; the list comes all the same.
    m_authority.Fail("NO003", {.kind = Failure::LostReply, .times = 2});
    // Both prepared failures are used up before the list opens: one window says what went wrong,
    // another is closed, and the list then shows what is stored.
    Play(Unread, {},
         {Says("未能获取最新消息：没有连接到税务局"), Presses("关闭"),
          [](QWidget &list) {
              Click(list, "lblHistory");
              list.close();
          },
          [](QWidget &history) {
              EXPECT_EQ(history.windowTitle(), "历史消息列表");
              history.close();
          }});
}

TEST_F(MessagesTest, WarnOfRisks)
{
    const QString file = m_folder.filePath("risks.xls");
    const auto row = [](const char *month, const char *income) {
        return QJsonObject{{"nsrxm", "王芳"},
                           {"zjlxmc", "居民身份证"},
                           {"skssqq", month},
                           {"bqsr", income},
                           {"yzpzzlDm", "BDA0611062"}};
    };
    // Two rows of March with one of January between them, so the choice of a month has to gather
    // rows that don't stand together.
    const QJsonArray rows{row("2024-03-01", "9000.00"), row("2024-01-01", "10000.00"), row("2024-03-01", "800.00")};
    const QString reply = QString::fromUtf8(QJsonDocument(QJsonObject{{"type", "SUCCESS"}, {"data", rows}}).toJson());
    const auto warning = [&](const char *kind) {
        QString params = SetParamTextInPlace({}, "xxlx", "FXTS");
        params = SetParamTextInPlace(params, "ywkzzd", QStringLiteral("{\"YDLXXL\":\"%1\"}").arg(kind));
        // The title contains the signs that separate parameters. They have to be masked on the way
        // in, for the window must show the title unchanged.
        params = SetParamTextInPlace(params, "bt", "疑点=1;2");
        return SetParamTextInPlace(params, "sj", "2024-06-03 09:00:00") + ';';
    };
    const char One[] = "300-12-01-04-00";
    Play(One, warning("1"), {Says("疑点类型不正确！")});
    m_authority.Fail("SYNFK", {.kind = Failure::OtherReply, .text = reply});
    Play(One, warning("10300200"),
         {[&](QWidget &dialog) {
              WaitForRows(dialog, 3);
              EXPECT_EQ(dialog.windowTitle(), "【风险提示】  疑点=1;2（2024-06-03 09:00:00）");
              SavePicture(dialog, "messages-risk");
              auto *const months = Find<QComboBox>(dialog, "cbxSKSSYF");
              // Three rows give only two different months, as March is listed once. The third
              // entry stands for no single month.
              ASSERT_EQ(months->count(), 3);
              months->setCurrentText("202403");
              EXPECT_EQ(List(dialog)->model()->rowCount(), 2);
              // Saves the rows as they are filtered, so the sheet has a heading and the two rows
              // of March. The January row must not be in it.
              Click(dialog, "btnSave");
              Press(dialog, Qt::Key_Escape);
          },
          Picks(file), Says("保存成功。"), Says("您已确认收到该消息通知")});
    ASSERT_TRUE(GetExcelService()->Open(file));
    IExcelCells *const cells = GetExcelService()->ActiveSheet()->Cells();
    EXPECT_EQ(cells->Text(9, 0), "应补(退)税额");
    EXPECT_EQ(cells->RowCount(), 3);
    // Column first, then row: row 0 is the heading, so row 2 is the second March row with 800.00.
    EXPECT_EQ(cells->Text(8, 2), "800.00");

    // The prepared reply was used up by the first window, so it is set again for the second.
    m_authority.Fail("SYNFK", {.kind = Failure::OtherReply, .text = reply});
    Play(One, warning("10300100"),
         {[](QWidget &dialog) {
              WaitForRows(dialog, 3);
              for (const QComboBox *box : dialog.findChildren<QComboBox *>())
                  EXPECT_FALSE(box->isVisible()); // persons have no months
              Press(dialog, Qt::Key_Escape);
          },
          Says("您已确认收到该消息通知")});
}

} // namespace
