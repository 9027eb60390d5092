#include <tunerdrive/mxl603api.h>
#include <tunerdrive/tvtunermxl603.h>

#include <nexus/gpio.h>
#include <support/logcapture.h>
#include <support/testing.h>

#include <map>

using namespace velmo;
using namespace velmo::test;

namespace {

/// Takes the place of the I2C channel, with a chip of plain registers that notes what is written to it.
struct {
    /// By 0x100 * page + register.
    std::map<int, uint8_t> registers;
    QStringList writes;
    int page = 0;
    int readPointer = 0;
    int lastAddress = 0;
    int openChannels = 0;
    int failingRegister = -1;
    bool refusesToOpen = false;
    int powerLine = -1;

    QString takeWrites() { return std::exchange(writes, {}).join(' '); }
} chip;

constexpr uint8_t address = 0x63;

void setPower(float dBm)
{
    const int reading = int(dBm * 4) & 0x3FF;
    chip.registers[0x1D] = reading & 0xFF;
    chip.registers[0x1E] = uint8_t(reading >> 8);
}

} // namespace

NEXUS_I2cHandle NEXUS_I2c_Open(unsigned channel, const NEXUS_I2cSettings *)
{
    if (channel != 1 || chip.refusesToOpen)
        return nullptr;
    ++chip.openChannels;
    return reinterpret_cast<NEXUS_I2cHandle>(&chip);
}

void NEXUS_I2c_Close(NEXUS_I2cHandle)
{
    --chip.openChannels;
}

NEXUS_Error NEXUS_I2c_Write(NEXUS_I2cHandle, uint16_t to, uint8_t reg, const uint8_t *data, size_t)
{
    chip.lastAddress = to;
    if ((reg == 0xFB ? *data : reg) == chip.failingRegister)
        return NEXUS_TIMEOUT;
    if (reg == 0xFB) {
        chip.readPointer = *data;
        return NEXUS_SUCCESS;
    }
    chip.writes << QString::asprintf("%02X=%02X", reg, *data);
    if (reg == 0)
        chip.page = *data;
    else
        chip.registers[chip.page << 8 | reg] = *data;
    return NEXUS_SUCCESS;
}

NEXUS_Error NEXUS_I2c_ReadNoAddr(NEXUS_I2cHandle, uint16_t, uint8_t *data, size_t)
{
    *data = chip.registers[chip.page << 8 | chip.readPointer];
    return NEXUS_SUCCESS;
}

NEXUS_Error NEXUS_Gpio_SetSettings(NEXUS_GpioHandle, const NEXUS_GpioSettings *settings)
{
    chip.powerLine = settings->value;
    return NEXUS_SUCCESS;
}

