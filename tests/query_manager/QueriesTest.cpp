#include "fixtures/WithheldMonthTest.h"
#include "frame/Base64.h"
#include "frame/ExchangeInfos.h"
#include "frame/services/QueryManager.h"
#include "income/declare/QueryFile.h"
#include "interfaces/accounts/IIdentityManager.h"
#include "interfaces/globals/ISubAppInfo.h"

#include <QJsonArray>
#include <QJsonDocument>

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class QueriesTest : public WithheldMonthTest {
protected:
    static IKRV_QueryManager *Queries() { return GetQueryManager(); }
    static std::string QueryReason() { return Queries()->GetErrorInfo()->GetMessage().toStdString(); }
    static QString Json(const QJsonObject &object)
    {
        return QString::fromUtf8(QJsonDocument(object).toJson(QJsonDocument::Compact));
    }
    static QJsonObject Condition(const QJsonObject &more = {}, const QString &kind = "SB0701",
                                 const QString &sblsh = Record()->SBLSH())
    {
        QJsonObject condition = {{"sblsh", sblsh},
                                 {"sdyf", Record()->SDYF()},
                                 {"yzpzzlDm", Queries()->GetYZPZZLDMByBBLB(kind)},
                                 {"bblb", kind}};
        for (auto member = more.begin(); member != more.end(); ++member)
            condition[member.key()] = member.value();
        return condition;
    }
    static QJsonArray Details(const QJsonObject &condition = Condition())
    {
        QByteArray result;
        EXPECT_EQ(Queries()->QuerySBMx(Json(condition), result, nullptr), 0) << QueryReason();
        return QJsonDocument::fromJson(result)["data"].toArray();
    }
    static int FailedDetails(const QJsonObject &condition = Condition())
    {
        QByteArray result;
        return Queries()->QuerySBMx(Json(condition), result, nullptr);
    }
    static QStringList FilesIn(const QString &folder)
    {
        return QDir(folder).entryList(QDir::Files | QDir::Dirs | QDir::NoDotAndDotDot);
    }

    // What the tax authority answers about a declaration, in the form of the service.
    void AnswerDetails(const QJsonObject &details)
    {
        const QByteArray text = QJsonDocument(details).toJson(QJsonDocument::Compact);
        Answer("NQ003", Json({{"type", "SUCCESS"}, {"data", Base64EncodeString(text)}}));
    }
    static QString Download(const QString &kind, const QString &sblsh)
    {
        QJsonObject declaration = {{"BBLB", kind}, {"SBLSH", sblsh}, {"SDYF", "202401"}, {"SBLX", 1}};
        EXPECT_EQ(Queries()->downloadSbbmxxx(declaration, "138000", Queries()->GetReportCodeByBBLB(kind), nullptr), 0)
            << QueryReason();
        const QTemporaryDir folder;
        const QString plain = folder.filePath("plain");
        EXPECT_TRUE(DecryptQueryFile(GetQueryFileName(kind, "202401", declaration["SBCS"].toInt()), plain));
        QFile file(plain);
        EXPECT_TRUE(file.open(QIODevice::ReadOnly));
        return QString::fromUtf8(file.readAll());
    }
};

TEST_F(QueriesTest, KnowsTheCodesOfAllKinds)
{
    EXPECT_EQ(Queries()->GetYZPZZLDMByBBLB("SB0636"), "BDA0610137");
    EXPECT_EQ(Queries()->GetReportCodeByBBLB("SB0703"), "A061005020");
    EXPECT_EQ(Queries()->GetBBLBByReportCode("A061005018"), "SB0702");
    EXPECT_EQ(Queries()->GetBBLBByReportName("综合所得预扣预缴表"), "SB0701");
    EXPECT_EQ(Queries()->GetFormName("BDA0010003"), "加收滞纳金通知书");
    EXPECT_EQ(Queries()->GetReportNameByBBLB("BDA0611062"), "汇总") << "a code of another sort";
    EXPECT_EQ(Queries()->GetYZPZZLDMByBBLB("sb0701"), "");
}

