/*
 * Drives the schedule pages the way a user does and checks the lists, the workbooks and the
 * database behind them. The tests put income rows of May 2024 in place first, because the pages
 * show what those rows deduct, and only then open a page. Whatever brings up a modal window is
 * given its answers beforehand as a list of steps, in the order in which the windows appear. A
 * step that edits runs while its dialog is open, and the messages it causes are answered by the
 * steps after it, so the list has to match them one by one.
 */
#include "fixtures/SchedulePagesTest.h"
#include "frame/services/ExcelService.h"
#include "frame/services/Withholding.h"

#include <QTemporaryDir>

#include <numeric>

namespace {

using testing::HasSubstr;

// The schedules of comprehensive income in front of their user.
class SchedulePageTest : public SchedulePagesTest {
protected:
    // The deduction is the name of a column of the wages row, such as SYJKBX, and the amount is
    // its text. A failed ASSERT leaves only this helper, not the test that called it; the same
    // holds for Fill.
    void Deduct(int person, const char *deduction, const char *amount)
    {
        IKRV_YKYJ_TaxItemManager *const wages = GetYKYJCategoryManager()->GetTaxItemManager("0101");
        ASSERT_EQ(wages->Init(), 0) << Message(wages);
        Earn(wages, person, "0101", {{"SRE", "20000"}, {deduction, amount}});
    }
    // Persons in the order of the page.
    static std::vector<int> Ordered(int count)
    {
        // Sorts the numbers of the persons by their identifiers and not the identifiers
        // themselves, since the other helpers take numbers. If Person(0), Person(1) and Person(2)
        // were "c", "a" and "b", the result would be 1, 2, 0, and persons[0] would stand in the
        // first line of the page.
        std::vector<int> persons(static_cast<size_t>(count));
        std::iota(persons.begin(), persons.end(), 0);
        std::ranges::sort(persons, {}, &Person);
        return persons;
    }
    static QStringList PersonCells(int person)
    {
        // These three cells open a line of the import sheet. The type of the document goes in by
        // its name from the dictionary, not by its code.
        const INsrItem &item = *GetTaxNsrManager()->GetAllNsrItems()->GetNsrItem(person);
        return {item.XM(), GetZZLXCodeDict()->GetNameByCode(item.ZZLX()), item.ZZHM()};
    }
    static void Fill(const QString &file, const std::vector<QStringList> &lines)
    {
        // Writes into the downloaded template and saves it under the same name. Row 0 keeps its
        // headings, so lines[0] lands in row 1 and lines[4] in row 5, which a user counts as the
        // sixth line; the messages expected below name that line.
        ASSERT_TRUE(GetExcelService()->Open(file)) << GetExcelService()->LastError().toStdString();
        IExcelCells &cells = *GetExcelService()->Sheets()->Sheet(0)->Cells();
        for (size_t row = 0; row < lines.size(); ++row) {
            for (int column = 0; column < lines[row].size(); ++column)
                cells.WriteText(column, static_cast<int>(row) + 1, lines[row][column]);
        }
        ASSERT_TRUE(GetExcelService()->SaveAs(file)) << GetExcelService()->LastError().toStdString();
    }
    static QString Cells(const QString &file, int row)
    {
        // Thirteen columns cover the widest line expected here: five for the number and the
        // person, and eight for a pension policy in the official form. Narrower lines end in empty
        // cells and therefore in bars, which the callers cut off before they compare.
        EXPECT_TRUE(GetExcelService()->Open(file));
        const IExcelCells &cells = *GetExcelService()->ActiveSheet()->Cells();
        QStringList texts;
        for (int column = 0; column < 13; ++column)
            texts << cells.Text(column, row);
        return texts.join('|');
    }
    static ModalDriver::Step Reports(std::vector<const char *> findings, const char *button)
    {
        // The step runs later, when the report opens, so the list is captured by copy. Only the
        // pointers are copied, and the texts they point to must still exist then; string literals
        // do.
        return [=](QWidget &report) {
            std::string text;
            // The findings may stand in different boxes of the report, so the text of all its
            // plain and rich editors is joined before the search.
            for (const auto *memo : report.findChildren<QPlainTextEdit *>())
                text += memo->toPlainText().toStdString();
            for (const auto *memo : report.findChildren<QTextEdit *>())
                text += memo->toPlainText().toStdString();
            for (const char *finding : findings)
                EXPECT_THAT(text, HasSubstr(finding));
            Presses(button)(report);
        };
    }

