#include <rpcline/jsonrpcserver.h>
#include <rpcline/jsontcpbroker.h>

#include <phone/phone.h>
#include <support/descriptorshortage.h>
#include <support/logcapture.h>

#include <QCoreApplication>
#include <QHostAddress>

#include <list>
#include <sys/socket.h>

namespace velmo::test {
namespace {

/// A service with "echo"(text, times) and "bulk"(), which answers 20 KB.
class JsonRpc : public testing::Test {
protected:
    JsonRpc()
    {
        add("echo", {{JsonParamType::Str, "text"}, {JsonParamType::Num, "times"}},
            [](const JsonParams &params) {
                return params.isNamedParams() ? params.paramByName("text") : params.paramByIndex(0);
            });
        add("bulk", {}, [](const JsonParams &) { return QString(20000, 'x'); });
    }

    void add(const QString &name, const QList<JsonParamDesc> &params,
             std::function<QVariant(const JsonParams &)> run)
    {
        const auto handler = [this, run](QSharedPointer<JsonRequest> request) {
            ++calls;
            return resultFor(*request, run(request->params()));
        };
        server.registerMethod(handler, {name, {}, {}, true, params, {}}, {});
    }

    static QString compact(const json::Value &value) { return json::FastWriter().write(value); }
    static int errorCode(const json::Value &answer) { return answer.get("error").get("code").asInt(); }

    int calls = 0;
    JsonRpcServer server{"test"};
    JsonTcpBroker broker{&server, 4715};
    Phone phone;
};

TEST_F(JsonRpc, AnswersEachRequestOrItsFirstFault)
{
    const auto error = [](int code, const QString &message, const QString &id, const QString &data = {}) {
        return QStringLiteral(R"({"error":{"code":%1,%2"message":"%3"},"id":"%4","jsonrpc":"2.0"})")
            .arg(QString::number(code), data.isEmpty() ? data : R"("data":)" + data + ',', message, id);
    };
    const auto echo = [](const char *params) { return Phone::request("echo", params, 7); };
    const QString unparsable = error(-32700, "JSON-RPC request parse error", "");
    const QString hello = R"({"id":"7","jsonrpc":"2.0","result":"hé"})";
    const std::pair<QByteArray, QString> cases[] = {
        {echo(R"(["hé",1])"), hello},
        {echo(R"({"times":1,"text":"hé"})"), hello},
        {R"({"jsonrpc":2.0,"id":"7","method":"echo","params":["hé",0]})", hello},
        {"hello", unparsable},
        {R"({"a":})", unparsable},
        {R"({"jsonrpc":"2.0","method":"ec)", unparsable},
        {'[' + echo("[]") + ']', error(-32600, "Missing jsonrpc field", "")},
        {R"({"jsonrpc":"2","id":1})", error(-32600, "Unsupported jsonrpc version", "1")},
        {R"({"jsonrpc":2,"id":null})", error(-32600, "Unsupported jsonrpc version", "")},
        {R"({"jsonrpc":"2.0"})", error(-32600, "Missing method field", "")},
        {echo("null"), error(-32600, "Invalid params field", "7")},
        {Phone::request("Echo"), error(-32601, "Method not found", "1", R"("Echo")")},
        {echo(R"(["a"])"), error(-32602, "Invalid num of args", "7")},
        {echo(R"({"txt":"a","time":1})"), error(-32602, "Missing param", "7", R"("text")")},
        {echo(R"(["a",-1])"), error(-32602, "Incorrect param type", "7", "-1")},
        {echo(R"({"text":"a","times":"1"})"), error(-32602, "Incorrect param type", "7", R"("1")")},
        {echo("[null,1]"), error(-32602, "Incorrect param type", "7")},
        {Phone::request("system.describe", "[1]"), error(-32602, "Invalid num of args", "1")},
    };
    for (const auto &[request, answer] : cases) {
        phone.send(request);
        EXPECT_EQ(compact(phone.answer()), answer) << request.toStdString();
    }
    EXPECT_EQ(calls, 3);
}

TEST_F(JsonRpc, DescribesItsMethodsOnceThereAreTwo)
{
    EXPECT_EQ(
        compact(phone.call("system.describe").toMap()["procs"]),
        R"([{"idempotent":true,"name":"bulk","return":{"type":"any"}},{"idempotent":true,"name":"echo",)"
        R"("params":[{"name":"text","type":"str"},{"name":"times","type":"num"}],"return":{"type":"any"}}])");

    JsonProcDesc bulk;
    bulk.name = "bulk";
    server.deregisterMethod(bulk, {});
    server.registerMethod(nullptr, bulk, {});
    EXPECT_EQ(phone.call("system.describe", "{}").toMap().keys().join(' '), "id name sdversion");
    EXPECT_EQ(phone.call("bulk"), "error: Method not found");
}

TEST_F(JsonRpc, RequestsMayBeJoinedOrSplitAnywhere)
{
    const QByteArray notification = R"({"jsonrpc":"2.0","method":"bulk"})";
    QByteArray stream = notification;
    for (int id = 0; id < 10; ++id)
        stream += Phone::request("echo", R"(["}\\\"{é",1])", id) + "\r\n";

    phone.send(stream);
    for (const char byte : stream) {
        phone.send({1, byte});
        QCoreApplication::processEvents();
    }
    for (int index = 0; index < 20; ++index) {
        const json::Value answer = phone.answer();
        ASSERT_EQ(answer.get("id").asQString(), QString::number(index % 10));
        ASSERT_EQ(answer.get("result").asQString(), R"(}\"{é)");
    }
    EXPECT_EQ(calls, 22);
}