// The rows are the same on the computer that declared them and on one that has to download them.
TEST_F(QueriesTest, ShowsADeclarationEverywhereAlike)
{
    Enter("0101", 0, {{"SRE", "20000"}, {"JBYLAOBXF", "1600"}, {"ZFGJJ", "1500"}, {"BZ", "\"a\\b\" <c>"}});
    Enter("0401", 1, {{"SRE", "5000"}});
    Calculate();
    DeclareAndGetAccepted();
    const QJsonArray rows = Details();
    ASSERT_EQ(rows.size(), 2);
    EXPECT_EQ(rows[0]["SDXM"], "0401") << "the last row comes first";
    EXPECT_EQ(rows[0]["LJSRE"], "0.00");
    EXPECT_EQ(rows[0]["SL"], "20%");
    EXPECT_EQ(rows[0]["YBTSE"], "800.00");
    EXPECT_EQ(rows[1]["LJSRE"], "20000.00");
    EXPECT_EQ(rows[1]["LJZXKCHJ"], "3100.00");
    EXPECT_EQ(rows[1]["BZ"], "\"a\\b\" <c>");
    EXPECT_EQ(rows[1]["NSRSBH"], GetTaxNsrManager()->GetAllNsrItems()->GetNsrItem(0)->NSRSBH());
    EXPECT_EQ(Details(Condition({{"sdxmdm", "0400"}})), QJsonArray{rows[0]}) << "a whole group";
    EXPECT_EQ(Details(Condition({{"nsrxm", NameOf(0)}})), QJsonArray{rows[1]});
    EXPECT_EQ(Details(Condition({{"sfzjlxdm", "208"}})), QJsonArray());

    // Written anew as long as the rows are those that were sent.
    const QString file = GetQueryFileName(*Record()), sblsh = Record()->SBLSH();
    EXPECT_TRUE(QFile::remove(file));
    EXPECT_EQ(Details(), rows);
    EXPECT_TRUE(QFile::remove(file));
    ASSERT_EQ(Manager()->StartAmend(Record(), nullptr), 0) << Reason();
    EXPECT_EQ(FailedDetails(Condition({}, "SB0701", sblsh)), -1);
    EXPECT_THAT(QueryReason(), HasSubstr("请确认是否已进行更正"));
    EXPECT_FALSE(QFile::exists(file));
    EXPECT_EQ(Queries()->CheckSBLSHExist("SB0701", sblsh), -1) << "it has to be downloaded";
    Download("SB0701", sblsh);
    EXPECT_EQ(Details(Condition({}, "SB0701", sblsh)), rows);
    EXPECT_TRUE(QFile::remove(file));

    Run("DELETE FROM KRV_YKYJ_SBZB");
    const QJsonObject condition = Condition({{"sdyf", "202401"}}, "SB0701", sblsh);
    EXPECT_EQ(FailedDetails(condition), -1);
    EXPECT_THAT(QueryReason(), HasSubstr("已通过其他渠道进行申报"));
    EXPECT_EQ(Queries()->CheckSBLSHExist("SB0701", sblsh), -1);
    Download("SB0701", sblsh);
    EXPECT_EQ(Details(condition), rows);
    EXPECT_EQ(FailedDetails(Condition({{"sdyf", "202401"}}, "SB0701", "another")), -1)
        << "there is one downloaded file a month";
    EXPECT_THAT(FilesIn(GlobalDKDJSubAppInfo()->TempPath()).filter("Decrypt"), IsEmpty());
}

// After a declaration from elsewhere was taken over, the month's rows here are still those that nobody has declared.
TEST_F(QueriesTest, DoesNotShowOwnRowsAsWhatOthersDeclared)
{
    Enter("0101", 0, {{"SRE", "20000"}});
    Calculate();
    DeclareAndGetAccepted();
    const QString sblsh = Record()->SBLSH();
    Run("UPDATE KRV_YKYJ_SBZB SET SBBZ=1,SBFKBZ=0,SBLSH='',SBXH='',YBLSH=''");
    Manager()->ClearDeclareInfo();
    Enter("0101", 0, {{"SRE", "9000"}});
    ASSERT_EQ(Manager()->TakeOver(Record(), nullptr), 0) << Reason();
    ASSERT_EQ(Record()->SBLSH(), sblsh);
    EXPECT_EQ(Queries()->CheckSBLSHExist("SB0701", sblsh), -1);
    EXPECT_EQ(FailedDetails(), -1);
    Download("SB0701", sblsh);
    EXPECT_EQ(Details().first()["BQSRE"], "20000.00");
}

