#include "frame/services/RestrictedShares.h"
#include "Requests.h"
#include "fixtures/DeclaredMonthTest.h"
#include "fixtures/ModalDriver.h"
#include "fixtures/Workbook.h"
#include "frame/Items.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/QueryManager.h"
#include "frame/services/TaxPayment.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/income/IMonthRows.h"
#include "interfaces/taxpayer/INsrItems.h"

#include <QAbstractButton>

namespace {

struct Shares {
    static IKRV_DeclareManager *GetDeclareManager() { return GetXSGZRDeclareManager(); }
};

Shares *Managers()
{
    static Shares managers;
    return &managers;
}

std::string Text(const QJsonValue &value)
{
    return QJsonDocument(QJsonArray{value}).toJson().toStdString();
}

// November 2025, as pages work with it.
class RestrictedSharesTest : public DeclaredMonthTest<&Managers> {
protected:
    RestrictedSharesTest() { SwitchTo("202511"); }

    static void SwitchTo(const QString &month)
    {
        GlobalSystemBusinessInfo()->SetSDYF(month);
        GlobalSystemBusinessInfo()->SetKJYF("202512");
        (void)dynamic_cast<IMonthRows &>(*GetFLSDXSGMgr()).ReSet();
    }

    // A transfer as a page sends it. Without cost there are no vouchers.
    static QJsonObject Transfer(int person, const char *stock, const char *price, const char *shares,
                                const char *cost = nullptr, const char *fees = "0")
    {
        return {{"NSRID", Person(person)},
                {"ZQZH", "A123456789"},
                {"GPDM", stock},
                {"GPMC", "平安银行"},
                {"MGJSJG", price},
                {"ZRGFS", shares},
                {"SFTGCCYZPZ", cost ? "1" : "0"},
                {"XSGYZ", cost ? cost : "0"},
                {"HLSF", fees}};
    }
    static QJsonObject A() { return Transfer(0, "000001", "8.88", "12000", "36000.00", "213.12"); }
    static QJsonObject B() { return Transfer(1, "600000", "25.68", "50000"); }
    static QJsonObject C() { return Transfer(2, "300750", "10", "1000", "12000", "8.50"); }

    static Reply Save(const QJsonArray &rows, const char *type = "INSERT")
    {
        return Call("TaxXSGManager.SaveObjects", QJsonObject{{"lists", rows}, {"saveType", type}});
    }
    static Reply Load(const QJsonObject &condition = {}, const QJsonObject &pages = {})
    {
        return Call("TaxXSGManager.LoadObjects", condition, {{"pages", pages}});
    }
    static QJsonArray Rows() { return Load().Data()["lists"].toArray(); }
    static std::string Tax() { return GetFLSDXSGMgr()->YNSE().ToText().toStdString(); }
    QString Owed() { return m_authority.Document("payment", Record()->SBXH())["ybtye"].toString(); }
    // Changes B into one with vouchers, or back.
    static void ChangeB(bool proved)
    {
        QJsonArray rows = Load({{"zzhm", ""}, {"xm", NameOf(1)}}).Data()["lists"].toArray();
        ASSERT_EQ(rows.size(), 1);
        QJsonObject row = rows[0].toObject();
        row["SFTGCCYZPZ"] = proved ? "1" : "0";
        row["XSGYZ"] = proved ? "400000.00" : "0";
        row["HLSF"] = proved ? "2000.00" : "0";
        const Reply saved = Save({row}, "UPDATE");
        ASSERT_TRUE(saved.IsGood()) << saved.Failure();
    }
};

} // namespace

