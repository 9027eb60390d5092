#pragma once

/// 1, or 0 when the text and its terminator don't fit, or -1 when the data is null.
int base64_encode(const void *data, unsigned length, char *out, unsigned outSize);
/// 0, or -1 when the text is not Base64. Padding gives zeros; what doesn't fit is dropped.
int base64_decode(const char *text, unsigned length, unsigned char *out, unsigned outSize);
