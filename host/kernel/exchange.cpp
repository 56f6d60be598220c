// Asks the library of translators, which is loaded for the first file.
#include "host/kernel/exchange.h"
#include "host/kernel/translators/translators.h"
#include "host/system/library.h"

namespace {
LDR_Module* load(const char* name) {
    const std::filesystem::path file = KYR::System::LocateLibrary(name);
    if (file.empty())
        ERROR_raise(Fault::file_unusable, std::string(name) + ".so is missing: it belongs beside libhost.so");
    return new LDR_Module(file);
}
const BV_translators& translators() {
    constexpr char name[] = "libtranslators";
    [[maybe_unused]] static const LDR_Module* const library = load(name); // for good: what it uses can't be unloaded
    return *KYR::System::GetInterface<BV_translators>(name);
}
} // namespace

BV_model BV_STEP_read(const std::filesystem::path& file) { return translators().read_step(file); }
void BV_STEP_write(const std::filesystem::path& file, const BV_model& model) { translators().write_step(file, model); }
