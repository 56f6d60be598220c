// Lists a part: components, bodies and their faces, curves and welds, each under the name that scripts use.
#include "app/commands.h"
#include "host/feature/bref.h"
#include "host/feature/categories.h"
#include "host/feature/facts.h"
#include "host/feature/fset.h"
#include "host/feature/notes.h"
#include "host/geometry/curve.h"
#include "host/jam/identifier.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "host/om/update.h"
#include "host/part/attribute_text.h"
#include "host/part/entity_type.h"
#include "host/part/in_part.h"
#include "host/part/measure.h"
#include "host/part/names.h"
#include "host/part/stand_in.h"
#include "host/pdm/contents.h"
#include "host/system/text.h"
#include "host/weld/weldsym.h"
#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <fmt/format.h>

namespace Annot = KYR::Annot;
using KYR::JAM::ask_identifier;

namespace {
// The last layer that is_shown() lets through: what lies on layer 256 is listed, what lies on 257
// is not.
constexpr int last_user_layer = 256;

// A name may hold anything, and yet stays in its line.
template <class... Values> void print_line(fmt::format_string<Values...> format, Values&&... values) {
    // The line end is looked for in the format, not in the finished text, so a newline that comes
    // from a value goes through STR_visible like the rest. A format without one leaves the line
    // open, and weld(), design() and annotations() build their lines from such pieces.
    const fmt::string_view text = format;
    // Used below as a number too: 1 cuts the newline off before STR_visible sees it, 0 cuts
    // nothing. The size is tested first, as an empty format has no last character.
    const std::size_t end = text.size() && text[text.size() - 1] == '\n';
    const std::string line = fmt::format(format, std::forward<Values>(values)...);
    fmt::print("{}{}", STR_visible({line.data(), line.size() - end}), end ? "\n" : "");
}

// A group takes the category of its first member that has one, and groups within groups are
// searched the same way. If no member has one, the group's own parms decide, as for a single
// feature.
const char* category_of(const FEATURE_RECORD& f) { // null: it is not listed
    for (const FEATURE_RECORD* member :
         FSET_frec_is_a_group(&f) ? FSET_ask_group_members(f) : std::vector<FEATURE_RECORD*>{})
        if (const char* category = category_of(*member)) return category; // its links have none
    // A feature may have no parms, and counts as category 0 then.
    switch (f.GetParms() ? f.GetParms()->ask_category() : 0) {
    case FeatureCategory::weld:
        return "weld";
    case FeatureCategory::datum:
        return "datum";
    case FeatureCategory::measurement:
        return "measurement";
    default:
        return nullptr;
    }
}

double rounded(double v) { // no "-0", and no digits below what the geometry can tell apart
    // Four decimals: 12.34567 becomes 12.3457.
    const double r = std::round(v * 1e4) / 1e4;
    // Negative zero equals 0, so this test catches it: -0.00004 is rounded to -0 above and leaves
    // here as plain 0.
    return r == 0 ? 0 : r;
}
// With six digits that count, and written out: a large plate has millions of cubic millimetres.
std::string amount(double v) { return fmt::format("{}", std::strtod(fmt::format("{:.6g}", v).c_str(), nullptr)); }
std::string text(const Point3& p) { return fmt::format("{} {} {}", rounded(p.x), rounded(p.y), rounded(p.z)); }
std::string text(const Vector3& v) { return text(Point3{v.x, v.y, v.z}); }
// An alternative that is not tested here gives an empty text, and design() leaves out a property
// whose text is empty.
std::string text(const KYR::Attr::Value& v) {
    if (const auto* s = std::get_if<std::string>(&v)) return *s;
    if (const auto* n = std::get_if<int>(&v)) return std::to_string(*n);
    // Cut twice, to four decimals and then to six digits: 1234567.8 passes the first unchanged,
    // becomes 1.23457e+06 in amount() and is written as 1234570.
    if (const auto* r = std::get_if<double>(&v)) return amount(rounded(*r));
    if (const auto* b = std::get_if<bool>(&v)) return *b ? "true" : "false";
    if (const auto* t = std::get_if<KYR::Attr::Time>(&v)) return KYR::Attr::ToFormattedString(*t);
    return {};
}

std::string text(const Annot::Plane& p) {
    // Indexed by the number of the PlaneMethod, so the order has to follow that enumeration. A
    // method that is added there needs a name here, or the index runs past the end.
    constexpr const char* names[] = {"XY", "XZ", "YZ", "model view"};
    return p.method == Annot::PlaneMethod::CoordinateSystem ? "normal " + text(p.axes.z)
                                                            : names[static_cast<int>(p.method)];
}
// Member 0 is passed over, so a value of 0 finds no name and gives an empty text. A found one
// starts with two spaces, by which the pieces can be joined without separators.
template <class E> std::string named(const char* label, E value) { // nothing for None
    for (const auto& [name, number] : KYR::JAM::EnumOf<E>::enumeration.members)
        if (number && number == static_cast<int>(value)) return fmt::format("  {} {}", label, name);
    return {};
}
std::string text(const Annot::SymbolContent& c) {
    std::string out = named("sign", c.arrowSide) + named("other side", c.otherSide) + named("finish", c.finish);
    // Places 0 to 2 are one side and 3 to 5 the opposite one, with the same three names. Sizes
    // that are not above zero are left out: {5, 0, 0, 3, 0, 0} with the fillet names gives "throat
    // 5  opposite throat 3".
    const auto add = [&](const std::array<double, 6>& sizes, const std::array<const char*, 3>& names) {
        for (std::size_t i = 0; i < sizes.size(); ++i)
            if (sizes[i] > 0)
                out += fmt::format("  {}{} {:g}", i < 3 ? "" : "opposite ", names[i % 3], rounded(sizes[i]));
    };
    add(c.filletSizes, {"throat", "leg", "leg"});
    add(c.grooveSizes, {"depth", "angle", "root opening"});
    // Only a weld of more than one segment gets this text. ANSI names length and pitch, as in
    // 50-150; other standards get count, length and spacing, as in 3 x 50 (100).
    if (c.segments > 1 && c.standard.find("ANSI") != c.standard.npos)
        out += fmt::format("  {:g}-{:g}", rounded(c.segmentLength), rounded(c.AskPitch()));
    else if (c.segments > 1)
        out += fmt::format("  {} x {:g} ({:g})", c.segments, rounded(c.segmentLength), rounded(c.segmentSpacing));
    return out;
}

// ES_ask_kind_of_face() is used as the index in body(), so a new kind needs its name at the same
// place here.
constexpr std::array face_kinds{"plane", "cylinder", "cone", "sphere", "torus", "free-form"}; // by FaceKind

// The two leading spaces belong to the result: callers append it directly, and body() cuts one of
// them off again after "in".
std::string quoted_name(tag_t t) {
    const std::string name = OCC_ask_user_name(t);
    return name.empty() ? "" : "  " + KYR::JAM::quoted(name);
}

// A listing is bound to one part, whose units it prints. For the welds and labels of a component's
// part another Listing is made on that part, which shares the notes and the set of outdated
// features but takes default options.
class Listing {
  public:
    Listing(tag_t part, const KYR::OM::Set& out_of_date, const FREC_diagnostics& notes, const ShowOptions& options = {})
        : m_part(part), m_outOfDate(out_of_date), m_notes(notes), m_options(options),
          m_scale(PART_ask_bv_scale_factors(part).to_part), m_unit(PART_ask_units(part) ? "in" : "mm") {}

