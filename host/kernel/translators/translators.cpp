// STEP files.
#include "host/kernel/translators/translators.h"
#include "host/kernel/occ.h"
#include "host/kernel/shape/sheet.h"
#include "host/kernel/shape_bytes.h"
#include "host/kernel/translators/elementary.h"
#include "host/kernel/translators/soundness.h"
#include "host/kernel/translators/text.h"
#include "host/om/value.h"
#include "host/system/child.h"
#include "host/system/files.h"
#include "host/system/library.h"
#include <Interface_InterfaceModel.hxx>
#include <Interface_Static.hxx>
#include <Message.hxx>
#include <Message_Printer.hxx>
#include <STEPCAFControl_Controller.hxx>
#include <STEPCAFControl_ExternFile.hxx>
#include <STEPCAFControl_Reader.hxx>
#include <STEPCAFControl_Writer.hxx>
#include <STEPConstruct_UnitContext.hxx>
#include <StepGeom_GeomRepContextAndGlobUnitAssCtxAndGlobUncertaintyAssCtx.hxx>
#include <StepGeom_GeometricRepresentationContextAndGlobalUnitAssignedContext.hxx>
#include <StepRepr_GlobalUnitAssignedContext.hxx>
#include <TDF_LabelSequence.hxx>
#include <TDataStd_Name.hxx>
#include <TDocStd_Document.hxx>
#include <XCAFDoc_DocumentTool.hxx>
#include <XCAFDoc_ShapeTool.hxx>
#include <algorithm>
#include <fstream>

