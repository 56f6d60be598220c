// STEP files.
#include "host/kernel/translators/translators.h"
#include "host/kernel/occ.h"
#include "host/kernel/shape/sheet.h"
#include "host/kernel/shape_bytes.h"
#include "host/kernel/translators/elementary.h"
#include "host/kernel/translators/text.h"
#include "host/om/value.h"
#include "host/system/child.h"
#include "host/system/files.h"
#include "host/system/library.h"
#include <BRepAdaptor_Surface.hxx>
#include <BRepBndLib.hxx>
#include <BRepBuilderAPI_MakeSolid.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepLib.hxx>
#include <BRep_Tool.hxx>
#include <Interface_Check.hxx>
#include <Interface_CheckIterator.hxx>
#include <Interface_EntityIterator.hxx>
#include <Interface_InterfaceModel.hxx>
#include <Interface_Static.hxx>
#include <Message.hxx>
#include <Message_Messenger.hxx>
#include <Message_Printer.hxx>
#include <STEPCAFControl_Controller.hxx>
#include <STEPCAFControl_ExternFile.hxx>
#include <STEPCAFControl_Reader.hxx>
#include <STEPCAFControl_Writer.hxx>
#include <STEPConstruct_UnitContext.hxx>
#include <ShapeCustom.hxx>
#include <StepBasic_DocumentFile.hxx>
#include <StepBasic_Product.hxx>
#include <StepBasic_ProductDefinition.hxx>
#include <StepBasic_ProductDefinitionFormation.hxx>
#include <StepBasic_ProductDefinitionRelationship.hxx>
#include <StepData_UndefinedEntity.hxx>
#include <StepGeom_CartesianPoint.hxx>
#include <StepGeom_CartesianTransformationOperator3d.hxx>
#include <StepGeom_Direction.hxx>
#include <StepGeom_GeomRepContextAndGlobUnitAssCtxAndGlobUncertaintyAssCtx.hxx>
#include <StepGeom_GeometricRepresentationContextAndGlobalUnitAssignedContext.hxx>
#include <StepRepr_GlobalUnitAssignedContext.hxx>
#include <StepRepr_MappedItem.hxx>
#include <StepRepr_NextAssemblyUsageOccurrence.hxx>
#include <StepRepr_ProductDefinitionShape.hxx>
#include <StepRepr_RepresentationRelationshipWithTransformation.hxx>
#include <StepRepr_ShapeRepresentationRelationship.hxx>
#include <StepRepr_Transformation.hxx>
#include <StepShape_ConnectedFaceSet.hxx>
#include <StepShape_ContextDependentShapeRepresentation.hxx>
#include <StepShape_SolidModel.hxx>
#include <TColStd_SequenceOfAsciiString.hxx>
#include <TDF_LabelSequence.hxx>
#include <TDF_Tool.hxx>
#include <TDataStd_Name.hxx>
#include <TDocStd_Document.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TransferBRep.hxx>
#include <Transfer_TransientProcess.hxx>
#include <XCAFDoc_DocumentTool.hxx>
#include <XCAFDoc_ShapeTool.hxx>
#include <XSControl_TransferReader.hxx>
#include <XSControl_WorkSession.hxx>
#include <algorithm>
#include <fstream>
#include <regex>
#include <tuple>