TEST_F(RestrictedSharesTest, WorksOutTheTax)
{
    const struct {
        const char *price;
        const char *shares;
        const char *cost;
        const char *fees;
        std::string figures; // income, value and fees, taxable, tax
    } cases[] = {
        {"8.88", "12000", "36000.00", "213.12", "106560.00 36213.12 70346.88 14069.38"},
        {"25.68", "50000", nullptr, "0", "1284000.00 192600.00 1091400.00 218280.00"},
        {"10", "1000", "12000.00", "8.50", "10000.00 12008.50 0.00 0.00"},
        {"12.345678", "1000", "5000.00", "37.04", "12345.68 5037.04 7308.64 1461.73"},
        {"33.30", "1", nullptr, "0", "33.30 5.00 28.30 5.66"},
        {"1.115", "3", "0", "0", "3.35 0.00 3.35 0.67"},
        {"4600", "2147483647", "0", "0", "9878424776200.00 0.00 9878424776200.00 1975684955240.00"},
    };
    for (const auto &test : cases) {
        SCOPED_TRACE(test.price);
        ASSERT_TRUE(Save({Transfer(0, "000001", test.price, test.shares, test.cost, test.fees)}).IsGood());
        const QJsonObject row = Rows().last().toObject();
        QStringList figures;
        for (const char *name : {"SRE", "XSGYZHHLSFXJ", "YNSSDE", "YNSE"})
            figures << row[QLatin1StringView(name)].toString();
        EXPECT_EQ(figures.join(' ').toStdString(), test.figures);
        ASSERT_TRUE(Save({row}, "UPDATE").IsGood()) << "what was loaded can be saved again";
        EXPECT_EQ(Text(Rows().last()), Text(row));
    }
}

TEST_F(RestrictedSharesTest, RefusesWhatIsWrong)
{
    const auto with = [](const char *name, const QJsonValue &value) {
        QJsonObject row = A();
        row[QLatin1StringView(name)] = value;
        return row;
    };
    QJsonObject unproved = with("SFTGCCYZPZ", "0");
    ASSERT_TRUE(Save({B()}).IsGood());
    const struct {
        QJsonObject row;
        const char *message;
    } cases[] = {
        {with("ZQZH", " "), "项目[证券账户号]不能为空！"},
        {with("GPMC", ""), "项目[股票名称]不能为空！"},
        {with("GPDM", "00001"), "股票代码应为6位数字。"},
        {with("GPDM", "１２３４５６"), "股票代码应为6位数字。"},
        {with("MGJSJG", "0"), "项目[每股计税价格]不能小于等于0！"},
        {with("ZRGFS", "-1"), "项目[转让股数]不能小于等于0！"},
        {Transfer(0, "000001", "0.0001", "1"), "项目[转让收入额]不能小于等于0！"},
        {with("HLSF", "-1"), "项目[合理税费]不能小于零！"},
        {with("ZRGFS", "2147483648"), "项目[转让股数]数据超过了最大范围，请检查！"},
        {with("MGJSJG", "8000000000000"), "项目[转让收入额]数据超过了最大范围，请检查！"},
        {unproved, "未提供原值凭证时，不允许填写限售股原值和合理税费。"},
        {with("NSRID", GetZZLXCodeDict()->GetHzsbSpecialNo()), "限售股转让所得不可进行汇总申报。"},
        {B(), "该人员同一证券账户、同一股票、同一价格的转让已填写，请合并为一条。"},
    };
    for (const auto &test : cases) {
        SCOPED_TRACE(test.message);
        const Reply checked = Call("TaxXSGManager.VerifyObject", test.row);
        EXPECT_EQ(checked.Failure(), test.message);
        // All rows or none.
        const Reply saved = Save({C(), test.row});
        EXPECT_THAT(saved.Failure(), testing::AllOf(testing::StartsWith("第2行【"), testing::EndsWith(test.message)));
        EXPECT_EQ(GetFLSDXSGMgr()->SBRS(), 1);
    }
    EXPECT_EQ(Call("TaxXSGManager.VerifyObject", A()).Failure(), "");
    EXPECT_EQ(Save({}).Failure(), "没有可处理的数据！");
    for (const auto &[name, number] : {std::pair{"ZRGFS", "many"}, {"ZRGFS", "12000.5"}, {"MGJSJG", "8,88"}}) {
        EXPECT_THAT(Save({with(name, number)}).Failure(), testing::HasSubstr("数据格式不正确")) << number;
    }
    EXPECT_TRUE(Save({with("ZRGFS", "12,000")}).IsGood());
}

