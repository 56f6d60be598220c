// What the sanitizers must overlook, because it lies in Open CASCADE.
extern "C" {
// Its arrays keep a pointer to the place where index 0 would be, outside the memory, which then looks lost.
const char* __lsan_default_suppressions() { return "leak:libTK\nleak:NCollection_\n"; }
// Its intersector frees an array as a single object. It also takes and frees large arrays all the time: always on new
// pages, that would be a fourth of a test's time.
const char* __asan_default_options() {
    return "alloc_dealloc_mismatch=0:quarantine_size_mb=32:allocator_release_to_os_interval_ms=-1";
}
const char* __lsan_default_options() { return "print_suppressions=0"; }
}
