// Descriptions: the names that follow from them, C callers, errors, defaults, properties by name, and every class there
// is.
#include "automation.h"
#include "host/jam/callback.h"
#include "host/jam/property.h"
#include "host/jam/test_print.h"
#include "host/system/memory.h"
#include <sanitizer/lsan_interface.h>
using namespace test;
using JAM::Tag;
using JAM::Value;

namespace {
// Tests the described classes through the ways in that callers have: exported C functions,
// journalled calls, scripts and properties by name. Classes adds short cuts to the fixture for
// making toy builders and reading their properties. EveryClass goes further and walks the registry
// of classes, with a second library loaded, so that a newly described class is tested without a
// test of its own. Both rest on declare(), which is called on a class before its members are
// walked there.
struct Classes : Automation {
    // Goes through journalled, so an object made here also shows up in a running journal. The
    // method must return a tag, else std::get throws.
    static tag_t make(const char* cls, tag_t receiver, const char* method, JAM::Values args = {}) {
        return std::get<Tag>(JAM::journalled(cls, Tag{receiver}, method, std::move(args))).tag;
    }
    // Zero edits nothing and makes a new builder; the tag of a weld opens that weld for editing.
    tag_t make_builder(tag_t edited = 0) {
        return make("QVOpen.Toy.WeldManager", part, "CreateFilletBuilder", {Tag{edited}});
    }
    // value() throws for an unknown name, so a misspelt property ends the test instead of
    // comparing as empty.
    static Value get(tag_t t, std::string_view name) { return Property::GetProperty(t, name).value().value; }
};
std::string steps_of(const std::function<void()>& f) {
    std::string out;
    JAM::observer = [&](const std::string& s) {
        // Steps beginning with "note" are cut at their first space: what follows varies with the
        // place in the code and could not be compared. Other steps stay whole.
        out += s.substr(0, s.starts_with("note") ? s.find(' ') : s.npos) + "; ";
    };
    f();
    // The observer holds a reference to out and must be gone before this function returns.
    JAM::observer = nullptr;
    return out;
}
} // namespace

TEST_F(Classes, NamesFollowFromOneLineForEachMember) {
    std::string names;
    for (const auto& m : JAM::find_class("QVOpen.Toy.FilletBuilder")->members) {
        JAM::find_class("QVOpen.Toy.FilletBuilder")->declare();
        // The last argument of a property's function is its value, so its names in the journal and
        // in the print stand for the property's.
        names += m->symbol + " " + m->script_name() + " " + m->args.back().journal + " " + m->print + "\n";
        // A description alone is not enough: C callers need the symbol in the library as well.
        EXPECT_TRUE(module->symbol(m->symbol.c_str())) << m->symbol;
    }
    // Each line reads symbol, script name, journal name, print name. AssignWeldPMI becomes
    // GetAssignweldpmi in scripts, as only the first letter keeps its capital. ContourType and
    // SeedPoint have a journal name of their own that does not follow from the member's.
    for (const char* line : {"XJA_TOY_BUILDER_get_AssignWeldPMI GetAssignweldpmi assignweldpmi assignWeldPMI\n",
                             "XJA_TOY_BUILDER_set_ContourType SetContourtype contour contour\n",
                             "XJA_TOY_BUILDER_get_SeedPoint GetSeedpoint seedPoint1 seed_point_1\n",
                             "XJA_TOY_BUILDER_get_count GetCount count count\n",
                             "X22JA_TOY_BUILDER_AreAttributesDefault AreAttributesDefault isdefault \n",
                             "X23JA_TOY_BUILDER_AreAttributesDefault_enum AreattributesdefaultEnum isdefault \n"})
        EXPECT_NE(names.find(line), names.npos) << line << "in\n" << names;
}

