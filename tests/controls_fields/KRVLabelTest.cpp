/*
 * Checks how a label turns its own markup into rich text, keeps a caption literal when markup is
 * off, grows wider with a mark and reports a click on a link.
 */
#include "controls/fields/KRVLabel.h"
#include "Form.h"

#include <QTextDocument>

#include <gtest/gtest.h>

TEST(KRVLabelTest, MarkupMarkAndLink)
{
    Form form;
    auto *html = form.Add<TKRVLabel>("说明");
    auto *marked = form.Add<TKRVLabel>("必填");
    auto *link = form.Add<TKRVLabel>("链接");
    html->SetIsHtml(true);
    html->SetCaption("<b>请</b>核对\n<fc=#d93025>税款&滞纳金</fc><img src=x><BR><fs=9><fc=clGray>3 < 5");
    marked->SetCaption("姓名");
    const int bare = marked->sizeHint().width();
    marked->SetMarked(true);
    link->SetCaption("查看 <b>");
    link->SetIsLink(true);
    int clicks = 0;
    QObject::connect(link, &TKRVLabel::Clicked, [&] { ++clicks; });
    form.Show();
    QTest::mouseClick(link, Qt::LeftButton);
    form.Save("labels");

    // The line break in the source vanishes while the BR tag makes one, the image is dropped and &
    // stays a plain character. A cursor reports the format of the character before it, so position
    // 1 tests 请 and position 4 tests 税.
    QTextDocument shown;
    shown.setHtml(html->text());
    EXPECT_EQ(shown.toPlainText(), "请核对税款&滞纳金\n3 "); // what begins a tag and doesn't end it is no text
    QTextCursor cursor(&shown);
    cursor.setPosition(1);
    EXPECT_TRUE(cursor.charFormat().font().bold());
    cursor.setPosition(4);
    EXPECT_EQ(cursor.charFormat().foreground().color(), QColor("#d93025"));
    EXPECT_GT(marked->sizeHint().width(), bare);
    EXPECT_EQ(link->text(), "查看 <b>");
    EXPECT_EQ(clicks, 1);
}
