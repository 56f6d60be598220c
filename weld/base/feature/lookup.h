// From whatever the user picked to its weld: a feature, a body, a face, a point or curve, or an occurrence of one.
#pragma once
#include "weld/base/feature/weld_parms.h"

namespace KYR::Weld {
FEATURE_RECORD* WeldOf(tag_t object); // the feature behind it, a weld before the maker of the body; null: none
int KindOf(tag_t object);             // of the feature behind it; what is no weld counts as a resistance spot
int KindThere(tag_t object);          // that fills the place, of a copy what it copies; Kind::none: no weld

class CopyOfWeld { // for the parameters of a weld that copies another one
  public:
    virtual int AskKindOfOriginal() const = 0; // of the weld at the root of the chain, also when that is gone
  protected:
    ~CopyOfWeld() = default;
};
class CountedKind { // for the parameters of a feature that is no weld, but has a kind when users pick it
  public:
    virtual int CountsAs() const = 0;

  protected:
    ~CountedKind() = default;
};

std::vector<tag_t> BodiesOf(std::span<FEATURE_RECORD* const>);
std::vector<tag_t> AskWeldObjectsOfFeature(const FEATURE_RECORD*); // its bodies; of a joint its curves

// The faces of the body that have the labels of the given ones: a copied or rebuilt body's own faces for those known.
std::vector<tag_t> FacesByLabel(tag_t body, std::span<const tag_t> faces);

bool IsWeldObject(tag_t);         // has an identifier and the type of a weld, a datum or a measurement
int GetWeldObjectFormType(tag_t); // how annotations number the type that is written on it; -1: no weld object

// The compound welds that hold one of the welds and are not suppressed, each once.
std::vector<FEATURE_RECORD*> WELD_GetCompoundWeldOwners(std::span<FEATURE_RECORD* const>);
bool WELD_FeatureIsCompoundWeldMember(FEATURE_RECORD*, const FEATURE_RECORD* compound = nullptr); // null: of any

constexpr int missing_parts_alert = Fault::connected_parts_missing;
bool AskMissingPartsAlert(const FEATURE_RECORD*);
FEATURE_RECORD* FindEarliestFeature(FEATURE_RECORD*); // of all members of the sets that it is in, else itself
} // namespace KYR::Weld
