// Part files: one SQLite database each, sealed with a sum over its bytes. It is made in memory and takes the place of
// the old file as a whole, so that no failure harms what is there.
#pragma once
#include "host/om/value.h"
#include <filesystem>
#include <functional>
#include <string>

// A part is an object too, and owns itself: its own attributes are stored with the rest.
void OM_new_part(KYR::OM::Object& part, std::string uid = {}); // an empty uid: a new one is made
// 3065080 when it cannot be written. Gives the other parts that it refers to by names which their own files do not know
// yet: those are to be saved too, or the references lead nowhere when all is loaded again.
std::vector<tag_t> OM_save_part(tag_t part, const std::filesystem::path&);
// 202, 203, 3065080; nothing is left of a part that cannot be read. The files beside a copy may still call it by the
// uid of its original elsewhere: among the parts `beside` their copies are meant.
tag_t OM_load_part(const std::filesystem::path&, const std::vector<tag_t>& beside = {});
// Whether uids that mean one of these parts, in a file beside them, would lead to an original elsewhere.
bool OM_are_taken_for_originals(const std::vector<tag_t>& beside);
void OM_close_part(tag_t part); // its objects become stubs for the other parts; all undo marks go
std::string OM_ask_part_uid(tag_t part);
bool OM_is_part_modified(tag_t part); // since it was loaded, or since the flag was taken away
void OM_set_part_modified(tag_t part, bool);
void OM_set_part_uid(tag_t part, std::string uid); // a copy under another name is another part
std::string OM_ask_uid_in_file(const std::filesystem::path&);
void OM_part_from_original(tag_t part); // a copy that was just loaded; its own file doesn't know the new uid yet

// How the kernel's bodies get into the file. Members refer to bodies, faces and edges alike; each is stored as a body
// and a place in it.
struct OM_body_codec {
    struct Place {
        BV_ENTITY_t body;
        std::uint32_t place; // 0 = the body itself
    };
    virtual ~OM_body_codec() = default;
    virtual Place place_of(BV_ENTITY_t) = 0; // a null body for a dead entity
    virtual BV_ENTITY_t at(BV_ENTITY_t body, std::uint32_t place) = 0;
    // `tag` is called for every tag that the body's attributes hold; on reading, its result replaces the tag.
    virtual std::string write(BV_ENTITY_t body, const std::function<void(tag_t)>& tag) = 0;
    virtual void start_part() {} // the bodies read from now on come from one file and know each other
    virtual BV_ENTITY_t read(std::string_view data, const std::function<tag_t(tag_t)>& tag) = 0;
    virtual void check(std::string_view data) = 0; // raises 202 for a damaged one; makes nothing
    virtual void discard(BV_ENTITY_t body) = 0;    // a body of a part that could not be loaded, or was closed
};
void OM_set_body_codec(OM_body_codec*);
