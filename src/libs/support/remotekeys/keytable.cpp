#include "keytable.h"

#include <qnamespace.h>

namespace velmo {

namespace {

/// A remote flips this bit at each new press.
constexpr quint32 ToggleBit = 0x8000;

/// The first family of remotes sends the same keys from two addresses.
constexpr quint32 FirstAddress = 0x2590;
constexpr quint32 SecondAddress = 0x2890;

constexpr struct {
    quint32 code;
    Qt::Key key;
} Keys[] = {
    {0x2590762c, Qt::Key_Play},   {0x25907658, Qt::Key_Up},    {0x25907659, Qt::Key_Down},
    {0x2590765a, Qt::Key_Left},   {0x2590765b, Qt::Key_Right}, {0x2590765c, Qt::Key_Return},
    {0x25907683, Qt::Key_Escape}, {0x259076c8, Qt::Key_Home},  {0x259076c9, Qt::Key_F1},
    {0x259076ca, Qt::Key_F2},     {0x259076db, Qt::Key_Tab},

    {0x800f040d, Qt::Key_Home},   {0x800f040f, Qt::Key_Tab},   {0x800f0416, Qt::Key_Play},
    {0x800f0418, Qt::Key_Pause},  {0x800f041e, Qt::Key_Up},    {0x800f041f, Qt::Key_Down},
    {0x800f0420, Qt::Key_Left},   {0x800f0421, Qt::Key_Right}, {0x800f0422, Qt::Key_Return},
    {0x800f0423, Qt::Key_Escape},
};

} // namespace

std::optional<int> keyForCode(quint32 code)
{
    code &= ~ToggleBit;
    if (code >> 16 == SecondAddress)
        code = FirstAddress << 16 | (code & 0xffff);
    for (const auto &entry : Keys) {
        if (entry.code == code)
            return entry.key;
    }
    return std::nullopt;
}

} // namespace velmo
