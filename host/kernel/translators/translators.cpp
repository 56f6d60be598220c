// STEP files.
#include "host/kernel/translators/translators.h"
#include "host/kernel/occ.h"
#include "host/kernel/shape/sheet.h"
#include "host/kernel/shape_bytes.h"
#include "host/om/value.h"
#include "host/system/child.h"
#include "host/system/library.h"
#include <BRepAdaptor_Surface.hxx>
#include <BRepBndLib.hxx>
#include <Interface_Check.hxx>
#include <Interface_CheckIterator.hxx>
#include <Interface_InterfaceModel.hxx>
#include <Interface_Static.hxx>
#include <Message.hxx>
#include <Message_Messenger.hxx>
#include <Message_Printer.hxx>
#include <STEPCAFControl_Reader.hxx>
#include <STEPCAFControl_Writer.hxx>
#include <STEPControl_Controller.hxx>
#include <ShapeCustom.hxx>
#include <StepBasic_Product.hxx>
#include <StepBasic_ProductDefinition.hxx>
#include <StepBasic_ProductDefinitionFormation.hxx>
#include <StepGeom_CartesianPoint.hxx>
#include <StepGeom_Direction.hxx>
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

namespace {
[[noreturn]] void raise(const std::filesystem::path& file, const std::string& cause) {
    ERROR_raise(Fault::file_unusable, "File " + file.string() + " " + cause);
}

// Reads the file's two ends: a wrong or cut file is refused before the reader spends time and memory on it.
void check_ends(const std::filesystem::path& file) {
    constexpr std::string_view head = "ISO-10303-21", tail = "END-ISO-10303-21";
    if (!std::filesystem::is_regular_file(file)) raise(file, "does not exist");
    std::ifstream in(file, std::ios::binary);
    std::string text(1024, '\0');
    const auto holds = [&](std::string_view mark) {
        in.read(text.data(), static_cast<std::streamsize>(text.size()));
        const bool found =
            std::string_view(text.data(), static_cast<std::size_t>(in.gcount())).find(mark) != std::string_view::npos;
        in.clear();
        return found;
    };
    if (!in) raise(file, "cannot be opened");
    if (!holds(head)) raise(file, "is of another kind: it does not begin with \"" + std::string(head) + '"');
    const auto size = std::filesystem::file_size(file);
    in.seekg(static_cast<std::streamoff>(size > text.size() ? size - text.size() : 0));
    if (!holds(tail)) raise(file, "is incomplete");
}

// Whatever goes wrong becomes an error that names the file, and the bodies made so far go.
template <class F> auto guarded(const std::filesystem::path& file, F&& f) {
    UNDO_scope made_so_far;
    try {
        auto result = f();
        made_so_far.keep();
        return result;
    } catch (const KYR::Error::Exception&) { throw; } catch (const Standard_Failure& e) {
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
// Faces that are told as offsets of others, such as the far side of a formed sheet, become faces of their own: nothing
// can be led exactly along them.
TopoDS_Shape without_offset_surfaces(const TopoDS_Shape& shape) {
    for (TopExp_Explorer x(shape, TopAbs_FACE); x.More(); x.Next())
        if (BRepAdaptor_Surface(TopoDS::Face(x.Current()), false).GetType() == GeomAbs_OffsetSurface)
            return ShapeCustom::ConvertToBSpline(shape, false, false, true, false);
    return shape;
}
BV_list bodies_of(const TopoDS_Shape& shape) {
    BV_list out;
    for (const TopoDS_Shape& piece : pieces_of(shape)) out.push_back(occ_new_body(without_offset_surfaces(piece)));
    return out;
}

// ---- STEP -------------------------------------------------------------------------------------------------------

// The library's translators are set up by global values, and write what they do to standard output.
void set_up_translators() {
    Message::DefaultMessenger()->ChangePrinters().Clear();
    STEPControl_Controller::Init();
    Interface_Static::SetCVal("xstep.cascade.unit", "M");
}

Handle(TDocStd_Document) new_document() {
    const Handle(TDocStd_Document) d = new TDocStd_Document("BinXCAF");
    XCAFDoc_DocumentTool::Set(d->Main(), false);
    return d;
}

std::string name_of(const TDF_Label& label) {
    Handle(TDataStd_Name) name;
    if (!label.FindAttribute(TDataStd_Name::GetID(), name)) return {};
    return TCollection_AsciiString(name->Get()).ToCString(); // UTF-8
}

class ModelReader {
  public:
    BV_model read(const TDF_LabelSequence& free, STEPCAFControl_Reader& reader) {
        read_body_names(reader.ChangeReader().WS());
        for (const TDF_Label& l : free) m_model.roots.push_back(product(l));
        read_numbers(reader);
        return std::move(m_model);
    }

  private:
    void read_body_names(const Handle(XSControl_WorkSession) & session) {
        for (int i = 1; i <= session->Model()->NbEntities(); ++i) {
            const auto item = Handle(StepShape_SolidModel)::DownCast(session->Model()->Value(i));
            if (!item || !item->Name() || item->Name()->IsEmpty()) continue;
            const TopoDS_Shape body = TransferBRep::ShapeResult(session->TransferReader()->TransientProcess(), item);
            if (!body.IsNull()) m_bodyNames[body.TShape().get()] = item->Name()->ToCString();
        }
    }
    void read_numbers(STEPCAFControl_Reader& reader) { // the document keeps only the names of the products
        const Handle(XSControl_WorkSession) session = reader.ChangeReader().WS();
        for (int i = 1; i <= session->Model()->NbEntities(); ++i) {
            const auto definition = Handle(StepBasic_ProductDefinition)::DownCast(session->Model()->Value(i));
            if (!definition || !definition->Formation() || !definition->Formation()->OfProduct()) continue;
            const auto number = definition->Formation()->OfProduct()->Id();
            const TDF_Label* label = reader.GetShapeLabelMap().Seek(
                TransferBRep::ShapeResult(session->TransferReader()->TransientProcess(), definition));
            // Where nobody gave one, the library has put its own name there, the same into every file.
            const bool is_given =
                number && !std::string_view(number->ToCString()).starts_with("Open CASCADE STEP translator");
            if (const auto known = is_given && label ? m_known.find(entry(*label)) : m_known.end();
                known != m_known.end())
                m_model.products[static_cast<std::size_t>(known->second)].number = number->ToCString();
        }
    }
    int product(const TDF_Label& label) {
        const std::string path = entry(label);
        if (const auto known = m_known.find(path); known != m_known.end()) return known->second;
        const int index = m_known[path] = static_cast<int>(m_model.products.size());
        m_model.products.emplace_back();
        BV_product p{name_of(label), {}, {}};
        if (XCAFDoc_ShapeTool::IsAssembly(label)) {
            TDF_LabelSequence components;
            XCAFDoc_ShapeTool::GetComponents(label, components);
            for (const TDF_Label& c : components) {
                TDF_Label used;
                if (!XCAFDoc_ShapeTool::GetReferredShape(c, used)) continue;
                const Matrix4 at = occ_matrix(XCAFDoc_ShapeTool::GetLocation(c).Transformation());
                const std::string name = name_of(c); // the library's own place for it, when nobody gave one
                p.components.push_back({product(used), at, name.starts_with("=>[") ? "" : name});
            }
        } else
            p.bodies = bodies_of(XCAFDoc_ShapeTool::GetShape(label));
        if (p.bodies.size() > 1)
            for (const TopoDS_Shape& piece : pieces_of(XCAFDoc_ShapeTool::GetShape(label)))
                p.body_names.push_back(m_bodyNames[piece.TShape().get()]);
        m_model.products[static_cast<std::size_t>(index)] = std::move(p);
        return index;
    }
    static std::string entry(const TDF_Label& label) {
        TCollection_AsciiString text;
        TDF_Tool::Entry(label, text);
        return text.ToCString();
    }

    BV_model m_model;
    std::map<std::string, int> m_known;
    std::map<const TopoDS_TShape*, std::string> m_bodyNames;
};

// The translator follows references without looking, so wrong ones must not get to it. Faults in texts, colours and
// dates do no harm.
bool is_damaged(const Handle(XSControl_WorkSession) & session) {
    if (session->Model()->GlobalCheck()->HasFailed()) return true; // syntax, missing and doubled entities
    for (Interface_CheckIterator i = session->ModelCheckList(); i.More(); i.Next()) {
        if (!i.Value()->HasFailed() || i.Value()->Entity().IsNull()) continue;
        const std::string_view type = i.Value()->Entity()->DynamicType()->Name();
        if (type.starts_with("StepGeom_") || type.starts_with("StepShape_") || type.starts_with("StepRepr_"))
            return true;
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
int count_losses(const Handle(XSControl_WorkSession) & session) {
    int losses = 0;
    for (Interface_CheckIterator i = session->TransferReader()->TransientProcess()->CheckList(false); i.More();
         i.Next())
        losses += i.Value()->HasFailed();
    return losses;
}

double unit_of(STEPCAFControl_Reader& reader) {
    TColStd_SequenceOfAsciiString lengths, angles, solid_angles;
    reader.ChangeReader().FileUnits(lengths, angles, solid_angles);
    const std::string unit = lengths.IsEmpty() ? "" : lengths.First().ToCString();
    if (unit.find("INCH") != std::string::npos || unit.find("inch") != std::string::npos) return 0.0254;
    if (unit == "metre") return 1;
    return 0.001;
}

BV_model translate(const std::filesystem::path& file) {
    constexpr char too_large[] = "is damaged: it holds numbers beyond the size of any model";
    set_up_translators();
    STEPCAFControl_Reader reader;
    reader.SetColorMode(false);
    reader.SetLayerMode(false);
    reader.SetPropsMode(false);
    if (reader.ReadFile(file.c_str()) != IFSelect_RetDone) raise(file, "is damaged");
    const Handle(XSControl_WorkSession) session = reader.ChangeReader().WS();
    if (is_damaged(session)) raise(file, "is damaged");
    if (has_absurd_numbers(session->Model())) raise(file, too_large);
    Handle(TDocStd_Document) document = new_document();
    if (!reader.Transfer(document)) raise(file, "holds no bodies");
    TDF_LabelSequence free;
    XCAFDoc_DocumentTool::ShapeTool(document->Main())->GetFreeShapes(free);
    BV_model model = ModelReader().read(free, reader);
    model.unit = unit_of(reader);
    model.losses = count_losses(session);
    if (std::ranges::all_of(model.products, [](const BV_product& p) { return p.bodies.empty(); }))
        raise(file, "holds no bodies");
    if (std::ranges::any_of(model.products, is_out_of_bounds)) raise(file, too_large);
    return model;
}

// ---- a model on its way from one process to another -------------------------------------------------------------

// Hands over each member, for writing and reading alike.
template <class F> void each_member(BV_model& model, F&& pass) {
    const auto pass_size = [&](auto& list) {
        std::size_t n = list.size();
        pass(n);
        list.resize(n);
    };
    pass(model.roots), pass(model.unit), pass(model.losses), pass_size(model.products);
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

class Translators final : public BV_translators {
  public:
    BV_model read_step(const std::filesystem::path&) const override;
    void write_step(const std::filesystem::path&, const BV_model&) const override;
};
Translators translators;
const KYR::System::LibraryCallbackRegistrant published(static_cast<BV_translators*>(&translators));

// No check finds all that makes the translator crash or go round in circles, so it works in a process of its own.
BV_model Translators::read_step(const std::filesystem::path& file) const {
    check_ends(file);
    const std::chrono::seconds patience(15 + std::filesystem::file_size(file) / 20'000); // it needs about 1 s for 1 MB
    const std::optional<std::string> model =
        RunInChildProcess([&] { return guarded(file, [&] { return packed(translate(file)); }); }, patience);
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
