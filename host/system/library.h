// Libraries that find each other by name: published interfaces, initializers, and loading a module.
#pragma once
#include <filesystem>
#include <string>
#include <string_view>
#include <typeinfo>

namespace KYR::System {
// "KYR::Ann::IWeldAnnUtils" for that interface.
std::string TypeName(const std::type_info&);

// Publishes an implementation under the name of its interface, for the library that holds this object, as long as the
// object lives: define it at file scope. With a prefix, one library can publish several implementations of an
// interface. A library that takes the place of another publishes under that one's name.
class LibraryCallbackRegistrant {
  public:
    template <class I>
    explicit LibraryCallbackRegistrant(I* implementation, std::string_view prefix = {}, std::string_view library = {})
        : LibraryCallbackRegistrant(typeid(I), implementation, prefix, library) {}
    ~LibraryCallbackRegistrant();
    LibraryCallbackRegistrant(const LibraryCallbackRegistrant&) = delete;

  private:
    LibraryCallbackRegistrant(const std::type_info& type, void* implementation, std::string_view prefix,
                              std::string_view library);
    std::string m_key;
};
void* FindInterface(std::string_view library, const std::type_info& type, std::string_view prefix);
template <class I> I* GetInterface(std::string_view library, std::string_view prefix = {}) { // null: not published
    return static_cast<I*>(FindInterface(library, typeid(I), prefix));
}

// Runs once after its library was loaded. What it throws is logged, and the library stays.
class LibraryInitializer {
  public:
    explicit LibraryInitializer(void (*)());
    ~LibraryInitializer();
    LibraryInitializer(const LibraryInitializer&) = delete;

  private:
    void (*m_run)();
};
void InitializeLibraries(); // those that have not run yet

// Empty when there is none.
std::filesystem::path LocateLibrary(std::string_view name);      // "libseam": beside the host's own library
std::filesystem::path LocateKitDirectory(std::string_view name); // "kyweld": the directory that KYWELD_DIR names
std::string EnvironmentVariable(std::string_view name);
} // namespace KYR::System

// A loaded module. Close all parts before it goes: their objects and undo records hold code of the module.
class LDR_Module {
  public:
    explicit LDR_Module(const std::filesystem::path&);
    ~LDR_Module();
    LDR_Module(const LDR_Module&) = delete;
    void* symbol(const char* name) const; // null: not in it

  private:
    void* m_handle;
};

// Runs a site's own code: an entry `extern "C" int qdsta()` of its library, and answers what that does;
// Fault::file_unusable when library or entry is not there. The library stays loaded, since the entry may have left
// handlers behind.
int RunUserFunction(const std::string& library, const char* entry = "qdsta");

std::string ENV_expand_name(std::string); // replaces $NAME and ${NAME}; unknown names stay as they are
