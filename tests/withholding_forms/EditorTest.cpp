/*
 * Fills in the income editor through its controls and checks both what it shows on the way and
 * what it stores. Apart from the question about double deductions, the first step of a ModalDriver
 * works on the editor, and the steps after it answer the windows that its actions open, in the
 * order in which they appear. An action goes on once its window has been answered. Edit opens the
 * editor for an item and tells whether something was stored, so it is false where the user leaves
 * without saving.
 */
#include "FormsTest.h"
#include "withholding/views/Prompts.h"

#include <QScrollArea>

namespace {

// Adds nothing to its base, but gives the tests their suite name and ItemsTest something to derive
// from.
class EditorTest : public FormsTest { };

// One wage after the other without a mouse.
TEST_F(EditorTest, EntersWagesByKeyboard)
{
    ModalDriver user{
        [&](QWidget &form) {
            EXPECT_EQ(form.windowTitle(), "正常工资薪金所得 新增");
            EXPECT_FALSE(Find<QWidget>(form, "btnBtnNext")->isVisible());
            EXPECT_LE(form.findChild<QScrollArea *>()->widget()->minimumSizeHint().width(), 1020)
                << "no wider than others";
            SaveForm(form, "wages-new");
            Press(form, Qt::Key_Tab); // from the work number to the name
            QTest::qWait(10); // as people are slower
            // The initials of Wang Fang are enough to find 王芳.
            Type(form, "wf");
            QTest::qWait(10);
            // The list of names is a popup of its own, so the key has to go to it and not to the
            // form. It must be open by now, or there is no widget to receive the key.
            QTest::keyClick(QApplication::activePopupWidget(), Qt::Key_Return);
            QTest::qWait(10);
            EXPECT_EQ(form.focusWidget()->objectName(), "edtSRE_GZXJ"); // the formula is for foreign staff
            EXPECT_FALSE(Find<QWidget>(form, "cbxSYGS_GZXJ")->isEnabled());
            Type(form, "12000");
            // Return moves on from field to field. The focus may change a little later, hence the
            // wait of up to a second at each one.
            for (const char *next : {"edtMSSD_GZXJ", "edtJBYLAOBXF", "edtJBYLBXF"}) {
                Press(form, Qt::Key_Return);
                EXPECT_TRUE(QTest::qWaitFor([&] { return form.focusWidget()->objectName() == next; }, 1000))
                    << next << qPrintable(form.focusWidget()->objectName());
            }
            Type(form, "240.5");
            EXPECT_EQ(Text(form, "edtJBYLBXF"), "240.5"); // as it was typed
            // The total follows while the field still has the focus and its own text is
            // unformatted.
            EXPECT_EQ(Text(form, "edtBQZXKCHJ"), "240.50");
            Enter(form, "edtZNJYZCLJ", "10000");
            Enter(form, "edtSYLRZCLJ", "5000");
            EXPECT_EQ(Text(form, "edtZXFJKCHJLJ"), "15000.00");
            SaveForm(form, "wages-filled");
            // From the last field Return leads to the button, and Return on the button saves.
            Find<QWidget>(form, "edtBZ")->setFocus();
            Press(form, Qt::Key_Return);
            EXPECT_TRUE(QTest::qWaitFor([&] { return form.focusWidget()->objectName() == "btnSave"; }, 1000))
                << qPrintable(form.focusWidget()->objectName());
            Press(form, Qt::Key_Return);
            EXPECT_EQ(Text(form, "edtXM"), "");
            EXPECT_EQ(Text(form, "edtSRE_GZXJ"), "0.00");
            EXPECT_EQ(form.focusWidget()->objectName(), "edtGH"); // the next person

            // The same person again: his row is changed.
            Pick(form, "王芳[A_1]");
            // Picking him loads the stored row, so the second save reports a change and not a new
            // row.
            EXPECT_EQ(Text(form, "edtSRE_GZXJ"), "12000.00");
            EXPECT_TRUE(Find<QLabel>(form, "lblReplaced")->isVisible());
            Enter(form, "edtSRE_GZXJ", "13000");
            Click(form, "btnSave");
            form.close(); // without a question
        },
        Says("新增成功"),
        Says("修改成功"),
    };
    EXPECT_TRUE(Edit("0101"));
    EXPECT_TRUE(user.Done());
    // One row is left, with the second income: 13000 has replaced 12000 and was not added to it.
    EXPECT_EQ(Read("SELECT COUNT(*)||' '||SUM(SRE)||' '||SUM(JBYLBXF)||' '||SUM(ZNJYZC) FROM KRV_YKYJ_GZXJB"),
              "1 13000 240.5 10000");
}

// One layout of the editor, with what is entered and what has to come out. The pairs are kept in
// lists because their order counts and a control may occur more than once, as cbxSFYCXLQ does for
// the annuity.
struct Item {
    const char *code; // of the manager, as a list opens it
    const char *picture;
    const char *kind; // of employment
    // Must not be null, as the test reads its first character to see whether there is something to
    // choose.
    const char *chosen; // the item, where the user has the choice
    std::vector<std::pair<const char *, const char *>> entered; // by control
    std::vector<std::pair<const char *, const char *>> shown;
    const char *stored; // SDXM, SRE, MSSD, BQQTKCHJ

