// Reading and writing generic items of every kind.
#include "host/feature/items.h"
#include "host/kernel/entity.h"
#include "host/om/update.h"
#include "host/part/body.h"
#include "host/system/error.h"
#include <algorithm>

namespace KYR {
namespace {
// A deleted object reads 0; one in a part that is not loaded keeps its tag.
tag_t living(tag_t t) { return OM::find(t) || OM::is_stub(t) ? t : 0; }

template <ItemKind K> typename ItemTypes<K>::Value read(const typename ItemTypes<K>::Stored& s) {
    using Value = typename ItemTypes<K>::Value;
    if constexpr (K == ItemKind::FaceRef)
        return PX_ask_ptag_of_ky_eid(s.tag) != BV_ENTITY_null ? s.tag : 0;
    else if constexpr (K == ItemKind::LatentBody)
        return BV_ENTITY_is(s) ? BV_BODY_create_from_state(s) : BV_ENTITY_null;
    else if constexpr (K == ItemKind::Limits) {
        if (s.size() != 4) return {};
        return {OM::find_as<EXP_expression>(s[0].tag), OM::find_as<EXP_expression>(s[1].tag), living(s[2].tag),
                living(s[3].tag)};
    } else if constexpr (std::is_same_v<Value, tag_t>)
        return living(s.tag);
    else
        return s;
}
template <ItemKind K> typename ItemTypes<K>::Stored written(const typename ItemTypes<K>::Value& v) {
    using Ref = OM::Ref<OM::Object>;
    if constexpr (K == ItemKind::LatentBody)
        return v == BV_ENTITY_null ? BV_ENTITY_null : BV_BODY_ask_state(v);
    else if constexpr (K == ItemKind::Limits)
        return {Ref(v.start_exp), Ref(v.end_exp), Ref::of(v.start_point), Ref::of(v.end_point)};
    else if constexpr (std::is_same_v<typename ItemTypes<K>::Value, tag_t>)
        return Ref::of(v);
    else
        return v;
}

template <ItemKind K> constexpr const char* name_of() {
    constexpr const char* names[] = {
        "KYR::DIEDES_GENERIC_int",        "KYR::DIEDES_GENERIC_tag",         "KYR::DIEDES_GENERIC_double",
        "KYR::DIEDES_GENERIC_double_len", "KYR::DIEDES_GENERIC_exp",         "KYR::DIEDES_GENERIC_exp_len",
        "KYR::DIEDES_GENERIC_fref",       "KYR::DIEDES_GENERIC_frec",        "KYR::DiedesGenericOutputTag",
        "KYR::DIEDES_GENERIC_string",     "KYR::DIEDES_GENERIC_latent_body", "KYR::DieDes::DieDesGenericLimits"};
    return names[static_cast<int>(K)];
}
} // namespace

template <ItemKind K> const OM::Class& GenericItem<K>::ThisClass() {
    static const OM::Class c{name_of<K>(),
                             &DieDesItem::ThisClass(),
                             0,
                             0,
                             "host",
                             1,
                             {},
                             OM::maker<GenericItem, 0>(),
                             OM::attributes<GenericItem>()};
    return c;
}

template <ItemKind K> std::vector<typename GenericItem<K>::Value> GenericItem<K>::Ask() const {
    std::vector<Value> out;
    for (const Stored& s : m_values) out.push_back(read<K>(s));
    return out;
}
template <ItemKind K> typename GenericItem<K>::Value GenericItem<K>::Ask(int i) const {
    return i >= 0 && i < size() ? read<K>(m_values[static_cast<std::size_t>(i)]) : Value{};
}

template <ItemKind K> void GenericItem<K>::replace(std::vector<Stored> now) {
    const std::vector<Stored> before = m_values;
    set(m_values, std::move(now));
    if constexpr (K == ItemKind::OutputTag || K == ItemKind::LatentBody)
        for (const Stored& s : before)
            if (std::find(m_values.begin(), m_values.end(), s) == m_values.end()) {
                if constexpr (K == ItemKind::OutputTag)
                    UPDATE_log_object_to_delete(living(s.tag));
                else
                    BV_ENTITY_delete(s);
            }
}
template <ItemKind K> void GenericItem<K>::resize(int n) {
    auto v = m_values;
    v.resize(static_cast<std::size_t>(std::max(n, 0)));
    replace(std::move(v));
}
template <ItemKind K> void GenericItem<K>::Set(const std::vector<Value>& values) {
    std::vector<Stored> v;
    for (const Value& x : values) v.push_back(written<K>(x));
    replace(std::move(v));
}
template <ItemKind K> void GenericItem<K>::Set(int i, const Value& x) {
    if (i < 0) ERROR_raise(Fault::index_out_of_range);
    auto v = m_values;
    v.resize(std::max(v.size(), static_cast<std::size_t>(i) + 1));
    v[static_cast<std::size_t>(i)] = written<K>(x);
    replace(std::move(v));
}
template <ItemKind K>
void GenericItem<K>::SetText(int i, const std::string& formula) requires(K == ItemKind::Expression ||
                                                                         K == ItemKind::ExpressionLen) {
    EXP_expression* e = Ask(i);
    const auto holds = std::count_if(m_values.begin(), m_values.end(), [e](const Stored& s) { return s.get() == e; });
    if (formula.empty())
        Set(i, nullptr);
    else if (e && holds == 1)
        EXP_edit_exp(*e, formula);
    else
        Set(i, EXP_create_sys_exp_with_units_all_errors(
                   formula, K == ItemKind::ExpressionLen ? Unit::length : Unit::none, ask_part()));
}
template <ItemKind K> void GenericItem<K>::cascade_destroy() {
    if constexpr (K == ItemKind::LatentBody) BV_ENTITY_delete(BV_list(m_values.begin(), m_values.end()));
    DieDesItem::cascade_destroy();
}

// clang-format off
#define EACH_KIND(DO) \
    DO(Integer) DO(Tag) DO(Double) DO(DoubleLen) DO(Expression) DO(ExpressionLen) \
    DO(FaceRef) DO(Feature) DO(OutputTag) DO(String) DO(LatentBody) DO(Limits)
// clang-format on
#define INSTANTIATE(K) template class GenericItem<ItemKind::K>;
EACH_KIND(INSTANTIATE)
#define CLASS(K) &GenericItem<ItemKind::K>::ThisClass(),
static const std::array class_of_kind{EACH_KIND(CLASS)};

// ---- tables of items --------------------------------------------------------------------------------------------

tag_t DieDesItems::part_of_items() const { return dynamic_cast<const OM::Object&>(*this).ask_part(); }

int DieDesItems::CreateDiedesItems(std::span<const ItemKind> layout) {
    if (const int n = GetNumDiedesItems()) return n;
    Table now;
    for (const ItemKind k : layout)
        now.push_back(
            static_cast<DieDesItem*>(OM::create(*class_of_kind[static_cast<std::size_t>(k)], part_of_items())));
    set_item_table(std::move(now));
    return 0;
}
DieDesItem* DieDesItems::GetNthDiedesItems(int i) const {
    return i >= 0 && i < GetNumDiedesItems() ? item_table()[static_cast<std::size_t>(i)].get() : nullptr;
}
void DieDesItems::SetNthDiedesItems(int i, DieDesItem* item) {
    if (i < 0) ERROR_raise(Fault::index_out_of_range);
    DieDesItem* old = GetNthDiedesItems(i);
    if (old == item && i < GetNumDiedesItems()) return;
    Table now = item_table();
    now.resize(std::max(now.size(), static_cast<std::size_t>(i) + 1));
    now[static_cast<std::size_t>(i)] = OM::Owned<DieDesItem>(item);
    set_item_table(std::move(now));
    if (old && old->ask_owner() == dynamic_cast<OM::Object*>(this)) OM::destroy(old);
}
std::vector<tag_t> DieDesItems::AskOutputs() const {
    std::vector<tag_t> out;
    for (int i = 0; i < GetNumDiedesItems(); ++i)
        if (const auto* item = Item<DiedesGenericOutputTag>(i))
            for (const tag_t t : item->Ask())
                if (t) out.push_back(t);
    return out;
}

void DIEDES_GEN_PARENT_MOD_PARMS::on_loaded() {
    if (std::ranges::count(m_children, nullptr)) OM::raise_damaged_value();
}
} // namespace KYR

OM_REGISTER(KYR::DieDesItem, 0, KYR::OM::abstract_class, "host", 1)
OM_REGISTER(KYR::DIEDES_GENERIC_MODULE_PARMS, 0, KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::DIEDES_GEN_CHILD_MOD_PARMS, 0, KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::DIEDES_GEN_PARENT_MOD_PARMS, 0, KYR::OM::parameters, "host", 1)

void DIEDES_NODE_ask_exps(KYR::DIEDES_GENERIC_MODULE_PARMS& module, const std::string& prefix,
                          const std::string& suffix, const std::string& topName, KYR::ExpressionList& list) {
    const auto* parent = dynamic_cast<KYR::DIEDES_GEN_PARENT_MOD_PARMS*>(&module);
    if (!parent) return module.ask_exps(prefix, suffix, list);
    const auto& children = parent->GetChildren();
    for (std::size_t i = 0; i < children.size(); ++i)
        if (children[i])
            children[i]->ask_exps(prefix + topName + (children.size() > 1 ? " " + std::to_string(i + 1) : ""), suffix,
                                  list);
}