    // bodies_of() gives only the bodies of the component's own part, so the recursion is what
    // reaches those of the components below.
    void print_component(tag_t component) const { // with those under it
        bodies_of(component);
        for (const tag_t child : OCC_ask_children_of_part_occ(component)) print_component(child);
    }
    // The occurrence is asked for here, so that a body picked by its identifier is named and
    // measured like one met in the full listing.
    void print_body(tag_t t) const { body(t, OCC_ask_part_occurrence(t)); }
    bool print_weld(const std::string& name) const { // in every file that has one of that name; false: there is none
        bool is_there = print_own_weld(name);
        // With |= the call is made even when a weld was found already, so that welds of the same
        // name in several parts are all printed.
        for (const tag_t part : parts_of_components())
            is_there |= Listing(part, m_outOfDate, m_notes).print_own_weld(name);
        return is_there;
    }
    void print() const {
        print_line("part {}  {}\n", PART_ask_filename_of_part(m_part),
                   PART_ask_units(m_part) ? "inches" : "millimetres");
        if (const tag_t root = OCC_ask_root_of_occ_part(m_part)) {
            // The tree comes first, as a whole. The bodies follow in a loop of their own over
            // components of all levels, and so do not break up its indentation.
            components(root, 1);
            for (const tag_t component : OCC_ask_all_children_of_part_occ(root)) bodies_of(component);
        }
        // Only the bodies of the part itself; those of components were printed above through their
        // occurrences.
        for (const tag_t body : ES_cycle_entities_by_type(m_part, EntityType::body)) this->body(body);
        // The names are printed as they stand. Points have no course, so they show their place
        // instead of length and ends.
        for (const auto& [type, name] : {std::pair{EntityType::point, "point"},
                                         {EntityType::line, "line"},
                                         {EntityType::arc, "arc"},
                                         {EntityType::conic, "conic"},
                                         {EntityType::spline, "spline"}})
            for (const tag_t t : ES_cycle_entities_by_type(m_part, type.type))
                if (is_shown(t))
                    print_line("{} {}{}  {}\n", name, ask_identifier(t), quoted_name(t),
                               type == EntityType::point ? "at " + text(ES_ask_coordinates_of_point(t)) : course(t));
        for (const FEATURE_RECORD* f : welds_of(m_part)) weld(*f);
        annotations();
        welds_of_components();
        design();
    }

