// Fills the older groove builder from a record, through its recorded interface: the journal shows each value.
#include "host/jam/common_types.h"
#include "host/jam/manager.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/groove/feature.h"

using namespace KYR;
using JAM::Tag;

namespace {
class RecordedBuilder { // each value goes through the member that a script would call
  public:
    explicit RecordedBuilder(tag_t builder) : m_builder(builder) {}
    template <class T> void Set(const std::string& name, const T& value) const {
        JAM::Value v;
        if constexpr (std::is_enum_v<T>)
            v = static_cast<int>(value);
        else
            v = JAM::As<T>::to(value);
        for (const auto& member : JAM::find_class(WeldGrooveFeatBuilder::journalClass)->members)
            if (member->automation_name() == "Set" + name)
                if (const int code = JAM::invoke(*member, Tag{m_builder}, {&v, 1})) ERROR_raise(code);
    }

  private:
    tag_t m_builder;
};

void set_plates(const RecordedBuilder& b, const GWELD_appl_data_s& d) {
    const std::array<std::pair<std::string, const GWELD_data_set_s*>, 2> plates{
        {{"FirstFaceset", &d.first_set}, {"SecondFaceset", &d.second_set}}};
    for (const auto& [name, plate] : plates) {
        b.Set(name, plate->faces);
        b.Set(name + "TopEdges", plate->top_edges);
        b.Set(name + "BottomEdges", plate->bottom_edges);
        b.Set(name + "HelpPoint", plate->help_point);
        b.Set("Is" + name + "NormalReversed", plate->normal_reversed);
    }
    for (const auto& [name, plate] : plates) {
        b.Set(name + "StartAdjacentFaces", plate->start_faces);
        b.Set(name + "EndAdjacentFaces", plate->end_faces);
    }
}
void set_section(const RecordedBuilder& b, const GWELD_section_parms_s& s) {
    b.Set("GrooveShape", s.groove_shape);
    b.Set("ContourShape", s.contour_shape);
    b.Set("ContourHeight", s.contour_height.text);
    b.Set("RootOpening", s.root_opening.text);
    b.Set("RootPenetration", s.root_penetration.text);
    b.Set("PenetrationDepth", s.penetration_depth.text);
    b.Set("SecondPenetrationDepth", s.second_penetration_depth.text);
    b.Set("GrooveAngle", s.groove_angle.text);
    b.Set("GrooveRadius", s.groove_radius.text);
    b.Set("GrooveType", s.groove_type);
}
void set_limits(const RecordedBuilder& b, const GWELD_appl_data_s& d, WeldGrooveFeatBuilder& builder) {
    for (const int end : {0, 1}) // an expression may follow a measurement, which its text would not
        if (const Weld::Formula& limit = end ? d.end_distance : d.start_distance; limit.exp)
            builder.set_parms_from_ja<ItemKind::ExpressionLen>(WeldGrooveBCParms::lengths, end, limit.exp);
        else
            b.Set(end ? "DistanceFromEnd" : "DistanceFromStart", limit.text);
    b.Set("TaperAtStart", d.taper_start.text);
    b.Set("TaperAtEnd", d.taper_end.text);
}
void set_segments(const RecordedBuilder& b, const GWELD_appl_data_s& d) {
    b.Set("Method", d.skip_method);
    b.Set("IsSpacing", d.is_spacing);
    b.Set("IsNumberOfSegments", d.is_number_of_welds);
    b.Set("IsSegmentLength", d.is_segment_length);
    b.Set("SpacingDistance", d.spacing.text);
    b.Set("NumberOfSegments", d.number_of_welds.text);
    b.Set("SegmentLength", d.segment_length.text);
    b.Set("SequenceNumber", d.sequence_number);
}
} // namespace

tag_t GWELD_create_feature_builder(const GWELD_appl_data_s& groove) {
    const auto create = [](FEATURE_RECORD* weld) {
        return std::get<Tag>(JAM::journalled("QVOpen.Weld.WeldManager", Tag{Weld::PartAtWork()},
                                             "CreateWeldGrooveBuilder", {Tag{OM_ask_object_tag(weld)}}))
            .tag;
    };
    return DIEDES_create_feature_builder(
        create, [&](tag_t b) { GWELD_update_feature_builder(b, groove); }, groove.frec);
}

void GWELD_update_feature_builder(tag_t t, const GWELD_appl_data_s& d) {
    auto* builder = OM::find_as<WeldGrooveFeatBuilder>(t);
    if (!builder) ERROR_raise(Fault::wrong_argument, "That is no groove builder");
    builder->GetParms().set_algorithm_version(d.algorithm_version);
    builder->GetParms().set_distance_tol(d.distance_tol);
    const RecordedBuilder b(t);
    set_plates(b, d);
    set_section(b, d.section);
    b.Set("OutputType", d.output_type);
    b.Set("RootUpdate", d.root_update);
    b.Set("IsFieldWeld", d.field_weld);
    b.Set("TopExtension", d.top_extension);
    b.Set("BottomExtension", d.bottom_extension);
    b.Set("NumberRequiredFaceSets", d.number_of_face_sets);
    set_limits(b, d, *builder);
    set_segments(b, d);
    b.Set("OutputGeometryType", d.output_geometry);
    b.Set("PrepareEdges", d.prepare_edges);
    b.Set("TaperMethod", d.taper_method);
}
