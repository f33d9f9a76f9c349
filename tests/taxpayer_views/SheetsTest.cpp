#include "RegisterTest.h"
#include "controls/fields/IntelligentSearch.h"
#include "controls/fields/KRVCheckListEdit.h"
#include "frame/services/ExcelService.h"
#include "interfaces/frame/IColumnInfos.h"
#include "interfaces/globals/IKjywrInfo.h"

#include <QTabWidget>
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
    const int before = Persons().GetAllNsrItems()->GetCount();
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
    for (int column = 0; column < cells.ColumnCount(); ++column) // again, further down: the later line counts
        cells.WriteText(column, head + 3, column == phone ? "13933334444" : cells.Text(column, head + 1));
    ASSERT_TRUE(GetExcelService()->SaveAs(Path("list.xls")));

    Choose("btnImport", "导入文件", {Picks(Path("list.xls"))}); // the program knows its own headings
    ASSERT_TRUE(Find<QWidget>(View(), "btnSaveData"));
    SavePicture(Window(), "persons-import", true);
    Do("btnSaveData", {});
    EXPECT_TRUE(Find<QPlainTextEdit>(View(), "memOutcome")->toPlainText().contains("请留意")); // the line left out
    SavePicture(Window(), "persons-imported");
    const INsrItems &all = *Persons().GetAllNsrItems();
    EXPECT_EQ(all.FindByCertificate("201", good)->LXDH(), "13933334444");
    EXPECT_EQ(all.GetCount(), before);
}

// The user chose a text, whatever name he typed.
TEST_F(PersonSheetsTest, TheKindOfFileIsTheChosenOne)
{
    Choose("btnExport", "全部人员",
           {Format("rbList"),
            [this](QWidget &window) {
                auto &dialog = dynamic_cast<QFileDialog &>(window);
                dialog.selectNameFilter(dialog.nameFilters().last());
                dialog.selectFile(Path("list.xls"));
                QMetaObject::invokeMethod(&dialog, "accept");
            },
            Says("导出")});
    QFile text(Path("list.xls.txt"));
    ASSERT_TRUE(text.open(QIODevice::ReadOnly));
    EXPECT_EQ(text.readAll().count("\r\n"), Grid().RowCount() + 1);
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
    const int before = Grid().RowCount();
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
    EXPECT_EQ(Grid().RowCount(), before + 1) << "the list follows";
}

// Somebody without a resident card, whom the tax authority finds by the number that it gave out.
TEST_F(PersonSheetsTest, AddsWhomTheTaxAuthorityKnows)
{
    const auto set = [](QWidget &form, const char *control, const QString &value) {
        Find<QLineEdit>(form, control)->setText(value);
    };
    Choose("btnTopAdvance", "特殊情形处理",
           {[&](QWidget &form) {
                Click(form, "rbNSRSBH");
                set(form, "edtEdtNSRSBH", "C31000000000900002");
                set(form, "edtXM", "Anna Keller");
                set(form, "cbbEdtGJ", "美国");
                Find<QComboBox>(form, "cbbEdtSFGY")->setCurrentText("雇员");
                set(form, "edtLXDH", "13900000001");
                set(form, "dtpEdtRZSGRQ", "2024.1.1");
                Find<TKRVCheckListEdit>(form, "edtEdtSSSY")->SetCheckedText("任职受雇");
                Click(form, "rbNSRSBH"); // which is chosen already
                Click(form, "btnStep");
                set(form, "cbbEdtGJ", "德国");
                Click(form, "btnStep");
                EXPECT_EQ(Find<QLineEdit>(form, "dtpEdtCSNY")->text(), "1985.4.12");
                EXPECT_EQ(form.focusWidget()->objectName(), "cbbEdtCSD");
                Click(form, "btnSave");
                form.close();
            },
            Says("未查询到该人员的采集信息"), Says("保存成功，请及时【报送】人员信息。")});
    const INsrItem *const person = Persons().FindNsrByCertificate("208", "C01X00T47");
    ASSERT_TRUE(person);
    EXPECT_EQ(person->GJ(), "276");
    EXPECT_EQ(person->NSRSBH(), "") << "comes with the submission";
}

