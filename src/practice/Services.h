#pragma once

#include "Store.h"
#include "frame/Error.h"

#include <QJsonArray>
#include <QJsonValue>

// A request that the authority refuses, with the code and text that the client gets.
class Refusal : public Error {
public:
    Refusal(const QString &message, const QString &code = QStringLiteral("10001")) : Error(message), code(code) { }

    const QString code;
};

// A request as its service sees it.
struct Call {
    QString Text(const char *member) const { return body[QLatin1StringView(member)].toVariant().toString(); }

    Store &store;
    const QString code;
    const QJsonValue body; // an object or an array
    const QString company; // DJXH of the company that the client speaks for
    const QString token;
    const QJsonObject login; // what the token stands for, empty without one
    const QString dataFolder;
};

// What a service answers. A request can have arrived well and still carry an error code: 10042 while it
// is being worked on, 10043 when the work has failed.
struct Answer {
    Answer() : data(QJsonObject()) { }
    template <class T>
    requires std::is_convertible_v<T, QJsonValue> Answer(const T &data) : data(data) { }
    Answer(const QString &errorCode, const QString &errorMessage, bool refused = false)
        : errorCode(errorCode), errorMessage(errorMessage), refused(refused)
    { }

    QJsonValue data;
    QString errorCode;
    QString errorMessage;
    bool refused = false; // like a Refusal, but what the service has written stays
};

struct Service {
    const char *code;
    Answer (*answer)(const Call &call);
    enum { ForAll, ForLoggedIn } audience = ForLoggedIn;
};

// The one table of what the authority does; null for a code that it does not know.
const Service *FindService(const QString &code);

// The company that the request names; refuses when there is none.
QJsonObject CompanyOf(const Call &call);

// Marks the tax of a declaration as paid, as a payment at the bank would.
void PayTax(Store &store, const QString &sbxh);

// Refuses a request whose "code" isn't the one that was sent to the phone.
void RequirePhoneCode(const Call &call);

// The services, by subject. Members of companies and persons have the names of the client's columns.

// Login.cpp
Answer LoginByDeclarePassword(const Call &call); // DJXH, sbmm, capText, captchaId -> token
Answer ChangeDeclarePassword(const Call &call); // DJXH, ysbmm, xsbmm
Answer NewCaptcha(const Call &call); // -> captchaId, picture (Base64 of a PNG)
Answer LoginByAccount(const Call &call); // account, password, capText, captchaId -> token and person
Answer NewQRLogin(const Call &call); // -> id, content (the text of the code)
Answer PollQRLogin(const Call &call); // id -> state (0 confirmed, 1 waiting), token and person
Answer SendVerificationCode(const Call &call); // -> phone; the code is its last six digits
Answer Logout(const Call &call);
Answer AccountCompanies(const Call &call); // -> djxhList
Answer ServerTime(const Call &call); // -> time

// Companies.cpp
Answer FindCompanies(const Call &call); // nsrsbh -> companies
Answer TaxHandlingData(const Call &call); // DJXH -> company, rules [{LXID, GZXX, GXSJ}]
Answer CodeNames(const Call &call); // codes -> [{code, name}]
Answer CrossRegionCompanies(const Call &call); // wcjyhdssglzmbh, djxhList -> [{djxh}]
Answer TaxTypes(const Call &call); // DJXH -> [{zsxm, zspm, nsqx, yxqq, yxqz}]
Answer CrossRegionMatters(const Call &call); // DJXH -> [{lxr, bysj, xdf, jyd, bh, yxqq, yxqz}]
Answer RuleText(const Call &call); // LXID -> its rule text
Answer DownloadPermission(const Call &call); // -> state (00 open, 01 never opened, 03 expired)

// Persons.cpp
Answer SubmitPersons(const Call &call); // [persons with NSRID] -> [{NSRID, SBZT, FKXX, ZRRDZDAH, ...}]
Answer PersonStates(const Call &call); // [{NSRID, ZRRDZDAH, ZZLX, ZZHM, mark}] -> the same; who is unknown is missing
Answer DownloadPersons(const Call &call); // code, after, count -> total, persons, after
Answer FindPerson(const Call &call); // ZZLX and ZZHM, or NSRSBH, XM and GJ -> person, empty when unknown
Answer PersonIdentities(const Call &call); // ZRRDZDAH -> records, the right one with "current"
Answer DeleteIdentity(const Call &call); // ZRRDZDAH -> ZRRDZDAH of the right identity

