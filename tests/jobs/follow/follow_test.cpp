// Each plate of an assembly is changed, and the finder says which welds no longer lie where they belong.
#include "tests/jobs/every_kind.h"
#include <fmt/format.h>
#include <map>
#include <regex>
#include <set>

// Welds an assembly with the project's own scripts, alters its plates, and then compares what the
// reconnecting script and the part's printed description say with the expected text. State passes
// between steps as part files in one folder, so the order of calls matters: a weld must be made
// before its plate is changed, and notes are read before the finder saves anything. One fixture
// welds one sample of each kind once and branches each change off that file. The other keeps a
// small lap of two sheets and rewrites the same assembly file at each step, so effects add up
// within a test.
class Follow : public EveryKind {
  protected:
    // The plates are components, in the order of their part; the prism lies in the assembly itself.
    void SetUp() override {
        EveryKind::SetUp();
        ASSERT_EQ(seam("run " + in_tree("app/scripts/symbol.js") + " -o arrow.prt").status, 0);
        const BV_list bodies = plates();
        const std::string names[] = {"base", "web", "lid", "next", "top", "rib"};
        std::string others;
        // The names run parallel to the list that plates() returns. Five of them become
        // components, while "top" is the part in which the assembly itself is built, so it is left
        // out of the list for the script. That list reads 'base', 'web', 'lid', 'next', 'rib'.
        for (std::size_t i = 0; i < bodies.size(); ++i) {
            part(names[i], {bodies[i]});
            if (names[i] != "top") others += (others.empty() ? "'" : ", '") + names[i] + "'";
        }
        // The components are placed at the origin with unaltered axes, so coordinates in a plate's
        // file are also those in the assembly, and the tests can rewrite a plate with the same
        // numbers. The splice puts the assembly's own body back at index 4, between next and rib,
        // which restores the order of names[] for the steps that follow. The last line prints a
        // name and a kind for each weld made, which is what the loop below reads.
        write("weld.js", basics() + "[" + others + R"(].forEach(function (name) {
                QVOpen.Assemblies.ComponentAssembly(part).AddComponent(
                    name + ".prt", name, {X: 0, Y: 0, Z: 0}, {X: 1, Y: 0, Z: 0}, {X: 0, Y: 1, Z: 0});
            });
            var plates = part.GetComponents().map(function (c) { return c.GetBodies()[0]; });
            plates.splice(4, 0, part.GetBodies()[0]);)" +
                             prelude() + steps() + read(in_tree("tests/jobs/every_kind.js")) +
                             "for (var kind in made) print(made[kind].GetName(), kind);");
        const Outcome o = seam("run weld.js top.prt -o welded.prt");
        ASSERT_EQ(o.status, 0) << o.err;
        std::istringstream lines(o.out);
        // The name is the first word and the kind is the rest of the line after the blanks. The
        // doubtful kinds are later joined and split at blanks, so a kind has to be one word to be
        // compared.
        for (std::string name, kind; lines >> name && std::getline(lines >> std::ws, kind);) kinds[name] = kind;
    }
    static bool is_listed(const std::string& name, const std::string& names) { // "SPW2" in "MEA1 SPW1-SPW3"
        // The length of the name without its trailing digits: for "SPW2" the last other character
        // is at index 2, which gives 3.
        const std::size_t word = name.find_last_not_of("0123456789") + 1;
        std::istringstream all(names);
        for (std::string one; all >> one;) {
            // Without a dash find() gives npos, and the minimum turns that into the length, so
            // that the whole word becomes both first and last.
            const std::size_t dash = std::min(one.find('-'), one.size());
            const std::string first = one.substr(0, dash), last = dash < one.size() ? one.substr(dash + 1) : first;
            if (name == first) return true;
            // Numbers are compared as integers, so that SPW10 lies in SPW9-SPW12, which a
            // comparison of text would deny. The letters must agree first, or MEA2 would count as
            // one of SPW1-SPW3. The test of the length keeps std::stoi from an empty string, on
            // which it throws.
            if (word < name.size() && first.substr(0, word) == name.substr(0, word) && last != first &&
                std::stoi(first.substr(word)) <= std::stoi(name.substr(word)) &&
                std::stoi(name.substr(word)) <= std::stoi(last.substr(word)))
                return true;
        }
        return false;
    }
    // The kinds of which the finder does not save the weld, also when it is asked again. The copy hangs beside its web
    // from the start. The part says of each that something is wrong, before anybody runs the finder.
    std::string doubted(const std::string& part) const {
        // The notes are read from the part as the change left it. The finder writes its result to
        // another file, so this shows what the part itself knew beforehand.
        const std::set<std::string> noted = noted_in(part);
        const std::string first = doubted_once(part);
        std::istringstream kinds_in_doubt(first);
        for (std::string kind; kinds_in_doubt >> kind;) {
            EXPECT_TRUE(noted.contains(kind)) << kind << " has no note in the part";
        }
        // The first call left its result in reconnected.prt, and this one reads that file and
        // writes it again. A weld that was saved must stay accepted, and one in doubt may not slip
        // through because it was looked at before.
        EXPECT_EQ(doubted_once("reconnected.prt"), first) << "the second time";
        return first;
    }
    // Reads the printed description as blocks: a line without indentation starts an object, and
    // the lines below it that begin with two blanks belong to it. A note therefore counts for the
    // kind of the weld whose line came last.
    std::set<std::string> noted_in(const std::string& part) const {
        std::set<std::string> noted;
        std::istringstream lines(seam("show " + part).out);
        std::string current;
        for (std::string line; std::getline(lines, line);) {
            // This has to come before the next line, which skips all indented lines, notes
            // included.
            if (line.starts_with("  note ") && !current.empty()) noted.insert(current);
            if (line.starts_with("  ")) continue;
            current.clear();
            // The name must stand before "  connected", since the names behind that word are those
            // of plates. The added blank lets a name match at the end of its line too. A name that
            // is not found gives npos, which is less than nothing, so it never matches.
            for (const auto& [name, kind] : kinds)
                if ((line + ' ').find(' ' + name + ' ') < line.find("  connected")) current = kind;
        }
        return noted;
    }
    // Runs the finder and collects the kinds of all welds in lines with any other verdict than the
    // two good ones. One line can stand for several welds, as in "SPW1-SPW3", hence the look
    // through all known names with is_listed().
    std::string doubted_once(const std::string& part) const {
        const Outcome o = seam("run " + in_tree("app/scripts/reconnect.js") + " " + part + " -o reconnected.prt");
        EXPECT_EQ(o.status, 0) << o.err;
        // The set drops duplicates and sorts the kinds, so the expected texts in the tables must
        // be in alphabetical order, with one blank between words.
        std::set<std::string> all;
        std::istringstream lines(o.out);
        for (std::string line; std::getline(lines, line);) {
            const std::size_t end = line.find("  "); // none in advice
            if (end == line.npos || line.ends_with("  saved") || line.ends_with("  follows its plates")) continue;
            // Welds of the kind "transform" are left out of the result, so no table can expect
            // them.
            for (const auto& [name, kind] : kinds)
                if (is_listed(name, line.substr(0, end)) && kind != "transform") all.insert(kind);
        }
        std::string text;
        for (const std::string& kind : all) text += (text.empty() ? "" : " ") + kind;
        return text;
    }
    // Each change begins from the part as it was welded.
    void expect_doubted(const std::vector<std::pair<std::string, std::string>>& changes) const {
        // Reads welded.prt and writes changed.prt, so the rows do not build on each other and may
        // be reordered freely.
        for (const auto& [change, wanted] : changes) {
            // Gives each row short names for the first four components, in the order in which
            // SetUp() added them. A row is then just one or two calls, and its text also serves as
            // the message when a check fails.
            write("change.js", basics() + R"(
            var assembly = QVOpen.Assemblies.ComponentAssembly(part), all = part.GetComponents();
            var base = all[0], web = all[1], lid = all[2], next = all[3];
            function move(plate, way) { assembly.MoveComponent(plate, way); }
            function turn(plate, point, axis, degrees) { assembly.RotateComponent(plate, point, axis, degrees); }
            function remove(plate) { QVOpen.Update.LogForDeletion([plate]); }
            function add(file, place) { assembly.AddComponent(file, "copy", place, {X: 1, Y: 0, Z: 0}, {X: 0, Y: 1, Z: 0}); }
            )" + change);
            const Outcome o = seam("run change.js welded.prt -o changed.prt");
            EXPECT_EQ(o.status, 0) << o.err;
            // Asked before the finder runs: the update within the change itself must already have
            // brought the welds up to date, so none may still report that its plates have changed.
            EXPECT_EQ(seam("show changed.prt").out.find("its plates have changed"), std::string::npos) << change;
            EXPECT_EQ(doubted("changed.prt"), wanted) << change;
        }
    }
    // The kinds expected whenever the lid has left its place or is gone altogether, in the sorted
    // order that doubted_once() produces.
    const std::string on_lid = "jointmark mark pin plug spot";
    std::map<std::string, std::string> kinds; // by the names of the welds
};

TEST_F(Follow, WeldsOnUnchangedPlatesStayAsTheyAre) {
    // With "all" the finder may also save what it would otherwise leave for review. Even then the
    // listing must come out as it was, which shows that saving a weld on unchanged plates alters
    // nothing.
    ASSERT_EQ(seam("run " + in_tree("app/scripts/reconnect.js") + " welded.prt all -o again.prt").status, 0);
    EXPECT_EQ(listing("again.prt"), listing("welded.prt"));
    const Outcome second = seam("run " + in_tree("app/scripts/reconnect.js") + " again.prt");
    EXPECT_EQ(second.err.find("was changed"), std::string::npos) << second.out << second.err;
}

