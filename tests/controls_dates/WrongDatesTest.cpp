#include "controls/fields/KRVDateEdit.h"
#include "fixtures/PagesTest.h"

namespace {

struct DateForm {
    const char *function;
    bool isDialog;
    const char *opener; // of the dialog or the search conditions; null where there is nothing to open
    const char *field;
    const char *button; // that takes what was entered
};

constexpr DateForm Forms[] = {
    {"300-02-01-00-00", false, "btnSearch", "dtGXSJ_Q", "btn1"},
    {"300-02-01-00-00", true, "btnAdd", "dtpEdtRZSGRQ", "btnSave"},
    {"300-22-00-00-00", false, "btnSearch", "dtJFYF", "btnQuery"},
    {"300-22-00-00-00", true, "btnAdd", "dtJFYF", "btnSave"},
    {"300-11-01-00-00", false, nullptr, "edtSKSSQQ", "btnSearch"},
    {"300-11-02-00-00", false, nullptr, "edtSKSSQZ", "btnSearch"},
    {"300-07-03-00-00", true, "btnYKJCX", "dtSkssyf", "btnQuery"},
    {"300-15-03-00-00", false, nullptr, "dtFrom", "btnQuery"},
    {"300-10-02-00-00", false, "btn_Find", "dtSBSJZ", "btnSearch"},
    {"300-12-01-03-00", true, nullptr, "edtMonth", "btnSearch"},
};

class WrongDatesTest : public PagesTest {
protected:
    // Pages that were opened before are still there.
    static QWidget *Shown(QWidget &form, const char *name)
    {
        const QList<QWidget *> all = form.findChildren<QWidget *>(QLatin1StringView(name));
        const auto found = std::ranges::find_if(all, &QWidget::isVisible);
        return found == all.end() ? throw std::runtime_error(name) : *found;
    }
    // Types it as the user does, who then leaves the field and goes on.
    static void Enter(QWidget &form, const DateForm &entry)
    {
        Settle();
        form.activateWindow();
        EXPECT_TRUE(QTest::qWaitFor([&] { return QApplication::activeWindow() == &form; }));
        auto *const field = static_cast<TKRVDateEdit *>(Shown(form, entry.field));
        field->setFocus();
        field->clear();
        QTest::keyClicks(field, "2026-13-01");
        QTest::keyClick(field, Qt::Key_Tab);
        EXPECT_EQ(field->text(), "");
        QTest::mouseClick(Shown(form, entry.button), Qt::LeftButton);
        EXPECT_EQ(form.focusWidget(), field);
    }
};

} // namespace

// It vanishes when its field is left, and must not count as an empty one then.
TEST_F(WrongDatesTest, AreRefusedByEveryForm)
{
    const ModalDriver::Step refuses = Says("2026-13-01不是有效的时间。");
    for (const DateForm &entry : Forms) {
        SCOPED_TRACE(std::string(entry.function) + ' ' + entry.field + ' ' + entry.button);
        const ModalDriver::Step enter = [&](QWidget &form) {
            Enter(form, entry);
            form.close();
        };
        ModalDriver user = entry.isDialog ? ModalDriver{enter, refuses} : ModalDriver{refuses};
        Open(entry.function);
        if (entry.opener)
            QTest::mouseClick(Shown(Window(), entry.opener), Qt::LeftButton);
        if (!entry.isDialog)
            Enter(Window(), entry);
        EXPECT_TRUE(user.Done());
    }
}
