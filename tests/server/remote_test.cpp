#include "servertest.h"

namespace velmo::test {
namespace {

TEST(Remote, ACodeLikeTheLastOneIsARepeat)
{
    Server server;
    ASSERT_TRUE(tellServer("set_powersave", R"("enabled":true)"));
    for (const char *code : {"0x800f041e", "0x800f041e", "0x800f041f", "0x800f041e", "0x800f841e repeat"})
        tv::command(QString("ir ") + code);

    EXPECT_TRUE(server.waitForOutput("GOT CODE: 800f841e 1"));
    EXPECT_EQ(server.output().split('\n').filter("GOT CODE").join(' ').remove("GOT CODE: "),
              "800f041e 0 800f041e 1 800f041f 0 800f041e 0 800f841e 1");
    EXPECT_TRUE(tv::waitForState("input.codesSent", 5));
    EXPECT_TRUE(tv::waitForState("led.level", 100));
}

TEST(Remote, AnInjectedKeyIsAlwaysANewPressAndDoesNotBlink)
{
    Server server;
    for (const QByteArray key : {"Select", "Select", "Select", "Back"})
        ASSERT_TRUE(tellServer("key_press", R"("key":")" + key + '"'));
    EXPECT_EQ(board("input.lastCodes"), "[{code:0x800f0422,repeat:false},{code:0x800f8422,repeat:false},"
                                        "{code:0x800f0422,repeat:false},{code:0x800f0423,repeat:false}]");
    EXPECT_EQ(board("led.lastLevels"), "[]");

    tv::command("ir 0x800f0423");
    EXPECT_TRUE(server.waitForOutput("GOT CODE: 800f0423 0"));
    EXPECT_EQ(server.output().count("GOT CODE"), 1);
}

TEST(Remote, APressAfterAnInjectedKeyIsStillANewPress)
{
    Server server;
    ASSERT_TRUE(tellServer("key_press", R"("key":"Up")"));
    for (const char *code : {"0x800f041e", "0x800f041e repeat", "0x800f841e"})
        tv::command(QString("ir ") + code);

    ASSERT_TRUE(tv::waitForState("input.codesSent", 4));
    EXPECT_EQ(board("input.lastCodes"), "[{code:0x800f041e,repeat:false},{code:0x800f841e,repeat:false},"
                                        "{code:0x800f841e,repeat:true},{code:0x800f041e,repeat:false}]");
}

} // namespace
} // namespace velmo::test