// A colleague has amended what was declared here; his declaration is taken over to amend it again.
TEST_F(QueriesTest, ShowsWhatAColleagueHasAmended)
{
    const auto declare = [this](const char *income) {
        Enter("0101", 0, {{"SRE", income}});
        Calculate();
        DeclareAndGetAccepted();
    };
    declare("20000");
    ASSERT_EQ(Manager()->StartAmend(Record(), nullptr), 0) << Reason();
    declare("21000");
    const QString theirs = Record()->SBLSH();
    Run("DELETE FROM KRV_YKYJ_SBZB WHERE SBLSH=?", {theirs});
    Manager()->ClearDeclareInfo();

    ASSERT_TRUE(Others()->IsDeclaredElsewhere(Record(), nullptr));
    Download("SB0701", theirs);
    ASSERT_EQ(Others()->AmendDeclared(Record(), nullptr), 0) << Reason();
    EXPECT_EQ(Details(Condition({}, "SB0701", theirs)).first()["LJSRE"], "21000.00");
    ASSERT_EQ(Manager()->RevokeAmend(Record(), nullptr), 0) << Reason();
    EXPECT_EQ(Record()->SBLSH(), theirs);
    EXPECT_EQ(Details().first()["LJSRE"], "21000.00");
}

// Who reads such files elsewhere counts on every element and its place.
TEST_F(QueriesTest, WritesDownloadedReportsInTheirForm)
{
    const qint64 day = QDate(2024, 1, 31).startOfDay().toMSecsSinceEpoch();
    const QJsonObject head = {{"skssqq", day}, {"skssqz", day}, {"tbrq", day}, {"sbrq", day}, {"jbrmc", "甲&乙"}};
    const auto download = [&](const QString &kind, const QJsonObject &row) {
        QJsonObject details = head;
        details["mxList"] = QJsonArray{row};
        AnswerDetails(details);
        return Download(kind, "S" + kind);
    };
    const QJsonObject person = {{"nsrxm", " 𬭸 "},        {"sfzjlxDm", "201"}, {"sfzjhm", "31"},
                                {"zrrdah", "3100"},         {"gjhdqDm", "156"},  {"sdxmDm", "0101"},
                                {"sdxmmc", "正常工资薪金"}, {"djxh", "never"},   {"sfmxsb", "0"}};
    const auto with = [&](QJsonObject more) {
        for (auto member = person.begin(); member != person.end(); ++member)
            more[member.key()] = member.value();
        return more;
    };

    const QString comprehensive =
        download("SB0701", with({{"bqsre", "20000"}, {"jbylbxf1", 12.5}, {"ljyyjse", "7"}, {"sl1", "0.03"}}));
    EXPECT_THAT(comprehensive.toStdString(),
                HasSubstr("<head><sblxDm>1</sblxDm><kjywrlx>2</kjywrlx><kjywrtyshxydm>91310115MA10000015"
                          "</kjywrtyshxydm><kjywrmc>上海晨光印刷有限公司</kjywrmc><kjywrdjxh>10213101000000000001"
                          "</kjywrdjxh><skssqq>2024-01-31</skssqq><skssqz>2024-01-31</skssqz><tbrq1>2024-01-31</tbrq1>"
                          "<sffbmsb></sffbmsb><bmbh></bmbh><bmmc></bmmc><fddbrfzrxm></fddbrfzrxm><jbrxm>甲&amp;乙"
                          "</jbrxm><dljgr></dljgr><dljgjbrxm></dljgjbrxm><dljgjbrzyzjhm></dljgjbrzyzjhm><dlsbrq>"
                          "</dlsbrq><zgswjgDm></zgswjgDm><zgswjgMc></zgswjgMc><slrDm></slrDm><slrxm>受理人</slrxm>"
                          "<slrq>1970-01-01</slrq><jdxzDm></jdxzDm></head><body><zhsdykyjbgbLjMxLb><zhsdykyjbgbLjMx>"));
    EXPECT_THAT(
        comprehensive.toStdString(),
        HasSubstr(
            "<zhsdykyjbgbLjMx><xh>1</xh><sfmxsb>1</sfmxsb><nsrxm> 𬭸 </nsrxm><sfzjlxdm>201</sfzjlxdm><sfzjlxmc>"
            "</sfzjlxmc><sfzjhm>31</sfzjhm><gjhdqszdm>156</gjhdqszdm><gjhdqmc></gjhdqmc><djxh></djxh><zrrdah>3100"
            "</zrrdah><sdxmdm>0101</sdxmdm><sdxmmc>正常工资薪金</sdxmmc><bqsre>20000.00</bqsre><ljsre>0.00</ljsre>"
            "<bqfy>0.00</bqfy><bqmssr>0.00</bqmssr><ljmssr>0.00</ljmssr><yjbjcfy>0.00</yjbjcfy><ljjbjcfy>0.00"
            "</ljjbjcfy><jbylbxf>0.00</jbylbxf><jbyilbxf>12.50</jbyilbxf><sybxf>0.00</sybxf><zfgjj>0.00</zfgjj>"
            "<bqzxkcHj>0.00</bqzxkcHj><ljzxkcHj>0.00</ljzxkcHj><nj>0.00</nj><syjkbx>0.00</syjkbx><syylbx>0.00"
            "</syylbx><qtje>0.00</qtje><bqqtkcHj>0.00</bqqtkcHj><ljqtkcHj>0.00</ljqtkcHj><znjyzc>0.00</znjyzc>"
            "<sylrzc>0.00</sylrzc><zfdklxzc>0.00</zfdklxzc><zfzjzc>0.00</zfzjzc><jxjyzc>0.00</jxjyzc><bqzxfjkcHj>0.00"
            "</bqzxfjkcHj><ljznjyzc>0.00</ljznjyzc><ljsylrzc>0.00</ljsylrzc><ljzfdklxzc>0.00</ljzfdklxzc><ljzfzjzc>"
            "0.00</ljzfzjzc><ljjxjyzc>0.00</ljjxjyzc><ljzxfjkcHj>0.00</ljzxfjkcHj><bqzykcdjze>0.00</bqzykcdjze>"
            "<ljzykcdjze>0.00</ljzykcdjze><ljynssde>0.00</ljynssde><sl1>0.03</sl1><sskcs>0.00</sskcs><ljynse>0.00"
            "</ljynse><bqjmse>0.00</bqjmse><ljjmse>0.00</ljjmse><ljyingkjse>0.00</ljyingkjse><bqyiyujse>0.00"
            "</bqyiyujse><ljyiyujse>7.00</ljyiyujse><ybtse>0.00</ybtse><bz></bz><bqsbsjbz>0</bqsbsjbz><ljfy>0.00"
            "</ljfy><yxkcdsf>0.00</yxkcdsf><yyezhzc>0.00</yyezhzc><ljyyezhzc>0.00</ljyyezhzc><ljgrylj>0.00</ljgrylj>"
            "</zhsdykyjbgbLjMx></zhsdykyjbgbLjMxLb></body><bodyAffix>text</bodyAffix></taxML>"));
    EXPECT_THAT(
        download("SB0702", with({{"ykjse1", "1"}, {"sqkcxmccyz", "2"}, {"zykcdjzje", "3"}})).toStdString(),
        HasSubstr("<flsddkdjbgbMxLb><flsddkdjbgbMx><xh>1</xh><sfmxsb>0</sfmxsb><nsrxm> 𬭸 </nsrxm><sfzjlxdm>201"
                  "</sfzjlxdm><sfzjlxmc></sfzjlxmc><sfzjhm>31</sfzjhm><gjhdqszdm>156</gjhdqszdm><gjhdqmc>"
                  "</gjhdqmc><djxh></djxh><zrrdah>3100</zrrdah><sdxmdm>0101</sdxmdm><sdxmmc>正常工资薪金"
                  "</sdxmmc><sre>0.00</sre><mssr>0.00</mssr><ccyz>2.00</ccyz><yxkcdsf>0.00</yxkcdsf><tzdk>0.00"
                  "</tzdk><qtje>0.00</qtje><sqkcxmhj>0.00</sqkcxmhj><jcfy>0.00</jcfy><zykcdjze>3.00</zykcdjze>"
                  "<ynssde>0.00</ynssde><sl1>0.00</sl1><ynse>0.00</ynse><jmse>0.00</jmse><yingkjse>1.00"
                  "</yingkjse><yikjse>0.00</yikjse><ybtse>0.00</ybtse><bz></bz><jjbl>0.00</jjbl>"
                  "</flsddkdjbgbMx></flsddkdjbgbMxLb>"));
    EXPECT_THAT(download("SB0703", with({{"fy", "1"}, {"xdsl", "0.075"}, {"yjse", "2"}})).toStdString(),
                HasSubstr("<sdxmmc>正常工资薪金</sdxmmc><sre>0.00</sre><fy>1.00</fy><mssr>0.00</mssr><ccyz>0.00</ccyz>"
                          "<yxkcdsf>0.00</yxkcdsf><qtje>0.00</qtje><sqkcxmhj>0.00</sqkcxmhj><jcfy>0.00</jcfy>"
                          "<zykcdjze>0.00</zykcdjze><ynssde>0.00</ynssde><sl1>0.00</sl1><sskcs>0.00</sskcs><ynse>0.00"
                          "</ynse><jmse>0.00</jmse><yikjse>2.00</yikjse><ybtse>0.00</ybtse><bz></bz><xdsl>0.075</xdsl>"
                          "<jjbl>0.00</jjbl></fjmdkdjbgbMx></fjmdkdjbgbMxLb>"));
    EXPECT_THAT(
        download("SB0636",
                 with({{"zqzh", "A1"}, {"gpDm", "600000"}, {"mgjsjg", "1.5"}, {"zrgfs", "10"}, {"ynse", "3"}}))
            .toStdString(),
        HasSubstr("\r\n    <xsgzrsdkjgrsdsbgbMx><xh>1</xh><nsrxm> 𬭸 </nsrxm><sfzjlxDm>201</sfzjlxDm><sfzjlxMc>"
                  "</sfzjlxMc><sfzjhm>31</sfzjhm><nsrsbh></nsrsbh><djxh></djxh><zrrdah>3100</zrrdah>"
                  "<gjhdqszdm>156</gjhdqszdm><gjhdqmc></gjhdqmc><zqzhh>A1</zqzhh><gpDm>600000</gpDm><gpmc>"
                  "</gpmc><mgjsjg>1.500000</mgjsjg><zrgs>10</zrgs><zrsre>0.00</zrsre><xj>0.00</xj><xsgyz>0.00"
                  "</xsgyz><hlsf>0.00</hlsf><ynssde>0.00</ynssde><sl1></sl1><kjse>3.00</kjse>"
                  "</xsgzrsdkjgrsdsbgbMx>\r\n   </xsgzrsdkjgrsdsbgb>\r\n   <xsgzrsdkjgrsdsbgbHj>\r\n    <xjhj>"
                  "0.00</xjhj><ynssdehj>0.00</ynssdehj><kjsehj>0.00</kjsehj>\r\n   </xsgzrsdkjgrsdsbgbHj>"
                  "\r\n  </xsgzrsdkjgrsdsbgbBody>\r\n  <bodyAffix>text</bodyAffix>\r\n "
                  "</xsgzrsdkjgrsdsbgbBzds>\r\n</taxML>"));
    EXPECT_THAT(FilesIn(GlobalDKDJSubAppInfo()->TempPath() + "details"), IsEmpty());
}