TEST_F(JsonRpc, WhatAClientSentBeforeItLeftStillRuns)
{
    phone.send(QByteArray(R"({"jsonrpc":"2.0","method":"bulk"})").repeated(100));
    phone.socket().disconnectFromHost();
    EXPECT_TRUE(waitUntil([this] { return calls == 100; }));
}

TEST_F(JsonRpc, AClientThatClosesItsSendingSideGetsEveryAnswer)
{
    // More than the kernel holds, so that the last answers are still waiting when the end is read.
    constexpr int requests = 400;
    phone.send(Phone::request("bulk").repeated(requests));
    phone.socket().flush();
    shutdown(int(phone.socket().socketDescriptor()), SHUT_WR);
    int answers = 0;
    while (!phone.answer().isNull())
        ++answers;
    EXPECT_EQ(answers, requests);
}

TEST_F(JsonRpc, EndlessTextsAreRefusedWithoutBeingKept)
{
    for (const QByteArray &text : {QByteArray(1 << 20, '['), "[\"" + QByteArray(1 << 20, 'a')}) {
        Phone hostile;
        hostile.send(text);
        EXPECT_EQ(errorCode(hostile.answer()), JsonError::ParseError);
        EXPECT_EQ(phone.call("echo", R"(["fine",1])"), "fine");
    }
}

TEST_F(JsonRpc, TheCostliestRequestHoldsTheThreadOnlyBriefly)
{
    // As many values as fit, as deep as they may lie; the error sends each one back on an indented line.
    constexpr int depth = JsonSplitter::maxDepth - 1;
    const QString values = QString("0,").repeated(JsonSplitter::maxTextBytes / 2 - 50);
    const std::clock_t before = std::clock();
    phone.send(Phone::request("echo", QString(depth, '[') + values + '0' + QString(depth - 1, ']') + ",1]"));
    ASSERT_TRUE(waitUntil([this] { return phone.socket().bytesAvailable() > 0; }));
    EXPECT_LT(double(std::clock() - before) / CLOCKS_PER_SEC, 5) << "seconds of processor time";
    EXPECT_TRUE(phone.socket().peek(100).contains("-32602"));
}

TEST_F(JsonRpc, AClientThatDoesNotReadIsHeldUpAloneUntilItReads)
{
    constexpr int requests = 1500;
    Phone slow;
    slow.socket().setReadBufferSize(30000);
    slow.send(Phone::request("bulk").repeated(requests));
    ASSERT_TRUE(waitUntil([this] {
        const int before = calls;
        runFor(100ms);
        return calls > 0 && calls == before;
    }));
    EXPECT_LT(calls, requests);
    EXPECT_EQ(phone.call("echo", R"(["fine",1])"), "fine");

    slow.socket().setReadBufferSize(0);
    EXPECT_TRUE(waitUntil([&] { return slow.socket().readAll(), calls == requests + 1; }, 120s));
}

TEST_F(JsonRpc, ServesTwoHundredClientsAtOnce)
{
    std::list<Phone> phones;
    for (int id = 0; id < 200; ++id) {
        phones.emplace_back().send(Phone::request("echo", R"(["a",1])", id));
        QCoreApplication::processEvents();
    }
    int id = 0;
    for (Phone &each : phones)
        ASSERT_EQ(each.answer().get("id").asQString(), QString::number(id++));
}

TEST_F(JsonRpc, LetsClientsInAgainAfterAShortageOfDescriptors)
{
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "the sanitizer needs descriptors itself";
#endif
    QTcpSocket early;
    early.bind(QHostAddress::LocalHost);
    {
        const DescriptorShortage shortage;
        early.connectToHost(QHostAddress::LocalHost, 4715);
        runFor(100ms);
    }
    early.write(Phone::request("bulk"));
    EXPECT_TRUE(waitUntil([&] { return early.bytesAvailable() > 0; }));
}

TEST_F(JsonRpc, AWebPageCannotCallAMethod)
{
    const QByteArray post = "POST / HTTP/1.1\r\nHost: box:4715\r\nContent-Type: text/plain\r\n\r\n";
    const QByteArray tlsGreeting("\x16\x03\x01\x02\x00\x01\x00\x01\xfc\x03\x03", 11);
    for (const QByteArray &start : {post, tlsGreeting}) {
        for (const int packetSize : {start.size(), 1}) {
            Phone browser;
            for (int offset = 0; offset < start.size(); offset += packetSize) {
                browser.send(start.mid(offset, packetSize));
                runFor(1ms);
            }
            browser.send(Phone::request("bulk"));
            while (!browser.answer().isNull()) {
            }
        }
    }
    EXPECT_EQ(calls, 0);
}

TEST_F(JsonRpc, NoTextOfAClientReachesTheLog)
{
    const LogCapture log;
    for (const QByteArray &request :
         {Phone::request("echo", R"(["secret",1])"),
          Phone::request("echo", R"({"text":"a","times":"secret"})"), Phone::request("echo", R"("secret")"),
          Phone::request("ecko", R"([["secret"]])"), QByteArray(R"({"params":["secret"})"),
          QByteArray(R"({"parameters":["secret"]})")}) {
        phone.send(request);
        phone.answer();
    }
    EXPECT_TRUE(log.contains(R"(About to call:  "echo"  with the arguments:  "***, 1, ")"));
    EXPECT_EQ(log.lines().filter("secret").join('\n'), "");
}

} // namespace
} // namespace velmo::test