  private:
    // Wider than its name: a feature stays if category_of() gives it any category, so datums,
    // measurements and groups of them are listed too.
    static std::vector<FEATURE_RECORD*> welds_of(tag_t part) {
        return those(FREC_ask_all_frecs_of_part(part), [](const FEATURE_RECORD* f) { return category_of(*f); });
    }
    // The set drops repeats: a part that is placed ten times has its welds listed once.
    KYR::OM::Set parts_of_components() const { // each once
        KYR::OM::Set parts(
            each(OCC_ask_all_children_of_part_occ(OCC_ask_root_of_occ_part(m_part)), OCC_ask_prototype_of_occ));
        return parts;
    }
    bool print_own_weld(const std::string& name) const {
        std::vector<FEATURE_RECORD*> welds = welds_of(m_part);
        // Either name will do, the displayed one or the identifier for scripts. Displayed names
        // may be shared, so what matches is kept as a list and printed in full.
        std::erase_if(welds, [&](const FEATURE_RECORD* f) {
            return name != FREC_ask_displayed_name(*f) && name != ask_identifier(f->ask_tag());
        });
        for (const FEATURE_RECORD* f : welds) weld(*f);
        return !welds.empty();
    }
    void welds_of_components() const { // in the units of their own parts
        for (const tag_t part : parts_of_components()) {
            // Asked before anything is printed: a part without listed features gets neither a
            // heading nor its annotations.
            const auto welds = welds_of(part);
            if (!welds.empty()) print_line("in {}{}\n", PART_ask_filename_of_part(part), units_told_of(part));
            // A Listing on the component's part, not this one, because m_unit has to be that
            // part's.
            for (const FEATURE_RECORD* f : welds) Listing(part, m_outOfDate, m_notes).weld(*f);
            if (!welds.empty()) Listing(part, m_outOfDate, m_notes).annotations();
        }
    }
    static std::string name_of(const KYR::Part::PdmDesignFeature& f) {
        const auto name = KYR::Attr::GetUserAttribute(f.ask_tag(), "Zrk0DesignFeature:object_name");
        return name ? text(name->value) : "";
    }
    void design() const {
        // Instances can be null, of another class, or subsets whose child is not there; the cast,
        // the test of its result and find() pass over these.
        for (const KYR::OCC_instance* i : PART_ask(m_part).instances())
            if (const auto* subset = dynamic_cast<const KYR::Assy::Subset::SubsetInstance*>(i);
                subset && KYR::OM::find(subset->ask_child())) {
                // The line stays open here: the design features of the subset are added to it, and
                // the newline is printed after the loop.
                print_line("subset {}  of design {} ", subset->GetUserName(), subset->GetDesign());
                for (const auto* f : PDM_ask_design_features(subset->ask_child())) print_line(" {}", name_of(*f));
                print_line("\n");
            }
        for (const auto* f : PDM_ask_design_features(m_part)) {
            // May be null. Then no class name is printed, and the attributes appear as stored
            // instead of going through AskMeasured().
            auto* behind = f->GetImplementation();
            print_line("design feature {}  {}\n", name_of(*f), behind ? behind->GetPelmarClassName() : "");
            // The title is cut after its first colon, so "Zrk0DesignFeature:object_name" becomes
            // "object_name", which is skipped because the heading shows it. Without a colon, npos
            // + 1 wraps to 0 and the whole title is kept.
            for (KYR::Attr::Iterator i(f->ask_tag()); const auto a = i.GetNext();)
                if (const std::string property = a->desc.title.substr(a->desc.title.find(':') + 1);
                    property != "object_name" && !text(a->value).empty())
                    print_line("  {} {}\n", property,
                               text(behind ? behind->AskMeasured(*a, PART_millimetres_per_unit(m_part)) : a->value));
        }
    }
    // Empty when both parts have the same units, so that the heading mentions them only where they
    // change.
    std::string units_told_of(tag_t part) const { // what it holds is listed in its own units
        if (PART_ask_units(part) == PART_ask_units(m_part)) return {};
        return PART_ask_units(part) ? "  inches" : "  millimetres";
    }
    static bool is_shown(tag_t t) { return RM_is_entity_displayable(t) && ES_ask_entity_layer(t) <= last_user_layer; }

