// Tables, templates, settings and part files with random damage: each is read as far as it makes sense, or refused with
// an error, and the part stays as it was.
#include "host/om/database.h"
#include "host/om/sealed.h"
#include "tests/jobs/every_kind.h"
#include "tests/jobs/mishaps/setting.h"
#include <random>
#include <regex>

namespace {
// Applies one to three damages in turn, each to the result of the one before. The engine's
// sequence is fixed by the standard and no distribution is used, so a seed gives the same damage
// again when a failure has to be repeated.
std::string damaged(std::string text, unsigned seed) {
    std::mt19937 random(seed);
    // A cut at 0 can leave an empty text while more damage is due; the test for 0 avoids a
    // division by zero then.
    const auto below = [&](std::size_t n) { return n ? random() % n : 0; };
    const char* const odd[] = {
        "\"", "-1", "1e308", "nan", "", ",,,", ";", "\n", "\r", "\xff\xfe", "99999999999999999999"};
    for (std::size_t n = 1 + below(3); n > 0; --n) {
        const std::size_t at = below(text.size()), length = below(text.size() - at);
        switch (below(5)) {
        case 0:
            text.resize(at);
            break;
        case 1:
            text.erase(at, length % 40);
            break;
        case 2:
            text.insert(at, text.substr(below(text.size()), length % 400));
            break;
        case 3: // a number or word
            // Replaces from at up to the next separator: in "a,12,b" a start at 2 takes out 12, at
            // 3 only the 2, and on a separator nothing, so that the odd text is just put in.
            // Without a separator it goes to the end.
            text.replace(at, std::min(text.find_first_of(",; \n\"", at), text.size()) - at, odd[below(std::size(odd))]);
            break;
        case 4:
            if (!text.empty()) text[at] = static_cast<char>(random());
        }
    }
    return text;
}

// The tables of a part file, which can be changed.
void open(KYR::OM::Database& db, const std::string& file) {
    const std::string image = KYR::OM::unsealed(file);
    // SQLite frees this buffer on closing and may enlarge it, as the two flags below say, so it
    // has to come from SQLite's own allocator.
    auto* const copy = static_cast<unsigned char*>(sqlite3_malloc64(image.size()));
    std::ranges::copy(image, copy);
    const auto size = static_cast<sqlite3_int64>(image.size());
    sqlite3_deserialize(db.get(), "main", copy, size, size,
                        SQLITE_DESERIALIZE_FREEONCLOSE | SQLITE_DESERIALIZE_RESIZEABLE);
}

// A part file with another value in it, or a reference to another object or to none, whose seal is right again.
std::string with_wrong_value(const std::string& file, unsigned seed) {
    using namespace KYR::OM;
    std::mt19937 random(seed);
    const auto any_of = [&](const auto& all) { return all[random() % std::size(all)]; };
    Database db;
    open(db, file);
    std::vector<std::uint32_t> objects;
    for (Statement s(db, "SELECT tag FROM object"); s.next();) objects.push_back(s.number(0));
    std::vector<std::string> tables;
    for (Statement s(db, "SELECT name FROM sqlite_master WHERE name LIKE '::%'"); s.next();)
        tables.push_back(s.text(0));
    // A number that is the tag of an object becomes the tag of some object half of the time;
    // otherwise it becomes 0, 1, its neighbour or an extreme of 32 bits. n + 1 wraps to 0 after
    // 0xffffffff.
    const auto another = [&](std::uint32_t n) -> std::uint32_t {
        if (std::ranges::count(objects, n) && random() % 2) return any_of(objects);
        return any_of(std::array{0u, 1u, n + 1, 0x7fffffffu, 0x80000000u, 0xffffffffu});
    };
    // Goes on until one value has been changed: empty tables, tables with a single column, nulls
    // and lists under 4 bytes lead to another try.
    for (;;) {
        const std::string table = '"' + any_of(tables) + '"';
        Statement rows(db, "SELECT count(*) FROM " + table);
        if (!rows.next() || !rows.integer(0)) continue;
        Statement row(db, "SELECT * FROM " + table + " LIMIT 1 OFFSET " + std::to_string(random() % rows.number(0)));
        if (!row.next() || row.columns() < 2) continue;
        // Column 0 names the object and serves to find the row again in the update, so it is left
        // alone: with 4 columns this gives 1 to 3.
        const int column = 1 + static_cast<int>(random() % static_cast<unsigned>(row.columns() - 1));
        Value value = row.value(column);
        // Goes through 32 bits and back to a signed number, so 0xffffffff is stored as -1.
        if (auto* number = std::get_if<std::int64_t>(&value))
            *number = static_cast<std::int32_t>(another(static_cast<std::uint32_t>(*number)));
        else if (auto* real = std::get_if<double>(&value))
            *real = any_of(std::array{0., -*real, 1e-300, 1e300, *real * 1.001});
        else if (auto* text = std::get_if<std::string>(&value))
            *text = any_of(std::array{std::string(), *text + *text, std::string("-1"), std::string("nan")});
        else if (auto* list = std::get_if<Bytes>(&value); list && list->data.size() >= 4) {
            // Lists are changed by whole entries of 4 bytes: 12 bytes give an offset of 0, 4 or 8.
            // The first entry can be the list's own count.
            const std::size_t at = 4 * (random() % (list->data.size() / 4));
            std::uint32_t n = 0;
            std::memcpy(&n, &list->data[at], sizeof n);
            n = another(n);
            std::memcpy(&list->data[at], &n, sizeof n);
        } else
            continue;
        // Names such as "1 m_values" contain blanks and need the quotes.
        Statement change(db, "UPDATE " + table + " SET \"" + row.name(column) + "\" = ? WHERE object = ?");
        const Value object = row.integer(0);
        change.bind(0, value);
        change.bind(1, object);
        change.run();
        return sealed(db.image());
    }
}
} // namespace

