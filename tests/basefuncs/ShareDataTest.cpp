/*
 * Tests the data that the program shows to other programs through named shared memory. Values and
 * view descriptions are set on the interface, SaveToShareMem writes them as one block, and the
 * helpers here decode that block from its raw bytes, independently of the class that wrote it. The
 * client block is written when its switch is on or the check is turned off with
 * SetCheckTestDebug(false), which most tests do first. Saving with true writes at once; saving
 * with false is delayed, so the test has to run the event loop.
 */
#include "fixtures/TestSystem.h"
#include "frame/Gbk.h"
#include "frame/services/BaseFuncs.h"
#include "interfaces/basefuncs/IShareDataInf.h"
#include "platform/system/Sharing.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QLabel>
#include <QPushButton>
#include <QTest>
#include <QtEndian>

#include <gtest/gtest.h>

namespace {

using Record = std::pair<QString, QString>;

// Reads a block as another program does.
std::vector<Record> ReadPicture(const QString &name)
{
    // The block starts with its name, holds the length of the data as a little-endian 32-bit
    // number at byte 24, and has its records from byte 100 on. The header and the data together
    // make up the size: 100 + 10,490,760 = 10,490,860.
    const SharedMemory memory(name, 10'490'860);
    const char *block = reinterpret_cast<const char *>(memory.Data());
    if (qstrcmp(block, "KRV_OPERATION_AREA_DATA") != 0)
        return {};
    const char *at = block + 100;
    const char *const end = at + qFromLittleEndian<qint32>(block + 24);
    // A text is a 4-byte length followed by that many GBK bytes. The position moves past the text
    // before it is used, which is why the bytes are taken from at - size.
    const auto text = [&] {
        const auto size = qFromLittleEndian<qint32>(at);
        at += 4 + size;
        return FromGbk(QByteArray(at - size, size));
    };
    std::vector<Record> records;
    while (at < end) {
        // The key is read in a statement of its own because C++ does not fix the order in which
        // call arguments are evaluated; two calls in one argument list could swap key and value.
        const QString key = text();
        records.emplace_back(key, text());
    }
    return records;
}

// An absent key gives "missing", so a failed comparison can be told from a key whose value is
// empty.
QString Value(const std::vector<Record> &records, const QString &key)
{
    const auto found = std::find_if(records.begin(), records.end(), [&](const Record &r) { return r.first == key; });
    return found == records.end() ? QStringLiteral("missing") : found->second;
}

const QString ClientBlock = QStringLiteral("KRVOpt_Share_Data");

// The client pointer is borrowed from the service and never deleted here. The test system is
// declared first, so it exists before the service is asked.
class ShareDataTest : public testing::Test {
protected:
    TestSystem system;
    IShareDataInf *client = GetBaseFuncs()->GetShareData();
};

} // namespace

TEST_F(ShareDataTest, OnlyTheSwitchTurnsTheClientPictureOn)
{
    EXPECT_EQ(GetBaseFuncs()->GetShareData(), client);
    EXPECT_TRUE(client->IsInactive());
    // While the switch is off, even an immediate save is refused, and no block is created for
    // others to find.
    EXPECT_FALSE(client->SaveToShareMem(true));
    EXPECT_FALSE(SharedMemory::Exists(ClientBlock));

    // The navigation data has a block of its own and is saved without the switch.
    IShareDataInf *navigation = GetBaseFuncs()->GetNavShareData();
    navigation->SetItemValue("Nav", "{}");
    EXPECT_TRUE(navigation->SaveToShareMem(true));
    const auto records = ReadPicture("KRVOpt_Nav_Data");
    ASSERT_EQ(records.size(), 8u);
    EXPECT_EQ(records.front(), Record("Nav", "{}"));
    EXPECT_EQ(records.back(), Record("KRV_DATA_END", "KRV_DATA_END"));
}

TEST_F(ShareDataTest, ReadsItsSwitch)
{
    // The setting is written before the client is first asked, so it takes effect without a
    // restart.
    GetBaseFuncs()->IniWriteString(system.Installation() + "/AppComs/Main/TavoStatic.cfg", "StaticInfo", "TestDebug",
                                   "1");
    EXPECT_FALSE(client->IsInactive());
}