    void components(tag_t occurrence, int depth) const {
        for (const tag_t child : OCC_ask_children_of_part_occ(occurrence)) {
            // An empty name marks a component whose part is not loaded; the file is then asked of
            // its instance, so that the line still tells which one is missing.
            const std::string file = PART_ask_filename_of_part(child);
            // An empty text padded to a width makes the indentation: none at depth 1, four spaces
            // at depth 3.
            print_line("{:{}}component {}  {}{}\n", "", 2 * (depth - 1), ask_identifier(child),
                       file.empty() ? KYR::OM::find_as<KYR::OCC_instance>(OCC_ask_instance(child))->ask_file() +
                                          "  (cannot be loaded)"
                                    : file,
                       quoted_name(child));
            components(child, depth + 1);
        }
    }
    void bodies_of(tag_t component) const {
        for (const tag_t body : ES_cycle_entities_by_type(OCC_ask_prototype_of_occ(component), EntityType::body))
            if (const tag_t seen = OCC_find_occurrence(component, body); seen && !OCC_has_stand_in(seen))
                this->body(seen, component);
    }
    // Of a component's body: where the component holds it, in the units of the part that is listed.
    void body(tag_t t, tag_t component = 0) const {
        const BV_ENTITY_t body = PX_ask_ptag_of_ky_eid(t);
        if (!BV_ENTITY_is(body) || !is_shown(t)) return;
        const bool solid = BV_BODY_ask_type(body) == BV_BODY_TYPE::solid;
        // The component's name is added only if it differs from that of the body, so that the same
        // name is not printed twice in a line.
        const std::string name = quoted_name(t), use = component ? quoted_name(component) : "";
        // The kernel's amount is scaled by the cube of the length factor for a solid, and by its
        // square for a sheet. With a factor of 1000, a solid of 0.002 is printed as 2000000.
        print_line("body {}  {}  {} {}{}{}{}{}\n", ask_identifier(t), solid ? "solid" : "sheet",
                   amount(BV_TOPOL_eval_mass_props(body).amount * std::pow(m_scale, solid ? 3 : 2)), m_unit,
                   solid ? "3" : "2", name, use.empty() || use == name ? "" : "  in" + use.substr(1),
                   KYR::Attr::HasUserAttribute(t, "WELDINGJOINT") ? "  for manufacturing" : "");
        // Without the option the loop runs over an empty list. Areas and radii are asked of the
        // part's tags, not of the kernel, and are not multiplied by m_scale.
        for (const tag_t face : m_options.faces ? ES_solid_ask_faces(t) : tag_list{}) {
            const FaceMiddle middle = ES_ask_middle_of_face(face);
            const double radius = ES_ask_radius_of_face(face); // by which holes are told apart
            print_line("  {:<12} {:<9} {:>10} {}2  middle {}  normal {}{}\n", ask_identifier(face),
                       face_kinds[static_cast<std::size_t>(ES_ask_kind_of_face(face))], amount(ES_ask_area(face)),
                       m_unit, text(middle.point), text(middle.normal),
                       radius > 0 ? "  radius " + amount(rounded(radius)) : "");
        }
        if (!m_options.edges) return;
        for (const BV_ENTITY_t e : BV_BODY_ask_edges(body)) {
            // The kernel's edge leads to the edge in the component's own part. Its occurrence in
            // the component is what has to be named here, or the identifier and the ends would be
            // those of the other part.
            const tag_t edge = component ? OCC_establish_occurrence(component, pxlook(e)) : pxlook(e);
            print_line("  {:<20} {}\n", ask_identifier(edge), course(edge));
        }
    }
    std::string course(tag_t curve_or_edge) const { // an edge as a section runs that picks it
        const CurveEvaluator curve(curve_or_edge);
        // The direction is asked of the edge in its own part, also when an occurrence is listed.
        const tag_t own = DIEDES_UTILS_OCC_ask_prototype_of_tag(curve_or_edge);
        // Only an edge can be turned: for a curve find_as() gives null, and its ends stay as the
        // evaluator has them.
        const bool turned = KYR::OM::find_as<KYR::EREF>(own) && !EREF_runs_forward(own);
        auto [start, along, end, further] = curve.ends();
        // An edge evaluated from 0 0 0 to 10 0 0 that does not run forward is printed from 10 0 0
        // to 0 0 0.
        if (turned) std::swap(start, end);
        return fmt::format("{} {}  from {}  to {}", amount(curve.length()), m_unit, text(start), text(end));
    }
    // A measure gets its dimension behind the unit, if it is above 1: "mm" for a length, "mm2" for
    // an area.
    std::string value(const KYR::Facts::Value& v) const {
        if (const auto* p = std::get_if<Point3>(&v)) return text(*p);
        if (const auto* d = std::get_if<Vector3>(&v)) return text(*d);
        if (const auto* s = std::get_if<std::string>(&v)) return *s;
        if (const auto* m = std::get_if<KYR::Facts::Measure>(&v))
            return amount(m->amount) + ' ' + m_unit + (m->dimension > 1 ? std::to_string(m->dimension) : "");
        std::string names;
        // Whatever was not matched above is taken for a list of tags, and std::get throws if it is
        // not. A new kind of value needs its own test before this. A tag without an identifier is
        // shown as "?".
        for (const tag_t t : std::get<tag_list>(v))
            names += (names.empty() ? "" : " ") + KYR::JAM::try_identifier(t).value_or("?");
        return names;
    }
    void weld(const FEATURE_RECORD& f) const {
        // A set gets one line with the identifiers of its members, and no facts or notes; the
        // members have lines of their own where they are listed.
        if (FSET_frec_is_a_group(&f)) {
            std::string members;
            for (const FEATURE_RECORD* m : FSET_ask_group_members(f)) members += ' ' + ask_identifier(m->ask_tag());
            print_line("set {}  {}  of{}\n", ask_identifier(f.ask_tag()), FREC_ask_displayed_name(f), members);
            return;
        }
        // Nothing reads this variable again, but it has to keep its name and scope: a temporary
        // would be gone before Describe() runs.
        const KYR::InPartOf own(f); // which tells the use in one subset from that in another
        KYR::Facts facts;
        if (auto* described = KYR::parms_of<KYR::Describable>(&f)) described->Describe(facts);
        const std::string name = FREC_ask_displayed_name(f);
        // If a fact labelled "ID" has the same text as the displayed name, the name is left out of
        // the heading, since the facts show it anyway.
        const bool is_called_by_id = std::ranges::any_of(
            facts.All(), [&](const KYR::Facts::Fact& fact) { return fact.label == "ID" && value(fact.value) == name; });
        print_line("{} {}{}", category_of(f), ask_identifier(f.ask_tag()), is_called_by_id ? "" : "  " + name);
        for (const auto& [label, v] : facts.All()) print_line("  {}{}{}", label, label.empty() ? "" : " ", value(v));
        print_line("{}\n", f.IsSuppressed() ? "  suppressed" : "");
        // A feature without notes may be absent from the map, and gets an empty list below.
        const auto known = m_notes.find(f.ask_tag());
        const auto notes = known == m_notes.end() ? std::vector<FREC_diagnostic>{} : known->second;
        const bool has_lost_plate = std::ranges::count(notes, Fault::connected_parts_missing, &FREC_diagnostic::code);
        // A failed build is told first, and the two messages exclude each other: a weld that
        // failed was not brought up to date, so the promise of the second would not hold for it.
        if (f.AskLastError())
            print_line("  out of date: it could not be built anew, and keeps the shape that it had\n");
        else if (m_outOfDate.contains(f.ask_tag()) && !has_lost_plate) // without which no script builds it anew
            print_line("  out of date: its plates have changed; it is built anew when a script runs on this part\n");
        for (const FREC_diagnostic& d : notes) print_line("  note {}: {}\n", d.code, d.text);
    }

