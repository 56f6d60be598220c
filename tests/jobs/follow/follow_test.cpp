// Each plate of an assembly is changed, and the finder says which welds no longer lie where they belong.
#include "tests/jobs/every_kind.h"
#include <map>
#include <set>

class Follow : public EveryKind {
  protected:
    // The plates are components, in the order of their part; the prism lies in the assembly itself.
    void SetUp() override {
        EveryKind::SetUp();
        ASSERT_EQ(seam("run " + in_tree("app/scripts/symbol.js") + " -o arrow.prt").status, 0);
        const BV_list bodies = plates();
        const std::string names[] = {"base", "web", "lid", "next", "top", "rib"};
        std::string others;
        for (std::size_t i = 0; i < bodies.size(); ++i) {
            part(names[i], {bodies[i]});
            if (names[i] != "top") others += (others.empty() ? "'" : ", '") + names[i] + "'";
        }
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
        for (std::string name, kind; lines >> name && std::getline(lines >> std::ws, kind);) kinds[name] = kind;
    }
    // The kinds of which the finder does not save the weld. The copy hangs beside its web from the start.
    std::string doubted(const std::string& part) const {
        const Outcome o = seam("run " + in_tree("app/scripts/reconnect.js") + " " + part + " -o reconnected.prt");
        EXPECT_EQ(o.status, 0) << o.err;
        std::set<std::string> all;
        std::istringstream lines(o.out);
        for (std::string line; std::getline(lines, line);)
            if (const auto kind = kinds.find(line.substr(0, line.find(' '))); kind != kinds.end())
                if (!line.ends_with("  saved") && kind->second != "transform") all.insert(kind->second);
        std::string text;
        for (const std::string& kind : all) text += (text.empty() ? "" : " ") + kind;
        return text;
    }
    std::map<std::string, std::string> kinds; // by the names of the welds
};

// What lies on a plate is found again on another file with another number inside, and doubted where that has no room.
TEST_F(Follow, WeldsLieOnTheNewPlateOrAreDoubted) {
    const BV_ENTITY_t hole = bar({160, 140, 5}, 12, 20);
    const auto lid = [&](double x, double top) {
        const BV_ENTITY_t body = block({120, 100, 10}, {x, 180, top});
        BV_BODY_boolean_2(body, BV_ENTITY_copy(hole), {.function = BV_subtract});
        return body;
    };
    const struct {
        const char *what, *component;
        BV_ENTITY_t body;
        const char* doubted;
    } plates[] = {
        {"longer", "lid", lid(223.7, 14), ""},
        {"a little thinner", "lid", lid(200, 13.6), ""},
        {"much thinner, so that the points hang above it", "lid", lid(200, 12.3), "jointmark mark pin spot"},
        {"shorter", "web", block({0, 36, 10}, {71.9, 44, 60}), ""},
        {"longer", "next", block({300, 0, 0}, {423.7, 200, 10}), ""},
    };
    for (const auto& [what, component, body, wanted] : plates) {
        std::filesystem::copy_file(dir / (std::string(component) + ".prt"), dir / "kept.prt");
        part(component, {body});
        EXPECT_EQ(doubted("welded.prt"), wanted) << component << ' ' << what;
        std::filesystem::rename(dir / "kept.prt", dir / (std::string(component) + ".prt"));
    }
}

TEST_F(Follow, WeldsAreDoubtedWhilePlatesAreGone) {
    const std::pair<std::string, std::string> plates[] = {
        {"lid", "jointmark mark pin plug spot"}, {"web", "fillet other"}, {"next", "groove"}};
    for (const auto& [component, wanted] : plates) {
        std::filesystem::rename(dir / (component + ".prt"), dir / "away");
        EXPECT_EQ(doubted("welded.prt"), wanted) << component;
        std::filesystem::rename(dir / "away", dir / (component + ".prt"));
    }
}

TEST_F(Follow, WeldsWhosePlateHasMovedAwayAreDoubted) {
    const struct {
        const char *component, *way, *doubted;
    } moves[] = {
        {"lid", "0, 0, 0", ""},
        {"lid", "0, 0, 0.4", ""},
        {"lid", "0, 0, 5.3", "jointmark mark pin plug spot"},
        {"lid", "0, 0, 47.1", "jointmark mark pin plug spot"},
        {"lid", "207.9, 0, 0", "jointmark mark pin plug spot"},
    };
    for (const auto& [component, way, wanted] : moves) {
        write("move.js", basics() + "var way = [" + way + "];" + R"(
            QVOpen.Assemblies.ComponentAssembly(part).MoveComponent(
                part.GetComponents()[["base", "web", "lid", "next", "rib"].indexOf(")" +
                             component + R"(")],
                {X: way[0], Y: way[1], Z: way[2]});)");
        const Outcome o = seam("run move.js welded.prt -o moved.prt");
        EXPECT_EQ(o.status, 0) << o.err;
        EXPECT_EQ(doubted("moved.prt"), wanted) << component << " by " << way;
    }
}
