#include <QtGlobal>

// Without TZ the C library looks at the time zone's file at every reading of the local time, which log
// lines do all the time.
[[maybe_unused]] static const bool isSet = qEnvironmentVariableIsSet("TZ") || qputenv("TZ", ":/etc/localtime");
