#include "frame/Error.h"
#include "platform/system/InstallationSettings.h"
#include "platform/system/Paths.h"
#include "platform/system/ViewMessages.h"

#include <QCoreApplication>
#include <QDir>
#include <QFileInfo>
#include <QTemporaryDir>
#include <QThread>

#include <gtest/gtest.h>

namespace {

class View final : public QObject {
public:
    QStringList messages;

protected:
    bool event(QEvent *event) override
    {
        ViewMessage *message = ViewMessage::From(event);
        if (!message)
            return QObject::event(event);
        messages.append(QStringLiteral("%1 %2 %3").arg(message->message).arg(message->number).arg(message->text));
        message->answer = 999;
        return true;
    }
};

} // namespace

TEST(SystemTest, ViewsReceiveMessages)
{
    ViewId id = 0;
    {
        View view;
        id = RegisterView(&view);
        EXPECT_EQ(RegisterView(&view), id);
        EXPECT_EQ(FindView(id), &view);
        std::unique_ptr<QThread> thread(QThread::create([id] { PostViewMessage(id, 1043, 1LL << 40, "切换"); }));
        thread->start();
        thread->wait();
        EXPECT_TRUE(view.messages.isEmpty());
        QCoreApplication::processEvents();
        EXPECT_EQ(view.messages, QStringList("1043 1099511627776 切换"));
        EXPECT_EQ(SendViewMessage(id, vmCloseQuery), 999);
        PostViewMessage(id, 1);
    }
    QCoreApplication::processEvents();
    EXPECT_EQ(FindView(id), nullptr);
    EXPECT_FALSE(PostViewMessage(id, 1));
    EXPECT_EQ(SendViewMessage(id, 1), 0);
    const View next;
    EXPECT_NE(RegisterView(const_cast<View *>(&next)), id) << "an id never names another view";
}

TEST(SystemTest, ReadsInstallationSettings)
{
    const QTemporaryDir folder;
    qputenv("TELQUIN_INSTALL", QFile::encodeName(folder.path()));
    const QString path = Paths::Data() + "/installation.ini";
    EXPECT_THROW(InstallationSetting("Keys/A"), Error);

    QDir().mkpath(Paths::Data());
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write("; a=b\r\n[Keys]\r\nA = K4%&!r?*=t;w\r\nEmpty=\n[Server]\nA=地址\n");
    file.close();
    EXPECT_EQ(InstallationSetting("Keys/A"), "K4%&!r?*=t;w");
    EXPECT_EQ(InstallationSetting("Keys/Empty"), "");
    EXPECT_EQ(InstallationSetting("Server/A"), "地址");
    EXPECT_EQ(InstallationSetting("Server/B", "none"), "none");
    try {
        InstallationSetting("Server/B");
        FAIL();
    } catch (const Error &error) {
        EXPECT_TRUE(error.Message().contains(path) && error.Message().contains("Server/B"));
    }
}

TEST(SystemTest, FoldersCanBeWrittenTo)
{
    const QTemporaryDir folder;
    qputenv("TELQUIN_HOME", QFile::encodeName(folder.filePath("new/user")));
    EXPECT_EQ(Paths::User(), folder.filePath("new/user"));
    EXPECT_TRUE(QFileInfo(Paths::User()).isWritable());
    EXPECT_TRUE(QFileInfo(Paths::Temporary()).isWritable());
}
