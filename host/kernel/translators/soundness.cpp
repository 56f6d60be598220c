// Tells damage that would do harm from what many systems write, or leave out.
#include "host/kernel/translators/soundness.h"
#include "host/kernel/occ.h"
#include <BRepBndLib.hxx>
#include <Interface_Check.hxx>
#include <Interface_CheckIterator.hxx>
#include <Interface_EntityIterator.hxx>
#include <Interface_InterfaceModel.hxx>
#include <StepBasic_DocumentFile.hxx>
#include <StepData_UndefinedEntity.hxx>
#include <StepGeom_CartesianPoint.hxx>
#include <StepGeom_Direction.hxx>
#include <StepShape_ConnectedFaceSet.hxx>
#include <StepShape_SolidModel.hxx>
#include <Transfer_TransientProcess.hxx>
#include <XSControl_TransferReader.hxx>
#include <algorithm>
#include <regex>

namespace {
// A body whose own name is damaged, or that of what holds it, is unknown to the library, too.
bool holds_unknown_body(const Handle(Interface_InterfaceModel) & model) {
    for (int i = 1; i <= model->NbEntities(); ++i)
        if (const auto unknown = Handle(StepData_UndefinedEntity)::DownCast(model->Value(i))) {
            Interface_EntityIterator parts;
            for (unknown->FillShared(parts); parts.More(); parts.Next())
                if (parts.Value()->IsKind(STANDARD_TYPE(StepShape_ConnectedFaceSet)) ||
                    parts.Value()->IsKind(STANDARD_TYPE(StepShape_SolidModel)))
                    return true;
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
} // namespace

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
    const std::string unknown = " : Entity has illegal type"; // which may be of things that the library doesn't know
    if (has_fault(model->GlobalCheck(), std::not_fn(lies_in_head))) return true;
    for (int i = 1; i <= model->NbEntities(); ++i) {
        const Handle(Interface_Check) check = model->Check(i, true);
        if (!check->HasFailed()) continue;
        const std::string type = model->Value(i)->DynamicType()->Name();
        const auto does_harm = [&](std::string_view fault) {
            const bool is_told_of_unknown =
                (type == "StepShape_ShapeRepresentation" && fault.ends_with("(representation_item)" + unknown)) ||
                (type == "StepShape_ShapeDefinitionRepresentation" &&
                 fault.ends_with("used_representation)" + unknown)) ||
                (type == "StepRepr_ProductDefinitionShape" && fault.ends_with("definition)" + unknown));
            return !fault.ends_with("not a quoted String") && !(is_told_of_unknown && !holds_unknown_body(model));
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
    int pieces = 0;
    for (const Session& session : sessions)
        for (Interface_CheckIterator i = session->TransferReader()->TransientProcess()->CheckList(false); i.More();
             i.Next())
            pieces += i.Value()->HasFailed() && !i.Value()->Entity()->IsKind(STANDARD_TYPE(StepBasic_DocumentFile));
    if (pieces) losses.push_back(std::to_string(pieces) + " pieces of its geometry could not be read and are missing");
}