TEST_F(RestrictedSharesTest, KeepsTheRowsOfPages)
{
    // What a page has worked out itself counts for nothing.
    QJsonObject forged = A();
    forged["YNSE"] = "1";
    forged["KJYWRID"] = "77";
    forged["SDXM"] = "1001";
    const Reply saved = Save({forged, B(), C()});
    ASSERT_TRUE(saved.IsGood()) << saved.Failure();
    EXPECT_EQ(saved.Data()["totalInfo"],
              (QJsonObject{{"sbzrs", 3}, {"srze", 1400560.0}, {"ynse", 232349.38}, {"ykjse", 0}, {"ybtse", 0}}));
    EXPECT_EQ(Read("SELECT COUNT(*) FROM KRV_FLSD_XSGZR_MXB WHERE SDXM='0903' AND SL=20 AND KJYF='202512'"), "3");
    EXPECT_EQ(Record()->YBTSE().ToText(), "232349.38") << "in the declaration, too";

    // A part of the name, the document or the account finds rows.
    EXPECT_EQ(Load({{"xm", NameOf(1).left(1)}, {"zqzh", "3456"}}).Data()["lists"].toArray().size(), 1);
    EXPECT_EQ(Load({{"zqzh", "9_9"}}).Data()["lists"].toArray().size(), 0);

    // A page that was left open shows another month.
    const QJsonArray rows = Rows();
    const QString id = rows[0][u"WYID"].toString();
    const Reply again = Save({rows[0]}, "INSERT");
    EXPECT_EQ(again.Failure().substr(0, 10), QStringLiteral("第1行【").toStdString().substr(0, 10))
        << "the same transfer";
    SwitchTo("202510");
    for (const char *type : {"UPDATE", "INSERT", ""})
        EXPECT_THAT(Save({rows[0]}, type).Failure(), testing::HasSubstr("记录已不存在，请重新查询。")) << type;
    EXPECT_FALSE(Call("TaxXSGManager.DeleteObjects", QJsonObject{{"lists", QJsonArray{id}}}).IsGood());
    SwitchTo("202511");
    EXPECT_FALSE(Call("TaxXSGManager.DeleteObjects", QJsonObject{{"lists", QJsonArray()}}).IsGood());
    EXPECT_EQ(GetFLSDXSGMgr()->SBRS(), 3);
    const Reply deleted = Call("TaxXSGManager.DeleteObjects", QJsonObject{{"lists", QJsonArray{id, "gone"}}});
    EXPECT_EQ(deleted.Data()["totalInfo"][u"sbzrs"], 2) << deleted.Failure();

    // Whose person is gone stands on every page, with the reason.
    Run("DELETE FROM KRV_NSRJCXXZB WHERE NSRID=?", {Person(1)});
    GetTaxNsrManager()->ReSet();
    GlobalSystemBusinessInfo()->SetKJYF("202511");
    const QJsonObject data = Load().Data();
    EXPECT_EQ(data["lists"].toArray().size(), 1);
    EXPECT_TRUE(data["errorLists"][0][u"ERRORMSG"].toString().startsWith("当前企业没有证件号码为"));
}

TEST_F(RestrictedSharesTest, ShowsAPageOfManyRows)
{
    QJsonArray rows;
    for (int number = 0; number < 250; ++number)
        rows.append(Transfer(number % 40, "000001", QByteArray::number(number + 1), "10"));
    ASSERT_TRUE(Save(rows).IsGood());
    const int size = Call("TaxXSGManager.LoadStaticInfo").Data()["pageSize"].toInt();
    const QJsonObject last = Load({}, {{"actived", true}, {"pageIndex", 3}, {"pageRecords", 100}}).Data();
    EXPECT_EQ(last["lists"].toArray().size(), 50);
    EXPECT_EQ(last["lists"][0][u"MGJSJG"], "201.00");
    EXPECT_EQ(last["pages"]["recordCount"], 250);
    EXPECT_EQ(Rows().size(), 250);
    EXPECT_EQ(Call("TaxXSGManager.LoadStaticInfo").Data()["pageSize"], size) << "as the user has set it";
}

