#include "controls/forms/ExportOption.h"
#include "controls/forms/FeedbackWaiting.h"
#include "controls/forms/FormulaWizard.h"
#include "controls/forms/WebAddress.h"
#include "controls/grid/GridViewer.h"
#include "controls/grid/InvitationConfirmation.h"
#include "fixtures/Driving.h"
#include "fixtures/Pictures.h"
#include "fixtures/TestSystem.h"
#include "frame/BusinessObject.h"
#include "frame/Items.h"
#include "frame/Value.h"
#include "frame/services/CodeDictService.h"
#include "interfaces/messages/IDeclareConfirmationItems.h"

#include <QClipboard>
#include <QComboBox>
#include <QFileDialog>
#include <QLabel>
#include <QLineEdit>
#include <QTextEdit>

#include <gtest/gtest.h>

class SharedDialogsTest : public testing::Test {
protected:
    TestSystem m_system;
};

TEST_F(SharedDialogsTest, WizardFindsTheFormula)
{
    QStringList days;
    const auto look = [&](QWidget &wizard) {
        auto *combo = Find<QComboBox>(wizard, "cbbEdtJZTS");
        days.clear();
        for (int i = 1; i < combo->count(); ++i)
            days << GetLJJZTSCodeDict()->GetCodeByName(combo->itemText(i));
        return days;
    };
    ModalDriver user{
        [&](QWidget &wizard) {
            EXPECT_EQ(look(wizard), QStringList({"0", "1", "3", "4"}));
            Find<QComboBox>(wizard, "cbbEdtJZTS")->setFocus();
            Press(wizard, Qt::Key_Down);
            const QString formula = Find<QLineEdit>(wizard, "edtEdtSYGS")->text();
            EXPECT_EQ(formula,
                      GetSYGSCodeDict()->GetNameByCode(
                          GetSYGSCodeDict()->GetFormulaCode(false, false, false, QStringLiteral("0"))));
            EXPECT_FALSE(formula.isEmpty());
            SavePicture(wizard, QStringLiteral("formula-wizard"), true);
            Click(wizard, "rbSSXD_Yes");
            EXPECT_EQ(look(wizard), QStringList({"2", "5"}));
            Click(wizard, "rbZS_Yes");
            EXPECT_EQ(look(wizard), QStringList());
            EXPECT_FALSE(Find<QWidget>(wizard, "rbGG_Yes")->isEnabled());
            Click(wizard, "rbZS_No");
            Click(wizard, "rbSSXD_No"); // the days chosen before come back
            Click(wizard, "btnSave");
        },
        [&](QWidget &wizard) {
            EXPECT_EQ(look(wizard), QStringList({"0", "1", "3"}));
            EXPECT_FALSE(Find<QWidget>(wizard, "rbZS_Yes")->isEnabled());
            EXPECT_TRUE(Find<QAbstractButton>(wizard, "rbGG_Yes")->isChecked()) << "as the register has it";
            Press(wizard, Qt::Key_Escape);
        },
    };
    EXPECT_EQ(ShowFormulaWizard(1),
              GetSYGSCodeDict()->GetNameByCode(GetSYGSCodeDict()->GetFormulaCode(false, false, false, "0")));
    EXPECT_EQ(ShowFormulaWizard(3, true), QString());
    EXPECT_TRUE(user.Done());
}

TEST_F(SharedDialogsTest, ExportKeepsAskingUntilTheFileCanBeWritten)
{
    const QTemporaryDir folder;
    const QString wanted = folder.filePath(QStringLiteral("人员.csv"));
    QFile existing(wanted + QStringLiteral(".xls"));
    ASSERT_TRUE(existing.open(QIODevice::WriteOnly));
    existing.close();
    const auto choose = [&](QWidget &dialog) {
        Find<QLineEdit>(dialog, "fileNameEdit")->setText(wanted);
        QMetaObject::invokeMethod(&dialog, "accept");
    };
    ModalDriver user{
        [](QWidget &dialog) {
            SavePicture(dialog, QStringLiteral("export-option"), true);
            Click(dialog, "btnOk");
            EXPECT_TRUE(dialog.isVisible());
            Click(dialog, "RBtnStandExport");
            Click(dialog, "btnOk");
        },
        choose,
        [](QWidget &overwrite) { Click(overwrite, "btnRight"); },
        choose,
        [](QWidget &overwrite) { Click(overwrite, "btnLeft"); },
        [](QWidget &dialog) { Click(dialog, "btnCancel"); },
    };
    const QString filter = QStringLiteral("导出Excel文件（*.xls）|*.xls");
    Ref<IExportInfo> info;
    EXPECT_EQ(ShowExportFBOption(QStringLiteral("保存"), info, filter), 0);
    ASSERT_TRUE(info);
    EXPECT_EQ(info->FileName(), existing.fileName());
    EXPECT_EQ(info->ExportKind(), 1);
    EXPECT_EQ(ShowExportFBOption(QStringLiteral("保存"), info, filter), -1);
    EXPECT_EQ(info->FileName(), existing.fileName());
    EXPECT_TRUE(user.Done());
}

