#include "ListTest.h"
#include "frame/services/BaseFuncs.h"

#include <QDir>

namespace {

class EditFormTest : public ListTest { };

// From the search box to the saved row without a mouse.
TEST_F(EditFormTest, EntersOneRowAfterTheOtherByKeyboard)
{
    QWidget &list = Open(&ShowLGHList);
    ModalDriver user{
        [&](QWidget &form) {
            SaveForm(form, "interest-new");
            Press(form, Qt::Key_Tab); // from the work number to the name
            Type(form, "wf");
            Press(form, Qt::Key_Return);
            EXPECT_EQ(Text(form, "edtZZHM"), "31N1");
            EXPECT_EQ(Text(form, "cbbEdtSDXM"), "－请选择－");
            Press(form, Qt::Key_Down);
            Press(form, Qt::Key_Tab);
            Type(form, "12a3..45-6");
            EXPECT_EQ(Text(form, "edtEdtSRE"), "123.45"); // as it was typed
            EXPECT_EQ(Text(form, "edtEdtYNSE"), "24.69");
            SaveForm(form, "interest-filled");
            form.findChild<QWidget *>("edtEdtBZ")->setFocus();
            Press(form, Qt::Key_Return); // from the last field to the button
            EXPECT_TRUE(QTest::qWaitFor([&] { return form.focusWidget()->objectName() == "btnSave"; }, 1000))
                << form.focusWidget()->metaObject()->className() << qPrintable(form.focusWidget()->objectName());
            Press(form, Qt::Key_Return);
            EXPECT_EQ(Text(form, "edtXM"), "");
            EXPECT_EQ(Text(form, "edtEdtSRE"), "0.00");

            // The same person and item once more: the stored row is changed.
            Choose(form, "王芳[A_1]", "上市公司股息红利所得(沪市、深市、创业板)");
            EXPECT_EQ(Text(form, "edtEdtSRE"), "123.45");
            auto *const replaced = Find<QLabel>(form, "lblReplaced");
            EXPECT_TRUE(replaced->isVisible());
            EXPECT_TRUE(replaced->text().contains("原收入123.45元，保存后将修改原有数据"))
                << qPrintable(replaced->text());
            SaveForm(form, "interest-existing");
            Enter(form, "edtEdtSRE", "1000");
            Enter(form, "cbbEdtJJBL", "50");
            EXPECT_EQ(Text(form, "edtEdtYBTSE").isEmpty(), false);
            EXPECT_EQ(Text(form, "edtEdtSJYNSE"), "100.00");
            Click(form, "btnSave");
            form.close(); // without a question
        },
        Says("新增成功"),
        Says("修改成功"),
    };
    Click(list, "btn_Add");
    EXPECT_TRUE(user.Done());
    EXPECT_EQ(Read("SELECT COUNT(*)||' '||SUM(SRE)||' '||SUM(YBTSE) FROM KRV_FLSD_MXB"), "1 1000 100");
    EXPECT_EQ(Grid().RowCount(), 1);
    EXPECT_EQ(Cell(0, "SRE"), "1000.00");
    const QDir temporary = QFileInfo(GetBaseFuncs()->NewTempFileName(".txt")).dir();
    EXPECT_EQ(temporary.entryList(QDir::Files), QStringList()); // no reports that nobody was shown
}

struct Kind {
    int (*show)(ViewId sender);
    const char *picture;
    const char *item;
    std::vector<std::pair<const char *, const char *>> entered; // by control
    std::vector<std::pair<const char *, const char *>> shown;

