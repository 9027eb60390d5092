/// Steers the simulated television from a shell.

#include <air/commands.h>
#include <netapp/commands.h>
#include <nexus/tvcontrol.h>

#include <png.h>

#include <chrono>
#include <iostream>
#include <thread>

using namespace velmo::nexus;

namespace {

// The limits under "air level" and "air quality" follow the tuner's code: Mxl603::sensitivity is
// -90, and packets begin to break less than 2 dB above qualityNeeded(), which is 15.2 + 2, about
// 17, for VSB and 27 + 2 = 29 for QAM. Whoever changes those numbers has to change this text.
constexpr char help[] = R"(usage: tvctl COMMAND...

The picture and the sound
  screenshot FILE.png      save what the television shows
  pixel X Y                tell the colour of one pixel of that
  record FILE.wav|off      save what it plays from now on, or end that
  state                    print mode, 3D, HDMI, window, planes, LED, watchdog and more as JSON

The remote control
  key KEY...               press these keys, one after the other
  hold KEY MILLISECONDS    hold a key down
  ir CODE [repeat]         send an infrared code as it is, such as 0x800f041e

  KEY                      in the television's window
  Up Down Left Right       the arrow keys
  Select                   Enter
  Back                     Esc, Backspace
  Home                     Home
  Info                     Tab
  PlayPause                Space
  Pause F1 F2              Pause, F1, F2

The television; each change is a hot-plug. A LIST is parted by commas, or is "none".
  hdmi on|off              plug the cable in, or pull it
  hdmi standby             plugged in, but switched off
  hdmi dvi                 a DVI monitor
  hdmi modes LIST          what it shows, of 480p,720p,1080i,1080p
  hdmi 3d LIST             the 3D that it knows, of lr,ou,full,packed
  hdmi audio LIST          the sound that it decodes itself, of ac3,ac3plus,dts,dtshd,truehd

The air, which stays as it is over a restart. MHZ is a channel's centre, such as 533 for channel 24.
  air                      print the stations as JSON
  air clear                take all stations off the air
  air reset                bring back those that it had at first
  air load FILE.json       put the stations of a file like /opt/velmo/air/stations.json in their place
  air add MHZ FILE.ts      send a recorded transport stream, round and round, in 8-VSB. The file lies in
                           the box; without a channel table (VCT) a scan finds nothing in it
  air cable MHZ FILE.ts    the same in QAM, where the table isn't needed
  air level MHZ DBM        how strong a station is; at -90 and below it is lost
  air quality MHZ DB       how clean it is; below 17 (QAM: 29) it breaks up, and then it is lost
  air off|on MHZ           switch it off, or on again
  air record MHZ SECONDS FILE.ts
                           save what it sends

The network, which stays as it is over a restart, too
  cable off|on             pull the network cable, or plug it in
  wifi                     print the access points as JSON
  wifi add NAME [PASSWORD] put one up; without a password it is open
  wifi off|on NAME         switch it off, or on again
  wifi hide NAME           keep it from announcing its name
  wifi level NAME 0..4     how strong it is
  wifi clear               take them all away

The front panel
  mcu interrupt N [LEVEL]  ask for a reboot: 2 recovery, 3 RMA, else a reset. The interrupt leaves
                           the line at 0, or at LEVEL

Faults
  hdmi unreadable          the television's status can't be read, until the next "hdmi on"
  display refuse LIST      the display can't be set to these modes

BOARD_SETUP in server's environment holds commands, parted by ";", that run before it starts.
)";

