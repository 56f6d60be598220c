// Real jointmarks and point marks on the stacked sheets of spots.h, and the rows of weld points that they come from.
//
//     spots::Stack stack(2, spots::assembly);
//     FEATURE_RECORD& master = marks::point_mark(stack);         // three marks along an edge; updated
//     FEATURE_RECORD& alone = marks::single(stack, {20, 30});    // a point mark without a master
//     FEATURE_RECORD& plain = marks::jointmark(stack, {{20, 30, 0}, {60, 30, 0}}); // with symbol curves
#pragma once
#include "host/feature/smart.h"
#include "host/geometry/join.h"
#include "host/kernel/topology.h"
#include "tests/weld/kinds/point/spots.h"
#include "weld/kinds/mark/conversion.h"
#include "weld/kinds/mark/converted_point.h"

namespace marks {
using namespace KYR;
using namespace KYR::Weld;
using spots::Record;
using spots::Stack;

inline JointmarkElementParms& element(const FEATURE_RECORD& f) { return *parms_of<JointmarkElementParms>(&f); }
inline JointmarkParms& master(const FEATURE_RECORD& f) { return *parms_of<JointmarkParms>(&f); }
inline void convert(FEATURE_RECORD& set, bool single_features) {
    if (const int code = Utils::ConvertLegacyWeldPoints({&set}, single_features)) ERROR_raise(code);
}

// ---- weld points in rows

inline tag_t edge_section(const FEATURE_RECORD& sheet, const std::vector<Point3>& near) {
    tag_list edges, picked;
    for (const BV_ENTITY_t e : BV_BODY_ask_edges(PX_ask_ptag_of_ky_eid(FREC_ask_body_eid(sheet))))
        edges.push_back(pxlook(e));
    for (const Point3& p : near) picked.push_back(edges[Join::CalculateMinDistOfObjects(p, edges).index]);
    SC_section* section = SC_sectionFactory::object(sheet.ask_part());
    section->AddRule(SC_edge_rule(picked));
    return section->ask_tag();
}
// The weld sheet of the record's face sets, which the record is then laid out on: 10 from its edges, one every 30.
inline FEATURE_RECORD& overlap_for(Record& d) {
    WELDSHEET_appl_data_s overlap;
    overlap.face_set_info = d.face_set_info;
    FEATURE_RECORD& sheet = FREC_create(WeldSheetParms::ThisClass(), overlap);
    const tag_list faces = ES_solid_ask_faces(FREC_ask_body_eid(sheet));
    d.ref_sheet_faces.section = SC_collectorFactory::from_rules(sheet.ask_part(), {SC_face_rule(faces)})->ask_tag();
    if (d.location != Record::Location::AlongCenterLine) d.location = Record::Location::AlongGuideEdge;
    d.offset_distance = {nullptr, "10", 10};
    d.start_distance = d.end_distance = {nullptr, "20", 20};
    d.spacing_distance = {nullptr, "30", 30};
    return sheet;
}
// For each of the edges near these places three points, at 20, 50 and 80 along it: 10 inside of it, or midway to the
// edge at y = 60 when `like` asks for a centre line.
inline FEATURE_RECORD& rows(Stack& stack, Record like = {}, const std::vector<Point3>& edges = {{50, 0, 0}}) {
    like.face_set_info = stack.face_sets();
    FEATURE_RECORD& sheet = overlap_for(like);
    if (like.location == Record::Location::AlongCenterLine)
        like.second_section.section = edge_section(sheet, {{50, 60, 0}});
    std::vector<FEATURE_RECORD*> members;
    for (const Point3& near : edges) {
        like.first_section.section = edge_section(sheet, {near});
        for (like.sequence_number = 0; like.sequence_number < 3; ++like.sequence_number) {
            if (like.output_type == Record::Output::Fixed) // its command has found the place
                like.point = POINT_create_three_scalars(0, {20.0 + 30 * like.sequence_number, 10, 0});
            members.push_back(&Stack::make(like));
        }
    }
    members.push_back(&sheet);
    return stack.group(members);
}

// ---- marks

inline FEATURE_RECORD& point_mark(Stack& stack, const Record& like = {}) {
    FEATURE_RECORD& set = rows(stack, like);
    convert(set, false);
    return set;
}
inline FEATURE_RECORD& single(Stack& stack, const Point2& at, const Record& like = {}) {
    Record d = like;
    for (const Stack::Sheet& s : stack.sheets) // links of its own, since the conversion takes them away
        d.face_set_info.face_sets.push_back(WELDPT_link_faces_to_work_part({&s.top, 1}));
    d.point_method = Record::Method::Single;
    d.point = WELDPT_create_point_on_face({at.x, at.y, 0}, d.face_set_info.face_sets[0].faces);
    FEATURE_RECORD* f = &Stack::make(d);
    convert(WELDPT_create_fset({&f, 1}, d.weld_type), true);
    return *f;
}

inline FEATURE_RECORD& new_sheet(const std::vector<tag_list>& face_sets, bool allow_minimal_body = false) {
    WELDSHEETNEW_appl_data_s d;
    d.collectors = NewCollectors(face_sets);
    d.allow_minimal_body = allow_minimal_body;
    return FREC_create(SheetNewParms::ThisClass(), d);
}
// Associative, at the point, with the axes of the part until it finds its own.
template <class P = JointmarkElementParms> P& new_element(MarkMethod method, tag_t reference) {
    P& e = *OM::Factory<P>::Create();
    e.set_distance_tol(0.0254);
    e.SetOwnConstructionMethod(method);
    e.SetAssociativity(true);
    e.SetOwnUIAssociativity(true);
    e.SetReference(reference);
    e.SetInputCsys(ES_create_csys({}, {}));
    e.SetAngle(EXP_create_sys_exp_with_units_all_errors("0", Unit::angle));
    return e;
}
// At points that are projected onto the sheets along their normal. The symbol is a line of 5 along X.
inline FEATURE_RECORD& jointmark(Stack& stack, const std::vector<Point3>& places) {
    const std::vector<tag_list> faces = FacesOfSheets(stack.face_sets(), false);
    FEATURE_RECORD& sheet = new_sheet(faces);
    JointmarkParms& m = *OM::Factory<JointmarkParms>::Create();
    m.set_distance_tol(0.0254);
    m.SetConstructionMethod(MarkMethod::points);
    m.SetAssociativity(true);
    m.SetSymbol(ES_create_line_in_part(stack.part, {0, 0, 0}, {5, 0, 0}));
    m.SetSymbolName("DASH");
    m.SetXforms(XformsOfFaceSets(faces));
    CacheFaceSets(m.CachedFaces(), faces);
    FEATURE_RECORD& f = FREC_create(m);
    m.AdoptSheet(sheet);
    for (const Point3& at : places) {
        auto& e = new_element(MarkMethod::points, ES_create_point_condemned(at));
        e.SetMasterFrec(&f);
        e.SetSheetFrec(&sheet);
        e.SetProjectionDirectionOption(MarkProjection::along_face_normal);
        f.Attach(FREC_create(e));
    }
    UPDATE_do_update();
    return f;
}
} // namespace marks
