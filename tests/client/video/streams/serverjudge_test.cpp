/*
 * Plays a scripted server against ServerJudge without a network or real waiting, and compares the
 * requests made, the bytes reached, the failure and the time taken. Each row of the table is a
 * list of Steps, built by chaining modifiers on a few basic ones. download() takes one Step per
 * request, turns it into an HttpClient::Response, passes it to answered() or stopped() and acts on
 * the verdict: Ask leads to the next request, Wait lets bytes come. Time is a counter that grows
 * by delays, silences and the judge's pauses, so 86 s pass at once.
 */
#include <serverjudge.h>

#include <support/testing.h>

using namespace velmo;
using namespace velmo::playbackip;
using namespace velmo::test;
using std::chrono::seconds;

namespace {

/// What a server does with one request, for a file of 200 bytes.
struct Step {
    int status = 206;
    /// As it says.
    std::optional<uint64_t> size = 200;
    std::string headers = {};
    /// Where what it sends begins, if not where it should, and where it stops.
    std::optional<uint64_t> start = std::nullopt;
    uint64_t end = 200;
    /// It has said that it would stop there.
    bool isPiece = false;
    StreamFailure failure = StreamFailure::None;
    /// How long it is silent before the headers, and where it stops; then the rest comes.
    seconds delay{0};
    seconds rest{0};
    /// The reader jumps there before.
    std::optional<uint64_t> seek = std::nullopt;