TEST_F(RestrictedSharesTest, ReadsAndWritesSheets)
{
    const QTemporaryDir folder;
    const QString file = folder.filePath("部门/rows.xls");
    ASSERT_TRUE(Call("TaxXSGManager.DownloadModule", QJsonObject{{"fileName", file}}).IsGood());
    // Onto itself it stays whole.
    const QString own =
        GlobalDKDJSubAppInfo()->HelpPath() + "zy/" + Call("TaxXSGManager.ModuleMC").Data()["fileName"].toString();
    const qint64 bytes = QFileInfo(own).size();
    (void)Call("TaxXSGManager.DownloadModule", QJsonObject{{"fileName", own}});
    EXPECT_EQ(QFileInfo(own).size(), bytes);

    IExcelService *const excel = GetExcelService();
    ASSERT_TRUE(excel->Open(file)) << excel->LastError().toStdString();
    IExcelCells &cells = *excel->Sheets()->Sheet(0)->Cells();
    const auto write = [&](int line, int person, const char *stock, const char *proved) {
        const INsrItem &nsr = *GetTaxNsrManager()->GetAllNsrItems()->GetNsrItem(person);
        const QString number = person < 3 ? nsr.ZZHM() : QStringLiteral("110101199003070000");
        const QString values[] = {{},         nsr.XM(), "居民身份证", number, "A1",    stock,
                                  "平安银行", "8.88",   "12,000",     proved, "36000", "213.12"};
        for (int column = 0; column < int(std::size(values)); ++column)
            cells.WriteText(column, line, values[column]);
    };
    write(1, 0, "600000", "是");
    write(2, 0, "600000", "是"); // the same transfer
    write(3, 1, "600000", ""); // no answer is no "no"
    write(4, 1, "1", "是");
    write(5, 3, "600000", "是"); // unknown
    write(6, 2, "600000", "是");
    write(7, 2, "600001", "是");
    cells.WriteText(1, 7, "别人"); // whose number was mistyped
    cells.WriteText(7, 6, "8,88"); // which is neither 8.88 nor 888
    cells.WriteNumberWithDecimals(7, 4, 8.885678, 2); // shown as 8.89
    cells.WriteNumberWithDecimals(8, 4, 12000, 2);
    ASSERT_TRUE(excel->SaveAs(file));

    const auto import = [&] { return Call("TaxXSGManager.ImportObjects", QJsonObject{{"fileName", file}}); };
    const Reply first = import();
    ASSERT_TRUE(first.IsGood()) << first.Failure();
    EXPECT_EQ(first.Data()["info"], (QJsonObject{{"successCount", 2}, {"failCount", 5}})) << first.text.toStdString();
    QList<int> lines;
    for (const QJsonValue &failure : first.Data()["failLists"].toArray()) {
        lines << failure["rowNo"].toInt();
        EXPECT_FALSE(failure["msg"].toString().isEmpty());
    }
    EXPECT_EQ(lines, (QList{3, 4, 6, 7, 8}));
    EXPECT_EQ(Rows().last()[u"GPDM"], "000001");
    EXPECT_EQ(Rows().last()[u"MGJSJG"], "8.885678");
    const std::string tax = Tax();
    EXPECT_EQ(import().Data()["info"], (QJsonObject{{"successCount", 0}, {"failCount", 7}}));
    EXPECT_EQ(Tax(), tax);
    EXPECT_FALSE(Call("TaxXSGManager.ImportObjects", QJsonObject{{"fileName", own + "x"}}).IsGood());
    ModalDriver user{[](QWidget &dialog) { dialog.close(); }};
    const Reply cancelled = Call("TaxXSGManager.ImportObjects"); // says nothing about the file before
    EXPECT_FALSE(cancelled.IsGood());
    EXPECT_EQ(cancelled.Failure(), "");

    // Out again: a list, the paper form and the hall's.
    const QString list = folder.filePath("list.xls");
    const QJsonObject chosen{{"fileName", list}, {"option", "LISTS"}, {"lists", QJsonArray{Rows()[1][u"WYID"]}}};
    EXPECT_EQ(Call("TaxXSGManager.ExportObjects", chosen).Data()["result"], "成功导出1条信息。");
    const Reply again = Call("TaxXSGManager.ImportObjects", QJsonObject{{"fileName", list}});
    EXPECT_EQ(again.Data()["info"], (QJsonObject{{"successCount", 0}, {"failCount", 1}})) << "it is there already";
    const QString form = folder.filePath("form.xls");
    ASSERT_TRUE(Call("TaxXSGManager.ExportStandardExcel", QJsonObject{{"fileName", form}}).IsGood());
    ASSERT_TRUE(excel->Open(form));
    const char *const title = "限售股转让所得扣缴个人所得税报告表";
    EXPECT_EQ(Cells(title, 9, {0, 4, 6, 8, 9, 17}), "1/中国/600000/8.88/12000/20%");
    EXPECT_EQ(Cells(title, 22, {12, 16, 18}), "72426.24/140761.90/28152.38");
    const Reply hall = Call("TaxXSGManager.ExportHallExcel", QJsonObject{{"fileName", folder.path()}});
    ASSERT_TRUE(hall.IsGood()) << hall.Failure();
    OpenFromArchive(QDir(folder.path()), "*.zip", "xsgzrsdkjgrsdsbgb_template.xls");
    EXPECT_EQ(Cells(title, 8, {10, 17}), "213188.14/28152.38");
    EXPECT_EQ(Cells(title, 10, {6, 11}), "000001/是");
}