TEST_F(SharedDialogsTest, FeedbackWaitsForTheUserOrTheClock)
{
    ModalDriver user{
        [](QWidget &dialog) {
            EXPECT_TRUE(Find<QLabel>(dialog, "lbl4")->text().contains(QStringLiteral("【更正反馈】")));
            SavePicture(dialog, QStringLiteral("feedback-waiting"), true);
            auto *text = Find<QLabel>(dialog, "lblTimes"); // it has no title to drag it by
            const QPoint place = dialog.pos(), hold(50, 10), shift(40, 25);
            QTest::mousePress(text, Qt::LeftButton, {}, hold);
            QTest::mouseMove(text, hold + shift);
            QTest::mouseRelease(text, Qt::LeftButton, {}, hold);
            EXPECT_EQ(dialog.pos(), place + shift);
            Click(dialog, "btnFeedback");
        },
        [](QWidget &dialog) { Press(dialog, Qt::Key_Escape); },
    };
    EXPECT_EQ(ShowFeedbackWaiting(QStringLiteral("A1"), QStringLiteral("【更正反馈】")), fcFetchNow);
    EXPECT_EQ(ShowFeedbackWaiting(QStringLiteral("A1")), fcCancelled);
    EXPECT_TRUE(user.Done());
}

namespace {

class Person final : public TBusinessObject, public IDeclareConfirmationItem {
    TELQUIN_VALUE(QString, ZRRDAH)
    TELQUIN_VALUE(QString, GH)
    TELQUIN_VALUE(QString, XM)
    TELQUIN_VALUE(QString, ZZLX, QStringLiteral("201"))
    TELQUIN_VALUE(QString, ZZHM)
    TELQUIN_VALUE(QString, GJDQ, QStringLiteral("156"))
    TELQUIN_VALUE(QString, QRSJ)
    TELQUIN_VALUE(QString, SSSJ)
    TELQUIN_VALUE(QString, QRZT)
    TELQUIN_VALUE(QString, NSRID)
    TELQUIN_VALUE(QString, SSHFSJ)
    TELQUIN_VALUE(QDate, SXRQ)

public:
    Person(const QString &name, const QString &number, const QString &state)
    {
        m_XM = name;
        m_ZZHM = number;
        m_QRZT = state;
    }
    QString XM_PY() const override { return {}; }
    const PropertyTable &Properties() const override
    {
        static const auto table = PropertyTable(TBusinessObject::BaseProperties())
                                      .Field<&Person::m_XM>("XM")
                                      .Field<&Person::m_ZZLX>("ZZLX")
                                      .Field<&Person::m_ZZHM>("ZZHM")
                                      .Field<&Person::m_GJDQ>("GJDQ")
                                      .Field<&Person::m_QRZT>("QRZT");
        return table;
    }
};

class Persons final : public TItems, public IDeclareConfirmationItems {
public:
    IDeclareConfirmationItem *GetItem(int index) const override { return At<IDeclareConfirmationItem>(index); }
    void SetItem(int index, IDeclareConfirmationItem *item) override { Put(index, item); }
    int AddItem(IDeclareConfirmationItem *item) override { return Add(item); }
    int IndexOfZRRDAH(const QString &) const override { return -1; }
    ResultCode SortBy(const QString &, const QString &, bool, bool) override { return 0; }
    IDeclareConfirmationItem *GetItemByZRRDAH(const QString &) const override { return nullptr; }
};

} // namespace

TEST_F(SharedDialogsTest, InvitationNeedsAChoiceAndAnAuthority)
{
    const auto persons = MakeRef<Persons>();
    for (const auto &[name, state] : {std::pair("陈晓明", "0"), std::pair("李华", "1"), std::pair("王芳", "2")})
        persons->Add(MakeRef<Person>(QString::fromUtf8(name), QStringLiteral("110101199003070011"), state).Get());
    ModalDriver user{
        [](QWidget &dialog) {
            SavePicture(dialog, QStringLiteral("invitation"), true);
            Click(dialog, "btnSend");
            EXPECT_TRUE(dialog.isVisible());
            Click(dialog, "btnCancel");
        },
        [](QWidget &box) {
            EXPECT_EQ(Find<QTextEdit>(box, "lblMsg")->toPlainText(),
                      QStringLiteral("请选择需要发起确认邀请的纳税人。"));
            Press(box, Qt::Key_Return);
        },
    };
    ShowInvitationConfirmation(QStringLiteral("A061005019"), persons.Get(), QDateTime::currentDateTime());
    EXPECT_TRUE(user.Done());
}

TEST(WebAddressTest, ShowsTheAddressWhereNoBrowserOpensIt)
{
    struct Case {
        const char *address;
        const char *shown;
    };
    for (const auto &[address, shown] : {Case{"https://tax.example/reset?a=1", "浏览器未能打开"},
                                         Case{"file:///bin/true", "不是网页"}, Case{"tax.example", "不是网页"}}) {
        ModalDriver user{[&](QWidget &window) {
            SavePicture(window, "web-address");
            EXPECT_EQ(Find<QLineEdit>(window, "edtAddress")->text(), address);
            bool says = false;
            for (const auto *label : window.findChildren<QLabel *>())
                says = says || label->text().contains(QString::fromUtf8(shown));
            EXPECT_TRUE(says) << address;
            Click(window, "btnCopy");
        }};
        OpenWebPage(QUrl(QString::fromLatin1(address)));
        EXPECT_TRUE(user.Done()) << address;
        EXPECT_EQ(QApplication::clipboard()->text(), address);
    }
}
