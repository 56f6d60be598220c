// Parts: one file each, with its objects, user attributes, reference sets and components.
#pragma once
#include "host/om/part_file.h"
#include "host/part/entity.h"
#include <filesystem>
#include <map>
#include <span>

enum class PART_kind { ordinary, workset, subset, design_control_element, design_feature, enforced_piece_part };
enum class PART_load_status { not_loaded = 0, loaded = 1 }; // a part is there with all its objects, or not at all
inline constexpr double fine = 2.54e-5;                     // metres; the distance tolerance of every part
struct PART_scale {            // the units of one part: asked once, of any of its objects, and handed on
    double to_kernel, to_part; // the kernel works in metres
    double tol() const { return fine * to_part; }
    double mm(double n) const { return n * 1e-3 * to_part; }
};

namespace KYR {
class PART_part;
class OCC_instance;
class ReferenceSet;
class XFORM;

struct CM_part { // the part as the functions see it that build features
    PART_part& part;
};

class PART_part : public ENTITY, public CM_part {
    OM_BEGIN(PART_part, ENTITY)
    OM_JOURNAL_CLASS("QVOpen.Part")
    OM_MEMBER(1, int, m_units)
    OM_MEMBER(2, PART_kind, m_kind)
    OM_MEMBER(3, std::vector<OM::Owned<OCC_instance>>, m_instances)
    OM_MEMBER(4, std::vector<OM::Owned<ReferenceSet>>, m_referenceSets)
    OM_MEMBER(5, int, m_workLayer, 1)
    OM_MEMBER(6, std::vector<int>, m_layerStates) // of the layers whose state is not "selectable": layer, state, ...
    OM_ATTRIBUTE(7, OM::Ref<ENTITY>, Wcs, m_wcs)
    OM_MEMBER(8, std::string, m_savedAs) // the name of its file then
    OM_PUBLIC
    PART_part() : CM_part{.part = *this} {}
    void InitCreate(int units, PART_kind kind);
    int ask_units() const { return m_units; }
    PART_kind ask_kind() const { return m_kind; }
    bool IsWorkset() const { return m_kind == PART_kind::workset; }
    bool IsSubset() const { return m_kind == PART_kind::subset; }
    bool IsDesignControlElement() const { return m_kind == PART_kind::design_control_element; }
    bool IsDesignFeature() const { return m_kind == PART_kind::design_feature; }

    const std::filesystem::path& ask_file() const { return m_file; }
    void RememberFile() { m_savedAs = m_file.filename().string(); }
    bool IsCopyBesideOriginal() const; // made by copying the file under another name
    bool is_modified() const { return OM_is_part_modified(ask_tag()); }
    void set_modified(bool m) { OM_set_part_modified(ask_tag(), m); }

    const std::vector<OM::Owned<OCC_instance>>& instances() const { return m_instances; }
    void add_instance(OCC_instance&);
    const std::vector<OM::Owned<ReferenceSet>>& reference_sets() const { return m_referenceSets; }
    void add_reference_set(ReferenceSet&);

    int ask_work_layer() const { return m_workLayer; }
    int ask_layer_state(int layer) const;
    void set_layer_state(int layer, int state);

    ES_type entity_type() const override { return {301, 0}; }
    bool is_displayable() const override { return false; }

  private:
    friend struct PartTable;
    std::filesystem::path m_file;
};
} // namespace KYR
using KYR::CM_part;
using KYR::PART_part;

// 206 when the file exists or is open: nothing is ever overwritten by a new part. Written by the first save.
tag_t PART_create(const std::filesystem::path& file, int units, PART_kind = PART_kind::ordinary, // units: 0 mm, 1 inch
                  const KYR::OM::Class& = PART_part::ThisClass());
tag_t PART_load(const std::filesystem::path& file); // with its components; a part that is open already: the same tag
void PART_save(tag_t part); // with those components that have no file yet: it would come back without them
// What was changed in `other` for the sake of the part is saved with it, whatever the part is called then: both files
// are written, or neither is. Holds until then.
void PART_save_with(tag_t part, tag_t other);
bool PART_is_saved_with(tag_t part, tag_t other);
// Under another name it becomes another part, and goes on as that one. 206 when that file is open already.
void PART_save_as(tag_t part, const std::filesystem::path& file);
void PART_close(tag_t part);

// Callback lists, each with the tag of the part: before a part is written, after it was loaded with its components, and
// after it got bodies from another system.
extern const int PART_SAVE_REASON, PART_LOADED_REASON, PART_IMPORTED_REASON;

PART_part& PART_ask(tag_t part); // 3520011 when it is none
int PART_ask_units(tag_t part);
PART_scale PART_ask_bv_scale_factors(tag_t part);
PART_scale scale_of(tag_t object); // in which its lengths are told: those of its part, or of an occurrence's root part
double PART_millimetres_per_unit(tag_t part);
tag_t PART_ask_part_of_object(tag_t);                        // a part: itself; an occurrence: the ROOT part of its tree
std::string PART_ask_filename_of_part(tag_t part);           // of an occurrence: the file of its prototype part
std::string PART_name_for_display(tag_t part, int mode = 0); // file name without folder and extension
void PART_set_modified(tag_t part);
std::vector<tag_t> PART_ask_all_loaded();                  // in the order of loading
tag_t PART_ask_part_of_file(const std::filesystem::path&); // 0: not open
CM_part* PART_ask_cm_part_of_part(tag_t part);             // null for no part

// What can be a file name of any text: no folder, nothing that a file system refuses, never empty.
std::string PART_file_name_for(std::string_view text);
// "<folder>/<text>.prt", or with _2, _3, ... behind the text: the first that neither exists nor is open.
std::filesystem::path PART_free_file(const std::filesystem::path& folder, std::string_view text, int first = 1);

bool PART_partially_loaded(tag_t part);
PART_load_status PART_ensure_parts_fully_loaded(std::span<const tag_t> parts); // the worst status; raises nothing
PART_load_status PART_ensure_this_part_fully_loaded(tag_t part);

// Unit types of attributes and values. Lengths are stored in millimetres.
enum UNIT_type { UNIT_none = 0, UNIT_millimetre = 1, UNIT_inch = 2 };
int UNIT_get_default_unit_type(tag_t part);
double UNIT_to_base(int unit, double value);
namespace KYR::Part::Unit {
double ConvertFromBaseType(tag_t part, int unit, double value); // into the part's units; a value without unit stays
}
