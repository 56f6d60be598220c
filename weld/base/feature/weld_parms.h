// The base of all weld features. A weld type states what it is (Traits), what was picked for it (Inputs) and what it
// stores (exchange); names, icons, parents, link tests, checksums, finder answers and the post-update follow from that.
//
//     using FillBase = RecordFeature<DiedesGenericBCNewParms, FillRecord>;  // a macro argument holds no comma
//     class Fill : public FillBase {
//         OM_BEGIN(Fill, FillBase)
//         OM_PUBLIC
//         const WeldTraits& Traits() const override;
//         WeldInputs Inputs() const override;
//         void exchange(ItemIO&, FillRecord&) override;
//         BodyResult appl_create_body(ApplData&) override;
//     };
//
// Code that is no weld type itself asks a feature with parms_of<WeldParms>(feature), null for everything else.
#pragma once
#include "host/builder/sc_section.h"
#include "host/feature/facts.h"
#include "weld/base/feature/item_io.h"
#include "weld/base/feature/kind_of.h"
#include "weld/base/feature/record.h"
#include "weld/base/terms/faults.h"

namespace KYR::Weld {
enum WeldFlags : unsigned {
    no_copy = 1,
    no_cut = 2,
    no_move = 4,
    no_instance = 8,
    no_rollback = 16, // is not edited with the part rolled back
    multi_body = 32,
    no_body = 64,
    shows_parent = 128,      // has the icon of a parent when a transformed weld was made from it
    shows_retained = 256,    // says in its name and icon that connected parts are missing
    alerts_links = 512,      // broken links are an alert when its checksums are checked
    not_in_sets = 1024,      // is no weld where welds are listed or taken from a set
    point_attributes = 2048, // texts written on its point or body belong to the feature,
    point_locks = 4096,      // locked ones too
    lends_attributes = 8192, // its bodies and points answer with its attributes what they don't have themselves
    compound = 16384,        // only holds other welds together, and needs no identifier to be a weld object
};
struct WeldTraits {          // one constant for each class
    const char* className;   // "KYR::Weld::Fill"
    const char* journalName; // "QVOpen.Weld.Fill"
    const char* genericName; // "WELD_FILL"
    const char* namePrefix;  // "Fill"
    const char* icon;
    int kind;
    unsigned flags = 0;
    const char* typeName = nullptr;   // by which it is picked from a set; null: the generic name, "": never
    const char* recordless = nullptr; // what to call it in the refusal of a record; null: it takes one
};

struct WeldInputs {                     // null: not given
    std::vector<SC_collector*> faces{}; // one for each face set
    std::vector<SC_collector*> edges{};
    std::vector<SC_section*> sections{};
    std::vector<const SC_base*> All() const; // those that are given
};
using ConnectedParts = std::vector<std::vector<tag_t>>; // one entry for each component, with its bodies; 0: missing
struct SpecificChecksums { // numbers that tell whether somebody must look at the weld again, beside faces and body
    struct List {
        int alert;
        std::vector<double> values;
    };
    std::vector<List> lists{};
    int shapeAlert = Fault::not_as_approved; // for other numbers of values than were approved; 0: none
};

struct PlaceInOpening {   // from the middle of a hole, in metres
    double beside, along; // its axis
};

class Surroundings;
class WeldParms : public Describable {
  public:
    virtual ~WeldParms() = default;
    virtual const WeldTraits& Traits() const = 0;
    virtual int Kind() const { return Traits().kind; } // of weld points, point marks and datums: by their data
    virtual int SetKind() const { return Kind(); } // where welds are searched by kind; see WELD__ask_feat_type_of_set2
    virtual WeldInputs Inputs() const { return {}; }
    virtual ConnectedParts AskConnectedParts() const; // the bodies of the faces that were picked
    virtual bool LinksBroken();                       // an input comes from a link whose source is gone
    virtual bool IsMissingParts();                    // of an assembly; most welds are retained just then
    virtual SpecificChecksums AskSpecificChecksums() { return {}; }
    virtual void AddNotes(Surroundings&, std::vector<FREC_diagnostic>&) {} // that no build tells