// What lies on a plate is found again on another file with another number inside, and doubted where that has no room.
TEST_F(Follow, WeldsLieOnTheNewPlateOrAreDoubted) {
    // One tool body serves all lids. Each subtraction gets a copy of it, so that the tool is still
    // there for the next lid.
    const BV_ENTITY_t hole = bar({160, 140, 5}, 12, 20);
    const auto lid = [&](double x, double top) {
        const BV_ENTITY_t body = block({120, 100, 10}, {x, 180, top});
        BV_BODY_boolean_2(body, BV_ENTITY_copy(hole), {.function = BV_subtract});
        return body;
    };
    const BV_ENTITY_t bevelled = block({0, 36, 10}, {100, 44, 60});
    // The kernel call takes metres, while block() takes millimetres. The cutting plane runs
    // through y = 42.8, z = 11.2 at 45 degrees, so on it y - z = 31.6. At the lower edge of the
    // web, y = 44 and z = 10, that difference is 34, which leaves 2.4 to take off along each side.
    BV_BODY_boolean_2(bevelled,
                      BV_BODY_create_solid_block({0.05, 0.0428, 0.0112}, {0, M_SQRT1_2, -M_SQRT1_2}, {1, 0, 0}, 0.2,
                                                 0.1, 0.1), // takes off 2.4 x 2.4
                      {.function = BV_subtract});
    // The lid normally reaches from z = 10 to 14, so the second value of lid() tells how far its
    // top has gone from the points: 13.6 is 0.4 away and is followed, 16.1 buries them 2.1 deep,
    // and 12.3 leaves them 1.7 above it. The lower base ends at 4.7, which is 5.3 below what stood
    // on it.
    const struct {
        const char *what, *component;
        BV_ENTITY_t body;
        const char* doubted;
    } plates[] = {
        {"longer", "lid", lid(223.7, 14), ""},
        {"a little thinner", "lid", lid(200, 13.6), ""},
        {"thicker, so that the points lie within it", "lid", lid(200, 16.1), "pin"},
        {"much thinner, so that the points hang above it", "lid", lid(200, 12.3), "jointmark mark pin spot"},
        {"shorter", "web", block({0, 36, 10}, {71.9, 44, 60}), ""},
        {"longer", "next", block({300, 0, 0}, {423.7, 200, 10}), ""},
        {"a lower block", "base", block({0, 0, -70}, {300, 200, 4.7}),
         "bead declared fill fillet groove joint jointmark mark other plug spot surface"},
        {"thicker", "web", block({0, 36, 10}, {100, 47.3, 60}), "fillet"},
        {"bevelled where a fillet lies", "web", bevelled, ""},
    };
    for (const auto& [what, component, body, wanted] : plates) {
        // The plate's file is overwritten under its own name, because the assembly finds its
        // components by that name. The original is set aside first and renamed back over the new
        // one at the end of the row, so the next row starts with all plates as they were welded.
        std::filesystem::copy_file(dir / (std::string(component) + ".prt"), dir / "kept.prt");
        part(component, {body});
        EXPECT_EQ(doubted("welded.prt"), wanted) << component << ' ' << what;
        std::filesystem::rename(dir / "kept.prt", dir / (std::string(component) + ".prt"));
    }
}

TEST_F(Follow, WeldsAreDoubtedWhilePlatesAreGone) {
    // Renaming the file away leaves the component in the assembly but gives it nothing to load.
    // The file goes back after each row, so that one plate at a time is missing.
    const std::pair<std::string, std::string> plates[] = {
        {"lid", "jointmark mark pin plug spot"}, {"web", "fillet other"}, {"next", "groove"}};
    for (const auto& [component, wanted] : plates) {
        std::filesystem::rename(dir / (component + ".prt"), dir / "away");
        EXPECT_EQ(doubted("welded.prt"), wanted) << component;
        std::filesystem::rename(dir / "away", dir / (component + ".prt"));
    }
}

TEST_F(Follow, WeldsFollowPlatesThatMovedATrifleAndAreDoubtedElsewhere) {
    // The lid lies from z = 10 to 14. Raised by 4.1, its underside comes to 14.1, just 0.1 from
    // the points that lay on its top, so being near the body is not enough to follow it. The half
    // turn about the x axis at z = 12, the middle of its thickness, puts the lid back into the
    // same space with its faces exchanged.
    expect_doubted({
        {"move(lid, {X: 0, Y: 0, Z: 0});", ""},
        {"move(lid, {X: 0, Y: 0, Z: 0.4});", ""},
        {"move(lid, {X: 0, Y: 0, Z: 4.1});", on_lid},  // the points are still near it
        {"move(lid, {X: 0, Y: 0, Z: -2.3});", on_lid}, // now above it
        {"move(lid, {X: 0, Y: 0, Z: 47.1});", on_lid},
        {"move(lid, {X: 207.9, Y: 0, Z: 0});", on_lid},
        {"turn(lid, {X: 160, Y: 140, Z: 0}, {X: 0, Y: 0, Z: 1}, 13.7);", "spot"}, // the first one lay near a corner
        {"turn(lid, {X: 160, Y: 140, Z: 12}, {X: 1, Y: 0, Z: 0}, 180);", "pin"},  // its edge is below now
        {"turn(web, {X: 50, Y: 40, Z: 0}, {X: 0, Y: 0, Z: 1}, 3.1);", ""},
        {"turn(web, {X: 50, Y: 40, Z: 10}, {X: 1, Y: 0, Z: 0}, 4.3);", ""},
        {"move(next, {X: -0.7, Y: 1.3, Z: 0});", ""}, // a little into the base
        {"move(next, {X: -2.3, Y: 0, Z: 0});", "groove"},
        {"move(next, {X: 0.8, Y: 0, Z: 0});", ""},
        {"move(next, {X: 31.7, Y: 0, Z: 0});", "groove"}, // which the weld would fill
        {"move(base, {X: 0, Y: 0, Z: -47.1});",
         "bead declared fillet groove joint jointmark mark other plug spot"}, // fills and surface welds go with it
    });
}

TEST_F(Follow, WeldsAreDoubtedWithoutTheirPlatesAndTakeCopiesOfThem) {
    const auto exchange = [](const std::string& component) { // for a copy of its file
        return "remove(" + component + "); add('copy of " + component + ".prt', {X: 0, Y: 0, Z: 0});";
    };
    // The copies must be on disk before a script adds them as components. They have the same shape
    // under another name, so a doubt comes from the exchange and not from the geometry.
    for (const std::string component : {"base", "web", "lid", "next"})
        std::filesystem::copy_file(dir / (component + ".prt"), dir / ("copy of " + component + ".prt"));
    // The last two rows add a plate and remove none. The lid is 4 thick, so its copy at Z 4 rests
    // on top of it and disturbs nothing. The web reaches from y = 36 to 44, so a copy shifted by 8
    // stands at 44 to 52, where a fillet lies.
    expect_doubted({
        {"remove(base);", "bead declared fill fillet groove joint jointmark mark other plug spot surface"},
        {"remove(lid);", on_lid},
        {"remove(web);", "fillet other"},
        {"remove(next);", "groove"},
        {exchange("base"), "joint surface"}, // they cannot take another plate
        {exchange("lid"), ""},
        {exchange("web"), ""},
        {exchange("next"), ""},
        {"add('copy of lid.prt', {X: 0, Y: 0, Z: 4});", ""},       // on top of it
        {"add('copy of web.prt', {X: 0, Y: 8, Z: 0});", "fillet"}, // in its place
    });
}

// A weld keeps its body, and says why it is out of date.
TEST_F(Follow, WeldsStayWhenWhatWasPickedForThemIsDeleted) {
    // Each row names the kind of the weld, a piece of the printed line by which the picked curve
    // or point is found, and the note that the weld must carry afterwards.
    const struct {
        const char *what, *picked, *note;
    } picks[] = {
        {"bead", "80 mm  from 10 150 10", "The curves or points that the weld followed were deleted"},
        {"surface", "60 mm  from 220 100 10", "The curves or points that the weld followed were deleted"},
        {"fill", "at 10 170 0", "it needs two corners"},
    };
    const std::string before = seam("show welded.prt").out;
    for (const auto& [what, picked, note] : picks) {
        // Steps back from the found text to the start of its line, then past the first blank, so
        // that name is where the second word begins. The script below is given that word as the
        // name of the object to delete.
        const std::size_t line = before.rfind('\n', before.find(picked)) + 1, name = before.find(' ', line) + 1;
        write("delete.js", "QVOpen.Update.LogForDeletion([QVOpen.find('" +
                               before.substr(name, before.find(' ', name) - name) + "')]);");
        const Outcome o = seam("run delete.js welded.prt -o changed.prt");
        EXPECT_EQ(o.status, 0) << o.err;
        EXPECT_HOLDS(o.err, note);
        // Besides the comparison this call writes reconnected.prt, which the loop below reads. It
        // must therefore come before the loop.
        EXPECT_EQ(doubted_once("changed.prt"), what);
        for (const char* part : {"changed.prt", "reconnected.prt"}) {
            const std::string after = seam(std::string("show ") + part).out;
            EXPECT_HOLDS(after, note) << what;
            EXPECT_EQ(after.find("its plates have changed"), after.npos) << what;
        }
    }
}

// In one part there are no links that could break.
TEST_F(EveryKind, InOnePartSaysThatItsPlateWasDeleted) {
    EXPECT_EQ(welded(""), "");
    // The number is the index of the body in the one part, and the list holds the lines of the
    // welds that lose something with it. welded("") has to come first, since it leaves the out.prt
    // from which both rows start.
    for (const auto& [plate, welds] : {std::pair{0, std::vector{"type Bead", "type Jointmark", "type Resistance Spot"}},
                                       {2, {"type Jointmark", "type Resistance Spot"}}}) {
        write("delete.js",
              "QVOpen.Update.LogForDeletion([QVOpen.find('').GetBodies()[" + std::to_string(plate) + "]]);");
        ASSERT_EQ(seam("run delete.js out.prt -o changed.prt").status, 0);
        const std::string all = listing("changed.prt");
        for (const char* weld : welds) {
            // Cuts the listing off behind the weld's own line, so that the note must be the very
            // next line. If the weld or the line break is not found, the minimum gives an empty
            // text and the check fails with a message, where substr() would throw at npos.
            const std::string after = all.substr(std::min(all.find('\n', all.find(weld)), all.size()));
            EXPECT_TRUE(after.starts_with("\n  note 3630235")) << weld << " without plate " << plate << all;
        }
    }
}
// Only the alert goes: who edits a weld approves of it.
TEST_F(EveryKind, InOnePartGoesOnMissingItsDeletedPlateThroughEdits) {
    EXPECT_EQ(welded(""), "");
    // Removes the alert up to the end of its line and keeps everything else, so that listings from
    // before and after an edit can be compared as a whole.
    const auto welds_in = [&](const std::string& part) {
        return std::regex_replace(listing(part), std::regex("  alert changed[^\n]*"), "");
    };
    // Maps the type of a feature to the middle of the name of its builder method: WELD_POINTMARK
    // becomes CreatePointMarkBuilder. Features whose type is not in the map are passed over by the
    // script.
    for (const auto& [plate, editors] :
         {std::pair{0, "{WELD_POINT: 'WeldPoint', WELD_POINTMARK: 'PointMark', JOINTMARK: 'Jointmark'}"},
          {2, "{RESISTANCE_SPOT_FEATURE: 'WeldPoint'}"}}) { // marks can't be edited without their first plate
        write("delete.js",
              "QVOpen.Update.LogForDeletion([QVOpen.find('').GetBodies()[" + std::to_string(plate) + "]]);");
        ASSERT_EQ(seam("run delete.js out.prt -o changed.prt").status, 0);
        const std::string before = welds_in("changed.prt");
        EXPECT_HOLDS(before, "note 3630154: Connected parts of the weld are missing");
        write("edit.js", basics() + "var editors = " + editors + R"(;
            features().GetContents().forEach(function (weld) {
                var kind = editors[weld.GetFeatureType()];
                if (kind) finish(QVOpen.Weld.WeldManager(part)["Create" + kind + "Builder"](weld));
            });)");
        for (const char* time : {"first", "second"}) {
            // Reads and writes changed.prt, so the second edit works on the result of the first. A
            // note that survives one edit but is lost in the next would show here.
            const Outcome o = seam("run edit.js changed.prt -o changed.prt");
            EXPECT_EQ(o.status, 0) << o.err;
            EXPECT_EQ(welds_in("changed.prt"), before) << time << " edit without plate " << plate;
        }
    }
}

