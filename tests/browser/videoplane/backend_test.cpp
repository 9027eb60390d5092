/*
 * Drives the video backend through its table of functions, with the test in the place of the
 * browser engine. The Backend fixture is itself the handle those functions take: VideoInitialize
 * fills its table and learns of stateChanged, through which the backend reports states and asks
 * for data. create() puts a film in memory and opens it, stateChanged() serves its blocks, and
 * reports() waits for a state. These three take the same mutex, so a test that holds it can hold
 * reports back.
 */
#include <browserengine/videobackend.h>

#include <media.h>
#include <television/television.h>

#include <sys/socket.h>
#include <sys/un.h>

#include <cmath>
#include <future>
#include <mutex>

using namespace velmo::test;

namespace {

/// An engine that answers every request inside the report, from a file in memory.
struct Backend : testing::Test, _OVB {
    static void stateChanged(_OVB *handle, int state, void *reader)
    {
        // The cast back is valid because Backend derives from the handle type.
        auto &self = *static_cast<Backend *>(handle);
        const std::lock_guard lock(self.mutex);
        if (state != VIDEO_STATE_WANTS_DATA)
            return self.states.push_back(state);
        int64_t offset = 0;
        int32_t size = 0;
        // needData fills in which part is wanted, and only a result of 0 is answered. Each write
        // gets the address of more, so the closing ENDED goes out only if more is still set after
        // the data. With answers off, the request stays open.
        int more = self.answers && self.calls.needData(handle, &offset, &size, reader) == 0;
        // mid() stops at the end of the file, so the last block may be shorter than what was asked
        // for.
        const QByteArray block = self.file.mid(offset, size);
        if (more)
            self.calls.write(handle, block.data(), block.size(), offset, VIDEO_WRITE_DATA, reader, &more);
        if (more)
            self.calls.write(handle, nullptr, 0, 0, VIDEO_WRITE_ENDED, reader, &more);
    }

    // The handle starts zeroed because destroy() can meet one on which nothing was ever created,
    // from create() or from the destructor.
    Backend() : _OVB{}
    {
        const VideoHost host = {sizeof host, VIDEO_INTERFACE_VERSION, stateChanged};
        VideoInitialize(&host, &calls);
    }
    ~Backend() override { calls.destroy(this); }

    void create(const QByteArray &content, QByteArray size = {})
    {
        // The old film goes first, so that whatever it reported up to then is cleared below.
        calls.destroy(this);
        const std::lock_guard lock(mutex);
        states.clear();
        file = content;
        // A null size stands for the true length, while an empty but non-null one is passed on as
        // it is.
        size = size.isNull() ? QByteArray::number(content.size()) : size;
        const char *name = "Content-Size", *value = size.data();
        calls.create(this, 1, &name, &value, 0);
    }

    // Counts everything since the last create(), including what came before this call.
    bool reports(int state)
    {
        return waitUntil([&] {
            const std::lock_guard lock(mutex);
            return std::count(states.begin(), states.end(), state) > 0;
        });
    }

