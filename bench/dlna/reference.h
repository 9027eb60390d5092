#pragma once

/// Has GUPnP alone page through a container of the one server there is, without reading the entries.
/// Answers the seconds that this took, the search left out; 0 unless it has counted that many entries.
double secondsOfPlainPaging(const char *objectId, const char *filter, unsigned entries);
