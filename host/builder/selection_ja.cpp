// "QVOpen.SelectObject", "QVOpen.SelectObjectList", "QVOpen.ObjectList": picked objects and lists of sub-builders.
#include "host/builder/selection.h"
#include "host/jam/describe.h"

namespace select_object {
// Describes picked objects and their lists to scripts, mostly by handing calls straight to the C++
// methods; lambdas adapt arguments and turn sizes into int.
#define JA_PREFIX HOST_SELECT_OBJECT
// Setting Value passes the object alone, so an earlier view and point fall back to their defaults;
// Pick sets all three.
CLASS(KYR::SELECT_OBJECT, "QVOpen.TaggedObject", 0, object)
PROPERTY(Value, &B::AskObject, ([](B& s, tag_t object) { s.Set(object); }))
METHOD(Pick, &B::Set, in("object"), in("view"), in("point"))
#undef JA_PREFIX
} // namespace select_object

namespace select_list {
#define JA_PREFIX HOST_SELECT_OBJECT_LIST
// Both Size and GetObjects leave out deleted objects, so they agree with each other.
CLASS(KYR::SELECT_OBJECT_list, "QVOpen.TaggedObject", 0, object)
METHOD(GetObjects, &B::AskObjects, out("objects"))
METHOD(Add, &B::Add, in("object"), result("isadded"))
METHOD(Set, ([](B& l, tag_list objects) { l.Set(objects); }), in("objects"))
METHOD(Clear, &B::Clear)
GET(Size, ([](B& l) { return static_cast<int>(l.Size()); }))
#undef JA_PREFIX
} // namespace select_list

namespace object_list {
#define JA_PREFIX HOST_OBJECT_LIST
// Unlike the list of picked objects, this one lets scripts take out a single entry.
CLASS(KYR::UICOMPJA_list, "QVOpen.TaggedObject", 0, object)
METHOD(GetContents, &B::AskObjects, out("objects"))
METHOD(Append, &B::Add, in("object"), result("isadded"))
METHOD(Erase, &B::Erase, in("object"), result("iserased"))
METHOD(Clear, &B::Clear)
GET(Length, ([](B& l) { return static_cast<int>(l.Size()); }))
#undef JA_PREFIX
} // namespace object_list
