// A body that may stand in the way of straight lines: many of them are tried from one place. Its triangles tell, and
// close to a face that bulges from these the face itself.
#pragma once
#include "host/geometry/objects.h"
#include <memory>

class Obstacle { // in units of its part
  public:
    explicit Obstacle(tag_t body);
    bool IsMet(const Point3&, const Vector3& direction, double within) const; // ahead, also where the line starts

  private:
    struct Body;
    const Body& body() const;

    tag_t m_tag;
    std::shared_ptr<std::shared_ptr<const Body>> m_body; // made for the first line: none comes near many of them
};
