// Feature parameters: what a kind of feature is. The framework calls these operations in a fixed order.
//
// An operation that answers a code answers 0 for success; an error that is raised in it counts as its code.
#pragma once
#include "host/feature/items.h"
#include "host/math/math.h"
#include "host/system/error.h"
#include <functional>

namespace KYR {
class BREF;
class FEATURE_RECORD;

struct ApplData { // what a builder hands over, and a build works with; each kind of feature derives its own
    virtual ~ApplData() = default;
};
enum class BuildMode { create = 1, update = 2 }; // create exactly once in the life of a feature
struct BodyResult {
    int code = 0;
    BV_ENTITY_t body = BV_ENTITY_null;
};
struct ParentSelect { // one line of what an edit dialog shows as the parents
    std::string label;
    tag_t object;
    int filter;
};

class FEATURE_PARMS : public OM::SubObject {
    OM_BEGIN(FEATURE_PARMS, SubObject)
    OM_PUBLIC
    FEATURE_RECORD* AskFrec() const; // up the owners; null when not yet in a feature

    // ---- relations
    // Adds the features that must be built before. The base finds them behind everything that the parameters refer to.
    virtual int GetParents(FEATURE_RECORD&, int flag, OM::Set& parents);
    // Adds the objects that it makes, besides bodies. The base knows those that its members hold as OM::Made.
    virtual int GetRMChildren(FEATURE_RECORD&, OM::Set& children);
    virtual std::vector<BREF*> ask_modifying_brefs(FEATURE_RECORD&) { return {}; } // bodies that it changes in place
    // Also depends on the rest of a body when one of its faces is picked. False lets the feature stay as it is when
    // a body was rebuilt and none of the picked faces and edges looks different.
    virtual bool DependsOnWholeBodies(FEATURE_RECORD&) { return true; }
    virtual void ask_more_dependents(unsigned /*changes*/, const std::function<void(FEATURE_RECORD&)>&) {}

    // ---- building
    // Takes over what a builder hands over; see host/feature/populate.h for the mode.
    virtual int populate_parms(FEATURE_RECORD*, ApplData&, int /*mode*/) { return Fault::wrong_parameters; }
    virtual BodyResult CreateBody(FEATURE_RECORD&, BuildMode) { return {}; }
    virtual int ApplyFeature(FEATURE_RECORD&, BuildMode) { return 0; }
    virtual int PostUpdate(FEATURE_RECORD&) { return 0; } // after the geometry of all features of the round
    virtual int TransformGeometry(FEATURE_RECORD&, const Matrix4&) { return 0; }
    virtual int suppress(bool); // with the features attached to it

    // ---- deletion
    // First with unlink false until no feature adds to `deleting` any more, then with true to end the links.
    virtual int DeleteLinks(FEATURE_RECORD&, bool /*unlink*/, OM::Set& /*deleting*/) { return 0; }
    virtual bool DeleteWithParent(FEATURE_RECORD&) { return false; } // asked when all its parents go
    virtual int DeleteParms(FEATURE_RECORD&);                        // outputs, and inputs that nobody else uses
    virtual bool IsOf(const FEATURE_RECORD& /*master*/) const { return true; } // that it was attached to once
    virtual void slave_deleted(FEATURE_RECORD& /*attached*/) {}
    virtual void slave_suppressed(FEATURE_RECORD& /*attached*/) {}

    // ---- files and copies
    virtual int PostLoad(FEATURE_RECORD&) { return 0; }
    virtual int Checker(FEATURE_RECORD&) { return 0; } // 0 valid, 5 faulty
    virtual int CopyFrecs(FEATURE_RECORD& /*source*/, FEATURE_RECORD& /*target*/) { return 0; }
    virtual void prepare_for_xfer(OM::Set& /*transferred*/) {}
    virtual void fixup_xfered_object(FEATURE_PARMS& /*source*/) {}
    virtual void fixup_on_import() {}

    // ---- answered to others
    virtual std::string ask_icon() { return "default"; }
    virtual std::string ask_name_prefix() { return GetName(); }
    virtual std::string GetName() { return "FEATURE"; }
    virtual int ask_category() { return 0; }                // 7 weld, 8 datum, 9 measurement
    virtual int ask_unsupported_edu_options() { return 0; } // 12288 for members of a set
    virtual bool CanBeCopied() { return true; }
    virtual bool CanBeCut() { return true; }
    virtual bool CanBeMoved() { return true; }
    virtual bool CanBeInstanced() { return true; }
    virtual bool CanSlaveCopy() { return true; }
    virtual bool CanEditWithRollback() { return true; }
    virtual bool IsMultiBodied() { return false; }
    virtual bool IsWithoutBody() { return false; }
    virtual bool IsBrowseable(FEATURE_RECORD&, int) { return true; }
    virtual bool is_extraction() { return false; }
    virtual bool is_extract_dumb() { return false; }
    virtual bool ExpandSmartContainersDuringEdit() { return false; }
    virtual bool HasAnyChildInTimeStamp() { return false; }
    virtual tag_t AskOwningBody() { return 0; }
    struct Exps {
        int code = 0;
        ExpressionList list;
    };
    virtual Exps appl_ask_exps(FEATURE_RECORD&) { return {}; } // what a user may change by formulas, with its names
    struct Edit {
        int code, result;
    };
    virtual Edit DoEditDialog(FEATURE_RECORD&) { return {Fault::no_edit_dialog, 0}; }
    virtual std::vector<ParentSelect> GetUIParents(FEATURE_RECORD&) { return {}; }
};

// A body that came from elsewhere and cannot be built again.
class BREP_PARMS : public FEATURE_PARMS {
    OM_BEGIN(BREP_PARMS, FEATURE_PARMS)
    OM_PUBLIC
    std::string GetName() override { return "UNPARAMETERIZED_FEATURE"; }
    BodyResult CreateBody(FEATURE_RECORD&, BuildMode) override; // the body as it is, or was before it was suppressed
};
} // namespace KYR