    VideoBackend calls = {};
    std::recursive_mutex mutex;
    QByteArray file;
    bool answers = true;
    std::vector<int> states;
};

TEST(Types, AreThoseThatTheChipPlays)
{
    // The type must match exactly, without parameters or capitals, and one unplayable codec spoils
    // the list. With no codecs the type alone decides.
    const struct {
        const char *type;
        std::vector<const char *> codecs;
        int answer;
    } cases[] = {
        {"video/mp4", {"avc1.42E01E", "mp4a.40.2"}, 0},
        {"audio/mpeg", {}, 0},
        {"audio/wav", {}, 0},
        {"audio/wav", {"1"}, 0},
        {"audio/x-m4a", {}, 0},
        {"audio/aac", {}, 0},
        {"audio/wav", {"2"}, -1},
        {"video/mp4", {"1"}, -1},
        {"video/mp4", {"avc1", "vp8.0"}, -1},
        {"video/mp4", {"hvc1.1.6.L93.B0", "mp4a.40.2"}, -1},
        {"audio/mp4", {"opus"}, -1},
        {"video/mp4; like=webm", {}, -1},
        {"application/x-mpegURL", {}, -1},
        {"Video/MP4", {}, -1},
    };
    for (const auto &[type, codecs, answer] : cases)
        EXPECT_EQ(VideoCanPlayType(type, int(codecs.size()), codecs.data()), answer) << type;
}

TEST_F(Backend, AWishToPlayWaitsForTheSetUp)
{
    Server server;
    {
        // Reports wait for this lock, so play and setPosition meet a film that is not set up.
        // create() locks again on the same thread, hence the recursive mutex.
        const std::lock_guard holdBack(mutex);
        create(readFile(media::path("4x3.ts")));
        EXPECT_EQ(calls.play(this), -1);
        EXPECT_EQ(calls.setPosition(this, 1), -1);
    }
    // The refused play still takes effect later. A 4:3 picture 720 high is 960 wide, which leaves
    // (1280 - 960) / 2 = 160 at each side.
    ASSERT_TRUE(media::waitForTime(0, 4000, {160, 0, 960, 720}));
    int width = 0, height = 0;
    double aspect = 0;
    EXPECT_EQ(calls.getNativeSize(this, &width, &height, &aspect), 0);
    // 360 by 240 would be 3:2, so the aspect cannot be computed from the size alone.
    EXPECT_EQ(std::tuple(width, height, aspect), std::tuple(360, 240, 4.0 / 3));
    EXPECT_EQ(calls.setPosition(this, -1), -1);
    // NaN is not less than zero, so a check for negative values alone would miss it.
    EXPECT_EQ(calls.setPosition(this, NAN), -1);

    ASSERT_TRUE(reports(VIDEO_STATE_ENDED));
    double position = 0;
    calls.getPosition(this, &position);
    EXPECT_EQ(position, 3);
    EXPECT_EQ(states.front(), VIDEO_STATE_READY);
}

TEST_F(Backend, WhatCannotBePlayedIsAnErrorAndNeverReady)
{
    Server server;
    const QByteArray film = readFile(media::path("short.mp4"));
    // Noise, a negative size, an empty size, and half a film whose size is given truthfully.
    const std::pair<QByteArray, QByteArray> cases[] = {
        {QByteArray(100000, 'x'), {}}, {film, "-5"}, {film, ""}, {film.left(film.size() / 2), {}}};
    for (const auto &[content, size] : cases) {
        create(content, size);
        ASSERT_TRUE(reports(VIDEO_STATE_ERROR));
        EXPECT_THAT(states, testing::Each(VIDEO_STATE_ERROR));
        int count = -1;
        const double *starts, *ends;
        calls.getSeekableTimeRanges(this, &count, &starts, &ends);
        EXPECT_EQ(count, 0);
    }
}

TEST_F(Backend, CanBeDestroyedAtAnyMoment)
{
    Server server;
    const QByteArray film = readFile(media::path("short.mp4"));
    // Each create() destroys the film before it, so the delay is the age at which that film ends.
    for (int delay : {0, 0, 1, 2, 4, 8, 16, 32, 64, 1100}) {
        create(film);
        calls.play(this);
        runFor(1ms * delay);
    }
    calls.destroy(this);
    // The last film is destroyed by the fixture with its request for data unanswered.
    answers = false;
    create(film);
    runFor(20ms);
}

TEST_F(Backend, TheWindowIsAskedForOnceAndHiddenWithItsElement)
{
    const GOGI_Rect film = {100, 50, 640, 360}, none = {}, sliver = {0, 0, 4, 360};
    EXPECT_EQ(calls.setDisplayRect(this, &film, &film, nullptr), -1) << "Nobody listens";

    // The test binds the server's own address and answers in its place, so no Server may run here.
    const sockaddr_un address = {AF_UNIX, "/tmp/velmo-server.sock"};
    const int service = socket(AF_UNIX, SOCK_DGRAM, 0);
    ASSERT_EQ(bind(service, reinterpret_cast<const sockaddr *>(&address), sizeof address), 0);
    const auto place = [&](const GOGI_Rect &rect, const std::string &answer, int expected) {
        // Serves from another thread, because setDisplayRect waits for the answer.
        auto serving = std::async(std::launch::async, [&] {
            std::string request(1000, '\0');
            sockaddr_un sender = {};
            socklen_t size = sizeof sender;
            auto *generic = reinterpret_cast<sockaddr *>(&sender);
            request.resize(recvfrom(service, request.data(), request.size(), 0, generic, &size));
            // An answer from any other socket must be ignored. If it counted, the refusals below
            // would yield 0 instead of -1.
            const int stranger = socket(AF_UNIX, SOCK_DGRAM, 0);
            sendto(stranger, R"({"success":true})", 16, 0, generic, size);
            sendto(service, answer.data(), answer.size(), 0, generic, size);
            return request;
        });
        EXPECT_EQ(calls.setDisplayRect(this, &rect, &rect, nullptr), expected) << answer;
        return serving.get();
    };
    for (const std::string &refusal :
         {std::string(R"({"success":"yes"})"), std::string("[true]"), std::string(5000, '[')})
        place(film, refusal, -1);
    using namespace std::string_literals;
    // The s suffix keeps the final zero byte in the comparison, as it is part of the message.
    EXPECT_EQ(
        place(film, R"({"success":true})", 0),
        R"({"action":"set_video_window","clip_height":360,"clip_width":640,"clip_x":100,"clip_y":50,)"
        R"("fb_height":720,"fb_width":1280,"rect_height":360,"rect_width":640,"rect_x":100,"rect_y":50,)"
        "\"visible\":true}\n\0"s);
    // Nobody serves now, so success shows that an unchanged place needs no new request.
    EXPECT_EQ(calls.setDisplayRect(this, &film, &film, nullptr), 0);
    EXPECT_EQ(calls.setDisplayRect(this, &sliver, &film, nullptr), -1);
    EXPECT_EQ(place(none, R"({"success":true})", 0),
              "{\"action\":\"set_video_window\",\"visible\":false}\n\0"s);
}

} // namespace
