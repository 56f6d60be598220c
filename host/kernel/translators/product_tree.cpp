// Products of a STEP file, from what the library's document says of them and what only the file tells.
#include "host/kernel/translators/product_tree.h"
#include "host/kernel/occ.h"
#include "host/kernel/shape/sew.h"
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeSolid.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepCheck_Shell.hxx>
#include <BRepLib.hxx>
#include <BRep_Tool.hxx>
#include <STEPCAFControl_Reader.hxx>
#include <ShapeCustom.hxx>
#include <StepBasic_Product.hxx>
#include <StepBasic_ProductDefinition.hxx>
#include <StepBasic_ProductDefinitionFormation.hxx>
#include <StepGeom_CartesianTransformationOperator3d.hxx>
#include <StepGeom_Direction.hxx>
#include <StepRepr_MappedItem.hxx>
#include <StepRepr_NextAssemblyUsageOccurrence.hxx>
#include <StepRepr_ProductDefinitionShape.hxx>
#include <StepRepr_RepresentationRelationshipWithTransformation.hxx>
#include <StepShape_BrepWithVoids.hxx>
#include <StepShape_ContextDependentShapeRepresentation.hxx>
#include <StepShape_SolidModel.hxx>
#include <TDF_LabelSequence.hxx>
#include <TDF_Tool.hxx>
#include <TDataStd_Name.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Solid.hxx>
#include <TransferBRep.hxx>
#include <XCAFDoc_ShapeTool.hxx>
#include <XSControl_TransferReader.hxx>
#include <algorithm>
#include <regex>
#include <tuple>

namespace {
constexpr double sewn_gap = 1e-6; // metres

// Where the edges of the faces lie on each other all round, these bound solids, or one with voids; else there is none.
std::vector<TopoDS_Shape> solids_of(const KYR::Shape::Faces& loose, bool has_voids) try {
    const KYR::Shape::Faces faces = KYR::Shape::sew({loose}, sewn_gap).sheets[0];
    const std::vector<TopoDS_Shape> solids = KYR::Shape::lumps_of(KYR::Shape::body_of(faces));
    const auto shell_of = [](const TopoDS_Shape& solid) { return TopoDS::Shell(TopoDS_Iterator(solid).Value()); };
    for (const TopoDS_Shape& s : solids)
        if (s.ShapeType() != TopAbs_SOLID || BRepCheck_Shell(shell_of(s)).Orientation() != BRepCheck_NoError) return {};
    if (!has_voids) return solids;
    const auto outside = std::ranges::max_element(solids, {}, KYR::Shape::size_of);
    BRepBuilderAPI_MakeSolid hollow(TopoDS::Solid(*outside));
    for (auto i = solids.begin(); i != solids.end(); ++i)
        if (i != outside) hollow.Add(TopoDS::Shell(shell_of(*i).Reversed()));
    return {hollow};
} catch (const Standard_Failure&) { return {}; } // such as for a face that is narrower than the gap

// Some systems give each face edges of its own. Across a face as narrow as the gap, its neighbours may be sewn to each
// other in a wrong way: then they meet without it.
std::vector<TopoDS_Shape> sewn_solids(const TopoDS_Shape& loose, bool has_voids) {
    KYR::Shape::Faces faces = KYR::Shape::faces_of(loose);
    if (std::vector<TopoDS_Shape> solids = solids_of(faces, has_voids); !solids.empty()) return solids;
    const auto is_narrow = [](const TopoDS_Face& f) {
        return KYR::Shape::area_of(f) < sewn_gap * KYR::Shape::size_of(f);
    };
    return std::erase_if(faces, is_narrow) ? solids_of(faces, has_voids) : std::vector<TopoDS_Shape>{};
}

// Some systems write a solid as the closed surface round it.
TopoDS_Shape solid_within(const TopoDS_Shape& piece) {
    if (piece.ShapeType() != TopAbs_SHELL || !BRep_Tool::IsClosed(piece)) return piece;
    TopoDS_Solid solid = BRepBuilderAPI_MakeSolid(TopoDS::Shell(piece));
    return BRepLib::OrientClosedSolid(solid) ? solid : piece;
}
// Faces that are told as offsets of others, such as the far side of a formed sheet, become faces of their own: nothing
// can be led exactly along them.
TopoDS_Shape without_offset_surfaces(const TopoDS_Shape& shape) {
    for (TopExp_Explorer x(shape, TopAbs_FACE); x.More(); x.Next())
        if (BRepAdaptor_Surface(TopoDS::Face(x.Current()), false).GetType() == GeomAbs_OffsetSurface)
            return ShapeCustom::ConvertToBSpline(shape, false, false, true, false);
    return shape;
}

std::string name_of(const TDF_Label& label) {
    Handle(TDataStd_Name) name;
    if (!label.FindAttribute(TDataStd_Name::GetID(), name)) return {};
    const std::string text = TCollection_AsciiString(name->Get()).ToCString(); // UTF-8
    return text.starts_with("Open CASCADE STEP translator") ? "" : text;       // its own, where nobody gave one
}

class ModelReader {
  public:
    BV_model read(const TDF_LabelSequence& free, const std::vector<Session>& sessions, STEPCAFControl_Reader& reader) {
        for (const Session& session : sessions)
            for (int i = 1; i <= session->Model()->NbEntities(); ++i) {
                const Handle(Standard_Transient) entity = session->Model()->Value(i);
                const auto shape_of = [&](const Handle(Standard_Transient) & e) {
                    return TransferBRep::ShapeResult(session->TransferReader()->TransientProcess(), e);
                };
                const auto label_of = [&](const TopoDS_Shape& shape) {
                    const TDF_Label* label = reader.GetShapeLabelMap().Seek(shape.Located({}));
                    return label ? entry(*label) : "";
                };
                if (const auto body = Handle(StepShape_SolidModel)::DownCast(entity))
                    take_solid(*body, shape_of(body));
                else if (const auto use = Handle(StepRepr_NextAssemblyUsageOccurrence)::DownCast(entity);
                         use && name_in(*use) != own_name_in(*use))
                    m_ownNames[{label_of(shape_of(use->RelatingProductDefinition())), name_in(*use)}] =
                        own_name_in(*use);
                else if (is_mirrored(placement_in(entity))) {
                    const auto component = component_in(entity);
                    const TopoDS_Shape placed = component ? shape_of(component) : shape_of(entity);
                    m_mirrored.push_back({component ? label_of(shape_of(component->RelatingProductDefinition())) : "",
                                          label_of(placed), component ? name_in(*component) : "", place_of(placed)});
                } else if (const auto definition = Handle(StepBasic_ProductDefinition)::DownCast(entity))
                    if (const std::string label = label_of(shape_of(definition)); !label.empty())
                        take_titles(*definition, m_titles[label]);
            }
        for (const TDF_Label& l : free) m_model.roots.push_back(product(l));
        if (m_openSolids)
            m_model.losses = {"solids whose faces leave gaps, and which are only sheets: " +
                              std::to_string(m_openSolids)};
        return std::move(m_model);
    }