TEST_F(ShareDataTest, OtherProgramsReadTheKeysInOrder)
{
    client->SetCheckTestDebug(false);
    client->SetItemValue("company.nsrsbh", "张三的公司");
    // Asking for an unknown key adds it with an empty value, which is why "new" appears below,
    // just ahead of the end record.
    EXPECT_EQ(client->GetItemValue("new"), "");
    ASSERT_TRUE(client->SaveToShareMem(true));
    const auto records = ReadPicture(ClientBlock);
    const char *const keys[] = {"seqNo",
                                "app.name",
                                "app.exeFileName",
                                "app.path",
                                "app.version",
                                "app.appId",
                                "app.area",
                                "app.state",
                                "company.djxh",
                                "company.nsrsbh",
                                "business.sdyf",
                                "business.bmbh",
                                "view.main",
                                "view.current.module",
                                "view.current.popup",
                                "view.current.state",
                                "new",
                                "KRV_DATA_END"};
    ASSERT_EQ(records.size(), std::size(keys));
    for (size_t i = 0; i < records.size(); ++i)
        EXPECT_EQ(records[i].first, keys[i]);
    EXPECT_EQ(Value(records, "seqNo"), "1");
    EXPECT_EQ(Value(records, "company.nsrsbh"), "张三的公司");
    EXPECT_EQ(Value(records, "app.state"), "starting");
    EXPECT_EQ(Value(records, "view.main"), "None");

    // The value is blanked in the object alone, so getting it back proves that it was loaded from
    // the block. The count of 17 is the 18 records less the end record, which is not kept as an
    // item.
    client->SetItemValue("company.nsrsbh", "");
    EXPECT_TRUE(client->LoadFromShareMem());
    EXPECT_EQ(client->GetItemValue("company.nsrsbh"), "张三的公司");
    EXPECT_EQ(client->GetCount(), 17);

    // Opening the same name gives a view of the same bytes, so the header can be damaged in place.
    // The first length is one more than the 10,490,760 bytes that follow the header, and loading
    // has to refuse it rather than read past the block.
    SharedMemory memory(ClientBlock, 10'490'860);
    qToLittleEndian<qint32>(10'490'761, memory.Data() + 24);
    EXPECT_FALSE(client->LoadFromShareMem());
    qToLittleEndian<qint32>(50, memory.Data() + 24); // ends inside a record
    EXPECT_FALSE(client->LoadFromShareMem());
    memory.Data()[0] = 0;
    EXPECT_FALSE(client->LoadFromShareMem());
}

TEST_F(ShareDataTest, DescribesWindowsAndTheirControls)
{
    client->SetCheckTestDebug(false);
    QWidget window;
    window.setGeometry(100, 50, 300, 200);
    // The button sits one level down, so finding it takes a search through nested children.
    auto *panel = new QWidget(&window);
    auto *button = new QPushButton(panel);
    button->setObjectName("btnSave");
    button->setGeometry(20, 30, 80, 24);
    window.show();
    EXPECT_EQ(client->FindControl(&window, "btnSave"), button);
    EXPECT_EQ(client->FindControl(&window, "none"), nullptr);

    IModuleViewDataInf *view = client->GetCurrentModule();
    view->SetName("frmTest");
    view->SetVisible(true);
    view->SetState(svsReady);
    view->SetRectFromControl(&window);
    view->AddControl("save", button, sctButton, "保存", 1, 2, 0, 10);
    // No control named "month" was added, so GetControl creates the entry; it becomes the second
    // command below.
    view->GetControl("month")->SetValueText("202401");
    view->AddControl("save", button, sctButton, "保存", 1, 2, 0, 10); // the same entry again
    // Two delayed saves in a row are merged into one picture, which the sequence number of 1
    // confirms further down.
    client->SaveToShareMem(false);
    client->SaveToShareMem(false);
    QTest::qWait(350); // the place is taken after 100 ms, the picture written after 200

    const auto records = ReadPicture(ClientBlock);
    EXPECT_EQ(Value(records, "seqNo"), "1");
    EXPECT_EQ(Value(records, "view.current.state"), "ready");
    const QJsonObject json = QJsonDocument::fromJson(Value(records, "view.current.module").toUtf8()).object();
    EXPECT_EQ(json["name"].toString(), "frmTest");
    EXPECT_EQ(json["rect"].toObject()["w"].toInt(), 300);
    // No type was set on this view, and an unset type is left out of the JSON instead of being
    // written empty.
    EXPECT_FALSE(json.contains("type"));
    const QJsonArray commands = json["commands"].toArray();
    ASSERT_EQ(commands.size(), 2);
    // The four numbers given to AddControl are an offset and a size within the button. The offset
    // 1, 2 is mapped to the screen; the width 0 means the button's own 80, while the height 10 is
    // taken as given.
    const QPoint corner = button->mapToGlobal(QPoint(1, 2));
    const QJsonObject rect{{"x", corner.x()}, {"y", corner.y()}, {"w", 80}, {"h", 10}};
    EXPECT_EQ(commands[0]["rect"].toObject(), rect);
    EXPECT_EQ(commands[0]["cmd"].toString(), "save");
    EXPECT_EQ(commands[0]["name"].toString(), "保存");
    EXPECT_EQ(commands[1].toObject(), QJsonObject({{"type", "value"}, {"name", "month"}, {"value", "202401"}}));
}

TEST_F(ShareDataTest, NestedPopupsComeBack)
{
    // Backups form a stack: popup 7 is put away, then popup 8, and each backup leaves an empty
    // current popup. The restores bring back 8 and then 7; the third finds nothing stored and
    // leaves 7 in place.
    client->SetCheckTestDebug(false);
    client->OpenedPopup(7, "first", "标题", svtConfirm);
    client->BackupPopupView();
    client->OpenedPopup(8, "second", "", svtTip);
    client->BackupPopupView();
    EXPECT_EQ(client->GetCurrentPopup()->GetName(), "");
    client->RestorePopupView();
    client->RestorePopupView();
    client->RestorePopupView();
    const QJsonObject json = QJsonDocument::fromJson(client->GetCurrentPopup()->ToJson().toUtf8()).object();
    EXPECT_EQ(json["name"].toString(), "first");
    EXPECT_EQ(json["type"].toString(), "confirm");
    EXPECT_EQ(json["handle"].toInt(), 7);
    client->ClosedPopup();
    EXPECT_EQ(client->GetCurrentPopup()->ToJson(), "None");
}
