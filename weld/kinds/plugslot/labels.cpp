// Labels that other libraries keep in a plug or slot weld for its faces. The weld itself makes no use of them.
#include "weld/kinds/plugslot/feature.h"

namespace KYR::Weld {
using Given = std::span<LABEL_tag_labels* const>;
using List = std::vector<LABEL_tag_labels*>;

int PlugSlot::GetMaxIndex() const { return m_maximumIndex; }
// Goes up in tens: from the initial 120 to 130.
void PlugSlot::IncrementMaxIndex() { set(m_maximumIndex, m_maximumIndex + 10); }

// The list is a new one, but its labels still belong to the weld, so the caller must not delete
// them.
List PlugSlot::GetStartCapLabels() const { return {m_startCapLabels.begin(), m_startCapLabels.end()}; }
List PlugSlot::GetEndCapLabels() const { return {m_endCapLabels.begin(), m_endCapLabels.end()}; }
List PlugSlot::GetLatrlLabels() const { return {m_lateralLabels.begin(), m_lateralLabels.end()}; }

// Takes charge of the label either way: a new one is appended and owned, a known one is destroyed.
// A label that this weld already owns is spared, so a list from a getter can be handed back.
void PlugSlot::AddLabel(Labels& labels, LABEL_tag_labels& label, bool is_known) {
    if (!is_known)
        set_at(labels, labels.size(), OM::Owned<LABEL_tag_labels>(&label));
    else if (label.ask_owner() != this)
        OM::destroy(&label);
}
void PlugSlot::SetStartCapLabels(Given labels) {
    for (LABEL_tag_labels* l : labels) {
        const tag_t match = l->FindMatch(m_startCapLabels);
        // With tags 7 and 9, a match on 9 still adds the label; a match on 7 does not.
        AddLabel(m_startCapLabels, *l, match && match == l->GetTags().front());
    }
}
void PlugSlot::SetEndCapLabels(Given labels) {
    // The match is sought afresh for each label, so a repeat within the given list is found as
    // well.
    for (LABEL_tag_labels* l : labels) AddLabel(m_endCapLabels, *l, l->FindMatch(m_endCapLabels));
}
void PlugSlot::SetLatrlLabels(Given labels) {
    for (LABEL_tag_labels* l : labels) AddLabel(m_lateralLabels, *l, l->FindMatch(m_lateralLabels));
}
} // namespace KYR::Weld
