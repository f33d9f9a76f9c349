#include "WebPages.h"

#include "Passwords.h"
#include "Payments.h"
#include "Services.h"

#include <QUrlQuery>

namespace {

using Entries = QHash<QString, QString>;

struct Form {
    const char *path;
    const char *title;
    std::initializer_list<std::pair<const char *, const char *>> fields; // name and caption
    QString (*take)(Store &store, const Entries &entries); // what was done; raises a Refusal
};

QString NewPassword(const Entries &entries)
{
    const QString password = entries["password"];
    if (password.size() < 8 || password.size() > 20)
        throw Refusal(QStringLiteral("密码应为8至20位。"));
    if (password != entries["again"])
        throw Refusal(QStringLiteral("两次输入的密码不一致。"));
    return NewPasswordDigest(password);
}

QJsonObject Company(Store &store, const Entries &entries)
{
    const QList<QJsonObject> found = store.List(QStringLiteral("company"), entries["number"].toUpper(), {}, 1);
    if (found.isEmpty())
        throw Refusal(QStringLiteral("未查询到该纳税人识别号的登记信息。"));
    return found.front();
}

QString ResetPassword(Store &store, const Entries &entries)
{
    const QString kind = QStringLiteral("account");
    QJsonObject account = store.Get(kind, entries["account"]);
    if (account.isEmpty() || account["xm"].toString() != entries["name"])
        throw Refusal(QStringLiteral("手机号码与姓名不符，请核实后重新输入。"));
    account["password"] = NewPassword(entries);
    account["failures"] = 0;
    store.Put(kind, entries["account"], {}, account);
    return QStringLiteral("密码已重置，请返回客户端登录。");
}

QString NewAccount(Store &store, const Entries &entries)
{
    const QString kind = QStringLiteral("account");
    const QString phone = entries["account"];
    if (phone.size() != 11 || phone.toULongLong() == 0 || entries["name"].isEmpty())
        throw Refusal(QStringLiteral("请输入11位手机号码和姓名。"));
    if (!store.Get(kind, phone).isEmpty())
        throw Refusal(QStringLiteral("该手机号码已注册。"));
    const QString company = Company(store, entries)["DJXH"].toString();
    store.Put(kind, phone, {},
              {{"account", phone},
               {"phone", phone},
               {"xm", entries["name"]},
               {"zrrdah", QStringLiteral("31%1").arg(phone, 16, u'0')},
               {"password", NewPassword(entries)},
               {"djxhList", QJsonArray{company}}});
    return QStringLiteral("注册成功，请返回客户端登录。");
}

QString ResetDeclarePassword(Store &store, const Entries &entries)
{
    QJsonObject company = Company(store, entries);
    if (company["FRDB"].toString() != entries["name"])
        throw Refusal(QStringLiteral("法定代表人姓名不符，请核实后重新输入。"));
    company["sbmm"] = NewPassword(entries);
    company["initialPassword"] = false;
    company["failures"] = 0;
    store.Put(QStringLiteral("company"), company["DJXH"].toString(), company["KJYWRBM"].toString(), company);
    return QStringLiteral("申报密码已重置，请返回客户端登录。");
}

const Form Forms[] = {
    {"/wjmm.html",
     "忘记密码",
     {{"account", "手机号码"}, {"name", "姓名"}, {"password", "新密码"}, {"again", "确认新密码"}},
     &ResetPassword},
    {"/yhzc.html",
     "用户注册",
     {{"account", "手机号码"},
      {"name", "姓名"},
      {"number", "单位纳税人识别号"},
      {"password", "密码"},
      {"again", "确认密码"}},
     &NewAccount},
    {"/sbmm.html",
     "重置申报密码",
     {{"number", "单位纳税人识别号"}, {"name", "法定代表人"}, {"password", "新申报密码"}, {"again", "确认新申报密码"}},
     &ResetDeclarePassword},
};

// What a browser sent, in the address or as a form.
Entries EntriesOf(const HttpRequest &request)
{
    Entries entries;
    for (const QString &text : {request.path.section(u'?', 1), QString::fromLatin1(request.body)}) {
        for (const auto &[name, value] : QUrlQuery(QString(text).replace(u'+', u' ')).queryItems(QUrl::FullyDecoded))
            entries.insert(name, value.trimmed());
    }
    return entries;
}

// A refusal, or that nothing could be written.
QString Fault(const std::exception &exception)
{
    return QStringLiteral("<p class=fault>%1</p>").arg(QString::fromUtf8(exception.what()).toHtmlEscaped());
}

QString Done(const QString &text)
{
    return QStringLiteral("<p class=done>%1</p>").arg(text.toHtmlEscaped());
}

QString FormPage(const Form &form, Store &store, const HttpRequest &request)
{
    const Entries entries = EntriesOf(request);
    QString result;
    if (!request.body.isEmpty()) {
        try {
            store.InTransaction([&] { result = form.take(store, entries); });
            return Done(result);
        } catch (const std::exception &exception) {
            result = Fault(exception);
        }
    }
    QString page = result + QStringLiteral("<form method=post>");
    for (const auto &[name, caption] : form.fields) {
        const QString field = QString::fromLatin1(name);
        const bool isPassword = field == u"password" || field == u"again";
        page += QStringLiteral("<label>%1<input name=%2 type=%3 value=\"%4\" required></label>")
                    .arg(QString::fromUtf8(caption), field,
                         isPassword ? QStringLiteral("password") : QStringLiteral("text"),
                         isPassword ? QString() : entries[field].toHtmlEscaped());
    }
    return page + QStringLiteral("<button>提交</button></form>");
}

// Where an order is paid: at the counter of a bank by its number, on a payment page by a key that only the client has.
struct PayPage {
    const char *path;
    const char *title;
    const char *key; // the entry that names the order
};

const PayPage PayPages[] = {
    {"/dkdj/yhgt", "银行柜台", "number"},
    {"/zfpt.html", "税款支付", "sign"},
    {"/dkdj/api/scjy/yljkPage", "银联在线支付", "content"},
};

// Shows what is to be paid; the button sends the amount that was seen.
QString PaymentPage(const PayPage &page, Store &store, const HttpRequest &request)
{
    const Entries entries = EntriesOf(request);
    const QString key = entries[QLatin1StringView(page.key)];
    const bool isCounter = &page == &PayPages[0];
    QString fault;
    if (!key.isEmpty()) {
        try {
            QString content;
            store.InTransaction([&] {
                const QString number =
                    isCounter ? key : store.Get(QStringLiteral("payorder"), key)["dzsphm"].toString();
                if (!request.body.isEmpty() && entries.contains(QStringLiteral("amount"))) {
                    content = Done(PayAtCounter(store, number, entries[QStringLiteral("amount")]));
                    return;
                }
                content = QStringLiteral("<form method=post><p>凭证序号：%1</p><p>应缴金额：<b>%2</b>元</p>"
                                         "<input type=hidden name=%3 value=\"%4\">"
                                         "<input type=hidden name=amount value=\"%2\"><button>立即支付</button></form>")
                              .arg(number.toHtmlEscaped(), AmountToPay(store, number), QLatin1StringView(page.key),
                                   key.toHtmlEscaped());
            });
            return content;
        } catch (const std::exception &exception) {
            fault = Fault(exception);
        }
    }
    if (!isCounter)
        return fault.isEmpty() ? QStringLiteral("<p>请从客户端打开本页面。</p>") : fault;
    return fault
        + QStringLiteral("<form method=post><label>银行端查询缴税凭证序号<input name=number value=\"%1\" required>"
                         "</label><button>查询</button></form>")
              .arg(key.toHtmlEscaped());
}

} // namespace

