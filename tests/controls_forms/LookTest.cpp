#include "controls/style/Look.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/style/Icons.h"
#include "fixtures/Driving.h"
#include "fixtures/Pictures.h"

#include <QCheckBox>
#include <QComboBox>
#include <QDateEdit>
#include <QDialogButtonBox>
#include <QGridLayout>
#include <QHeaderView>
#include <QLabel>
#include <QLineEdit>
#include <QMenu>
#include <QPlainTextEdit>
#include <QProgressBar>
#include <QPushButton>
#include <QRadioButton>
#include <QSpinBox>
#include <QTabBar>
#include <QTreeWidget>

#include <gtest/gtest.h>

namespace {

QColor BorderOf(QWidget &field)
{
    return field.grab().toImage().pixelColor(field.width() / 2, 1);
}

template <class Button>
Button *Ticked(const QString &text, bool checked, bool enabled = true)
{
    auto *button = new Button(text);
    button->setAutoExclusive(false);
    button->setChecked(checked);
    button->setEnabled(enabled);
    return button;
}

} // namespace

// Every standard widget in the look of the program, in one picture.
TEST(LookTest, DrawsTheStandardWidgets)
{
    Tfrm_CustomedDlg dialog;
    dialog.setWindowTitle(QStringLiteral("控件外观"));
    auto *grid = new QGridLayout(dialog.Body());
    grid->setContentsMargins(24, 16, 24, 16);
    const auto row = [&](const QString &caption, const QWidgetList &widgets) {
        const int line = grid->rowCount();
        grid->addWidget(new QLabel(caption), line, 0);
        for (int i = 0; i < widgets.size(); ++i)
            grid->addWidget(widgets[i], line, i + 1, 1, widgets.size() == 1 ? 4 : 1);
    };

    auto *plain = new QLineEdit(QStringLiteral("张三")), *wrong = new QLineEdit(QStringLiteral("11010119900230001")),
         *disabled = new QLineEdit(QStringLiteral("停用")), *empty = new QLineEdit;
    Look::SetError(wrong, true);
    disabled->setEnabled(false);
    empty->setPlaceholderText(QStringLiteral("请输入姓名"));
    row(QStringLiteral("输入框："), {plain, wrong, disabled, empty});

    auto *combo = new QComboBox, *editable = new QComboBox;
    for (QComboBox *box : {combo, editable})
        box->addItems({QStringLiteral("居民身份证"), QStringLiteral("中国护照"), QStringLiteral("外国护照")});
    editable->setEditable(true);
    auto *date = new QDateEdit(QDate(2026, 12, 1));
    date->setCalendarPopup(true);
    row(QStringLiteral("选择："), {combo, editable, new QSpinBox, date});

    QWidgetList buttons;
    for (const auto &[caption, look] :
         {std::pair("确定", Look::ButtonLook::Primary), std::pair("取消", Look::ButtonLook::Plain),
          std::pair("查看", Look::ButtonLook::Accent), std::pair("更多", Look::ButtonLook::Flat)}) {
        buttons << new QPushButton(QString::fromUtf8(caption));
        Look::SetButtonLook(buttons.last(), look);
    }
    row(QStringLiteral("按钮："), buttons);
    row(QStringLiteral("复选框："),
        {Ticked<QCheckBox>(QStringLiteral("选中"), true), Ticked<QCheckBox>(QStringLiteral("未选"), false),
         Ticked<QCheckBox>(QStringLiteral("停用"), true, false)});
    row(QStringLiteral("单选框："),
        {Ticked<QRadioButton>(QStringLiteral("选中"), true), Ticked<QRadioButton>(QStringLiteral("未选"), false),
         Ticked<QRadioButton>(QStringLiteral("停用"), true, false)});

    auto *progress = new QProgressBar;
    progress->setValue(42);
    row(QStringLiteral("进度："), {progress});
    auto *tabs = new QTabBar;
    for (const char *page : {"基本信息", "任职信息", "联系方式"})
        tabs->addTab(QString::fromUtf8(page));
    row({}, {tabs});
    auto *tree = new QTreeWidget;
    tree->setHeaderLabels({QStringLiteral("部门"), QStringLiteral("人数")});
    for (const char *name : {"财务部", "销售部", "生产部"}) {
        auto *item = new QTreeWidgetItem(tree, {QString::fromUtf8(name), QStringLiteral("12")});
        new QTreeWidgetItem(item, {QStringLiteral("一组"), QStringLiteral("5")});
    }
    tree->topLevelItem(0)->setExpanded(true);
    tree->setCurrentItem(tree->topLevelItem(1));
    tree->setFixedHeight(170);
    row(QStringLiteral("列表："), {tree});
    auto *memo = new QPlainTextEdit(QStringLiteral("第一行\n第二行\n第三行\n第四行"));
    memo->setFixedHeight(64);
    row(QStringLiteral("备注："), {memo});
    dialog.show();
    plain->setFocus();
    SavePicture(dialog, QStringLiteral("look-widgets"), true);

    EXPECT_NE(BorderOf(*wrong), BorderOf(*empty));
    EXPECT_NE(BorderOf(*plain), BorderOf(*empty)) << "the focus must be seen";

    QMenu menu;
    menu.addAction(QStringLiteral("新增人员"))->setShortcut(QKeySequence(QStringLiteral("Ctrl+N")));
    menu.addAction(Look::Icon(QStringLiteral("delete")), QStringLiteral("删除"));
    menu.addSeparator();
    menu.addMenu(QStringLiteral("更多操作"));
    menu.popup({});
    SavePicture(menu, QStringLiteral("look-menu"), true);
}