TEST_F(EveryKind, MirroredPointsAndMarksSayThatTheirPlaneWasDeleted) {
    EXPECT_EQ(welded(""), "");
    ASSERT_EQ(seam("run " + in_tree("app/scripts/mirror.js") + " out.prt 0,0,-30 0,0,1 -o mirrored.prt").status, 0);
    // The mirror plane is reached through the builder of the last weld point, which is an image.
    // The builder is destroyed without a commit before the plane is removed, so that nothing but
    // the plane changes.
    write("delete.js", basics() + R"(
        var points = features().GetContents().filter(function (f) { return f.GetFeatureType() === "WELD_POINT"; });
        var image = QVOpen.Weld.WeldManager(part).CreateWeldPointBuilder(points.pop()), plane = image.GetMirrorPlane();
        image.Destroy();
        remove(plane);)");
    ASSERT_EQ(seam("run delete.js mirrored.prt -o changed.prt").status, 0);
    const std::string all = listing("changed.prt");
    int noted = 0;
    // Counts hits by searching on from one character past the last one. Without the ++at the
    // search would find the same hit for ever.
    for (std::size_t at = 0; (at = all.find("note 3630196", at)) != all.npos; ++at) ++noted;
    EXPECT_EQ(noted, 9) << all; // six spots, two marks and a jointmark
}

// Two plates in layers, of which the upper one is changed.
class Lap : public EveryKind {
  protected:
    // The lower sheet lies from z = 0 to 2 and y = 0 to 60, the upper one from z = 2 to 4 and y =
    // 20 to 90. They overlap from y = 20 to 60, with the middle at 40. The scripts call them C2
    // and C3, and the body in each O2. On such a whole block F.6 is the top, F.5 the underside,
    // F.3 the side at the lower y and F.4 that at the higher one.
    void SetUp() override {
        EveryKind::SetUp();
        part("low", {block({0, 0, 0}, {400, 60, 2})});
        part("up", {block({0, 20, 2}, {400, 90, 4})});
        assembly("lap", {"low", "up"});
    }
    // Works on lap.prt in place: each call finds what the former one left, so calls can't be
    // swapped. It returns what the script printed to its normal output; whoever needs the error
    // output has to call seam() directly.
    std::string script(const std::string& name, const std::string& arguments) const {
        const Outcome o = seam("run " + in_tree("app/scripts/") + name + " lap.prt " + arguments + " -o lap.prt");
        EXPECT_EQ(o.status, 0) << o.err;
        return o.out;
    }
    // Runs a few lines of script on lap.prt and saves it under the same name. No finder runs here,
    // so what shown() sees afterwards is what the update alone brought about.
    void change(const std::string& plates) const {
        write("change.js", basics() + "var assembly = QVOpen.Assemblies.ComponentAssembly(part);" + plates);
        const Outcome o = seam("run change.js lap.prt -o lap.prt");
        EXPECT_EQ(o.status, 0) << o.err;
    }
    void add(const std::string& name, const BV_list& plate) const { // as the next component
        part(name, plate);
        change("assembly.AddComponent('" + name + ".prt', '" + name + "', O, X, Y);");
    }
    // Counts each occurrence of the text in the description, not the lines that contain it. The
    // text must be distinct enough for that, which is why many callers include the blanks around a
    // number: "at 0 97.1 4.8 " can't match a longer number.
    int shown(const std::string& text) const {
        const std::string all = seam("show lap.prt").out;
        int count = 0;
        for (std::size_t at = 0; (at = all.find(text, at)) != all.npos; ++at) ++count;
        return count;
    }
};

TEST_F(Lap, ARowOfMarksGoesOnFromOneHalfOfASplitPlateToTheOther) {
    script("marks.js", "C3/O2/F.6 C2/O2/F.6 ResistanceSpot 50"); // eight, of which four lie on each half
    // The new file takes the place of the old one under the name "up", and the other half comes as
    // one more component. All eight marks are noted, also the four whose place is still covered,
    // since the body that they knew is no longer in that file.
    part("up", {block({0, 20, 2}, {187.3, 90, 4})});
    add("half", {block({193.1, 20, 2}, {400, 90, 4})});
    EXPECT_EQ(shown("note 3630235"), 8);
    for (const char* report : {"table up", "brief", ""})
        EXPECT_HOLDS(script("information.js", report), "\nSPW1-SPW8: note 3630235: The weld");
    EXPECT_HOLDS(script("export.js", "marks.csv"), "SPW1-SPW8: note 3630235: The weld");

    const auto lines_that_end = [](const std::string& text, const std::string& verdict) {
        std::istringstream lines(text);
        int count = 0;
        for (std::string line; std::getline(lines, line);) count += line.ends_with(verdict);
        return count;
    };
    // Two lines, one for each half of the row. Only the call with "all" further down may save
    // them.
    EXPECT_EQ(lines_that_end(script("reconnect.js", ""), "  left for review"), 2) << "half of them may not go alone";
    EXPECT_EQ(shown("note 3630235"), 8);
    EXPECT_EQ(lines_that_end(script("reconnect.js", "all"), "  saved"), 2);
    // The last line of the first pass runs the finder once more, and the second pass then checks
    // that it moved no mark to another plate and brought no note back.
    for (int time = 0; time < 2; ++time) {
        EXPECT_EQ(shown("connected: up, low"), 4);
        EXPECT_EQ(shown("connected: half, low"), 4);
        EXPECT_EQ(shown("note 3630235"), 0);
        EXPECT_EQ(lines_that_end(script("reconnect.js", ""), "  saved"), 2);
    }
}

// As beside a third sheet that ends there, where the site allows that.
TEST_F(Lap, SpotsOverAGapStayAsTheyAreUntilItBecomesWider) {
    // The upper sheet starts at 3.4, which leaves a gap of 1.4 above the lower one, within the 1.5
    // that the site file allows. Raising it by 0.3 makes the gap 1.7, and the same spots must be
    // left for review.
    part("up", {block({0, 20, 3.4}, {400, 90, 4.7})});
    write("site.txt", "Weld_Advisor_ResSpotMaxFaceDistance_MU = 1.5\n");
    script("spots.js", "50 --defaults site.txt");
    EXPECT_HOLDS(script("reconnect.js", ""), "  saved\n");
    EXPECT_EQ(shown("note "), 0);
    change("assembly.MoveComponent(part.GetComponents()[1], at(0, 0, 0.3));");
    EXPECT_HOLDS(script("reconnect.js", ""), "  left for review\n");
}

TEST_F(Lap, MeasurementsAlongAnEdgeKeepTheirPlateThroughAnEdit) {
    script("measure.js", "C3/O2/F.6 'C3/O2/E(F.4|F.6)' 130"); // two at each of 0, 130, 260 and 390
    EXPECT_EQ(shown("connected: up"), 8);
    change("welds().forEach(function (f) { finish(QVOpen.Weld.WeldManager(part).CreateWeldPointBuilder(f)); });");
    EXPECT_EQ(shown("connected: up"), 8);
    EXPECT_EQ(shown("note "), 0);
    // Adding the same file again does not bring the connection back by itself, so the eight notes
    // must still be there after the second step.
    for (const char* step : {"remove(part.GetComponents()[1]);", "assembly.AddComponent('up.prt', 'up', O, X, Y);"}) {
        change(step);
        EXPECT_EQ(shown("note 3630154"), 8) << step;
        EXPECT_EQ(shown("its plates have changed"), 0) << step;
    }
}

// One of each pair lies on the edge, the other one 2 mm beside it.
TEST_F(Lap, MeasurementsGoAlongWithTheirSheetWhenAsked) {
    script("measure.js", "C3/O2/F.6 'C3/O2/E(F.4|F.6)' 130");
    ASSERT_EQ(shown(" 90 4  axis") + shown(" 88 4  axis"), 8);
    // Each row starts where the former one left the sheet and its points. In the first the top
    // alone rises, from 4 to 4.8, which is accepted without moving anything. In the others the
    // edge goes from 90 to 86.7 and then to 97.1, and the points follow once "project" is given.
    for (const auto& [edge, top, told] : {std::tuple{90., 4.8, "0.8 mm off  saved\n"},
                                          {86.7, 4.8, "this moves MEA1-MEA8 along with their sheets:"},
                                          {97.1, 4.8, " along with their sheets:"}}) {
        step("other", {block({0, 20, 2}, {400, edge, top})});
        script("replace.js", "C3 other.step");
        EXPECT_HOLDS(script("reconnect.js", ""), told);
        EXPECT_HOLDS(script("reconnect.js", "project"), "  saved\n");
        // The pairs keep their distance: one point on the new edge and the other 2 mm inside, both
        // at the height of the new top. It takes both counts together to make eight.
        EXPECT_EQ(shown(fmt::format(" {} {}  axis", edge, top)) + shown(fmt::format(" {} {}  axis", edge - 2, top)), 8);
    }
    // The sheet now reaches from x = 151.3 on, so the places at 0 and 130 lie before its start,
    // while those at 260 and 390 are still beside its edge.
    change("assembly.MoveComponent(part.GetComponents()[1], {X: 151.3, Y: 0, Z: 0});");
    script("reconnect.js", "project"); // those at 0 and 130 have no edge beside them, and are not piled on its end
    for (const char* x : {"0", "130", "260", "390"}) EXPECT_EQ(shown(fmt::format("at {} 97.1 4.8 ", x)), 1) << x;
}

TEST_F(Lap, ALayerGoesAlongWithItsSheet) {
    // The fill spans x 40.3 to 70.7 and y 30 to 61.9, so its middle is at 55.5 and 45.95, and its
    // top is 1.3 above the sheet, at 5.3. The move by 361.3 and 2.2 gives 416.8 and 7.5. An update
    // is enough for this; no finder is run.
    script("fill.js", "C3/O2/F.6 1.3 40.3,30,4 70.7,61.9,4");
    EXPECT_EQ(shown("middle 55.5 45.95 5.3 "), 1);
    change("assembly.MoveComponent(part.GetComponents()[1], {X: 361.3, Y: 0, Z: 2.2}); QVOpen.Update.Run();");
    EXPECT_EQ(shown("middle 416.8 45.95 7.5 "), 1);
}

// Of a plate whose file was made anew they know no face any more. They lie within it, near its side.
TEST_F(Lap, MeasurementsFindTheFaceThatTheyLookOutOf) {
    script("measure.js", "C3/O2/F.6 'C3/O2/E(F.4|F.6)' 130");
    // The edge goes from 90 to 88.1 and the top from 4 to 5.3. Each point has to move by 1.9 and
    // 1.3, together the 2.3 mm that the finder reports. The first call without arguments saves
    // nothing of this but names the command with "all".
    part("up", {block({0, 20, 2}, {400, 88.1, 5.3})});
    EXPECT_HOLDS(script("reconnect.js", ""), "reconnect.js lap.prt all -o lap.prt");
    EXPECT_HOLDS(script("reconnect.js", "all project"), "MEA1-MEA8  C3/O2/F.6  moved 2.3 mm  saved\n");
    EXPECT_EQ(shown(" 88.1 5.3  axis") + shown(" 86.1 5.3  axis"), 8);
}

