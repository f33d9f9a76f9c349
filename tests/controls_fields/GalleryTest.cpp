/*
 * Paints a table of controls in their states into one picture and checks that the states which
 * matter can be told apart. Each row holds a name and a function that makes the control. The test
 * makes a new control for each state, puts it into that state, renders it and copies the result
 * into its cell. The picture at rest is kept for the row, and the focused, wrong and disabled ones
 * are compared with it.
 */
#include "Form.h"
#include "controls/fields/GuideButton.h"
#include "controls/fields/IntelligentSearch.h"
#include "controls/fields/KRVCheckBox.h"
#include "controls/fields/KRVComboBox.h"
#include "controls/fields/KRVDateEdit.h"
#include "controls/fields/KRVEdit.h"
#include "controls/fields/KRVRadioButton.h"
#include "controls/fields/KRVSpeedButton.h"
#include "controls/fields/KRVTabControl.h"
#include "controls/fields/PopMenuControl.h"
#include "controls/fields/VertListControl.h"

#include <gtest/gtest.h>

namespace {

// The order is that of the columns and of the names in the heading, so a new state needs a name at
// the same place. Normal has to stay first, because the others are compared with it. StateCount
// must stay last, as it sets the number of columns.
enum State { Normal, Hovered, Focused, Wrong, ReadOnly, Disabled, StateCount };

// In logical pixels; the pictures have twice as many each way.
constexpr QSize Cell(170, 48);

// The function returns a new control that belongs to the given parent. A plain function pointer is
// enough, since the lambdas capture nothing; they name QWidget * as their result because a lambda
// that returned the derived type wouldn't convert.
struct Row {
    const char *name;
    QWidget *(*make)(QWidget *parent);
};

// A control added here gets its row by itself, because the height of the page follows from the
// size of this table. One that isn't a button has to be a TField, since the wrong state is set
// through that class.
const Row Rows[] = {
    {"TKRVEdit",
     [](QWidget *parent) -> QWidget * {
         auto *edit = new TKRVEdit(parent);
         edit->setText("张三");
         return edit;
     }},
    {"TKRVEdit, empty",
     [](QWidget *parent) -> QWidget * {
         auto *edit = new TKRVEdit(parent);
         edit->setPlaceholderText("请输入工号");
         return edit;
     }},
    {"TKRVEdit, amount",
     [](QWidget *parent) -> QWidget * {
         auto *edit = new TKRVEdit(parent);
         edit->SetInputStyle(TKRVEdit::IsCurrency);
         edit->SetDecimalLength(2);
         edit->SetValue(12345.6);
         edit->setAlignment(Qt::AlignRight);
         return edit;
     }},
    {"TKRVEdit, underlined",
     [](QWidget *parent) -> QWidget * {
         auto *edit = new TKRVEdit(parent);
         edit->setText("1.50");
         edit->SetSideLines(TKRVEdit::SL_BUTTOM);
         return edit;
     }},
    {"TKRVComboBox",
     [](QWidget *parent) -> QWidget * {
         auto *combo = new TKRVComboBox(parent);
         combo->addItems({"大学本科"});
         return combo;
     }},
    {"TKRVDateEdit",
     [](QWidget *parent) -> QWidget * {
         auto *date = new TKRVDateEdit(parent);
         date->SetDate(QDate(1990, 12, 31));
         return date;
     }},
    {"TIntelligentSearch",
     [](QWidget *parent) -> QWidget * {
         auto *search = new TIntelligentSearch(parent);
         search->setPlaceholderText("请输入姓名");
         return search;
     }},
    {"TVertListControl",
     [](QWidget *parent) -> QWidget * {
         auto *region = new TVertListControl(parent);
         region->SetLevelText(1, "新疆维吾尔自治区");
         region->SetLevelText(2, "乌鲁木齐市");
         region->SetLevelText(3, "天山区");
         return region;
     }},
    {"TKRVCheckBox",
     [](QWidget *parent) -> QWidget * {
         auto *check = new TKRVCheckBox(parent);
         check->setText("残疾");
         check->setChecked(true);
         return check;
     }},
    {"TKRVRadioButton",
     [](QWidget *parent) -> QWidget * {
         auto *radio = new TKRVRadioButton(parent);
         radio->setText("境内人员");
         radio->setChecked(true);
         return radio;
     }},
    {"TKRVSpeedButton", [](QWidget *parent) -> QWidget * { return new TKRVSpeedButton("确定", parent); }},
    {"mbkCancel",
     [](QWidget *parent) -> QWidget * {
         auto *button = new TKRVSpeedButton("取消", parent);
         button->SetButtonKind(TKRVSpeedButton::mbkCancel);
         return button;
     }},
    {"mbkClose",
     [](QWidget *parent) -> QWidget * {
         auto *button = new TKRVSpeedButton("关闭", parent);
         button->SetButtonKind(TKRVSpeedButton::mbkClose);
         return button;
     }},
    {"mbkNext",
     [](QWidget *parent) -> QWidget * {
         auto *button = new TKRVSpeedButton("下一步", parent);
         button->SetButtonKind(TKRVSpeedButton::mbkNext);
         return button;
     }},
    {"TPopControl",
     [](QWidget *parent) -> QWidget * {
         auto *button = new TPopControl("导出申报表", parent);
         button->SetButtonKind(TPopControl::bkUnUsually);
         return button;
     }},
    {"TKRVTabControl",
     [](QWidget *parent) -> QWidget * {
         auto *tab = new TKRVTabControl("减免税额", parent);
         return tab;
     }},
    {"TKRVTabControl, active",
     [](QWidget *parent) -> QWidget * {
         auto *tab = new TKRVTabControl("减免税额", parent);
         tab->SetActive(true);
         return tab;
     }},
    {"TGuideButton",
     [](QWidget *parent) -> QWidget * {
         auto *step = new TGuideButton(parent);
         step->setText("2 附表填写");
         return step;
     }},
    {"TGuideButton, down",
     [](QWidget *parent) -> QWidget * {
         auto *step = new TGuideButton(parent);
         step->setText("2 附表填写");
         step->SetDown(true);
         return step;
     }},
    {"TGuideButton, attention",
     [](QWidget *parent) -> QWidget * {
         auto *step = new TGuideButton(parent);
         step->setText("2 附表填写");
         step->SetTextEx("(待完善)");
         step->SetGuideStyleIndex(0);
         return step;
     }},
};

} // namespace