// What can only be read asks for nothing.
TEST(LookTest, OnlyFieldsThatTakeTextShowTheirPrompt)
{
    Look::Apply();
    QLineEdit field;
    field.setFixedSize(200, 32);
    field.setReadOnly(true);
    const QImage bare = field.grab().toImage();
    field.setPlaceholderText(QStringLiteral("请输入姓名"));
    EXPECT_EQ(field.grab().toImage(), bare);
    field.setReadOnly(false);
    const QImage asking = field.grab().toImage();
    field.setPlaceholderText({});
    EXPECT_NE(field.grab().toImage(), asking);
    field.setPlaceholderText(QStringLiteral("请输入姓名"));
    field.setReadOnly(true);
    EXPECT_EQ(field.grab().toImage(), bare);
}

// A notice, a name or a message from outside.
TEST(LookTest, NoLabelTakesForeignTextForMarkup)
{
    Look::Apply();
    const QString text = QStringLiteral("<b>王芳</b><img src=\"/dev/zero\">");
    QLabel foreign(text), plain(text), ours(QStringLiteral("<b>王芳</b>")), must(QStringLiteral("* 姓名："));
    plain.setTextFormat(Qt::PlainText);
    ours.setTextFormat(Qt::RichText);
    for (QLabel *label : {&foreign, &plain, &ours, &must})
        label->show();
    EXPECT_EQ(foreign.sizeHint(), plain.sizeHint());
    EXPECT_LT(ours.sizeHint().width(), foreign.sizeHint().width());

    const QImage shown = must.grab().toImage();
    const auto isRed = [&](int x) {
        for (int y = 0; y < shown.height(); ++y) {
            if (const QColor colour = shown.pixelColor(x, y); colour.red() > colour.blue() + 100)
                return true;
        }
        return false;
    };
    const int star = must.fontMetrics().horizontalAdvance(u'*');
    EXPECT_TRUE(isRed(star / 2)) << "of what has to be filled in";
    for (int x = star + 1; x < shown.width(); ++x)
        ASSERT_FALSE(isRed(x)) << x;
}

TEST(LookTest, EveryIconDraws)
{
    const QStringList files = QDir(QStringLiteral(":/controls")).entryList({QStringLiteral("*.svg")});
    EXPECT_FALSE(files.isEmpty());
    QWidget sheet;
    sheet.setPalette(QPalette(Qt::white));
    auto *grid = new QGridLayout(&sheet);
    for (const QString &file : files) {
        const QIcon icon = Look::Icon(file.chopped(4));
        QImage empty(24, 24, QImage::Format_ARGB32_Premultiplied);
        empty.fill(Qt::transparent);
        EXPECT_NE(icon.pixmap(24).toImage().convertToFormat(empty.format()), empty) << file.toStdString();
        auto *picture = new QToolButton;
        picture->setIcon(icon);
        picture->setAutoRaise(true);
        grid->addWidget(picture, int(files.indexOf(file)) / 12, int(files.indexOf(file)) % 12);
    }
    SavePicture(sheet, QStringLiteral("look-icons"), true);
}

TEST(LookTest, QtSpeaksChinese)
{
    Look::Apply();
    QDialogButtonBox buttons(QDialogButtonBox::Cancel);
    EXPECT_TRUE(buttons.button(QDialogButtonBox::Cancel)->text().contains(QStringLiteral("取消")));
}