// At the corner the side of the plate still leads past the point.
TEST_F(Lap, MeasurementsAtACornerLeaveTheirEdgeWithTheOthers) {
    script("measure.js", "C3/O2/F.6 'C3/O2/E(F.3|F.6)' 130"); // at the edge y = 20, and 2 beside it
    // With its border at 9.3 the sheet reaches 10.7 past the points that lay on its edge, and four
    // of the eight are noted. The second row puts the border back to 20, and the notes must go
    // without any other help than the finder's.
    for (const auto& [edge, notes] : {std::pair{9.3, 4}, {20., 0}}) {
        part("up", {block({0, edge, 2}, {400, 97.1, 4})});
        script("reconnect.js", "");
        EXPECT_EQ(shown("note 3630235"), notes) << edge;
    }
}

TEST_F(Lap, ANutStandsOnOneSheetAndASpotOnTwo) {
    // The spot names one plate where it needs two, while the nut and the stud are complete with
    // one. Hence a single note about a missing plate, and none for the other two.
    write("plan.csv", "ID,Weld_Type,X_Pos,Y_Pos,Z_Pos,Connected Part 1,Connected Part 2\n"
                      "N1,Weld Nut,40.3,70,4,up,\nN2,Weld Stud,90.6,70,4,up,\nS1,Resistance Spot,160.2,70,4,up,\n");
    script("import.js", "plan.csv --yes");
    EXPECT_HOLDS(script("reconnect.js", ""), "S1  C3/O2/F.6  ?  a plate is missing\n");
    EXPECT_EQ(shown("note 3630154"), 1);
    part("up", {block({0, 20, 2}, {400, 91.4, 4})});
    EXPECT_HOLDS(script("reconnect.js", ""), "N2 N1  C3/O2/F.6  saved\n");
}
TEST_F(Lap, ANutStaysOnOneSheetThroughEdits) {
    write("plan.csv", "ID,Weld_Type,X_Pos,Y_Pos,Z_Pos,Connected Part 1\n"
                      "N1,Weld Nut,40.3,70,4,up\nN2,Weld Stud,90.6,70,4,up\n");
    const char* edit =
        "welds().forEach(function (f) { finish(QVOpen.Weld.WeldManager(part).EditSinglePointMarkFeature(f)); });";
    // Looks for both signs that a second sheet has crept in: another name behind "up" and a count
    // of two sheets. The sum must stay 0 after each edit and each run of the finder.
    const auto on_two = [this] { return shown("connected: up, ") + shown("sheets 2"); };
    script("import.js", "plan.csv --yes");
    change(edit);
    EXPECT_EQ(on_two(), 0);
    script("reconnect.js", "");
    // The top rises from 4 to 5.3, so both have to move by 1.3. This makes the finder write them
    // anew, after which the edit is repeated on what it wrote.
    part("up", {block({0, 20, 2}, {400, 90, 5.3})});
    EXPECT_HOLDS(script("reconnect.js", "project"), "N2 N1  C3/O2/F.6  moved 1.3 mm  saved\n");
    EXPECT_EQ(on_two(), 0);
    change(edit);
    EXPECT_EQ(on_two(), 0);
    EXPECT_EQ(shown("connected: up"), 2);
}

// A stud has nothing to stand on there, and beside the sheet neither of them has.
TEST_F(Lap, ANutBelongsOverAHole) {
    // Makes the sheet with two holes: one of 10.6 whose place and presence the rows vary, and one
    // of 18.2 that stays at x = 150.7, so that one nut changes while the other serves for
    // comparison.
    const auto with_holes = [](double x, double thickness) {
        const BV_ENTITY_t up = block({0, 20, 2}, {400, 90, 2 + thickness});
        BV_BODY_boolean_2(up, bar({x, 70, 1}, 10.6, 20), {.function = BV_subtract});
        BV_BODY_boolean_2(up, bar({150.7, 60, 1}, 18.2, 20), {.function = BV_subtract});
        return up;
    };
    part("up", {with_holes(40.3, 2)});
    // N1 and N2 sit in the middle of a hole, which is right for a nut. T1 is a stud in the middle
    // of the 18.2 hole, so the nearest metal is 9.1 away. N3 is at y = 94.6, which is 4.6 beyond
    // the border at 90.
    write("plan.csv", "ID,Weld_Type,X_Pos,Y_Pos,Z_Pos,Connected Part 1\nN1,Weld Nut,40.3,70,4,up\n"
                      "N2,Weld Nut,150.7,60,4,up\nN3,Weld Nut,200.1,94.6,4,up\nT1,Weld Stud,150.7,60,4,up\n");
    script("import.js", "plan.csv --yes");
    EXPECT_HOLDS(script("reconnect.js", ""), "T1  C3/O2/F.7  9.1 mm off  left for review\n"
                                             "N1 N2  C3/O2/F.3  saved\nN3  C3/O2/F.4  4.6 mm off  left for review\n");
    script("delete.js", "T1 N3");
    EXPECT_HOLDS(script("advisor.js", "report.xml"), "2 checked: none fails");
    part("up", {with_holes(40.3, 3.3)});
    EXPECT_HOLDS(script("reconnect.js", "project"), "N1 N2  C3/O2/F.3  moved 1.3 mm  saved\n");
    EXPECT_EQ(shown("at 40.3 70 5.3 ") + shown("at 150.7 60 5.3 "), 2);
    // The hole moves by 3 mm, less than its radius of 5.3, so N1 still hangs over the opening but
    // out of its middle, and is left for review. With the hole at 52.6, 12.3 away, it would lie on
    // metal.
    part("up", {with_holes(43.3, 3.3)});
    EXPECT_HOLDS(script("reconnect.js", ""), "mm off  left for review\nN2  C3/O2/F.3  saved\n");
    part("up", {with_holes(52.6, 3.3)}); // now N1 lies on whole metal
    EXPECT_HOLDS(script("reconnect.js", ""), "this moves N1 along with their sheets:");
    script("reconnect.js", "project");
    EXPECT_EQ(shown("at 52.6 70 5.3 ") + shown("at 150.7 60 5.3 "), 2);
    // At x = -50 the tool misses the sheet, which begins at 0, so just the hole at 150.7 is left.
    // N1 may not be moved there.
    part("up", {with_holes(-50, 3.3)}); // its hole is gone, and the other one has its own nut
    EXPECT_HOLDS(script("reconnect.js", "project"), "N1  C3/O2/F.3  left for review\nN2  C3/O2/F.3  saved\n");
}
// From a hole of 10.6 that moved by less than its radius, onto a sheet that is farther away than the finder looks.
TEST_F(Lap, NutsAndStudsGoAlongWithTheirSheetWhenAsked) {
    const auto with_hole = [](double x, double top) {
        const BV_ENTITY_t up = block({0, 20, 2}, {400, 90, top});
        BV_BODY_boolean_2(up, bar({x, 70, 1}, 10.6, 20), {.function = BV_subtract});
        return up;
    };
    step("first", {with_hole(40.3, 7.9)});
    script("replace.js", "C3 first.step");
    write("plan.csv", "ID,Weld_Type,X_Pos,Y_Pos,Z_Pos,Connected Part 1\nN1,Weld Nut,40.3,70,7.9,up\n"
                      "T1,Weld Stud,150.7,60,7.9,up\n");
    script("import.js", "plan.csv --yes");
    script("reconnect.js", "");
    // Each row goes on from the former one. The hole shifts by 3.4, then stays while the top sinks
    // by 1.7, then shifts back by 2.6 while the top rises by 3.6. The nut must follow the hole,
    // and the stud must keep its place in x and y and take over just the height.
    for (const auto& [x, top] : {std::pair{43.7, 7.9}, {43.7, 6.2}, {41.1, 9.8}}) {
        step("next", {with_hole(x, top)});
        script("replace.js", "C3 next.step");
        EXPECT_HOLDS(script("reconnect.js", ""), "reconnect.js lap.prt project");
        EXPECT_HOLDS(script("reconnect.js", "project"), "  saved\n");
        EXPECT_EQ(shown(fmt::format(" at {} 70 {} ", x, top)) + shown(fmt::format(" at 150.7 60 {} ", top)), 2) << x;
        EXPECT_EQ(shown("note 3630235"), 0) << top;
    }
}

// There is no face below it that its axes could be taken from.
TEST_F(Lap, ANutOverAHoleStaysSquareToASheetThatBecomesThicker) {
    const auto upright = [](double thickness) {
        const BV_ENTITY_t up = block({0, 20, 2}, {400, 20 + thickness, 90});
        // The kernel call takes metres, so 0.0403 and 0.0517 are the 40.3 and 51.7 at which the
        // nut is put. The axis runs along y, square to the standing sheet, whose face moves from y
        // = 22 to 23.3 when it becomes 3.3 thick.
        const BV_ENTITY_t hole = BV_BODY_create_solid_cyl({0.0403, 0.01, 0.0517}, {0, 1, 0}, {1, 0, 0}, 0.0106, 0.05);
        BV_BODY_boolean_2(up, hole, {.function = BV_subtract});
        return up;
    };
    part("up", {upright(2)});
    write("plan.csv", "ID,Weld_Type,X_Pos,Y_Pos,Z_Pos,Connected Part 1\nN1,Weld Nut,40.3,22,51.7,up\n");
    script("import.js", "plan.csv --yes");
    script("reconnect.js", "");
    part("up", {upright(3.3)});
    EXPECT_HOLDS(script("reconnect.js", "project"), "moved 1.3 mm  saved\n");
    EXPECT_HOLDS(script("advisor.js", "report.xml"), "1 checked: none fails");
}

TEST_F(Lap, ARowKeepsItsSymbolUntilItsLastMarkGoes) {
    script("marks.js", "C3/O2/F.6 C2/O2/F.6 ResistanceSpot 130");
    script("symbols.js", "");
    EXPECT_EQ(shown("  of SPW1  sign Spot"), 1);
    // The whole output is compared, so a deletion that leaves the symbol alive may print nothing
    // else. The symbol then belongs to the next mark, SPW2.
    EXPECT_EQ(script("delete.js", "SPW1"), "deleted SPW1\n");
    EXPECT_EQ(shown("  of SPW2  sign Spot"), 1);
    EXPECT_HOLDS(script("delete.js", "SPW2 SPW3"), "symbols.js lap.prt SPW4 -o lap.prt");
    EXPECT_EQ(shown("  sign Spot"), 0);
}

TEST_F(Lap, ARowTellsThatItsSheetsHaveRoomForOtherMarks) {
    script("marks.js", "C3/O2/F.6 C2/O2/F.6 ResistanceSpot 57.3"); // seven between 20 and 380
    script("delete.js", "SPW7");
    EXPECT_EQ(shown("note "), 0);
    // The marks keep 20 from the ends, so their span shrinks from 360 to 150. Steps of 57.3 fit
    // six times into the first and twice into the second, which gives the seven places and the
    // three in the message.
    step("short", {block({0, 20, 2}, {190, 90, 4})});
    script("replace.js", "C3 short.step");
    const std::string told = script("reconnect.js", "");
    EXPECT_HOLDS(told, "it has 7 places, and there would be 3 now");
    EXPECT_HOLDS(told, "marks.js lap.prt C3/O2/F.6 C2/O2/F.6 ResistanceSpot 57.3 -o lap.prt\n");
}

