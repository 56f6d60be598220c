// Gathers the attributes of welds, and adds what joints, datums and marks keep in their features.
#include "weld/tools/exchange/collect.h"
#include "weld/base/design/design_feature.h"
#include "weld/base/feature/lookup.h"
#include "weld/kinds/datum/feature.h"
#include "weld/kinds/joint/attribute_group.h"
#include "weld/kinds/joint/joint_split.h"
#include "weld/kinds/mark/point_mark.h"
#include "weld/tools/exchange/titles.h"
#include <fmt/format.h>

namespace KYR::Weld::Exchange {
namespace {
// Turns welds into flat lists of titled attributes and gathers the titles for the columns of a
// table. CollectWeldAttributes calls read_weld for each object; that finds the prototype and its
// feature, reads the stored attributes from their owner, and lets add_settings append what the
// feature itself holds. Groups of the design feature come last. Many settings are left out when
// they are zero or tiny, so a missing title can stand for an unset value.
void add_joint(Attributes& out, const Joint& joint, tag_t curve) {
    using Joints::Position, Joints::Side;
    // The limit is 0.0254 mm in units of the part: 0.0254 in a millimetre part, 0.001 in an inch
    // part (0.0254 / 25.4).
    const double least = 0.0254 / PART_millimetres_per_unit(joint.ask_part());
    const auto add = [&](std::string title, double value) {
        if (value > least) out.emplace_back(std::move(title), LengthHere(value, curve));
    };
    const auto add_angle = [&](std::string title, double value) {
        if (value > least) out.emplace_back(std::move(title), value);
    };
    double root_opening = joint.ReadEdgePrepValues().root_opening;
    Joints::LeaveLoose loose{joint.GetLeaveLooseStartValue(), joint.GetLeaveLooseEndValue()};
    // Has to run between reading the joint and the adds below, as it may replace the three values
    // with those of the attribute group.
    Joints::ReadJointValuesFromAttributeGroup(curve, root_opening, loose); // the data management goes first
    add("RootOpening", root_opening);
    add("LeaveLooseStart", loose.start);
    add("LeaveLooseEnd", loose.end);

    constexpr std::pair<const char*, Position> steps[] = {{"Lower", Position::Lower},
                                                          {"Middle", Position::Middle},
                                                          {"Upper", Position::Upper},
                                                          {"LowerChamfer", Position::LowerChamfer},
                                                          {"UpperChamfer", Position::UpperChamfer}};
    // Gives up to 20 titles, from Side1_LowerAngle to Side2_UpperChamferThickness: two sides, five
    // positions, an angle and a thickness for each.
    for (const int side : {1, 2}) {
        const Joints::Bevel bevel = joint.AskEdgePrepData(side == 1 ? Side::First : Side::Second);
        for (const auto& [name, position] : steps) {
            add_angle(fmt::format("Side{}_{}Angle", side, name), bevel[position].angle);
            add(fmt::format("Side{}_{}Thickness", side, name), bevel[position].thickness);
        }
    }
    const auto [mold, opposite] = joint.AskFilletLengths();
    add("ThroatThickness", mold.throat);
    add("LegLength1", mold.leg1);
    add("LegLength2", mold.leg2);
    add("OppositeThroatThickness", opposite.throat);
    add("OppositeLegLength1", opposite.leg1);
    add("OppositeLegLength2", opposite.leg2);
}

void add_datum(Attributes& out, const DatumParms& d) {
    // A choice or flag that is 0 leaves no attribute at all, not one with the value 0.
    const auto choice = [&out](const char* title, auto value) {
        if (static_cast<int>(value) > 0) out.emplace_back(title, static_cast<int>(value));
    };
    const auto size = [&](const char* title, double value, double least = 1e-10) {
        if (value > least) out.emplace_back(title, LengthHere(value, d.ask_tag()));
    };
    choice(Title::datum_snap, d.GetSnapPointToGrid());
    choice(Title::datum_project, d.GetProjectAlongDirection());
    size(Title::datum_grid, d.GetGridSnapTolerance());
    size(Title::datum_plane_height, d.GetPlaneHeight());
    size(Title::datum_plane_width, d.GetPlaneWidth());
    size(Title::datum_direction_length, d.GetDirectionLength());
    choice(Title::datum_solid_type, d.GetSolidType());
    choice(Title::datum_creation_direction, d.GetCreationDirection());
    // A least of 0 lets through any positive radius, even one below the 1e-10 that stops the other
    // sizes.
    size(Title::datum_radius, d.GetCustomRadius(), 0);
    size(Title::datum_above_length, d.GetCustomAboveLength());
    size(Title::datum_total_length, d.GetCustomTotalLength());
    choice(Title::datum_create_plane, d.GetCreatePlane());
    choice(Title::datum_create_vector, d.GetCreateDirectionVector());
    choice(Title::datum_create_point, d.GetCreatePoint());
    choice(Title::datum_custom_type, d.GetCustomType());
}

void add_settings(Attributes& out, const FEATURE_RECORD* f, tag_t prototype) {
    // A split that finds no joint for the curve adds nothing; the branches after it are not tried.
    if (const auto* split = parms_of<JointSplit>(f)) {
        if (const Joint* joint = split->GetJointParmsFromCurve(prototype)) add_joint(out, *joint, prototype);
    } else if (const auto* datum = parms_of<DatumParms>(f))
        add_datum(out, *datum);
    else if (const auto* point_mark = parms_of<PointMarkPoint>(f))
        out.emplace_back(Title::matrix_is_locked, static_cast<int>(point_mark->GetOrientationMethod()));
    else if (const auto* mark = parms_of<JointmarkElementParms>(f)) {
        const FEATURE_RECORD* jointmark = mark->AskMaster(); // its marks come back as one by its stamp
        out.emplace_back(Title::time_stamp, FREC_ask_time_stamp(jointmark ? *jointmark : *f));
        out.emplace_back(Title::rotate_angle, EXP_value_or_0(mark->GetAngle()));
        out.emplace_back(Title::reverse_z, mark->GetReverseDirection());
    }
}

// Each curve of a joint has attributes of its own, and so has each point of a feature that makes several.
tag_t attribute_owner(const FEATURE_RECORD* f, tag_t prototype) {
    // True for a curve of a split joint, and for a point whose feature has no WeldParms; reading
    // from the shared feature there would give all its curves or points the same attributes.
    const bool is_one_of_many =
        JointSplit::IsWeldJointSplit(f) || (OM::find_as<POINT>(prototype) && !parms_of<WeldParms>(f));
    return !f || is_one_of_many ? prototype : f->ask_tag();
}

Attributes read_weld(tag_t object, Source source) {
    const tag_t prototype = DIEDES_UTILS_OCC_ask_prototype_of_tag(object);
    const FEATURE_RECORD* f = WeldOf(prototype);
    const tag_t design_feature = source == Source::object ? 0 : GetDesignFeature(prototype);
    Attributes all = AttributesOf(source == Source::design_feature ? design_feature : attribute_owner(f, prototype));
    // Runs before settings and groups are appended, so it works on the stored attributes alone; it
    // takes the picked object, not the prototype.
    PlaceAsShown(all, object);
    if (source != Source::design_feature) add_settings(all, f, prototype);
    for (auto& [name, attributes] : GroupsOfDesignFeature(design_feature))
        for (Attr::Attr& a : attributes) {
            // Group Heat with title Date gives Heat::Date, which keeps equal titles of different
            // groups in separate columns.
            if (!name.empty()) a.desc.title = name + "::" + a.desc.title;
            all.push_back(std::move(a));
        }
    return all;
}
} // namespace

Collected CollectWeldAttributes(tag_span objects, Source source) {
    Collected out;
    std::set<std::string> seen;
    for (const tag_t t : objects)
        for (const Attr::Attr& a : out.welds.emplace_back(read_weld(t, source))) {
            // A value of 0 stays in the weld's list but earns no column; as the title is not put
            // in seen, a later weld with another value can still bring it.
            const bool says_nothing = a.desc.title == Title::matrix_is_locked && a.value == Attr::Value(0);
            // The upper-case key makes Weld ID and WELD ID one title, in the spelling met first.
            if (!says_nothing && seen.insert(STR_make_uc(a.desc.title)).second) out.titles.push_back(a.desc.title);
        }
    return out;
}
} // namespace KYR::Weld::Exchange