    // Which of its face sets it really holds as edges, as a datum pin does; and the edges that it takes of such faces.
    virtual std::vector<bool> GetEdgeConversionMap() const { return {}; }
    virtual std::vector<tag_t> GetEdgesFromFaces(std::span<const tag_t>) const { return {}; }
    // Of one that stands in a hole: where it is in that of the face. Nothing when the face has none.
    virtual std::optional<PlaceInOpening> AskPlaceInOpening(tag_t /*face*/, const Point3& /*shown*/) const {
        return {};
    }
    // Where it touches the sheet of the face, as the assembly shows it: a nut over a hole does so beside that.
    virtual Point3 AskPlaceOnSheet(tag_t /*face*/, const Point3& shown) const { return shown; }

    virtual double AskDueDepth() const { return 0; } // where its plates want another one than it has

    // ---- what it consists of
    virtual std::vector<tag_t> AskBodyIds() const;      // what stands for it in queries: its body
    virtual std::vector<tag_t> AskShownObjects() const; // that get its attributes: its body, else its points and curves
    virtual tag_t AskPoint() const;                     // where a discrete weld lies: the first point that it makes
    virtual FEATURE_RECORD* AskMaster() const { return nullptr; }          // the jointmark that it is an element of
    virtual bool IsMirrored() const { return false; }                      // an element that mirrors another one
    virtual bool IsReservedTitle(std::string_view) const { return false; } // of attributes that users must not add
    virtual void ShowSolids(bool) {} // for point marks that are shown as the assembly's user likes

    // ---- what a listing says of it
    // Identifier, connected parts, volume, body, curves, type, place, axis, sheets and master, as far as it has them;
    // then the facts of its kind, which may replace any of those.
    void Describe(Facts&) final;
    virtual void AddFacts(Facts&) {}
    tag_t AskCoordinateSystem() const override; // the first one that it makes

    // ---- after each build, in this order
    virtual void AfterBody(FEATURE_RECORD&, int code); // warns of broken links, also when the weld could not be built
    virtual int WriteAttributes(FEATURE_RECORD&) { return 0; }
    virtual void Publish(FEATURE_RECORD&); // to its design feature; nothing outside a collaborative design

    bool Has(WeldFlags f) const { return Traits().flags & f; }
    FEATURE_RECORD* Feature() const; // null while it is being made

  protected:
    tag_t KeptBody() const; // also while the weld is suppressed: it comes back with what is written on it

