// Scripts: what they can reach, how they fail, and how they are stopped.
#include "automation.h"
#include <csignal>
#include <sys/time.h>
using namespace test;

struct Script : Automation {};
static bool has(const std::string& text, const char* part) { return text.find(part) != text.npos; }

TEST_F(Script, ErrorsNameFileLineCodeAndCause) {
    // The line breaks put each error on the line its message names; a thrown text has no place, so
    // the script's name stands alone. forEach calls Fail with the item, its index and the list: 7
    // becomes the code and the rest is passed over. C++ exceptions arrive as 200, with their own
    // text for Fail(1) and a general one for the bare int of Fail(5).
    const std::pair<const char*, const char*> cases[] = {
        {"\nvar a = ;", "weld.js:2: SyntaxError: "},
        {"\n\nfoo.bar()", "weld.js:3: ReferenceError: identifier 'foo' undefined"},
        {"\nJSON.parse('{')", "weld.js:2: SyntaxError: "},
        {"function f() {\n QVOpen.Toy.WeldManager(QVOpen.find('')).CreateFilletBuilder(null).SetSeedface(null) }\nf()",
         "weld.js:2: error 671119: Seed Face is set automatically during selection."},
        {"\n[7].forEach(QVOpen.Toy.CustomManager.Fail)", "weld.js:2: error 7: Error 7"},
        {"QVOpen.Toy.CustomManager.Fail(1)", "weld.js:1: error 200: from the library"},
        {"QVOpen.Toy.CustomManager.Fail(5)", "weld.js:1: error 200: An unexpected error occurred"},
        {"QVOpen.Toy.CustomManager.Fail(1.5)",
         "weld.js:1: error 670156: Fail: \"how\" is of the wrong kind: expected whole number, not 1.5"},
        {"QVOpen.Toy.CustomManager.Fail()", "weld.js:1: error 670156: Fail: \"how\" is missing"},
        {"QVOpen.find('O9999')", "weld.js:1: error 670156: There is no object \"O9999\""},
        {"QVOpen.find('SPW1')",
         "weld.js:1: error 670156: There is no object \"SPW1\"; welds and bodies go by their O name"},
        {"QVOpen.Toy.WeldManager()", "weld.js:1: TypeError: QVOpen.Toy.WeldManager needs a part, such as QVOpen.find"},
        {"QVOpen.Toy.WeldManager(QVOpen.find('').GetBodies()[0])",
         "weld.js:1: TypeError: QVOpen.Toy.WeldManager needs a part, such as QVOpen.find"},
        {"new QVOpen.Toy.FilletBuilder()",
         "weld.js:1: TypeError: QVOpen.Toy.FilletBuilder needs an object; \"seam help"},
        {"throw 'enough'", "weld.js: enough"},
    };
    for (const auto& [source, message] : cases)
        EXPECT_EQ(failure(source).substr(0, std::string(message).size()), message);
    const std::string builder = "QVOpen.Toy.WeldManager(QVOpen.find('')).CreateFilletBuilder(null)";
    // Names in the wrong case, each with the hint it should bring. The search goes beyond the
    // object at hand: createfilletbuilder is asked of a builder and found on the manager that made
    // it.
    const std::pair<std::string, const char*> alike[] = {
        {"QVOpen.Toy.CustomManager.fail(1)", "Fail of QVOpen.Toy.CustomManager"},
        {builder + ".getCount()", "GetCount of QVOpen.Toy.FilletBuilder"},
        {builder + ".createfilletbuilder()", "CreateFilletBuilder of QVOpen.Toy.WeldManager"},
        {builder + ".GetFirstleg().getvalue()", "GetValue of QVOpen.Toy.Leg"},
        {builder + ".getvalue()", ""}, // no object of that class is there yet
        {"QVOpen.Toy.CustomManager.getCount()", ""},
        {"QVOpen.find('').getbodies()", "GetBodies of QVOpen.Part"},
    };
    for (const auto& [source, meant] : alike) {
        const std::string told = failure(source), words = "; did you mean ";
        const auto hint = told.find(words);
        // An empty expectation means that no hint may be given at all; otherwise the rest of the
        // message has to be the hint and its question mark.
        EXPECT_EQ(hint == told.npos ? "" : told.substr(hint + words.size()), *meant ? meant + std::string("?") : "");
    }
    // An arrow function is an error to this interpreter, and the message ends with what to write
    // instead.
    EXPECT_TRUE(failure("var a = [];\na.map(x => x)").ends_with("they have var and function()"));
}