// A sheet that is glued to them gets none, though it has room.
TEST_F(Lap, SpotsAreLaidAnewOnlyWhereSomeWereLost) {
    script("spots.js", "60");
    add("skin", {block({0, 0, -1.2}, {400, 17.3, 0})});
    // The same sheet, 17 further in y. It overlaps the lower one from y = 37 to 60 now, so the old
    // spots have no room on it where they are.
    step("aside", {block({0, 37, 2}, {400, 107, 4})});
    script("replace.js", "C3 aside.step");
    const std::string told = script("reconnect.js", ""), command = "spots.js lap.prt ";
    const std::size_t start = told.find(command);
    ASSERT_NE(start, told.npos) << told;
    // Takes the arguments of the proposed command from between the name of the assembly and " -o",
    // and the test then runs exactly these. The proposal is thereby checked to work and not just
    // to be printed.
    const std::string words = told.substr(start + command.size(), told.find(" -o", start) - start - command.size());
    EXPECT_TRUE(words.starts_with("60 fill C2/O2+C3/O2 ")) << words;
    script("delete.js", "SPW1-SPW7");
    EXPECT_HOLDS(script("spots.js", words), "low + up, 7: ");
    // What is left of all connections after taking off low with up, in both orders, must be
    // nothing: a spot on the skin would remain in the count.
    EXPECT_EQ(shown("connected: ") - shown("connected: low, up") - shown("connected: up, low"), 0);
}

// Over an opening right through the flange it says so.
TEST_F(Lap, ABeadGoesOnBehindANotchInItsEdge) {
    script("bead.js", "C3/O2/F.5 C2/O2/F.6 'C3/O2/E(F.3|F.5)' 3");
    ASSERT_EQ(shown("  400 mm"), 1);
    // The notch starts at y = 20. At a depth of 8.3 it ends at 28.3, and the sheets still overlap
    // behind it. At 47.1 it ends at 67.1, beyond the lower sheet's border at 60, so nothing is
    // left there to carry the bead, and the note appears although the weld is saved.
    for (const auto& [depth, notes] : {std::pair{8.3, 0}, {47.1, 1}}) {
        const BV_ENTITY_t notched = block({0, 20, 2}, {400, 90, 4});
        BV_BODY_boolean_2(notched, block({150.3, 10, 1}, {180.7, 20 + depth, 5}), {.function = BV_subtract});
        step("notched", {notched});
        script("replace.js", "C3 notched.step");
        EXPECT_HOLDS(script("reconnect.js", ""), "  saved\n");
        EXPECT_EQ(shown("note 3630301"), notes) << depth;
    }
}

TEST_F(Lap, ABeadLiesAsItDidWhenTheNotchesInItsEdgeGoAgain) {
    struct Notches {
        std::vector<std::array<double, 2>> from_to;
        double depth;
        // Whether the finder runs while the notches are there. If so, the bead has been saved on
        // the notched edge before the whole one returns, and it must find back from that state
        // too.
        bool are_confirmed;
    };
    const std::vector<Notches> cases{{{{150.3, 180.7}}, 8.3, false},
                                     {{{150.3, 180.7}}, 47.1, true}, // right through the flange
                                     {{{11.9, 40.2}, {301.4, 377.7}}, 13.1, false},
                                     {{{11.9, 40.2}, {301.4, 377.7}}, 13.1, true},
                                     {{{361.3, 399}}, 8.3, false}}; // at its corner
    // Both sheets are 387 long here, so the last case's notch from 361.3 to 399 runs out over the
    // end and takes the corner away.
    const BV_ENTITY_t whole = block({0, 20, 2}, {387, 90, 4});
    step("old", {whole});
    part("low", {block({0, 0, 0}, {387, 60, 2})});
    for (const auto& [notches, depth, are_confirmed] : cases) {
        SCOPED_TRACE(testing::Message() << notches[0][0] << ", " << depth << " deep, " << are_confirmed);
        // The replacements and welds of the former case live in lap.prt. Building the assembly
        // anew keeps the cases apart.
        std::filesystem::remove(dir / "lap.prt");
        part("up", {whole});
        assembly("lap", {"low", "up"});
        script("bead.js", "C3/O2/F.5 C2/O2/F.6 'C3/O2/E(F.3|F.5)' 3");
        const BV_ENTITY_t notched = BV_ENTITY_copy(whole);
        for (const auto& [from, to] : notches)
            BV_BODY_boolean_2(notched, block({from, 10, 1}, {to, 20 + depth, 5}), {.function = BV_subtract});
        step("notched", {notched});
        script("replace.js", "C3 notched.step");
        if (are_confirmed) script("reconnect.js", "");
        script("replace.js", "C3 old.step");
        EXPECT_HOLDS(script("reconnect.js", ""), "SPW1  C3/O2/F.5  C2/O2/F.6  saved\n");
        EXPECT_EQ(shown("length 387 mm"), 1);
        EXPECT_EQ(shown("note "), 0);
    }
}

// The sides of the notch are gone then, and the ends of the flange are none of them.
TEST_F(Lap, ARowOfMarksLiesAsItDidWhenTheNotchInItsEdgeGoesAgain) {
    script("marks.js", "C3/O2/F.6 C2/O2/F.6 Clinch 57.3");
    const BV_ENTITY_t whole = block({0, 20, 2}, {400, 90, 4}), notched = BV_ENTITY_copy(whole);
    step("old", {whole});
    BV_BODY_boolean_2(notched, block({190.1, 10, 1}, {212.3, 34.3, 5}), {.function = BV_subtract});
    step("notched", {notched});
    // No finder runs between the two replacements or after them. The row has to follow the edge by
    // update alone.
    for (const char* next : {"notched", "old"}) script("replace.js", std::string("C3 ") + next + ".step");
    // The first and the last mark must be at 20 from the ends and in the middle of the overlap, y
    // = 40.
    EXPECT_EQ(shown(" at 20 40 4 ") + shown(" at 380 40 4 "), 2);
}

TEST_F(Lap, MirroredSpotsLieOnPartsWithNamesOfTheirOwn) {
    script("marks.js", "C3/O2/F.6 C2/O2/F.6 ResistanceSpot 130");
    // These are the images of the two sheets in the plane y = 0: 0 to 60 becomes -60 to 0, and 20
    // to 90 becomes -90 to -20. They are there before the mirroring, under names that the finder
    // can't derive from those of the originals by a plain comparison.
    add("low_right", {block({0, -60, 0}, {400, 0, 2})});
    add("up_right", {block({0, -90, 2}, {400, -20, 4})});
    script("mirror.js", "0,0,0 0,1,0");
    EXPECT_EQ(script("reconnect.js", "").find("left for review"), std::string::npos);
    EXPECT_EQ(shown("connected: up_right, low_right"), shown("connected: up, low"));
    EXPECT_EQ(shown("note "), 0);
}

TEST_F(Lap, MirroredMeasurementsMissTheirPlateUntilTheyHaveFoundIt) {
    script("measure.js", "C3/O2/F.6 'C3/O2/E(F.4|F.6)' 130");
    script("mirror.js", "195.2,0,0 1,0,0"); // at 0.4, 130.4, 260.4 and 390.4
    // The originals keep their plate, so the eight notes are those of the images, until the finder
    // connects them to the same sheet and the count of connections reaches sixteen.
    EXPECT_EQ(shown("note 3630154"), 8);
    script("reconnect.js", "");
    EXPECT_EQ(shown("note "), 0);
    EXPECT_EQ(shown("connected: up"), 16);
}

TEST_F(Lap, MirroredDatumsLieOnTheirPlateOrSayThatTheyHaveNone) {
    const BV_ENTITY_t up = block({0, 20, 2}, {400, 90, 4});
    BV_BODY_boolean_2(up, bar({101.3, 50, 1}, 12, 5), {.function = BV_subtract});
    part("up", {up});
    script("datum.js", "C3/O2/F.3 150,60,4");
    script("mirror.js", "190.3,0,0 1,0,0"); // at 230.6
    EXPECT_EQ(shown("connected: up"), 2);
    EXPECT_EQ(shown("note "), 0);
    script("datum.js", "C3/O2/F.3");       // a pin
    script("mirror.js", "-3.7,0,0 1,0,0"); // at -157.4 and -238, and the pin at -108.7
    EXPECT_EQ(shown("note 3630235"), 3);
    // A pin and a surface datum have different builders, so the one to use is chosen by the end of
    // the feature's type. Each is committed without any change, which must not wipe the notes.
    change(
        "welds().forEach(function (f) { var isPin = /PIN$/.test(f.GetFeatureType());"
        "finish(QVOpen.Weld.WeldManager(part)[isPin ? 'CreateDatumPinBuilder' : 'CreateDatumSurfaceBuilder'](f)); });");
    EXPECT_EQ(shown("note 3630235"), 3) << "after an edit that changes nothing";
    // The sheet leaves all of them now: the three over it, which had no note so far, and the three
    // beside it.
    change("assembly.MoveComponent(part.GetComponents()[1], at(0, 0, 43.1));");
    EXPECT_EQ(shown("note 3630235"), 6);
}

// Both lie at the same place in the lap, at y = 40 and 30.6, and hang in the air alike.
TEST_F(Lap, MirroredBeadsSayThatTheirPlateHasLeftThemWithTheirOriginals) {
    script("bead.js", "C3/O2/F.5 C2/O2/F.6 'C3/O2/E(F.3|F.5)' 0.7");
    script("mirror.js", "0,35.3,0 0,1,0");
    EXPECT_EQ(shown("note "), 0);
    // At x = 400 the turn lifts the sheet by about 2.9 mm. Turning it back by the same angle must
    // clear both notes without the finder.
    change("assembly.RotateComponent(part.GetComponents()[1], at(0, 0, 2), Y, -0.41);"); // they still touch it at x = 0
    EXPECT_EQ(shown("note 3630235"), 2);
    change("assembly.RotateComponent(part.GetComponents()[1], at(0, 0, 2), Y, 0.41);");
    EXPECT_EQ(shown("note 3630235"), 0);
    change("assembly.MoveComponent(part.GetComponents()[1], at(0, 0, 4.1));");
    EXPECT_EQ(shown("note 3630235"), 2);
    EXPECT_HOLDS(script("information.js", "table"), "\nSPW2: note 3630235: ");
}

