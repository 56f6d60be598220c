// A part with a weld of each kind, on which a script goes on.
#pragma once
#include "tests/jobs/derived/yard.h"

// Makes a part of six plates and runs scripts on it that find a weld of each kind already made.
// The yard is saved as yard.prt next to a symbol in arrow.prt, and the script that makes the welds
// goes in front of the caller's script. What the caller adds can thus take the welds from the
// table made.
class EveryKind : public Derived {
  protected:
    static std::string editors() { // the method that opens a weld of each kind for editing
        return R"(
            var editors = {joint: "CreateJointBuilder", fillet: "CreateFilletBuilder", transform: "CreateTransformBuilder",
                           declared: "CreateUserDefinedWeldBuilder", bead: "CreateWeldBeadBuilder",
                           fill: "CreateFillBuilder", plug: "CreatePlugSlotBuilder", pin: "CreateDatumPinBuilder",
                           surface: "CreateSurfaceWeldBuilder", mark: "EditSinglePointMarkFeature",
                           jointmark: "EditSingleJointmarkFeature", spot: "CreateWeldPointBuilder",
                           groove: "CreateWeldGroove1Builder", compound: "CreateCompoundWeldBuilder"};
            function editor(kind) { return builders()[editors[kind]](made[kind]); }
        )";
    }
    static BV_list plates(double longer = 0) { // towards x, where nothing is in their way
        // The bodies keep their number and order for each length, and the base plate does not
        // grow. With 23.7 the lid ends at x 223.7 instead of 200, while its cut-out stays where it
        // was.
        const BV_ENTITY_t lid = block({120, 100, 10}, {200 + longer, 180, 14});
        BV_BODY_boolean_2(lid, bar({160, 140, 5}, 12, 20), {.function = BV_subtract});
        return {block({0, 0, 0}, {300, 200, 10}),
                block({0, 36, 10}, {100 + longer, 44, 60}),
                lid,
                block({300, 0, 0}, {400 + longer, 200, 10}),
                prism({0, 100, 10}, 6, 100 + longer),
                block({220, 20, 10}, {280 + longer, 28, 60})};
    }
    void yard() const {
        part("yard", plates());
        seam("run " + in_tree("app/scripts/symbol.js") + " -o arrow.prt");
    }
    std::string welded(const std::string& script) const {
        // Makes the part anew, so each script starts from plates without welds.
        yard();
        return run("yard.prt", prelude() + steps() + read(in_tree("tests/jobs/every_kind.js")) + script);
    }
};