namespace {
// Reads STEP files into a `BV_model` and writes such models back, with the Open CASCADE library as
// translator. Reading runs in a child process: the file and the outer files it names are copied to
// a temporary folder, each outer file found is tried out in a further child, and then the main
// copy is opened, checked and translated. The model returns as a string, from which the calling
// process makes bodies of its own. Writing runs in the calling process. The library's global
// settings must be in place before a reader or writer is made.
[[noreturn]] void raise(const std::filesystem::path& file, const std::string& cause) {
    ERROR_raise(Fault::file_unusable, "File " + file.string() + " " + cause);
}
// Whatever goes wrong becomes an error that names the file, and the bodies made so far go.
template <class F> auto guarded(const std::filesystem::path& file, F&& f) {
    // Bodies made in `f` stay only if `keep` is reached, so an exception on the way undoes them.
    // `f` must return something, as `result` cannot be void; callers with nothing to tell return
    // 0.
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

// ---- STEP -------------------------------------------------------------------------------------------------------

// Hands each file to the translator with its planes and cylinders told as such, also the outer files, which the library
// opens by itself.
class Controller : public STEPCAFControl_Controller {
    DEFINE_STANDARD_RTTI_INLINE(Controller, STEPCAFControl_Controller) // so that the library's own does not replace it

    Handle(Transfer_ActorOfTransientProcess) ActorRead(const Handle(Interface_InterfaceModel) & model) const override {
        // This must come before the base class makes its actor, so that the transfer meets the
        // entities as changed here.
        make_elementary(model);
        return STEPCAFControl_Controller::ActorRead(model);
    }
};

// The library's translators are set up by global values, and write what they do to standard output.
void set_up_translators() {
    Message::DefaultMessenger()->ChangePrinters().Clear();
    // The order matters: Init records the library's own controller, and AutoRecord then puts this
    // one in its place, which works as its type derives from the recorded one.
    STEPCAFControl_Controller::Init();
    Handle(Controller)(new Controller)->AutoRecord();
    Interface_Static::SetCVal("xstep.cascade.unit", "M");
    Interface_Static::SetRVal("read.maxprecision.val", 1e-3); // in that unit, too: an edge may become 1 mm thick
    // What the library reads are copies of what TextOfStepFile returned, which is UTF-8 whatever
    // the file itself was written in.
    Interface_Static::SetCVal("read.step.codepage", "UTF8");
}
// Made without an application. The tools are set on the main label itself, where ShapeTool(Main())
// looks for them later.
Handle(TDocStd_Document) new_document() {
    const Handle(TDocStd_Document) d = new TDocStd_Document("BinXCAF");
    XCAFDoc_DocumentTool::Set(d->Main(), false);
    return d;
}

// Told by its size, as each system calls the inch by another name.
double unit_of(const Handle(Interface_InterfaceModel) & model) {
    // The search ends at the first context that has units; a file that mixes units is told by that
    // one alone.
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
    // Rounding to six places takes off what the multiplication left: an inch of 25.4 times 0.001
    // becomes 25400 / 1e6, which is exactly the 0.0254 that write_step compares with. A file that
    // tells no length unit counts as one in millimetres.
    return factors.LengthDone() ? std::round(factors.LengthFactor() * 1e6) / 1e6 : 0.001;
}

// ---- a file with its outer files --------------------------------------------------------------------------------

constexpr char too_large[] = "is damaged: it holds numbers beyond the size of any model";

// A file of 1 MB gets 15 + 50 = 65 s. The division drops the rest, so below 20 kB it is the 15 s
// alone.
std::chrono::seconds patience_for(std::uintmax_t size) { // it needs about 1 s for 1 MB
    return std::chrono::seconds(15 + size / 20'000);
}

// Copies of a file and its outer files, as the library can read them. Each outer file is first read by itself, so that
// a damaged one keeps no other from opening.
class Copies {
  public:
    explicit Copies(std::filesystem::path folder) : m_folder(std::move(folder)) {}
    std::filesystem::path Add(const std::filesystem::path& file);
    // Names that AddOuter passed over have no entry and are told as missing. So is a file that
    // passed its check, but that the library still did not load.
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

using OuterFiles = NCollection_DataMap<TCollection_AsciiString, Handle(STEPCAFControl_ExternFile)>;

// The constructor reads and checks, and is all that check_alone needs; Translate then makes the
// bodies, and needs the same object, as the reader holds the sessions and the document the shapes.
class OpenModel {
  public:
    explicit OpenModel(const std::filesystem::path& copy) {
        // A `BV_model` has no place for any of this, so the library need not translate it.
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
        // No shapes is no error yet: an outer file may hold nothing but references to further
        // ones, and must still pass check_alone. Translate judges it for the whole.
        m_holdsShapes = m_reader.Transfer(m_document);
    }
    BV_model Translate(const Copies& copies) {
        // The main file's session stays first, as the unit is taken from sessions[0]. Outer files
        // follow if they were loaded; each of the others becomes a loss, such as "wheel.stp does
        // not exist, and is missing with all that lies in it".
        std::vector<Session> sessions{m_reader.ChangeReader().WS()};
        std::vector<std::string> losses;
        for (OuterFiles::Iterator i(m_reader.ExternFiles()); i.More(); i.Next())
            if (i.Value()->GetLoadStatus() == IFSelect_RetDone)
                sessions.push_back(i.Value()->GetWS());
            else
                losses.push_back(std::string(i.Key().ToCString()) + " " + copies.FaultOf(i.Key().ToCString()) +
                                 ", and is missing with all that lies in it");
        // Free shapes are those that no assembly uses as a component, so they are the tops from
        // which ReadProducts starts.
        TDF_LabelSequence free;
        XCAFDoc_DocumentTool::ShapeTool(m_document->Main())->GetFreeShapes(free);
        BV_model model = ReadProducts(free, sessions, m_reader);
        model.unit = unit_of(sessions[0]->Model());
        // A model without products ends here too, as all_of holds for an empty list. The first
        // loss is added since a missing outer file is often why nothing is left.
        if (!m_holdsShapes || std::ranges::all_of(model.products, [](const BV_product& p) { return p.bodies.empty(); }))
            throw UnusableFile{"holds no bodies" + (losses.empty() ? "" : ": " + losses[0])};
        add_losses(losses, sessions);
        // Losses of whole files go before those that ReadProducts has noted by itself.
        model.losses.insert(model.losses.begin(), losses.begin(), losses.end());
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
    // Closed before the test, since text still in the buffer may fail to be written only now.
    copy.close();
    if (!copy) // such as on a full disk
        throw UnusableFile{"cannot be read, as no copy of it can be written to " + m_folder.parent_path().string() +
                           ": " + std::generic_category().message(errno)};
    return m_folder / name;
}
// The outer files are copied first, under the same relative names, so that the library finds them
// beside the copy when it opens it.
std::filesystem::path Copies::Add(const std::filesystem::path& file) {
    const std::string text = TextOfStepFile(file);
    AddOuter(file.parent_path(), text);
    return Write(file.filename(), text);
}
// The child answers with the cause, or with "" if the copy opens. No answer at all also differs
// from "", and then counts as damage.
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
        // Joined to `m_folder`, such a name would lead out of it: an absolute path replaces the
        // folder altogether. Normalizing first turns "a/../../b.stp" into "../b.stp", so that a
        // look at the start is enough.
        const bool leads_away = inside.is_absolute() || inside.string().starts_with("..");
        // The entry is made last, so that a missing file gets none. A name that has one already is
        // passed over, which also ends circles, such as two files that name each other.
        if (leads_away || !is_regular_file(file) || !m_faults.try_emplace(name).second) continue;
        try {
            const std::string own = TextOfStepFile(file);
            // Checked before its own outer files are looked at. Their faults are caught in the
            // inner call and noted under their own names, so they do not spoil this one.
            check_alone(Write(inside, own));
            AddOuter(file.parent_path(), own);
        } catch (const UnusableFile& e) {
            m_faults[name] = e.cause;
            // Without its copy the library cannot load the damaged file again, and Translate
            // reports it as a loss with the cause noted here.
            remove(m_folder / inside);
        }
    }
}

// ---- a model on its way from one process to another -------------------------------------------------------------

// Hands over each member, for writing and reading alike.
template <class F> void each_member(BV_model& model, F&& pass) {
    // Both directions must meet the members in the same order, each size before its elements. In
    // writing, resize changes nothing; in reading, a list of 0 grows to the 3 just read before the
    // loops below go over it. A member of the model that is not passed here is lost on the way.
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
// Bodies go as the bytes of their shapes, since a `BV_ENTITY_t` means something only in the
// process that made it. The model is taken by value because each_member wants one it may change.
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
// `in` is captured by reference, so that each unpack goes on where the last one stopped. Bodies
// are made anew here, so the caller guards this call.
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
        // mkdtemp writes the real name over the six X in place, hence `data()` of a string that
        // can be changed.
        std::string name = std::filesystem::temp_directory_path() / "seam_XXXXXX";
        if (!mkdtemp(name.data())) ERROR_raise(Fault::file_unusable, "No folder can be made like " + name);
        path = name;
    }
    // A copy would remove the folder while the other still needs it.
    WorkFolder(const WorkFolder&) = delete;
    ~WorkFolder() {
        // Taking an error code keeps remove_all from throwing out of a destructor, which would end
        // the program.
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
// The cast publishes the object as the interface that other libraries know, as the class itself is
// hidden in this namespace.
const KYR::System::LibraryCallbackRegistrant published(static_cast<BV_translators*>(&translators));

// No check finds all that makes the translator crash or go round in circles, so it works in a process of its own.
BV_model Translators::read_step(const std::filesystem::path& file) const {
    guarded(file, [&] { return CheckHead(file), 0; });
    // Which of them belong to the file is not known yet, so all with its extension count, the file
    // itself among them. Strangers only lengthen the wait.
    std::uintmax_t size = 0; // with outer files, which lie beside it
    const std::filesystem::path folder = absolute(file).parent_path();
    for (const std::filesystem::path beside : CFI_list_files(folder))
        if (beside.extension() == file.extension()) size += file_size(folder / beside);
    const WorkFolder copies;
    // This runs in the child, so the global settings made here do not reach the caller. `all` must
    // outlive Translate, which asks it for the faults of outer files.
    const auto translate = [&] {
        set_up_translators();
        Copies all(copies.path);
        return packed(OpenModel(all.Add(absolute(file))).Translate(all));
    };
    const std::optional<std::string> model =
        RunInChildProcess([&] { return guarded(file, translate); }, patience_for(size));
    // No answer means that the child crashed or ran out of time.
    if (!model) raise(file, "is damaged");
    return guarded(file, [&] { return unpacked(*model); });
}

void Translators::write_step(const std::filesystem::path& file, const BV_model& model) const {
    guarded(file, [&] {
        set_up_translators();
        // Inches and metres are kept; any other unit, such as 0.01 for centimetres, is written in
        // millimetres.
        Interface_Static::SetCVal("write.step.unit", model.unit == 0.0254 ? "INCH" : model.unit == 1 ? "M" : "MM");
        const Handle(TDocStd_Document) document = new_document();
        const Handle(XCAFDoc_ShapeTool) shapes = XCAFDoc_DocumentTool::ShapeTool(document->Main());
        std::vector<TDF_Label> labels;
        // All labels come before the first component, since a component may name a product further
        // down the list. labels[i] belongs to products[i].
        for (const BV_product& p : model.products) {
            std::vector<TopoDS_Shape> all = each(p.bodies, occ_shape);
            // `false` keeps a compound of several bodies as one product, where the library would
            // otherwise make an assembly of it. A product with components starts as an empty
            // label, filled below.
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
        // AddComponent leaves the shapes of the assemblies as they were; this builds them again
        // from their components, and must come before the transfer.
        shapes->UpdateAssemblies();
        STEPCAFControl_Writer writer;
        if (!writer.Transfer(document, STEPControl_AsIs) || writer.Write(file.c_str()) != IFSelect_RetDone)
            raise(file, "cannot be written");
        return 0;
    });
}
} // namespace