TEST_F(RestrictedSharesTest, KeepsTheColumnsOfTheUser)
{
    const auto columns = [] { return Call("TaxXSGManager.LoadColumns").Data()["columns"].toArray(); };
    QJsonArray all = columns();
    ASSERT_EQ(all.size(), 17) << "those that are only stored aren't shown";
    EXPECT_EQ(all[9][u"IsSum"], true);
    EXPECT_EQ(all[7][u"IsSum"], false) << "prices can't be added up";

    QJsonArray moved = all;
    const QJsonValue fees = moved.takeAt(12);
    moved.insert(2, fees);
    QJsonObject hidden = moved[2].toObject();
    QJsonObject column = hidden["column"].toObject();
    column["Visible"] = false;
    hidden["column"] = column;
    moved[2] = hidden;
    ASSERT_TRUE(Call("TaxXSGManager.SaveColumns", moved).IsGood());
    EXPECT_EQ(columns()[2][u"column"][u"PropName"], "HLSF");
    EXPECT_EQ(columns()[2][u"column"][u"Visible"], false);
    EXPECT_EQ(columns()[3][u"column"][u"PropName"], "ZZLX") << "the others keep their order";
    ASSERT_TRUE(Call("TaxXSGManager.ResetColumns").IsGood());
    EXPECT_EQ(columns()[2][u"column"][u"PropName"], "ZZLX");
    EXPECT_EQ(columns()[2][u"column"][u"Visible"], true);
}

