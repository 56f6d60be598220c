// What a surface weld stores, how it is built, and what it answers.
#include "weld/kinds/surface/feature.h"
#include "host/geometry/faces.h"
#include "host/geometry/make_curve.h"
#include "weld/base/design/design_feature.h"
#include "weld/base/feature/carrying.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/feature/identifiers.h"
#include "weld/base/feature/links.h"
#include "weld/base/plates/placed_faces.h"
#include "weld/base/terms/kind_titles.h"
#include "weld/kinds/surface/construction.h"
#include "weld/kinds/surface/faults.h"
#include <set>

// Keeps a surface weld's inputs as numbered items, builds its curves from them and answers
// questions about the result. The record passes through Rows() both ways, whether it is read or
// written. A build draws the boundary on the panel, puts the new curves under the old tags, stores
// the measures and then writes them as attributes. Later answers take the measures of this session
// or, failing those, the attributes, so the attributes must be written after the measures are set.
// While a plate is missing the existing curves stay and only the volume is rescaled.
OM_REGISTER(KYR::Weld::SurfaceWeld, 200, KYR::OM::parameters, "KYR::Weld::SurfaceWeld", 1)

namespace KYR::Weld {
using Record = SurfaceWeldRecord;
// These go on from the places of Slot, which takes 0 to 2.
constexpr int curves_item = 3, reach_item = 4, way_out_item = 5;

bool SurfaceWeld::IsSurfaceWeld(const FEATURE_RECORD* f) { return parms_of<SurfaceWeld>(f); }
bool SurfaceWeld::IsSingleOpenSection(tag_span curves, double tolerance) {
    // An empty list is ruled out before sorting, and one chain that closes on itself does not
    // count as open.
    return !curves.empty() && GEN_BVTPAD__sort_curves(curves, tolerance).size() == 1 &&
           !DIEDES_UTILS_curves_are_closed(tolerance, curves);
}

const WeldTraits& SurfaceWeld::Traits() const {
    static constexpr WeldTraits traits{.className = "KYR::Weld::SurfaceWeld",
                                       .journalName = "QVOpen.Weld.SurfaceWeld",
                                       .genericName = "Surface Weld",
                                       .namePrefix = "Surface Weld",
                                       .icon = "n_sided",
                                       .kind = Kind::surface,
                                       .flags = no_copy | no_cut | no_move | no_instance | no_body | not_in_sets};
    return traits;
}

// ---- the record ---------------------------------------------------------------------------------------------------

// Part files hold the values by their places: add at the end.
namespace {
enum Slot { inputs, options, sizes };
}
template <class IO> void SurfaceWeld::Rows(IO& io, Record& r) {
    using enum ItemKind;
    // Inputs() reads this row by place, 0 for the boundary and 1 for the panel, so the order here
    // and there must agree.
    io.template row<Tag>(inputs, 0, r.boundary, r.panel, r.direction);
    io.template row<Integer>(options, 0, r.projection, r.looks.colour, r.looks.font, r.looks.width, r.destination);
    io.template row<ExpressionLen>(sizes, 0, r.thickness, r.width);
}
// The body of the template is in this file alone, so other files can link only to the kinds of IO
// instantiated here.
template void SurfaceWeld::Rows(ItemIO&, Record&);
template void SurfaceWeld::Rows(Carrying&, Record&);
void SurfaceWeld::exchange(ItemIO& io, Record& r) {
    Rows(io, r);
    // Reading ends here; what follows prepares the items that the build fills.
    if (!io.writing) return;
    NeedItem<DiedesGenericOutputTag>(curves_item);
    // Without a stored value the next TellIfCutOff() takes the new reach as its measure instead of
    // comparing it with the old one.
    NeedItem<DIEDES_GENERIC_double_len>(reach_item).Set({}); // an edit approves of what it makes
}
WeldInputs SurfaceWeld::Inputs() const {
    const auto at = [this](int i) { return GetSingleDieDesItems<ItemKind::Tag>(inputs, i); };
    return {.faces = {OM::find_as<SC_collector>(at(1))}, .sections = {OM::find_as<SC_section>(at(0))}};
}
Record SurfaceWeld::Read() {
    Record r;
    r.frec = Feature();
    read_parms(true, r);
    return r;
}
// In units of the part; 0: it is not there.
static double written_on(const FEATURE_RECORD* weld, const std::string& title) {
    const auto a = Attr::GetUserAttribute(OM_ask_object_tag(weld), title, Attr::Type::real);
    return a ? KYR::Part::Unit::ConvertFromBaseType(weld->ask_part(), a->desc.unit, std::get<double>(a->value)) : 0;
}
double SurfaceWeld::GetEstimatedVolume() const {
    // Zero means that this session has no volume for the weld. A build that came to 0 also ends up
    // here and reads the attribute which that same build wrote.
    return m_estimatedVolume ? m_estimatedVolume : written_on(Feature(), Title::estimated_volume);
}
tag_list SurfaceWeld::GetOutputCurves() const { return AskOutputs(); }

// ---- building -----------------------------------------------------------------------------------------------------

static Surface::Drawing draw(const Record& r) {
    // An empty drawing leads to no curves and a volume of 0, not to a failure.
    if (!r.boundary || !r.panel) return {};
    if (r.panel->IsAnyParentNotLoaded() || r.boundary->IsAnyParentNotLoaded())
        LoadConnectedParts({.faces = {r.panel}, .sections = {r.boundary}});
    const double to_kernel = r.scale.to_kernel;
    const auto direction = r.direction ? std::optional(DIRR_ask_direction(r.direction)) : std::nullopt;
    // The record holds lengths in units of the part, so width and tolerance are scaled before they
    // are handed over. A missing width expression counts as 0.
    return Surface::Draw({*r.boundary, *r.panel, r.projection, direction, EXP_value_or_0(r.width) * to_kernel,
                          r.distance_tol * to_kernel});
}
static double estimated_volume(const Record& r, const Surface::Drawing& drawing) {
    const double to_part = r.scale.to_part;
    // Area takes the factor twice and length once, while width and thickness are in units of the
    // part already. With a factor of 1000, a band of length 0.5 and width 10 covers 500 * 10 =
    // 5000, and a thickness of 2 makes that 10000.
    const double covered = drawing.is_area || drawing.area > 0 ? drawing.area * to_part * to_part
                                                               : drawing.length * to_part * EXP_value_or_0(r.width);
    // A negative width or thickness cannot give a negative volume.
    return std::max(0., covered * EXP_value_or_0(r.thickness));
}
static tag_t show(const Surface::Piece& piece, const CurveLooks& looks) {
    const tag_t curve = kfp_bv_edge(piece.curve);
    looks.ApplyTo(curve);
    return curve;
}

tag_list PreviewSurfaceWeld(const Record& r) {
    // The same drawing as in a build, but neither the table of tags nor the items are touched.
    const Surface::Drawing drawing = draw(r);
    return each(drawing.curves, [&](const Surface::Piece& piece) { return show(piece, r.looks); });
}

// Source after source. Each takes over the tags that it had, in order.
static tag_list show_under_old_tags(const Surface::Pieces& pieces, const CurveLooks& looks, TRACK_label_table& table) {
    OM::Set sources(each(pieces, &Surface::Piece::source));
    std::vector<TRACK_label_table::Entry> entries;
    tag_list curves;
    for (const tag_t source : sources) {
        // Say a source had the tags 51 and 52 and now yields three pieces: the first two go into
        // 51 and 52, the third keeps its new tag. If it yields only one, 52 is left out of both
        // the result and the table.
        const tag_list before = table.AskTargets(source);
        auto old = before.begin();
        for (const Surface::Piece& piece : pieces) {
            if (piece.source != source) continue;
            tag_t curve = show(piece, looks);
            if (old != before.end()) {
                // The old tag receives the new curve's data, and from here on the old tag stands
                // for the curve.
                RM_replace_object_data(*old, curve);
                curve = *old++;
            }
            curves.push_back(curve);
            entries.push_back({source, curve});
        }
    }
    // The next build finds its old tags through these entries, so they must name the tags that
    // were kept, not those of the replaced curves.
    table.Set(entries);
    return curves;
}

// A panel that has moved under a fixed boundary cuts off what lies beside it. One that leans a little does not.
void SurfaceWeld::TellIfCutOff(double reach) {
    // With a stored reach of 500 the limit is 495: 496 passes and 494 is reported. A greater reach
    // is not reported. The stored value is not moved along, so many small losses add up until they
    // are noticed.
    constexpr double leaning = 0.99;
    auto& item = NeedItem<DIEDES_GENERIC_double_len>(reach_item);
    if (item.size() != 1)
        item.Set({reach});
    else if (reach < leaning * item.Ask(0))
        FREC_log_diagnostic(*Feature(), Fault::cut_off);
}

int SurfaceWeld::appl_create_curves(ApplData& data) {
    const auto& r = static_cast<const Record&>(data);
    const bool has_lost_a_plate = HasLostItsPicks(r.boundary) || HasLostItsPicks(r.panel);
    // With a plate gone there is nothing sound to draw from, so the present curves are kept and
    // only the sizes are followed. A weld that has no curves yet goes on to the drawing.
    if (has_lost_a_plate && !GetOutputCurves().empty()) {
        TakeSizes(r);
        return 0;
    }
    const Surface::Drawing drawing = draw(r);
    // A drawing may carry the same warning several times; each code is logged once per build, with
    // the text that came first.
    std::set<int> told;
    for (const auto& [code, text] : drawing.warnings)
        if (told.insert(code).second) FREC_log_diagnostic(*r.frec, code, text);

    // Made on the first build and kept, because it is what links the curves of one build to those
    // of the next.
    if (!m_curveTrackLabelTable)
        set(m_curveTrackLabelTable, OM::Owned<TRACK_label_table>(OM::create<TRACK_label_table>(ask_part())));
    NeedItem<DiedesGenericOutputTag>(curves_item)
        .Set(show_under_old_tags(drawing.curves, r.looks, *m_curveTrackLabelTable));

    const double to_part = r.scale.to_part;
    set(m_volumeType, drawing.is_area ? Form::area : Form::band);
    set(m_length, drawing.length * to_part);
    set(m_area, drawing.area * to_part * to_part);
    set(m_estimatedVolume, estimated_volume(r, drawing));
    // The root turns an area into a length, so one limit serves both forms. An area falling from
    // 10000 to 9850 has a side of about 99.2 against 100 and passes; at 9800 the side is just
    // under 99 and is reported.
    TellIfCutOff(drawing.is_area ? std::sqrt(m_area) : m_length);
    std::vector<double> way_out;
    // Three numbers for each point, in units of the part. AskWayOut() answers only if there are
    // exactly two points, thus six numbers.
    for (const Point3& p : drawing.outwards)
        way_out.insert(way_out.end(), {p.x * to_part, p.y * to_part, p.z * to_part});
    NeedItem<DIEDES_GENERIC_double_len>(way_out_item).Set(way_out);
    SetProjectionDirection(drawing.direction);
    // Reads the form and the volume set above, so it has to come after them.
    ApplyUserAttributes(r);
    return 0;
}

bool SurfaceWeld::FitsItsPanel() {
    const Record r = Read();
    // A suppressed weld, or one that has lost a plate, cannot be compared and counts as fitting.
    if (Feature()->IsSuppressed() || HasLostItsPicks(r.boundary) || HasLostItsPicks(r.panel)) return true;
    const double now = estimated_volume(r, draw(r));
    // The tolerance is relative to the fresh estimate: at 10000 the stored volume may differ by 1.
    // If the fresh estimate is 0, only a stored 0 fits.
    return std::abs(now - GetEstimatedVolume()) <= 1e-4 * now;
}

std::optional<std::array<Point3, 2>> SurfaceWeld::AskWayOut() const {
    const auto* item = Item<DIEDES_GENERIC_double_len>(way_out_item);
    if (!item || item->size() != 6) return {};
    const std::vector<double> at = item->Ask();
    return std::array{Point3{at[0], at[1], at[2]}, Point3{at[3], at[4], at[5]}};
}

void SurfaceWeld::TakeSizes(const Record& r) {
    // The attributes still hold the sizes that the known volume was made with, so they serve as
    // the old values.
    const double thickness = written_on(r.frec, "Thickness"), width = written_on(r.frec, "Width");
    double volume = GetEstimatedVolume();
    // A volume of 10000 at thickness 2 becomes 15000 at thickness 3. A size that was not written,
    // or is not positive, leaves the volume alone and avoids a division by zero.
    if (thickness > 0) volume *= EXP_value_or_0(r.thickness) / thickness;
    if (width > 0) volume *= EXP_value_or_0(r.width) / width;
    set(m_volumeType, width > 0 ? Form::band : Form::area);
    set(m_estimatedVolume, std::max(0., volume));
    // Must stay last: it overwrites the attributes from which the old sizes were read.
    ApplyUserAttributes(r);
}

// With the build, since a weld that was loaded or imported has its curves but not the measures behind them.
void SurfaceWeld::ApplyUserAttributes(const Record& r) const {
    const tag_t weld = r.frec->ask_tag();
    const auto number = [weld](const char* title, double value, Measure measure) {
        SetLocked(weld, title, value, GetUnitType(weld, measure, title), "Surface Weld");
    };
    number(Title::estimated_volume, m_estimatedVolume, Measure::volume);
    SetLocked(weld, "Joint_Type", std::string("Surface"));
    SetLocked(weld, "surface_type", std::string("Surface Process"));
    number("Thickness", EXP_value_or_0(r.thickness), Measure::length);
    SetLocked(weld, Title::weld_type, std::string("Surface"));
    // Whether this attribute exists later tells a band from an area, both in TakeSizes() and in
    // AddFacts(). A width of practically zero counts as none.
    if (m_volumeType == Form::band && std::abs(EXP_value_or_0(r.width)) > 1e-10)
        number("Width", EXP_value_or_0(r.width), Measure::length);
    else
        Attr::RemoveUserAttribute(weld, "Width"); // and with that from its curves
}

int SurfaceWeld::WriteAttributes(FEATURE_RECORD& f) {
    // The titles are set on the feature first, so that the copy to the curves takes them along.
    SetConnectedPartTitles(f, Family::weld, 1, true);
    CopyAttributes(f.ask_tag(), GetOutputCurves());
    return 0;
}

SpecificChecksums SurfaceWeld::AskSpecificChecksums() {
    const Record r = Read();
    return {
        {{Fault::thickness_changed, {EXP_value_or_0(r.thickness)}}, {Fault::width_changed, {EXP_value_or_0(r.width)}}}};
}

// ---- its design feature -------------------------------------------------------------------------------------------

DesignMetaData SurfaceWeld::DesignOf(const std::string& name) {
    // Starts from the design data shared by the kind and replaces just the prefix and the
    // characteristics. Publish() passes an empty name, which leaves the prefix empty.
    DesignMetaData design = AskKind(Kind::surface).design;
    design.prefix = name;
    design.characteristics = "Weld_SurfaceWeld_Characteristics";
    return design;
}
tag_list SurfaceWeld::AskDesignObjects() const {
    tag_list objects = GetOutputCurves();
    objects.push_back(Feature()->ask_tag());
    return objects;
}
void SurfaceWeld::Publish(FEATURE_RECORD&) { RefreshDesignFeature(AskDesignObjects(), DesignOf({}), WhenNone::create); }

// ---- answers ------------------------------------------------------------------------------------------------------

void SurfaceWeld::AddFacts(Facts& facts) {
    facts.Volume(GetEstimatedVolume());
    const Record r = Read();
    // The attribute decides, not the expression: an area weld may still have a width expression
    // that plays no part in its volume.
    if (Attr::HasUserAttribute(Feature()->ask_tag(), "Width")) facts.Length("width", EXP_value_or_0(r.width));
    facts.Length("thickness", EXP_value_or_0(r.thickness));
}
SurfaceWeld::Exps SurfaceWeld::appl_ask_exps(FEATURE_RECORD&) {
    const Record r = Read();
    Exps out;
    if (r.thickness) out.list.emplace_back(r.thickness, "Thickness");
    if (r.width) out.list.emplace_back(r.width, "Width");
    return out;
}
std::vector<ParentSelect> SurfaceWeld::ApplAskUIParents() {
    constexpr int selection = 3, direction = 8;
    const Record r = Read();
    std::vector<ParentSelect> parents{{"Boundary", OM_ask_object_tag(r.boundary), selection},
                                      {"Panel", OM_ask_object_tag(r.panel), selection},
                                      {"Direction", r.direction, direction}};
    // Inputs that are not set are dropped, so a caller must go by the names and not by position.
    std::erase_if(parents, [](const ParentSelect& p) { return !p.object; });
    return parents;
}

ConnectedParts SurfaceWeld::AskConnectedParts() const {
    const ConnectedParts all = WeldParms::AskConnectedParts();
    // With fewer than two connected parts there is nothing to narrow down.
    if (all.size() < 2) return all;
    const double to_kernel = scale_of(ask_part()).to_kernel;
    const PlacedFaces panel = PlaceFaces(Inputs().faces.front());
    OM::Set drawn_on;
    for (std::size_t i = 0; i < panel.origin.size(); ++i) {
        const FaceFinder sheet(panel.sheets.get()[i]);
        const auto lies_on = [&](tag_t curve) {
            // The middle one of three evenly spaced points stands for the whole curve, so a curve
            // that runs over two sheets counts for the one under its middle. It is scaled because
            // the sheets are measured in kernel units.
            const Point3 p = CurveEvaluator(curve).equal_points(3)[1] * to_kernel;
            return sheet.nearest(p, ask_distance_tol() * to_kernel).has_value();
        };
        const auto& [body, xform] = panel.origin[i];
        // The body is noted as it is shown through its transform, so that it can be matched with
        // the bodies listed in the connected parts.
        if (std::ranges::any_of(GetOutputCurves(), lies_on)) drawn_on.insert(ShownThrough(xform, body));
    }
    ConnectedParts parts = all;
    // A connected part stays if at least one of its bodies carries a curve.
    std::erase_if(parts, [&](const tag_list& bodies) {
        return std::ranges::none_of(bodies, [&](tag_t body) { return drawn_on.contains(body); });
    });
    // If no curve was found on any sheet, the full list is a better answer than none.
    return parts.empty() ? all : parts;
}

static void add_of_inputs(const SurfaceWeld& weld, tag_list (SC_base::*ask)() const, tag_list& out) {
    for (const SC_base* input : weld.Inputs().All())
        for (const tag_t t : (input->*ask)())
            if (!std::ranges::count(out, t)) out.push_back(t);
}
tag_list SurfaceWeld::AskSourceParts() const {
    tag_list parts;
    add_of_inputs(*this, &SC_base::AskSourceParts, parts);
    return parts;
}
void SurfaceWeld::AskExtractSourcesCascade(std::vector<tag_t>& sources) {
    add_of_inputs(*this, &SC_base::AskExtractSources, sources);
}
void SurfaceWeld::AskExtractXformsCascade(std::vector<tag_t>& xforms) {
    add_of_inputs(*this, &SC_base::AskAllXforms, xforms);
}

int SurfaceWeld::GetMaximumWeldIdValue() {
    const tag_t weld = OM_ask_object_tag(Feature());
    // A weld without a tag or without an id answers -1.
    return weld && HasId(weld) ? AskNumber(weld) : -1;
}
} // namespace KYR::Weld
