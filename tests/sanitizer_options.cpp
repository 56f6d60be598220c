// What the sanitizers must overlook, because it lies in Open CASCADE.
extern "C" {
// Its arrays keep a pointer to the place where index 0 would be, outside the memory, which then looks lost.
const char* __lsan_default_suppressions() { return "leak:libTK\nleak:NCollection_\n"; }
// Its intersector frees an array as a single object.
const char* __asan_default_options() { return "alloc_dealloc_mismatch=0"; }
const char* __lsan_default_options() { return "print_suppressions=0"; }
}