// What is left of the plates overlaps as a whole.
TEST_F(Lap, ARowInOnePartStaysWhereItIsWhenOneOfItsPlatesIsDeleted) {
    // Overwrites the assembly with a single part of the same name that holds both plates as
    // bodies. In such a part they are called O2 and O3 directly, without a component in front.
    part("lap", {block({0, 0, 0}, {400.3, 60, 2}), block({0, 20, 2}, {400.3, 90, 4})});
    script("marks.js", "O3/F.6 O2/F.6 ResistanceSpot 61"); // six along y = 40
    // Adds a second row beside the one from marks.js, built as an associative row along an edge.
    // Its points lie 6.25 inside the border at y = 60, which is the 53.75 looked for below.
    write("row.js", basics() + R"(
        var W = QVOpen.Weld, b = W.WeldManager(part).CreateWeldPointBuilder(null);
        ["O3/F.6", "O2/F.6"].forEach(function (name, i) { b.SetFaceSet(i, [QVOpen.find(name)]); });
        b.CommitFaceSets();
        b.CommitReferenceSheets(W.WeldOverlapStatus.Creation);
        var side = nearest(b.GetReferenceSheets().GetBodies()[0].GetEdges(), at(200, 60, 4));
        var guide = QVOpen.SectionCollection(part).CreateSection();
        guide.ReplaceRules([rules.CreateEdgeRule([side])]);
        b.SetOutputType(W.OutputType.Associative);
        b.SetLocation(W.WeldPointLocation.AlongGuideEdge);
        b.SetFirstSection(guide);
        b.SetSpacingNumber("70");
        b.CommitSection(b.CreateOffsetCurve()); // 6.25 beside the edge
        b.CalculateWeldPoints();
        finish(b);)");
    ASSERT_EQ(seam("run row.js lap.prt -o one.prt").err, "");
    for (const char* plate : {"O2", "O3"}) {
        write("delete.js", std::string("QVOpen.Update.LogForDeletion([QVOpen.find('") + plate + "')]);");
        // Reads one.prt and writes lap.prt, so that each of the two plates is deleted from the
        // complete part.
        ASSERT_EQ(seam("run delete.js one.prt -o lap.prt").status, 0);
        EXPECT_EQ(shown(" 40 4  axis 0 0 1  sheets 2"), 6) << plate;
        EXPECT_EQ(shown(" 53.75 4  axis 0 0 1  sheets 2"), 6) << plate;
        // Either note will do, since the sum is what counts: twelve marks in two rows of six, each
        // with one note.
        EXPECT_EQ(shown("note 3630235") + shown("note 3630154"), 12) << plate;
    }
}

TEST_F(Lap, MeasurementsAndBeadsInOnePartMissTheirDeletedPlate) {
    part("lap", {block({0, 0, 0}, {400.3, 60, 2}), block({0, 20, 2.3}, {400.3, 90, 4.3})});
    script("measure.js", "O3/F.6 'O3/E(F.4|F.6)' 130"); // two at each of 0, 130, 260 and 390
    script("bead.js", "O3/F.5 O2/F.6 'O3/E(F.3|F.5)' 0.7");
    change("remove(QVOpen.find('O3'));");
    EXPECT_EQ(shown("note 3630154"), 8);
    // Edits the measurements alone, told from the bead by their attribute, because the bead
    // belongs to another builder.
    change("welds().forEach(function (f) { if (f.HasUserAttribute('Measurement Type')) "
           "finish(QVOpen.Weld.WeldManager(part).CreateWeldPointBuilder(f)); });");
    EXPECT_EQ(shown("note 3630154"), 8) << "after an edit that changes nothing";
    EXPECT_HOLDS(script("reconnect.js", ""), "SPW1  ?  O2/F.6  a plate is missing\n");
}

TEST_F(Lap, MarksInOnePartTakeNoOtherSheetUnasked) {
    // The marks join the underside of O3 to the top of O2 at z = 2. With O2 gone, O4 still touches
    // O3, but on its other side at z = 4, so the finder proposes it and takes it when "all" is
    // given.
    part("lap",
         {block({0, 0, 0}, {400.3, 60, 2}), block({0, 0, 2}, {400.3, 60, 4}), block({0, 0, 4}, {400.3, 60, 5.3})});
    script("marks.js", "O3/F.5 O2/F.6 ResistanceSpot 61");
    EXPECT_HOLDS(script("reconnect.js", ""), "  saved\n");
    change("remove(QVOpen.find('O2'));");
    EXPECT_HOLDS(script("reconnect.js", ""), "  left for review\n");
    EXPECT_HOLDS(script("reconnect.js", "all"), "SPW1-SPW6  O3/F.5  O4/F.5  saved\n");
}

// The groove takes away the edge on which the joint was picked.
TEST_F(Lap, AJointInOnePartKeepsItsBevelThroughAnEditAfterThatWasWelded) {
    part("lap", {block({0, 0, 0}, {107.3, 80, 10}), block({10, 50, 10}, {70.3, 58.1, 60.7})});
    script("joints.js", "");
    script("bevel.js", "lap_0 45 2.1 0");
    script("groove.js", "lap_0");
    // Keeps the complete description, to be compared in full after the edit. A bevel that changed
    // its size or a groove that was rebuilt differently would show in it.
    const std::string before = seam("show lap.prt").out;
    change("var joint = features().GetContents().filter(function (f) { return f.GetName() === 'lap_0'; })[0];"
           "finish(QVOpen.Weld.WeldManager(part).CreateJointBuilder(joint));");
    EXPECT_EQ(shown("note "), 0);
    EXPECT_EQ(seam("show lap.prt").out, before);
}

TEST_F(Lap, AMarkThatCannotBeEditedSaysThatItsPlateIsMissing) {
    part("lap", {block({0, 0, 0}, {400.3, 60, 2}), block({0, 20, 2}, {400.3, 90, 4})});
    // The two face sets are appended in the order O3, O2, and the second feature that finishAll()
    // returns is the mark to be edited. The exception is caught and printed, so the message can be
    // checked in the normal output. The run has no -o, as nothing of it is needed later.
    write("mark.js", basics() + R"(
        var b = QVOpen.Weld.WeldManager(part).CreatePointMarkBuilder(null);
        [["O3", at(200, 55, 4)], ["O2", at(200, 30, 2)]].forEach(function (plate) {
            var side = b.NewFaceSets(), top = nearest(QVOpen.find(plate[0]).GetFaces(), plate[1]);
            side.GetFaceselect().ReplaceRules([rules.CreateFaceRule([top])]);
            b.GetFacesetslist().Append(side);
        });
        b.SetConstructionmethod(QVOpen.Weld.JointmarkBuilder.Method.Points);
        b.UpdateReferenceSheet(true);
        b.GetSelectpointsobject().Set([point(61.3, 41, 4)]);
        b.AppendPoints(false, null);
        var mark = finishAll(b)[1];
        remove(QVOpen.find("O3"));
        try { finish(QVOpen.Weld.WeldManager(part).EditSinglePointMarkFeature(mark)); } catch (e) { print(e.message); })");
    EXPECT_HOLDS(seam("run mark.js lap.prt").out, "SPW1: A plate of the marks is missing: pick a face of another one");
}

TEST_F(Lap, FilletsThatEndAtADeletedStiffenerAreUpToDate) {
    part("low", {block({0, 0, 0}, {207.3, 120, 10})});
    part("up", {block({0, 50, 10}, {207.3, 58.3, 71.9})});
    add("rib", {block({93.1, 10, 10}, {100.2, 50, 60.7})});
    script("fillet.js", "4.1");
    // The stiffener stood from 93.1 to 100.2. A weld that goes on from 93.1 to the end at 207.3 is
    // 114.2 long, the one before it keeps its 93.1, and the far side of the plate has its full
    // 207.3.
    change("remove(part.GetComponents()[2]);");
    // One of the two goes on over where the stiffener stood.
    EXPECT_EQ(shown("length 93.1 mm") + shown("length 114.2 mm") + shown("length 207.3 mm"), 3)
        << seam("show lap.prt").out;
    EXPECT_EQ(shown("its plates have changed"), 0);
}

// The plate reaches over two borders of the one below it.
TEST_F(Lap, AFilletAllRoundWhosePlateIsTurnedTellsHowItsSecondHalfIsWelded) {
    part("low", {block({0, 0, 0}, {250.7, 120.3, 10})});
    part("up", {block({50, 10.2, 10}, {189.9, 103.5, 20})});
    script("fillet.js", "C3/O2/F.1+C3/O2/F.2+C3/O2/F.3+C3/O2/F.4 C2/O2/F.6 5");
    // The plate is 139.9 long and 93.3 wide. Turned by 90 degrees about this point, its length
    // runs from about y = -11.6 to 128.3, past both borders of the lower one at 0 and 120.3. Two
    // lines of 120.3 remain on which the plates meet, and one weld can follow just one of them.
    change("assembly.RotateComponent(part.GetComponents()[1], at(120, 58.4, 0), Z, 90);");
    EXPECT_EQ(shown("length 120.3 mm"), 1);
    EXPECT_EQ(shown("the plates also meet along another 120.3, at "), 1);
    const std::string told = script("reconnect.js", "");
    EXPECT_HOLDS(told, "fillet.js ");
    script("fillet.js", "C3/O2/F.4 C2/O2/F.6 5"); // without faces it is a lap now, beyond two borders
    // A fillet with legs of 5 has a section of 12.5 mm2, and over 120.3 mm this makes 1503.75 mm3,
    // once for each line.
    EXPECT_EQ(shown("  1503.75 mm3  "), 2);
    EXPECT_EQ(shown("the plates also meet"), 0) << "each line has its weld";
    script("reconnect.js", "");
    EXPECT_EQ(shown("the plates also meet"), 0) << "also when they were built again";
    script("delete.js", "SPW2");
    EXPECT_GE(shown("the plates also meet") + shown("went all round"), 1);
    script("groove.js", "C2/O2/F.6 C3/O2/F.4 bevel 4 45");
    EXPECT_EQ(shown("the plates also meet"), 0) << "a groove fills the line as well";
}

// The way round the post is 2 * (40.3 + 30.1) mm. One rib is 7.3 mm thick, the other covers a side of 30.1.
TEST_F(Lap, AFilletEndsAtTheRibThatIsMovedIntoIt) {
    part("low", {block({0, 0, 0}, {250.7, 120.3, 10})});
    part("up", {block({80, 40, 10}, {120.3, 70.1, 90})});
    add("rib", {block({131.7, 50, 10}, {171.7, 57.3, 60})});
    script("fillet.js", "4.1");
    EXPECT_EQ(shown("length 140.8 mm"), 1);
    std::filesystem::copy_file(dir / "lap.prt", dir / "before.prt");
    // In both rows the rib touches the post at x = 120.3 and covers 7.3 of the way round, so 140.8
    // becomes 133.5. The second row shifts it along the side by 2, which must not change the
    // length. Each begins from the copy made before the rib moved.
    for (const auto& [from, to, length] : {std::tuple{50., 57.3, "length 133.5 mm"}, {52., 59.3, "length 133.5 mm"}}) {
        std::filesystem::copy_file(dir / "before.prt", dir / "lap.prt",
                                   std::filesystem::copy_options::overwrite_existing);
        part("rib", {block({120.3, from, 10}, {160.3, to, 60})});
        const std::string told = script("reconnect.js", "");
        EXPECT_EQ(shown(length), 1) << told << seam("show lap.prt").out;
        EXPECT_EQ(shown("note 3630278"), 0);
    }
}

