// One command that makes welds in a collaborative design. There each weld, or each set of them, gets a part of its own
// in the subset of its panels, with copies of all that it is made from.
//
//     CpdCreation creation({faces});
//     const tag_t design_feature = creation.EnterDesignFeature(Kind::fill);
//     record.faces = creation.Local(faces);
//     ...
//
// Elsewhere every call does nothing, so that a builder tells its steps once.
#pragma once
#include "host/pdm/cpd_utils.h"
#include "weld/base/commit/faults.h"
#include "weld/base/design/design_feature.h"

namespace KYR::Weld {
CPD::ICPDUtils* GetCPDUtils(); // null: not published

class CpdCreation {
  public:
    // The inputs are collectors, sections, bodies, faces or parts. When none lies in a subset `no_subset` is raised;
    // with 0 the command goes on without a design feature.
    explicit CpdCreation(std::span<const tag_t> inputs, int no_subset = Fault::design_feature_outside_subset);
    struct InEveryDesign {}; // also where welds get no design features of their own
    CpdCreation(std::span<const tag_t> inputs, int no_subset, InEveryDesign) { Begin(inputs, no_subset); }
    CpdCreation(const CpdCreation&) = delete;
    explicit operator bool() const { return m_bracket.has_value(); }
    std::span<const tag_t> SubsetParts() const { return m_subsets; } // in the order of the inputs

    // Each makes a new part in the first subset, which is the work part from then on.
    tag_t EnterDesignFeature(int kind); // answers the design feature, which waits for its weld
    tag_t EnterDesignFeature(const DesignMetaData&);
    tag_t EnterElement(); // answers the part; each weld in it gets its design feature when it is published

    // Copies in the work part. Linked geometry that they need goes to the construction layer.
    SC_collector* Local(SC_collector*) const;
    SC_section* Local(SC_section*) const;
    SC_section* LocalEdges(SC_section*, const SC_collector& local_faces) const; // the same edges, of the copied faces
    tag_t LocalPoint(tag_t) const;                                              // hidden; it follows nothing
    // A place and a length of the part in which the command began, as the work part has them.
    Point3 Local(const Point3&) const;
    double Local(double length) const;

    // The part that was entered, and the design features of the welds, belong to all subsets of the inputs.
    void AddToFurtherSubsets(std::span<FEATURE_RECORD* const> welds) const;

  private:
    struct Bracket { // closed before the context is brought back, also when the constructor raises
        explicit Bracket(CPD::ICPDUtils& u) : utils(u) { utils.Begin(); }
        ~Bracket() { utils.End(); }
        Bracket(const Bracket&) = delete;
        CPD::ICPDUtils& utils;
    };
    void Begin(std::span<const tag_t> inputs, int no_subset);
    bool IsReady(); // back in the root part, with a subset to enter
    void Enter(tag_t part);

    std::optional<Part::Context::CoreContextStateSaver> m_context;
    std::optional<Bracket> m_bracket;
    std::vector<tag_t> m_subsets;
    Matrix4 m_toRoot, m_toWork; // from the part in which the command began
    bool m_entered = false;
};

// For edits: what was picked outside the weld's own part gets copies there, too. Else a subset that is opened alone
// could not change the weld. The edges are some of these faces.
void BringPicksHome(SC_collector& faces, SC_section* edges = nullptr);
void BringPicksHome(SC_section& curves);
tag_t BringPointHome(tag_t point); // hidden; it follows nothing
} // namespace KYR::Weld