namespace {

TEST(Mxl603, InitTakesTheChipFromResetToAtsc)
{
    ASSERT_TRUE(TvTunerMxl603(1).init());
    EXPECT_EQ(chip.lastAddress, 0x60);
    const QString writes = chip.takeWrites();
    EXPECT_THAT(
        writes.toStdString(),
        testing::MatchesRegex("FF=00 14=13 .* 58=81 00=01 62=02 00=00 00=01 31=D0 00=00 01=89 02=00 04=02 "
                              "05=29 08=01 09=42 5E=00 0C=00 13=04 53=FE .* D9=04 5A=F9 5B=18 5C=F1 "
                              "EA=0D DC=44 03=00 03=01"));
    EXPECT_EQ(chip.openChannels, 0);
}

TEST(Mxl603, TuneWritesBandFrequencyAndStart)
{
    TvTunerMxl603 tuner(0);
    ASSERT_TRUE(tuner.init());
    chip.takeWrites();

    EXPECT_TRUE(tuner.tune(TvTunerMxl603::Vsb, 533'000'000, 6'000'000));
    EXPECT_EQ(chip.takeWrites(),
              "12=00 7C=1F 00=01 31=81 00=00 0F=20 10=40 11=85 0B=01 00=01 00=00 00=01 60=37 "
              "5F=37 00=00 B6=40 12=01 B6=40");

    chip.registers[0x196] = 0x10;
    EXPECT_TRUE(tuner.tune(TvTunerMxl603::Qam, 700'000'000, 8'000'000));
    EXPECT_EQ(chip.takeWrites(),
              "12=00 7C=9F 00=01 31=D1 00=00 0F=02 10=00 11=AF 0B=01 00=01 00=00 00=01 60=0E "
              "5F=0E 00=00 B6=0E 12=01 B6=4E");

    EXPECT_FALSE(tuner.tune(TvTunerMxl603::Vsb, 57'000'000, 5'000'000));
    EXPECT_TRUE(tuner.tuned(700'000'000));
    EXPECT_FALSE(tuner.tuned(57'000'000));
    EXPECT_EQ(chip.openChannels, 0);
}

TEST(Mxl603, ASignalIsMoreThanMinus90dBm)
{
    TvTunerMxl603 tuner(0);
    ASSERT_TRUE(tuner.init());
    ASSERT_TRUE(tuner.tune(TvTunerMxl603::Vsb, 57'000'000, 6'000'000));
    for (const float dBm : {-128.0f, -90.0f, -89.75f, -0.25f, 90.0f}) {
        setPower(dBm);
        tuner.monitor();
        EXPECT_EQ(tuner.rxPower(), dBm);
        EXPECT_EQ(tuner.tuned(57'000'000), dBm > -90) << dBm;
    }

    chip.failingRegister = 0x1E;
    tuner.monitor();
    EXPECT_EQ(tuner.rxPower(), 0);
    EXPECT_FALSE(tuner.tuned(57'000'000));
}

TEST(Mxl603, AFailureIsLoggedAndLeavesTheChannelClosed)
{
    const LogCapture log;
    TvTunerMxl603 third(2);
    EXPECT_FALSE(third.init());
    EXPECT_FALSE(third.tune(TvTunerMxl603::Vsb, 57'000'000, 6'000'000));
    EXPECT_TRUE(log.contains("ERRROR - invalid tuner id 2"));
    EXPECT_EQ(chip.takeWrites(), "");

    chip.failingRegister = 0x01;
    EXPECT_FALSE(TvTunerMxl603(0).init());
    EXPECT_TRUE(log.contains("Error! MxLWare603_API_CfgDevXtal failed"));
    EXPECT_TRUE(chip.takeWrites().endsWith("02=00"));
    EXPECT_EQ(chip.openChannels, 0);

    chip.refusesToOpen = true;
    EXPECT_FALSE(TvTunerMxl603(0).init());
    EXPECT_TRUE(log.contains("ERROR - failed to start I2C, error 4294967295"));
}

TEST(Mxl603, DriverCalls)
{
    static const MxL603RegisterEntry field{0x0A, 0x03, 0x06};
    static const MxL603RegisterEntry table[] = {
        {0x20, 0x0F, 0x01}, {0x77, 0xFF, 0x02}, {0x21, 0xFF, 0x03}, {}};
    const struct {
        const char *name;
        std::function<MxL603Status()> call;
        int status;
        const char *writes;
    } cases[] = {
        {"field", [] { return MxL603_Ctrl_WriteRegField(address, &field); }, 0, "0A=FE"},
        {"a table stops at a failure", [] { return MxL603_Ctrl_ProgramRegisters(address, table); }, 1,
         "20=F1"},
        {"power on", [] { return MxLWare603_API_CfgDevPowerMode(address, 1); }, 0, "0B=01 12=01"},
        {"power off", [] { return MxLWare603_API_CfgDevPowerMode(address, 2); }, 0, "12=00 0B=00"},
        {"no such power mode", [] { return MxLWare603_API_CfgDevPowerMode(address, 3); }, 4, ""},
        {"output low", [] { return MxLWare603_API_CfgDevGPO(address, 0); }, 0, "0A=FD"},
        {"output released", [] { return MxLWare603_API_CfgDevGPO(address, 2); }, 0, "0A=FE"},
        {"loop-through", [] { return MxLWare603_API_CfgTunerLoopThrough(address, 1); }, 0,
         "00=01 96=10 00=00"},
        {"manual IF",
         [] {
             return MxLWare603_API_CfgTunerIFOutParam(address, {0, 1, 1, 5, 44'000});
         },
         0, "04=FF 06=84 07=06 05=E5"},
        {"tune stopped",
         [] {
             return MxLWare603_API_CfgTunerChanTune(address, {1, 0, 0, 0, 0});
         },
         0, "12=00"},
        {"no place for the answer", [] { return MxLWare603_API_ReqTunerRxPower(address, nullptr); }, 4, ""},
        {"unknown chip", [] { return MxLWare603_API_CfgDevSoftReset(0x61); }, 8, ""},
        {"closed channel", [] { return MxLWare603_API_CfgDevSoftReset(0x60); }, 1, ""},
    };
    ASSERT_EQ(MxLWare603_AcquireI2c(0), 0);
    chip.failingRegister = 0x77;
    for (const auto &each : cases) {
        chip.registers = {{0x04, 0xFF}, {0x0A, 0xFF}, {0x20, 0xFF}};
        EXPECT_EQ(each.call(), each.status) << each.name;
        EXPECT_EQ(chip.takeWrites(), each.writes) << each.name;
    }

    EXPECT_EQ(MxLWare603_API_CfgTunerMode(address, {MxL603ModeQam, 2, 35'250, 9}), 4);
    EXPECT_TRUE(chip.takeWrites().endsWith("DC=1C 5A=D9 5B=16 EA=00"));

    uint32_t output = 0;
    MxLWare603_API_CfgDevGPO(address, 1);
    EXPECT_EQ(MxLWare603_API_ReqDevGPOStatus(address, &output), 0);
    EXPECT_EQ(output, 1u);

    MxLWare603_gpioSetPower(1);
    EXPECT_EQ(chip.powerLine, 1);
    MxLWare603_gpioSetPower(2);
    EXPECT_EQ(chip.powerLine, 0);
}

} // namespace
