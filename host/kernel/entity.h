// Kernel entities: numbers for bodies, their faces, edges and vertices, and for free curves, surfaces and transforms.
//
// A number is never used twice. A body that an operation changes keeps its number, and so do its faces, edges and
// vertices wherever something of the old one is left. All lengths are metres.
#pragma once
#include "host/math/math.h"
#include "host/om/undo.h"
#include "host/system/lists.h"
#include <array>
#include <initializer_list>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

using BV_list = std::vector<BV_ENTITY_t>;

// What functions take: a list, or a single entity where a list of one is meant.
class BV_span : public std::span<const BV_ENTITY_t> {
  public:
    BV_span() = default;
    BV_span(std::span<const BV_ENTITY_t> s) : span(s) {}
    BV_span(const BV_list& l) : span(l) {}
    BV_span(const BV_ENTITY_t& one) : span(&one, 1) {}
    BV_span(std::initializer_list<BV_ENTITY_t> l) : span(l.begin(), l.size()) {}
};

enum class BV_CLASS : int {
    none = 0, // dead, or no entity
    line = 3001,
    circle = 3002,
    ellipse = 3003,
    bcurve = 3004,
    other_curve = 3005,
    plane = 4001,
    cylinder = 4002,
    cone = 4003,
    sphere = 4004,
    torus = 4005,
    bsurface = 4006,
    other_surface = 4007,
    vertex = 5001,
    edge = 5002,
    loop = 5003,
    face = 5004,
    fin = 5005,
    region = 5006,
    body = 5007,
    state = 5008, // of a body, kept aside
    transform = 5009
};

bool BV_ENTITY_is(BV_ENTITY_t); // alive; false for null
BV_CLASS BV_ENTITY_ask_class(BV_ENTITY_t);
void BV_ENTITY_delete(BV_span);          // dead and null entries are skipped, and so are pieces of a body
BV_ENTITY_t BV_ENTITY_copy(BV_ENTITY_t); // of a body, curve, surface or transform; attributes included
std::pair<BV_ENTITY_t, std::map<BV_ENTITY_t, BV_ENTITY_t>> BV_BODY_copy_with_map(BV_ENTITY_t); // old piece to new piece
double BV_SESSION_ask_precision(); // points nearer than this are one

// What became of faces, edges and vertices in an operation. Those that are gone have no entry.
enum class BV_TRACK { kept, split, merged, created };
struct BV_track {
    BV_TRACK kind;
    BV_list from, to;
};

// ---- errors -----------------------------------------------------------------------------------------------------

struct BV_ERROR {
    int code;
    std::string function;
    BV_ENTITY_t entity;
};
enum BV_ERROR_CODE : int {
    BV_ERROR_failed = 230,       // the operation could not be done on this geometry
    BV_ERROR_dead_entity = 231,  // a number that stands for nothing (any more)
    BV_ERROR_wrong_class = 232,  // an edge where a face was wanted
    BV_ERROR_bad_argument = 233, // a length of zero, a direction without length
};
// Inside a catch block: the kernel's own error in flight. Empty when the error came from elsewhere.
std::optional<BV_ERROR> BV_ERROR_ask_last();

// ---- attributes -------------------------------------------------------------------------------------------------
// Named records on bodies, faces, edges and vertices. They follow their entity through copies, moves, splits and
// unions.

enum class BV_FIELD : int {
    none = 0,
    ints = 5901,
    doubles = 5902,
    tags = 5903
}; // tags are mapped when a part is loaded
struct BV_ATTDEF {
    std::string name;
    BV_CLASS owner = BV_CLASS::face;
    BV_FIELD field = BV_FIELD::none;
};
int BV_ATTDEF_find(std::string_view name); // 0: none
int BV_ATTDEF_create(const BV_ATTDEF&);    // of a name that exists: that one; raises when its fields are others
const BV_ATTDEF& BV_ATTDEF_ask(int def);

// Each makes the attribute, or replaces what it holds.
void BV_ATTRIB_create_empty(BV_ENTITY_t, int def);
void BV_ATTRIB_set_ints(BV_ENTITY_t, int def, std::span<const int>);
void BV_ATTRIB_set_doubles(BV_ENTITY_t, int def, std::span<const double>);
void BV_ATTRIB_set_tags(BV_ENTITY_t, int def, std::span<const tag_t>);
void BV_ATTRIB_delete(BV_ENTITY_t, int def);
bool BV_ENTITY_ask_first_attrib(BV_ENTITY_t, int def);     // false too for a dead entity and an unknown definition
std::vector<int> BV_ATTRIB_ask_ints(BV_ENTITY_t, int def); // empty without the attribute
std::vector<double> BV_ATTRIB_ask_doubles(BV_ENTITY_t, int def);
std::vector<tag_t> BV_ATTRIB_ask_tags(BV_ENTITY_t, int def);
void BV_PART_delete_attribs(BV_ENTITY_t body, int def); // of the body and all its pieces

// While it lives, every face that an operation makes out of nothing gets the attribute "KYR/BIRTH": the owner, the
// number of the operation, and a number within it. The same steps give the same marks, wherever the faces lie by then.
class BV_birth_scope {
  public:
    explicit BV_birth_scope(int owner);
    ~BV_birth_scope();
    BV_birth_scope(const BV_birth_scope&) = delete;
    int ask_operations() const { return m_operations; } // so far

    static int ask_attdef();
    static BV_birth_scope* innermost();
    std::array<int, 3> next_mark(int number) const { return {m_owner, m_operations, number}; }
    void count_operation() { ++m_operations; }

  private:
    int m_owner, m_operations = 0;
    BV_birth_scope* m_outer;
};

// ---- states, marks ----------------------------------------------------------------------------------------------

// What a body is at this moment: shape, numbers and attributes of its pieces. It costs no copy, is an entity of its own
// that an object may keep as a member (and so goes into the part file with it), and lives until BV_ENTITY_delete.
BV_ENTITY_t BV_BODY_ask_state(BV_ENTITY_t body);
void BV_BODY_set_state(BV_ENTITY_t body, BV_ENTITY_t state); // the body keeps its number, the state stays as it is
BV_ENTITY_t BV_BODY_create_from_state(BV_ENTITY_t state);    // a new body; its pieces get new numbers

// Positions in the one undo log of the host.
using BV_MARK_t = UNDO_mark_t;
inline BV_MARK_t BV_MARK_create() { return UNDO_KY_set_mark(); }
inline void BV_MARK_goto(BV_MARK_t m) { UNDO_KY_undo_to_mark(m); }
inline void BV_MARK_delete(BV_MARK_t m) { UNDO_KY_delete_mark(m); }
