/*
 * Checks who logs in and hands out tokens: by a company's password, by an account or by a QR code
 * that is polled. CheckPassword counts failures in the record its caller passes, so both callers
 * store that record before they look at the error. Tokens, captchas and QR logins are store
 * records under random ids, which later calls send back.
 */
#include "Clock.h"
#include "Passwords.h"
#include "Services.h"

#include <QBuffer>
#include <QDateTime>
#include <QImage>
#include <QRandomGenerator>

static constexpr int QRPollsUntilScanned = 3; // nobody holds a phone here, so the code scans itself

// Keeps the account and its companies under the new token. The account is empty after a login with
// a company's password.
static QString NewToken(const Call &call, const QString &account, const QJsonArray &companies)
{
    const QString token = QUuid::createUuid().toString(QUuid::Id128);
    call.store.Put(QStringLiteral("token"), token, {}, {{"account", account}, {"djxhList", companies}});
    return token;
}

static QJsonObject LogIn(const Call &call, const QJsonObject &account)
{
    return {{"token", NewToken(call, account["account"].toString(), account["djxhList"].toArray())},
            {"xm", account["xm"]},
            {"zrrdah", account["zrrdah"]},
            {"phone", account["phone"]},
            {"djxhList", account["djxhList"]}};
}

// After a wrong password the next attempt needs a captcha.
static QString CheckPassword(const Call &call, const char *member, QJsonObject &owner)
{
    // A captcha is taken out of the store whether it is right or wrong, so it serves one attempt.
    const QJsonObject captcha = call.store.Get(QStringLiteral("captcha"), call.Text("captchaId"));
    call.store.Remove(QStringLiteral("captcha"), call.Text("captchaId"));
    // A wrong captcha ends the attempt before the password is looked at and leaves the count as it
    // is. After one failure the count is 1, and it stays 1 until captcha and password are both
    // right, which sets it to 0.
    if (owner["failures"].toInt() > 0 && (captcha.isEmpty() || captcha["text"] != call.Text("capText")))
        return QStringLiteral("验证码错误，请重新输入。");
    const bool valid = IsPassword(call.Text(member), owner[QLatin1StringView(member)].toString());
    owner["failures"] = valid ? 0 : owner["failures"].toInt() + 1;
    return valid ? QString() : QStringLiteral("密码错误，请重新输入。");
}

Answer LoginByDeclarePassword(const Call &call)
{
    QJsonObject company = CompanyOf(call);
    const QString error = CheckPassword(call, "sbmm", company);
    const QString djxh = company["DJXH"].toString();
    // Stored before the error is returned, or the failure would be forgotten and no captcha asked
    // for next time.
    call.store.Put(QStringLiteral("company"), djxh, company["KJYWRBM"].toString(), company);
    if (!error.isEmpty())
        return {QStringLiteral("11001"), error, true};
    // Comes after the password check, so only who knows the initial password learns of it. No
    // token is given until ChangeDeclarePassword has cleared the flag.
    if (company["initialPassword"].toBool())
        return {QStringLiteral("11002"), QStringLiteral("当前申报密码为初始密码，请修改后再登录。"), true};
    return QJsonObject{{"token", NewToken(call, {}, {djxh})}};
}

Answer ChangeDeclarePassword(const Call &call)
{
    QJsonObject company = CompanyOf(call);
    if (!IsPassword(call.Text("ysbmm"), company["sbmm"].toString()))
        throw Refusal(QStringLiteral("原申报密码错误。"));
    company["sbmm"] = NewPasswordDigest(call.Text("xsbmm"));
    company["initialPassword"] = false;
    call.store.Put(QStringLiteral("company"), company["DJXH"].toString(), company["KJYWRBM"].toString(), company);
    return {};
}

Answer LoginByAccount(const Call &call)
{
    QJsonObject account = call.store.Get(QStringLiteral("account"), call.Text("account"));
    if (account.isEmpty())
        return {QStringLiteral("11001"), QStringLiteral("账号或密码错误，请重新输入。"), true};
    const QString error = CheckPassword(call, "password", account);
    call.store.Put(QStringLiteral("account"), call.Text("account"), {}, account);
    if (!error.isEmpty())
        return {QStringLiteral("11001"), error, true};
    return LogIn(call, account);
}