    // GoogleTest finds this through the type of its argument and then prints the picture's name
    // instead of the raw bytes of the struct.
    friend void PrintTo(const Item &item, std::ostream *out) { *out << item.picture; }
};

// Combines the fixture of the editor with the table below, which gives one test for each Item.
class ItemsTest : public EditorTest, public testing::WithParamInterface<Item> { };

TEST_P(ItemsTest, WorksOutWithEveryChange)
{
    const Item &item = GetParam();
    // The temporary byte array lives until the call has returned, so the pointer into it stays
    // valid. The kind has a say in the item: 22 leads to 0403 and 23 to 0489, though both are
    // opened with 0402.
    SetPerson("N1", (QByteArray("RZSGLX=") + item.kind).constData());
    ModalDriver user{
        [&](QWidget &form) {
            Pick(form, "王芳[A_1]");
            if (*item.chosen)
                Enter(form, "cbxSDXM", QString(item.chosen));
            // Some entries don't last, which the shown values then prove: 40.5 months become 40,
            // and in edtMSSD the 1 of the pension becomes 2500.00 and the 5 of the author 660.00.
            for (const auto &[control, text] : item.entered)
                Enter(form, control, QString(text));
            Find<QWidget>(form, "edtXM")->setFocus(); // the last field is left
            // The annuity has 8000 * 20000 / 100000 = 1600, early retirement 3 * 60000 = 180000
            // and with the other 100 a total of 180100, the pension 25 % of 10000 = 2500. The
            // author's 3000 less 800 leave 2200, of which 30 % are 660.
            for (const auto &[control, text] : item.shown)
                EXPECT_EQ(Text(form, control), text) << control;
            SaveForm(form, QString("editor-") + item.picture);
            Click(form, "btnSave");
            form.close();
        },
        Says("新增成功"),
    };
    EXPECT_TRUE(Edit(item.code));
    EXPECT_TRUE(user.Done());
    QStringList rows;
    // An item is stored in one of these tables. All three are read: the empty ones add nothing but
    // spaces at most, while a row in a second table would make the text longer and fail the test.
    for (const char *table : {"KRV_YKYJ_FGZXJB", "KRV_YKYJ_QNJMXB", "KRV_YKYJ_DDJSB"})
        rows << Read(("SELECT SDXM||' '||SRE||' '||MSSD||' '||BQQTKCHJ FROM " + QByteArray(table)).constData());
    // For the broker, 20 % of 20000 are 4000 and a quarter of the remaining 16000 another 4000.
    // The latter and the 24 entered make the 4024 that are stored.
    EXPECT_EQ(rows.join("").trimmed(), item.stored);
}

// The code names the manager that is opened, while the stored text begins with the item that was
// really saved: legal aid is opened with 0401 and stored as 0404. The pictures also name the
// tests. GoogleTest wants letters and digits there, so the hyphens are dropped and
// early-retirement becomes earlyretirement. Two cases must not end up with the same name.
INSTANTIATE_TEST_SUITE_P(
    Layouts, ItemsTest,
    testing::Values(Item{"0103",
                         "bonus",
                         "10",
                         "",
                         {{"edtSRE", "36000"}, {"edtMSSD", "100"}},
                         {{"edtBQQTKCHJ", "0.00"}},
                         "0103 36000 100 0"},
                    Item{"0107",
                         "internal-retirement",
                         "10",
                         "",
                         {{"edtNTBC_SRE", "120000"}, {"edtNTBC_FTYFS", "40.5"}},
                         {{"edtNTBC_FTYFS", "40"}, {"edtNTBC_YFTSRE", "3000.00"}, {"edtNTBC_JCFY", "5000.00"}},
                         "0107 120000 0 0"},
                    Item{"0113",
                         "housing",
                         "10",
                         "",
                         {{"edtSRE", "500000"}, {"edtQT1", "100"}, {"edtBZ1", "x"}},
                         {{"edtBQQTKCHJ1", "100.00"}},
                         "0113 500000 0 100"},
                    Item{"0110",
                         "annuity",
                         "10",
                         "",
                         {{"edtNJLQ_SRE", "8000"},
                          {"edtYWSJFE", "20000"},
                          {"edtQBJFE", "100000"},
                          {"cbxSFYCXLQ", "是"},
                          {"cbxSFYCXLQ", "－请选择－"},
                          {"cbxSFYCXLQ", "否"},
                          {"cbxLQFS", "按月"}},
                         {{"edtNJLQ_MSSD", "1600.00"}},
                         "0110 8000 1600 0"},
                    Item{"0111",
                         "early-retirement",
                         "10",
                         "",
                         {{"edtSRE", "300000"}, {"edtTQTX_YearNum", "3"}, {"edtTQTX_QT", "100"}, {"edtTQTX_BZ", "x"}},
                         {{"edtTQTX_JCFY", "180000.00"}, {"edtTQTX_BQQTKCHJ", "180100.00"}},
                         "0111 300000 0 180100"},
                    Item{"0112", "enterprise-head", "10", "", {{"edtSRE", "36000"}}, {}, "0112 36000 0 0"},
                    Item{"0114",
                         "deferred-pension",
                         "10",
                         "",
                         {{"edtSRE", "10000"}, {"edtMSSD", "1"}},
                         {{"edtMSSD", "2500.00"}},
                         "0114 10000 2500 0"},
                    Item{"0401",
                         "labour",
                         "29",
                         "一般劳务报酬所得",
                         {{"edtSRE", "4000"}, {"edtYXKCDSF", "24"}},
                         {{"edtFY", "800.00"}, {"edtBQQTKCHJ3", "24.00"}},
                         "0401 4000 0 24"},
                    Item{"0401",
                         "legal-aid",
                         "29",
                         "法律援助补贴劳务报酬",
                         {{"edtSRE", "4000"}},
                         {{"edtMSSD", "4000.00"}},
                         "0404 4000 4000 0"},
                    Item{"0402",
                         "broker",
                         "22",
                         "",
                         {{"edtSRE", "20000"}, {"edtYXKCDSF", "24"}},
                         {{"cbxSDXM", "证券经纪人佣金收入"}, {"edtFY", "4000.00"}, {"edtZYCB", "4000.00"}},
                         "0403 20000 0 4024"},
                    Item{"0402",
                         "intern",
                         "23",
                         "",
                         {{"edtSRE", "6000"}},
                         {{"cbxSDXM", "其他连续劳务报酬"}, {"edtZYCB", "0.00"}},
                         "0489 6000 0 0"},
                    Item{"0501",
                         "author",
                         "10",
                         "",
                         {{"edtSRE", "3000"}, {"edtMSSD", "5"}},
                         {{"edtMSSD", "660.00"}, {"edtFY", "800.00"}},
                         "0501 3000 660 0"},
                    Item{"0601", "royalty", "10", "", {{"edtSRE", "10000"}}, {{"edtFY", "2000.00"}}, "0601 10000 0 0"}),
    [](const auto &info) { return QString(info.param.picture).remove(u'-').toStdString(); });

// Where the formula asks for it, the income follows from days and payments at home and abroad.
TEST_F(EditorTest, SplitsTheIncomeOfForeignStaff)
{
    // Makes N2 somebody for whom the editor asks for a formula; for N1 that choice is disabled.
    SetPerson("N2", "ZZLX='208'");
    ModalDriver user{
        [&](QWidget &form) {
            Pick(form, "Li <Lei> & 'Söhne'/𬭸[AB1]");
            EXPECT_EQ(form.focusWidget()->objectName(), "cbxSYGS_GZXJ");
            EXPECT_FALSE(Find<QWidget>(form, "btnLLMX_GZXJ")->isEnabled());
            Enter(form, "cbxSYGS_GZXJ", "公式(5) 有住所居民");
            // Formula 5 leaves the income to be typed. Formula 2 works it out, so the field is
            // locked and the details have to supply the figures.
            EXPECT_FALSE(Find<TKRVEdit>(form, "edtSRE_GZXJ")->isReadOnly());
            Enter(form, "cbxSYGS_GZXJ", "公式(2) 超过90天不满183天(非高管)");
            EXPECT_TRUE(Find<TKRVEdit>(form, "edtSRE_GZXJ")->isReadOnly());
            Find<QWidget>(form, "cbxSYGS_GZXJ")->setFocus();
            Press(form, Qt::Key_Tab);
            EXPECT_EQ(form.focusWidget()->objectName(), "btnLLMX_GZXJ") << "not where nothing can be typed";
            // The save is refused with the message about the days, which sends the user to the
            // details.
            Click(form, "btnSave"); // the days have no field on this form
            Click(form, "btnLLMX_GZXJ");
            // 30000 * 15 / 30 = 15000. The days decide here, not the 20000 and 10000 into which
            // the payments are split.
            EXPECT_EQ(Text(form, "edtSRE_GZXJ"), "15000.00"); // 30,000 for half of the days
            SaveForm(form, "wages-foreign", 1280);
            Click(form, "btnSave");
            form.close();
        },
        Says("工作期间公历天数"),
        [&](QWidget &details) {
            // Keys and focus need an active window, and the system may take a moment to provide
            // it.
            EXPECT_TRUE(QTest::qWaitForWindowActive(&details));
            // The missing days are marked at their field and the window stays open. No message
            // appears, so no step is needed for one.
            Click(details, "btnSave"); // without a day
            EXPECT_TRUE(Find<TKRVEdit>(details, "edtJNTS")->HasError());
            Enter(details, "edtJNTS", "15");
            Enter(details, "edtJWTS", "15");
            Enter(details, "edtJNZF", "20000");
            Enter(details, "edtJWZF", "10000");
            // Leaves the last field, after which the sums have to be complete: 15 + 15 days and
            // 20000 + 10000.
            Press(details, Qt::Key_Tab);
            EXPECT_EQ(Text(details, "edtTS"), "30.00");
            EXPECT_EQ(Text(details, "edtSRE"), "30000.00");
            SavePicture(details, "income-details");
            Click(details, "btnSave");
        },
        Says("修改成功"),
        Says("合计30天，而2024年5月共31天"),
        Says("新增成功"),
    };
    EXPECT_TRUE(Edit("0101"));
    EXPECT_TRUE(user.Done());
    // The split income is stored, not the whole 30000. That 30 days fall short of the 31 in May is
    // pointed out, but doesn't prevent the save.
    EXPECT_EQ(Read("SELECT SRE||' '||JNTS||' '||JWZF FROM KRV_YKYJ_GZXJB"), "15000 15 10000");
}

// Who doesn't know the formula answers a few questions.
TEST_F(EditorTest, FindsTheFormulaOfForeignStaff)
{
    SetPerson("N2", "ZZLX='208'");
    // Emits the signal of the label by its name, so the link in the text needn't be hit with the
    // mouse.
    const auto ask = [](QWidget &form) {
        QMetaObject::invokeMethod(Find<QLabel>(form, "lblFormula"), "linkActivated", Q_ARG(QString, "#"));
    };
    // Serves the three wizards alike. The same answer gives N2 formula 5 and leaves 王芳 without
    // one, so the result depends on who is chosen in the form.
    const ModalDriver::Step answer = [](QWidget &wizard) {
        Find<QAbstractButton>(wizard, "rbZS_Yes")->click();
        SavePicture(wizard, "formula-wizard");
        Click(wizard, "btnSave");
    };
    ModalDriver user{
        [&](QWidget &form) {
            EXPECT_TRUE(Find<QLabel>(form, "lblFormula")->isEnabled()) << "nobody is chosen yet";
            ask(form);
            Pick(form, "王芳[A_1]");
            ask(form);
            EXPECT_EQ(Text(form, "cbxSYGS_GZXJ"), "-请选择-"); // has an identity card
            Pick(form, "Li <Lei> & 'Söhne'/𬭸[AB1]");
            ask(form);
            EXPECT_EQ(Text(form, "cbxSYGS_GZXJ"), "公式(5) 有住所居民");
            // Formula 5 takes a typed income, so the focus goes to that field and not to the
            // button for the details.
            EXPECT_EQ(form.focusWidget()->objectName(), "edtSRE_GZXJ");
            // The form has unsaved changes by now, hence the question that is answered with 不保存,
            // and Edit returns false.
            form.close();
        },
        answer,
        answer,
        answer,
        Presses("不保存"),
    };
    EXPECT_FALSE(Edit("0101"));
    EXPECT_TRUE(user.Done());
}

// Only donations that are deducted in full may go beyond 30 %, which the user has to know.
TEST_F(EditorTest, AsksAboutLargeDonations)
{
    // In January 5000 are deducted just once: 20000 - 5000 = 15000, of which 30 % are 4500. The
    // donation of 4500.01 is one cent beyond that.
    EnterMonth("202401");
    ModalDriver user{
        [&](QWidget &form) {
            Pick(form, "王芳[A_1]");
            Enter(form, "edtSRE_GZXJ", "20000");
            Enter(form, "edtZYKCDJZE", "4500.01");
            // Escape in the question cancels the save and keeps the entries. The second click
            // brings the question again, and this time it is accepted.
            Click(form, "btnSave");
            EXPECT_EQ(Text(form, "edtXM"), "王芳"); // still there
            Click(form, "btnSave");
            form.close();
        },
        Says("超过应纳税所得额的30%", Qt::Key_Escape),
        Says("超过应纳税所得额的30%"),
        Says("新增成功"),
    };
    EXPECT_TRUE(Edit("0101"));
    EXPECT_TRUE(user.Done());
    EXPECT_EQ(Read("SELECT ZYKCDJZE FROM KRV_YKYJ_GZXJB"), "4500.01");
}

// Who has left may still get something, or is a mistake.
TEST_F(EditorTest, AsksWhetherSomebodyWhoLeftIsPaid)
{
    // The day lies before the month of the declaration, which makes the editor ask.
    SetPerson("N1", "LZRQ='2024-03-31'");
    ModalDriver user{
        [&](QWidget &form) {
            Pick(form, "王芳[A_1]");
            Enter(form, "edtSRE_GZXJ", "1000");
            Click(form, "btnSave");
            // Has to be read between the two clicks, as the second one stores the row.
            EXPECT_EQ(Read("SELECT COUNT(*) FROM KRV_YKYJ_GZXJB"), "0");
            Click(form, "btnSave");
            form.close();
        },
        Says("该人员已于2024-03-31离职，是否继续保存？", Qt::Key_Escape),
        Says("是否继续保存？"),
        Says("新增成功"),
    };
    EXPECT_TRUE(Edit("0101"));
    EXPECT_TRUE(user.Done());
}

// What was overpaid belongs to its own month: it becomes no income of this one.
TEST_F(EditorTest, TellsWhereANegativeIncomeBelongs)
{
    ModalDriver user{
        [&](QWidget &form) {
            Pick(form, "王芳[A_1]");
            auto *const income = Find<TKRVEdit>(form, "edtSRE_GZXJ");
            income->setFocus();
            // With the old text selected, the typed one replaces it instead of being inserted into
            // it.
            income->selectAll();
            Type(form, "-10000");
            Click(form, "btnSave");
            // The complaint is a hint at the field and not a window, so the driver has no step for
            // it.
            EXPECT_EQ(income->CustomedHintText(), "收入不能小于零，请检查。以前月份多发的，请更正该月的申报表。");
            form.close();
        },
        Presses("不保存"),
    };
    EXPECT_FALSE(Edit("0101"));
    EXPECT_TRUE(user.Done());
}

// A number of years beyond 99 is refused as soon as the field is left, not just when saving, and
// the focus comes back to it.
TEST_F(EditorTest, HoldsTheUserAtImpossibleYears)
{
    ModalDriver user{
        [&](QWidget &form) {
            Pick(form, "王芳[A_1]");
            Enter(form, "edtSRE", "300000");
            Enter(form, "edtTQTX_YearNum", "100");
            Find<QWidget>(form, "edtTQTX_QT")->setFocus();
            // The focus may return a little after the message has been answered, so the test waits
            // for it.
            EXPECT_TRUE(QTest::qWaitFor([&] { return form.focusWidget()->objectName() == "edtTQTX_YearNum"; }, 1000));
            form.close();
        },
        Says("分摊年度数不能小于等于0或大于99"),
        Presses("不保存"),
    };
    EXPECT_FALSE(Edit("0111"));
    EXPECT_TRUE(user.Done());
}

// The phrase of those whose 60,000 are deducted at once belongs to their list.
TEST_F(EditorTest, KeepsThePhraseOfConfirmedPersons)
{
    const QString phrase = "上年各月均有申报且全年收入不超过6万元";
    // Puts N1 on the list for 2024, which is what makes the phrase his.
    Run("INSERT INTO KRV_YKYJ_KC6WB(KJYWRID,BSND,NSRID,SFKC) VALUES(?,'2024','N1',1)", {Company()});
    Earn("0101", "N1", {{"SRE", "8000"}});
    ModalDriver user{
        [&](QWidget &form) {
            Pick(form, "王芳[A_1]"); // his stored row
            // When this fails it returns from the lambda, so it ends the step and not the whole
            // test.
            ASSERT_EQ(Text(form, "edtBZ"), phrase);
            Find<TKRVEdit>(form, "edtBZ")->setText("x");
            Click(form, "btnSave");
            // The first save is refused and puts the phrase back behind what was typed. The next
            // one then goes through.
            EXPECT_EQ(Text(form, "edtBZ"), "x" + phrase);
            Click(form, "btnSave");
            Pick(form, "赵敏[A10]"); // isn't confirmed
            // The other way round: for somebody who isn't on the list the phrase blocks the save
            // until it is removed.
            Find<TKRVEdit>(form, "edtBZ")->setText(phrase);
            Click(form, "btnSave");
            Find<TKRVEdit>(form, "edtBZ")->setText("");
            Click(form, "btnSave");
            form.close();
        },
        Says("您删除了“" + phrase),
        Says("修改成功"),
        Says("您填写了“" + phrase),
        Says("新增成功"),
    };
    EXPECT_TRUE(Edit("0101"));
    EXPECT_TRUE(user.Done());
}

// From one row to the next, as the list gives them.
TEST_F(EditorTest, StepsThroughTheList)
{
    for (const char *person : {"N1", "N3"})
        Earn("0101", person, {{"SRE", *(person + 1) == '1' ? "100" : "300"}});
    IKRV_YKYJ_TaxItemManager *const wages = Manager("0101");
    // Declared before the form and so destroyed after it, because OnNavigate refers to the rows
    // while the form lives.
    const Ref<IIncomeRows> rows = Load(wages);
    const std::unique_ptr<TIncomeEdit> form = NewReportEdit(wages, "06-02-01-00");
    // Answers as a list of two rows would: forward is the second, back the first. Setting isLast
    // is what disables the button for the next row. It is set in both directions, which suffices
    // as the test doesn't go forward again.
    form->OnNavigate = [&](bool forward, bool &isLast) {
        isLast = true;
        return rows->GetTaxItem(forward ? 1 : 0);
    };
    form->Prepare(wages, rows->GetTaxItem(0));
    ModalDriver user{
        [&](QWidget &window) {
            EXPECT_EQ(window.windowTitle(), "正常工资薪金所得 编辑");
            Enter(window, "edtSRE_GZXJ", "150");
            // The change from 100 to 150 is unsaved, so the question is answered with 保存 and the
            // success confirmed before the next row appears.
            Click(window, "btnBtnNext"); // saves first
            EXPECT_EQ(Text(window, "edtXM"), "赵敏");
            EXPECT_EQ(Text(window, "edtSRE_GZXJ"), "300.00");
            EXPECT_FALSE(Find<QWidget>(window, "btnBtnNext")->isEnabled());
            Click(window, "btnBtnPrev");
            EXPECT_EQ(Text(window, "edtSRE_GZXJ"), "150.00");
            Find<QWidget>(window, "edtBZ")->setFocus();
            QTest::keyClick(window.focusWidget(), Qt::Key_Tab);
            EXPECT_EQ(window.focusWidget()->objectName(), "btnSave");
            window.close();
        },
        Presses("保存"),
        Says("修改成功"),
    };
    // True because the step to the next row has saved something, although the window is simply
    // closed at the end.
    EXPECT_TRUE(form->Execute(TIncomeEdit::fmEdit));
    EXPECT_TRUE(user.Done());
}

// Deductions that were collected twice: the user says whether that matters.
TEST_F(EditorTest, AsksWhatToDoAboutDoubleDeductions)
{
    // One driver for both calls below. In the first, OK without a choice brings the message, and
    // OK with rbContinue returns true. In the second the question is closed, which returns false.
    ModalDriver user{
        [](QWidget &question) {
            Click(question, "btnOK");
            Find<QAbstractButton>(question, "rbContinue")->click();
            SavePicture(question, "double-deductions");
            Click(question, "btnOK");
        },
        Says("请先选择处理方式后，再点击【确定】按钮。"),
        [](QWidget &question) { question.close(); },
    };
    EXPECT_TRUE(ShowYKYJCheckRes("王芳"));
    EXPECT_FALSE(ShowYKYJCheckRes("王芳"));
    EXPECT_TRUE(user.Done());
}

// One row for all persons of an item and rate.
TEST_F(EditorTest, SumsUpPersonsInOneRow)
{
    IKRV_YKYJ_TaxItemManagerHZXM *const summaries = GetYKYJCategoryManager()->GetSummaryManager();
    // Zero means success; otherwise the test ends here and shows the manager's message.
    ASSERT_EQ(summaries->Init(), 0) << Message(summaries);
    const std::unique_ptr<TIncomeEdit> form = NewReportHzEdit(Manager("0101"), "06-02-01-00");
    // The form is made for wages but works on the summaries. There is no row to start from, hence
    // nullptr here and fmNew below.
    form->Prepare(summaries, nullptr);
    const auto enter = [](QWidget &window, const char *sum) {
        Enter(window, "edtSRE", "20000");
        Enter(window, "edtLJSRE", QString(sum));
        Enter(window, "edtLJJCFY", "20000");
    };
    ModalDriver user{
        [&](QWidget &window) {
            EXPECT_EQ(window.windowTitle(), "正常工资薪金所得 新增");
            EXPECT_EQ(window.focusWidget()->objectName(), "edtSRE");
            enter(window, "100000");
            // 100000 - 20000 = 80000, and 3 % of that are 2400. The rate belongs to the row: a
            // single person with 80000 would be beyond the 36000 up to which 3 % apply, but this
            // sum comes from several persons.
            EXPECT_EQ(Text(window, "edtYNSSDE"), "80000.00");
            EXPECT_EQ(Text(window, "edtYNSE"), "2400.00");
            EXPECT_FALSE(Find<QWidget>(window, "edtFY")->isEnabled());
            SaveForm(window, "summary-row", 1280);
            Click(window, "btnSave");
            // Item and rate identify a row, so this one collides with the first. Escape leaves the
            // stored row as it is, and the second click on the button overwrites it.
            enter(window, "110000"); // the same rate again
            Click(window, "btnSave");
            Click(window, "btnSave");
            window.close();
        },
        Says("新增成功"),
        Says("已经存在该税率的本月汇总申报数据，是否覆盖？", Qt::Key_Escape),
        Says("是否覆盖？"),
        Says("修改成功"),
    };
    EXPECT_TRUE(form->Execute(TIncomeEdit::fmNew));
    EXPECT_TRUE(user.Done());
    // A count of 2 or a sum of 210000 would mean that the second entry was added instead of
    // replacing the first.
    EXPECT_EQ(Read("SELECT COUNT(*)||' '||SUM(LJSRE) FROM KRV_YKYJ_HZXMB"), "1 110000");
}

} // namespace
