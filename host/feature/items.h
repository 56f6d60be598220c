// Generic items: the numbered lists in which features and their modules keep their data.
//
// An object with fewer items, or shorter lists, than its class writes today comes from an older release. Reading never
// makes or changes anything: what is missing reads 0, empty or null.
#pragma once
#include "host/feature/expression.h"
#include <span>

namespace KYR {
enum class ItemKind {
    Integer, // a logical is non-zero
    Tag,
    Double,
    DoubleLen, // a length in the units of the part
    Expression,
    ExpressionLen,
    FaceRef, // reads 0 while the face does not exist, and the face again when it returns
    Feature,
    OutputTag, // what the feature makes: dropped ones are deleted with the next update
    String,
    LatentBody, // kept out of sight; every question for it is answered with a new copy, every body given stays the
                // giver's
    Limits
};

// Start and end along a path, each by a distance or a point.
struct DIEDES_generic_limits_s {
    EXP_expression *start_exp = nullptr, *end_exp = nullptr;
    tag_t start_point = 0, end_point = 0;
    bool operator==(const DIEDES_generic_limits_s&) const = default;
};

// What callers see, and what is stored for each entry.
template <class V, class S = V> struct ItemTypesOf {
    using Value = V;
    using Stored = S;
};
template <ItemKind K> struct ItemTypes : ItemTypesOf<tag_t, OM::Ref<OM::Object>> {};
template <> struct ItemTypes<ItemKind::Integer> : ItemTypesOf<int> {};
template <> struct ItemTypes<ItemKind::Double> : ItemTypesOf<double> {};
template <> struct ItemTypes<ItemKind::DoubleLen> : ItemTypesOf<double> {};
template <> struct ItemTypes<ItemKind::String> : ItemTypesOf<std::string> {};
template <> struct ItemTypes<ItemKind::Expression> : ItemTypesOf<EXP_expression*, OM::Ref<EXP_expression>> {};
template <> struct ItemTypes<ItemKind::ExpressionLen> : ItemTypesOf<EXP_expression*, OM::Ref<EXP_expression>> {};
template <> struct ItemTypes<ItemKind::LatentBody> : ItemTypesOf<BV_ENTITY_t> {};
template <> struct ItemTypes<ItemKind::Limits>
    : ItemTypesOf<DIEDES_generic_limits_s, std::vector<OM::Ref<OM::Object>>> {};

class DieDesItem : public OM::SubObject {
    OM_BEGIN(DieDesItem, SubObject)
    OM_PUBLIC
    virtual ItemKind kind() const = 0;
    virtual int size() const = 0;
    virtual void resize(int) = 0;
};

template <ItemKind K> class GenericItem final : public DieDesItem {
    using Stored = typename ItemTypes<K>::Stored;
    OM_BEGIN(GenericItem, DieDesItem)
    OM_MEMBER(1, std::vector<Stored>, m_values)
    OM_PUBLIC
    using Value = typename ItemTypes<K>::Value;

    ItemKind kind() const override { return K; }
    int size() const override { return static_cast<int>(m_values.size()); }
    void resize(int) override;

    std::vector<Value> Ask() const;
    Value Ask(int i) const; // past the end: 0, 0.0, null, ""
    void Set(const std::vector<Value>&);
    void Set(int i, const Value&); // grows the list
    // The expression stays the same object, unless another entry holds it too: then this one gets one of its own. An
    // empty text leaves none.
    void SetText(int i, const std::string& formula) requires(K == ItemKind::Expression || K == ItemKind::ExpressionLen);

    void cascade_destroy() override;

  private:
    void replace(std::vector<Stored>);
};
using DIEDES_GENERIC_int = GenericItem<ItemKind::Integer>;
using DIEDES_GENERIC_tag = GenericItem<ItemKind::Tag>;
using DIEDES_GENERIC_double = GenericItem<ItemKind::Double>;
using DIEDES_GENERIC_double_len = GenericItem<ItemKind::DoubleLen>;
using DIEDES_GENERIC_exp = GenericItem<ItemKind::Expression>;
using DIEDES_GENERIC_exp_len = GenericItem<ItemKind::ExpressionLen>;
using DIEDES_GENERIC_fref = GenericItem<ItemKind::FaceRef>;
using DIEDES_GENERIC_frec = GenericItem<ItemKind::Feature>;
using DiedesGenericOutputTag = GenericItem<ItemKind::OutputTag>;
using DIEDES_GENERIC_string = GenericItem<ItemKind::String>;
using DIEDES_GENERIC_latent_body = GenericItem<ItemKind::LatentBody>;
using DieDesGenericLimits = GenericItem<ItemKind::Limits>;

extern template class GenericItem<ItemKind::Integer>;
extern template class GenericItem<ItemKind::Tag>;
extern template class GenericItem<ItemKind::Double>;
extern template class GenericItem<ItemKind::DoubleLen>;
extern template class GenericItem<ItemKind::Expression>;
extern template class GenericItem<ItemKind::ExpressionLen>;
extern template class GenericItem<ItemKind::FaceRef>;
extern template class GenericItem<ItemKind::Feature>;
extern template class GenericItem<ItemKind::OutputTag>;
extern template class GenericItem<ItemKind::String>;
extern template class GenericItem<ItemKind::LatentBody>;
extern template class GenericItem<ItemKind::Limits>;

// What feature parameters and modules have in common: a table of items.
class DieDesItems {
  public:
    using Table = std::vector<OM::Owned<DieDesItem>>;
    virtual ~DieDesItems() = default;