// The rib is 7.1 thick and stands across the fill, which is 20 wide and 2 high.
TEST_F(Lap, AFillEndsAtTheRibThatIsPutOntoIt) {
    script("fill.js", "C3/O2/F.6 2 10.3,65.1,4 50.3,85.1,4");
    add("rib", {block({20.3, 60, 4}, {27.4, 95, 30})});
    // The fill is 40 x 20 x 2 = 1600 mm3. The rib takes 7.1 x 20 x 2 = 284 of it, which leaves
    // 1316. The update only notes the collision; the finder makes the weld anew with the smaller
    // volume.
    EXPECT_EQ(shown("connected: up  1600 mm3"), 1);
    EXPECT_EQ(shown("note 3630278"), 1);
    script("reconnect.js", "");
    EXPECT_EQ(shown("connected: up  1316 mm3"), 1);
    EXPECT_EQ(shown("note 3630278"), 0);
}

TEST_F(Lap, WhatLiesBetweenFixedPointsSaysThatItsTurnedPlateCutItDown) {
    script("fill.js", "C3/O2/F.6 2 10.3,25.1,4 50.3,45.1,4");
    EXPECT_EQ(shown("connected: up  1600 mm3"), 1);
    script("surface.js", "C3/O2/F.6 2 10 20,60,4 100,60,4"); // its far end lies beside the turned plate
    change("assembly.RotateComponent(part.GetComponents()[1], at(0, 20, 0), Z, 40);");
    // The finder runs at the end of each pass, so the second one checks that both notes outlast
    // it. It may not save these welds in their reduced shape.
    for (const char* when : {"at once", "after the finder has looked"}) {
        EXPECT_EQ(shown("note 3630269"), 1) << when;
        EXPECT_EQ(shown("note 3630285"), 1) << when;
        EXPECT_HOLDS(script("reconnect.js", ""), "left for review");
    }
}

TEST_F(Lap, ABeadUnderAnotherLidTakesNoPlugForIt) {
    // The lid rests 0.3 above the lower plate, whose top is at 10, and its hole stays in place
    // while its outline and its top change.
    const auto lid = [](double x, double y, double top = 14.3) {
        const BV_ENTITY_t body = block({x, y, 10.3}, {190, 155, top});
        BV_BODY_boolean_2(body, bar({120, 125, 10}, 14, 9), {.function = BV_subtract});
        return body;
    };
    part("low", {block({0, 0, 0}, {200, 160, 10})});
    part("up", {lid(90, 95)});
    script("plug.js", "C3/O2/F.3 C2/O2/F.6 3.9");
    script("bead.js", "C3/O2/F.5 C2/O2/F.6 'C3/O2/E(F.2|F.5)' 3"); // right through below the plug
    part("up", {lid(81, 97.1)});
    EXPECT_HOLDS(script("reconnect.js", ""), "SPW1  C3/O2/F.3  C2/O2/F.6  saved\nSPW2  C3/O2/F.5  C2/O2/F.6  saved\n");
    EXPECT_EQ(shown("note "), 1);
    EXPECT_EQ(shown("note 3630301: The bead runs over a hole"), 1);
    // From the lower plate at 10 to the new top at 16.4 the hole is 6.4 deep, gap included, as the
    // note says. The plug keeps its 3.9 and is left for review.
    part("up", {lid(81, 97.1, 16.4)});
    EXPECT_HOLDS(script("reconnect.js", ""), "SPW1  C3/O2/F.3  C2/O2/F.6  left for review\n");
    EXPECT_EQ(shown("note 3630286: The weld is 3.9 deep and filled its hole, which is 6.4 deep now"), 1);
}

// The second one lies on another plate since the upper one was cut short.
TEST_F(Lap, AMarkInDoubtKeepsNoOtherOfItsRowFromReview) {
    // The reversed components give the upper sheet first. For i = 0 the face is sought near (200,
    // 55, 4), its top, and for i = 1 near (200, 30, 2), the top of the lower sheet where it is not
    // covered.
    write("marks.js", basics() + R"(
        var b = QVOpen.Weld.WeldManager(part).CreatePointMarkBuilder(null);
        part.GetComponents().reverse().forEach(function (plate, i) {
            var side = b.NewFaceSets(), top = nearest(plate.GetBodies()[0].GetFaces(), at(200, 55 - 25 * i, 4 - 2 * i));
            side.GetFaceselect().ReplaceRules([rules.CreateFaceRule([top])]);
            b.GetFacesetslist().Append(side);
        });
        b.SetConstructionmethod(QVOpen.Weld.JointmarkBuilder.Method.Points);
        b.UpdateReferenceSheet(true);
        b.GetSelectpointsobject().Set([point(37.1, 41, 4), point(350.3, 41, 4)]);
        b.AppendPoints(false, null);
        finish(b);)");
    ASSERT_EQ(seam("run marks.js lap.prt -o lap.prt").err, "");
    // The sheet now ends at 310.2, so the mark at 350.3 loses it, while the one at 37.1 keeps it.
    // The half added next covers x = 330.7 to 400 and lies under the second mark.
    step("short", {block({0, 20, 2}, {310.2, 90, 4})});
    script("replace.js", "C3 short.step");
    add("half", {block({330.7, 20, 2}, {400, 90, 4})});
    EXPECT_EQ(shown("alert changed"), 2);
    for (const char* when : {"at first", "again"}) {
        const std::string told = script("reconnect.js", "");
        EXPECT_HOLDS(told, "SPW1  C3/O2/F.6  C2/O2/F.6  saved\n") << when;
        EXPECT_HOLDS(told, "/O2/F.6  C2/O2/F.6  left for review\n") << when;
        // One alert goes, that of the mark which was saved. The other has to stay on each run, as
        // nobody has approved of the other plate.
        EXPECT_EQ(shown("alert changed"), 1) << when;
    }
}

// The third plate runs into a corner of the upper one, 10 mm beside the bead.
TEST_F(Lap, ABeadKeepsToItsPlateWhereAnotherOneIsFlushWithIt) {
    part("low", {block({0, 0, 0}, {207.3, 120, 10})});
    part("up", {block({30, 40, 10}, {151.9, 100, 14})});
    script("bead.js", "C3/O2/F.5 C2/O2/F.6 'C3/O2/E(F.3|F.5)' 3");
    // Its top and underside are at the same heights as the upper plate's, 14 and 10, so height
    // alone can't tell the two apart. The bead must still be reported on C3.
    add("rib", {block({140.7, 5, 10}, {190, 58, 14})});
    EXPECT_HOLDS(script("reconnect.js", ""), "SPW1  C3/O2/F.5  C2/O2/F.6  saved\n");
    EXPECT_EQ(shown("note "), 0);
}

// They never shape their sheet, nor does it shape them. One that was put beside it is where it belongs.
TEST_F(Lap, DatumsAndMeasurementsAtPointsSayAtOnceThatTheirPlateHasLeftThem) {
    const BV_ENTITY_t up = block({0, 20, 2}, {400, 90, 4});
    BV_BODY_boolean_2(up, bar({210.3, 50, 1}, 12, 5), {.function = BV_subtract});
    part("up", {up});
    // Lays nine features, one at a time: five at y = 61.3, one on the border at y = 90, two in the
    // middle of the hole and one 13.1 beyond the border. Since the last was beside its sheet from
    // the start, the table below expects eight notes at most.
    write("lay.js", basics() + R"(
        var top = nearest(part.GetComponents()[1].GetBodies()[0].GetFaces(), at(200, 55, 4)), W = QVOpen.Weld;
        function lay(type, x, y) {
            var b = W.WeldManager(part).CreateWeldPointBuilder(null);
            b.SetWeldType(W.WeldFeatureSetType["Biw" + type]);
            b.SetPointMethod(W.WeldPointMethod.Single);
            b.SetFaceSet(0, [top]);
            b.CommitFaceSets();
            b.CommitReferenceSheets(W.WeldOverlapStatus.Creation);
            b.CalculateDatumMeasurementDefaultDirection();
            b.CreateSingleWeldPoint(at(x, y, 4));
            finish(b);
        }
        ["DatumSurface", "DatumCustomer1", "MeasurementSurface", "MeasurementStud", "MeasurementCustomer1"].forEach(
            function (type, i) { lay(type, 20.7 + 10 * i, 61.3); });
        lay("MeasurementTrim", 81.3, 90);
        lay("DatumPin", 210.3, 50);
        lay("MeasurementHole", 210.3, 50);
        lay("MeasurementSurface", 91.7, 103.1);)");
    ASSERT_EQ(seam("run lay.js lap.prt -o laid.prt").err, "");
    // The hole is 12 wide, so 6.0 mm would be the way from its middle to the metal. Pins and holes
    // may not be measured like that.
    EXPECT_EQ(seam("run " + in_tree("app/scripts/reconnect.js") + " laid.prt").out.find("6.0 mm off"),
              std::string::npos)
        << "in the middle of their hole";
    // A shift of 3.1 in x spoils the two in the hole, and 4.7 in y the one on the border as well.
    // Raised by 1.7, the underside comes to 3.7, just 0.3 below the points at 4, yet all eight
    // must be noted. Each row starts from laid.prt.
    for (const auto& [way, noted] : {std::pair{"0, 0, 0", 0},
                                     {"0, 0, 0.3", 0},
                                     {"3.1, 0, 0", 2},
                                     {"0, 4.7, 0", 3}, // also that at the border, which is still on its sheet
                                     {"0, 0, 1.7", 8}, // the underside is near to them now
                                     {"0, 0, 31", 8},
                                     {"0, 150.7, 0", 8}}) {
        std::filesystem::copy_file(dir / "laid.prt", dir / "lap.prt",
                                   std::filesystem::copy_options::overwrite_existing);
        change(std::string("assembly.MoveComponent(part.GetComponents()[1], at(") + way + "));");
        EXPECT_EQ(shown("note 3630235"), noted) << way;
        change("welds().forEach(function (f) { finish(QVOpen.Weld.WeldManager(part).CreateWeldPointBuilder(f)); });");
        EXPECT_EQ(shown("note 3630235"), noted) << way << ", after an edit that changes nothing";
    }
}

TEST_F(Lap, WeldsNameTheNewNumberOfTheirPlateOnceThatIsConfirmed) {
    script("marks.js", "C3/O2/F.6 C2/O2/F.6 ResistanceSpot 190");
    script("bead.js", "C3/O2/F.5 C2/O2/F.6 'C3/O2/E(F.3|F.5)' 3");
    script("fill.js", "C3/O2/F.6 2 10.3,65.1,4 50.3,85.1,4");
    script("datum.js", "C3/O2/F.6 61,77,4");
    script("surface.js", "C3/O2/F.6 2 10 200,75,4 300,75,4");
    script("joints.js", "");
    write("number.js", "QVOpen.find('').SetUserAttribute('PART_NUMBER', '4711');");
    ASSERT_EQ(seam("run number.js up.prt -o up.prt").err, "");
    // Counted before the finder renames anything, since the same number is expected under the new
    // name afterwards. The joint is not among them, because low comes first in its line.
    const int welds = shown("connected: up");
    EXPECT_EQ(shown("note 3630222"), welds + 1) << "the joint names it behind the other one";
    EXPECT_HOLDS(script("reconnect.js", ""), "left for review");
    script("reconnect.js", "all");
    EXPECT_EQ(shown("connected: 4711"), welds);
    EXPECT_EQ(shown("connected: low, 4711"), 1);
    EXPECT_EQ(shown("note "), 0);
    EXPECT_EQ(script("reconnect.js", "").find("left for review"), std::string::npos);
}

