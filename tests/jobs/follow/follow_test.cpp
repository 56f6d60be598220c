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