// Deductions.cpp. Rows have the names of the client's columns, kinds those of its tables.
Answer ReportDeductions(const Call &call); // BSND, persons [ZRRDZDAH, SYLRZB, JTCY, kinds with rows] -> received
Answer DeductionFeedback(const Call &call); // BSND, persons [archive numbers] -> persons [SBBZ, DJYF, rows]
Answer DownloadDeductions(const Call &call); // the same -> persons as reported, with what they entered themselves
Answer DeductionNews(const Call &call); // BSND, since -> changed

// Declarations.cpp
Answer ReceiveDeclaration(const Call &call);
Answer DeclarationFeedback(const Call &call);
Answer DeclarationState(const Call &call);
Answer VoidDeclaration(const Call &call);
Answer YearSettlements(const Call &call); // zrrdahList -> [{code (YSB settled, WSB not), message}]
Answer PaymentState(const Call &call);
Answer OpenObligations(const Call &call);

QByteArray MainReport(Store &store, const QJsonObject &declaration); // as it came

// Queries.cpp. Months are asked for by the milliseconds of their first and last instant.
Answer Declarations(const Call &call); // skssqq, skssqz -> months with qySbjlList
Answer DeclarationLog(const Call &call); // ywlxDm, skssqq -> [{sblx (0 sent, 1 amended, 2 voided), sbsj, jyqdmc}]
Answer DeclarationDetails(const Call &call); // code, sblsh, ywlxdm -> Base64 of a JSON text with mxList
Answer
DeclaredForPerson(const Call &call); // skssqq, skssqz, zrrdah -> hzList, zhsdList, flsdList, xsgzrList, fjmsdList
Answer TaxPayments(const Call &call); // jkrqq, jkrqz -> tickets

// Certificates.cpp
Answer TaxCertificate(const Call &call); // dzsphm -> mxList [{imgBase64List}]

// Wages.cpp
Answer EarlierIncomes(const Call &call); // sdyf, bmbh, mxbz, pageNum, pageSize -> sblshList, total, mxList
Answer LowIncomePersons(const Call &call); // nd, bmbh -> gdbz, mxList
Answer ConfirmLowIncomes(const Call &call); // nd, bmbh, mxList -> sbList

// Notices.cpp
Answer Notices(const Call &call);
Answer News(const Call &call);
Answer Objections(const Call &call); // -> [{zrrdah, sssj, sshfrq}]
Answer Consents(const Call &call); // -> qrjgList [{zrrdah, qrsj, qrzt}], zrrbmdList, sysDate
Answer AskForConsent(const Call &call); // [zrrdah], or with zrrdahList -> cgrs, sbrs, sbqdlb [{zrrdah, sbyy}]
Answer UsageEvent(const Call &call);

// Appeals.cpp. An appeal is answered (NO004), then more is asked (NO014), then proof is wanted (NO016).
Answer Risks(const Call &call); // ydlxDm -> rows: 10300100 persons, 10300200 declared wages
Answer AppealDetails(const Call &call); // zyssxh
Answer AnswerAppeal(const Call &call); // ssxh, fksm, fkrxm, fkrlxdh, ssmxlb [{ssmxxh, czbz}] -> fksj
Answer FeedbackRequest(const Call &call); // fxmxxh, pcxh
Answer GiveFeedback(const Call &call); // the same, with yyssmxFkDTOList, czcljg, zmclList -> fksj
Answer Inquiry(const Call &call); // rwxh -> the task with xsxzmxList
Answer AnswerInquiry(const Call &call); // rwxh, fxxxxh, bz, zmclList [{fileName, fileBytes}]
Answer Proofs(const Call &call); // archiveIds -> [{archiveId, fileName, fileBytes}]
Answer Verification(const Call &call); // rwxh -> the task with ydxxList, cgqkList, ysczmcl
Answer AnswerVerification(const Call &call); // rwxh, cgqkList
Answer ProveVerification(const Call &call); // rwxh, bz, zmclList