    // Lasts as long as one test and takes the workbooks with it when it goes; the import at the
    // end of a round reads what the export before it has left here.
    QTemporaryDir m_files;
};

// The template is filled in, read back and exported, on both pages of insurances.
TEST_F(SchedulePageTest, InsurancesComeAndGoInWorkbooks)
{
    // One entry for each page. The cells in good, faulty and unfit follow the three cells of the
    // person. For the pension, the good line also shows what the import accepts: "2,400.00" comes
    // out as 2400.00, "202405" as 2024-05 and an empty amount as 0.00.
    const struct {
        const char *function;
        const char *deduction;
        QStringList good, faulty;
        const char *fault;
        QStringList unfit;
        const char *reason; // with the line of the sheet
        const char *listed, *official;
    } pages[] = {
        {"300-06-03-02-00",
         "SYJKBX",
         {"202300000000000011", "2023-11-01", "2400", "200", "200"},
         {"202300000000000021", "2023-11-01", "much", "200", "200"},
         "【年度保费】填写为非数值，不允许导入。",
         {"2023", "2023-11-01", "2400", "200", "200"},
         "第6行税优识别码:2023，不符合税优识别码规则",
         "202300000000000011|2023-11-01|2400.00|200.00|200.00",
         "202300000000000011|||2023-11-01|2400.00|200.00|200.00"},
        {"300-06-03-03-00",
         "SYYLBX",
         {"Z1", "202405", "0123", "2,400.00", "", "200"},
         {"Z2", "May", "0123", "2400", "", "200"},
         "【申报扣除月份】项数据不合法，无法导入，请检查。[May]",
         {"Z3", "202405", "12", "2400", "", "200"},
         "第6行【报税校验码】必须为四位数字。",
         "Z1|2024-05|0123|2400.00|0.00|200.00",
         "Z1|||2024-05|0123|2400.00|0.00|200.00"},
    };
    // Only the first two persons get a deduction. The third has none, so even a good line for that
    // person must be turned down, because no schedule is needed.
    const std::vector<int> persons = Ordered(3);
    for (const auto &page : pages) {
        SCOPED_TRACE(page.function);
        for (const int person : {persons[0], persons[1]})
            Deduct(person, page.deduction, "200");
        Open(page.function);
        EXPECT_TRUE(Line(List(), 0).endsWith("|200.00|未填写|填写")) << qPrintable(Line(List(), 0));

        const QString sheet = m_files.filePath(QString(page.deduction) + ".xls");
        Choose("pc_Import", "模板下载", {Picks(sheet), Says("模板下载成功！")});
        // The same name a second time: the template must go to a file with (1) in its name, beside
        // the first.
        Choose("pc_Import", "模板下载", {Picks(sheet), Says("模板下载成功！")});
        EXPECT_TRUE(QFile::exists(m_files.filePath(QString(page.deduction) + "(1).xls"))) << "the first one stays";
        // Five lines, of which one can be imported: a good one, one with a faulty value, one for a
        // person who deducts nothing, one for an unknown person whose number ends in 0000 like a
        // long number kept in a numeric cell, and one that breaks a rule of the schedule. Their
        // order matters, as the reason names the sixth line of the sheet.
        Fill(sheet,
             {PersonCells(persons[0]) + page.good, PersonCells(persons[1]) + page.faulty,
              PersonCells(persons[2]) + page.good,
              QStringList{"nobody", PersonCells(persons[0])[1], "310101199001010000"} + page.good,
              PersonCells(persons[1]) + page.unfit});
        Choose("pc_Import", "导入数据",
               {Picks(sheet),
                Reports({"共读取[5]条信息，其中[1]条信息正确，可以导入。", page.fault, page.reason,
                         "【证件号码】单元格为数字格式，末位已丢失", "无需填写附表。"},
                        "继续导入"),
                Says("导入成功")});
        // Both lines of the second person were refused, so only the first person changes to
        // filled, and the total shows 200.00 although 400.00 is deducted by the two together.
        EXPECT_TRUE(Line(List(), 0).endsWith("|200.00|已填写|查看")) << qPrintable(Line(List(), 0));
        EXPECT_TRUE(Line(List(), 1).endsWith("|200.00|未填写|填写")) << qPrintable(Line(List(), 1));
        EXPECT_TRUE(Text("lblJE").contains("<b>200.00</b>")) << qPrintable(Text("lblJE"));
        SavePicture(Window(), QString("schedule-") + page.deduction, true);

        // The same data goes out in two forms. The plain list has its first person in row 1, while
        // the official form has its first one in row 10, with a running number in front and empty
        // columns in between.
        for (const char *choice : {"RBtnListExport", "RBtnStandExport"}) {
            const QString file = m_files.filePath(QString(page.deduction) + choice + ".xls");
            const auto choose = [&](QWidget &options) {
                Click(options, choice);
                Click(options, "btnOk");
            };
            Do("btnExport", {choose, Picks(file), Says("导出成功。")});
            const QString person = PersonCells(persons[0]).join('|');
            if (choice == std::string("RBtnListExport")) {
                EXPECT_EQ(Cells(file, 1).remove(QRegularExpression("[|]+$")), person + '|' + page.listed);
            } else {
                EXPECT_TRUE(Cells(file, 3).contains("■ 扣缴义务人")) << qPrintable(Cells(file, 3));
                EXPECT_EQ(Cells(file, 10).remove(QRegularExpression("[|]+$")),
                          "1|" + PersonCells(persons[0])[0] + '|' + PersonCells(persons[0])[1] + "||"
                              + PersonCells(persons[0])[2] + '|' + page.official);
            }
        }
        const QString list = m_files.filePath(QString(page.deduction) + "RBtnListExport.xls");
        // Needs the list written by the loop above. The report is cancelled, so this only proves
        // that the exported columns are accepted as they are.
        Choose("pc_Import", "导入数据",
               {Picks(list), Reports({"共读取[1]条信息，其中[1]条信息正确"}, "取消")}); // what went out can come in
        Click(Window(), "btnBack");
        Settle();
    }
}

TEST_F(SchedulePageTest, KeepsEditsOfInsurances)
{
    // Columns of the grid in the dialog, where 0 is the running number. In the blank row checked
    // below, "1|||0.00|0.00|200.00|", column 4 is the second 0.00.
    enum { Code = 1, Day = 2, Monthly = 4, Operation = 6 };
    const std::vector<int> persons = Ordered(3);
    for (const int person : persons)
        Deduct(person, "SYJKBX", "200");
    // Ten policies with 20 each make up the 200 that the wages deduct, so the schedule starts out
    // complete. The first key is 202300000000, 10 and 0001 joined: 202300000000100001.
    for (int policy = 10; policy < 20; ++policy) {
        Run("INSERT INTO KRV_YKYJ_SYJKBXMXB(KJYWRID,NSRID,SDYF,SYSBM,BDSXRQ,NDBF,YDBF,BQKCJE) "
            "VALUES(?,?,'202405',?,'2023-11-01',240,20,20)",
            {Company(), Person(persons[0]), QStringLiteral("202300000000") + QString::number(policy) + "0001"});
    }
    Open("300-06-03-02-00");
    // The first step edits; the others answer the messages it causes, in this order: the
    // impossible date, the refused save, the question on closing, the save on the way to the next
    // person, and the row without a key.
    ClickLink(List(), 0, 6,
              {
                  [&](QWidget &dialog) {
                      QTreeView *const items = Items(dialog);
                      EXPECT_TRUE(QTest::qWaitFor([&] { return QApplication::activeWindow() == &dialog; }));
                      Expect(dialog, Name(persons[0]), "200.00");
                      EXPECT_EQ(items->model()->rowCount(), 10);
                      // There is no 30 February: after the message the cell shows its former date
                      // again.
                      TypeInto(dialog, 0, Day, "2023-02-30");
                      Press(dialog, Qt::Key_Tab);
                      EXPECT_TRUE(Line(items, 0).contains("|2023-11-01|")) << qPrintable(Line(items, 0));
                      items->scrollToBottom();
                      // Row 9 of the model is the tenth line for the user, and the message says
                      // so. The 19 typed after the refusal is the value looked for in the database
                      // at the end.
                      TypeInto(dialog, 9, Monthly, "999");
                      Click(dialog, "btnSave"); // refused: the cell that is at fault opens
                      EXPECT_EQ(items->currentIndex().row(), 9);
                      EXPECT_EQ(items->currentIndex().column(), Monthly);
                      TypeInto(dialog, 9, Monthly, "19");
                      // The cell holds the words for adding and removing side by side; the offset
                      // 30 hits the first and -30 the second.
                      ClickCell(items, 9, Operation, 30); // a new row
                      ClickCell(items, 10, Operation, -30); // goes again
                      EXPECT_EQ(items->model()->rowCount(), 10);
                      dialog.close(); // the edit before that is not forgotten: cancelled
                      EXPECT_TRUE(dialog.isVisible());
                      Click(dialog, "btnNext"); // saves without a question
                      Expect(dialog, Name(persons[1]), "200.00");
                      EXPECT_EQ(Line(items, 0), "1|||0.00|0.00|200.00|增加  删除") << "what the wages deduct";
                      Click(dialog, "btnSave"); // nothing entered
                      Click(dialog, "btnNext"); // nor here
                      Expect(dialog, Name(persons[2]), "200.00");
                      dialog.close();
                  },
                  Says("2023-02-30不是有效的时间。"),
                  Says("第10行"),
                  Presses("取消"),
                  Says("保存成功。"),
                  Says("第1行税优识别码"),
              });
    // Still ten rows, so saving did not double them, and the smallest monthly premium is the 19
    // that was typed where 20 had been.
    EXPECT_EQ(Read("SELECT COUNT(*)||':'||MIN(YDBF) FROM KRV_YKYJ_SYJKBXMXB"), "10:19");
    EXPECT_TRUE(Line(List(), 0).endsWith("|已填写|查看")) << qPrintable(Line(List(), 0));

    // Marks the month as declared. The page is opened anew afterwards, and then editing and
    // importing must be disabled.
    Run("INSERT OR REPLACE INTO KRV_YKYJ_SBZB(KJYWRID,SDYF,SBCS,SBBZ,SBFKBZ) VALUES(?,'202405',1,2,3)", {Company()});
    Open("300-06-03-02-00");
    EXPECT_FALSE(Find<QWidget>(Window(), "btnEdit")->isEnabled());
    const QList<QAction *> entries = Find<QPushButton>(Window(), "pc_Import")->menu()->actions();
    EXPECT_TRUE(!entries[0]->isEnabled() && entries[1]->isEnabled()) << "the template is there for the next month";
}

// What is deducted of a donation follows what was given, as far as the wages still deduct some.
TEST_F(SchedulePageTest, FillsWhatIsDeductedOfADonation)
{
    enum { Given = 6, Deducted = 8, Operation = 10 };
    Run("INSERT INTO KRV_YKYJ_GZXJB(KJYWRID,SDYF,NSRID,SDXM,WYID,SRE,ZYKCDJZE) "
        "VALUES(?,'202405',?,'0101','1',20000,300)",
        {Company(), Person(0)});
    QString parameters = QStringLiteral("SDYF=202405;MKLX=1;");
    ASSERT_TRUE(GlobalPlatformManager()->RunFunction("300-19-01-00-00", parameters)) << parameters.toStdString();
    Settle();
    ClickLink(List(), 0, 6,
              {
                  [&](QWidget &dialog) {
                      // The deducted amount follows only once the cell is left, hence EndEdit
                      // before reading. Returns that column for all rows, because an entry in one
                      // row must not disturb another.
                      const auto enter = [&](int row, int column, const char *amount) {
                          TypeInto(dialog, row, column, amount);
                          EXPECT_TRUE(dialog.findChild<TVSTGridViewer *>()->EndEdit());
                          QStringList deducted;
                          for (int index = 0; index < Items(dialog)->model()->rowCount(); ++index)
                              deducted << Items(dialog)->model()->index(index, Deducted).data().toString();
                          return deducted.join(' ');
                      };
                      EXPECT_EQ(enter(0, Given, "100"), "100.00");
                      EXPECT_EQ(enter(0, Given, "200"), "200.00") << "a corrected amount, too";
                      ClickCell(Items(dialog), 0, Operation);
                      // Of the 300 that the wages deduct, the first row takes 200, so 500 given in
                      // the second leaves 100 to deduct. After 90 has been typed by hand, a new
                      // amount given no longer changes it.
                      EXPECT_EQ(enter(1, Given, "500"), "200.00 100.00");
                      EXPECT_EQ(enter(1, Deducted, "90"), "200.00 90.00");
                      EXPECT_EQ(enter(1, Given, "400"), "200.00 90.00") << "what the user has entered stays";
                      dialog.close();
                  },
                  Presses("不保存"),
              });
}

// A choice that is taken back, a row that goes and an answer before everything is lost.
TEST_F(SchedulePageTest, AsksBeforeReductionsAreLost)
{
    enum { Item = 1, Nature = 2, Amount = 3, Operation = 4 };
    Run("INSERT INTO KRV_YKYJ_GZXJB(KJYWRID,SDYF,NSRID,SDXM,WYID,SRE,JMSE) VALUES(?,'202405',?,'0101','1',20000,100)",
        {Company(), Person(0)});
    // The 100 here equals the reduction in the wages row, which makes the person count as filled.
    Run("INSERT INTO KRV_YKYJ_JMMXB(KJYWRID,NSRID,SDYF,SDXM,JMSX,JMXZ,JMJE,JMFS) "
        "VALUES(?,?,'202405','0101','SXA031999999','0005129999',100,0)",
        {Company(), Person(0)});
    Open("300-06-03-01-00");
    EXPECT_TRUE(Line(List(), 0).endsWith("|100.00|已填写|查看")) << qPrintable(Line(List(), 0));
    SavePicture(Window(), "schedule-reductions", true);
    // The four answers belong to the save with a missing choice, the save of a blank row, and the
    // two attempts to close: the first is cancelled and keeps the dialog open, the second gives up
    // the changes.
    ClickLink(List(), 0, 7,
              {
                  [&](QWidget &dialog) {
                      EXPECT_EQ(dialog.windowTitle(), "减免税额明细编辑");
                      EXPECT_EQ(Line(Items(dialog), 0), "1|其他|其他|100.00|增加  删除");
                      ClickCell(Items(dialog), 0, Item);
                      Choose(dialog, "－请选择－");
                      Click(dialog, "btnSave");
                      EXPECT_TRUE(dialog.findChild<TVSTGridViewer *>()->IsEditing()) << "what is missing";
                      dialog.activateWindow(); // as a desktop does after the message
                      EXPECT_TRUE(QTest::qWaitFor([&] { return QApplication::activeWindow() == &dialog; }));
                      SavePicture(dialog, "schedule-reduction-dialog");
                      // Removing the only row leaves a blank one that again proposes the whole
                      // 100.00.
                      ClickCell(Items(dialog), 0, Operation, -45);
                      EXPECT_EQ(Line(Items(dialog), 0), "1|||100.00|增加  删除") << "there is always one to fill in";
                      Click(dialog, "btnSave");
                      dialog.close();
                      EXPECT_TRUE(dialog.isVisible());
                      dialog.close();
                  },
                  Says("请先填写完整信息。"),
                  Says("共填写了【0】条减免事项"),
                  Presses("取消"),
                  Presses("不保存"),
              });
    // The row was removed in the dialog only; as nothing was saved, the stored reduction is still
    // there.
    EXPECT_EQ(Read("SELECT JMJE FROM KRV_YKYJ_JMMXB"), "100");
}

} // namespace