    void annotations() const {
        for (const tag_t t : ES_cycle_entities_by_type(m_part, EntityType::label)) {
            // The object is used without a test, on the rule that an entity of type label is a
            // LabelObject. Weld symbols are labels too; for others the next cast gives null.
            const auto& label = *KYR::OM::find_as<Annot::LabelObject>(t);
            const auto* symbol = KYR::OM::find_as<Annot::Weld>(t);
            const Annot::AnnotationData d = label.Ask();
            print_line("{} {}", symbol ? "symbol" : "label", ask_identifier(t));
            // A label need not belong to a feature, and then the owner is left out.
            if (const auto* f = KYR::OM::find_as<FEATURE_RECORD>(d.weld))
                print_line("  of {}", FREC_ask_displayed_name(*f));
            for (const std::string& line : label.AskDisplayedText()) print_line("  {}", KYR::JAM::quoted(line));
            if (symbol) print_line("{}", text(symbol->AskContent()));
            // A leader may have no view, which prints neither the word nor a name. If the view is
            // set but cannot be found, the word stands alone.
            for (const Annot::LeaderDefinition& leader : d.leaders)
                print_line("  leader {}{}{}", text(leader.point), leader.view ? "  view " : "",
                           KYR::OM::find(leader.view) ? KYR::OM::UserObjectName::Get(leader.view) : "");
            // Ends the line that was begun with the identifier; the pieces before it have no
            // newline.
            print_line("  origin {}  plane {}{}\n", text(d.origin), text(d.plane),
                       label.IsRetained() ? "  retained" : "");
        }
    }

