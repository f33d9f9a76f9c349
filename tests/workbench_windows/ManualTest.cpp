#include "Desk.h"
#include "interfaces/basefuncs/IProgressView.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/workbench/WorkbenchEntries.h"

namespace {

using ManualTest = Desk;

// Opened in the middle of work: the progress window comes and goes, with questions in between, and the manual stays.
TEST_F(ManualTest, BelongsToNoProgressWindow)
{
    system.Program().Window().show();
    IProgressView &progress = *GlobalUIService()->GetProgressView();
    progress.Show();
    QWidget *const work = QApplication::activeModalWidget();
    work->activateWindow(); // as a desktop may
    ASSERT_TRUE(QTest::qWaitFor([&] { return QApplication::activeWindow() == work; }));
    OperationClick(0);
    const QPointer<QWidget> manual = QApplication::activeModalWidget();
    ASSERT_EQ(manual->windowTitle(), "操作手册");
    ASSERT_EQ(manual->parentWidget(), &system.Program().Window());
    for (int question = 0; question < 3; ++question) {
        ModalDriver user{Says("继续？")};
        progress.Hide();
        EXPECT_TRUE(GlobalUIService()->Confirm("继续？"));
        progress.Show();
        ASSERT_EQ(work->windowHandle()->transientParent(), manual->windowHandle());
    }
    progress.Hide();
    ASSERT_TRUE(manual && manual->isVisible());
    manual->close();
}

} // namespace
