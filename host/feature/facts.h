// What a feature tells of itself in a listing of its part, in the order in which it is printed.
// All values are in the units of that part.
#pragma once
#include "host/math/math.h"
#include "host/system/tag.h"
#include <string>
#include <variant>
#include <vector>

namespace KYR {
class Facts {
  public:
    struct Measure {
        double amount;
        int dimension; // 1 a length, 3 a volume
    };
    using Value = std::variant<std::string, Measure, Point3, Vector3, std::vector<tag_t>>;
    struct Fact {
        std::string label;
        Value value;
    };

    // A label that was given before keeps its place and takes the new value. An empty text, or no object, removes it.
    void Text(std::string label, std::string);                                           // type butt
    void Number(std::string label, int n) { Text(std::move(label), std::to_string(n)); } // sheets 3
    void Length(std::string label, double l) { Set(std::move(label), Measure{l, 1}); }   // length 100 mm
    void Volume(double v) { Set({}, Measure{v, 3}); }                                    // 1800 mm3
    void Place(std::string label, const Point3& p) { Set(std::move(label), p); }         // at 10 20 0
    void Direction(std::string label, const Vector3& v) { Set(std::move(label), v); }    // axis 0 0 1
    void Object(std::string label, tag_t t) { Objects(std::move(label), {t}); }          // parent O12
    void Objects(std::string label, std::vector<tag_t>);                                 // curves O7 O8
    void Remove(const std::string& label);

    const std::vector<Fact>& All() const { return m_facts; }

  private:
    void Set(std::string label, Value);
    std::vector<Fact> m_facts;
};

// Feature parameters that have something to tell derive from it too.
class Describable {
  public:
    virtual void Describe(Facts&) = 0;
    virtual tag_t AskCoordinateSystem() const = 0; // that the feature lies in; 0: it has none

  protected:
    ~Describable() = default;
};
} // namespace KYR
