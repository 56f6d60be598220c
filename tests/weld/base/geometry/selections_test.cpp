// What lies behind collectors, in an assembly.
#include "host/feature/links.h"
#include "host/part/xform.h"
#include "tests/weld/base/geometry/in_part.h"
#include "weld/base/geometry/selections.h"

using namespace shapes;
using Selections = InPart;

// The same block is asked about as prototype and as occurrence. The top face shown in the assembly
// must lead back to its prototype and its component, and the prototype's side face, given that
// occurrence as context, must lead to the side face of the same component.
TEST_F(Selections, FacesAndBodiesComeAsTheAssemblyShowsThem) {
    const BV_ENTITY_t block = plate();
    const tag_t top = host(face_towards(block, Z)), side = host(face_towards(block, X));
    const tag_t assembly = assemble({0, 0, 40}), own = host(web());
    const tag_list shown = DIEDES_UTILS_OCC_convert_tags(tag_list{top, side});
    const tag_t component = OCC_ask_part_occurrence(shown[0]), body = ES_solid_ask_body(shown[0]);
    EXPECT_EQ(FILLWELD_ask_face_proto(shown[0]).prototype, top);
    EXPECT_EQ(FILLWELD_ask_face_proto(shown[0]).part_occurrence, component);
    EXPECT_EQ(FILLWELD_ask_occurrence_in_context(side, shown[0]), shown[1]);
    // The assembly yields its own body and the component's; asked by itself, the component yields
    // only its own.
    EXPECT_EQ(FILLWELD_ask_bodies_in_parts({&assembly, 1}), (tag_list{own, body}));
    EXPECT_EQ(FILLWELD_ask_bodies_in_parts({&component, 1}), tag_list{body});

    SC_collector* collector = KYR::SC_collectorFactory::from_rules(assembly, {SC_face_rule(shown)});
    EXPECT_EQ(FILLWELD_ask_collector_faces(collector->ask_tag()).code, 0);
    // The added edge belongs to the assembly's own web. From then on the code is 1, yet the faces
    // are still returned, and the web's body does not show up among the source bodies.
    collector->AddRule(SC_edge_rule(tag_list{pxlook(BV_BODY_ask_edges(PX_ask_ptag_of_ky_eid(own))[0])}));
    EXPECT_EQ(FILLWELD_ask_collector_faces(collector->ask_tag()).code, 1);
    EXPECT_EQ(FILLWELD_ask_collector_faces(collector->ask_tag()).faces, shown);
    EXPECT_EQ(FILLWELD_ask_source_bodies_of_objects(collector->ask_tag()), tag_list{body});

    auto* link = KYR::OM::create<KYR::EXTRACT_face_parms>(assembly);
    // Linked through the component, the copied face counts as coming from the component's body.
    // Together with shown[1] that body is found twice below but listed once.
    link->SetSources({&top, 1}, XFORM_assy_context_parms_create(0, component));
    const tag_t copy = VEXIL_map_source_to_link_geom(FREC_create(*link), top);
    EXPECT_EQ(FILLWELD_ask_source_bodies_of_faces(tag_list{copy, own, shown[1]}), (tag_list{body, own}));
}

TEST_F(Selections, EdgesOfASectionAreToldFromItsCurves) {
    const BV_ENTITY_t block = plate();
    host(block);
    const tag_t edge = pxlook(BV_BODY_ask_edges(block)[0]);
    const tag_t line = ES_create_line_in_part(0, {0, 0, 50}, {100, 0, 50});
    auto& section = *KYR::SC_sectionFactory::object(part);
    section.AddRule(SC_edge_rule(tag_list{edge}));
    section.AddRule(SC_curve_rule(tag_list{line}));
    // The first query returns the line along with the edge; the second keeps only what came from
    // an edge.
    EXPECT_EQ(FILLWELD_get_edge_tags_from_collector(&section).size(), 2u);
    EXPECT_EQ(FILLWELD_ask_section_eref_edges(&section), tag_list{edge});
}