  private:
    void take_solid(const StepShape_SolidModel& item, const TopoDS_Shape& read) {
        if (read.IsNull()) return;
        std::vector<TopoDS_Shape> solids{read};
        if (!TopExp_Explorer(read, TopAbs_SOLID).More()) {
            solids = sewn_solids(read, item.IsKind(STANDARD_TYPE(StepShape_BrepWithVoids)));
            m_openSolids += solids.empty();
            if (!solids.empty()) note_sewn(read, solids);
        }
        for (const TopoDS_Shape& solid : solids)
            if (item.Name()) m_bodyNames[solid.TShape().get()] = item.Name()->ToCString();
    }
    // Where the library has mended something, the document holds the faces in other compounds than it gave for the
    // solid.
    void note_sewn(const TopoDS_Shape& read, std::vector<TopoDS_Shape> solids) {
        for (TopExp_Explorer x(read, TopAbs_FACE); x.More(); x.Next())
            m_sewn[x.Current().TShape().get()] = {std::exchange(solids, {}), x.Current().Location()};
    }
    std::vector<TopoDS_Shape> pieces_of(const TopoDS_Shape& shape) const { // that become bodies
        std::vector<TopoDS_Shape> out;
        for (TopExp_Explorer x(shape, TopAbs_SOLID); x.More(); x.Next()) out.push_back(x.Current());
        for (TopExp_Explorer x(shape, TopAbs_FACE, TopAbs_SOLID); x.More(); x.Next())
            if (const auto sewn = m_sewn.find(x.Current().TShape().get()); sewn != m_sewn.end())
                for (const TopoDS_Shape& solid : sewn->second.solids)
                    out.push_back(solid.Moved(x.Current().Location() * sewn->second.place.Inverted()));
        const auto is_sewn = [&](const TopoDS_Shape& sheet) {
            const TopExp_Explorer first(sheet, TopAbs_FACE);
            return first.More() && m_sewn.contains(first.Current().TShape().get());
        };
        for (TopExp_Explorer x(shape, TopAbs_SHELL, TopAbs_SOLID); x.More(); x.Next())
            if (!is_sewn(x.Current())) out.push_back(x.Current());
        for (TopExp_Explorer x(shape, TopAbs_FACE, TopAbs_SHELL); x.More(); x.Next())
            if (!is_sewn(x.Current())) out.push_back(x.Current());
        return out;
    }
    // The document keeps only the names of the products, and none that is all in foreign letters. Systems that know no
    // number write the name in its place, or when they wrote the file, as 2026-03-22-14-46-52-144.
    struct Titles {
        std::string number, name;
    };
    static void take_titles(const StepBasic_ProductDefinition& definition, Titles& titles) {
        const auto product = definition.Formation() ? definition.Formation()->OfProduct() : nullptr;
        if (product && product->Name()) titles.name = product->Name()->ToCString();
        if (product && product->Id()) titles.number = product->Id()->ToCString();
        static const std::regex moment(R"(\d{4}([-T:. ]\d\d){5}([-.]\d+)?)");
        if (titles.number == titles.name || std::regex_match(titles.number, moment)) titles.number.clear();
    }
    int product(const TDF_Label& label) {
        const std::string path = entry(label);
        if (const auto known = m_known.find(path); known != m_known.end()) return known->second;
        const int index = m_known[path] = static_cast<int>(m_model.products.size());
        m_model.products.emplace_back();
        BV_product p{name_of(label), {}, {}};
        if (const auto titles = m_titles.find(path); titles != m_titles.end()) {
            p.number = titles->second.number;
            if (std::ranges::any_of(titles->second.name, [](char c) { return c & 0x80; })) p.name = titles->second.name;
        }
        if (XCAFDoc_ShapeTool::IsAssembly(label)) {
            std::vector<TopoDS_Shape> own;
            take_components(p, own, label, {});
            take_bodies(p, own);
        } else
            take_bodies(p, pieces_of(XCAFDoc_ShapeTool::GetShape(label)));
        if (p.bodies.size() < 2) p.body_names.clear();
        m_model.products[static_cast<std::size_t>(index)] = std::move(p);
        return index;
    }
    // The library also sets bodies and mapped items apart, as assemblies without a product.
    void take_components(BV_product& p, std::vector<TopoDS_Shape>& own, const TDF_Label& label,
                         const TopLoc_Location& place) {
        TDF_LabelSequence components;
        XCAFDoc_ShapeTool::GetComponents(label, components);
        for (const TDF_Label& c : components) {
            TDF_Label used;
            if (!XCAFDoc_ShapeTool::GetReferredShape(c, used)) continue;
            const TopoDS_Shape placed = XCAFDoc_ShapeTool::GetShape(c).Moved(place);
            const bool is_product = m_titles.contains(entry(used));
            if (!is_product && XCAFDoc_ShapeTool::IsAssembly(used)) {
                take_components(p, own, used, placed.Location());
                continue;
            }
            const Matrix4 at = place_of(placed);
            const std::string name = name_of(c); // of a mapped item, its place in the document
            const bool is_mapped = name.starts_with("=>[");
            const bool is_mirror_image = is_mapped ? takes_mirror({"", entry(used), "", at})
                                                   : takes_mirror({entry(label), entry(used), name, at});
            const auto own_name = m_ownNames.find({entry(label), name});
            if (is_product)
                add_component(p, {is_mirror_image ? mirror_image(product(used)) : product(used), at,
                                  is_mapped                      ? ""
                                  : own_name != m_ownNames.end() ? own_name->second
                                                                 : name});
            else
                for (const TopoDS_Shape& piece : pieces_of(placed))
                    own.push_back(is_mirror_image ? mirrored(piece, placed.Location().Transformation()) : piece);
        }
    }
    // The library turns a mirrored component to where its X and Z axes are, and leaves out that it is mirrored. A plate
    // and its mirror image often lie at the same place, so each note is for one of them.
    struct Mirrored {
        std::string in, what, name; // labels of its assembly and of itself; a mapped item has only the second
        Matrix4 at;
    };
    bool takes_mirror(const Mirrored& use) {
        const auto known = std::ranges::find_if(m_mirrored, [&](const Mirrored& m) {
            return std::tie(m.in, m.what, m.name) == std::tie(use.in, use.what, use.name) && is_same(m.at, use.at);
        });
        if (known == m_mirrored.end()) return false;
        m_mirrored.erase(known);
        return true;
    }
    static TopoDS_Shape mirrored(const TopoDS_Shape& shape, const gp_Trsf& place) { // across Y of that place
        gp_Trsf mirror;
        mirror.SetMirror(gp_Ax2(gp::Origin(), gp::DY()).Transformed(place));
        return BRepBuilderAPI_Transform(shape, mirror, true).Shape();
    }
    static Handle(Standard_Transient) placement_in(const Handle(Standard_Transient) & entity) {
        if (const auto item = Handle(StepRepr_MappedItem)::DownCast(entity)) return item->MappingTarget();
        const auto use = Handle(StepShape_ContextDependentShapeRepresentation)::DownCast(entity);
        const auto way = Handle(StepRepr_RepresentationRelationshipWithTransformation)::DownCast(
            use ? use->RepresentationRelation() : nullptr);
        return way ? way->TransformationOperator().Value() : nullptr;
    }
    static Handle(StepRepr_NextAssemblyUsageOccurrence) component_in(const Handle(Standard_Transient) & entity) {
        const auto use = Handle(StepShape_ContextDependentShapeRepresentation)::DownCast(entity);
        return use ? Handle(StepRepr_NextAssemblyUsageOccurrence)::DownCast(
                         use->RepresentedProductRelation()->Definition().ProductDefinitionRelationship())
                   : nullptr;
    }
    static std::string own_name_in(const StepRepr_NextAssemblyUsageOccurrence& use) {
        const std::string name = use.Name() ? use.Name()->ToCString() : "";
        return name.find_first_not_of(' ') == name.npos ? "" : name;
    }
    // As the document has it: its number where nobody gave a name, or one that is all in foreign letters.
    static std::string name_in(const StepRepr_NextAssemblyUsageOccurrence& use) {
        const std::string name = own_name_in(use);
        const bool is_foreign = std::ranges::none_of(name, [](char c) { return c > ' ' && c < 0x7f; });
        return is_foreign && use.Id() ? use.Id()->ToCString() : name;
    }
    static bool is_mirrored(const Handle(Standard_Transient) & placement) {
        const auto axes = Handle(StepGeom_CartesianTransformationOperator3d)::DownCast(placement);
        if (!axes || !axes->Axis1() || !axes->Axis2() || !axes->Axis3()) return false;
        const auto way = [](const Handle(StepGeom_Direction) & d) {
            return gp_Vec(d->DirectionRatiosValue(1), d->DirectionRatiosValue(2), d->DirectionRatiosValue(3));
        };
        return (way(axes->Axis1()) ^ way(axes->Axis2())) * way(axes->Axis3()) < 0;
    }
    int mirror_image(int of) { // in its own X and Z axes
        if (const auto known = m_mirrorImages.find(of); known != m_mirrorImages.end()) return known->second;
        BV_product image = m_model.products[static_cast<std::size_t>(of)];
        const Matrix4 m{{1, 0, 0, 0, 0, -1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}};
        for (BV_ENTITY_t& body : image.bodies) body = occ_new_body(mirrored(occ_shape(body), {}));
        for (BV_component& c : image.components)
            c = {mirror_image(c.product), concat_matrices(m, concat_matrices(c.placement, m)), c.name};
        m_model.products.push_back(std::move(image));
        return m_mirrorImages[of] = static_cast<int>(m_model.products.size()) - 1;
    }
    // Some systems place a component twice: as one, and as an item that is mapped into the assembly, which has no name.
    static void add_component(BV_product& p, BV_component c) {
        for (BV_component& known : p.components)
            if (known.product == c.product && (known.name.empty() || c.name.empty()) &&
                is_same(known.placement, c.placement)) {
                if (known.name.empty()) known.name = c.name;
                return;
            }
        p.components.push_back(std::move(c));
    }
    static Matrix4 place_of(const TopoDS_Shape& s) { return occ_matrix(s.Location().Transformation()); }
    static bool is_same(const Matrix4& a, const Matrix4& b) {
        return MTX4_is_identity(concat_matrices(KYR::Math::inverse(a), b), 1e-9);
    }
    void take_bodies(BV_product& p, const std::vector<TopoDS_Shape>& pieces) {
        for (const TopoDS_Shape& piece : pieces) {
            p.bodies.push_back(occ_new_body(without_offset_surfaces(solid_within(piece))));
            p.body_names.push_back(m_bodyNames[piece.TShape().get()]);
        }
    }
    static std::string entry(const TDF_Label& label) {
        TCollection_AsciiString text;
        TDF_Tool::Entry(label, text);
        return text.ToCString();
    }

    BV_model m_model;
    std::map<std::string, int> m_known;
    std::map<std::string, Titles> m_titles;                                // of every product
    std::map<std::pair<std::string, std::string>, std::string> m_ownNames; // by assembly and the document's name
    std::vector<Mirrored> m_mirrored;
    std::map<int, int> m_mirrorImages; // of products
    std::map<const TopoDS_TShape*, std::string> m_bodyNames;
    struct Sewn { // in place of a loose face: of several, the first has all
        std::vector<TopoDS_Shape> solids;
        TopLoc_Location place; // of the face
    };
    std::map<const TopoDS_TShape*, Sewn> m_sewn;
    int m_openSolids = 0;
};
} // namespace

BV_model ReadProducts(const TDF_LabelSequence& free, const std::vector<Session>& sessions,
                      STEPCAFControl_Reader& reader) {
    return ModelReader().read(free, sessions, reader);
}
