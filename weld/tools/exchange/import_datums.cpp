// Imports datum surfaces and pins through their builders. They lie on no faces until the finder gives them some.
#include "weld/base/preferences/defaults.h"
#include "weld/base/terms/traits.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/datum/builder.h"
#include "weld/tools/exchange/import_features.h"
#include <fmt/printf.h>

namespace KYR::Weld::Exchange {
using namespace WeldJA;

// Turns the entries of datum kinds into features: pins where the kind lies in an opening, surfaces
// otherwise. ImportDatums has fault_of judge each entry, and make_datum then gives a builder its
// looks and its place, validates it and commits it. fault_of returns 0 or the first fault it
// meets. These faults are gathered over all rows and thrown together at the end, whereas a builder
// that refuses its input ends the import at once.
static int fault_of(const Entry& e) {
    const ImportPointFeatureData& d = e.options;
    const DatumCustomType custom = d.GetDatumCustomType();
    const DatumType type = Is(e.kind, Trait::in_opening) ? DatumType::pin : DatumType::surface;
    if (!length(d.GetDatumAxisDirection())) return Fault::datum_row_without_axis;
    if (custom < DatumCustomType::Default || custom > DatumCustomType::Custom7) return Fault::datum_row_of_unknown_type;
    // The range was tested one line earlier, so the key is formed only for a known custom type.
    // The type Default needs no leave from the customer defaults.
    if (custom != DatumCustomType::Default && !DefaultLogical(AskCustomKey(type, custom, "_Use")))
        return Fault::datum_type_not_offered;
    if (d.GetDatumControlMethod() == DatumControlMethod::UseSectionPlane && !length(d.GetDatumPlaneNormal()))
        return Fault::datum_row_without_normal;
    // Solid type and direction were cast straight from the integers of the row and may lie outside
    // their enumerations; such values must not reach the builder.
    const bool has_solid =
        d.GetDatumSolidType() >= DatumSolidType::Sphere && d.GetDatumSolidType() <= DatumSolidType::Cone;
    const bool has_direction = d.GetDatumCreationDirection() == DatumCreationDirection::Default ||
                               d.GetDatumCreationDirection() == DatumCreationDirection::Opposite;
    return has_solid && has_direction ? 0 : Fault::wrong_argument;
}
static std::string hint_for(const Entry& e) {
    return IsBlank(e.id) ? fmt::sprintf("Check CSV file for datum at location %f,%f,%f.", e.position.x, e.position.y,
                                        e.position.z)
                         : fmt::sprintf("Check CSV file for datum with value %s.", e.id);
}

// Sizes that the row does not give stay those of its custom type.
static void set_looks(DatumCommonBuilder& b, const Entry& e) {
    const ImportPointFeatureData& d = e.options;
    // This comes first because it brings in the values of the custom type, which the setters below
    // then replace. A size of 0 means that the row gives none.
    b.UpdateCustomData(d.GetDatumCustomType());
    b.SetSolidType(d.GetDatumSolidType());
    b.SetCreationDirection(d.GetDatumCreationDirection());
    b.SetCreatePlane(d.GetDatumCreatePlane());
    b.SetCreatePoint(d.GetDatumCreatePointWithSolid());
    b.SetCreateDirectionVector(d.GetDatumCreateDirectionVector());
    if (d.GetDatumPlaneWidth() > 0) b.SetPlaneWidth(d.GetDatumPlaneWidth());
    if (d.GetDatumPlaneHeight() > 0) b.SetPlaneHeight(d.GetDatumPlaneHeight());
    if (d.GetDatumDirectionLength() > 0) b.SetDirectionLength(d.GetDatumDirectionLength());
    // The entry holds a diameter and the builder takes a radius, so 6 becomes 3.
    if (e.diameter > 0) b.SetCustomRadius(e.diameter / 2);
    if (e.above > 0) b.SetCustomAboveLength(e.above);
    if (e.total > 0) b.SetCustomTotalLength(e.total);
}
static void set_place(DatumCommonBuilder& b, const Entry& e) {
    const ImportPointFeatureData& d = e.options;
    if (!Is(e.kind, Trait::in_opening)) { // before the point, which these would move
        b.SetProjectAlongDirection(d.GetDatumProjectAlongDirection());
        b.SetSnapPointToGrid(d.GetDatumSnapPointToGrid());
        if (d.GetDatumGridSnapTolerance() > 0) b.SetGridSnapTolerance(d.GetDatumGridSnapTolerance());
    }
    b.UpdateAxisPoint(e.position);
    b.UpdateAxisVector(d.GetDatumAxisDirection());
    b.SetControlMethod(d.GetDatumControlMethod());
    b.SetPrincipalAxisX(d.GetDatumPrincipalAxisX());
    b.SetPrincipalAxisY(d.GetDatumPrincipalAxisY());
    b.SetPrincipalAxisZ(d.GetDatumPrincipalAxisZ());
    // A row that controls by the section plane but has no normal was refused in fault_of, so here
    // the normal is merely absent and no direction is created.
    if (!length(d.GetDatumPlaneNormal())) return;
    const tag_t normal = DIRR_create_doubles(b.ask_part(), e.position, d.GetDatumPlaneNormal());
    ES__geom_set_condemned(normal);
    b.SetSectionPlaneNormal(OM::Ref<DIRECTION>::of(normal));
}

static FEATURE_RECORD* make_datum(const Entry& e) {
    PART_part* part = &PART_ask(PartAtWork());
    // The cast gives both branches the same type, so that the choice yields a reference to the
    // builder itself.
    DatumCommonBuilder& b = Is(e.kind, Trait::in_opening)
                                ? static_cast<DatumCommonBuilder&>(*DatumPinBuilderFactory::Create(part, nullptr))
                                : *DatumSurfaceBuilderFactory::Create(part, nullptr);
    JAM::initialise(b.ask_tag(), false);
    // NameImported gives out missing identifiers once all features exist; a number taken here
    // could be one that a later row has.
    b.SetAutoId(false);
    b.SetDerived(e.options.GetDatumDerived());
    set_looks(b, e);
    set_place(b, e);
    FEATURE_RECORD* datum = nullptr;
    if (const int code = b.validate_nothrow()) throw ImportError(code, hint_for(e));
    if (const int code = b.commit_feature(datum)) throw ImportError(code, hint_for(e));
    b.Destroy();
    WriteCommonAttributes(e, datum->ask_tag());
    UPDATE_log_object_to_update(datum->ask_tag()); // it has not been built under the names of its parts
    return datum;
}

ImportedList ImportDatums(const Entries& entries) {
    ImportErrors errors;
    ImportedList made;
    for (const Entry& e : entries) {
        if (!Is(e.kind, Trait::locator)) continue;
        if (const int code = fault_of(e)) errors.emplace_back(code, hint_for(e));
        // After the first fault the remaining rows are judged but no longer built. One import so
        // reports the faults of all datum rows, and the throw below leaves it to the caller to
        // undo the datums made before.
        if (errors.empty()) made.push_back({&e, make_datum(e)});
    }
    if (!errors.empty()) throw ImportError(errors);
    return made;
}
} // namespace KYR::Weld::Exchange