// Another side of its sheet lies within 1 mm of each, but looks elsewhere. So does the plug end close below its hole.
TEST_F(Lap, WhatLiesOnAFaceIsNotTakenToAnotherSideOfItsSheet) {
    const BV_ENTITY_t lid = block({20, 0, 2}, {60, 18, 5.9});
    BV_BODY_boolean_2(lid, bar({40, 9, 1}, 8, 10), {.function = BV_subtract});
    add("lid", {lid});
    script("plug.js", "C4/O2/F.3 C2/O2/F.6 1.9");
    script("datum.js", "C3/O2/F.6 61,57,4");
    script("datum.js", "C3/O2/F.2 400,57,3");
    // The moves add up. The second row takes back the 4.3 and lifts the sheet by 1.9, so its
    // underside is at 3.9, 0.1 from DAT1 at 4. The third lifts the lid to 4.3, 0.4 above the end
    // of the plug at 3.9, and its two notes are those of the plug and of DAT1, whose sheet is
    // still raised.
    for (const auto& [plate, way, notes, told] :
         {std::tuple{1, "4.3, 0, 0", 1, "DAT2  C3/O2/F.2  4.3 mm off  left for review"},
          {1, "-4.3, 0, 1.9", 1, "DAT1  C3/O2/F.6  1.9 mm off  left for review"},
          {2, "0, 0, 2.3", 2, "SPW1  ?  C2/O2/F.6  2.3 mm away from C4/O2"}}) {
        change("assembly.MoveComponent(part.GetComponents()[" + std::to_string(plate) + "], at(" + way + "));");
        EXPECT_EQ(shown("note 3630235"), notes) << way;
        for (const char* when : {"first", "second"}) EXPECT_HOLDS(script("reconnect.js", ""), told) << when;
    }
}

TEST_F(Lap, WeldsMissAPlateWhoseSubassemblyHasNoFile) {
    std::filesystem::remove(dir / "lap.prt");
    assembly("inner", {"up"});
    assembly("outer", {"inner"});
    assembly("lap", {"low", "outer"});
    script("measure.js", "C3/C2/C2/O2/F.6 'C3/C2/C2/O2/E(F.4|F.6)' 130"); // eight
    script("joints.js", "");
    // The file is taken away at three depths: the plate itself, the subassembly around it, and the
    // one around that. The welds must report the loss alike, whichever link of the chain is
    // broken.
    for (const char* file : {"up.prt", "inner.prt", "outer.prt"}) {
        std::filesystem::rename(dir / file, dir / "away");
        // The beginning of the number is enough here, as the joint and the measurements need not
        // have the same note. There are eight measurements and one joint.
        EXPECT_EQ(shown("note 3630"), 9) << file;
        std::filesystem::rename(dir / "away", dir / file);
    }
    EXPECT_EQ(shown("note "), 0);
}

// The welds along the rib go with it, and those along the web still end at it.
TEST_F(Lap, ScriptsFindWeldsBesideARibThatMovedWhileTheirPartWasClosed) {
    std::filesystem::remove(dir / "lap.prt");
    part("up", {block({0, 20, 2}, {207.3, 28.3, 71.9})});
    part("rib", {block({93.1, 28.3, 2}, {100.2, 50, 60.7})});
    assembly("inner", {"rib"});
    assembly("lap", {"low", "up", "inner"});
    script("fillet.js", "1.7");
    write("move.js", basics() + "QVOpen.Assemblies.ComponentAssembly(part).MoveComponent("
                                "part.GetComponents()[0], at(11.3, 0, 0));");
    // The rib is 7.1 thick and moves by 11.3 in each row. It stands from 104.4 to 111.5 first,
    // which leaves 207.3 - 111.5 = 95.8 behind it, and then from 115.7 to 122.8, which leaves
    // 84.5.
    for (const auto& [name, leg, told, left, right] :
         {std::tuple{"fillet.js", "1.7", "corners stay open: C2/O2 and C3/O2 (8.3 mm", // at the ends of the web
                     "length 104.4 mm", "length 95.8 mm"},
          {"reconnect.js", "", "  C4/C2/O2/F.1  C3/O2/F.4  saved\n", "length 115.7 mm", "length 84.5 mm"}}) {
        // Changes inner.prt on its own, without opening lap.prt. The welds therefore learn of the
        // move when a script next loads the assembly.
        ASSERT_EQ(seam("run move.js inner.prt -o inner.prt").status, 0);
        const std::string all = script(name, leg);
        EXPECT_HOLDS(all, told);
        for (const char* wrong : {"welded SPW", "review"}) EXPECT_EQ(all.find(wrong), all.npos) << all;
        EXPECT_EQ(shown(left) + shown(right), 2) << name << seam("show lap.prt").out;
        EXPECT_EQ(shown("note ") + shown("its plates have changed"), 0) << name;
    }
}

// The butt weld goes down through the lower plate, beside its end, and leaves a strip of its top there.
TEST_F(Lap, ABevelWeldStaysWhereItIsWhenAnotherGroovePartsItsPlate) {
    part("low", {block({0, 0, 0}, {311.3, 207.7, 9.7})});
    part("up", {block({311.3, 0, 0}, {408.4, 207.7, 9.7})});
    add("rib", {block({220.1, 20.7, 9.7}, {281, 29, 57.6})});
    script("groove.js", "C2/O2/F.6 C3/O2/F.6 v 6.1 50");
    script("groove.js", "C2/O2/F.6 C4/O2/F.3 bevel 3.1 45");
    EXPECT_EQ(shown("note "), 0);
    // Keeps forty characters of the bevel weld's line, from its plates on into its size. Finding
    // the same text at the end shows that this weld did not change while the butt weld's plate was
    // moved.
    const std::string all = seam("show lap.prt").out, volume = all.substr(all.find("connected: low, rib"), 40);
    change("assembly.RotateComponent(part.GetComponents()[1], at(311.3, 103.9, 0), Z, 2.3);"); // about its middle
    EXPECT_EQ(shown("note 3630235: A plate of the groove was turned"), 1);
    change("assembly.RotateComponent(part.GetComponents()[1], at(311.3, 103.9, 0), Z, -2.3);");
    EXPECT_EQ(shown("note "), 0);
    change("assembly.MoveComponent(part.GetComponents()[1], at(-4.3, 0, 0));");
    EXPECT_EQ(shown("note "), 1) << "of the butt weld";
    EXPECT_EQ(shown(volume), 1);
}

// It still touches the other one there.
TEST_F(Lap, AJointSaysThatAPlateWasTurnedAboutItsMiddle) {
    part("low", {block({0, 0, 0}, {183.3, 97.7, 11.9})});
    // The point of rotation is the middle of the contact: y = 97.7 / 2 = 48.85 for the butt plate,
    // and x = 90.7, y = 46.95 for the standing one. The distance there stays 0, so the angle alone
    // has to give the turn away.
    for (const auto& [plate, middle, axis] :
         {std::tuple{block({183.3, 0, 0}, {402.1, 97.7, 11.9}), "183.3, 48.85", "Z"},
          {block({20.1, 43, 11.9}, {161.3, 50.9, 70.3}), "90.7, 46.95, 11.9", "Y"}}) {
        std::filesystem::remove(dir / "lap.prt");
        assembly("lap", {"low"});
        add("up", {plate});
        script("joints.js", "");
        // The second angle undoes the first, and the note must go with it.
        for (const auto& [angle, notes] : {std::pair{"3.1", 1}, {"-3.1", 0}}) {
            change(std::string("assembly.RotateComponent(part.GetComponents()[1], at(") + middle + "), " + axis + ", " +
                   angle + ");");
            EXPECT_EQ(shown("note 3630165"), notes) << axis;
        }
    }
}

// The joint says what is missing. Nothing is wrong with the bevel, whose plate is another part's.
TEST_F(Lap, ABevelStaysAsItIsWhenTheOtherPlateOfItsJointIsExchanged) {
    part("low", {block({0, 0, 0}, {207.3, 120, 10})});
    part("up", {block({0, 50, 10}, {207.3, 58.3, 71.9})});
    script("joints.js", "");
    script("bevel.js", "lap_0 45 2.1 0");
    // The first plate has the 8.3 of the original, so the bevel still fits and neither report may
    // mention it. The second has 6.2, and both must.
    for (const auto& [thickness, misfits] : {std::pair{8.3, false}, {6.2, true}}) {
        part("other", {block({0, 50, 10}, {207.3, 50 + thickness, 71.9})});
        script("replace.js", "C3 other.step");
        for (const auto& [report, misfit] :
             {std::pair{"reconnect.js", "lap_0  has steps for another thickness"},
              {"information.js",
               "lap_0: note 3630280: The bevel is made for a plate 8.3 mm thick, and this one has 6.2 mm"}}) {
            const std::string told = script(report, "");
            EXPECT_EQ(told.find(misfit) != told.npos, misfits) << told;
        }
        EXPECT_EQ(shown("note 3630280"), misfits);
    }
    // This time the bevelled plate stays and the other one of the joint is made anew and longer.
    // Just one note may follow, and it must outlast the empty change at the end of the loop, which
    // merely opens the part, updates and saves it.
    part("low", {block({0, 0, 0}, {230.1, 120, 10})});
    for (const char* when : {"at first", "after an edit"}) {
        EXPECT_EQ(shown("note 3630200"), 1) << when;
        EXPECT_EQ(shown("note "), 1) << when;
        change("");
    }
}

// The joint of the missing plate fails in each update.
TEST_F(Lap, ScriptsGoOnWhileTheFileOfAPlateIsMissing) {
    part("up", {block({0, 20, 2}, {400.3, 90, 3.3})});
    add("rib", {block({93.1, 7, 2}, {100.2, 15, 60.7})});
    script("spots.js", "61");
    script("joints.js", "");
    const std::string step = in_tree("app/example/tee.step");
    // The file stays away for the rest of the test, so each script below has to load an assembly
    // with one component that has no body.
    std::filesystem::remove(dir / "rib.prt");
    script("advisor.js", "report.xml");
    const int spots = shown("type Resistance Spot");
    script("delete.js", "SPW1");
    EXPECT_EQ(shown("type Resistance Spot"), spots - 1);
    // Calls seam() instead of script(), because the message is expected in the error output, which
    // script() does not return.
    EXPECT_HOLDS(seam("run " + in_tree("app/scripts/replace.js") + " lap.prt C4 " + step).err,
                 "the file of C4 cannot be loaded");
    part("longer", {block({0, 20, 2}, {407.9, 90, 3.3})});
    EXPECT_EQ(script("replace.js", "C3 longer.step").find("out of date"), std::string::npos);
    EXPECT_HOLDS(script("replace.js", "C3 " + step), "replaced C3");
}
