// One line of a faults.h: the code, its name and its text. Whoever includes such a table gets `Fault::name`; the build
// reads all tables once more for the texts, so that no code has a name without a text. A line stands in the table of
// the folder that raises it. New errors of welds take the next free 3630xxx; tests/layers.sh tells when a code is
// taken.
#pragma once

#ifndef FAULT
#define FAULT(CODE, NAME, TEXT)                                                                                        \
    namespace Fault {                                                                                                  \
    inline constexpr int NAME = CODE;                                                                                  \
    }
#endif