namespace {
[[noreturn]] void raise(const std::filesystem::path& file, const std::string& cause) {
    ERROR_raise(Fault::file_unusable, "File " + file.string() + " " + cause);
}
// Whatever goes wrong becomes an error that names the file, and the bodies made so far go.
template <class F> auto guarded(const std::filesystem::path& file, F&& f) {
    UNDO_scope made_so_far;
    try {
        auto result = f();
        made_so_far.keep();
        return result;
    } catch (const KYR::Error::Exception&) { throw; } catch (const UnusableFile& e) {
        raise(file, e.cause);
    } catch (const Standard_Failure& e) {
        raise(file, std::string("cannot be used: ") + e.GetMessageString());
    } catch (const std::bad_alloc&) { raise(file, "is too large for this computer's memory"); }
}

// ---- bodies -----------------------------------------------------------------------------------------------------

std::vector<TopoDS_Shape> pieces_of(const TopoDS_Shape& shape) { // that become bodies
    std::vector<TopoDS_Shape> out;
    for (TopExp_Explorer x(shape, TopAbs_SOLID); x.More(); x.Next()) out.push_back(x.Current());
    for (TopExp_Explorer x(shape, TopAbs_SHELL, TopAbs_SOLID); x.More(); x.Next()) out.push_back(x.Current());
    for (TopExp_Explorer x(shape, TopAbs_FACE, TopAbs_SHELL); x.More(); x.Next()) out.push_back(x.Current());
    return out;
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

// ---- STEP -------------------------------------------------------------------------------------------------------

// Hands each file to the translator with its planes and cylinders told as such, also the outer files, which the library
// opens by itself.
class Controller : public STEPCAFControl_Controller {
    DEFINE_STANDARD_RTTI_INLINE(Controller, STEPCAFControl_Controller) // so that the library's own does not replace it

    Handle(Transfer_ActorOfTransientProcess) ActorRead(const Handle(Interface_InterfaceModel) & model) const override {
        make_elementary(model);
        return STEPCAFControl_Controller::ActorRead(model);
    }
};

// The library's translators are set up by global values, and write what they do to standard output.
void set_up_translators() {
    Message::DefaultMessenger()->ChangePrinters().Clear();
    STEPCAFControl_Controller::Init();
    Handle(Controller)(new Controller)->AutoRecord();
    Interface_Static::SetCVal("xstep.cascade.unit", "M");
    Interface_Static::SetRVal("read.maxprecision.val", 1e-3); // in that unit, too: an edge may become 1 mm thick
    Interface_Static::SetCVal("read.step.codepage", "UTF8");
}
Handle(TDocStd_Document) new_document() {
    const Handle(TDocStd_Document) d = new TDocStd_Document("BinXCAF");
    XCAFDoc_DocumentTool::Set(d->Main(), false);
    return d;
}

std::string name_of(const TDF_Label& label) {
    Handle(TDataStd_Name) name;
    if (!label.FindAttribute(TDataStd_Name::GetID(), name)) return {};
    const std::string text = TCollection_AsciiString(name->Get()).ToCString(); // UTF-8
    return text.starts_with("Open CASCADE STEP translator") ? "" : text;       // its own, where nobody gave one
}

using Session = Handle(XSControl_WorkSession); // one for each file
using OuterFiles = NCollection_DataMap<TCollection_AsciiString, Handle(STEPCAFControl_ExternFile)>;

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
                    take_name(*body, shape_of(body));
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
        return std::move(m_model);
    }