Answer NewQRLogin(const Call &call)
{
    const QString id = QUuid::createUuid().toString(QUuid::Id128);
    call.store.Put(QStringLiteral("qr"), id, {}, {{"polls", 0}});
    return QJsonObject{{"id", id}, {"content", QStringLiteral("practice-login:") + id}};
}

Answer PollQRLogin(const Call &call)
{
    const QString id = call.Text("id");
    QJsonObject login = call.store.Get(QStringLiteral("qr"), id);
    if (login.isEmpty())
        throw Refusal(QStringLiteral("二维码已失效。"));
    // The first and second poll answer state 1, the third goes on to log in.
    login["polls"] = login["polls"].toInt() + 1;
    if (login["polls"].toInt() < QRPollsUntilScanned) {
        call.store.Put(QStringLiteral("qr"), id, {}, login);
        return QJsonObject{{"state", 1}};
    }
    // The code is used up here; a fourth poll finds nothing and is refused.
    call.store.Remove(QStringLiteral("qr"), id);
    // The first account in the store stands for whoever would have scanned the code.
    QJsonObject person = LogIn(call, call.store.List(QStringLiteral("account"), {}).value(0));
    person["state"] = 0;
    return person;
}

Answer SendVerificationCode(const Call &call)
{
    // No message is sent: the answer just names the phone of the account. A login without an
    // account has none and is refused.
    const QString phone =
        call.store.Get(QStringLiteral("account"), call.login["account"].toString())["phone"].toString();
    if (phone.isEmpty())
        throw Refusal(QStringLiteral("请使用实名方式登录后再获取短信验证码。"));
    return QJsonObject{{"phone", phone}};
}

Answer Logout(const Call &call)
{
    call.store.Remove(QStringLiteral("token"), call.token);
    return {};
}

Answer AccountCompanies(const Call &call)
{
    return QJsonObject{{"djxhList", call.login["djxhList"]}};
}

Answer ServerTime(const Call &)
{
    return QJsonObject{{"time", Clock::Now().toString(u"yyyy-MM-dd hh:mm:ss")}};
}

// Four digits of dots, three columns and five rows each.
Answer NewCaptcha(const Call &call)
{
    // Each number holds one digit row by row from the top left, the highest of its 15 bits first.
    static constexpr quint16 digits[] = {0x7b6f, 0x2492, 0x73e7, 0x73cf, 0x5bc9,
                                         0x79cf, 0x79ef, 0x7249, 0x7bef, 0x7bcf};
    static constexpr int dot = 6;
    QImage picture(18 * dot, 7 * dot, QImage::Format_RGB32);
    picture.fill(Qt::white);
    QString text;
    for (int place = 0; place < 4; ++place) {
        const int digit = QRandomGenerator::global()->bounded(10);
        text += QString::number(digit);
        for (int bit = 0; bit < 15; ++bit) {
            if (!(digits[digit] >> (14 - bit) & 1))
                continue;
            // A place is four dots wide, three for the digit and one as a gap, after a margin of
            // one dot. Bit 7 of place 2 falls in column 1 + 8 + 1 = 10 and row 1 + 2 = 3, so its
            // corner is at pixel 60, 18.
            const QPoint corner((1 + place * 4 + bit % 3) * dot, (1 + bit / 3) * dot);
            for (int pixel = 0; pixel < dot * dot; ++pixel)
                picture.setPixelColor(corner + QPoint(pixel % dot, pixel / dot), Qt::darkBlue);
        }
    }
    QByteArray png;
    QBuffer buffer(&png);
    picture.save(&buffer, "PNG");
    const QString id = QUuid::createUuid().toString(QUuid::Id128);
    // The text stays in the store for CheckPassword; the client gets just the id and the picture.
    call.store.Put(QStringLiteral("captcha"), id, {}, {{"text", text}});
    return QJsonObject{{"captchaId", id}, {"picture", QString::fromLatin1(png.toBase64())}};
}
