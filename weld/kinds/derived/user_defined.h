// The user-defined weld: bodies that somebody modelled are declared a weld. It builds nothing, and leaves them behind
// as plain bodies when it is deleted.
#pragma once
#include "weld/base/feature/weld_parms.h"
#include "weld/base/reconnect/carriable.h"

namespace KYR {
using UserDefinedBase = Weld::WeldFeature<DIEDES_GENERIC_BODY_PARMS>;
class WeldUDWGroupBodyParms : public UserDefinedBase, public Weld::Carriable {
    OM_BEGIN(WeldUDWGroupBodyParms, UserDefinedBase)
    OM_MEMBER(9001, std::vector<OM::Ref<OM::Object>>, m_bodies)
    OM_MEMBER(9002, std::vector<OM::Ref<OM::Object>>, m_evalEdges) // along the weld: they give its length and its sides
    OM_ATTRIBUTE(9003, OM::Ref<SC_collector>, SelectConnectParts, m_connectedObjects) // faces of the parts it joins
    // In a collaborative design the weld has a copy of the body that was modelled in a panel. That is no plate any
    // more.
    OM_ATTRIBUTE(9004, OM::Ref<OM::Object>, Original, m_original)
    OM_PUBLIC
    tag_list ask_bodies() const;
    tag_list ask_edges() const;
    void set_bodies(tag_span);
    void set_edges(tag_span);

    const Weld::WeldTraits& Traits() const override;
    Weld::WeldInputs Inputs() const override { return {.faces = {m_connectedObjects.get()}}; }
    Weld::ConnectedParts AskConnectedParts() const override;
    tag_list AskShownObjects() const override;
    bool LinksBroken() override;

    BodyResult appl_create_body(ApplData&) override;
    int WriteAttributes(FEATURE_RECORD&) override;
    void Publish(FEATURE_RECORD&) override;
    int DeleteParms(FEATURE_RECORD&) override;

    tag_list GetWeldBodiesInFeatureSet() override { return ask_bodies(); }
    PartOccurrences AskPartOccurrences() override;
    void AskExtractXformsCascade(tag_list&) override;
    Point3 GetConnectionFinderCenterLocation() override;
    WeldFrame GetConnectionFinderWeldMatrix() override;
    std::vector<tag_list> AskBaseFaces(tag_t) override;
    FaceSets AskParentFaces() override;
    tag_list UpdateFromConnectedFaceFinder(const FaceSets&, bool) override;
    FEATURE_PARMS& Carried(Weld::Carry&) override;

  private:
    tag_t FirstBody() const; // 0: none, or gone
};
} // namespace KYR

bool WELD_is_user_defined(const FEATURE_RECORD*); // raises 690000 for null
// Makes a weld of the first body when `weld` is null, else changes that one. Without a body nothing happens.
int Weld_UserDefined_CreateFeature(tag_t part, tag_span bodies, tag_span edges, SC_collector* connected_faces,
                                   FEATURE_RECORD*& weld);
namespace KYR::Weld { // the same with a body, and raises what the construction raised
FEATURE_RECORD& MakeUserDefined(tag_t part, tag_span bodies, tag_span edges, SC_collector* connected_faces,
                                FEATURE_RECORD* weld);
}
tag_t Weld_UserDefined_AskBodyOfFeature(tag_t feature); // 0: it is no such weld
// Of a body or an occurrence of one; null when it is no such weld, and no mirrored or translated copy of one.
FEATURE_RECORD* Weld_UserDefined_AskFeatureofBody(tag_t body);