// The file is written by this process, not by the board, so a relative path counts from the
// shell's directory.
TvAnswer saveScreenshot(const std::string &path)
{
    const TvPicture picture = tvScreenshot();
    if (picture.pixels.empty())
        return {false, "no picture; is server running?"};

    std::vector<png_byte> bytes;
    bytes.reserve(picture.pixels.size() * 3);
    // Red, green and blue lie from bit 16 down, and the top byte is left out: 0x00FF8001 becomes
    // the bytes FF 80 01, in the order that PNG_FORMAT_RGB wants.
    for (const uint32_t pixel : picture.pixels)
        for (const int shift : {16, 8, 0})
            bytes.push_back(png_byte(pixel >> shift));

    // libpng wants the structure zeroed and its version set before the first call.
    png_image image = {};
    image.version = PNG_IMAGE_VERSION;
    image.width = picture.width;
    image.height = picture.height;
    image.format = PNG_FORMAT_RGB;
    image.flags = PNG_IMAGE_FLAG_FAST;
    // The last three arguments after the pixels' switch stand for the pixels themselves, rows
    // without gaps and no colour map. On failure libpng leaves its reason in message.
    if (!png_image_write_to_file(&image, path.c_str(), false, bytes.data(), 0, nullptr))
        return {false, "cannot write " + path + ": " + image.message};
    return {};
}

/// A television that is being switched on has its board a moment later.
void waitForBoard()
{
    // At most 50 tries with 100 ms after each, so some 5 seconds and the time of the calls. It
    // gives up without a word, as the command that follows is tried anyway and brings its own
    // answer.
    for (int tries = 0; tries < 50 && !tvCommand("state").ok; ++tries) {
        // Told once, and on stderr, so that a script that reads the output gets the answer alone.
        if (tries == 0)
            std::cerr << "tvctl: waiting for the television\n";
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    }
}

// Passes "air" commands on without their first word, but "cable" and "wifi" with it, since those
// two share one function, which has to tell them apart.
TvAnswer steerSurroundings(const std::vector<std::string> &words)
{
    // An exception becomes a failed answer, so main() prints it and sets the exit code just as it
    // does for the board's answers.
    try {
        return {true, words[0] == "air" ? velmo::air::execute({words.begin() + 1, words.end()})
                                        : velmo::netapp::execute(words)};
    } catch (const std::exception &error) {
        return {false, error.what()};
    }
}

TvAnswer execute(const std::vector<std::string> &words)
{
    // There must be at least one word, which main() sees to. These commands don't go through
    // tvCommand(), so they come ahead of the wait for the board.
    if (words[0] == "air" || words[0] == "cable" || words[0] == "wifi")
        return steerSurroundings(words);
    waitForBoard();
    if (words[0] == "screenshot")
        return words.size() == 2 ? saveScreenshot(words[1])
                                 : TvAnswer{false, "screenshot takes a file's name"};

    // The words go to the board as one string: key, Up and Down become "key Up Down ", with a
    // space at the end.
    std::string line;
    for (const std::string &word : words)
        line += word + ' ';
    // Once "hold Up 500" is answered, the wait below lasts 500 ms. atol() makes 0 of text that is
    // no number, which means no wait.
    TvAnswer answer = tvCommand(line);
    // The board answers when the key goes down; a script goes on when it is up again.
    if (answer.ok && words[0] == "hold" && words.size() == 3)
        std::this_thread::sleep_for(std::chrono::milliseconds(std::atol(words[2].c_str())));
    return answer;
}

} // namespace

int main(int argc, char **argv)
{
    const std::vector<std::string> words(argv + 1, argv + argc);
    if (words.empty() || words[0] == "help" || words[0] == "--help" || words[0] == "-h") {
        std::cout << help;
        // Help that was asked for is a success and gives 0; a call without words prints the same
        // text but gives 1.
        return words.empty();
    }

    TvAnswer answer = execute(words);
    // It starts at a time that only programs care for.
    if (answer.ok && words[0] == "record")
        answer.text.clear();
    if (!answer.ok)
        std::cerr << "tvctl: " << answer.text << " (see tvctl help)\n";
    else if (!answer.text.empty())
        std::cout << answer.text << '\n';
    // Turns success into exit code 0 and failure into 1, so that a shell script can test it.
    return !answer.ok;
}
