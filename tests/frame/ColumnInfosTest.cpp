/*
 * Loads enciphered column lists from XML and checks how attributes are read, how columns are found
 * and copied, and what remains after a damaged file. Enciphered turns a piece of XML into a file
 * that Init can read, using the global file key. Both tests need a TestSystem, whose user folder
 * holds the files.
 */
#include "fixtures/TestSystem.h"
#include "frame/CommonObjects.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/frame/IColumnInfos.h"

#include <gtest/gtest.h>

namespace {

QString Enciphered(const TestSystem &system, const QByteArray &xml)
{
    QFile file(system.User() + "/columns.xml");
    EXPECT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(xml);
    // The content has to be on disk before the file is enciphered by its name.
    file.close();
    const QString target = system.User() + "/columns.dat";
    EXPECT_TRUE(GetBaseFuncs()->CommonEncryptFile(file.fileName(), target, GetGlobalVars()->GetFileCryptKey(), true));
    return target;
}

} // namespace

TEST(ColumnInfosTest, LoadsAColumnFile)
{
    const TestSystem system;
    const QString file = Enciphered(system, R"(<?xml version="1.0" encoding="UTF-8"?>
<columns>
    <column Caption=" 工号 " Visible="1" Width="80" Enable="TRUE" PropName="GH" FieldName="GH" FieldWidth="$10"/>
    <column Caption="姓名" Visible="yes" IsMust="0" PropName="XM" Unknown="x"><more/></column>
    <column Caption="收入额" Visible="-1" ColumnType="3" PropName="XM" FieldDef=" 0 " Editable="true"/>
</columns>)");
    const Ref<IColumnInfos> columns = CreateColumnInfos();
    ASSERT_TRUE(columns);
    ASSERT_TRUE(columns->Init(file));
    ASSERT_EQ(columns->GetCount(), 3);
    const IColumnInfo *first = columns->First();
    // Blanks around a caption are dropped, whereas FieldDef below keeps its own.
    EXPECT_EQ(first->Caption(), "工号");
    EXPECT_TRUE(first->Visible() && first->Enable());
    // "$10" is read as hexadecimal: 16.
    EXPECT_EQ(first->FieldWidth(), 16);
    const IColumnInfo *second = columns->Items(1);
    // "yes" doesn't count as true, while "1", "-1" and "TRUE" do; a missing Enable is false.
    EXPECT_FALSE(second->Visible() || second->IsMust() || second->Enable());
    EXPECT_EQ(second->Width(), 0) << "what is missing is not the default of a new column";
    const IColumnInfo *last = columns->Last();
    EXPECT_TRUE(last->Visible() && last->Editable());
    EXPECT_EQ(last->FieldDef(), " 0 ");

    // Columns 1 and 2 both have the name XM.
    EXPECT_EQ(columns->IndexOfPropName("XM"), 2) << "the last one counts";
    EXPECT_EQ(columns->CaptionOfPropName("GH"), "工号");
    // Names are compared with regard to case, and an unknown one gives an empty caption.
    EXPECT_EQ(columns->CaptionOfPropName("gh"), "");
    Ref<IColumnInfo> changed = CreateColumnInfo();
    // A column made by itself starts with 100, unlike a loaded one without a Width, which has 0.
    EXPECT_EQ(changed->Width(), 100);
    changed->SetCaption("证件号码");
    columns->Put(0, changed.Get());
    // Put replaces the column, so its old caption is no longer found.
    EXPECT_EQ(columns->IndexOfCaption("工号"), -1);
    EXPECT_EQ(columns->IndexOfCaption("证件号码"), 0);

    const Ref<IColumnInfos> copy = CreateColumnInfos();
    copy->Assign(columns.Get());
    EXPECT_TRUE(copy->Last()->Editable());
    // Assign copies the columns themselves, so the two lists share no objects here.
    EXPECT_NE(copy->Last(), columns->Last());
}

TEST(ColumnInfosTest, RefusesADamagedFileAndLeavesNoPlainCopy)
{
    const TestSystem system;
    // The name is asked for only to learn the folder of temporary files.
    const QString temporary = QFileInfo(GetBaseFuncs()->NewTempFileName(".~tmp")).path();
    const auto plainCopies = [&] { return QDir(temporary).entryList({"*.~tmp"}, QDir::Files); };
    // Taken before any loading, so files already lying there don't disturb the comparison at the
    // end.
    const QStringList before = plainCopies();
    const Ref<IColumnInfos> columns = CreateColumnInfos();

    EXPECT_FALSE(columns->Init(Enciphered(system, R"(<columns><column Caption="工号"/><column)")));
    EXPECT_EQ(columns->GetCount(), 1) << "what stands before the damage";
    QFile plain(system.User() + "/plain.dat");
    ASSERT_TRUE(plain.open(QIODevice::WriteOnly));
    plain.write(R"(<columns><column Caption="工号"/></columns>)");
    plain.close();
    // XML that isn't enciphered is refused, and the column left from the load before is gone.
    EXPECT_FALSE(columns->Init(plain.fileName()));
    EXPECT_EQ(columns->GetCount(), 0);
    EXPECT_FALSE(columns->Init(system.User() + "/missing.dat"));
    EXPECT_EQ(plainCopies(), before);
}