    // These return changed copies, so a shared Step such as part can serve many rows, and a later
    // call overrides an earlier one: tooLong.cutAt(100) stops at 100, not at 200. saying()
    // replaces the headers, it doesn't add to them.
    Step stating(std::optional<uint64_t> bytes) const { return with(&Step::size, bytes); }
    Step saying(const std::string &header) const { return with(&Step::headers, header + "\r\n"); }
    Step from(uint64_t byte) const { return with(&Step::start, std::optional(byte)); }
    // An orderly end, with failure None; cutAt() ends at the same byte with BrokenOff.
    Step to(uint64_t byte) const { return with(&Step::end, byte); }
    Step pieceTo(uint64_t byte) const { return to(byte).with(&Step::isPiece, true); }
    Step cutAt(uint64_t byte) const { return to(byte).with(&Step::failure, StreamFailure::BrokenOff); }
    Step after(seconds time) const { return with(&Step::delay, time); }
    Step restingAt(uint64_t byte, seconds time) const { return to(byte).with(&Step::rest, time); }
    Step afterSeek(uint64_t byte) const { return with(&Step::seek, std::optional(byte)); }

private:
    // T comes from both arguments and has to be the same in both, which is why from() and
    // afterSeek() wrap their byte in an optional.
    template <typename T>
    Step with(T Step::*member, const T &value) const
    {
        Step copy = *this;
        copy.*member = value;
        return copy;
    }
};

// A row that leaves out the last fields expects no failure and less than one second.
struct Outcome {
    /// By the first byte, as "100-"; "all" for the whole; "*2" for two in a row.
    std::string requests;
    uint64_t reached = 0;
    StreamFailure failure = StreamFailure::None;
    seconds time{0};
};

/// A download that the judge steers. Its last step is repeated. The reader has something to read for so long
/// after the last byte.
Outcome download(const std::vector<Step> &steps, seconds readAhead)
{
    ServerJudge judge;
    ServerJudge::Verdict verdict = ServerJudge::Ask;
    std::vector<std::pair<std::string, int>> requests;
    // next is the byte that the reader needs; complete is how far the bytes reach without a gap
    // from the start. After 100 bytes and a jump to 300, next is 300 and complete stays 100.
    uint64_t next = 0;
    uint64_t complete = 0;
    std::chrono::milliseconds time{0};
    std::chrono::milliseconds lastHope{0};
    const auto hopeAnew = [&] {
        judge.hopeAnew();
        lastHope = time;
    };
    // What lies before next counts for nothing: a whole file sent anew up to 100 doesn't help a
    // reader who is at 100, and gives no new hope. Bytes after a gap move next but not complete.
    const auto receive = [&](uint64_t end) {
        if (end <= next)
            return;
        complete = next > complete ? complete : end;
        next = end;
        hopeAnew();
    };
    // The limit ends the loop if the judge would go on asking for ever.
    for (size_t i = 0; i < 99; ++i) {
        const Step &step = steps[std::min(i, steps.size() - 1)];
        // The jump is made before the check below, so that it can revive a download that has
        // failed or reached its end. The repeated last step doesn't jump again, as i is then past
        // the list.
        if (i < steps.size() && step.seek) {
            next = *step.seek;
            verdict = ServerJudge::Ask;
            hopeAnew();
        }
        if (verdict != ServerJudge::Ask || next >= judge.size().value_or(UINT64_MAX))
            break;

        const ServerJudge::Request request = judge.request();
        const std::string name = request.isForPart ? std::to_string(next) + '-' : "all";
        if (requests.empty() || requests.back().first != name)
            requests.emplace_back(name, 0);
        ++requests.back().second;

        HttpClient::Response answer;
        answer.from = next;
        // The wait begins when the data read ahead is used up: at 70 s, with the last hope at 4 s
        // and 60 s in hand, it is 6 s; before 64 s it is 0.
        const auto reader = [&] {
            return ServerJudge::Reader{next, next > complete, std::max(time - lastHope - readAhead, 0ms)};
        };
        const auto stop = [&](StreamFailure failure, seconds silence) {
            time += silence;
            verdict = judge.stopped(answer, failure, silence > 0s, reader());
            time += verdict == ServerJudge::Ask ? judge.pause() : 0ms;
        };
        // A server slower than the patience costs the patience, not its own delay.
        if (step.delay >= request.patience) {
            stop(StreamFailure::NoAnswer, request.patience);
            continue;
        }
        time += step.delay;
        answer.status = step.status;
        answer.head = step.headers;
        if (step.status == 206)
            answer.start = step.start.value_or(next);
        if (step.status != 200 && step.headers.find("/*") == std::string::npos)
            answer.total = step.size;
        // For a request from 0, pieceTo(100) gives a length of 100, while cutAt(100) announces 200
        // and stops halfway. From 100 of 200 bytes the length is 100.
        if (step.size && step.status / 100 == 2)
            answer.length = (step.isPiece ? step.end : *step.size) - answer.start.value_or(0);
        // A success can count as a refusal as well: the row that seeks to 150 and gets the whole
        // file takes no bytes from it.
        if (step.status / 100 != 2 || (request.isForPart && answer.refusesPart())) {
            stop(step.failure, 0s);
            continue;
        }
        verdict = judge.answered(answer, reader());
        if (verdict != ServerJudge::Wait)
            continue;
        receive(step.end);
        // The patience is read again, since the answer and the new bytes may have changed it. A
        // longer rest ends at the patience; a shorter one passes, and then the bytes up to 200
        // come.
        if (const seconds patience = judge.request().patience; step.rest >= patience) {
            stop(StreamFailure::BrokenOff, patience);
            continue;
        }
        time += step.rest;
        if (step.rest > 0s)
            receive(200);
        // With no known size this is reached even at an orderly end, and failure None tells the
        // judge so. At the known size nothing is reported, and the Wait verdict ends the loop.
        if (next < judge.size().value_or(UINT64_MAX))
            stop(step.failure, 0s);
    }
    // Rounded down, so pauses that add up to less than a second show as 0.
    Outcome outcome{"", next, judge.failure(), std::chrono::floor<seconds>(time)};
    for (const auto &[name, count] : requests)
        outcome.requests +=
            (outcome.requests.empty() ? "" : " ") + name + (count > 1 ? '*' + std::to_string(count) : "");
    if (!judge.hasAnswered())
        outcome.requests += " unopened";
    else if (verdict == ServerJudge::Failed)
        outcome.requests += " failed";
    return outcome;
}

// Without a size the answer has neither total nor length; stating() can give the total back.
Step refusal(int status, StreamFailure failure = StreamFailure::Refused)
{
    Step step;
    step.status = status;
    step.size = std::nullopt;
    step.failure = failure;
    return step;
}

} // namespace

