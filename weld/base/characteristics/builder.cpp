// The characteristics builder: most of its commands are the same step for each entry.
#include "weld/base/characteristics/builder.h"
#include "host/jam/manager.h"
#include "host/system/text.h"
#include <algorithm>

// Keeps a list of selection sets, each with its own value entries, and carries out commands by
// walking these entries. InitCreate has to run first, because it makes the list that the other
// methods read. Most commands go through Entries, which joins all sets; work on given objects and
// comparisons with another builder use FirstEntries, the first set alone. Entries that take values
// from an object mostly get the owning feature's inheritance along, by way of Context.
OM_REGISTER_BUILDER(KYR::WeldJA::CharacteristicsBuilder, 7)

namespace KYR::WeldJA {
void CharacteristicsBuilder::InitCreate(PART_part* part, int type, const OM::Object* data, bool inheritance,
                                        bool editing) {
    init_object(part);
    m_displayInheritancy = inheritance;
    m_inheritObject = NewSelection();
    m_selectionList = NewList();
    m_weldType = type;
    // The set made here is the first in the list, which makes it the one that FirstEntries and
    // ApplyAttributes use. The inheritance of `data` is looked up only when `inheritance` is on;
    // otherwise the set gets a null one.
    auto* s = Keep(OM::Factory<CharacteristicsSelectionBuilder>::Create(
        *this, type, data, inheritance,
        InheritanceContext{inheritance ? Weld::InheritanceOf(OM_ask_object_tag(data)) : nullptr, editing}));
    m_selectionList->Add(s->ask_tag());
}
// The new set goes behind those already there. After InitCreate it is therefore never the first:
// Entries includes it, but ApplyAttributes, RemoveAllAttributes and the comparisons with another
// builder don't reach it.
CharacteristicsSelectionBuilder* CharacteristicsBuilder::CreateSelectionSet(int type, tag_t data) {
    auto* s = Keep(OM::Factory<CharacteristicsSelectionBuilder>::Create(*this, type, OM::find(data)));
    m_selectionList->Add(s->ask_tag());
    return s;
}

std::vector<CharacteristicsSelectionBuilder*> CharacteristicsBuilder::Selections() const {
    return m_selectionList->AskObjectsOf<CharacteristicsSelectionBuilder>();
}
void CharacteristicsBuilder::Journal() const {
    // The inner call stands for the getter that yields the list, the outer one for reading that
    // list's contents.
    const auto read_list = [](const char* of_class, tag_t owner, const char* getter) {
        JAM::journalled(UICOMPJA_list::journalClass, JAM::journalled(of_class, JAM::Tag{owner}, getter), "GetContents");
    };
    // The sets are named before their entries, since each set is the owner from which its
    // attribute list is then read.
    read_list(journalClass, ask_tag(), "GetSelectionlist");
    for (const CharacteristicsSelectionBuilder* s : Selections())
        read_list(CharacteristicsSelectionBuilder::journalClass, s->ask_tag(), "GetAttributelist");
}
// Entries come set by set, in list order. GetAttributeTitleAndType counts its index through this
// joined order.
CharacteristicsBuilder::Entries_t CharacteristicsBuilder::Entries() const {
    Entries_t out;
    for (const CharacteristicsSelectionBuilder* s : Selections())
        std::ranges::copy(s->Entries(), std::back_inserter(out));
    return out;
}
// Without any set this is empty, so loops over it do nothing.
CharacteristicsBuilder::Entries_t CharacteristicsBuilder::FirstEntries() const {
    const auto selections = Selections();
    return selections.empty() ? Entries_t{} : selections[0]->Entries();
}

// ---- objects ----------------------------------------------------------------------------------------------------

void CharacteristicsBuilder::ApplyAttributes(const std::vector<tag_t>& objects) {
    if (const auto selections = Selections(); !selections.empty()) selections[0]->ApplyAttributes(objects);
}
void CharacteristicsBuilder::ApplyAttributesToSelected() {
    for (const CharacteristicsSelectionBuilder* s : Selections()) s->ApplyAttributesToSelected();
}
void CharacteristicsBuilder::RemoveAllAttributes(const std::vector<tag_t>& objects) {
    for (const tag_t object : objects)
        for (const CharacteristicsValueBuilder* e : FirstEntries())
            if (e->HasAttribute(object)) e->RemoveAttribute(object);
}
// The active state is noted before TakeFrom, which may change it, and is then put back. An entry
// that was active thus stays active even if the object lacks it, and each entry that ends up
// active is marked as changed.
void CharacteristicsBuilder::CopyAttributesFromObject(tag_t object) {
    for (CharacteristicsValueBuilder* e : Entries()) {
        const bool active = e->GetActive();
        e->TakeFrom(object, Context());
        if (active) e->SetActive(true);
        if (e->GetActive()) e->SetValueChanged(true);
    }
}
// Unlike CopyAttributesFromObject, this doesn't restore the earlier active state: an entry that
// TakeFrom leaves inactive stays so and isn't marked.
void CharacteristicsBuilder::CopyAttributesFromObjectForPaint(tag_t object) {
    for (CharacteristicsValueBuilder* e : Entries()) {
        e->TakeFrom(object, Context());
        if (e->GetActive()) e->SetValueChanged(true);
    }
}
// Passes an empty context, so the owning feature's inheritance plays no part here.
void CharacteristicsBuilder::CopyNonActiveAttributesFromObject(tag_t object) {
    for (CharacteristicsValueBuilder* e : Entries())
        if (!e->GetActive()) e->TakeFrom(object, {});
}
void CharacteristicsBuilder::InheritAttributesFromObject(tag_t object) {
    for (CharacteristicsValueBuilder* e : Entries()) {
        const bool active = e->GetActive();
        // TakeFrom has to stand on the left of `||`: the other way round, entries that were
        // already active would never take the object's value. An entry that was active counts as
        // changed even when the object gives it nothing.
        if (e->TakeFrom(object, Context()) || active) e->SetValueChanged(true);
    }
}
bool CharacteristicsBuilder::DoesObjectHaveAttributes(tag_t object) {
    bool found = false;
    // `|=` evaluates its right side each time, so every entry takes its value even after the first
    // hit; `||` would stop the copying there.
    for (CharacteristicsValueBuilder* e : Entries()) found |= e->TakeFrom(object, Context());
    return found;
}

// ---- all entries --------------------------------------------------------------------------------------------------

void CharacteristicsBuilder::ChangeWeldType(int type) {
    for (CharacteristicsSelectionBuilder* s : Selections()) s->ChangeWeldType(type);
}
// Makes a temporary builder of the given type and compares each set with its entries, position by
// position. A set with more or fewer entries than the defaults is not default; with no sets at all
// the answer is true.
bool CharacteristicsBuilder::AreAttributesDefault(int type) const {
    CharacteristicsBuilder* fresh = CharacteristicsBuilderFactory::Create(nullptr, type);
    const Entries_t defaults = fresh->Entries();
    const auto same = [](const CharacteristicsValueBuilder* a, const CharacteristicsValueBuilder* b) {
        // Two inactive entries are equal whatever values they hold. Two active ones are compared
        // without regard to case, so "Yes" equals "YES".
        return a->GetActive() == b->GetActive() && (!a->GetActive() || !STR_compare_i(a->GetValue(), b->GetValue()));
    };
    const bool all = std::ranges::all_of(Selections(), [&](const CharacteristicsSelectionBuilder* s) {
        return std::ranges::equal(s->Entries(), defaults, same);
    });
    // `defaults` points to entries of `fresh`, so the comparison must be finished before this.
    fresh->Destroy();
    return all;
}
bool CharacteristicsBuilder::AreAnyAttributesChanged() const {
    return std::ranges::any_of(Entries(), &CharacteristicsValueBuilder::GetValueChanged);
}
bool CharacteristicsBuilder::HasActiveValues() const {
    return std::ranges::any_of(Entries(), &CharacteristicsValueBuilder::GetActive);
}
void CharacteristicsBuilder::SetAllAttributesChanged(bool on) {
    for (CharacteristicsValueBuilder* e : Entries()) e->SetValueChanged(on);
}
// Drops the required flag as well, so that CreateInheritanceObject, which takes entries that are
// required or active, passes these over.
void CharacteristicsBuilder::DeactivateAttributes() {
    for (CharacteristicsValueBuilder* e : Entries()) {
        e->SetRequired(false);
        e->SetActive(false);
    }
}
// A category of blanks counts as none. Required entries are spared here, but not in
// RemoveNonInheritedAttributes.
void CharacteristicsBuilder::RemoveInheritedAttributes() {
    for (CharacteristicsValueBuilder* e : Entries())
        if (!e->GetRequired() && STR_trim(e->GetCategory()).empty()) e->SetActive(false);
}
void CharacteristicsBuilder::RemoveNonInheritedAttributes() {
    for (CharacteristicsValueBuilder* e : Entries())
        if (!STR_trim(e->GetCategory()).empty()) e->SetActive(false);
}
std::pair<std::string, Attr::Type> CharacteristicsBuilder::GetAttributeTitleAndType(int index) const {
    const Entries_t entries = Entries();
    // A negative index gets the same empty answer as one beyond the end.
    if (index < 0 || index >= static_cast<int>(entries.size())) return {"", Attr::Type::none};
    const CharacteristicsValueBuilder& e = *entries[static_cast<std::size_t>(index)];
    // The type is read from a temporary attribute without a title that is built around the entry's
    // value.
    return {e.GetTitle(), Attr::Attr("", e.Value()).desc.type};
}
std::vector<std::string> CharacteristicsBuilder::GetDisplayedTitles() const {
    return each(Entries(), &CharacteristicsValueBuilder::GetDisplayText);
}

// ---- against another builder --------------------------------------------------------------------------------------

// Until the step answers true.
template <class F> static bool each_pair(const std::vector<CharacteristicsValueBuilder*>& a,
                                         const std::vector<CharacteristicsValueBuilder*>& b, const F& step) {
    // Entries are paired by position, not by title, so both builders must list them in the same
    // order. Where one list is longer, its surplus is ignored: with 5 and 3 entries, only the
    // first 3 are visited.
    for (std::size_t i = 0; i < std::min(a.size(), b.size()); ++i)
        if (step(*a[i], *b[i])) return true;
    return false;
}
static bool differ(const CharacteristicsValueBuilder& a, const CharacteristicsValueBuilder& b) {
    return STR_compare_i(a.GetValue(), b.GetValue()) != 0;
}

void CharacteristicsBuilder::CopyChangedSettings(const CharacteristicsBuilder& other) {
    each_pair(FirstEntries(), other.FirstEntries(), [](auto& mine, const auto& theirs) {
        mine.CopyChangedSettings(theirs);
        // Answering false keeps each_pair going to the end; true would leave the later entries
        // without their settings.
        return false;
    });
}
void CharacteristicsBuilder::CopyValueChangedSetting(const CharacteristicsBuilder& other) {
    each_pair(FirstEntries(), other.FirstEntries(), [](auto& mine, const auto& theirs) {
        mine.SetValueChanged(theirs.GetValueChanged());
        return false;
    });
}
bool CharacteristicsBuilder::IsAttrChanged(const CharacteristicsBuilder& other) const {
    return each_pair(FirstEntries(), other.FirstEntries(), [](const auto& mine, const auto& theirs) {
        // True at the first entry that was changed here and is active in the other builder, while
        // it is inactive here or has another value. With both active, "5" here against "6" there
        // counts; if the other one is inactive, it doesn't.
        return mine.GetValueChanged() && theirs.GetActive() && (!mine.GetActive() || differ(mine, theirs));
    });
}
// The roles are turned round compared with the overload above: the entry must be marked as changed
// in `other` and active here. One that is inactive in `other` counts as changed whatever its
// value.
bool CharacteristicsBuilder::IsAttrChanged(const CharacteristicsBuilder& other, int& count) const {
    count = 0;
    bool changed = false;
    each_pair(FirstEntries(), other.FirstEntries(), [&](const auto& mine, const auto& theirs) {
        if (!theirs.GetValueChanged() || !mine.GetActive()) return false;
        if (theirs.GetActive() && !differ(mine, theirs)) return false;
        changed = true;
        // Becomes 0 or 1, not a running total. Without an owning inheritance the first change
        // gives 1; with one, the search goes on past changes that aren't inherited, so the result
        // can be true with `count` still 0.
        count = !m_owningFeatureInheritance || mine.IsInherited(Context());
        return count > 0;
    });
    return changed;
}
void CharacteristicsBuilder::SetCategoryAndInherit(const CharacteristicsBuilder& other, const std::string& category) {
    each_pair(FirstEntries(), other.FirstEntries(), [&](auto& mine, const auto& theirs) {
        // An entry that only this builder has active gets the category; any other changed entry is
        // overwritten with its counterpart.
        if (mine.GetValueChanged())
            mine.GetActive() && !theirs.GetActive() ? mine.SetCategory(category) : mine.CopyAttribute(theirs);
        return false;
    });
}
void CharacteristicsBuilder::SetCategoryForUserDefinedChars(const CharacteristicsBuilder& other,
                                                            const std::string& category) {
    each_pair(FirstEntries(), other.FirstEntries(), [&](auto& mine, const auto& theirs) {
        // The first case of SetCategoryAndInherit alone: other changed entries keep what they have
        // instead of being copied over.
        if (mine.GetValueChanged() && mine.GetActive() && !theirs.GetActive()) mine.SetCategory(category);
        return false;
    });
}

// ---- inheritance --------------------------------------------------------------------------------------------------

void CharacteristicsBuilder::SetOwningFeatureInheritance(Weld::CharacteristicsInherit* now) {
    Weld::CharacteristicsInherit* old = m_owningFeatureInheritance;
    // Setting the same object again must stop here, or the call below would destroy the one that
    // is still in use.
    if (old == now) return;
    set(m_owningFeatureInheritance, OM::Owned<Weld::CharacteristicsInherit>(now));
    // Comes after the member has its new value, so the member never refers to a destroyed object.
    OM::destroy(old);
}
Weld::CharacteristicsInherit* CharacteristicsBuilder::CreateInheritanceObject(int type,
                                                                              const std::string& category) const {
    if (!m_displayInheritancy) return nullptr;
    std::vector<Weld::CharacteristicsInherit::Entry> entries;
    // For `lists_inherited` this gathers the inherited entries, for any other type those that
    // aren't inherited. In both cases an entry has to allow inheritance and be required or active.
    // One without a category of its own is listed under `category`.
    for (const CharacteristicsValueBuilder* e : Entries())
        if (e->GetAllowInheritancy() && (e->GetRequired() || e->GetActive()) &&
            e->GetInherited() == (type == Weld::CharacteristicsInherit::lists_inherited))
            entries.push_back({e->GetCategory().empty() ? category : e->GetCategory(), e->GetTitle()});
    return Weld::CharacteristicsInheritFactory::Create(type, entries);
}
} // namespace KYR::WeldJA