TEST_F(RestrictedSharesTest, WalksTheWholeRoad)
{
    const auto step = [](const char *name) {
        const Reply reply = Call(QString("TaxXSGManager.") + name);
        EXPECT_TRUE(reply.IsGood()) << name << ' ' << reply.Failure();
        return reply;
    };
    EXPECT_EQ(Call("TaxXSGManager.SentDeclare").Failure(), "当前月份申报数据未填写！");
    EXPECT_EQ(step("LoadDeclareList").Data()["lists"][0][u"SFKSB"], false) << "nothing to declare";
    ASSERT_TRUE(Save({A(), B(), C()}).IsGood());
    const QJsonObject list = step("LoadDeclareList").Data();
    EXPECT_EQ(list["lists"][0][u"SFKSB"], true);
    EXPECT_EQ(list["hasDeclareConfirmation"], "0");

    // The answer is lost; the next feedback finds the declaration.
    m_authority.Fail("ND002", {.kind = Failure::LostReply});
    EXPECT_FALSE(Call("TaxXSGManager.SentDeclare").IsGood());
    EXPECT_EQ(Load().Status()["sbztmc"], "申报处理中");
    EXPECT_EQ(step("Feedback").Status()["sbztmc"], "申报成功,待缴款");
    EXPECT_EQ(Owed(), "232349.38");
    EXPECT_THAT(Save({C()}).Failure(), testing::HasSubstr("数据已经申报，不能修改明细数据！"));

    const QByteArray report = SentFiles(Record()->SBLSH()).value("TaxMLBd_BDA0610137.xml");
    EXPECT_EQ(Texts(report, "kjrs"), QStringList("3"));
    EXPECT_EQ(Texts(report, "mgjsjg"), (QStringList{"8.880000", "25.680000", "10.000000"}));
    EXPECT_EQ(Texts(report, "sl1"), (QStringList{"0.2", "0.2", "0.2"}));
    EXPECT_EQ(Texts(report, "kjsehj"), QStringList("232349.38"));

    QByteArray details;
    const QJsonObject which{
        {"sblsh", Record()->SBLSH()}, {"sdyf", "202511"}, {"yzpzzlDm", "BDA0610137"}, {"bblb", "SB0636"}};
    EXPECT_EQ(GetQueryManager()->QuerySBMx(QJsonDocument(which).toJson(), details, nullptr), 0);
    const QJsonArray shown = QJsonDocument::fromJson(details)["data"].toArray();
    ASSERT_EQ(shown.size(), 3);
    EXPECT_EQ(shown[2][u"KJSE"], "14069.38") << "the last row comes first";

    // Voided, it can be declared once more.
    const QJsonObject voided = step("InvalidDeclare").Status();
    EXPECT_EQ(voided["sbztmc"], "待申报") << voided["msg"].toString().toStdString();
    EXPECT_EQ(voided["feedbackWhenInvalid"], false);
    EXPECT_TRUE(voided["declare"].toBool() && !voided["cancel"].toBool());
    step("SentDeclare");
    EXPECT_EQ(step("Feedback").Status()["sbztmc"], "申报成功,待缴款");

    // An amendment asks first, and can be taken back.
    const auto amend = [&](const char *button) {
        ModalDriver user{[button](QWidget &box) {
            for (QAbstractButton *each : box.findChildren<QAbstractButton *>()) {
                if (each->isVisible() && each->text().contains(button))
                    return each->click();
            }
            box.close();
        }};
        const Reply reply = Call("TaxXSGManager.AmendDeclare");
        EXPECT_TRUE(user.Done());
        return reply;
    };
    EXPECT_EQ(amend("取消").Failure(), "已取消更正。");
    EXPECT_TRUE(amend("确定").IsGood());
    ASSERT_TRUE(Call("TaxXSGManager.DeleteObjects", QJsonObject{{"lists", QJsonArray{Rows()[1][u"WYID"]}}}).IsGood());
    EXPECT_TRUE(step("RevokeAmendDeclare").IsGood());
    EXPECT_EQ(Tax(), "232349.38");

    // Amended to less before anything is paid, and after.
    EXPECT_TRUE(amend("确定").IsGood());
    ChangeB(true);
    step("SentDeclare");
    EXPECT_EQ(step("Feedback").Status()["sblxmc"], "更正申报");
    EXPECT_EQ(Owed(), "190469.38");
    m_authority.PayTax(Record()->SBXH());
    step("GetTaxPaymentResult");
    EXPECT_TRUE(amend("确定").IsGood());
    ChangeB(false);
    step("SentDeclare");
    step("Feedback");
    EXPECT_EQ(Owed(), "41880.00");
    m_authority.PayTax(Record()->SBXH());
    step("GetTaxPaymentResult");
    EXPECT_TRUE(amend("确定").IsGood());
    ChangeB(true);
    step("SentDeclare");
    step("Feedback");
    EXPECT_EQ(Record()->KKFKBZ(), psNothingDue) << "more is paid than is due";
}