TEST(ServerJudge, HasTheRightAnswerToWhatEachServerDoes)
{
    const Step part;
    // Asked from 0 this gives 100 bytes, asked from 100 it gives headers and nothing else.
    const Step empty = part.cutAt(100);
    const Step tooLong = part.stating(400).cutAt(200);
    const Step untold = part.saying("Content-Range: bytes 100-199/*");
    Step whole;
    whole.status = 200;
    const Step tooMuch = whole.stating(400).cutAt(200);
    const Step promise = whole.saying("Accept-Ranges: bytes");
    const Step live = whole.stating(std::nullopt);
    const Step nobody = refusal(0, StreamFailure::NoAnswer);
    const Step busy = refusal(503, StreamFailure::ServerFault);
    const Step noRange = refusal(416);
    constexpr auto None = StreamFailure::None;
    constexpr auto BrokenOff = StreamFailure::BrokenOff;
    constexpr auto EndsEarly = StreamFailure::EndsEarly;
    constexpr auto ServerFault = StreamFailure::ServerFault;
    constexpr auto NoAnswer = StreamFailure::NoAnswer;

    // In the row with 6 s for each answer, 6 s go to the first, about 4 s to the one given up and
    // 6 s to the last, 16 in all. An answer after 15 s is still accepted, so of the 24 s for a
    // server that never answers, less than 10 are left for the second request. Read-ahead of 60 s
    // stretches the same silence from 24 s and three requests to 86 s and eight.
    const struct {
        const char *server;
        std::vector<Step> steps;
        Outcome outcome;
        seconds readAhead{0};
    } rows[] = {
        {"ranges: sends all", {part}, {"0-", 200}},
        {"ranges: sends a piece at a time", {part.pieceTo(100), part}, {"0- 100-", 200}},
        {"ranges: breaks off", {part.cutAt(100), part}, {"0- 100-", 200}},
        {"ranges: is busy for a while",
         {part.cutAt(100), busy, busy, busy, part},
         {"0- 100-*4", 200, None, 1s}},
        {"ranges: sends only headers while nobody waits",
         {empty, empty, empty, empty, part},
         {"0- 100-*4", 200, None, 1s},
         60s},
        {"ranges: sends only headers while it opens",
         {empty, empty, empty, part.afterSeek(100)},
         {"0- 100-*3", 200}},
        {"ranges: is silent now and then",
         {part.restingAt(50, 60s), part.restingAt(100, 60s), part},
         {"0- 50- 100-", 200, None, 8s}},
        {"ranges: is silent for good", {part.restingAt(100, 60s)}, {"0- 100-*2 failed", 100, BrokenOff, 24s}},
        {"ranges: is silent for good while nobody waits",
         {part.restingAt(100, 60s)},
         {"0- 100-*7 failed", 100, BrokenOff, 86s},
         60s},
        {"ranges: takes 6 s for each answer",
         {part.cutAt(100).after(6s), part.after(6s)},
         {"0- 100-*2", 200, None, 16s}},
        {"ranges: is gone for good", {part.cutAt(100), nobody}, {"0- 100-*15 failed", 100, NoAnswer, 10s}},
        {"ranges: states twice the length, or its file ends early", {tooLong}, {"0- 200-*2", 200, EndsEarly}},
        {"ranges: refuses what lies behind the end", {tooLong, noRange}, {"0- 200-*2", 200, EndsEarly}},
        {"ranges: then tells the end",
         {tooLong, noRange.stating(200), untold.afterSeek(100)},
         {"0- 200- 100-", 200}},
        {"ranges: had nothing where a seek led",
         {tooLong.cutAt(100), tooLong.afterSeek(300), tooLong, tooLong, tooLong.afterSeek(100)},
         {"0- 300-*3 100- 200-*2", 200}},
        {"ranges: had nothing there for a while",
         {part.cutAt(100), untold.to(150).afterSeek(150), untold.to(150), untold.to(150),
          untold.cutAt(150).afterSeek(100), untold},
         {"0- 150-*3 100- 150-", 200}},
        {"ranges: has a file that grows",
         {part.stating(150).cutAt(100), part.cutAt(150), part},
         {"0- 100- 150-", 200}},
        {"promised ranges: keeps the promise", {promise.cutAt(100), part}, {"0- 100-", 200}},
        {"promised ranges: sends the whole at a seek",
         {promise.cutAt(100), whole.afterSeek(150)},
         {"0- 150- failed", 150, ServerFault}},
        {"promised ranges: goes on after that",
         {promise.cutAt(100), whole.afterSeek(150), whole.afterSeek(100)},
         {"0- 150- all", 200}},
        {"promised ranges: breaks off, then sends the whole",
         {promise.cutAt(100), promise.cutAt(150), promise},
         {"0- 100- all", 200}},
        {"refused ranges: 406, and promises them",
         {refusal(406), promise.cutAt(100), promise},
         {"0- all*2", 200}},
        {"refused ranges: 400", {refusal(400), whole}, {"0- all", 200}},
        {"refused ranges: 501", {refusal(501, ServerFault), whole}, {"0- all", 200}},
        {"refused ranges: 416", {noRange.stating(200), whole}, {"0- all", 200}},
        {"refused ranges: 416 later", {promise.cutAt(100), noRange, whole}, {"0- 100- all", 200}},
        {"refused ranges: sends another part", {part.cutAt(100), part.from(0), whole}, {"0- 100- all", 200}},
        {"refused ranges: sends all at a seek",
         {part.cutAt(100), part.from(0).afterSeek(150)},
         {"0- 150- all failed", 150, ServerFault}},
        {"refused ranges: and the whole", {refusal(406)}, {"0- all unopened", 0, StreamFailure::Refused}},
        {"no ranges: breaks off", {whole.cutAt(100), whole}, {"0- all", 200}},
        {"no ranges: then names no length", {whole.cutAt(100), live.cutAt(150), whole}, {"0- all*2", 200}},
        {"no ranges: is silent for 7 s", {whole.restingAt(100, 7s)}, {"0-", 200, None, 7s}},
        {"no ranges: is silent for good",
         {whole.restingAt(100, 60s)},
         {"0- all failed", 100, BrokenOff, 24s}},
        {"no ranges: states twice the length", {tooMuch}, {"0- all*2", 200}, 60s},
        {"no ranges: is not asked again after that",
         {tooMuch, tooMuch, tooMuch, tooMuch.afterSeek(200)},
         {"0- all*2", 200}},
        {"radio: ends", {live.to(100)}, {"0-", 100}},
        {"radio: ends, and has named a length", {whole.saying("icy-name: A").to(100)}, {"0-", 100}},
        {"radio: breaks off", {live.cutAt(100)}, {"0- failed", 100, BrokenOff}},
        {"radio: is silent for 7 s, and has promised ranges",
         {promise.stating({}).restingAt(100, 7s)},
         {"0-", 200, None, 7s}},
        {"radio: is silent", {live.restingAt(100, 60s)}, {"0- failed", 100, BrokenOff, 20s}},
        {"no length: breaks off", {promise.stating({}).cutAt(100), part}, {"0- 100-", 200}},
        {"no length: ends", {promise.stating({}).to(100)}, {"0-", 100}},
        {"no length: breaks off, and sends all anew",
         {promise.stating({}).cutAt(100), live},
         {"0- 100- failed", 100, BrokenOff}},
        {"no length: then that of the part",
         {promise.stating({}).cutAt(100), untold.cutAt(150), part},
         {"0- 100- 150-", 200}},
        {"any: has no such file",
         {refusal(404, StreamFailure::NotFound)},
         {"0- unopened", 0, StreamFailure::NotFound}},
        {"any: is busy", {busy}, {"0- unopened", 0, ServerFault}},
        {"any: isn't there", {nobody}, {"0- unopened", 0, NoAnswer}},
        {"any: has an empty file", {noRange.stating(0)}, {"0-", 0}},
        {"any: answers after 15 s", {whole.after(15s)}, {"0-", 200, None, 15s}},
        {"any: never answers", {whole.after(60s)}, {"0-*2 unopened", 0, NoAnswer, 24s}},
    };
    for (const auto &[server, steps, expected, readAhead] : rows) {
        SCOPED_TRACE(server);
        const Outcome outcome = download(steps, readAhead);
        EXPECT_EQ(outcome.requests, expected.requests);
        EXPECT_EQ(outcome.reached, expected.reached);
        EXPECT_EQ(outcome.failure, expected.failure);
        EXPECT_EQ(outcome.time.count(), expected.time.count());
    }
}