TEST_F(Classes, ExportedFunctionsTakeAndGiveCValues) {
    const auto create = exported<int(tag_t, void*, void*)>("XJA_TOY_MANAGER_create_fillet_builder");
    // The missing part is reported even though there is nowhere to put the result.
    EXPECT_EQ(create(0, nullptr, nullptr), Fault::no_part);
    void* b = nullptr;
    ASSERT_EQ(create(part, nullptr, &b), 0);

    exported<int(void*, bool)>("XJA_TOY_BUILDER_set_AssignWeldPMI")(b, true);
    exported<int(void*, double)>("XJA_TOY_BUILDER_set_FaceGapDistance")(b, 0.5);
    exported<int(void*, const char*)>("XJA_TOY_BUILDER_set_Title")(b, "seam");
    // The temporary array lives until the end of the whole call, long enough for the setter to
    // read the point.
    exported<int(void*, const Point3*)>("XJA_TOY_BUILDER_set_SeedPoint")(b, std::array{Point3{7, 8, 9}}.data());
    exported<int(void*, int)>("XJA_TOY_BUILDER_set_ContourType")(b, 5);
    bool pmi = false;
    double gap = 0;
    char* title = nullptr;
    Point3 seed;
    int contour = 0;
    exported<int(void*, bool*)>("XJA_TOY_BUILDER_get_AssignWeldPMI")(b, &pmi);
    exported<int(void*, double*)>("XJA_TOY_BUILDER_get_FaceGapDistance")(b, &gap);
    exported<int(void*, char**)>("XJA_TOY_BUILDER_get_Title")(b, &title);
    exported<int(void*, Point3*)>("XJA_TOY_BUILDER_get_SeedPoint")(b, &seed);
    exported<int(void*, int*)>("XJA_TOY_BUILDER_get_ContourType")(b, &contour);
    EXPECT_TRUE(pmi && gap == 0.5 && seed == (Point3{7, 8, 9}) && contour == 5);
    EXPECT_STREQ(title, "seam");
    // The getter hands out memory that the caller has to release with SM_free.
    SM_free(title);

    const double values[] = {1, 2.5};
    double sum = 0;
    int units = 0, points = 0;
    char** unit = nullptr;
    Point3* point = nullptr;
    const auto add =
        exported<int(int, const double*, const char*, double*, int*, char***, int*, Point3**)>("XJA_TOY_CUSTOM_sum");
    // 1 + 2.5 = 3.5 comes back as the sum and as x of the single point; the unit is given once for
    // each of the two values.
    EXPECT_EQ(add(2, values, "mm", &sum, &units, &unit, &points, &point), 0);
    EXPECT_TRUE(sum == 3.5 && units == 2 && points == 1 && point->x == 3.5);
    EXPECT_STREQ(unit[1], "mm");
    // Each string is an allocation of its own and goes before the array that holds the pointers.
    for (int i = 0; i < units; ++i) SM_free(unit[i]);
    SM_free(unit);
    SM_free(point);
    struct LogInfo {
        tag_t entity;
        const char* message;
    }* log = nullptr;
    int entries = 0;
    EXPECT_EQ(exported<int(tag_t, int*, LogInfo**)>("XJA_TOY_CUSTOM_log")(part, &entries, &log), 0);
    EXPECT_TRUE(entries == 1 && log->entity == part);
    EXPECT_STREQ(log->message, "it fails");
    // The message inside the entry is freed first, since its pointer is lost with the array.
    SM_free(const_cast<char*>(log->message));
    SM_free(log);

    // Static, because a lambda passed as a plain C function pointer cannot capture a local.
    static tag_t seen = 0;
    int id = 0;
    exported<int(void (*)(tag_t), int*)>("XJA_TOY_CUSTOM_add_weld_joint_handler")([](tag_t t) { seen = t; }, &id);
    exported<int(tag_t)>("XJA_TOY_CUSTOM_call_back")(body);
    EXPECT_TRUE(id == 7 && seen == body);
}