    friend void PrintTo(const Kind &kind, std::ostream *out) { *out << kind.picture; }
};

class KindsTest : public EditFormTest, public testing::WithParamInterface<Kind> { };

TEST_P(KindsTest, ComputesWithEveryChange)
{
    const Kind &kind = GetParam();
    QWidget &list = Open(kind.show);
    ModalDriver user{
        [&](QWidget &form) {
            Choose(form, "王芳[A_1]", QString::fromUtf8(kind.item));
            for (const auto &[control, text] : kind.entered) {
                if (auto *button = Find<QAbstractButton>(form, control))
                    button->click();
                else
                    Enter(form, control, text);
            }
            for (const auto &[control, text] : kind.shown)
                EXPECT_EQ(Text(form, control), text) << control;
            SaveForm(form, QString::fromLatin1(kind.picture));
            Click(form, "btnSave");
            form.close();
        },
        Says("新增成功"),
    };
    Click(list, "btn_Add");
    EXPECT_TRUE(user.Done());
    ASSERT_EQ(Grid().RowCount(), 1);
    EXPECT_EQ(Cell(0, "YBTSE"), kind.shown.back().second);
}

INSTANTIATE_TEST_SUITE_P(
    Items, KindsTest,
    testing::Values(
        Kind{&ShowLGHList,
             "interest-exempt",
             "国债利息",
             {{"edtEdtSRE", "500.5"}},
             {{"edtEdtMSSD", "500.50"}, {"edtEdtSJYNSE", "0.00"}}},
        Kind{&ShowLGHList,
             "interest-donation",
             "其他利息、股息、红利所得",
             {{"edtEdtSJJZE", "400"}, {"edtEdtSRE", "1000"}, {"edtEdtJMSE", "40"}},
             {{"edtEdtZYKCJZE", "300.00"}, {"edtEdtYNSSDE", "700.00"}, {"edtEdtSJYNSE", "100.00"}}},
        Kind{&ShowCCZLList,
             "lease",
             "个人房屋出租所得",
             {{"edtEdtSRE", "5000"}, {"edtEdtYXKCSF", "500"}, {"cbbEdtSL", "10.00"}},
             {{"edtEdtFYKCBZ", "900.00"}, {"edtEdtYNSSDE", "3600.00"}, {"edtEdtSJYNSE", "360.00"}}},
        Kind{&ShowCCZRSDList,
             "transfer-shares",
             "股权转让所得",
             {{"edtEdtSRE", "9000"}, {"edtEdtCCYZ", "4000"}, {"edtEdtTZDK", "1000"}},
             {{"cbbEdtSL", "20.00"}, {"edtEdtYNSSDE", "4000.00"}, {"edtEdtSJYNSE", "800.00"}}},
        // First with the voucher, then without: what it had proved goes, and the price is taxed.
        Kind{&ShowCCZRSDList,
             "transfer-auction",
             "财产拍卖所得及回流文物拍卖所得",
             {{"rbYES", ""}, {"edtEdtSRE", "9000"}, {"edtEdtCCYZ", "4000"}, {"rbNO", ""}, {"cbbEdtSL", "2.00"}},
             {{"edtEdtCCYZ", "0.00"}, {"edtEdtSJYNSE", "180.00"}}},
        Kind{&ShowORSDList,
             "occasional",
             "有奖发票奖金",
             {{"edtEdtSRE", "1000"}, {"edtEdtMSSD", "200"}},
             {{"edtEdtSJYNSE", "160.00"}}}),
    [](const auto &info) { return QString(info.param.picture).remove(u'-').toStdString(); });

// What can't be saved says why beside the field and keeps what was entered.
TEST_F(EditFormTest, RefusesWhatIsWrongAndAsksBeforeItIsLost)
{
    QWidget &list = Open(&ShowCCZRSDList);
    ModalDriver user{
        [&](QWidget &form) {
            Click(form, "btnSave"); // nobody yet
            ASSERT_TRUE(Find<TIntelligentSearch>(form, "edtGH")->Pick("A10[赵敏]"));
            Click(form, "btnSave"); // no item
            Choose(form, "王芳[A_1]", "其他财产转让所得");
            Enter(form, "edtEdtSRE", "100");
            Enter(form, "edtEdtQT", "200");
            Click(form, "btnSave");
            EXPECT_EQ(Find<TKRVEdit>(form, "edtEdtQT")->CustomedHintText(), "其他不能大于收入。");
            EXPECT_EQ(Text(form, "lblTips"), "其他不能大于收入。");
            SaveForm(form, "transfer-refused");
            EXPECT_EQ(form.focusWidget()->objectName(), "edtEdtQT");
            Enter(form, "edtEdtSRE", "150");
            EXPECT_EQ(Text(form, "lblTips"), "其他不能大于收入。");
            Enter(form, "edtEdtSRE", "300"); // the other value was wrong
            EXPECT_EQ(Text(form, "lblTips"), "");
            EXPECT_FALSE(Find<TKRVEdit>(form, "edtEdtQT")->HasError());
            Enter(form, "edtEdtQT", "0");
            Enter(form, "edtEdtSJJZE", "10");
            Enter(form, "edtEdtZYKCJZE", "20");
            Click(form, "btnSave");
            EXPECT_EQ(Text(form, "lblTips"), "实际捐赠额不能小于准予扣除的捐赠额。");
            form.close(); // stays
            EXPECT_TRUE(form.isVisible());
            form.close(); // goes
            EXPECT_FALSE(form.isVisible());
        },
        Says("纳税人信息不全"),
        Says("请选择一个所得项目"),
        [](QWidget &question) { QTest::keyClick(&question, Qt::Key_Escape); },
        Presses("不保存"),
    };
    Click(list, "btn_Add");
    EXPECT_TRUE(user.Done());
    EXPECT_EQ(Read("SELECT COUNT(*) FROM KRV_FLSD_MXB"), "0");
}

// A hint is shown, but the row is saved; a row of an item that has ended can be shown only.
TEST_F(EditFormTest, HintsLetARowPassAndEndedItemsDoNot)
{
    IIncomeItemManager *manager = KRV_FLSD_TaxItemManagerLGH();
    EXPECT_EQ(Save(manager, {Row(manager, "N1", "0701", {{"SRE", "100"}})}), 0) << Message(manager);
    QWidget &list = Open(&ShowLGHList);
    As<IKRV_FLSD_TaxItemLGH>(Grid().Row(0))->SetCGYFS(5); // as an import leaves it
    ModalDriver user{
        [&](QWidget &form) {
            EXPECT_FALSE(Find<QWidget>(form, "edtXM")->isEnabled());
            Click(form, "btnSave");
            form.close();
        },
        Says("仅适用于上市公司"),
        Says("修改成功"),
        [&](QWidget &form) {
            Choose(form, "王芳[A_1]", "税收递延型商业养老金（已失效）");
            EXPECT_FALSE(Find<QWidget>(form, "btnSave")->isEnabled());
            form.close();
        },
    };
    Grid().Select(Grid().Row(0));
    Click(list, "btn_Modify");
    Click(list, "btn_Add");
    EXPECT_TRUE(user.Done());
}

// One row for many small payments, once the tax authority allows it.
TEST_F(EditFormTest, SummaryNeedsNoPersonButAnActivation)
{
    QWidget &list = Open(&ShowORSDList);
    ModalDriver user{
        [&](QWidget &form) {
            EXPECT_FALSE(Find<QWidget>(form, "rBtnHZSB")->isEnabled());
            EXPECT_TRUE(Find<QWidget>(form, "lbl_sumHint")->isVisible());
            form.close();
        },
        [&](QWidget &form) {
            EXPECT_FALSE(Find<QWidget>(form, "lbl_sumHint")->isVisible());
            Click(form, "rBtnHZSB");
            EXPECT_EQ(Text(form, "edtXM"), "汇总申报");
            EXPECT_FALSE(Find<QWidget>(form, "edtXM")->isEnabled());
            Enter(form, "cbbEdtSDXM", "有奖发票奖金");
            Enter(form, "edtEdtSRE", "1000");
            SaveForm(form, "occasional-summary");
            Click(form, "btnSave");
            form.close();
        },
        Says("新增成功"),
    };
    Click(list, "btn_Add");
    Run("INSERT INTO PZB_NEW(Kjywrid,LXID,GZXX) VALUES(?,'hzsbktxx','{\"hzsbktxxLb\":[\"1000\"]}')", {Company()});
    (void)GetHZSBKTXXCodeDict()->UpdateDict(0);
    Click(list, "btn_Add");
    EXPECT_TRUE(user.Done());
    ASSERT_EQ(Grid().RowCount(), 1);
    Open(&ShowORSDList); // read again
    EXPECT_EQ(Cell(0, "XM"), "汇总申报");
    EXPECT_EQ(Cell(0, "ZZHM"), "");
    EXPECT_TRUE(EditCell(0, "SRE"));
    EXPECT_FALSE(EditCell(0, "JMSE")); // reductions belong to persons
}

} // namespace
