// From an image to its source and back, and what an image takes over.
#include "weld/kinds/point/images.h"
#include "host/feature/links.h"
#include "host/feature/smart.h"
#include "host/part/xform.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/preferences/defaults.h"
#include "weld/base/terms/titles.h"
#include "weld/kinds/point/feature.h"

namespace KYR::Weld {
using Axis = WELDPT_appl_data_s::Axis;
// The index is the value of the Axis: TakeControlDirections casts it back and
// WriteControlDirections compares with it, so the titles must stay in the order X, Y, Z.
static constexpr std::array control_titles{Title::control_i, Title::control_j, Title::control_k};

tag_t SourceOfImage(tag_t input) {
    if (POINT_is_extracted_point(input)) return POINT_extract_ask_source(input);
    const auto* link = parms_of<EXTRACT_point_parms>(MOD_UI_ask_frec_of_disp_entity(input));
    // Three outcomes: without a link the input is its own source, a broken link gives 0, and a
    // whole one is followed back.
    return !link ? input : link->IsBroken() ? 0 : link->MapToSource(input);
}

std::optional<Matrix3> AxesOfSource(tag_t input) {
    const tag_t csys = WELDPT_ask_frec_csys(WeldOf(SourceOfImage(input)));
    if (!csys) return {};
    const FEATURE_RECORD* link = MOD_UI_ask_frec_of_disp_entity(input);
    const tag_list parents = POINT_is_extracted_point(input) ? SO_ask_parents(input) : tag_list{};
    // An extracted point has its transform as the second parent, after its source. With neither
    // that nor a link, 0 says that the axes hold as they are.
    const tag_t way = parents.size() > 1                    ? parents[1]
                      : parms_of<EXTRACT_point_parms>(link) ? VEXIL_ask_link_xform(*link)
                                                            : 0;
    const Matrix3 axes = ES_ask_matrix_values_of_entity(csys);
    return way ? ImageOfAxes(Kind::none, axes, XFORM_ask_xform(way)) : axes;
}
// Mirrored in X, unit axes become (-1,0,0), (0,1,0), (0,0,1), which are left-handed. With Z kept,
// Y is rebuilt as Z x X = (0,-1,0); with Y kept, Z is rebuilt as X x Y = (0,0,-1). Without
// mirroring the cross products give the moved axes back, so both ways agree.
Matrix3 ImageOfAxes(int kind, const Matrix3& axes, const Matrix4& transform) {
    const Vector3 x = Math::apply(transform, axes.x), y = Math::apply(transform, axes.y),
                  z = Math::apply(transform, axes.z);
    const Family family = AskFamily(kind);
    const bool keeps_z = family == Family::datum || family == Family::measurement;
    return keeps_z ? MTX3_init_y_z(cross(z, x), z) : MTX3_init_y_z(y, cross(x, y));
}

void TakeControlDirections(WELDPT_appl_data_s& d) {
    const FEATURE_RECORD* source = WeldOf(SourceOfImage(d.point));
    // A point that is no image leads back to its own feature, and then the directions in the
    // record stay as they are.
    if (!source || source == d.frec) return;
    std::vector<Axis> held;
    for (int axis = 0; axis < 3; ++axis)
        if (const auto a = Attr::GetUserAttribute(source->ask_tag(), control_titles[axis], Attr::Type::integer);
            a && a->value == Attr::Value(1))
            held.push_back(static_cast<Axis>(axis));
    // Pads with Invalid or cuts to two. With J and K set at the source, the image gets Y and Z;
    // with all three set, K is dropped.
    held.resize(2, Axis::Invalid);
    d.datum_first_ref_direction = held[0];
    d.datum_second_ref_direction = held[1];
}

// "I" or "I:K", whichever was chosen first.
static std::string control_text(Axis first, Axis second) {
    // Sorted, so that Z with X reads the same as X with Z. The two tests for Invalid below cover
    // either side.
    if (second != Axis::Invalid && second < first) std::swap(first, second);
    const auto name = [](Axis a) { return AskControlName(Family::datum, static_cast<int>(a)); };
    if (first == Axis::Invalid) return second == Axis::Invalid ? "" : name(second);
    if (second == Axis::Invalid) return name(first);
    return first == second ? name(first) : name(first) + ':' + name(second);
}
void WriteControlDirections(const WELDPT_appl_data_s& d, tag_t feature) {
    const Axis major = d.datum_major_direction, first = d.datum_first_ref_direction,
               second = d.datum_second_ref_direction;
    // The range check keeps the index within "XYZ". With an invalid major direction the attribute
    // is not touched.
    if (const std::string title = WELD_datum_ask_major_control_direction_title();
        WELD_datum_ask_major_control() && !title.empty() && major >= Axis::X && major <= Axis::Z)
        Attr::SetUserAttribute(feature, title, std::string(1, "XYZ"[static_cast<int>(major)]));
    if (const std::string title = AskControlDirectionTitle(Family::datum); !title.empty()) {
        // Removed first, since an empty text writes nothing and the old one would stay.
        Attr::RemoveUserAttribute(feature, title);
        if (const std::string text = control_text(first, second); !text.empty())
            Attr::SetUserAttribute(feature, title, text);
    }
    // Zeros are written too, so that a direction given up since the last time is cleared.
    // TakeControlDirections takes only a 1 as held.
    for (int axis = 0; axis < 3; ++axis)
        Attr::SetUserAttribute(feature, control_titles[axis], int{first == Axis{axis} || second == Axis{axis}});
}
} // namespace KYR::Weld

// Walks from point to point with a stack. Only weld features are collected; links and extracted
// points are passed through to reach the welds behind them.
std::set<tag_t> KYR::WeldPtParms::FindChildren(tag_t point) {
    std::set<tag_t> children, seen;
    for (tag_list open{point}; !open.empty();) {
        const tag_t source = open.back();
        open.pop_back();
        // A point can be reached along several ways; `seen` has each one expanded once and ends
        // the walk if the ways run in a circle.
        if (!source || !seen.insert(source).second) continue;
        for (const auto* user : OM::referencing<ENTITY>(source)) {
            const auto* f = dynamic_cast<const FEATURE_RECORD*>(user);
            // A weld may refer to the point for another reason; it is an image only if the point
            // is its input.
            if (const WeldPtParms* image = WELDPT_get_weldpt_parms(f); image && image->GetInputPoint() == source) {
                children.insert(f->ask_tag());
                // Goes on from the image's own point, so that images of images are found as well.
                open.push_back(image->AskPoint());
            } else if (const auto* link = parms_of<EXTRACT_point_parms>(f))
                open.push_back(link->MapToResult(*f, source));
            else if (POINT_extract_ask_source(user->ask_tag()) == source)
                open.push_back(user->ask_tag());
        }
    }
    return children;
}