    // What the templates below forward to.
    std::string Icon();
    std::string NamePrefix();
    int Category() const;
    int UnsupportedEduOptions() const;
    bool LosesItsBody(const FEATURE_RECORD&, const OM::Set& deleting) const; // who deletes that means the weld
    static void TakeAlong(const FEATURE_RECORD&, OM::Set& deleting);         // its symbols and design feature
    FEATURE_PARMS::Edit EditDialog(FEATURE_RECORD&);
    int PostUpdate(FEATURE_RECORD&);
    int RefuseRecord() const;
    void GiveUpTakenId() const; // when another weld of the part has the same identifier, it gets the next free one
    FaceSets ParentFaces() const;
    std::vector<tag_t> Bodies() const;
    void AddLinkXforms(std::vector<tag_t>&) const;
    void CacheInputs(bool);
    void CheckChecksums(bool);
    void KeepWalls(ChecksumInfo&); // while its plates are there
};

// The part of the base that every host class takes: weld points and feature sets as well.
template <class Host> class WeldIdentity : public Host, public WeldParms {
  public:
    std::string ask_journal_class_name() const override { return Traits().journalName; }
    std::string ask_icon() override { return Icon(); }
    std::string ask_name_prefix() override { return NamePrefix(); }
    int ask_category() override { return Category(); }
    int ask_unsupported_edu_options() override { return UnsupportedEduOptions(); }
    bool CanBeCopied() override { return !Has(no_copy); }
    bool CanBeCut() override { return !Has(no_cut); }
    bool CanBeMoved() override { return !Has(no_move); }
    bool CanBeInstanced() override { return !Has(no_instance); }
    bool CanEditWithRollback() override { return !Has(no_rollback); }
    bool IsMultiBodied() override { return Has(multi_body); }
    bool IsWithoutBody() override { return Has(no_body); }
    FEATURE_PARMS::Edit DoEditDialog(FEATURE_RECORD& f) override { return EditDialog(f); }
    int DeleteLinks(FEATURE_RECORD& f, bool unlink, OM::Set& deleting) override {
        if (LosesItsBody(f, deleting)) deleting.insert(f.ask_tag());
        if (deleting.contains(f.ask_tag())) TakeAlong(f, deleting);
        return Host::DeleteLinks(f, unlink, deleting);
    }
};

// Welds with a body. Host is the class that part files name as the parent.
template <class Host> class WeldFeature : public WeldIdentity<Host> {
  public:
    std::string appl_generic_name() override { return this->Traits().genericName; }
    DesignMetaData Get9KWFeatureSpecificMetaData() override { return AskKind(this->Kind()).design; }
    int populate_parms(FEATURE_RECORD*, ApplData&, int) override { return this->RefuseRecord(); }
    void fixup_on_import() override { this->GiveUpTakenId(); }

    BodyResult CreateBody(FEATURE_RECORD& f, BuildMode mode) override {
        BodyResult result;
        try {
            result = Host::CreateBody(f, mode);
        } catch (const Error::Exception& e) {
            this->AfterBody(f, e.askCode());
            throw;
        }
        this->AfterBody(f, result.code);
        return result;
    }
    int ApplyFeature(FEATURE_RECORD& f, BuildMode) override {
        FREC_set_tool_bodies(f, {}); // the weld stays a body of its own
        this->ApplyFeatureUpdateChecksums(false);
        return 0;
    }
    int appl_post_update(FEATURE_RECORD& f) override {
        if (SUP_ask_suppress_frec(f)) return 0;
        int code = this->WriteAttributes(f);
        if (!code) this->Publish(f);
        this->PostUpdateChecksums(false);
        return code;
    }
    void ApplyFeatureUpdateChecksums(bool flag) override { this->CacheInputs(flag); }
    void PostUpdateChecksums(bool flag) override { this->CheckChecksums(flag); }

    bool AreLinksBroken() override { return this->LinksBroken(); }
    bool IsBroken() override { return this->LinksBroken(); }
    bool IsRetained() override { return this->LinksBroken(); }
    void AskExtractXformsCascade(std::vector<tag_t>& xforms) override {
        Host::AskExtractXformsCascade(xforms);
        this->AddLinkXforms(xforms);
    }

    bool IsAllowedInConnectedFaceFinder() override { return true; }
    int GetConnectionFinderFeatureType(FEATURE_RECORD*) override { return this->Kind(); }
    int GetConnectionFinderSaveMethodOperation() override { return 1; }
    FaceSets AskParentFaces() override { return this->ParentFaces(); }
    std::vector<tag_t> GetWeldBodiesInFeatureSet() override { return this->Bodies(); }
};

// Welds whose builder hands over a WeldRecord with an `algorithm_version`; `parm_type` tells the kinds of older
// releases apart that share a class.
template <class Host, class Record> class RecordFeature : public WeldFeature<Host> {
  public:
    virtual void exchange(ItemIO&, Record&) = 0;

    std::unique_ptr<ApplData> alloc_appl_data(FEATURE_RECORD* f) override {
        auto d = std::make_unique<Record>(scale_of(this->ask_part()));
        d->frec = f;
        return d;
    }
    int read_parms(bool, ApplData& data) override {
        auto& d = static_cast<Record&>(data);
        d.scale = scale_of(this->ask_part());
        d.distance_tol =
            this->ask_distance_tol() > EQ_ask_length_tolerance() ? this->ask_distance_tol() : d.scale.tol();
        d.algorithm_version = this->ask_algorithm_version();
        ItemIO io(*this, false);
        exchange(io, d);
        return 0;
    }
    // While `exchange` writes, ask_algorithm_version still answers for what was stored before.
    int populate_parms(FEATURE_RECORD*, ApplData& data, int mode) override {
        auto& d = static_cast<Record&>(data);
        if constexpr (requires { d.parm_type; }) {
            if (this->ask_parm_type() && this->ask_parm_type() != d.parm_type) return Fault::wrong_parameters;
            this->set_parm_type(d.parm_type);
        }
        ItemIO io(*this, true);
        exchange(io, d);
        this->set_distance_tol(d.distance_tol);
        if (mode == 1) this->set_angle_tol(TOLER_ask_angular_tol());
        this->set_algorithm_version(d.algorithm_version);
        if (ChecksumInfo* info = this->GetChecksumInfo()) info->Reset(); // an edit approves what it makes
        return 0;
    }
};
} // namespace KYR::Weld
