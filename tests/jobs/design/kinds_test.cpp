// The life of a design feature, for each kind of weld.
#include "tests/jobs/design/workset.h"

namespace {
struct Row {
    const char *kind, *made, *edited; // the class, the name without its number, and the properties
};
class EachKind : public Workset, public testing::WithParamInterface<Row> {};

const Row rows[] = {
    {"fillet", "", ""}, {"groove", "", ""}, {"butt", "", ""}, {"tjoint", "", ""}, {"plug", "", ""}, {"bead", "", ""}, {"fill", "", ""}, {"surface", "", ""}, {"pin", "", ""}, {"pad", "", ""},
    {"ResistanceSpot", "", ""}, {"ArcSpot", "", ""}, {"Clinch", "", ""}, {"Dollop", "", ""}, {"WeldNut", "", ""}, {"WeldStud", "", ""}, {"Custom1", "", ""}};
} // namespace

TEST_P(EachKind, IsMadeEditedDeletedUndoneRedoneSavedAndLoaded) {
    all_panels();
    const std::string made = GetParam().made + std::string("\n"), edited = GetParam().edited + std::string("\n");
    const std::string tools = "var kind = '" + std::string(GetParam().kind) + R"(';
        function say() { print(all().map(function (f) { return weldOf(f) ? told(f) : "no weld"; }).join(" | ")); })";
    EXPECT_EQ(job(tools + R"(
        [tops().plate, face("strake", 150, 150, 10), face("web", 50, 50, 35)].forEach(function (f) {
            f.SetUserAttribute("MOLD_FACE", "YES");
        });
        session.SetUndoMark(true, "make");
        var f = make(kind);
        say();
        session.SetUndoMark(true, "edit");
        finish(kinds[kind](weldOf(f)));
        say();
        session.SetUndoMark(true, "delete");
        remove([weldOf(all()[0])]);
        say();
        ["delete", "edit", "make"].forEach(function (mark) { session.UndoToMark(mark); say(); });
        session.Redo();
        say();
        session.Redo();)", "hull.prt", "--check 1"),
              made + edited + "\n" + edited + made + "\n" + made);
    EXPECT_EQ(job(tools + "say(); remove([weldOf(all()[0])]);"), edited);
    EXPECT_EQ(job(tools + "say();"), "\n");
}
INSTANTIATE_TEST_SUITE_P(Design, EachKind, testing::ValuesIn(rows), [](const auto& row) { return row.param.kind; });
