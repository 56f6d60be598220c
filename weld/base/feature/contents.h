// All that a record says, as a text: records with the same text make the same weld, whatever objects hold their values.
//
//     Contents contents;
//     FilletWeldParms::Rows(contents, record);
#pragma once
#include "host/geometry/objects.h"
#include "weld/base/feature/carrying.h"

namespace KYR::Weld {
class Contents { // is asked like ItemIO
  public:
    std::string Text() const { return m_isWhole ? m_text : ""; } // empty: it holds something that has no words here
    const tag_list& Picked() const { return m_picked; }          // faces and edges, as the text tells them
    template <class T> void Add(const T& value) { OM::pack(m_text, value); }

    static constexpr bool writing = false;
    template <ItemKind K, class... F> void row(int, std::size_t, F&&... fields) { (say<K>(fields), ...); }
    template <ItemKind K, class T> void list(int, std::vector<T>& values) {
        for (const T& v : values) say<K>(v);
    }
    template <class... F> void owned(int, std::size_t, F&&... fields) { (say<ItemKind::Tag>(fields), ...); }

  private:
    template <ItemKind K, class F> void say(const F& field) {
        if constexpr (requires { field.older; })
            return;
        else if constexpr (requires { field.sent; })
            say<K>(field.sent);
        else if constexpr (std::is_same_v<F, Formula>)
            Add(field.value);
        else if constexpr (requires { std::tuple_size<F>::value; })
            for (const auto& f : field) say<K>(f);
        else if constexpr (K == ItemKind::FaceRef)
            AddPiece(field);
        else if constexpr (K == ItemKind::Tag)
            AddObject(field);
        else
            Add(field);
    }
    void AddPiece(tag_t);
    void AddObject(tag_t);

    std::string m_text;
    tag_list m_picked;
    bool m_isWhole = true;
};
} // namespace KYR::Weld