std::optional<HttpReply> WebPage(Store &store, const HttpRequest &request)
{
    const QString path = request.path.section(u'?', 0, 0);
    QString title;
    QString content;
    if (path == u"/") {
        title = QStringLiteral("练习税务局");
        for (const Form &form : Forms)
            content += QStringLiteral("<p><a href=\"%1\">%2</a></p>")
                           .arg(QString::fromLatin1(form.path), QString::fromUtf8(form.title));
        content += QStringLiteral("<p><a href=\"%1\">%2</a></p>")
                       .arg(QString::fromLatin1(PayPages[0].path), QString::fromUtf8(PayPages[0].title));
    }
    for (const Form &form : Forms) {
        if (path == QLatin1String(form.path)) {
            title = QString::fromUtf8(form.title);
            content = FormPage(form, store, request);
        }
    }
    for (const PayPage &page : PayPages) {
        if (path == QLatin1String(page.path)) {
            title = QString::fromUtf8(page.title);
            content = PaymentPage(page, store, request);
        }
    }
    if (title.isEmpty())
        return {};
    static const QString frame =
        QStringLiteral("<!doctype html><html lang=zh><meta charset=utf-8><title>%1</title><style>"
                       "body{font:16px sans-serif;color:#333;max-width:24em;margin:3em auto;padding:0 1em}"
                       "label{display:block;margin:1em "
                       "0}input{display:block;box-sizing:border-box;width:100%;font:inherit;padding:.4em}"
                       "button{font:inherit;padding:.5em 2em;color:#fff;background:#2a66c8;border:0;border-radius:4px}"
                       ".fault{color:#d93025}.done{color:#2e7d4f}</style><h1>%1</h1>%2</html>");
    HttpReply reply{QString(frame).replace(QLatin1String("%1"), title).replace(QLatin1String("%2"), content).toUtf8()};
    reply.type = "text/html; charset=UTF-8";
    return reply;
}