TEST_F(QueriesTest, ComputesWhatTheFormsAddUp)
{
    const qint64 day = QDate(2024, 1, 31).startOfDay().toMSecsSinceEpoch();
    const struct {
        QString kind;
        QJsonObject row;
        QMap<QString, QJsonValue> shown;
    } cases[] = {
        {"SB0701",
         {{"sdxmDm", "0101"}, {"ljsre", "5000"}, {"ljmssr", "100.5"}, {"ljzykcdjze", "9"}},
         {{"LJSRE", "4899.5"}, {"BQZYKCDJZE", "9.00"}, {"SFFJMGR", "否"}, {"JAJSBL", "100%"}}},
        {"SB0701",
         {{"sdxmDm", "0402"}, {"ljsre", "5000"}, {"ljfy", "1000"}},
         {{"LJSRE", "5000.00"}, {"LJFY", QJsonValue::Undefined}}},
        {"SB0701",
         {{"sdxmDm", "0402"}, {"ljsre", "5000"}, {"ljfy", "1000"}, {"ljmssr", "500"}},
         {{"LJSRE", "3500"}, {"LJFY", "1000.00"}}},
        {"SB0701",
         {{"sdxmDm", "0103"}, {"ljsre", "5000"}, {"ljzykcdjze", "9"}},
         {{"LJSRE", "0.00"}, {"BQZYKCDJZE", "0.00"}}},
        {"SB0702",
         {{"sdxmDm", "1001"}, {"tzdk", "100"}, {"qtkcqt", "50"}, {"sl1", "0.2"}, {"jjbl", "0.5"}},
         {{"QTJE", "150"}, {"SL", "20%"}, {"JAJSBL", "50%"}, {"LJSRE", "0.00"}}},
        {"SB0702",
         {{"sfmxsb", "0"}, {"nsrxm", "甲"}, {"sfzjhm", "31"}},
         {{"NSRXM", "汇总申报"}, {"SFZJHM", ""}, {"SL", "0%"}}},
        {"SB0703",
         {{"sdxmDm", "0109"}, {"sre", "1000"}, {"mssr", "200"}, {"sl1", "0.125"}, {"jjbl", "1"}},
         {{"LJSRE", "800"}, {"SL", "12.5%"}, {"JAJSBL", "100%"}, {"SFFJMGR", "是"}}},
        {"SB0636",
         {{"zqzh", "A1"}, {"xsgyzhhlsfxj", "5"}, {"xsgyz", "3"}, {"sl1", "0.2"}, {"ynse", "7"}},
         {{"ZQZHH", "A1"}, {"XJ", "5.00"}, {"YZ", "3.00"}, {"SL", "20%"}, {"KJSE", "7.00"}}},
    };
    for (const auto &[kind, row, shown] : cases) {
        AnswerDetails({{"skssqq", day}, {"mxList", QJsonArray{row}}});
        Download(kind, "S");
        const QJsonArray rows = Details(Condition({{"sdyf", "202401"}}, kind, "S"));
        ASSERT_EQ(rows.size(), 1) << kind.toStdString();
        for (auto value = shown.begin(); value != shown.end(); ++value)
            EXPECT_EQ(rows[0][value.key()], *value) << qPrintable(kind) << ' ' << qPrintable(value.key()) << ' '
                                                    << qPrintable(rows[0][value.key()].toString());
    }
}

