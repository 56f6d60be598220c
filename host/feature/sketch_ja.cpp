// "QVOpen.Sketch" and "QVOpen.SketchCollection": scripts draw sketches and change them.
//
//     var sketch = QVOpen.SketchCollection(part).CreateSketch(origin, x, y, false);
//     sketch.AddGeometry([line, arc]);
#include "host/feature/sketch.h"
#include "host/jam/describe.h"
#include "host/om/update.h"

// Lets scripts make, read and change sketches. Whatever changes one goes through a single wrapper
// that opens an undo scope, makes the change, runs the update that the sketch functions only log,
// and then keeps the result; a raise on the way skips the keeping. Getters call the sketch
// functions directly, without scope or update.
template <class Change> static void command(const Change& change) { // all or nothing
    UNDO_scope undo("Sketch");
    change();
    UPDATE_do_update();
    undo.keep();
}

namespace sketch {
#define JA_PREFIX HOST_SKETCH
NAMED_CLASS(FEATURE_RECORD, KYR::SKETCH_parms::journalClass, "QVOpen.Features.Feature", 0, object)
template <void (*change)(B&, tag_t)> static void with_each(B& f, tag_list curves) {
    // One scope spans the whole list: if the third curve is refused, the two added before it go as
    // well, and the update runs once.
    command([&] {
        for (const tag_t curve : curves) change(f, curve);
    });
}
static void reattach(B& f, Point3 origin, Vector3 x, Vector3 y) {
    command([&] { SKET_reattach(f, origin, x, y); });
}
GET(Origin, [](B& f) { return SKET_ask_sketch_matrix(f).point; })
GET(Orientation, [](B& f) { return SKET_ask_sketch_matrix(f).axes; })
GET(IsOnPath, [](B& f) { return SKET_is_sop(&f); })
METHOD(GetAllGeometry, ([](B& f) { return FREC_ask_rm_children(f); }), out("curves"))
METHOD(AddGeometry, with_each<SKET_add_new_curve>, in("curves"))
METHOD(Reattach, reattach, in("origin"), in("xaxis"), in("yaxis"))
#undef JA_PREFIX
} // namespace sketch

namespace sketches {
#define JA_PREFIX HOST_SKETCH_COLLECTION
NAMED_CLASS(void, "QVOpen.SketchCollection", "QVOpen.TaggedObjectCollection", 0, tag)
static tag_t create(tag_t part, Point3 origin, Vector3 x, Vector3 y, bool on_path) {
    tag_t made = 0;
    // The wrapper returns nothing, so the tag leaves through the captured variable; it reaches the
    // script only after the update has gone through.
    command([&] { made = SKET_create(part, origin, x, y, on_path).ask_tag(); });
    return made;
}
METHOD(CreateSketch, create, in("origin"), in("xaxis"), in("yaxis"), in("onpath"), result("sketch", "QVOpen.Sketch"))
#undef JA_PREFIX
} // namespace sketches
