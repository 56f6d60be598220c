// Collectors: what the user picked, as rules that are evaluated anew for each question.
//
// A rule names faces, edges, curves, features or a body. After an update it gives what has become of them: a face that
// was cut gives all its pieces, and one that was consumed gives nothing until it returns. Who picks one of several
// pieces gets that one alone.
#pragma once
#include "host/geometry/objects.h"
#include "host/om/observable.h"

namespace KYR {
enum class SC_rule_type {
    Edges = 0,
    Faces = 15,         // datum planes too
    Curves = 30,        // points too
    FeatureCurves = 31, // what the features in `seeds` draw
    Body = 40           // all faces of the bodies in `seeds`
};
struct SC_rule {
    SC_rule_type type{};
    tag_list seeds, negated; // negated: never part of the answer
    tag_t xform = 0;         // from the part of the seeds to that of the collector; 0: the same part
};
struct SC_entity {
    tag_t entity, xform;
    bool operator==(const SC_entity&) const = default;
};
struct SC_picked : SC_entity {
    tag_t seed; // what the rule names; the entity is that or a piece of it
    bool operator==(const SC_picked&) const = default;
};

class SC_base : public Observable {
    OM_BEGIN(SC_base, Observable)
    OM_MEMBER(1, std::vector<SC_rule_type>, m_types) // these four: one entry for each rule
    OM_MEMBER(2, std::vector<std::vector<OM::Ref<OM::Object>>>, m_seeds)
    OM_MEMBER(3, std::vector<std::vector<OM::Ref<OM::Object>>>, m_negated)
    OM_MEMBER(4, std::vector<OM::Ref<OM::Object>>, m_xforms)
    OM_MEMBER(5, bool, m_multiComponent)
    OM_MEMBER(6, bool, m_interPart)
    OM_PUBLIC
    void on_loaded() override;
    std::vector<SC_rule> AskRules() const;
    void ReplaceRules(const std::vector<SC_rule>&); // tells the observer once; features that use it are out of date
    void AddRule(SC_rule);
    void Clear() { ReplaceRules({}); }

    bool IsEmpty() const { return m_types.empty(); } // has no rule; one whose objects are all gone still counts
    std::vector<SC_entity> AskEntities() const;      // living objects in the order of the rules, each once
    tag_list AskKyEids() const; // the same; those of other parts as the displayed assembly shows them
    std::vector<BV_ENTITY_t> AskKernelEntities() const; // of faces and edges, each in the space of its own part
    bool AreChainsSame(const SC_base&) const;           // the same living objects in the same order

    tag_list AskParentFeatures() const; // the features that make or change the bodies and curves it picks from
    tag_list AskExtractSources() const; // what it picks from other parts,
    tag_list AskSourceParts() const;    // those parts,
    tag_list AskAllXforms() const;      // and the ways to them; each once
    bool IsAnyParentNotLoaded() const;
    bool IsAnyParentDeleted() const;
    // What it takes from other parts is gone: the object, or the component that showed it, be it picked there or
    // linked.
    bool RefersToBrokenLink() const;

    bool IsMultiComponent() const { return m_multiComponent; } // may pick from several components
    void SetMultiComponent(bool v) { set(m_multiComponent, v); }
    bool IsInterPart() const { return m_interPart; }
    void SetInterPart(bool v) { set(m_interPart, v); }

    SC_base* Copy(tag_t part = 0) const; // picks the same and tells nobody; 0: in the same part
    bool is_auxiliary() const override { return true; }

  protected:
    std::vector<SC_picked> evaluate() const;
    tag_t ask_displayed(const SC_entity&) const; // 0: its component is not there

  private:
    bool any_seed(bool (*)(tag_t)) const;
};
class SC_collector : public SC_base {
    OM_BEGIN(SC_collector, SC_base)
    OM_JOURNAL_CLASS("QVOpen.ScCollector")
    OM_PUBLIC
    void PickEach(std::span<const tag_t> faces); // by a rule of its own, in whatever component it lies
};

namespace SC_collectorFactory {
SC_collector* object(tag_t part);
SC_collector* from_rules(tag_t part, const std::vector<SC_rule>&);
} // namespace SC_collectorFactory
} // namespace KYR
using KYR::SC_collector;
using KYR::SC_entity;
using KYR::SC_rule;
using KYR::SC_rule_type;

// Occurrences go into a rule as their prototypes and the transform from their component. All of one rule lie in one
// component, else 670156.
SC_rule SC_make_rule(SC_rule_type, tag_span seeds);
std::vector<SC_rule> SC_rule_for_each(SC_rule_type, tag_span); // they may lie in several components
inline SC_rule SC_face_rule(tag_span faces) { return SC_make_rule(SC_rule_type::Faces, faces); }
inline SC_rule SC_edge_rule(tag_span edges) { return SC_make_rule(SC_rule_type::Edges, edges); }
inline SC_rule SC_curve_rule(tag_span curves) { return SC_make_rule(SC_rule_type::Curves, curves); }

bool SC_are_identical(tag_t a, tag_t b); // collectors or sections with the same rules in the same order
