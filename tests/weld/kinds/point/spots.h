// Stacked sheets, in one part or as components of an assembly, and real weld points on them. Millimetres.
//
//     spots::Stack stack(3, spots::assembly);                       // shown, and the work part
//     FEATURE_RECORD& set = stack.weld({{20, 30}, {60, 30}});       // two spots in a weld set, updated
//     WELDPT_get_all_WeldPtParms(&set).points
//
// Each sheet is 100 x 60 x 2 from the origin into the positive; the top of the first lies at z = 0, the others below.
#pragma once
#include "host/geometry/faces.h"
#include "host/kernel/primitives.h"
#include "host/part/context.h"
#include "host/part/occurrence.h"
#include "host/system/library.h"
#include "tests/folder.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/feature/identifiers.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/sheet/placing.h"
#include "weld/kinds/point/feature.h"
#include "weld/kinds/point/queries.h"
#include <filesystem>

namespace spots {
using Record = WELDPT_appl_data_s;
enum Layout { one_part, assembly };
inline constexpr double thickness = 2;

inline BV_ENTITY_t sheet_solid(const Point3& top_corner) {
    const Point3 base = (top_corner + Vector3{50, 30, -thickness}) * 1e-3;
    return BV_BODY_create_solid_block(base, {0, 0, 1}, {1, 0, 0}, 0.1, 0.06, thickness * 1e-3);
}
inline tag_t face_near(tag_t body, const Point3& p) {
    const tag_list faces = ES_solid_ask_faces(body);
    return faces[FaceFinder(faces).nearest(p)->index];
}

class Stack {
  public:
    struct Sheet {
        tag_t body, top, bottom;       // as `part` shows them: in an assembly, occurrences
        tag_t part = 0, component = 0; // in an assembly; the part's number is "S1", "S2", ...
    };
    const TemporaryFolder folder;
    const tag_t part = PART_create(folder / "welds.prt", 0);
    std::vector<Sheet> sheets;

    explicit Stack(int count = 2, Layout layout = one_part) {
        KYR::System::InitializeLibraries(); // as loading the module does
        CONTEXT_set_root_part_quiet(part);
        WELD_pref_populate_udo_data();
        for (int i = 0; i < count; ++i) {
            const double z = -i * thickness;
            Sheet sheet = layout == assembly ? add_component(i + 1, z) : add_body(z);
            sheet.top = face_near(sheet.body, {50, 30, z});
            sheet.bottom = face_near(sheet.body, {50, 30, z - thickness});
            sheets.push_back(sheet);
        }
    }

    // The top of each sheet; in an assembly linked, once for all who ask.
    const WELDPT_face_set_info_s& face_sets() {
        if (m_sets.face_sets.empty())
            for (const Sheet& s : sheets) m_sets.face_sets.push_back(WELDPT_link_faces_to_work_part({&s.top, 1}));
        return m_sets;
    }
    // `like`, on all sheets and at a point that lies on the first one and follows it.
    Record record(const Point2& at, Record like = {}) {
        like.face_set_info = face_sets();
        like.point_method = Record::Method::Single;
        like.point = WELDPT_create_point_on_face({at.x, at.y, 0}, like.face_set_info.face_sets[0].faces);
        return like;
    }
    // With the attributes that its command writes; not yet updated.
    static FEATURE_RECORD& make(Record d) {
        using namespace KYR::Weld;
        if (const int code = WELDPT_create_or_update_frec(d)) ERROR_raise(code);
        const tag_t f = d.frec->ask_tag();
        const int count = static_cast<int>(d.face_set_info.face_sets.size());
        const Family family = AskFamily(d.weld_type);
        KYR::Attr::SetUserAttribute(f, AskTypeTitle(d.weld_type), AskKind(d.weld_type).typeText);
        KYR::Attr::SetUserAttribute(f, family == Family::weld ? "Number of sheets welded" : "Number of sheets", count);
        SetConnectedPartTitles(*d.frec, family, count, false);
        WriteId(f, Identifiers().Next(d.weld_type), KYR::parms_of<WeldParms>(d.frec)->AskShownObjects());
        return *d.frec;
    }
    // The weld set of the points, and of the linked faces that no earlier set has.
    FEATURE_RECORD& group(std::vector<FEATURE_RECORD*> members) {
        const int kind = WELDPT_get_weldpt_parms(members[0])->Kind();
        for (const WELDPT_face_set_s& set : face_sets().face_sets)
            for (FEATURE_RECORD* link : set.features)
                if (!FSET_frec_is_a_member(*link)) members.push_back(link);
        FEATURE_RECORD& set = WELDPT_create_fset(members, kind);
        UPDATE_do_update();
        return set;
    }
    FEATURE_RECORD& weld(const std::vector<Point2>& places, const Record& like = {}) {
        std::vector<FEATURE_RECORD*> points;
        for (const Point2& at : places) points.push_back(&make(record(at, like)));
        return group(points);
    }
    FEATURE_RECORD& spot(const Point2& at, const Record& like = {}) { // the point of a set of its own
        return *WELDPT_get_all_WeldPtParms(&weld({at}, like)).points[0];
    }

  private:
    Sheet add_body(double z) {
        const tag_t body = KYR::BREF::create(part, sheet_solid({0, 0, z})).ask_tag();
        CM_create_brep_frecs(part);
        return {body, 0, 0};
    }
    Sheet add_component(int number, double z) {
        const std::string name = 'S' + std::to_string(number);
        const tag_t own = PART_create(folder / (name + ".prt"), 0);
        const tag_t body = KYR::BREF::create(own, sheet_solid({})).ask_tag();
        CM_create_brep_frecs(own);
        KYR::Attr::SetUserAttribute(own, KYR::Weld::AskPartNumberTitle(KYR::Weld::Family::weld), name);
        const tag_t component =
            OCC_add_component(part, folder / (name + ".prt"), get_translation_matrix(0, 0, z), name);
        return {OCC_ask_occs_of_entity_in_part(body, part).at(0), 0, 0, own, component};
    }

    WELDPT_face_set_info_s m_sets;
};
} // namespace spots
