// Each benchmark is named after the cell that it fills in the table of `make bench`: KIND/kernel is what the kernel
// alone takes for a weld, if it has a body, KIND/builder the whole way through its builder, and KIND/N one among N.
#pragma once
#include <benchmark/benchmark.h>

inline void few_to_many(benchmark::internal::Benchmark* b) { // the time for one must not grow with their number
    b->Arg(10)->Arg(1000)->Iterations(1)->Unit(benchmark::kMillisecond);
}
