// Two panels that overlap by 20, as components of an assembly, and builders of marks on them. Millimetres.
//
// Both reach from x = 0 to 480. The upper one lies at y 0 to 80 and z 2 to 4, the lower one at y -60 to 20 and z 0
// to 2.
#pragma once
#include "marks.h"
#include "weld/kinds/mark/point_mark_builder.h"

namespace marks {
using WeldJA::JointmarkBuilder;
using WeldJA::JointmarkGuideBuilder;
using WeldJA::PointMarkBuilder;

// The block starts from the middle of its bottom face, so `y` and `z` give the panel's lower
// bounds: y = -60 puts that middle at -20, and 80 of width reach from -60 to 20. All sizes go
// through `m`, which turns millimetres into metres and applies the scale.
inline BV_ENTITY_t panel_solid(double y, double z, double scale = 1, double length = 480) {
    const double m = scale * 1e-3;
    return BV_BODY_create_solid_block(Point3{length / 2, y + 40, z} * m, {0, 0, 1}, {1, 0, 0}, length * m, 80 * m,
                                      2 * m);
}
inline tag_t new_panel_part(const std::filesystem::path& file, BV_ENTITY_t solid, const std::string& number,
                            int units = 0) {
    const tag_t part = PART_create(file, units);
    BREF::create(part, solid);
    CM_create_brep_frecs(part);
    Attr::SetUserAttribute(part, "PART_NUMBER", number);
    return part;
}

struct Lap {
    struct Panel {
        tag_t part, component, top;
    };
    // Declared before `part`, because members are initialised in this order and the part's path is
    // made from the folder.
    const TemporaryFolder folder;
    const tag_t part;
    Panel upper{}, lower{};

    explicit Lap(bool inches = false, double length = 480) : part(PART_create(folder / "lap.prt", inches)) {
        System::InitializeLibraries();
        CONTEXT_set_root_part_quiet(part);
        WELD_pref_populate_udo_data();
        // The factor is 1.016, so that the 20 of overlap become 20.32 mm, or 0.8 inches.
        const double scale = inches ? 0.04 * 25.4 : 1; // 25 mm become an inch
        upper = add("upper", panel_solid(0, 2, scale, length), "U");
        lower = add("lower", panel_solid(-60, 0, scale, length), "L");
    }
    // The solid is modelled where it shall lie, so its component needs no offset. The top is the
    // face with the highest centroid: on the upper panel 4, against 3 for the sides and 2 for the
    // bottom. Heights are measured on the prototypes, but the face returned is the occurrence in
    // the assembly.
    Panel add(const std::string& name, BV_ENTITY_t solid, const std::string& number) const {
        const tag_t own = new_panel_part(folder / (name + ".prt"), solid, number, PART_ask_units(part));
        const tag_t component = OCC_add_component(part, folder / (name + ".prt"), {}, name);
        const tag_t body = OCC_ask_occs_of_entity_in_part(ES_cycle_entities_by_type(own, 70, 0).at(0), part).at(0);
        const tag_list faces = ES_solid_ask_faces(body);
        const auto height = [](tag_t f) { return PX_face_ask_centroid(DIEDES_UTILS_OCC_ask_prototype_of_tag(f)).z; };
        return {own, component, std::ranges::max(faces, {}, height)};
    }

    // The builder lives until finish() destroys it; the reference must not be used after that.
    template <class Builder = PointMarkBuilder> Builder& open(FEATURE_RECORD* feature = nullptr) const {
        Builder* b = OM::Factory<Builder>::Create(&PART_ask(part), feature);
        JAM::initialise(b->ask_tag(), false);
        return *b;
    }
    // A zero tag still adds its face set, only without a rule, so that a test can leave a panel
    // unpicked.
    static void pick(JointmarkBuilder& b, const tag_list& one_of_each_panel) {
        for (const tag_t face : one_of_each_panel) {
            auto* set = b.NewFaceSets();
            if (face) set->GetFaceSelect()->AddRule(SC_face_rule({&face, 1}));
            b.GetFaceSetsList()->Add(set->ask_tag());
        }
    }
    void sheet(JointmarkBuilder& b) const {
        pick(b, {upper.top, lower.top});
        if (const int code = b.UpdateReferenceSheet(true)) ERROR_raise(code);
    }
    // Takes the sheet edge nearest to the place, in exchange for all that the section held. The
    // edges are those of the reference sheet, so sheet() has to come first.
    static void pick_edge(const JointmarkBuilder& b, SC_section* section, const Point3& near) {
        const tag_list edges = b.GetSheetEdges();
        section->ReplaceRules({SC_edge_rule({&edges.at(Join::CalculateMinDistOfObjects(near, edges).index), 1})});
    }
    // Along the middle of the overlap, from x = 15 to 15 before its end.
    static JointmarkGuideBuilder& guide(JointmarkBuilder& b, int number) {
        JointmarkGuideBuilder& g = *b.NewGuide();
        b.GetGuideCurvesList()->Add(g.ask_tag());
        // The overlap reaches from y = 0 to 20, and these places are the middles of its two long
        // edges.
        pick_edge(b, g.GetSection1(), {240, 0, 4});
        pick_edge(b, g.GetSection2(), {240, 20, 4});
        g.SetSpacingOption(Join::Number);
        g.SetNumberOfPoints(number);
        EXP_edit_exp(*g.GetStartDistance()->GetExpression(), "15");
        EXP_edit_exp(*g.GetEndDistance()->GetExpression(), "15");
        g.CreateGuideCurves();
        return g;
    }
    static std::vector<FEATURE_RECORD*> finish(JointmarkBuilder& b) { // each master before its elements
        b.Commit();
        std::vector<FEATURE_RECORD*> made;
        // The list is asked of the builder, so the records are looked up before that is destroyed.
        for (const tag_t t : b.GetCommittedObjects()) made.push_back(OM::find_as<FEATURE_RECORD>(t));
        b.Destroy();
        return made;
    }
    std::vector<FEATURE_RECORD*> row(int number, bool single_features = false) const {
        PointMarkBuilder& b = open();
        b.SetCreateSingleFeatures(single_features);
        // The order matters: guide() picks edges of the sheet made here, and the points are
        // appended along the guide.
        sheet(b);
        guide(b, number);
        b.AppendPoints(false, 0);
        return finish(b);
    }
};
} // namespace marks