// By hand over thousands: SEAM_SEED=1 SEAM_SCRIPTS=1000
TEST_F(EveryKind, SurvivesDamagedFiles) {
    welded("");
    // The program is to work from this folder. What stays whole is linked and what gets damaged is
    // copied, so that no damage goes through a link into the source tree.
    std::filesystem::create_directory_symlink(in_tree("app"), dir / "app");
    std::filesystem::create_directories(dir / "samples");
    std::filesystem::create_symlink(in_build("samples/libseamjointtest.so"), dir / "samples/libseamjointtest.so");
    const std::string tables = "app/example/advisor/";
    for (const char* table : {"materials.csv", "resistances.csv", "schedules.csv", "spacings.csv"})
        write(table, read(in_tree(tables + table)));
    // Turns "= app/example/advisor/materials.csv" into "= materials.csv"; otherwise the advisor
    // would read the whole tables instead of the damaged copies.
    write("defaults.txt", std::regex_replace(read(in_tree(tables + "defaults.txt")), std::regex("= " + tables), "= "));
    for (const char* rules : {"samples/fillet_example.txt", "samples/groove_example.txt"})
        write(rules, read(in_tree(rules)));
    write("columns.txt", "X_Pos;Length\nY_Pos;Width\nZ_Pos;Height\nWeld_Type;Type\nResistance Spot;RSW\n");
    seam("run app/scripts/attribute.js out.prt part MATERIAL MILD -o out.prt"); // which the advisor looks for
    seam("run app/scripts/export.js out.prt spots.csv spots");
    write("spots.csv", std::regex_replace(read("spots.csv"), std::regex(".*ARROW.*\n"), ""));

    const struct {
        std::string command;
        std::vector<const char*> files;
    } cases[] = {
        {"import.js yard.prt spots.csv --yes", {"spots.csv"}},
        {"export.js out.prt renamed.csv spots columns.txt", {"columns.txt"}},
        {"advisor.js out.prt report.xml --defaults defaults.txt",
         {"defaults.txt", "materials.csv", "resistances.csv", "schedules.csv", "spacings.csv"}},
        {"joints.js yard.prt --check 1", {"samples/fillet_example.txt", "samples/groove_example.txt"}},
        {"information.js out.prt brief", {"out.prt"}},
    };
    setenv("KYWELD_DIR", dir.string().c_str(), 1);
    const int first = setting("SEAM_SEED", 1), count = setting("SEAM_SCRIPTS", 2);
    for (const auto& [command, files] : cases) {
        const std::string line = "run app/scripts/" + command + " -o done.prt";
        // With whole files each command has to work without any error text, or the refusals below
        // would prove nothing.
        EXPECT_EQ(seam(line).err, "") << command;
        for (int seed = first; seed < first + count; ++seed) {
            // Seeds 1 and 2 damage materials.csv and resistances.csv of the advisor's five files;
            // the others take their turn with more seeds.
            const char* file = files[static_cast<std::size_t>(seed) % files.size()];
            const std::string whole = read(file);
            write(file, damaged(whole, static_cast<unsigned>(seed)));
            // Otherwise the file of an earlier run would pass for the result of this one.
            std::filesystem::remove(dir / "done.prt");
            const Outcome o = seam(line);
            // A refusal has to give some error text, and one with "error 65:" does not count; a
            // crash fails by its status.
            const bool told = !o.err.empty() && o.err.find("error 65:") == o.err.npos;
            EXPECT_TRUE(o.status == 0 || (o.status == 1 && told)) << file << ", seed " << seed << '\n' << o.err;
            EXPECT_EQ(std::filesystem::exists(dir / "done.prt"), o.status == 0) << file << ", seed " << seed;
            write(file, whole);
        }
    }
    unsetenv("KYWELD_DIR");
}

