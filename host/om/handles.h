// How faces and edges are numbered. Their objects are made when somebody looks at them, so counting would give one
// number to different faces in two sessions; their numbers follow from the geometry instead. Another part's reference
// then finds its face also in a file that was saved without it, and never another one.
#pragma once
#include "host/om/object.h"

namespace KYR::OM {
struct Handles {
    virtual ~Handles() = default;
    virtual std::uint64_t fingerprint(const Object& handle) = 0; // the same in every session
    // Offers each piece of the part that has no object, or one without a number. The answer is the tag under which it
    // is awaited, or 0; an object that is there already gets the number.
    using Awaited = std::function<tag_t(std::uint64_t fingerprint, tag_t object)>;
    virtual void make_awaited(tag_t part, const Awaited&) = 0;
};
void set_handles(Handles*);
bool has_number(tag_t);
void name_handle(Object&); // now, as it is about to change; the numbers of other objects don't count it
Object* create_awaited(const Class&, tag_t part, tag_t awaited); // 0: under a new tag
std::uint64_t ask_lasting_identity(Object&); // within its part; also a state of the part that was given up never had it
} // namespace KYR::OM