TEST_F(QueriesTest, SaysWhatWentWrong)
{
    QByteArray result;
    QStringList images;
    const auto query = [&] { return Queries()->QuerySBInfos("{}", result, nullptr); };
    Answer("NQ009", Json({{"type", "SUCCESS"}, {"errorCode", "10042"}, {"data", QJsonArray()}}));
    EXPECT_EQ(Queries()->QueryCZLSMx("{}", result, nullptr), -1);
    EXPECT_EQ(QueryReason(), "查询失败，查询结果未处理完，请重试。");
    Answer("NQ009", Json({{"type", "SUCCESS"}, {"errorMessage", "没有数据。"}, {"data", QJsonValue::Null}}));
    EXPECT_EQ(Queries()->QueryCZLSMx("{}", result, nullptr), -1);
    EXPECT_EQ(QueryReason(), "没有数据。");
    EXPECT_EQ(result, QByteArray());
    m_authority.Fail("NQ006", {.kind = Failure::LostReply, .times = -1});
    EXPECT_EQ(query(), -1);
    EXPECT_EQ(QueryReason(), "没有连接到税务局，请检查网络后重试。");
    EXPECT_EQ(Queries()->QueryGRSBInfos({}, result, nullptr), -1);
    EXPECT_EQ(QueryReason(), "查询条件不能为空。");

    QJsonObject declaration = {{"BBLB", "SB0701"}, {"SBLSH", "none"}, {"SDYF", "202401"}};
    EXPECT_EQ(Queries()->downloadSbbmxxx(declaration, "000000", "A061005019", nullptr), -1);
    EXPECT_EQ(QueryReason(), "短信验证码错误，请重新输入。");
    EXPECT_EQ(Queries()->downloadSbbmxxx(declaration, "138000", "A061005019", nullptr), -1);
    EXPECT_EQ(QueryReason(), "未查询到该申报记录。");
    EXPECT_EQ(Queries()->downloadSbbmxxx(declaration, "138000", "A1", nullptr), -1);
    EXPECT_EQ(QueryReason(), "该业务类型报表不支持下载！");
    Answer("NQ003", Json({{"type", "SUCCESS"}, {"data", "bm8ganNvbg=="}}));
    EXPECT_EQ(Queries()->downloadSbbmxxx(declaration, "138000", "A061005019", nullptr), -1);
    EXPECT_EQ(QueryReason(), "反馈报文中无申报明细数据");
    EXPECT_EQ(Queries()->CheckSBLSHExist("SB0799", "S"), -1);
    EXPECT_EQ(QueryReason(), "报表类别错误。");

    EXPECT_EQ(Queries()->WSZMOpening({}, images, nullptr), -1);
    EXPECT_EQ(QueryReason(), "电子税票号码不能为空。");
    EXPECT_EQ(Queries()->WSZMOpening("1", images, nullptr), -1);
    EXPECT_EQ(QueryReason(), "完税证明开具失败，失败原因为【未查询到该电子税票。】。");
}

