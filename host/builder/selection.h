// Picked objects and lists of them, as builders offer them to scripts. A deleted object drops out of every answer.
#pragma once
#include "host/geometry/objects.h"
#include "host/jam/manager.h"
#include "host/om/observable.h"

namespace KYR {
class SELECT_OBJECT : public Observable {
    OM_BEGIN(SELECT_OBJECT, Observable)
    OM_JOURNAL_CLASS("QVOpen.SelectObject")
    OM_MEMBER(1, OM::Ref<OM::Object>, m_object)
    OM_MEMBER(2, OM::Ref<OM::Object>, m_view)
    OM_MEMBER(3, Point3, m_point)
    OM_PUBLIC
    tag_t AskObject() const { return OM_ask_object_tag(m_object); }
    tag_t AskView() const { return OM_ask_object_tag(m_view); } // where it was picked; 0: not in a view
    const Point3& AskPoint() const { return m_point; }
    void Set(tag_t object, tag_t view = 0, const Point3& = {});
};

// Each object is in it once.
class OBJECT_list : public Observable, public JAM::TypedList {
    OM_BEGIN(OBJECT_list, Observable)
    OM_MEMBER(1, std::vector<OM::Ref<OM::Object>>, m_objects)
    OM_MEMBER(2, std::string, m_listClass)
    OM_MEMBER(3, std::string, m_elementClass)
    OM_PUBLIC
    tag_list AskObjects() const;
    template <class T> std::vector<T*> AskObjectsOf() const { // of that class
        std::vector<T*> out;
        for (const tag_t t : AskObjects())
            if (T* o = OM::find_as<T>(t)) out.push_back(o);
        return out;
    }
    std::size_t Size() const { return AskObjects().size(); }
    bool Add(tag_t);   // false: 0, or in it already. Raises for an object of a class that the list does not take
    bool Erase(tag_t); // false: not in it
    void Set(tag_span);
    void Clear() { Set({}); }

    void SetListClass(const std::string& list, const std::string& element) override;
    std::string ask_journal_class_name() const override { return m_listClass; }

  private:
    void check(tag_t) const;
};
class SELECT_OBJECT_list : public OBJECT_list { // picked objects
    OM_BEGIN(SELECT_OBJECT_list, OBJECT_list)
    OM_PUBLIC
    static constexpr char journalClass[] = "QVOpen.SelectObjectList";
    SELECT_OBJECT_list() { m_listClass = journalClass; }
};
class UICOMPJA_list : public OBJECT_list { // sub-builders
    OM_BEGIN(UICOMPJA_list, OBJECT_list)
    OM_PUBLIC
    static constexpr char journalClass[] = "QVOpen.ObjectList";
    UICOMPJA_list() { m_listClass = journalClass; }
};
} // namespace KYR
using KYR::SELECT_OBJECT;
using KYR::SELECT_OBJECT_list;
using KYR::UICOMPJA_list;