    tag_t m_part;
    // This and the notes are references: both must outlive the listing, and in show() they are
    // locals declared before it.
    const KYR::OM::Set& m_outOfDate;
    const FREC_diagnostics& m_notes;
    ShowOptions m_options;
    // Length factor from the kernel to the part, used for volumes and areas that are asked of the
    // kernel directly.
    double m_scale;
    const char* m_unit;
};

// Only a build tells how a weld lies on plates that have changed since it was saved. The files stay as they are.
KYR::OM::Set build_what_is_out_of_date() {
    KYR::OM::Set out_of_date;
    // All loaded parts, not only the listed one, since welds of components are printed with the
    // same set. It is filled before the update, as it has to tell what was waiting to be built.
    for (const tag_t part : PART_ask_all_loaded())
        for (const FEATURE_RECORD* f : FREC_ask_all_frecs_of_part(part))
            if (UPDATE_is_object_logged(f->ask_tag())) out_of_date.insert(f->ask_tag());
    UPDATE_do_update(); // what fails says so in its notes
    return out_of_date;
}
} // namespace

void show(tag_t part, const ShowOptions& options) {
    // Has to come before the notes are asked for, or they would tell of the state before the
    // build.
    const KYR::OM::Set out_of_date = build_what_is_out_of_date();
    std::vector<FEATURE_RECORD*> features;
    // One request for the features of all loaded parts, so that listings of component parts find
    // their notes in the same map.
    for (const tag_t p : PART_ask_all_loaded())
        std::ranges::copy(FREC_ask_all_frecs_of_part(p), std::back_inserter(features));
    const FREC_diagnostics notes = FREC_ask_notes(features);
    const Listing listing(part, out_of_date, notes, options);
    if (options.only.empty()) return listing.print();
    // Welds are tried first, so a weld's displayed name wins over a component or body whose
    // identifier is the same text.
    if (listing.print_weld(options.only)) return;
    const tag_t one = KYR::JAM::find_identifier(options.only);
    if (OCC_is_part_occurrence(one)) return listing.print_component(one);
    // A body is its own body, so this refuses a face or an edge, whose identifier can be found as
    // well. An unknown name gives 0 and is refused by the first test.
    if (!one || ES_solid_ask_body(one) != one)
        ERROR_raise(Fault::wrong_argument,
                    "There is no component, body or weld " + options.only + "; seam show without --only lists them");
    listing.print_body(one);
}

void show_part(const std::filesystem::path& file, const ShowOptions& options) {
    const tag_t part = PART_load(file);
    // The part becomes the root before show() runs, the same order that make_part() keeps for a
    // part it has just created.
    CONTEXT_set_root_part_quiet(part);
    show(part, options);
}