  private:
    void take_name(const StepShape_SolidModel& item, const TopoDS_Shape& body) {
        if (!body.IsNull() && item.Name()) m_bodyNames[body.TShape().get()] = item.Name()->ToCString();
    }
    // The document keeps only the names of the products, and none that is all in foreign letters. Systems that know no
    // number write the name in its place.
    struct Titles {
        std::string number, name;
    };
    static void take_titles(const StepBasic_ProductDefinition& definition, Titles& titles) {
        const auto product = definition.Formation() ? definition.Formation()->OfProduct() : nullptr;
        if (product && product->Name()) titles.name = product->Name()->ToCString();
        if (product && product->Id()) titles.number = product->Id()->ToCString();
        if (titles.number == titles.name) titles.number.clear();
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
};

// A body whose own name is damaged is unknown to the library, too.
bool holds_unknown_body(const Handle(Interface_InterfaceModel) & model) {
    for (int i = 1; i <= model->NbEntities(); ++i)
        if (const auto unknown = Handle(StepData_UndefinedEntity)::DownCast(model->Value(i))) {
            Interface_EntityIterator parts;
            for (unknown->FillShared(parts); parts.More(); parts.Next())
                if (parts.Value()->IsKind(STANDARD_TYPE(StepShape_ConnectedFaceSet))) return true;
        }
    return false;
}
// What bodies consist of, and what places them; not what is told of them, such as dimensions and properties.
bool is_of_bodies(const std::string& type) {
    static const std::regex kinds(
        "StepGeom_.*"
        "|StepShape_(?!.*(Dimension|Angular|Toleranc|Qualif|Limits|Parameters)).*"
        "|StepRepr_.*(Transformation|RepresentationRelationship|Map|Usage|DefinitionShape|Context).*");
    return std::regex_match(type, kinds);
}
// The translator follows references without looking, so wrong ones must not get to it. Faults elsewhere do no harm. Nor
// do names that nobody gave, which many systems leave out, and views and remarks that the library doesn't know, where
// they lie beside the bodies.
bool is_damaged(const Session& session) {
    const Handle(Interface_InterfaceModel) model = session->Model();
    const auto has_fault = [](const Handle(Interface_Check) & check, auto&& does_harm) {
        for (int i = 1; i <= check->NbFails(); ++i)
            if (does_harm(std::string_view(check->CFail(i)))) return true;
        return false;
    };
    const auto lies_in_head = [](std::string_view fault) { // all others are of syntax, or missing and doubled entities
        return fault.starts_with("Parameter") || fault.starts_with("Count of Parameters");
    };
    if (has_fault(model->GlobalCheck(), std::not_fn(lies_in_head))) return true;
    for (int i = 1; i <= model->NbEntities(); ++i) {
        const Handle(Interface_Check) check = model->Check(i, true);
        if (!check->HasFailed()) continue;
        const std::string type = model->Value(i)->DynamicType()->Name();
        const bool may_hold_anything = type == "StepShape_ShapeRepresentation";
        const auto does_harm = [&](std::string_view fault) {
            const bool is_unknown_item = fault.ends_with("(representation_item) : Entity has illegal type");
            return !fault.ends_with("not a quoted String") &&
                   !(may_hold_anything && is_unknown_item && !holds_unknown_body(model));
        };
        if (is_of_bodies(type) && has_fault(check, does_harm)) return true;
    }
    return false;
}
// Writers put up to 2e100 for the ends of endless lines; on numbers whose square overflows the translator never ends.
bool has_absurd_numbers(const Handle(Interface_InterfaceModel) & model) {
    const auto is_absurd = [](double x) { return !(std::abs(x) < 1e150); };
    for (int i = 1; i <= model->NbEntities(); ++i) {
        if (const auto p = Handle(StepGeom_CartesianPoint)::DownCast(model->Value(i)))
            for (int k = 1; k <= p->NbCoordinates(); ++k)
                if (is_absurd(p->CoordinatesValue(k))) return true;
        if (const auto d = Handle(StepGeom_Direction)::DownCast(model->Value(i)); d && d->DirectionRatios())
            for (int k = 1; k <= d->NbDirectionRatios(); ++k)
                if (is_absurd(d->DirectionRatiosValue(k))) return true;
    }
    return false;
}
bool is_out_of_bounds(const BV_product& p) {
    const auto is_far = [](double metres) { return !(std::abs(metres) < 1e8); }; // map coordinates stay below it
    for (const BV_ENTITY_t body : p.bodies) {
        Bnd_Box bounds;
        BRepBndLib::Add(occ_shape(body), bounds, false);
        const Box3 b = occ_box(bounds);
        if (std::ranges::any_of(std::array{b.lo.x, b.lo.y, b.lo.z, b.hi.x, b.hi.y, b.hi.z}, is_far)) return true;
    }
    return std::ranges::any_of(p.components, [&](const auto& c) { return std::ranges::any_of(c.placement.m, is_far); });
}
void add_losses(std::vector<std::string>& losses, const std::vector<Session>& sessions) {
    int pieces = 0, sheets = 0;
    for (const Session& session : sessions) {
        const Handle(Transfer_TransientProcess) process = session->TransferReader()->TransientProcess();
        for (Interface_CheckIterator i = process->CheckList(false); i.More(); i.Next())
            pieces += i.Value()->HasFailed() && !i.Value()->Entity()->IsKind(STANDARD_TYPE(StepBasic_DocumentFile));
        for (int i = 1; i <= session->Model()->NbEntities(); ++i)
            if (const auto body = Handle(StepShape_SolidModel)::DownCast(session->Model()->Value(i))) {
                const TopoDS_Shape shape = TransferBRep::ShapeResult(process, body);
                sheets += !shape.IsNull() && !TopExp_Explorer(shape, TopAbs_SOLID).More();
            }
    }
    if (pieces) losses.push_back(std::to_string(pieces) + " pieces of its geometry could not be read and are missing");
    if (sheets) losses.push_back("solids whose faces leave gaps, and which are only sheets: " + std::to_string(sheets));
}

// Told by its size, as each system calls the inch by another name.
double unit_of(const Handle(Interface_InterfaceModel) & model) {
    Handle(StepRepr_GlobalUnitAssignedContext) units;
    for (int i = 1; i <= model->NbEntities() && !units; ++i)
        if (const auto c =
                Handle(StepGeom_GeomRepContextAndGlobUnitAssCtxAndGlobUncertaintyAssCtx)::DownCast(model->Value(i)))
            units = c->GlobalUnitAssignedContext();
        else if (const auto c = Handle(StepGeom_GeometricRepresentationContextAndGlobalUnitAssignedContext)::DownCast(
                     model->Value(i)))
            units = c->GlobalUnitAssignedContext();
    STEPConstruct_UnitContext factors;
    if (units) factors.ComputeFactors(units);
    return factors.LengthDone() ? std::round(factors.LengthFactor() * 1e6) / 1e6 : 0.001;
}

// ---- a file with its outer files --------------------------------------------------------------------------------

constexpr char too_large[] = "is damaged: it holds numbers beyond the size of any model";

std::chrono::seconds patience_for(std::uintmax_t size) { // it needs about 1 s for 1 MB
    return std::chrono::seconds(15 + size / 20'000);
}

// Copies of a file and its outer files, as the library can read them. Each outer file is first read by itself, so that
// a damaged one keeps no other from opening.
class Copies {
  public:
    explicit Copies(std::filesystem::path folder) : m_folder(std::move(folder)) {}
    std::filesystem::path Add(const std::filesystem::path& file);
    std::string FaultOf(const std::string& outer) const {
        const auto fault = m_faults.find(outer);
        return fault == m_faults.end() || fault->second.empty() ? "does not exist" : fault->second;
    }

  private:
    std::filesystem::path Write(const std::filesystem::path& name, const std::string& text) const;
    void AddOuter(const std::filesystem::path& beside, const std::string& text);

    std::filesystem::path m_folder;
    std::map<std::string, std::string> m_faults; // of outer files; empty: it is sound, or not there
};

class OpenModel {
  public:
    explicit OpenModel(const std::filesystem::path& copy) {
        m_reader.SetColorMode(false);
        m_reader.SetLayerMode(false);
        m_reader.SetPropsMode(false);
        m_reader.SetGDTMode(false);
        m_reader.SetMatMode(false);
        m_reader.SetViewMode(false);
        if (m_reader.ReadFile(copy.c_str()) != IFSelect_RetDone) throw UnusableFile{"is damaged"};
        const Session session = m_reader.ChangeReader().WS();
        if (is_damaged(session)) throw UnusableFile{"is damaged"};
        if (has_absurd_numbers(session->Model())) throw UnusableFile{too_large};
        m_holdsShapes = m_reader.Transfer(m_document);
    }
    BV_model Translate(const Copies& copies) {
        std::vector<Session> sessions{m_reader.ChangeReader().WS()};
        std::vector<std::string> losses;
        for (OuterFiles::Iterator i(m_reader.ExternFiles()); i.More(); i.Next())
            if (i.Value()->GetLoadStatus() == IFSelect_RetDone)
                sessions.push_back(i.Value()->GetWS());
            else
                losses.push_back(std::string(i.Key().ToCString()) + " " + copies.FaultOf(i.Key().ToCString()) +
                                 ", and is missing with all that lies in it");
        TDF_LabelSequence free;
        XCAFDoc_DocumentTool::ShapeTool(m_document->Main())->GetFreeShapes(free);
        BV_model model = ModelReader().read(free, sessions, m_reader);
        model.unit = unit_of(sessions[0]->Model());
        if (!m_holdsShapes || std::ranges::all_of(model.products, [](const BV_product& p) { return p.bodies.empty(); }))
            throw UnusableFile{"holds no bodies" + (losses.empty() ? "" : ": " + losses[0])};
        add_losses(losses, sessions);
        model.losses = losses;
        if (std::ranges::any_of(model.products, is_out_of_bounds)) throw UnusableFile{too_large};
        return model;
    }

  private:
    STEPCAFControl_Reader m_reader;
    Handle(TDocStd_Document) m_document = new_document();
    bool m_holdsShapes;
};

std::filesystem::path Copies::Write(const std::filesystem::path& name, const std::string& text) const {
    create_directories((m_folder / name).parent_path());
    std::ofstream copy(m_folder / name, std::ios::binary);
    copy << text;
    copy.close();
    if (!copy) // such as on a full disk
        throw UnusableFile{"cannot be read, as no copy of it can be written to " + m_folder.parent_path().string() +
                           ": " + std::generic_category().message(errno)};
    return m_folder / name;
}
std::filesystem::path Copies::Add(const std::filesystem::path& file) {
    const std::string text = TextOfStepFile(file);
    AddOuter(file.parent_path(), text);
    return Write(file.filename(), text);
}
static void check_alone(const std::filesystem::path& copy) {
    const auto fault = [&]() -> std::string {
        try {
            return OpenModel(copy), "";
        } catch (const UnusableFile& e) { return e.cause; }
    };
    const auto told = RunInChildProcess(fault, patience_for(file_size(copy)));
    if (told != "") throw UnusableFile{told.value_or("is damaged")};
}
void Copies::AddOuter(const std::filesystem::path& beside, const std::string& text) {
    for (const std::string& name : OuterFilesIn(text)) {
        const std::filesystem::path inside = std::filesystem::path(name).lexically_normal(), file = beside / inside;
        const bool leads_away = inside.is_absolute() || inside.string().starts_with("..");
        if (leads_away || !is_regular_file(file) || !m_faults.try_emplace(name).second) continue;
        try {
            const std::string own = TextOfStepFile(file);
            check_alone(Write(inside, own));
            AddOuter(file.parent_path(), own);
        } catch (const UnusableFile& e) {
            m_faults[name] = e.cause;
            remove(m_folder / inside);
        }
    }
}

// ---- a model on its way from one process to another -------------------------------------------------------------

// Hands over each member, for writing and reading alike.
template <class F> void each_member(BV_model& model, F&& pass) {
    const auto pass_size = [&](auto& list) {
        std::size_t n = list.size();
        pass(n);
        list.resize(n);
    };
    pass(model.roots), pass(model.unit), pass_size(model.losses), pass_size(model.products);
    for (std::string& loss : model.losses) pass(loss);
    for (BV_product& p : model.products) {
        pass(p.name), pass(p.number), pass_size(p.bodies), pass_size(p.components), pass_size(p.body_names);
        for (BV_ENTITY_t& body : p.bodies) pass(body);
        for (std::string& name : p.body_names) pass(name);
        for (BV_component& c : p.components) pass(c.product), pass(c.placement), pass(c.name);
    }
}
std::string packed(BV_model model) {
    std::string out;
    each_member(model, [&]<class T>(const T& member) {
        if constexpr (std::is_same_v<T, BV_ENTITY_t>)
            KYR::OM::pack(out, KYR::Kernel::write_shape(occ_shape(member)));
        else
            KYR::OM::pack(out, member);
    });
    return out;
}
BV_model unpacked(std::string_view in) {
    BV_model model;
    each_member(model, [&]<class T>(T& member) {
        if constexpr (std::is_same_v<T, BV_ENTITY_t>) {
            std::string shape;
            KYR::OM::unpack(in, shape);
            member = occ_new_body(KYR::Kernel::read_shape(shape));
        } else
            KYR::OM::unpack(in, member);
    });
    return model;
}

struct WorkFolder { // of a process that may crash: the one that started it tidies up
    std::filesystem::path path;
    WorkFolder() {
        std::string name = std::filesystem::temp_directory_path() / "seam_XXXXXX";
        if (!mkdtemp(name.data())) ERROR_raise(Fault::file_unusable, "No folder can be made like " + name);
        path = name;
    }
    WorkFolder(const WorkFolder&) = delete;
    ~WorkFolder() {
        std::error_code any;
        remove_all(path, any);
    }
};

class Translators final : public BV_translators {
  public:
    BV_model read_step(const std::filesystem::path&) const override;
    void write_step(const std::filesystem::path&, const BV_model&) const override;
};
Translators translators;
const KYR::System::LibraryCallbackRegistrant published(static_cast<BV_translators*>(&translators));

// No check finds all that makes the translator crash or go round in circles, so it works in a process of its own.
BV_model Translators::read_step(const std::filesystem::path& file) const {
    guarded(file, [&] { return CheckHead(file), 0; });
    std::uintmax_t size = 0; // with outer files, which lie beside it
    const std::filesystem::path folder = absolute(file).parent_path();
    for (const std::filesystem::path beside : CFI_list_files(folder))
        if (beside.extension() == file.extension()) size += file_size(folder / beside);
    const WorkFolder copies;
    const auto translate = [&] {
        set_up_translators();
        Copies all(copies.path);
        return packed(OpenModel(all.Add(absolute(file))).Translate(all));
    };
    const std::optional<std::string> model =
        RunInChildProcess([&] { return guarded(file, translate); }, patience_for(size));
    if (!model) raise(file, "is damaged");
    return guarded(file, [&] { return unpacked(*model); });
}

void Translators::write_step(const std::filesystem::path& file, const BV_model& model) const {
    guarded(file, [&] {
        set_up_translators();
        Interface_Static::SetCVal("write.step.unit", model.unit == 0.0254 ? "INCH" : model.unit == 1 ? "M" : "MM");
        const Handle(TDocStd_Document) document = new_document();
        const Handle(XCAFDoc_ShapeTool) shapes = XCAFDoc_DocumentTool::ShapeTool(document->Main());
        std::vector<TDF_Label> labels;
        for (const BV_product& p : model.products) {
            std::vector<TopoDS_Shape> all;
            for (const BV_ENTITY_t b : p.bodies) all.push_back(occ_shape(b));
            labels.push_back(p.components.empty()
                                 ? shapes->AddShape(all.size() == 1 ? all[0] : KYR::Shape::compound_of(all), false)
                                 : shapes->NewShape());
            TDataStd_Name::Set(labels.back(), TCollection_ExtendedString(p.name.c_str(), true));
        }
        for (std::size_t i = 0; i < model.products.size(); ++i)
            for (const BV_component& c : model.products[i].components) {
                const TDF_Label l = shapes->AddComponent(labels[i], labels[static_cast<std::size_t>(c.product)],
                                                         TopLoc_Location(occ_transform(c.placement)));
                if (!c.name.empty()) TDataStd_Name::Set(l, TCollection_ExtendedString(c.name.c_str(), true));
            }
        shapes->UpdateAssemblies();
        STEPCAFControl_Writer writer;
        if (!writer.Transfer(document, STEPControl_AsIs) || writer.Write(file.c_str()) != IFSelect_RetDone)
            raise(file, "cannot be written");
        return 0;
    });
}
} // namespace
