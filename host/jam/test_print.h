// Test output: the state of automation objects as XML, to be compared with an expected text.
#pragma once
#include "host/jam/types.h"
#include <iosfwd>
#include <set>

namespace KYR::JAM {
void test_print(tag_t, const char* name = nullptr); // every printed property, class by class; with a name in a frame
void JAM_test_set_output(std::ostream&);            // standard output until then

void JAM_test_print_tag_start(tag_t, const std::string& name, int type = 0);
void JAM_test_print_tag_end();
void JAM_test_print_method_start(const std::string& name);
void JAM_test_print_method_end(const std::string& name);
void JAM_test_print_error(const std::string& name, int code);
// Print types: 0 a result, 1 an output, 2 a field. A tolerance tells the comparison how far a number may be off.
void JAM_test_print_param(const std::string& name, const Value&, int type = 0, double tolerance = 0,
                          bool absolute = true);
void JAM_test_print_param_enum(const std::string& name, const std::string& member, int type = 0);

struct Autotest {
    static bool APIPrintEnabled(std::string_view cls) { return !silent.contains(cls); }
    static inline std::set<std::string, std::less<>> silent; // classes that print only their frame
    static inline int m_subobjectNesting = 0;                // 1: sub-objects are printed inside of their owner
    static inline int m_objectDetails = 0;                   // 1: an object is printed with its identifier
};
} // namespace KYR::JAM
