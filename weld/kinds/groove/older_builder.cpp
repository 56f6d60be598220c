// Fills the older groove builder from a record, through its recorded interface: the journal shows each value.
#include "host/jam/common_types.h"
#include "host/jam/manager.h"
#include "host/part/context.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/groove/feature.h"

using namespace KYR;
using JAM::Tag;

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
    const auto set = [&]<class T>(const std::string& name, const T& value) {
        JAM::Value v;
        if constexpr (std::is_enum_v<T>)
            v = static_cast<int>(value);
        else
            v = JAM::As<T>::to(value);
        for (const auto& member : JAM::find_class(WeldGrooveFeatBuilder::journalClass)->members)
            if (member->automation_name() == "Set" + name)
                if (const int code = JAM::invoke(*member, Tag{t}, {&v, 1})) ERROR_raise(code);
    };
    const std::array<std::pair<std::string, const GWELD_data_set_s*>, 2> plates{
        {{"FirstFaceset", &d.first_set}, {"SecondFaceset", &d.second_set}}};
    for (const auto& [name, plate] : plates) {
        set(name, plate->faces);
        set(name + "TopEdges", plate->top_edges);
        set(name + "BottomEdges", plate->bottom_edges);
        set(name + "HelpPoint", plate->help_point);
        set("Is" + name + "NormalReversed", plate->normal_reversed);
    }
    for (const auto& [name, plate] : plates) {
        set(name + "StartAdjacentFaces", plate->start_faces);
        set(name + "EndAdjacentFaces", plate->end_faces);
    }
    const GWELD_section_parms_s& s = d.section;
    set("GrooveShape", s.groove_shape);
    set("ContourShape", s.contour_shape);
    set("ContourHeight", s.contour_height.text);
    set("RootOpening", s.root_opening.text);
    set("RootPenetration", s.root_penetration.text);
    set("PenetrationDepth", s.penetration_depth.text);
    set("SecondPenetrationDepth", s.second_penetration_depth.text);
    set("GrooveAngle", s.groove_angle.text);
    set("GrooveRadius", s.groove_radius.text);
    set("GrooveType", s.groove_type);
    set("OutputType", d.output_type);
    set("RootUpdate", d.root_update);
    set("IsFieldWeld", d.field_weld);
    set("TopExtension", d.top_extension);
    set("BottomExtension", d.bottom_extension);
    set("NumberRequiredFaceSets", d.number_of_face_sets);
    for (const int end : {0, 1}) // an expression may follow a measurement, which its text would not
        if (const Weld::Formula& limit = end ? d.end_distance : d.start_distance; limit.exp)
            builder->set_parms_from_ja<ItemKind::ExpressionLen>(WeldGrooveBCParms::lengths, end, limit.exp);
        else
            set(end ? "DistanceFromEnd" : "DistanceFromStart", limit.text);
    set("TaperAtStart", d.taper_start.text);
    set("TaperAtEnd", d.taper_end.text);
    set("Method", d.skip_method);
    set("IsSpacing", d.is_spacing);
    set("IsNumberOfSegments", d.is_number_of_welds);
    set("IsSegmentLength", d.is_segment_length);
    set("SpacingDistance", d.spacing.text);
    set("NumberOfSegments", d.number_of_welds.text);
    set("SegmentLength", d.segment_length.text);
    set("SequenceNumber", d.sequence_number);
    set("OutputGeometryType", d.output_geometry);
    set("PrepareEdges", d.prepare_edges);
    set("TaperMethod", d.taper_method);
}