// fields-states.png is the page to look at after a change of the look.
TEST(GalleryTest, EveryState)
{
    Look::Apply();
    constexpr int Names = 180;
    // One row more than there are controls, for the heading. The width is 180 + 6 * 170 = 1200,
    // and 20 controls make the height 48 * 21 = 1008; doubled, that is 2400 by 2016 pixels.
    QImage page(QSize(Names + StateCount * Cell.width(), Cell.height() * int(std::size(Rows) + 1)) * 2,
                QImage::Format_ARGB32);
    // Set before the painter starts, so that the drawing below can go on counting in logical
    // pixels.
    page.setDevicePixelRatio(2);
    page.fill(Qt::white);
    QPainter painter(&page);
    const char *names[] = {"at rest", "hovered", "focused", "wrong", "read-only", "disabled"};
    for (int state = Normal; state < StateCount; ++state)
        painter.drawText(QPoint(Names + state * Cell.width() + 8, 30), names[state]);
    int y = Cell.height();
    for (const Row &row : Rows) {
        painter.drawText(QRect(8, y, Names, Cell.height()), Qt::AlignVCenter, row.name);
        QImage normal;
        for (int state = Normal; state < StateCount; ++state) {
            // A new form for each state, so that nothing is left over from the state before. It
            // deletes its control at the end of the round.
            QWidget form;
            QWidget *control = row.make(&form);
            auto *line = qobject_cast<QLineEdit *>(control);
            auto *field = dynamic_cast<TField *>(control);
            const bool button = qobject_cast<QAbstractButton *>(control);
            // Only a line edit can be read-only, and buttons take no error. Their cells stay
            // white, and the field pointer, which may be null for a button, isn't used.
            if ((state == ReadOnly && !line) || (state == Wrong && button))
                continue;
            control->setGeometry(4, 8, 150, 32);
            form.setGeometry(QRect(QPoint(300, 300), Cell)); // away from the mouse
            form.show();
            form.activateWindow();
            QApplication::processEvents();
            // Activating the form may have focused the control, and the picture at rest would then
            // show the focus.
            control->clearFocus();
            if (state == Hovered)
                control->setAttribute(Qt::WA_UnderMouse);
            else if (state == Focused)
                control->setFocus(Qt::TabFocusReason), form.setAttribute(Qt::WA_KeyboardFocusChange);
            else if (state == Wrong)
                field->SetCustomedHintText("错误");
            else if (state == ReadOnly)
                line->setReadOnly(true);
            else if (state == Disabled)
                control->setEnabled(false);
            // As dense as the page, so copying it into its cell doesn't scale it: 340 by 96 pixels
            // fill 170 by 48.
            QImage picture(Cell * 2, QImage::Format_ARGB32);
            picture.setDevicePixelRatio(2);
            form.render(&picture);
            painter.drawImage(QPoint(Names + state * Cell.width(), y), picture);
            if (state == Normal)
                normal = picture;
            // Hovered and read-only may look the same as at rest for some controls, so those two
            // are only there to be looked at.
            const bool mustShow = state == Focused || state == Wrong || state == Disabled;
            EXPECT_FALSE(mustShow && picture == normal) << row.name << ", state " << state;
        }
        y += Cell.height();
    }
    // Ends the painting before the page is saved.
    painter.end();
    // The path starts from the folder of the program and not from the working directory.
    // QImage::save makes no folders, so pictures has to be there already.
    page.save(QCoreApplication::applicationDirPath() + "/../../pictures/fields-states.png");
}
