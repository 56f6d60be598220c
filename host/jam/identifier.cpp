// Names objects by the numbers that they keep for ever, and finds them again.
#include "host/jam/identifier.h"
#include "host/jam/manager.h"
#include "host/om/saving.h"
#include "host/part/body.h"
#include "host/part/in_part.h"
#include "host/part/measure.h"
#include "host/part/names.h"
#include "host/part/occurrence.h"
#include "host/system/utf8.h"
#include <algorithm>
#include <charconv>
#include <cstdio>

namespace KYR::JAM {
// Turns objects into texts such as "C5/C7/O12" and finds the objects again. A name may begin with
// a file name and a colon, then come component steps, the number of the object in its part, and
// for a piece of a body a text from the hooks below. Naming and finding must agree on this format,
// so a change to one needs the same change in the other. A description of class and user name can
// go with a name, and helps to find an object whose number has changed. The hooks are shared by
// the whole program and set by constructing a PieceNames.
static PieceNames::Name name_of_piece = nullptr;
static PieceNames::Find find_piece = nullptr;
static PieceNames::Makers makers_of_piece = nullptr;
PieceNames::PieceNames(Name name, Find find, Makers makers) {
    name_of_piece = name;
    find_piece = find;
    makers_of_piece = makers;
}

// ---- naming -------------------------------------------------------------------------------------------------------

static std::string file_name(tag_t part) {
    // The bare file name serves unless another loaded part has the same one in a different folder;
    // then the full path tells them apart. The answer so depends on what is loaded at the moment.
    const std::filesystem::path file = PART_ask_filename_of_part(part);
    for (const tag_t other : PART_ask_all_loaded())
        if (other != part && std::filesystem::path(PART_ask_filename_of_part(other)).filename() == file.filename())
            return file.string();
    return file.filename().string();
}
static std::string prefix(tag_t part) { return part == CONTEXT_ask_users_part() ? "" : file_name(part) + ":"; }

// An empty text is a valid answer and means the part itself; no value means that there is no
// lasting name. Callers must test the optional, not the text.
static std::optional<std::string> within_part(const OM::Object& o) {
    const tag_t t = o.ask_tag();
    if (t == o.ask_part()) return "";
    if (dynamic_cast<const BODY_PIECE*>(&o)) {
        const OM::Object* body = OM::find(ES_solid_ask_body(t));
        const std::string name = body && name_of_piece ? name_of_piece(t) : "";
        if (name.empty()) return {};
        return *within_part(*body) + "/" + name;
    }
    // Asking for a number draws one, which would change those of later objects.
    if (!o.ask_part() || o.ask_class().is_transient() || o.ask_class().kind & OM::handle) return {};
    return "O" + std::to_string(OM::ask_number(t));
}

// The root occurrence has no instance and is "C0". It is left out of longer paths, because finding
// starts at the root anyway: a child of the root is "C5", and a child of that one "C5/C7". Only
// the topmost step carries the file name.
static std::string component(tag_t part_occ) {
    const tag_t instance = OCC_ask_instance(part_occ);
    if (!instance) return prefix(PART_ask_part_of_object(part_occ)) + "C0";
    const auto* occ = OM::find_as<PartOccurrence>(part_occ);
    const PartOccurrence* parent = occ->ask_parent();
    const bool top = !parent || !parent->ask_parent();
    return (top ? prefix(PART_ask_part_of_object(part_occ)) : component(parent->ask_tag()) + "/") + "C" +
           std::to_string(OM::ask_number(instance));
}

std::optional<std::string> try_identifier(tag_t t) {
    const OM::Object* o = OM::find(t);
    if (!o) return {};
    if (OCC_is_part_occurrence(t)) return component(t);
    if (OCC_is_occurrence(t)) {
        const OM::Object* prototype = OM::find(OCC_ask_prototype_of_occ(t));
        const auto name = prototype ? within_part(*prototype) : std::nullopt;
        if (!name) return {};
        // The object's number counts within its prototype's part, so the component path goes
        // before it: "C5" and "O12" give "C5/O12".
        return component(OCC_ask_part_occurrence(t)) + "/" + *name;
    }
    const auto name = within_part(*o);
    if (!name) return {};
    // The user's own part gets an empty name and another part "x.prt:"; find_identifier turns both
    // back into the part.
    return prefix(o->ask_part()) + *name;
}
std::string ask_identifier(tag_t t) {
    if (auto name = try_identifier(t)) return *name;
    ERROR_raise(Fault::wrong_argument, "The object has no name that would last");
}

// Faces of holes come first in some parts, and so push the others on.
static std::string describe_face(tag_t face) {
    // The order must match the numbers that ES_ask_kind_of_face answers, as they index this array.
    constexpr const char* kinds[] = {"flat", "cylindrical", "conical", "spherical", "toroidal", "free-form"};
    return ES_solid_is_a_face(face) && PX_ask_ptag_of_ky_eid(face) != BV_ENTITY_null
               ? std::string(kinds[static_cast<int>(ES_ask_kind_of_face(face))]) + " face"
               : "";
}
std::string describe_numbered(tag_t t) {
    const tag_t own = OCC_is_occurrence(t) && !OCC_is_part_occurrence(t) ? OCC_ask_prototype_of_occ(t) : t;
    const OM::Object* o = OM::find(own);
    if (dynamic_cast<const BODY_PIECE*>(o)) return describe_face(own);
    const Class* c = class_of(t);
    if (!o || !c || own == o->ask_part() || OCC_is_part_occurrence(t)) return {};
    // "QVOpen.Weld.FilletBuilder" gives "FilletBuilder"; a name without a dot stays whole, since
    // npos + 1 is 0.
    std::string out = c->name.substr(c->name.rfind('.') + 1);
    const bool goes_by_name = is_a(c, "QVOpen.Features.Feature") || is_a(c, "QVOpen.Curve");
    if (const std::string name = OCC_ask_user_name(own); goes_by_name && !name.empty())
        out += " " + name; // plates that are otherwise alike often have other names
    return out;
}
// Joints are called after their part: in another one "WeldJoint plate_3" is "WeldJoint deck_3". Of plates the whole
// name counts.
static std::string without_part(const std::string& what) {
    const auto space = what.find(' '), end = what.find_last_not_of("0123456789");
    // In "WeldJoint plate_3" the last character that is no digit is the underscore, so "WeldJoint
    // _3" remains. Without digits at the end, or without an underscore before them, the text stays
    // whole.
    const bool is_numbered = space != what.npos && end > space && end + 1 < what.size() && what[end] == '_';
    return is_numbered && !what.starts_with("Feature ") ? what.substr(0, space + 1) + what.substr(end) : what;
}
bool is_described(tag_t t, const std::string& what) {
    const std::string here = describe_numbered(t);
    return without_part(here) == without_part(what) ||
           (what == "Curve" && here.starts_with("Curve ")); // older journals
}
bool is_new(tag_t t) {
    if (OCC_is_part_occurrence(t)) {
        const tag_t instance = OCC_ask_instance(t);
        return !OM::is_from_file(instance ? instance : OCC_ask_prototype_of_occ(t));
    }
    if (OCC_is_occurrence(t)) return is_new(OCC_ask_part_occurrence(t)) || is_new(OCC_ask_prototype_of_occ(t));
    if (!OM::find_as<BODY_PIECE>(t)) return !OM::is_from_file(t);
    // A piece of a body from a file is still new when one of its makers is. Without the hook this
    // can't be told, and the piece counts as new.
    return !makers_of_piece || is_new(ES_solid_ask_body(t)) || std::ranges::any_of(makers_of_piece(t), is_new);
}
// Unlike is_new, asks only about the number after "O": for a piece that of its body, for an
// occurrence that of its prototype, whatever the age of the component.
bool has_new_number(tag_t t) {
    const tag_t own = OCC_is_occurrence(t) && !OCC_is_part_occurrence(t) ? OCC_ask_prototype_of_occ(t) : t;
    const OM::Object* o = OM::find(own);
    return o && own != o->ask_part() && is_new(OM::find_as<BODY_PIECE>(own) ? ES_solid_ask_body(own) : own);
}

// ---- finding ------------------------------------------------------------------------------------------------------

static tag_t find_part(std::string_view name) {
    for (const tag_t part : PART_ask_all_loaded())
        if (file_name(part) == name) return part;
    return 0;
}
// Takes "O12" or "O12/" from the front of a name and answers 12.
static std::optional<std::uint32_t> take_step(std::string_view& name, char kind) {
    std::uint32_t n = 0;
    if (name.empty() || name[0] != kind) return {};
    const char* const end = name.data() + name.size();
    const auto [stop, error] = std::from_chars(name.data() + 1, end, n);
    // Refuses a number that is too large, one followed by anything but a slash, and a slash with
    // nothing after it; the name is then left untouched.
    if (error != std::errc{} || (stop != end && (*stop != '/' || stop + 1 == end))) return {};
    // The slash goes too: "O12/x" leaves "x". For "O12" alone the sum is 4, one past the end, and
    // is held to the size, 3.
    name.remove_prefix(std::min<std::size_t>(stop + 1 - name.data(), name.size()));
    return n;
}
static tag_t find_component(tag_t part_occ, std::uint32_t number) {
    // The counterpart of "C0".
    if (number == 0) return part_occ;
    for (const tag_t child : OCC_ask_children_of_part_occ(part_occ))
        if (OM::ask_number(OCC_ask_instance(child)) == number) return child;
    return 0;
}

// The only object of the part that is described so, if need be but for the name of its part; 0 for a description
// without a name, such as "Body".
static tag_t find_described(tag_t part, const std::string& what) {
    if (what.find(' ') == what.npos) return 0;
    std::vector<tag_t> same, alike;
    for (const auto* o : OM::objects_of<OM::TaggedObject>(part)) {
        const tag_t t = o->ask_tag();
        // The whole curve of a joint sleeps, and has the name of its segment.
        if (OM::UserObjectName::Get(t).empty() || RM_ask_sleep_state(t) || !is_described(t, what)) continue;
        alike.push_back(t);
        if (describe_numbered(t) == what) same.push_back(t);
    }
    // Exact matches win over looser ones. Two candidates of the deciding kind give 0, as nothing
    // tells which is meant.
    const std::vector<tag_t>& found = same.empty() ? alike : same;
    return found.size() == 1 ? found[0] : 0;
}

tag_t find_identifier(std::string_view name, const std::string& what) {
    tag_t part = CONTEXT_ask_users_part(), part_occ = 0;
    // The last colon ends the file name, so a path may itself hold colons.
    if (const auto colon = name.rfind(':'); colon != name.npos) {
        part = find_part(name.substr(0, colon));
        name.remove_prefix(colon + 1);
    }
    if (!part || name.empty()) return part;

    while (const auto component = take_step(name, 'C')) {
        // The first step starts at the root and each later one at the component just found.
        part_occ = find_component(part_occ ? part_occ : OCC_ask_root_of_occ_part(part), *component);
        if (!part_occ) return 0;
    }
    if (part_occ && name.empty()) return part_occ;
    // From here on numbers are those of the component's own part.
    if (part_occ) part = OCC_ask_prototype_of_occ(part_occ);

    const auto number = take_step(name, 'O');
    tag_t found = number ? OM::of_number(part, *number) : 0;
    // The description matters only for a whole object, not for a piece. When the number leads
    // nowhere or to something described differently, a single match by description replaces it;
    // otherwise the object with that number stays the answer.
    if (number && name.empty() && !what.empty() && (!found || describe_numbered(found) != what))
        if (const tag_t renumbered = find_described(part, what)) found = renumbered;
    if (found && !name.empty()) found = find_piece && OM::find_as<BREF>(found) ? find_piece(found, name) : 0;
    // What was found lies in the prototype; the caller wants its occurrence in the component.
    return found && part_occ ? OCC_establish_occurrence(part_occ, found) : found;
}

std::string quoted(const std::string& s) {
    std::string out = "\"";
    // Utf8::next moves i past the character that it reads.
    for (std::size_t i = 0; i < s.size();) {
        const char32_t c = Utf8::next(s, i);
        if (c == '"' || c == '\\')
            (out += '\\') += static_cast<char>(c);
        else if (c == '\n')
            out += "\\n";
        else if (c < 0x20 || c == 0x7F || c == 0x2028 || c == 0x2029 || c == Utf8::invalid) {
            char code[12];
            std::snprintf(code, sizeof code, "\\u%04x", c == Utf8::invalid ? 0xFFFDu : static_cast<unsigned>(c));
            out += code;
        } else
            Utf8::append(out, c);
    }
    return out + "\"";
}
} // namespace KYR::JAM
