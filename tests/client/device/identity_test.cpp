#include "device/deployment.h"
#include "device/deviceidentity.h"
#include "fetching.h"
#include "settings/localsettings.h"

#include <basekit/wallclock.h>

#include <support/logcapture.h>
#include <support/program.h>
#include <support/webserver.h>

#include <QDateTime>

using namespace velmo;
using namespace velmo::test;

namespace {

/// "localhost" is the service, 127.0.0.1 somebody else.
class Identity : public testing::Test {
protected:
    Identity()
    {
        // The service domains are loaded before the client is first used, so that its requests are
        // judged by them.
        writeFile("/tmp/etc/deployment.json",
                  R"({"serviceDomains": ["localhost"], "deviceModel": "HX7100"})");
        EXPECT_TRUE(Deployment::load("/tmp"));
        client().localSettings()->setUserName("ann");
        client().localSettings()->setUserPassword("open sesame");
        for (WebServer *server : {&service, &plainService, &foreign})
            server->handle("/private", askForAccount);
    }

    static void askForAccount(const HttpRequest &request, QTcpSocket *socket)
    {
        // Without the right account the answer is a challenge, so the client has to ask twice
        // before it is welcomed.
        if (request.headers["authorization"] == "Basic " + QByteArray("ann:open sesame").toBase64())
            HttpResponse{200, "welcome"}.send(socket);
        else
            HttpResponse{401, "", {"WWW-Authenticate: Basic realm=\"velmo\""}}.send(socket);
    }

    LogCapture log;
    WebServer service{QUrl("https://localhost")};
    WebServer plainService{QUrl("http://localhost")};
    WebServer foreign{QUrl("https://127.0.0.1")};
};

TEST_F(Identity, TheServiceGetsTheCertificateAndTheAccount)
{
    EXPECT_EQ(fetch(service.url("/private"))->readAll(), "welcome");
    EXPECT_EQ(service.requests().last().certificate.toPem(), readFile("/etc/securestore/device.crt"));
    EXPECT_FALSE(log.contains("open sesame"));
}

TEST_F(Identity, TheCertificateIsPresentedOnceAWrongClockHasBeenSet)
{
    // At the epoch the certificate is not yet valid, so it is withheld. Setting the clock must be
    // enough to have it presented on the next request, without a restart.
    WallClock::replace(QDateTime::fromSecsSinceEpoch(0));
    fetch(service.url("/private"));
    EXPECT_TRUE(service.requests().last().certificate.isNull());
    WallClock::set(QDateTime::currentDateTime(), WallClock::Source::Server);
    fetch(service.url("/private"));
    EXPECT_FALSE(service.requests().last().certificate.isNull());
}

TEST_F(Identity, NobodyElseDoesEvenWhenTheServiceRedirectsThere)
{
    // This first success leaves the client knowing an account that works, so the fetches below
    // show that it isn't passed on to others.
    ASSERT_EQ(fetch(service.url("/private"))->readAll(), "welcome");
    service.redirect("/away", foreign.url("/private"));
    service.redirect("/plain", plainService.url("/private"));

    for (const QString &url : {foreign.url("/private"), service.url("/away"), service.url("/plain")})
        EXPECT_EQ(fetch(url)->error(), QNetworkReply::AuthenticationRequiredError);
    const QList<HttpRequest> requests = foreign.requests() + plainService.requests();
    // One request for each address: the challenge is not answered, so none of them comes back a
    // second time.
    EXPECT_EQ(requests.size(), 3);
    for (const HttpRequest &request : requests) {
        EXPECT_TRUE(request.certificate.isNull());
        EXPECT_FALSE(request.headers.contains("authorization"));
    }
}

TEST_F(Identity, ARefusedAccountIsNotOfferedAgain)
{
    client().localSettings()->setUserPassword("wrong");
    EXPECT_EQ(fetch(service.url("/private"))->error(), QNetworkReply::OperationCanceledError);
    // The first request draws the challenge and the second carries the wrong password. A third
    // would offer the same again, so the client gives up instead.
    EXPECT_EQ(service.count("/private"), 2);
    EXPECT_TRUE(log.contains("Failing again with the same credentials"));
}

TEST_F(Identity, AServerWithAnotherHostsCertificateGetsNoRequest)
{
    // The address names a service domain, but the server's certificate is for 127.0.0.1. The
    // connection has to fail in the handshake, before a request is sent.
    EXPECT_EQ(fetch(foreign.url().replace("127.0.0.1", "localhost"))->error(),
              QNetworkReply::SslHandshakeFailedError);
    EXPECT_TRUE(foreign.requests().isEmpty());
    EXPECT_TRUE(log.contains("SSL Errors for"));
}

TEST(Deployment, ServiceHostsLieUnderAServiceDomain)
{
    // The empty domain must match nothing. Compared as a dot plus the domain, it would fit the
    // host "evil.test.", which ends in a dot.
    writeFile("/tmp/etc/deployment.json", R"({"serviceDomains": ["", "maker.test", "cdn.test"]})");
    ASSERT_TRUE(Deployment::load("/tmp"));
    const std::pair<const char *, bool> cases[] = {
        {"https://maker.test/", true},      {"https://API.Maker.test:8443/", true},
        {"https://a.b.cdn.test/", true},    {"https://api.maker.test.evil.test/", false},
        {"https://evilmaker.test/", false}, {"https://maker.test@evil.test/maker.test", false},
        {"https://evil.test./", false},     {"file:///maker.test", false},
    };
    for (const auto &[url, isService] : cases)
        EXPECT_EQ(Deployment::current().isServiceUrl(QUrl(url)), isService) << url;
}

TEST(DeviceIdentity, CountsOnlyWhenItWasIssuedToThisDevice)
{
    const DeviceIdentity own = DeviceIdentity::load();
    const QByteArray &key = own.privateKeyData;
    // A lifetime of minus one day makes a certificate that has already ended, signed with the
    // device's own key so that the key is not what fails.
    ASSERT_EQ(
        run({"sh", "-c",
             "openssl x509 -in /etc/securestore/device.crt -signkey /etc/securestore/device.key -days -1 "
             "-out /tmp/expired.crt"})
            .status,
        0);
    // A null complaint means that a configuration is expected. Each other row spoils one thing,
    // and its text must appear in the log, which shows that the check meant for it did the
    // refusing.
    const struct {
        DeviceIdentity identity;
        const char *model;
        const char *clientId;
        const char *complaint;
    } cases[] = {
        {own, "HX7100", "02:00:5E:10:00:01", nullptr},
        {own, "HX71", "02005E100001", "Invalid model name"},
        {own, "HX7100", "000000000000", "Invalid hw id"},
        {{}, "HX7100", "02005E100001", "Cannot parse private key"},
        {{key, "rubbish"}, "HX7100", "02005E100001", "Cannot parse certificate"},
        {{key, readFile("/tmp/expired.crt")}, "HX7100", "02005E100001", "Certificate not valid"},
        {{key, readFile("/etc/securestore/authority.crt")}, "HX7100", "02005E100001", "invalid format"},
    };
    for (const auto &[identity, model, clientId, complaint] : cases) {
        SCOPED_TRACE(complaint);
        LogCapture log;
        EXPECT_EQ(identity.sslConfiguration(model, clientId, QDateTime::currentDateTimeUtc()).has_value(),
                  !complaint);
        EXPECT_TRUE(!complaint || log.contains(complaint));
    }
}

} // namespace