    int GetNumDiedesItems() const { return static_cast<int>(item_table().size()); }
    int CreateDiedesItems(std::span<const ItemKind> layout); // only when there are none; the number found, 0 = made now
    DieDesItem* GetNthDiedesItems(int) const;
    void SetNthDiedesItems(int, DieDesItem*); // the old item goes, unless it has another owner by now

    // Null for another kind, too.
    template <class T> T* Item(int i) const { return dynamic_cast<T*>(GetNthDiedesItems(i)); }
    template <class T> T& NeedItem(int i) { // makes what is missing
        if (!Item<T>(i)) SetNthDiedesItems(i, OM::create<T>(part_of_items()));
        return *Item<T>(i);
    }
    template <ItemKind K> typename ItemTypes<K>::Value GetSingleDieDesItems(int item, int i) const {
        const auto* it = Item<GenericItem<K>>(item);
        return it ? it->Ask(i) : typename ItemTypes<K>::Value{};
    }
    template <ItemKind K> void SetSingleDieDesItems(int item, int i, const typename ItemTypes<K>::Value& v) {
        NeedItem<GenericItem<K>>(item).Set(i, v);
    }
    std::vector<tag_t> AskOutputs() const; // living objects in the output items, in order

  protected:
    virtual const Table& item_table() const = 0;
    virtual void set_item_table(Table) = 0;

  private:
    tag_t part_of_items() const;
};

// ---- modules: groups of items that repeat within one feature -----------------------------------------------------

class DIEDES_GENERIC_MODULE_PARMS : public OM::SubObject, public DieDesItems {
    OM_BEGIN(DIEDES_GENERIC_MODULE_PARMS, SubObject)
    OM_MEMBER(1, Table, m_items)
    OM_PUBLIC
    // Appends its expressions, each with the text that users read.
    virtual void ask_exps(const std::string& /*prefix*/, const std::string& /*suffix*/, ExpressionList&) {}
    virtual int delete_feat_parms() { return 0; }

  protected:
    const Table& item_table() const override { return m_items; }
    void set_item_table(Table t) override { set(m_items, std::move(t)); }
};
class DIEDES_GEN_CHILD_MOD_PARMS : public DIEDES_GENERIC_MODULE_PARMS {
    OM_BEGIN(DIEDES_GEN_CHILD_MOD_PARMS, DIEDES_GENERIC_MODULE_PARMS)
    OM_PUBLIC
};
class DIEDES_GEN_PARENT_MOD_PARMS : public DIEDES_GENERIC_MODULE_PARMS {
    OM_BEGIN(DIEDES_GEN_PARENT_MOD_PARMS, DIEDES_GENERIC_MODULE_PARMS)
    OM_ATTRIBUTE(1, std::vector<OM::Owned<DIEDES_GEN_CHILD_MOD_PARMS>>, Children, m_children)
    OM_PUBLIC
    void on_loaded() override;
};
} // namespace KYR
using KYR::DIEDES_generic_limits_s;

// The expressions of a module and its children; topName stands for the parent module where several are listed.
void DIEDES_NODE_ask_exps(KYR::DIEDES_GENERIC_MODULE_PARMS&, const std::string& prefix, const std::string& suffix,
                          const std::string& topName, KYR::ExpressionList&);
