// A small module with one automation class of each kind, loaded by the tests as the real one is by the program.
#pragma once
#include "host/jam/callback.h"
#include "host/jam/manager.h"
#include "host/om/object.h"
#include "host/part/entity.h"

namespace toy {
using namespace KYR;
enum class Contour { None, Convex, Flush = 5 };

class Leg : public OM::TaggedObject { // a part of the builder with a value of its own
    OM_BEGIN(Leg, TaggedObject)
    OM_JOURNAL_CLASS("QVOpen.Toy.Leg")
    OM_ATTRIBUTE(1, double, Value, m_value)
    OM_PUBLIC
};

class Weld : public ENTITY { // what a commit leaves in the part
    OM_BEGIN(Weld, ENTITY)
    OM_JOURNAL_CLASS("QVOpen.Toy.Weld")
    OM_ATTRIBUTE(1, double, Volume, m_volume)
    OM_ATTRIBUTE(2, OM::Ref<OM::Object>, SeedFace, m_seedFace)
    OM_PUBLIC
    ES_type entity_type() const override { return {399, 0}; }
};

class Builder : public OM::TaggedObject, public JAM::Initialisable {
    OM_BEGIN(Builder, TaggedObject)
    OM_JOURNAL_CLASS("QVOpen.Toy.FilletBuilder")
    OM_ATTRIBUTE(1, bool, AssignWeldPMI, m_pmi)
    OM_ATTRIBUTE(2, Contour, ContourType, m_contour)
    OM_ATTRIBUTE(3, OM::Owned<Leg>, FirstLeg, m_firstLeg)
    OM_ATTRIBUTE(4, std::vector<OM::Ref<OM::Object>>, SeedFaces, m_seedFaces)
    OM_ATTRIBUTE(5, std::string, Title, m_title)
    OM_ATTRIBUTE(6, Point3, SeedPoint, m_seedPoint)
    OM_ATTRIBUTE(7, int, Count, m_count)
    OM_ATTRIBUTE(8, double, FaceGapDistance, m_faceGapDistance)
    OM_ATTRIBUTE(9, OM::Ref<Weld>, Edited, m_edited)
    OM_MEMBER(10, bool, m_initializing)
    OM_MEMBER(11, OM::Tag, m_part)
    OM_PUBLIC
    void InitCreate(tag_t part, Weld* edited);
    bool needs_defaults() const override { return !m_edited; }
    void SetInitializing(bool on) override { m_initializing = on; }
    bool IsInitializing() const { return m_initializing; }
    Weld* Commit(); // volume = leg² / 2 · number of faces
};

struct Custom {
    static constexpr char journalClass[] = "QVOpen.Toy.CustomManager";
};
struct LogInfo {
    tag_t entity;
    std::string message;
};
} // namespace toy
JA_ENUM(toy::Contour, "QVOpen.Toy.FilletBuilder.EnumContour", "None, Convex, Flush = 5")
JA_STRUCT(toy::LogInfo, "QVOpen.Toy.LogInfo", JA_FIELD("Entity", entity), JA_FIELD("LogMessage", message))