// A report that belongs to somebody else is refused even though it can be read.
TEST_F(QueriesTest, RefusesFilesOfOthers)
{
    AnswerDetails({{"skssqq", 0}, {"bmbh", "7"}, {"mxList", QJsonArray{QJsonObject{{"nsrxm", "甲"}}}}});
    Download("SB0701", "S");
    const QJsonObject condition = Condition({{"sdyf", "202401"}}, "SB0701", "S");
    EXPECT_EQ(FailedDetails(condition), -1);
    EXPECT_EQ(QueryReason(), "所查询的部门数据不存在。");
    const QString file = GetQueryFileName("SB0701", "202401", 0);
    const auto replace = [&](const QByteArray &text) {
        const QTemporaryDir folder;
        QFile plain(folder.filePath("plain"));
        EXPECT_TRUE(plain.open(QIODevice::WriteOnly));
        plain.write(text);
        plain.close();
        EXPECT_TRUE(GetBaseFuncs()->AESEncryptFile(plain.fileName(), file, GetGlobalVars()->GetCryptKey(), false));
    };
    replace("<taxML><head><kjywrdjxh>1</kjywrdjxh><bmbh/></head></taxML>");
    EXPECT_EQ(FailedDetails(condition), -1);
    EXPECT_EQ(QueryReason(), "所查询的单位数据不存在。");
    for (const char *text : {"<taxML><head><bmbh/></head><body/></taxML>", "<taxML><head>"}) {
        replace(text);
        EXPECT_EQ(FailedDetails(condition), -1);
        EXPECT_EQ(QueryReason(), "解析综合所得个人所得税预扣预缴报告表出错，报文格式错误。");
    }
}

