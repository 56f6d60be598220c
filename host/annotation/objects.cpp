// Weld symbols as objects of a part.
#include "host/annotation/objects.h"
#include "host/part/part.h"
#include "host/system/error.h"
#include <algorithm>

OM_REGISTER(KYR::Annot::Weld, 0, 0, "host", 1)
OM_REGISTER(KYR::Annot::Root, 0, 0, "host", 1)

namespace KYR::Annot {
static std::vector<OM::Ref<ENTITY>> references(std::span<const tag_t> tags) {
    std::vector<OM::Ref<ENTITY>> out;
    for (const tag_t t : tags) out.push_back(OM::Ref<ENTITY>::of(t));
    return out;
}

SymbolData Weld::Ask() const {
    SymbolData d{m_weld.tag, m_anchor.tag, m_isPmi, m_spaceFactor, {}, {}};
    for (std::size_t i = 0; i < m_leaderObjects.size(); ++i)
        d.leaders.push_back({m_leaderObjects[i].tag, m_leaderPoints[i], m_arrowheads[i]});
    for (const auto& a : m_associated) d.associated.push_back(a.tag);
    return d;
}

void Weld::Edit(const SymbolData& d) {
    set(m_weld, OM::Ref<ENTITY>::of(d.weld));
    set(m_anchor, OM::Ref<ENTITY>::of(d.anchor));
    set(m_isPmi, d.isPmi);
    set(m_spaceFactor, d.spaceFactor);
    std::vector<tag_t> objects;
    std::vector<Point3> points;
    std::vector<int> arrowheads;
    for (const LeaderDefinition& l : d.leaders) {
        objects.push_back(l.object);
        points.push_back(l.point);
        arrowheads.push_back(l.arrowhead);
    }
    set(m_leaderObjects, references(objects));
    set(m_leaderPoints, std::move(points));
    set(m_arrowheads, std::move(arrowheads));
    set(m_associated, references(d.associated));
}

bool Weld::IsRetained() const {
    const auto gone = [](const OM::Ref<ENTITY>& r) { return !r && !OM::is_stub(r.tag); };
    return std::ranges::any_of(m_leaderObjects, gone) || std::ranges::any_of(m_associated, gone);
}

static Root* root_of(tag_t part) { // found by its reference to the part: a search of the part would cost too much
    const auto found = OM::referencing(PART_ask(part).ask_tag(), Root::ThisClass());
    return found.empty() ? nullptr : static_cast<Root*>(found[0]);
}
double AskSpaceFactor(tag_t part) {
    const Root* root = root_of(part);
    return root ? root->GetSpaceFactor() : 1.0;
}
void SetSpaceFactor(tag_t part, double factor) {
    if (!std::isfinite(factor) || factor <= 0)
        ERROR_raise(Fault::wrong_argument, "The space factor must be above zero");
    Root* root = root_of(part);
    if (!root) (root = OM::create<Root>(part))->SetPart(&PART_ask(part));
    root->SetSpaceFactor(factor);
}

tag_t CreateWeldSymbol(tag_t part, const SymbolData& d) {
    Weld* symbol = OM::create<Weld>(part);
    symbol->Edit(d);
    return symbol->ask_tag();
}

std::vector<Weld*> AskSymbolsOf(std::span<const tag_t> objects) {
    std::vector<Weld*> out;
    for (const tag_t t : objects)
        for (OM::Object* o : OM::referencing(t, Weld::ThisClass())) {
            auto* symbol = static_cast<Weld*>(o);
            if (std::ranges::find(out, symbol) == out.end()) out.push_back(symbol);
        }
    return out;
}
} // namespace KYR::Annot
