// CEA-708: packets hold blocks of services, and a service is a stream of characters and commands.

#include "decoder.h"
#include "textwindow.h"

#include <algorithm>
#include <array>
#include <map>
#include <optional>
#include <utility>

namespace velmo::captions {

namespace {

using Bytes = std::vector<uint8_t>;

// execute() relies on ClearWindows to DeleteWindows being neighbours. SetCurrentWindow and
// DefineWindow are each the first of eight codes, whose low three bits number the window.
enum Code : uint8_t {
    Backspace = 0x08,
    FormFeed = 0x0C,
    CarriageReturn = 0x0D,
    HorizontalCarriageReturn = 0x0E,
    Extended = 0x10,
    WideCharacter = 0x18,
    MusicNote = 0x7F,
    SetCurrentWindow = 0x80,
    ClearWindows = 0x88,
    DisplayWindows,
    HideWindows,
    ToggleWindows,
    DeleteWindows,
    Delay,
    DelayCancel,
    Reset,
    SetPenAttributes,
    SetPenColor,
    SetPenLocation,
    SetWindowAttributes = 0x97,
    DefineWindow = 0x98,
};

/// What a delay may hold back; more ends it.
constexpr size_t serviceBufferSize = 128;

/// The characters behind Extended. Two of them are spaces through which the picture shows.
const std::map<uint8_t, char16_t> extendedCharacters = {
    {0x20, 0},    {0x21, 0},    {0x25, u'…'}, {0x2A, u'Š'}, {0x2C, u'Œ'}, {0x30, u'█'}, {0x31, u'‘'},
    {0x32, u'’'}, {0x33, u'“'}, {0x34, u'”'}, {0x35, u'•'}, {0x39, u'™'}, {0x3A, u'š'}, {0x3C, u'œ'},
    {0x3D, u'℠'}, {0x3F, u'Ÿ'}, {0x76, u'⅛'}, {0x77, u'⅜'}, {0x78, u'⅝'}, {0x79, u'⅞'}, {0x7A, u'│'},
    {0x7B, u'┐'}, {0x7C, u'└'}, {0x7D, u'─'}, {0x7E, u'┘'}, {0x7F, u'┌'}, {0xA0, u'㏄'}};

/// Of the character or command that the bytes begin with; more than there is when it isn't whole.
size_t lengthOf(const uint8_t *bytes, size_t size)
{
    // Indexed by the code less 0x80: DefineWindow, 0x98, finds 6 at index 24 and so is 7 bytes
    // long.
    constexpr uint8_t parameterCounts[] = {0, 0, 0, 0, 0, 0, 0, 0, 1, 1, 1, 1, 1, 1, 0, 0,
                                           2, 3, 2, 0, 0, 0, 0, 4, 6, 6, 6, 6, 6, 6, 6, 6};
    const uint8_t code = bytes[0];
    if (code >= 0x80 && code < 0xA0)
        return 1 + parameterCounts[code - 0x80];
    // 0x11 to 0x17 take one more byte and 0x18 to 0x1F two: 0x18 / 8 is 3, the code itself
    // included.
    if (code != Extended)
        return code > 0x10 && code < 0x20 ? code / 8 : 1;

    // Reserved commands, whose lengths follow from their codes.
    const uint8_t extension = size > 1 ? bytes[1] : 0;
    if (extension < 0x20)
        return 2 + extension / 8;
    if (extension >= 0x80 && extension < 0x90)
        return extension < 0x88 ? 6 : 7;
    // The third byte tells in its low five bits how many follow. Where it has yet to come, 3
    // exceeds the size, so the caller sees an incomplete command.
    if (extension >= 0x90 && extension < 0xA0)
        return 3 + (size > 2 ? bytes[2] & 0x1F : 0);
    return 2;
}

// take() gathers byte pairs into a packet, endPacket() picks this service's blocks from it, and
// receive() cuts these into commands, which queue in m_waiting until tick() has execute() apply
// them to the windows.
class Cea708Decoder : public Decoder {
public:
    explicit Cea708Decoder(int service) : m_service(service) {}

    void take(int ccType, uint8_t first, uint8_t second, Instant now) override
    {
        // A start pair ends the packet before it, full or not. Continuation pairs count only once
        // a start has been seen, so the rest of a packet joined midway is dropped.
        if (ccType == 3)
            endPacket(now);
        if (ccType == 3 || (ccType == 2 && !m_packet.empty()))
            m_packet.insert(m_packet.end(), {first, second});
        // The low six bits of the first byte give the length in pairs, and 0 means 64: for 3, (3 +
        // 63) % 64 + 1 is 3 again.
        if (!m_packet.empty() && m_packet.size() / 2 == (m_packet[0] + 63u) % 64 + 1)
            endPacket(now);
    }

    void tick(Instant now) override
    {
        size_t done = 0;
        // Goes on until a Delay that it executes sets m_delayEnds ahead of now. With more than 128
        // bytes waiting the delay is given up, and clearing m_delayEnds lets the rest run too, up
        // to the next Delay.
        while (done < m_waiting.size() &&
               (now >= m_delayEnds || m_waiting.size() - done > serviceBufferSize)) {
            m_delayEnds = {};
            execute(&m_waiting[done], now);
            done += lengthOf(&m_waiting[done], m_waiting.size() - done);
        }
        m_waiting.erase(m_waiting.begin(), m_waiting.begin() + long(done));
    }

