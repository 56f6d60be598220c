// Published interfaces, initializers, and modules that are loaded and unloaded while the program runs.
#include "host/system/library.h"
#include "host/system/error.h"
#include "host/system/lasting.h"
#include <cstdlib>
#include <cxxabi.h>
#include <dlfcn.h>
#include <map>
#include <utility>
#include <vector>

namespace fs = std::filesystem;

namespace KYR::System {
namespace {
struct Initializer {
    void (*run)();
    bool done;
};
// Never destroyed: libraries withdraw their registrations while the program ends, in an order that nobody controls.
struct Registry {
    std::map<std::string, void*> interfaces;
    std::vector<Initializer> initializers;
};
Lasting<Registry> registry;

fs::path file_that_holds(const void* address) {
    Dl_info info{};
    return dladdr(address, &info) && info.dli_fname ? fs::path(info.dli_fname) : fs::path{};
}
std::string key_of(std::string_view library, std::string_view prefix, const std::string& type) {
    std::string key(library);
    key += '/';
    if (!prefix.empty()) (key += prefix) += '#';
    return key + type;
}
} // namespace

std::string TypeName(const std::type_info& type) {
    int status = 0;
    char* const text = abi::__cxa_demangle(type.name(), nullptr, nullptr, &status);
    std::string name = text ? text : type.name();
    std::free(text);
    return name;
}

LibraryCallbackRegistrant::LibraryCallbackRegistrant(const std::type_info& type, void* implementation,
                                                     std::string_view prefix, std::string_view library)
    : m_key(key_of(library.empty() ? file_that_holds(this).stem().string() : std::string(library), prefix,
                   TypeName(type))) {
    registry().interfaces[m_key] = implementation;
}
LibraryCallbackRegistrant::~LibraryCallbackRegistrant() { registry().interfaces.erase(m_key); }

void* FindInterface(std::string_view library, const std::type_info& type, std::string_view prefix) {
    const auto& interfaces = registry().interfaces;
    const auto i = interfaces.find(key_of(library, prefix, TypeName(type)));
    return i == interfaces.end() ? nullptr : i->second;
}

LibraryInitializer::LibraryInitializer(void (*run)()) : m_run(run) { registry().initializers.push_back({run, false}); }
LibraryInitializer::~LibraryInitializer() {
    std::erase_if(registry().initializers, [this](const Initializer& i) { return i.run == m_run; });
}

void InitializeLibraries() {
    auto& all = registry().initializers;
    for (std::size_t i = 0; i < all.size(); ++i) { // by index: an initializer may load another library
        if (std::exchange(all[i].done, true)) continue;
        try {
            all[i].run();
        } catch (...) { // the library works on with what was set up before
            ERROR_acknowledge();
        }
    }
}

fs::path LocateLibrary(std::string_view name) {
    static const char here = 0;
    fs::path file = file_that_holds(&here).parent_path() / name;
    if (file.extension() != ".so") file += ".so";
    return fs::is_regular_file(file) ? file : fs::path{};
}

fs::path LocateKitDirectory(std::string_view name) {
    std::string variable;
    for (const char c : name) variable += static_cast<char>(c >= 'a' && c <= 'z' ? c - 'a' + 'A' : c);
    const fs::path directory = EnvironmentVariable(variable + "_DIR");
    std::error_code unreadable;
    return fs::is_directory(directory, unreadable) ? directory : fs::path{};
}

std::string EnvironmentVariable(std::string_view name) {
    const char* const value = std::getenv(std::string(name).c_str());
    return value ? value : "";
}
} // namespace KYR::System

LDR_Module::LDR_Module(const fs::path& file) : m_handle(dlopen(file.c_str(), RTLD_NOW | RTLD_LOCAL)) {
    if (!m_handle) {
        const char* const why = dlerror();
        ERROR_raise(Fault::file_unusable, "Library " + file.string() + " cannot be loaded: " + (why ? why : ""));
    }
    KYR::System::InitializeLibraries();
}
LDR_Module::~LDR_Module() { dlclose(m_handle); }
void* LDR_Module::symbol(const char* name) const { return dlsym(m_handle, name); }

int RunUserFunction(const std::string& library, const char* entry) {
    void* const loaded = dlopen(library.c_str(), RTLD_NOW | RTLD_LOCAL | RTLD_NODELETE);
    const auto run = reinterpret_cast<int (*)()>(loaded ? dlsym(loaded, entry) : nullptr);
    return run ? run() : Fault::file_unusable;
}

std::string ENV_expand_name(std::string text) {
    const auto is_letter = [](char c) {
        return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_';
    };
    std::string out;
    for (std::size_t i = 0; i < text.size();) {
        std::size_t begin = i + 1, end, next;
        if (text[i] == '$' && begin < text.size() && text[begin] == '{') {
            end = text.find('}', ++begin);
            next = end == text.npos ? end : end + 1;
        } else {
            for (end = begin; end < text.size() && is_letter(text[end]);) ++end;
            next = end;
        }
        const char* value = nullptr;
        if (text[i] == '$' && end != text.npos && end > begin)
            value = std::getenv(text.substr(begin, end - begin).c_str());
        if (value) {
            out += value;
            i = next;
        } else
            out += text[i++];
    }
    return out;
}
