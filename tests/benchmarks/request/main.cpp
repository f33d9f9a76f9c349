#include "fixtures/Bench.h"
#include "fixtures/PracticeAuthority.h"
#include "fixtures/PracticeLogin.h"
#include "fixtures/TestSystem.h"
#include "frame/Module.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/INetManager.h"

#include <QApplication>
#include <QUrl>

#include <curl/curl.h>

namespace {

constexpr int Requests = 1000;
constexpr char Request[] = R"({"skssqq":"2024-05-01","skssqz":"2024-05-31","cxlxDm":"0"})";

size_t Receive(char *, size_t size, size_t count, void *)
{
    return size * count;
}

} // namespace

// Small requests of a company that is logged in, over one connection: through the request service, and
// through libcurl alone.
int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    TestSystem system;
    const PracticeAuthority authority;
    authority.Connect(system);
    const PracticeLogin login(lkAccount);

    INetManager *manager = GlobalNetManagerCloud();
    const auto post = [&] {
        const Ref<INetInfo> exchange = manager->NewNetInfo(QStringLiteral("NQ004"));
        exchange->SetRequestText(QString::fromLatin1(Request));
        if (manager->HttpPost(exchange.Get()) != 0)
            qFatal("a request failed");
    };
    post();

    CURL *handle = curl_easy_init();
    const QByteArray address = (authority.Address() + QStringLiteral("/dkdj/nq004")).toUtf8();
    curl_easy_setopt(handle, CURLOPT_URL, address.constData());
    curl_easy_setopt(handle, CURLOPT_PROXY, "");
    curl_easy_setopt(handle, CURLOPT_POSTFIELDS, Request);
    curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, &Receive);
    curl_slist *headers = nullptr; // what the first request has left there travels with both
    for (const char *name :
         {"DJXH", "NSRSBH", "VERSION", "REQSOURCE", "bsydah", "token", "dlfs", "swjgDm", "xzqhDm", "mac"}) {
        const QString value = GetServiceFactory()->SharedValues()->Value(QLatin1String(name));
        headers = curl_slist_append(headers, (QByteArray(name) + ": " + QUrl::toPercentEncoding(value)).constData());
    }
    curl_easy_setopt(handle, CURLOPT_HTTPHEADER, headers);

    const auto [service, plain] = Bench::Compare(
        [&] {
            for (int count = 0; count < Requests; ++count)
                post();
        },
        [&] {
            for (int count = 0; count < Requests; ++count) {
                if (curl_easy_perform(handle) != CURLE_OK)
                    qFatal("a request failed");
            }
        });
    curl_easy_cleanup(handle);
    curl_slist_free_all(headers);
    Bench::Line("request: 1,000 small requests", service, "ms", service / plain);
}