TEST_F(Classes, EveryErrorEndsAsACodeAndTheCallIsClosed) {
#ifdef __SANITIZE_ADDRESS__
    __lsan_disable(); // a machine fault leaves behind what the call had allocated
#endif
    const auto fail = exported<int(int)>("XJA_TOY_CUSTOM_fail");
    // These steps are the same however the call ends; the cases hold only what comes after them.
    const std::string begin = "start_call Fail; this_implicit; in how; end_of_arguments; ";
    // Each case is the argument, the code returned and the closing steps. A code that the method
    // returns itself (9) passes straight through, with nothing noted or reported. Cases 1, 3 and 4
    // are noted and marked as handled, but 4 is not reported.
    const std::pair<int, std::pair<int, const char*>> cases[] = {
        {9, {9, "end_call 9; "}},
        {1, {200, "note_location; report; mark_handled; end_call 200; "}},
        {3, {66, "note_location; report; mark_handled; end_call 66; "}},
        {4, {65, "note_location; mark_handled; end_call 65; "}},
        {2, {65, ""}}, // a machine fault
    };
    for (const auto& [how, expected] : cases) {
        int code = 0;
        EXPECT_EQ(steps_of([&] { code = fail(how); }), begin + expected.second);
        EXPECT_EQ(code, expected.first);
        // This holds after the machine fault too, where no closing step was seen; a call left open
        // would spoil the next case.
        EXPECT_FALSE(JAM::JAM_is_in_ja_call());
    }
    // With the hook answering true for 66, the journalled call throws to its C++ caller, and the
    // exported function returns 65 where it returned 66 above.
    JAM::JAM_had_exception = [](int code) { return code == 66; };
    EXPECT_THROW(JAM::journalled("QVOpen.Toy.CustomManager", {}, "Fail", {3}), Error::Exception);
    EXPECT_EQ(fail(3), 65);
    // The hook is global and would change the tests that follow.
    JAM::JAM_had_exception = nullptr;
    // A null object is answered with a code, not with a crash.
    EXPECT_EQ(exported<int(void*, int)>("XJA_TOY_BUILDER_set_count")(nullptr, 1), 68);
}

TEST_F(Classes, NewBuildersGetDefaultsInTheUnitsOfTheirPart) {
    // The leg is an object of its own, so its number takes two reads: FirstLeg gives the tag, and
    // Value is read from that.
    const auto leg = [&](tag_t builder) { return get(std::get<Tag>(get(builder, "FirstLeg")).tag, "Value"); };
    std::ostringstream journal;
    JAM::journal_start(journal);
    const tag_t metric = make_builder();
    JAM::journal_stop();
    const std::string text = journal.str();
    // A default that wrote a line of its own to the journal would break this count.
    EXPECT_EQ(std::count(text.begin(), text.end(), '\n'), 3) << text;
    EXPECT_EQ(leg(metric), Value(6.25));
    EXPECT_EQ(get(metric, "ContourType"), Value(5));
    // Initializing must be over by the time the caller gets the builder.
    EXPECT_EQ(get(metric, "Initializing"), Value(false));

    Property::SetProperty(metric, "SeedFaces", JAM::Values{Tag{body}});
    const tag_t weld = make("QVOpen.Toy.FilletBuilder", metric, "Commit");
    // Were the defaults applied here too, the leg would be 6.25.
    EXPECT_EQ(leg(make_builder(weld)), Value(1.0)); // what is edited keeps its values

    // make_part also changes the part that make_builder works on, so the next builder belongs to
    // the inch part.
    make_part("inch.prt", 1);
    EXPECT_EQ(leg(make_builder()), Value(0.25));
    // With no part shown, 0.25 shows that the units come from the part the builder is made in.
    CONTEXT_set_root_part_quiet(0);
    EXPECT_EQ(leg(make_builder()), Value(0.25)); // whatever is shown
}

