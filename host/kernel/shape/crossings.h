// Where shapes cross: what each cut and union of them begins with.
#pragma once
#include <BOPAlgo_PaveFiller.hxx>

namespace KYR::Shape {
// Open CASCADE looks for the places where a bent line comes through a face by trials: for up to a second where the face
// is free-form, though the two may lie a millimetre apart all along, as the rim of a branch within its cutter does.
class Crossings : public BOPAlgo_PaveFiller {
  public:
    Crossings(const TopTools_ListOfShape&, const TopTools_ListOfShape& others, double tolerance);

  private:
    void Init(const Message_ProgressRange&) override;
};
} // namespace KYR::Shape