    Windows windows() override
    {
        Windows shown;
        for (int priority = 7; priority >= 0; --priority) {
            for (const std::optional<TextWindow> &window : m_windows) {
                if (window && window->visible && window->priority == priority)
                    shown.push_back(window->window());
            }
        }
        return shown;
    }

private:
    /// Of a packet that was cut short, the whole commands count.
    void endPacket(Instant now)
    {
        const Bytes packet = std::exchange(m_packet, {});
        // A block header of 0 ends the packet. Otherwise 0x25 is service 1 with 5 bytes, while
        // 0xE3 has the service number in the next byte, which its 3 bytes don't include.
        for (size_t at = 1; at < packet.size() && packet[at] != 0;) {
            int service = packet[at] >> 5;
            const size_t size = packet[at++] & 0x1F;
            if (service == 7 && size > 0 && at < packet.size())
                service = packet[at++] & 0x3F;
            if (service == m_service)
                receive(packet.data() + at, std::min(size, packet.size() - at), now);
            at += size;
        }
    }

    /// No command spans two blocks. Two commands don't wait for a delay.
    void receive(const uint8_t *block, size_t size, Instant now)
    {
        for (size_t at = 0, length; at < size && (length = lengthOf(block + at, size - at)) <= size - at;
             at += length) {
            if (block[at] == Reset) {
                m_waiting.clear();
                m_windows = {};
            }
            if (block[at] == Reset || block[at] == DelayCancel)
                m_delayEnds = {};
            else
                m_waiting.insert(m_waiting.end(), block + at, block + at + length);
            // After each command rather than each block, so that a Delay has already begun when a
            // DelayCancel later in the same block clears m_delayEnds. Otherwise it would begin
            // only afterwards, and hold.
            tick(now);
        }
    }

    void execute(const uint8_t *command, Instant now)
    {
        const uint8_t code = command[0];
        if (code >= SetCurrentWindow && code < ClearWindows) {
            m_current = code & 7;
        } else if (code >= ClearWindows && code <= DeleteWindows) {
            // Bit n stands for window n: 0x05 means windows 0 and 2. Numbers without a window are
            // passed over.
            for (size_t number = 0; number < m_windows.size(); ++number) {
                if (command[1] >> number & 1 && m_windows[number])
                    change(m_windows[number], code);
            }
        } else if (code == Delay) {
            // Tenths of a second from now: 20 holds the queue for 2 seconds.
            m_delayEnds = now + std::chrono::milliseconds(100) * command[1];
        } else if (code >= DefineWindow && code < DefineWindow + 8) {
            std::optional<TextWindow> &window = m_windows[m_current = code & 7];
            (window ? *window : window.emplace()).defineWindow(command + 1);
        } else if (m_windows[m_current]) {
            // Text and pen commands are dropped while the current window doesn't exist, so a
            // TextWindow has had its defineWindow() before edit() reaches it.
            edit(*m_windows[m_current], command);
        }
    }

    static void change(std::optional<TextWindow> &window, uint8_t code)
    {
        if (code == ClearWindows)
            window->clear();
        else if (code == DeleteWindows)
            window.reset();
        else
            window->visible = code == ToggleWindows ? !window->visible : code == DisplayWindows;
    }

    static void edit(TextWindow &window, const uint8_t *command)
    {
        switch (const uint8_t code = command[0]) {
        case Backspace:
            return window.backspace();
        case FormFeed:
            return window.formFeed();
        case CarriageReturn:
            return window.carriageReturn();
        case HorizontalCarriageReturn:
            return window.restartRow();
        case SetPenAttributes:
            return window.setPenAttributes(command + 1);
        case SetPenColor:
            return window.setPenColor(command + 1);
        case SetPenLocation:
            return window.setPenLocation(command + 1);
        case SetWindowAttributes:
            return window.setWindowAttributes(command + 1);
        case MusicNote:
            return window.write(u'♪');
        case WideCharacter:
            return window.write(char16_t(command[1] << 8 | command[2]));
        case Extended:
            // Extended commands land here too and, not being in the map, are skipped like unknown
            // characters.
            if (const auto known = extendedCharacters.find(command[1]); known != extendedCharacters.end())
                window.write(known->second);
            return;
        default:
            if ((code & 0x7F) >= 0x20) // ASCII and Latin-1
                window.write(code);
        }
    }

    const int m_service;
    Bytes m_packet;
    /// Whole commands.
    Bytes m_waiting;
    // Its default, the clock's epoch, stands for no delay.
    Instant m_delayEnds;
    std::array<std::optional<TextWindow>, 8> m_windows;
    size_t m_current = 0;
};

} // namespace

std::unique_ptr<Decoder> makeCea708Decoder(int service)
{
    return std::make_unique<Cea708Decoder>(service);
}

} // namespace velmo::captions