// Of two identities that the tax authority has of a person the right one takes the place of the other.
TEST_F(PersonSheetsTest, TakesTheRightIdentity)
{
    INsrItem &person = Enter({{"XM", "孙丽"},
                              {"ZZLX", "213"},
                              {"ZZHM", "08512345"},
                              {"GJ", "158"},
                              {"XB", "2"},
                              {"CSNY", "1975-11-09"},
                              {"WJR_CSGJ", "158"},
                              {"WJR_SSSY", "10"},
                              {"WJR_SCRJSJ", "2019-01-01"},
                              {"WJR_YJLJSJ", "2030-01-01"}});
    Submit(person);
    const QString archive = person.ZRRDZDAH();
    Choose("btnTopAdvance", "特殊情形处理",
           {[](QWidget &form) {
                auto *const pages = Find<QTabWidget>(form, "pgControl");
                pages->setCurrentIndex(1);
                EXPECT_TRUE(Find<TIntelligentSearch>(*pages->currentWidget(), "edtEdtXM")->Pick("孙丽"));
                Click(*pages->currentWidget(), "btnUpdate");
                form.close();
            },
            Says("该人员在税务局存在多个身份信息，更新后将并档，是否继续？"),
            [](QWidget &form) {
                auto &grid = *form.findChild<TVSTGridViewer *>();
                for (int row = 0; row < grid.RowCount(); ++row) {
                    if (As<INsrItem>(grid.Row(row))->ZZLX() == "238")
                        grid.Select(grid.Row(row));
                }
                Click(form, "btnOK");
            },
            Says("更新成功。")});
    EXPECT_EQ(person.ZZHM(), "830000197511090033");
    EXPECT_EQ(person.BDDAH(), archive);
    EXPECT_EQ(person.SBZT(), nssToSubmit) << "the company has never reported this identity";
    Submit(person);
    EXPECT_EQ(person.ZZHM(), "830000197511090033");
}

// The office has corrected her name; what was changed here meanwhile has still to be reported.
TEST_F(PersonSheetsTest, TakesACorrectedName)
{
    INsrItem &person = Person(0);
    const auto change = [&](const char *number) {
        const Ref<INsrItem> changed = Persons().NewNsrItem();
        changed->AssignFrom(&person);
        changed->SetLXDH(number);
        changed->SetSBZT(nssToSubmit);
        ASSERT_EQ(Persons().SaveNsrItems(List({changed.Get()}).Get(), "SAVETYPE=UPDATE;", nullptr), 0);
    };
    change("13900000006");
    Submit(person);
    const QString document = person.ZZLX() + u':' + person.ZZHM(), former = person.XM() + u'[' + person.GH() + u']';
    QJsonObject identity = m_authority.Document("identity", document);
    identity["XM"] = "林更名";
    m_authority.SetDocument("identity", document, identity["owner"].toString(), identity);
    change("13900000007");
    EXPECT_EQ(Persons().SubmitNsrItems(List({&person}).Get(), {}, nullptr), -1) << "the number has another name";

    Choose("btnTopAdvance", "特殊情形处理",
           {[&](QWidget &form) {
                auto *const pages = Find<QTabWidget>(form, "pgControl");
                pages->setCurrentIndex(1);
                EXPECT_TRUE(Find<TIntelligentSearch>(*pages->currentWidget(), "edtEdtXM")->Pick(former));
                Click(*pages->currentWidget(), "btnUpdate");
                form.close();
            },
            [](QWidget &form) { Click(form, "btnOK"); }, Says("更新成功。")});
    EXPECT_EQ(person.XM() + person.LXDH(), "林更名13900000007");
    Submit(person);
    const QJsonObject told = m_authority.Document("person", PracticeLogin::Company + u'/' + person.ZRRDZDAH());
    EXPECT_EQ(told["XM"].toString() + told["LXDH"].toString(), "林更名13900000007");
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
