// A part with a weld of each kind, on which a script goes on.
#pragma once
#include "tests/jobs/derived/yard.h"

// Builds one part of several touching plates, runs the shared script that puts the welds on it,
// and then the test's own script in the same run. Tests derive from it and reach the welds through
// what the earlier scripts declared, or through the part that the run leaves behind.
class EveryKind : public Derived {
  protected:
    std::string welded(const std::string& script) const {
        const BV_ENTITY_t lid = block({120, 100, 10}, {200, 180, 14});
        // The bar starts at z 5, below the lid's underside at 10, so that the cut passes cleanly
        // through that face. It has to be made before the lid goes into the part.
        BV_BODY_boolean_2(lid, bar({160, 140, 5}, 12, 20), {.function = BV_subtract});
        // The touching faces give the welds their places: the first web starts at z 10, on top of
        // the plate, and the second plate starts at x 300, where the first one ends.
        part("yard",
             {block({0, 0, 0}, {300, 200, 10}), block({0, 36, 10}, {100, 44, 60}), lid,
              block({300, 0, 0}, {400, 200, 10}), prism({0, 100, 10}, 6, 100), block({220, 20, 10}, {280, 28, 60})});
        seam("run " + in_tree("app/scripts/symbol.js") + " -o arrow.prt");
        // The test's script comes last, so it can use plates and whatever the shared script
        // declares.
        return run("yard.prt", prelude() + steps() + "var plates = part.GetBodies();" +
                                   read(in_tree("tests/jobs/annotation/every_kind.js")) + script);
    }
};
