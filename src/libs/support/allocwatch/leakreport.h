#pragma once

#include <cstdio>

struct tpdf_MallocInfo;

/// Writes a list of records, grouped by call stack, the group that holds the most bytes first.
void writeLeakReport(FILE *file, const tpdf_MallocInfo *records);
