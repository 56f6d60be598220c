// The commands of the program. Each raises what went wrong.
#pragma once
#include "host/system/tag.h"
#include <filesystem>
#include <string>
#include <vector>

struct NewOptions {
    std::filesystem::path model, part;
    bool inch = false;
};
void make_part(const NewOptions&);

struct ShowOptions {
    bool faces = true, edges = false;
    std::string only; // a component, as "C3"; empty: all
};
void show_part(const std::filesystem::path&, const ShowOptions&);
void show(tag_t part, const ShowOptions& = {});

struct RunOptions {
    std::filesystem::path script;
    std::filesystem::path part;    // empty: the script opens or makes one
    std::vector<std::string> args; // for the script
    std::filesystem::path out, journal;
    std::vector<std::string> settings; // the options by which the site's rules come in, as "--defaults", "site.txt"
};
void run(const RunOptions&);
void take_settings_of_journal(const std::filesystem::path& script); // before the module is loaded
// As it was typed: it lies there, or is one of the program's own, perhaps without its ".js". Else the name itself.
std::filesystem::path find_script(const std::filesystem::path& typed);

// Of a class, as "FilletBuilder", or a script. A part of a name lists the classes that have it.
void help(const std::string& name);
std::string names_of_scripts(); // a paragraph; empty where they do not lie beside the program
