// Finds which faces of other bodies a weld joins now: after its plates were replaced, exchanged or moved, it still lies
// where it was, and so do the plates that belong to it.
#pragma once
#include "host/geometry/box_tree.h"
#include "weld/common/weld_parms.h"

namespace KYR::Weld {
enum class Contact {
    joined = 3630220,
    apart = 3630223, // a face lies opposite, farther away than the finding-face tolerance
    none = 3630224,
};
struct ConnectedFaces {
    std::vector<tag_t> faces; // as the displayed assembly shows them, the nearest first
    Contact contact = Contact::none;
};

bool IsAllowedInFinder(const FEATURE_RECORD*); // a weld with a body that lies on faces

// Looks at the displayed assembly when it is made. Asked for many welds, it visits each component near one of them
// once.
class ConnectedFaceFinder {
  public:
    ConnectedFaceFinder();

    // One answer for each face set of the weld; none when the weld does not say which of its faces lie on plates.
    std::vector<ConnectedFaces> Find(FEATURE_RECORD& weld);

  private:
    struct Face {
        tag_t tag, body;
        Box3 box;
        std::optional<Vector3> normal; // of a flat face
        bool of_weld;
    };
    struct Component {
        tag_t occurrence;
        bool visited = false;
        std::vector<Face> faces{};
    };
    enum class From { weld, plates }; // whose faces the search starts from
    ConnectedFaces FindOpposite(std::span<const tag_t> faces, From, std::span<const tag_t> own_bodies);
    const std::vector<Face>& FacesOf(Component&);

    std::vector<Component> m_components;
    BoxTree m_boxes; // of the components
};
} // namespace KYR::Weld