TEST_F(RestrictedSharesTest, IsPaidLikeOtherIncome)
{
    m_authority.GoTo("2025-12-24");
    ASSERT_TRUE(Save({A(), B(), C()}).IsGood());
    ASSERT_TRUE(Call("TaxXSGManager.SentDeclare").IsGood());
    ASSERT_TRUE(Call("TaxXSGManager.Feedback").IsGood());
    ITaxPayG3Manager &payments = *GetTaxPayG3Manager();
    const Ref<IItems> payables = MakeRef<TItems>();
    const Ref<IItems> agreements = MakeRef<TItems>();
    ASSERT_EQ(payments.LoadPayables(payables.Get(), {}, {}, nullptr), 0);
    ASSERT_EQ(payments.LoadAgreements(agreements.Get(), nullptr), 0);
    ASSERT_EQ(payables->GetCount(), 1);
    IPayable &payable = *payables->At<IPayable>(0);
    EXPECT_EQ(payable.YBTSE().ToText(), "232349.38");
    EXPECT_EQ(payable.ZNJ().ToText(), "1045.57") << "nine days";
    const auto message = [&] { return payments.GetErrorInfo()->GetMessage().toStdString(); };
    ASSERT_EQ(payments.PayByAgreement(agreements->At<IPayAgreement>(0), &payable, nullptr), 0) << message();
    EXPECT_EQ(payments.FetchPayFeedback(payables.Get(), nullptr), 0);
    EXPECT_EQ(message(), "2025年11月[限售股转让所得扣缴表] 缴款成功。");
    EXPECT_EQ(Record()->KKFKBZ(), psPaid);
}

// Whoever objected to a declaration has to agree to the next one.
TEST_F(RestrictedSharesTest, InvitesWhoMustAgree)
{
    QJsonObject row = A();
    row["GPMC"] = "申诉股份"; // by which the practice authority knows what to do
    ASSERT_TRUE(Save({row}).IsGood());
    ASSERT_TRUE(Call("TaxXSGManager.SentDeclare").IsGood());
    ASSERT_TRUE(Call("TaxXSGManager.Feedback").IsGood());
    SwitchTo("202512");
    GlobalKjywrInfo()->SetSFMYBMDBZ("0");
    ASSERT_TRUE(Save({A(), C()}).IsGood());

    const QJsonObject data = Call("TaxXSGManager.LoadDeclareList").Data();
    EXPECT_EQ(data["lists"][0][u"SFKSB"], false);
    EXPECT_EQ(data["hasDeclareConfirmation"], "1");
    EXPECT_THAT(data["statusInfo"]["msg"].toString().toStdString(),
                testing::AllOf(testing::StartsWith("以下1位纳税人需要同意您发起的确认邀请后才能申报，"),
                               testing::HasSubstr("姓名【" + NameOf(0).toStdString() + "】证件类型【居民身份证】")));
    const QJsonValue person = Call("TaxXSGManager.getDeclareConfirmationInfos").All()["data"][0];
    EXPECT_EQ(person["xm"], NameOf(0));
    const Reply sent = Call("TaxXSGManager.sendConfirmationInvitation", QJsonObject{{"lists", QJsonArray{person}}});
    EXPECT_EQ(sent.Data()["message"], "发送成功，请及时通知纳税人进行确认。") << sent.Failure();
    EXPECT_EQ(sent.Data()["list"][0][u"qrzt"], GetYQQRZTCodeDict()->GetPendingCode());
}

TEST_F(RestrictedSharesTest, WaitsWhenNobodyCouldBeAsked)
{
    ASSERT_TRUE(Save({A()}).IsGood());
    GlobalKjywrInfo()->SetSFMYBMDBZ("0");
    m_authority.Fail("NO011", {.kind = Failure::Refused, .errorCode = "1", .errorMessage = "系统维护"});
    const QJsonObject data = Call("TaxXSGManager.LoadDeclareList").Data();
    EXPECT_EQ(data["lists"][0][u"SFKSB"], false);
    EXPECT_EQ(data["hasDeclareConfirmation"], "1");
    EXPECT_EQ(data["statusInfo"]["noConfirmation"], false);
    EXPECT_THAT(data["statusInfo"]["msg"].toString().toStdString(), testing::HasSubstr("系统维护"));
}
