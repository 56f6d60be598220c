// Builders: every command is an object whose properties are set, that is committed and then destroyed.
//
// A builder belongs to a part like any other object, but is never written to a file. What it makes for its own use
// (collectors, sections, expressions, ...) is deleted with it, except what a feature refers to by then. So a cancelled
// builder leaves nothing behind, and a committed feature keeps its inputs. Scripts can delete nothing that a builder
// owns; when they delete its feature, it answers 670156 to all but Destroy and the questions for what it made.
#pragma once
#include "host/builder/on_path_dim.h"
#include "host/builder/selection.h"
#include "host/feature/record.h"
#include "host/jam/perishable.h"
#include <tuple>

namespace KYR {
// Members that hold such an object are OM::Owned. Replacing one leaves the old object to the builder.
class JAX_BASE_BUILDER : public OM::TaggedObject,
                         public IGenericObserver,
                         public JAM::Initialisable,
                         public JAM::Perishable {
    OM_BEGIN(JAX_BASE_BUILDER, TaggedObject)
    OM_MEMBER(1, std::vector<OM::Owned<OM::Object>>, m_made)
    OM_MEMBER(2, bool, m_initializing)
    OM_PUBLIC
    virtual int validate_nothrow() { return 0; } // 0 or the code of what is wrong; changes nothing
    virtual std::string WhatIsWrong(int /*code*/) const { return {}; } // where the text of the code says too little
    void Destroy() { // `this` is gone afterwards. Own work goes into cascade_destroy
        give_back();
        OM::destroy(this);
    }
    PART_part* GetOwningPart() const;
    void SetInitializing(bool on) override { set(m_initializing, on); } // while defaults are being set
    bool IsInitializing() const { return m_initializing; }
    void CheckCall(const JAM::Member&) const override;

  protected:
    void init_object(CM_part* part); // null: the work part; 3520011 when there is none

    // The first five tell this builder when they change.
    SC_collector* NewCollector(bool multi_component = false);
    SC_section* NewSection();
    SELECT_OBJECT* NewSelection();
    SELECT_OBJECT_list* NewSelectionList();
    UICOMPJA_list* NewList();
    EXP_expression* NewExpression(const std::string& formula, Unit);
    EXP_expression* NewExpression(double value, Unit);
    OnPathDimBuilder* NewOnPathDim(const std::string& formula, tag_t path = 0, bool from_end = false);
    // Is deleted with this builder from now on: for sub-builders that a script may never put into a list.
    template <class T> T* Keep(T* made) {
        keep(made);
        return made;
    }

    virtual void give_back() {}
    virtual bool has_lost_feature() const { return false; }
    void check_pieces() const; // 670156 when its feature is gone, or a collector, section or expression that it holds

  private:
    void keep(OM::Object*);
    template <class T> T* observe(T* made);
};

class JAX_BUILDER : public JAX_BASE_BUILDER {
    OM_BEGIN(JAX_BUILDER, JAX_BASE_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Builder")
    OM_MEMBER(1, OM::Ref<OM::Object>, m_object)
    OM_PUBLIC
    // For the part of what is edited, else for the one given, else for the work part.
    void InitCreate(PART_part*, FEATURE_RECORD* edited = nullptr);
    // Checks, commits and updates. When any of it fails the part is as before, the code is raised, and the builder can
    // be corrected and committed again.
    tag_t Commit();
    virtual std::vector<tag_t> GetCommittedObjects();
    virtual bool CanHaveMultipleCommittedObjects() const { return false; }
    void SetObject(tag_t t) { set(m_object, OM::Ref<OM::Object>::of(t)); }
    tag_t AskObject() const { return OM_ask_object_tag(m_object); }

  protected:
    virtual void set_up(FEATURE_RECORD* /*edited*/) {} // in the part of the builder
    // The command itself, without checks and undo. 0: nothing was made.
    virtual tag_t commit() { return AskObject(); }
    virtual bool validates_at_commit() const { return true; }
    // Asked after a failure. The answer runs when everything has been rolled back, to write back into the builder what
    // tells why it failed.
    virtual std::function<void()> KeepResults() { return {}; }

  private:
    tag_t commit_or_roll_back();
};

// Makes one feature, or edits the one that it was made for.
class JAX_FEAT_BUILDER : public JAX_BUILDER {
    OM_BEGIN(JAX_FEAT_BUILDER, JAX_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Features.FeatureBuilder")
    OM_MEMBER(1, bool, m_editing)
    OM_MEMBER(2, std::vector<OM::Ref<EXP_expression>>, m_lentValues)
    OM_MEMBER(3, std::vector<std::string>, m_formulas) // that they had
    OM_MEMBER(4, std::vector<OM::Ref<SC_base>>, m_lentPicks)
    OM_MEMBER(5, std::vector<OM::Owned<SC_base>>, m_picks) // as they were
    OM_PUBLIC
    void InitCreate(PART_part* part, FEATURE_RECORD* edited = nullptr) {
        m_editing = edited != nullptr;
        if (edited) set_others_aside(*edited);
        JAX_BUILDER::InitCreate(part, edited);
    }
    // In: the feature to edit, or null. Out: the result; may be null. Answers 0 or a code.
    virtual int commit_feature(FEATURE_RECORD*& feature) = 0;
    // Reads the feature into the builder; each class then calls that of its base. Editing works on the feature's own
    // collectors, sections and expressions, which it lends to the builder.
    virtual void ConvertFrecToBuilderData(FEATURE_RECORD*) {}

    FEATURE_RECORD* get_frec() const { return OM::find_as<FEATURE_RECORD>(AskObject()); }
    void set_frec(FEATURE_RECORD* f) { SetObject(OM_ask_object_tag(f)); }
    bool IsEditing() const { return m_editing; }                  // was made for an existing feature
    bool needs_defaults() const override { return !IsEditing(); } // they would replace the feature's values
    std::vector<tag_t> GetCommittedObjects() override;            // of a feature set its members, and then the set

  protected:
    void init_object(CM_part* part, FEATURE_RECORD* feature);
    tag_t commit() override;
    // For the inputs of an edited feature: without a commit they are what they were when the builder goes.
    void Lend(EXP_expression&);
    void Lend(SC_base&);
    template <class Input> Input* Borrow(Input* input) { // null: the feature has none
        if (input) Lend(*input);
        return input;
    }
    template <class Input> void Borrow(OM::Owned<Input>& member, std::type_identity_t<Input>* input) {
        if (input) set(member, OM::Owned<Input>(Borrow(input))); // else it keeps what it has
    }
    // What a builder has as the record of its feature has it is told once, as a tuple of pairs of members, and read in
    // both directions: a setting that one of them forgot would fall back to its default with the next edit.
    template <class Pairs, class Builder, class Record>
    static void GiveSettings(const Pairs& pairs, const Builder& b, Record& r) {
        const auto give = [](const auto& own, auto& told) { told = static_cast<std::decay_t<decltype(told)>>(own); };
        std::apply([&](const auto&... p) { (give(b.*p.first, r.*p.second), ...); }, pairs);
    }
    template <class Pairs, class Builder, class Record>
    void TakeSettings(const Pairs& pairs, Builder& b, const Record& r) { // inputs stay those of the feature
        log();
        std::apply([&](const auto&... p) { (take(b.*p.first, r.*p.second), ...); }, pairs);
    }
    void give_back() override;
    bool has_lost_feature() const override { return m_object.tag && !m_object; }

  private:
    template <class Input> void take(OM::Owned<Input>& own, Input* told) { Borrow(own, told); }
    template <class Own, class Told> void take(Own& own, const Told& told) { own = static_cast<Own>(told); }
    void end_loans();
    void renew_loans();                               // what they are now is what they will be given back as
    using Edits = std::vector<std::function<void()>>; // each brings one of them again
    void put_back(Edits&);
    static std::function<void()> set_aside(const std::vector<tag_t>& waiting);
    // A new builder begins with what was committed. What others have edited waits in them for their own commit.
    static void set_others_aside(const FEATURE_RECORD& edited);
    void bring_edits();
    Edits m_waiting;
    static const bool updates_without_edits;
};
} // namespace KYR