TEST_F(Script, LongTextsAndListsThatClaimAnyLengthAreErrorsLikeOthers) {
    const std::string text(300'000, 'w');
    EXPECT_EQ(failure("throw '" + text + "'"), "weld.js: " + text);
    // The script writes its own stack here, with a name of 300,000 characters and a line number
    // too large for 32 bits. Looking for the place of the error has to get through both.
    const std::string stack = "var e = new Error('x'); e.stack = 'x\\n    at f (" + text + ":99999999999)'; throw e";
    EXPECT_TRUE(failure(stack).starts_with("weld.js: "));
    // The list holds one object but claims 4294967295, the greatest length an array can have. It
    // has to be refused without making room for that many.
    EXPECT_PRED2(has, failure("var l = [QVOpen.find('')]; l.length = 4294967295; QVOpen.Update.LogForDeletion(l)"),
                 "\"objects\" is of the wrong kind");
}

TEST_F(Script, PrintedCommandsHoldNamesAsTheyAre) {
    const JAM::ScriptOptions options{.command = {.program = "seam",
                                                 .part = "$(touch X).prt",
                                                 .part_as_it_was = "it's.prt",
                                                 .settings = {"--defaults", "a&b"}}};
    // Single quotes keep a shell from running $(...), expanding x* or splitting at spaces and &.
    // Plain words such as 7 go without.
    EXPECT_EQ(run("print(QVOpen.command('a.js', ['Rib 4 (left)', 'x*', 7]))", options),
              "seam run a.js '$(touch X).prt' 'Rib 4 (left)' 'x*' 7 -o '$(touch X).prt' --defaults "
              "'a&b'\n");
    // commandInstead puts part_as_it_was in the place of the part, while -o still names the part.
    // A quote within a name closes the quoting, stands escaped, and opens it again.
    EXPECT_EQ(run("print(QVOpen.commandInstead('a.js', ['W\\n1']))", options),
              "seam run a.js 'it'\\''s.prt' 'W\n1' -o '$(touch X).prt' --defaults 'a&b'\n");
    EXPECT_EQ(run("print(QVOpen.command('a.js', []))"), "seam run a.js\n");
}

TEST_F(Script, MayHaveAnyLength) {
    const int statements = 70'000; // of a number each, more than the interpreter takes at once
    std::string source = "var sum = 0;\n";
    for (int i = 1; i <= statements; ++i) {
        const std::string n = std::to_string(i);
        // Every thousandth statement is an if whose else begins a new line after the brace. Ending
        // a piece of the script at that brace would tear the two apart.
        source +=
            i % 1000 ? "sum += " + n + ".5;\n" : "if (sum > 0) {\n  sum += " + n + ".5;\n}\nelse {\n  sum = -1;\n}\n";
    }
    EXPECT_EQ(run(source + "print(sum);"), "2450070000\n");                                   // n (n + 1) / 2 + n / 2
    EXPECT_TRUE(failure(source + "foo.bar();").starts_with("weld.js:70352: ReferenceError")); // 1 + 70000 + 70 * 5 + 1
    // One function round all the statements can't be run piece by piece, so here the length is an
    // error, and the message says so.
    EXPECT_TRUE(failure("function all() {\n" + source + "}\nall();").ends_with("can't be as long as this one"));

    // The same lines do the same as in a short script.
    const std::string uses = R"(
  print(later(), typeof inner, /* function of('a comment') {} */ within(3) / 2 / 3);
  var text = "function quoted() {", set = /[/{"]\/{/.test("{/{"), f = function named() { return 7; };
  if (set)
    print(text, f());
  else
    print("never");
  later = function () { return "replaced"; };
  print(typeof last, last);
  if (set) /[({]/.test("{") && print("after a head");
  if (set) {} /[)}]/.test("}") && print("after a block");
)",
                      declares = R"(
    function later() { function inner() { return "declared }"; } return inner(); }
  print(later()); function within(n) { return n * 4; }
  for (var i = 0, last = 2; i < last; i++);
)";
    // later and within work before the line that declares them, while last exists but is undefined
    // until its loop runs. inner stays unknown outside later, and within(3) / 2 / 3 is 12 / 2 / 3
    // = 2. A slash after the head of an if or after a block begins a regular expression. The
    // function assigned to later outlasts the declaration further down, hence "replaced".
    const std::string told = "declared } undefined 2\nfunction quoted() { 7\n"
                             "undefined undefined\nafter a head\nafter a block\nreplaced\n";
    EXPECT_EQ(run(uses + declares), told);
    // With 70,000 statements in between, declarations at the end still have to take effect before
    // the first line runs.
    EXPECT_EQ(run(uses + source + declares), told);
}

TEST_F(Script, ReachesNothingButTheLanguageAndTheSystemsCommands) {
    // Names of the language are filtered out of the global object, so a global added by the host
    // shows up in this output until it is expected here.
    EXPECT_EQ(run(R"(
        var language = ("globalThis NaN Infinity undefined Object Function Array String Boolean Number Date RegExp Error " +
            "EvalError RangeError ReferenceError SyntaxError TypeError URIError Math JSON Proxy Reflect Symbol Buffer " +
            "ArrayBuffer DataView Int8Array Uint8Array Uint8ClampedArray Int16Array Uint16Array Int32Array Uint32Array " +
            "Float32Array Float64Array parseInt parseFloat TextEncoder TextDecoder eval isNaN isFinite decodeURI " +
            "decodeURIComponent encodeURI encodeURIComponent escape unescape language").split(" ");
        print(Object.getOwnPropertyNames(this).filter(function (n) { return language.indexOf(n) < 0; }));
        print(args[1]);)",
                  {.args = {"a", "Grüße 😀"}}),
              "print,args,QVOpen\nGrüße 😀\n");
}

TEST_F(Script, ValuesComeBackAsTheyWere) {
    // The length 8 is five letters, a space and two UTF-16 units for the emoji. A number given for
    // a text is turned into one. The comparisons with === need the same script object each time a
    // face comes back, whether from a list, a struct or a search by its identifier. A builder
    // prints as its class.
    EXPECT_EQ(run(R"(
        var b = QVOpen.Toy.WeldManager(QVOpen.find("")).CreateFilletBuilder(null), custom = QVOpen.Toy.CustomManager;
        b.SetTitle("Grüße 😀"); print(b.GetTitle(), b.GetTitle().length, b.GetTitle() === "Grüße 😀");
        b.SetTitle(0.197); print(b.GetTitle() === "0.197", QVOpen.ranges([1, 2, 3, "SPW4"]));
        b.SetSeedpoint({X: 1, Y: 2.5, Z: -0.1}); print(JSON.stringify(b.GetSeedpoint()));
        var s = custom.Sum([1, 2.5], "mm"); print(s.sum, s.units, s.points[0].Z);
        var faces = QVOpen.find("").GetBodies()[0].GetFaces();
        b.SetSeedfaces(faces); print(b.GetSeedfaces()[5] === faces[5], faces[0].GetEdges().length, faces[0].GetBody().GetEdges().length);
        var entry = custom.Log(faces[1])[0]; print(entry.Entity === faces[1], entry.LogMessage);
        print(b.GetSeedface(), b instanceof QVOpen.Toy.FilletBuilder, b instanceof QVOpen.TaggedObject);
        print(QVOpen.find(String(faces[2])) === faces[2], b);)"),
              "Grüße 😀 8 true\ntrue 1-3 SPW4\n{\"X\":1,\"Y\":2.5,\"Z\":-0.1}\n3.5 mm,mm 1\ntrue 4 12\ntrue it "
              "fails\nnull true true\n"
              "true [QVOpen.Toy.FilletBuilder]\n");
}

TEST_F(Script, PointsAreTakenAsTheyAreUsuallyWritten) {
    // Commas and the gaps between words divide numbers alike, so "1, 2" and ",3" make one point,
    // and no words make an empty list. Two commas in a row, a count that isn't a multiple of
    // three, and a word that isn't a number are errors that quote the words joined by spaces.
    EXPECT_EQ(run(R"(
        function tell(words) {
            try { print(QVOpen.points(words).map(function (p) { return [p.X, p.Y, p.Z].join(" "); }).join("; ")); }
            catch (e) { print(e); }
        }
        tell(["1,2.5,-3", "4", "5", "6e1"]); tell(["1, 2", ",3"]); tell([]);
        tell(["1,,3"]); tell(["1", "2"]); tell(["1,2,x"]);)"),
              "1 2.5 -3; 4 5 60\n1 2 3\n\n"
              "\"1,,3\" has to be three numbers for each point, written X,Y,Z\n"
              "\"1 2\" has to be three numbers for each point, written X,Y,Z\n"
              "\"1,2,x\" has to be three numbers for each point, written X,Y,Z\n");
}

TEST_F(Script, SizesAreTakenAsPeopleWriteThem) {
    // Numbers without a unit stay as they are and inches become millimetres: 1/2 in is 0.5 · 25.4
    // = 12.7. Without a least value a length has to be above 0; with one, that value itself is
    // allowed. Commas pass as thousands in 1,234,567, but 1,500 could be 1.5 or 1500, so the error
    // offers both.
    EXPECT_EQ(run(R"(
        function tell(read, text, least) {
            try { return read(text, "the leg", least); } catch (e) { return e; }
        }
        print(["5", "5/16", "1-1/4", "1 1/4", "1,234,567", "8 mm", "1/2 in", '2"'].map(function (t) { return tell(QVOpen.length, t); }));
        print(tell(QVOpen.number, "22-1/2"), tell(QVOpen.length, 0, 0), tell(QVOpen.length, -3, -4));
        print(tell(QVOpen.length, "0"));
        print(tell(QVOpen.number, "30 mm", 0));
        print(["1,5", "1,500 mm", "0,125"].map(function (t) { return /write .*/.exec(tell(QVOpen.length, t)); }).join("; "));)"),
              "5,0.3125,1.25,1.25,1234567,8,12.7,50.8\n22.5 0 -3\n"
              "the leg has to be a length above 0, not 0; 0.3125, 5/16 and 1-1/4 are lengths\n"
              "the leg has to be a number from 0 up, not 30 mm; 0.3125, 5/16 and 1-1/4 are numbers\n"
              "write 1.5; write 1.500 mm or 1500 mm; write 0.125\n");
}

TEST_F(Script, SortingKeepsTheOrderOfEqualItems) {
    // Equal keys have to keep their places in rising order. The second comparison answers true or
    // false, that is 1 or 0 and no negative number, and still has to sort. Without a comparison
    // items are ordered as texts, "1,2" before "10" before "9"; undefined follows, and the hole
    // goes last, so 4 is not in the list.
    EXPECT_EQ(run(R"(
        var list = [];
        for (var i = 0; i < 200; i++) list.push({key: i % 3, place: i});
        function misplaced(b, i) {
            var a = sorted[i - 1];
            return a && (a.key > b.key || (a.key === b.key && a.place > b.place));
        }
        var sorted = list.slice().sort(function (a, b) { return a.key - b.key; });
        print(sorted.length, sorted.filter(misplaced).length);
        sorted = list.slice().sort(function (a, b) { return a.key > b.key; }); // a common way to write it
        print(sorted.length, sorted.filter(misplaced).length);
        var gaps = [10, undefined, 9, , [1, 2]];
        print(gaps.sort() === gaps, JSON.stringify(gaps), 4 in gaps);)"),
              "200 0\n200 0\ntrue [[1,2],10,9,null,null] false\n");
    // 9000 separators of two characters, "a" and "1,2" make 18000 + 1 + 3 = 18004; with commas it
    // is 9004. Empty places and null add nothing, but null as separator is the word "null".
    EXPECT_EQ(run(R"(
        var many = new Array(9001); // more than are joined at once
        many[0] = 'a', many[5000] = null, many[8999] = [1, 2];
        print([many.join('xy').length, many.join().length, many.join().slice(-4), [,].join(), [1, 2].join(null)].join(' '));)"),
              "18004 9004 1,2,  1null2\n");
    // The place is that of the failing line within the comparison, not of the call to sort.
    EXPECT_EQ(failure("\n[2, 1].sort(function (a, b) {\n return a.length() - b; })").substr(0, 22),
              "weld.js:3: TypeError: ");
}

TEST_F(Script, OneThatDoesNotEndIsStoppedBetweenTwoCommands) {
    const JAM::ScriptOptions limits{.seconds = 0.1, .memory = 16 << 20};
    // Every case first commits a weld of leg 2 on six faces, whose volume is 2 · 2 / 2 · 6 = 12.
    // What follows may not change that, however it ends.
    const std::string builder =
        "var b = QVOpen.Toy.WeldManager(QVOpen.find('')).CreateFilletBuilder(null);"
        "b.SetSeedfaces(QVOpen.find('').GetBodies()[0].GetFaces()); b.GetFirstleg().SetValue(2);"
        "var weld = b.Commit(), custom = QVOpen.Toy.CustomManager;";
    // An empty message leaves open which limit is met first, time or memory. Neither catch nor
    // finally may hold up a stop. After the machine fault of Fail(2) the script may not go on, or
    // SetVolume(0) would show in the check below.
    const std::pair<const char*, const char*> cases[] = {
        {"while (true);", "too long"},
        {"while (true) try { while (true); } catch (e) {} finally { continue; }", "too long"},
        {"while (true) weld.SetVolume(12);", "too long"},
        {"/(x+x+)+y/.test('xxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxxx')", ""},
        {"function f() { f(); } f();", "callstack limit"},
        {"function f() { [1].forEach(f); } f();", "limit"},
        {"eval(new Array(100000).join('['))", ""},
        {"var a = []; while (true) a.push('text' + a.length);", ""},
        {"var a = 'x'; while (true) a += a;", ""},
        {"var a = new Array(4e5).join('x'), n = 0; while (true) (n++ + a).length;", "too long"}, // mostly copies texts
        {"custom.AddWeldJointHandler(function () { while (true); }); try { custom.CallBack(weld); } catch (e) {} while "
         "(true);",
         "too long"},
        {"custom.AddWeldJointHandler(function () { custom.CallBack(weld); }); custom.CallBack(weld);", "without end"},
        {"try { custom.Fail(2); } catch (e) {} weld.SetVolume(0);", "broke down"}, // a machine fault can't be caught
    };
    for (const auto& [source, message] : cases) {
        const std::string error = failure(builder + source, limits);
        EXPECT_TRUE(error.starts_with("weld.js") && error.find(message) != error.npos) << source << " -> " << error;
        // Run without the limits, this also shows that the next script works. Each case adds a
        // weld to the same part, so the last one is asked.
        EXPECT_EQ(
            run("var w = QVOpen.Toy.CustomManager.LocateWelds(QVOpen.find('')); print(w[w.length - 1].GetVolume());"),
            "12\n");
        // Scripts stopped within a callback must not leave a call marked as running.
        EXPECT_FALSE(JAM::JAM_is_in_ja_call());
    }
}

TEST_F(Script, ASignalHandlerStopsIt) {
    std::signal(SIGALRM, [](int) { JAM::stop_scripts(); });
    const itimerval again_and_again{{0, 50'000}, {0, 50'000}}, never{}; // the first may come before the script runs
    setitimer(ITIMER_REAL, &again_and_again, nullptr);
    EXPECT_EQ(failure("while (true);"), "weld.js: The script was stopped");
    // Turned off before the next script, which a later tick would stop as well.
    setitimer(ITIMER_REAL, &never, nullptr);
    EXPECT_EQ(run("print(1)"), "1\n");
}