TEST_F(Classes, PropertiesAnswerToTheirNames) {
    const tag_t b = make_builder();
    EXPECT_EQ(Property::SetProperty(b, "assign_weld_p_m_i", false), 0);
    // Upper and lower case and underscores make no difference to a property's name.
    for (const char* name : {"AssignWeldPMI", "assignweldpmi", "ASSIGN_WELD_P_M_I"})
        EXPECT_EQ(get(b, name), Value(false));
    EXPECT_EQ(Property::SetProperty(b, "name", std::string("B1")), 0); // of a class above
    EXPECT_EQ(get(b, "Name"), Value(std::string("B1")));
    // Setting a read-only property returns 0, so a caller cannot tell from the code that the value
    // stayed as it was.
    EXPECT_EQ(Property::SetProperty(b, "Initializing", true), 0); // only read: nothing happens
    EXPECT_EQ(get(b, "Initializing"), Value(false));
    // Hyphens are not skipped as underscores are, and a name has to match in full.
    for (const char* name : {"Uparameter", "assign-weld", "Nothing"})
        EXPECT_FALSE(Property::GetProperty(b, name)) << name;
    // An unknown name comes back as a code, while a setter that fails, as below, throws.
    EXPECT_EQ(Property::SetProperty(b, "Nothing", 1), Fault::wrong_argument);
    EXPECT_EQ(Property::GetProperties(b).front().first, "AssignWeldPMI");
    // The list can be had from a class name alone, without an object, and is equally long.
    EXPECT_EQ(Property::GetProperties("QVOpen.Toy.FilletBuilder").size(), Property::GetProperties(b).size());
    try {
        Property::SetProperty(b, "SeedFace", Tag{body});
        // Reached only if the setter did not throw.
        FAIL();
    } catch (const Error::Exception& e) {
        EXPECT_EQ(e.askCode(), Fault::seed_face_is_automatic);
        EXPECT_STREQ(e.what(), "prop err");
    }
}

TEST_F(Classes, AModuleCanGoAndComeBack) {
    const std::string script = "print(typeof QVOpen.Toy, typeof QVOpen.Body);";
    EXPECT_EQ(run(script), "object function\n");
    // Unloading must take the toy classes out of the registry and out of scripts, while
    // QVOpen.Body stays. Loading again has to register them afresh.
    module.reset();
    EXPECT_EQ(JAM::find_class("QVOpen.Toy.FilletBuilder"), nullptr);
    EXPECT_EQ(run(script), "undefined function\n");
    module = std::make_unique<LDR_Module>(in_build("libhost_jam_tests_module.so"));
    EXPECT_EQ(run(script), "object function\n");
}

// ---- every class that any library describes -----------------------------------------------------------------------

namespace {
// Objects of the part, and a builder from every method that makes one without further ado.
struct EveryClass : Classes {
    std::unique_ptr<LDR_Module> seam;
    void SetUp() override {
        // Loaded before the part is made, so that its classes are in the registry when the tests
        // walk it.
        seam = std::make_unique<LDR_Module>(System::LocateLibrary("libseam"));
        Classes::SetUp();
        // Puts a point, a direction and a plane into the part, so that make_all finds objects that
        // no builder method would give.
        run(R"(var p = QVOpen.find(""), at = {X: 1, Y: 2, Z: 3}, edges = p.GetBodies()[0].GetFaces()[0].GetEdges();
               QVOpen.PointCollection(p).CreatePoint(at);
               QVOpen.DirectionCollection(p).CreateDirection(at, at);
               QVOpen.PlaneCollection(p).CreatePlane(at, at);)");
    }
    static Value nothing(const JAM::Type& t) {
        // Asked before the kind, because an array of doubles needs an empty list and not 0.0.
        if (t.array) return JAM::Values{};
        switch (t.kind) {
        case JAM::Kind::Int:
        case JAM::Kind::Enum:
            return 0;
        case JAM::Kind::Double:
            return 0.0;
        case JAM::Kind::Logical:
            return false;
        case JAM::Kind::String:
            return std::string();
        // Kinds without a neutral value, such as objects, get an empty Value.
        default:
            return {};
        }
    }
    std::vector<tag_t> make_all() const {
        std::vector<tag_t> out;
        for (JAM::Class* c : JAM::all_classes()) {
            c->declare();
            for (const auto& m : c->members) {
                // A method counts as a maker when its last argument names a described class that
                // has an init; the other conditions keep out properties and methods not called on
                // a tag.
                const JAM::Class* made = m->args.empty() ? nullptr : JAM::find_class(m->args.back().type.name);
                if (m->op != JAM::Op::method || m->receiver != JAM::Receiver::tag || !made ||
                    made->init == JAM::Init::none)
                    continue;
                JAM::Values args;
                // Inputs get neutral values, while outputs stay empty for invoke to fill.
                for (const auto& a : m->args) args.push_back(a.dir == JAM::Dir::in ? nothing(a.type) : Value{});
                // The part is the receiver whatever class the method belongs to. A method that
                // returns a fault for such bare arguments is passed over.
                if (JAM::invoke(*m, Tag{part}, args) == 0) out.push_back(std::get<Tag>(args.back()).tag);
            }
        }
        // Objects already in the part join the list if their class is described.
        for (const OM::Object* o : OM::objects_of(part, OM::TaggedObject::ThisClass()))
            if (JAM::class_of(o->ask_tag())) out.push_back(o->ask_tag());
        return out;
    }
};
} // namespace

