#include "RegisterTest.h"
#include "frame/services/ExcelService.h"
#include "interfaces/frame/IColumnInfos.h"
#include "interfaces/globals/IKjywrInfo.h"

#include <QTemporaryDir>

namespace {

// The register goes out into workbooks and comes back.
class PersonSheetsTest : public FilledRegisterTest {
protected:
    QString Path(const char *name) const { return m_folder.filePath(QString::fromUtf8(name)); }
    static ModalDriver::Step Format(const char *name)
    {
        return [name](QWidget &form) {
            Find<QAbstractButton>(form, name)->click();
            Click(form, "btnOK");
        };
    }
    // The first sheet, opened; its row with the headings.
    static int OpenSheet(const QString &file, const char *heading)
    {
        EXPECT_TRUE(GetExcelService()->Open(file)) << GetExcelService()->LastError().toStdString();
        const IExcelCells &cells = *GetExcelService()->ActiveSheet()->Cells();
        for (int row = 0; row < 10; ++row) {
            for (int column = 0; column < cells.ColumnCount(); ++column) {
                if (cells.Text(column, row).remove('*') == QString::fromUtf8(heading))
                    return row;
            }
        }
        ADD_FAILURE() << "no heading " << heading;
        return -1;
    }
    static int Column(const char *heading, int row)
    {
        const IExcelCells &cells = *GetExcelService()->ActiveSheet()->Cells();
        for (int column = 0; column < cells.ColumnCount(); ++column) {
            if (cells.Text(column, row).remove('*') == QString::fromUtf8(heading))
                return column;
        }
        return -1;
    }

    QTemporaryDir m_folder;
};

} // namespace

TEST_F(PersonSheetsTest, GoOutAndComeBack)
{
    Choose("btnExport", "选中人员", {Says("请选择您要导出的纳税人信息。")});
    Select({&Person(0), &Person(1)});
    Choose("btnExport", "选中人员", {Format("rbList"), Picks(Path("list.xls")), Says("导出")});
    const int head = OpenSheet(Path("list.xls"), "证件号码");
    IExcelCells &cells = *GetExcelService()->ActiveSheet()->Cells();
    EXPECT_EQ(cells.RowCount(), head + 3);
    // One gets another telephone, the other none that exists.
    const int phone = Column("手机号码", head);
    ASSERT_GE(phone, 0);
    const int number = Column("证件号码", head);
    const QString good = cells.Text(number, head + 1);
    cells.WriteText(phone, head + 1, "13911112222");
    cells.WriteText(phone, head + 2, "12");
    ASSERT_TRUE(GetExcelService()->SaveAs(Path("list.xls")));

    // It has other columns than the template: the user confirms which is which.
    Choose("btnImport", "导入文件", {Picks(Path("list.xls")), [](QWidget &form) { Click(form, "btnNext"); }});
    ASSERT_TRUE(Find<QWidget>(View(), "btnSaveData"));
    SavePicture(Window(), "persons-import", true);
    Do("btnSaveData", {Says("保存成功")});
    const INsrItems &all = *Persons().GetAllNsrItems();
    EXPECT_EQ(all.FindByCertificate("201", good)->LXDH(), "13911112222");
    EXPECT_EQ(all.GetCount(), Grid().RowCount());
}

// What others get holds the columns that are in sight, and nothing stays changed by it.
TEST_F(PersonSheetsTest, TheListForTheHallHasTheShownColumns)
{
    IColumnInfos &columns = *Persons().GetColumnInfos();
    QStringList before;
    for (int index = 0; index < columns.GetCount(); ++index)
        before << columns.Items(index)->PropName() + QString::number(columns.Items(index)->IsExport());
    Select({&Person(0)});
    for (const char *format : {"rbBSDT", "rbJZSB"}) {
        const QString file = Path(format) + ".xls";
        Choose("btnExport", "选中人员", {Format(format), Picks(file), Says("导出")});
        const int head = OpenSheet(file, "姓名");
        EXPECT_EQ(GetExcelService()->ActiveSheet()->Cells()->Text(Column("姓名", head), head + 1), Person(0).XM());
    }
    QStringList after;
    for (int index = 0; index < columns.GetCount(); ++index)
        after << columns.Items(index)->PropName() + QString::number(columns.Items(index)->IsExport());
    EXPECT_EQ(after, before);
}

// Persons whom the tax authority knows already, and one who was entered twice.
TEST_F(PersonSheetsTest, HandlesSpecialCases)
{
    const int before = Persons().GetAllNsrItems()->GetCount();
    const auto set = [](QWidget &form, const char *control, const QString &value) {
        auto *const field = Find<QWidget>(form, control);
        if (auto *const box = qobject_cast<QComboBox *>(field))
            box->setCurrentText(value);
        else
            static_cast<QLineEdit *>(field)->setText(value);
    };
    Choose("btnTopAdvance", "特殊情形处理",
           {[&](QWidget &form) {
                set(form, "edtXM", "赵立新");
                set(form, "edtSFZ", "110105198001010011");
                set(form, "cbbEdtSFGY", "雇员");
                set(form, "edtLXDH", "13900000001");
                Click(form, "btnSave");
                set(form, "dtpEdtRZSGRQ", "2020.1.1");
                Click(form, "btnSave");
                form.close();
            },
            Says("人员[任职受雇从业日期]未填写。"), Says("保存成功，请及时【报送】人员信息。")});
    const INsrItem *const person = Persons().FindNsrByCertificate("201", "110105198001010011");
    ASSERT_TRUE(person);
    EXPECT_EQ(person->XM(), "赵立新");
    EXPECT_EQ(Persons().GetAllNsrItems()->GetCount(), before + 1);
    EXPECT_EQ(Grid().RowCount(), before + 1) << "the list follows";
}

// Who has objected to earlier declarations gets an invitation to agree.
TEST_F(PersonSheetsTest, InvitesWhoHasToAgree)
{
    GlobalKjywrInfo()->SetSFMYBMDBZ("0");
    Reload();
    const QString archive = Person(1).ZRRDZDAH();
    const QDateTime now = QDateTime::currentDateTime();
    const auto before = [&](int days) { return now.addDays(-days).toString("yyyy-MM-dd hh:mm:ss"); };
    m_authority.SetDocument("objection", PracticeLogin::Company + '/' + archive, PracticeLogin::Company,
                            {{"zrrdah", archive}, {"sssj", before(70)}, {"sshfrq", before(60)}});
    const QString name = Person(1).XM();
    Choose("btnTopAdvance", "扣缴申报确认",
           {[&](QWidget &form) {
                auto &grid = *form.findChild<TVSTGridViewer *>();
                EXPECT_TRUE(QTest::qWaitFor([&] { return grid.RowCount() == 1; }));
                EXPECT_EQ(As<IBusinessObject>(grid.Row(0))->GetPropValueByName("XM"), name);
                Click(form, "btnSend");
                grid.SelectAll(true);
                Click(form, "btnSend");
                EXPECT_EQ(grid.RowCount(), 0) << "invited now";
                form.close();
            },
            Says("请选择需要发起确认邀请的纳税人。"), Says("发送成功，请及时通知纳税人进行确认。")});
}
