// The dates of attributes as people read them.
#include "host/part/attribute_text.h"
#include <ctime>
#include <fmt/format.h>

namespace KYR::Attr {
// Shifts a stored time from universal to the machine's zone and writes a time as text; the text
// function does no shift itself, so a caller who wants local text converts first.
Time ToLocalTime(const Time& t) {
    std::tm parts{};
    parts.tm_year = t.year - 1900;
    parts.tm_mon = t.month - 1;
    parts.tm_mday = t.day;
    parts.tm_hour = t.hour;
    parts.tm_min = t.minute;
    parts.tm_sec = t.second;
    // timegm reads the fields as universal time; mktime would take them for local time already.
    const std::time_t moment = timegm(&parts);
    tzset();
    if (!localtime_r(&moment, &parts)) return t;
    return {parts.tm_year + 1900, parts.tm_mon + 1, parts.tm_mday, parts.tm_hour, parts.tm_min, parts.tm_sec};
}
std::string ToFormattedString(const Time& t) {
    return fmt::format("{:04}-{:02}-{:02} {:02}:{:02}:{:02}", t.year, t.month, t.day, t.hour, t.minute, t.second);
}
} // namespace KYR::Attr
