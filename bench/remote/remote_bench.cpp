// Calls of phones to the whole running box, beside nginx serving a small JSON file (package nginx-light).

#include <phone/phone.h>
#include <television.h>

#include <QCoreApplication>
#include <QElapsedTimer>

#include <benchmark/benchmark.h>

#include <atomic>
#include <list>
#include <netinet/in.h>
#include <thread>

namespace velmo::test {
namespace {

constexpr quint16 boxPort = 4715;
constexpr quint16 nginxPort = 8080;

/// A bare socket, so that the measurement holds little of its own.
class Connection {
public:
    explicit Connection(quint16 port)
    {
        const sockaddr_in address{AF_INET, htons(port), {htonl(INADDR_LOOPBACK)}, {}};
        while (connect(m_socket, reinterpret_cast<const sockaddr *>(&address), sizeof address) != 0)
            usleep(10000);
    }
    ~Connection() { close(m_socket); }

    void exchange(const QByteArray &request) const
    {
        send(m_socket, request.data(), request.size(), 0);
        char answer[4096];
        for (ssize_t size;
             (size = recv(m_socket, answer, sizeof answer, 0)) > 0 && answer[size - 1] != '}';) {
        }
    }

    /// Sends what the box takes without waiting.
    void offer(const QByteArray &bytes) const
    {
        send(m_socket, bytes.data(), bytes.size(), MSG_DONTWAIT | MSG_NOSIGNAL);
    }

private:
    int m_socket = socket(AF_INET, SOCK_STREAM, 0);
};

void measure(benchmark::State &state, quint16 port, const QByteArray &request)
{
    const Connection connection(port);
    std::vector<qint64> times;
    for (auto _ : state) {
        QElapsedTimer timer;
        timer.start();
        connection.exchange(request);
        times.push_back(timer.nsecsElapsed());
    }
    std::sort(times.begin(), times.end());
    state.counters["median us"] = times[times.size() / 2] / 1000.0;
}

void versionCall(benchmark::State &state)
{
    measure(state, boxPort, Phone::request("version"));
}

void nginx(benchmark::State &state)
{
    if (access("/usr/sbin/nginx", X_OK) != 0)
        return state.SkipWithError("nginx is not installed");
    writeFile("/tmp/www/version.json", R"({"id":"1","jsonrpc":"2.0","result":1.0})");
    QByteArray temporaries;
    for (const char *name : {"client_body", "proxy", "fastcgi", "uwsgi", "scgi"})
        temporaries += name + QByteArray("_temp_path /tmp;");
    writeFile("/tmp/nginx.conf",
              "daemon off; master_process off; user root; pid /tmp/nginx.pid; events {} http {" +
                  temporaries +
                  "access_log /tmp/access.log; keepalive_requests 1000000;"
                  "server { listen 8080; root /tmp/www; } }");
    const Program server({"nginx", "-e", "stderr", "-c", "/tmp/nginx.conf"});
    measure(state, nginxPort, "GET /version.json HTTP/1.1\r\nHost: box\r\n\r\n");
}

/// Keeps the focus moving on the home screen, while a phone calls as often a second as the argument says.
void framesWhileCalled(benchmark::State &state)
{
    std::atomic<bool> done{false};
    int calls = 0;
    std::thread caller([&] {
        const Connection connection(boxPort);
        const QByteArray request = Phone::request("version");
        for (auto next = std::chrono::steady_clock::now(); state.range() > 0 && !done; ++calls) {
            connection.exchange(request);
            std::this_thread::sleep_until(next += 1000000us / state.range());
        }
    });
    const auto frames = [] { return tv::state("compositor.compositions").asInt(); };
    const int before = frames();
    QElapsedTimer timer;
    timer.start();
    for (auto _ : state) {
        for (const char *key : {"Right", "Left"}) {
            tv::press(key);
            runFor(100ms);
        }
    }
    const double seconds = timer.nsecsElapsed() / 1e9;
    state.counters["frames/s"] = (frames() - before) / seconds;
    done = true;
    caller.join();
    state.counters["calls/s"] = calls / seconds;
}

/// The same beside clients that never read: one asks without end, one sends only "[", one drips its
/// requests byte by byte, and 200 ask twice a second.
void framesBesideHostileClients(benchmark::State &state)
{
    std::atomic<bool> done{false};
    std::thread hostile([&] {
        const QByteArray request = Phone::request("version");
        const QByteArray flood = Phone::request("system.describe").repeated(100);
        const Connection greedy(boxPort), nested(boxPort), dripping(boxPort);
        std::list<Connection> crowd;
        for (int turn = 0; !done; ++turn) {
            greedy.offer(flood);
            nested.offer(QByteArray(10000, '['));
            dripping.offer(request.mid(turn % request.size(), 1));
            if (crowd.size() < 200)
                crowd.emplace_back(boxPort);
            for (const Connection &connection : crowd)
                connection.offer(turn % 50 == 0 ? request : QByteArray());
            std::this_thread::sleep_for(10ms);
        }
    });
    framesWhileCalled(state);
    done = true;
    hostile.join();
}

BENCHMARK(versionCall)->Iterations(10000)->UseRealTime();
BENCHMARK(nginx)->Iterations(10000)->UseRealTime();
BENCHMARK(framesWhileCalled)->Arg(0)->Arg(1000)->Iterations(50)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(framesBesideHostileClients)->Arg(100)->Iterations(50)->UseRealTime()->Unit(benchmark::kMillisecond);

} // namespace
} // namespace velmo::test

int main(int argc, char **argv)
{
    using namespace velmo::test;
    benchmark::Initialize(&argc, argv);
    const QCoreApplication application(argc, argv);
    writeFile("/.velmo/settings2.json", R"({"ftuInitialState": 5})");
    run({"/etc/init.d/rcS"});
    runFor(4s);
    benchmark::RunSpecifiedBenchmarks();
}