// The seal finds accidents, but anybody can make one.
TEST_F(EveryKind, SurvivesPartFilesWhoseObjectsAreMixedUp) {
    welded("");
    const std::string whole = read("out.prt"), scripts = in_tree("app/scripts/");
    const int first = setting("SEAM_SEED", 1), count = setting("SEAM_SCRIPTS", 4);
    for (int seed = first; seed < first + count; ++seed) {
        // Each seed starts from the same whole part, so that it can be repeated alone.
        write("mixed.prt", with_wrong_value(whole, static_cast<unsigned>(seed)));
        for (const std::string& command :
             {std::string("show mixed.prt"), "run " + scripts + "reconnect.js mixed.prt -o done.prt"}) {
            const Outcome o = seam(command);
            const bool told = !o.err.empty() && o.err.find("error 65:") == o.err.npos;
            EXPECT_TRUE(o.status == 0 || (o.status == 1 && told)) << command << ", seed " << seed << '\n' << o.err;
        }
    }
}

// What a feature has made is stored without its class.
TEST_F(EveryKind, MakesItsPointAnewWhereAnAlteredPartHasAFace) {
    using namespace KYR::OM;
    welded("");
    Database db;
    open(db, read("out.prt"));
    const auto objects_of = [&](const std::string& kind) {
        std::vector<std::uint32_t> tags;
        for (Statement s(db, "SELECT tag FROM object WHERE class = (SELECT id FROM class WHERE name = '" + kind + "')");
             s.next();)
            tags.push_back(s.number(0));
        return tags;
    };
    const auto faces = objects_of("KYR::FREF"), points = objects_of("KYR::POINT");
    int changed = 0;
    for (const std::uint32_t made : objects_of("KYR::DiedesGenericOutputTag")) {
        const std::string table = "\"::KYR::DiedesGenericOutputTag\"", own = " WHERE object = " + std::to_string(made);
        Statement row(db, "SELECT \"1 m_values\" FROM " + table + own);
        if (!row.next()) continue;
        Value value = row.value(0);
        std::uint32_t first = 0;
        auto& data = std::get<Bytes>(value).data; // their number, and then they
        if (data.size() >= 8) std::memcpy(&first, &data[4], sizeof first);
        if (!std::ranges::count(points, first)) continue;
        // Only the first tag is exchanged; the count before it stays. at() throws if there are no
        // faces.
        std::memcpy(&data[4], &faces.at(0), sizeof first);
        Statement change(db, "UPDATE " + table + " SET \"1 m_values\" = ?" + own);
        change.bind(0, value);
        change.run();
        ++changed;
    }
    EXPECT_GE(changed, 3); // two marks and a jointmark
    write("mixed.prt", sealed(db.image()));
    EXPECT_EQ(seam("show mixed.prt").status, 0);
    write("delete.js", "QVOpen.Update.LogForDeletion([QVOpen.find('').GetBodies()[0]]);");
    EXPECT_EQ(seam("run delete.js mixed.prt -o changed.prt").status, 0);
    // The point would stand between the two blanks, so a hit is a mark that is listed without one.
    for (const char* without_point : {"Resistance Spot  axis", "Jointmark  axis"})
        EXPECT_EQ(listing("changed.prt").find(without_point), std::string::npos);
}

TEST_F(EveryKind, IsNotOpenedWithAnEndlessLength) {
    welded("");
    KYR::OM::Database db;
    open(db, read("out.prt"));
    // SQLite reads 9e999 as infinity. The formula stays 5 and the new seal is right, so loading
    // has to notice it from the value itself.
    db.run("UPDATE \"::KYR::EXP_expression\" SET \"3 m_value\" = 9e999 WHERE \"2 m_formula\" = '5'");
    write("endless.prt", KYR::OM::sealed(db.image()));
    EXPECT_NE(seam("show endless.prt").err.find(" = 5 was altered"), std::string::npos);
}