// Pensions.cpp
Answer PensionStates(const Call &call); // [{cjlsh, zrrdah}] -> [{cjlsh, sfyx, hyztDm}]
Answer PensionChanges(const Call &call); // dknd, zxbgsj -> zxbgsj, zrrdahs
Answer PensionsOfPersons(const Call &call); // [{dknd, zrrdah}] -> [{zrrdah, mxList}]
Answer SubmitPensions(const Call &call); // [vouchers] -> [{sypzbh, zrrdah, cjlsh, cjxh, code, message}]
Answer CancelPensions(const Call &call); // [{cjlsh, zrrdah}] -> [{cjlsh, code, message}]
// What a person has collected without the company: a payment in each month of the year so far.
void CollectPensions(Store &store, const QString &company, const QString &archive);

// Payments.cpp
// Without nsrlx, or with 1, about withheld tax; with 2 about the investors' own.
Answer Payables(const Call &call); // skssqq, skssqz -> list of what is owed
Answer Agreements(const Call &call); // zrrdahList -> list [{sfxydjuuid, sfxyh, khyh, zhmc, jkzh, swjgDm, yxbz}]
Answer NewPayOrder(const Call &call); // ddlsh, jkfs, sfxydjuuid, mxList [{sbxh, ybtye, znj}] -> ddzt, dzsphm, jkqx
Answer PayOrderStates(const Call &call); // ddlshList -> list [{ddlsh, ddzt, dzsphm, jkrq, sbyy}]
Answer PayOrders(const Call &call); // skssqq, skssqz or kprqq, kprqz, jkfs -> list with jkfs, hjje, jkqx, kprq, mxList
Answer VoidPayOrder(const Call &call); // ddlsh -> ddzt, errorMessage
Answer CompanyAccounts(const Call &call); // yt: 1 to pay from, 2 for refunds -> list [{yhdm, yhmc, zh, hm, wddm, wdmc}]

// Business.cpp. Periods are skssqq and skssqz.
Answer Assessment(const Call &call); // -> qylx, jsbs, ..., tzzList [{zrrdah, xm, zzlx, zzhm, fpbl}]
Answer IncomesOfLastYear(const Call &call); // tzzxxList -> [{zrrdah, snyynssde}]
Answer PrepaidTaxes(const Call &call); // [{zrrdah, ywlxDm}] -> [{zrrdah, yjse, yjseye, ...}]
Answer CollectedDeductions(const Call &call); // zrrdahs -> [{zrrdah, znjyLjye, ...}]
Answer TalentList(const Call &call); // skssnd, zrrdahs -> [{zrrdah, ywlxDms}]
Answer CompanySize(const Call &call); // -> qyhxlxDm
Answer IsSizeAskedFor(const Call &call); // -> sfscsb
Answer SetCompanySize(const Call &call); // qyhxlxDm, mdnd
Answer DeductedElsewhere(const Call &call); // zrrdah, skssnd, sbxh -> zhsdSxkc, scjyBbSxkc, qtScjyBbSxkc
Answer HoldingReports(const Call &call); // bgrqq, bgrqz -> [{qyxtzxxxh, sfcyqyxtz, yxqq, yxqz, xgrq}]
Answer ReportHolding(const Call &call); // sfcyqyxtz, yxqq, yxqz, xgrq

// Deferrals.cpp
Answer
DecideOnDeferral(const Call &call); // cz: 1 take, 2 decline; mxList [{sbxh, jsyyDm, bz}] -> list [{sbxh, ybtye, jkqx}]

// Refunds.cpp
Answer HandlingFee(const Call &call); // cz: 1 query, 2 confirm, 3 apply, 4 cancel; dzsphmList; zh, wddm -> the refund

// Filings.cpp
Answer
SendFiling(const Call &call); // fslsh, wysbh, balx, balb, sdyf, gzbz, nr, mxList -> sbjlh, clzt (4 for a void one)
Answer FilingFeedback(const Call &call); // fslshList -> list [{fslsh, clzt, babh, message}]
Answer VoidFiling(const Call &call); // wysbh -> clzt, message
// wysbh, fslsh -> the filing as it was sent, if it was accepted after that one; clzt 1 while one is in process
Answer AcceptedFiling(const Call &call);