// One certificate for a payment with its late fee; a second export replaces nothing.
TEST_F(QueriesTest, SavesCertificates)
{
    Enter("0101", 0, {{"SRE", "20000"}});
    Calculate();
    m_authority.GoTo("2024-02-10");
    DeclareAndGetAccepted();
    QString numbers;
    EXPECT_EQ(Queries()->LoadDZSPHM(Record()->SBXH(), numbers, nullptr), -1);
    EXPECT_THAT(QueryReason(), HasSubstr("没有查询到缴款信息"));
    m_authority.GoTo("2024-03-10");
    m_authority.PayTax(Record()->SBXH());
    ASSERT_EQ(Queries()->LoadDZSPHM(Record()->SBXH(), numbers, nullptr), 0) << QueryReason();

    QByteArray payments;
    ASSERT_EQ(Queries()->queryTaxPayRecord("202403", "202403", payments, nullptr), 0) << QueryReason();
    const QJsonArray tickets = QJsonDocument::fromJson(payments).array();
    ASSERT_EQ(tickets.size(), 2) << "tax and late fee";
    EXPECT_EQ(tickets[0]["yzpzzlDm"], "BDA0611062");
    EXPECT_EQ(tickets[1]["zsYzpzzlDm"], "BDA0611062");
    EXPECT_EQ(tickets[1]["zsSbxh"], Record()->SBXH());

    QStringList images;
    ASSERT_EQ(Queries()->WSZMOpening(numbers, images, nullptr), 0) << QueryReason();
    const QTemporaryDir folder;
    const Ref<TExportInfo> info = MakeRef<TExportInfo>();
    info->SetFileName(folder.path());
    info->SetReportCode("ExportName=证明;");
    for (int time = 0; time < 2; ++time)
        EXPECT_EQ(Queries()->ExportWSZM(info.Get(), images, nullptr), 0) << QueryReason();
    EXPECT_THAT(FilesIn(folder.path()), ElementsAre("证明_【1】.png", "证明_【2】.png"));
    EXPECT_EQ(Queries()->ExportWSZM(info.Get(), {"[]"}, nullptr), -1) << "nothing was saved";
}

} // namespace