TEST_F(EveryClass, CanBePrintedReadAndWrittenBack) {
    const std::vector<tag_t> objects = make_all();
    // Guards against a pass over an almost empty list, which would prove nothing.
    EXPECT_GT(objects.size(), 8u);
    JAM::Autotest::m_subobjectNesting = 1;
    for (const tag_t t : objects) {
        const std::string cls = JAM::class_of(t)->name;
        std::ostringstream out;
        JAM::JAM_test_set_output(out);
        JAM::test_print(t, "it");
        EXPECT_EQ(out.str().find("<error"), std::string::npos) << cls << "\n" << out.str();

        // Each property is read, written back unchanged and read again; a getter and setter that
        // disagree, say on units, show up as a changed value.
        const auto before = Property::GetProperties(t);
        // The try stands inside the loop, so one refused property does not keep the rest from
        // being written.
        for (const auto& [name, value] : before) try {
                Property::SetProperty(t, name, value.value);
            } catch (const Error::Exception& e) {
                EXPECT_EQ(e.askCode(), Fault::seed_face_is_automatic)
                    << cls << "." << name; // a property that is not set any more
            }
        const auto after = Property::GetProperties(t);
        // Has to stop the test, since the loop below indexes after by the length of before.
        ASSERT_EQ(after.size(), before.size());
        for (std::size_t i = 0; i < before.size(); ++i)
            EXPECT_EQ(after[i].second.value, before[i].second.value) << cls << "." << before[i].first;
    }
}

TEST_F(EveryClass, NamesOnlyWhatExists) {
    for (JAM::Class* c : JAM::all_classes()) {
        EXPECT_TRUE(c->super.empty() || JAM::find_class(c->super)) << c->name << " on " << c->super;
        std::set<std::string> names;
        c->declare();
        for (const auto& m : c->members) {
            // insert reports false for a name already there, which in a script would make one
            // member hide the other.
            EXPECT_TRUE(names.insert(m->script_name()).second) << c->name << " has two members " << m->script_name();
            for (const auto& a : m->args)
                EXPECT_TRUE(m->op != JAM::Op::method || !a.journal.empty())
                    << c->name << "." << m->name << ": a nameless argument";
        }
        for (const auto& d : c->defaults) {
            // A default may reach into a subobject: FirstLeg.Value is checked as FirstLeg. Without
            // a dot, strcspn gives the full length and the whole name is used.
            const std::string name(d.name, std::strcspn(d.name, "."));
            const auto all = Property::GetProperties(c->name);
            EXPECT_TRUE(std::any_of(all.begin(), all.end(), [&](const auto& p) { return p.first == name; }))
                << c->name << ": " << d.name;
        }
    }
}
