// Reads the rows of an import file into entries. Columns are found by their names, whatever the case.
#include "weld/tools/exchange/import_file.h"
#include "host/part/unit.h"
#include "host/system/csv.h"
#include "host/system/defaults.h"
#include "host/system/files.h"
#include "host/system/numbers.h"
#include "host/ui/messages.h"
#include "weld/base/characteristics/definitions.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/plates/faults.h"
#include "weld/base/terms/kind_titles.h"
#include "weld/base/terms/traits.h"
#include "weld/base/terms/work_place.h"
#include "weld/tools/exchange/axes.h"
#include "weld/tools/exchange/template_file.h"
#include "weld/tools/exchange/titles.h"
#include <fmt/printf.h>

namespace KYR::Weld::Exchange {
// Turns the text of a CSV file into entries and words the errors met on the way. ReadImportFile
// takes the first row that is not blank as titles, translates them through SiteNames and makes a
// Reader of them; later rows of data become a Line each, from which Read draws one Entry. An
// ImportError raised in Read costs only its row and joins the list of errors, while faults of the
// header or of mixed families end the reading. The Reader keeps state between rows: the columns
// chosen for a kind, and whether it has warned of missing axes.
static std::string error_text(int code, std::string_view message, const std::string& place) {
    std::string text = code == Fault::not_in_a_weld_set ? "The file has no column for the type" : ERROR_decode(code);
    if (!place.empty()) text += " (" + place + ')';
    if (message.starts_with('\n')) message.remove_prefix(1);
    return message.empty() ? text : text + ": " + std::string(message);
}
// The base is built before the member, so detail is still whole when error_text reads it and is
// moved away only afterwards.
ImportError::ImportError(int code, std::string detail, const std::string& place)
    : Exception(code, error_text(code, detail, place)), message(std::move(detail)) {}

// Needs at least one error, as it starts from the front. Of 30 errors it lists 25 and ends with
// "and 5 more".
static std::string text_of(const ImportErrors& errors) {
    constexpr std::size_t most = 25; // a column of the wrong kind spoils every row
    std::string text = errors.front().what();
    for (std::size_t i = 1; i < std::min(errors.size(), most); ++i) text += std::string("\n") + errors[i].what();
    return errors.size() > most ? text + fmt::format("\nand {} more", errors.size() - most) : text;
}
// Code and message are those of the first error; only the text tells of the others.
ImportError::ImportError(const ImportErrors& errors)
    : Exception(errors.front().askCode(), text_of(errors)), message(errors.front().message) {}

std::string Entry::Label() const {
    return IsBlank(id) ? fmt::sprintf("at %g, %g, %g", position.x, position.y, position.z) : id;
}

// Adds one name to each list for every line with a replacement, so that equal places in standard
// and user belong together. Lines without a replacement, or a template that yields no lines, add
// nothing.
void SiteNames::AddTemplate(const std::string& path) {
    const Separator separator(std::string(STR_trim(PMAN_ask_string("Weld_TemplateSeparator"))));
    for (const std::string& line : ReadTemplateLines(path).value_or(Texts{}))
        if (const auto own = separator.Replacement(STR_trim(line))) {
            standard.push_back(separator.Title(STR_trim(line)));
            user.push_back(*own);
        }
}
// Ignores case, and the first pair that fits wins. The two lists are filled from separate
// attributes of the builder and may differ in length, so the shorter one sets the bound. A name
// without a pair comes back unchanged.
std::string SiteNames::Standard(const std::string& name) const {
    for (std::size_t i = 0; i < std::min(user.size(), standard.size()); ++i)
        if (!STR_compare_i(user[i], name)) return standard[i];
    return name;
}

namespace {
constexpr int no_type_column = Fault::not_in_a_weld_set; // the host has one code for both
// A vector no longer than this gives no direction and is treated as missing.
constexpr double no_length = 1e-10;
using Names = std::initializer_list<const char*>;
constexpr std::array<std::array<const char*, 2>, 3> position_titles{
    {{Title::x_pos, "X"}, {Title::y_pos, "Y"}, {Title::z_pos, "Z"}}};

// No structure reaches this far, in either unit; far beyond it the kernel makes bodies of any volume.
constexpr double largest_number = 1e9;

// ---- columns and rows ---------------------------------------------------------------------------------------------

class Header {
  public:
    explicit Header(Texts names) : titles(std::move(names)) {
        // Titles are filed in upper case, which makes the search ignore case. A title that occurs
        // twice keeps both of its columns.
        for (std::size_t i = 0; i < titles.size(); ++i) m_places.emplace(STR_make_uc(titles[i]), i);
    }
    std::vector<std::size_t> Places(Names names) const { // from left to right
        std::vector<std::size_t> places;
        for (const char* name : names)
            for (auto [at, end] = m_places.equal_range(STR_make_uc(name)); at != end; ++at)
                places.push_back(at->second);
        // The names were looked up one after the other; without sorting, the first and last cell
        // found would depend on the order of the names and not on the columns.
        std::ranges::sort(places);
        return places;
    }
    bool Has(Names names) const { return !Places(names).empty(); }
    const Texts titles;

  private:
    std::multimap<std::string, std::size_t> m_places;
};

// A value "UNUSED" is as good as none: an export writes it where another kind of weld has the column.
struct Line {
    const Header& header;
    const Texts& values;
    std::string place; // in the file, for messages

    // Cells beyond the end of a short row and unused ones drop out, but blank cells stay. An empty
    // result therefore means that no column applies, which Last tells apart from a blank cell.
    Texts All(Names names) const {
        Texts found;
        for (const std::size_t i : header.Places(names))
            if (i < values.size() && STR_compare_i(values[i], unused)) found.push_back(values[i]);
        return found;
    }
    std::string First(Names names) const { return All(names).empty() ? "" : All(names).front(); }
    // Returns nothing when no column applies, an empty text when the cells are all blank, and
    // otherwise the rightmost filled cell: with 5 under X_Pos and a blank under X further right,
    // it gives 5. First differs in that it takes the leftmost cell even if that is blank.
    std::optional<std::string> Last(Names names) const {
        const Texts all = All(names);
        if (all.empty()) return {};
        const auto filled = std::find_if_not(all.rbegin(), all.rend(), IsBlank);
        return filled == all.rend() ? "" : *filled;
    }
    std::string Text(Names names) const { return Last(names).value_or(""); }
    int Integer(Names names) const { return WrittenInteger(Text(names)); }
    double Length(const std::string& text, int fault = Fault::wrong_argument) const { // it may be followed by its unit
        return Checked(PART_read_length(text, PartAtWork()), text, fault);
    }
    double Length(Names names) const { return Length(Text(names)); }
    double Number(Names names) const { return Checked(WrittenNumber(Text(names)), Text(names), Fault::wrong_argument); }
    // A slip of the pen must not move or turn the weld. Spreadsheets leave out zeros.
    double Checked(std::optional<double> x, const std::string& text, int fault) const {
        // Tested before x, since a blank text may well have given no number. Here it stands for 0
        // and is no error.
        if (IsBlank(text) || text == null_attribute) return 0;
        if (!x) throw ImportError(fault, fmt::format("\"{}\" is no number", text), place);
        if (std::abs(*x) > largest_number) throw ImportError(fault, fmt::format("\"{}\" is too large", text), place);
        return *x;
    }
    bool Says(Names names, const char* word) const { return !STR_compare_i(Text(names), word); }
    // Needs a usable cell for each of the three components. Three blank cells read as 0, 0, 0,
    // which has no length, and so give no vector either.
    std::optional<Vector3> Vector(Names x, Names y, Names z) const {
        if (!Last(x) || !Last(y) || !Last(z)) return {};
        const Vector3 v{Number(x), Number(y), Number(z)};
        return length(v) > no_length ? std::optional(v) : std::nullopt;
    }
};

// Older exports put such a line before the rows of each kind.
bool is_keyword_line(const Texts& values) {
    // clang-format off
    static constexpr std::string_view keywords[] = {
        "SPOT_WELD", "WELD_SPOT", "SPOT_WELD_NON_ASSOCIATIVE", "ARC_SPOT_WELD", "ARC_SPOT_WELD_NON_ASSOCIATIVE", "CLINCH",
        "CLINCH_WELD", "DOLLOP", "DOLLOP_NON_ASSOCIATIVE", "DOLLOP_WELD_NON_ASSOCIATIVE", "DOLLOP_WELD", "SEAM_WELD",
        "SEAM_WELD_NON_ASSOCIATIVE", "BEAD", "BEAD_WELD", "BEAD_NON_ASSOCIATIVE", "GROOVE_WELD",
        "GROOVE_WELD_NON_ASSOCIATIVE", "FILLET_WELD", "FILLET_WELD_NON_ASSOCIATIVE", "EDGE_WELD",
        "EDGE_WELD_NON_ASSOCIATIVE", "PLUG_WELD", "PLUG_WELD_NON_ASSOCIATIVE", "SLOT_WELD", "SLOT_WELD_NON_ASSOCIATIVE",
        "TAPE_WELD", "TAPE_WELD_NON_ASSOCIATIVE", "NON_ASSOCIATIVE"};
    // clang-format on
    const auto first = std::ranges::find_if_not(values, &std::string::empty);
    // The first cell that is not empty decides. It must equal a keyword as a whole and in upper
    // case; a row of empty cells is no keyword line.
    return first != values.end() && std::ranges::count(keywords, *first);
}

// ---- the pieces of a row ------------------------------------------------------------------------------------------

Point3 position_of(const Line& line) {
    const auto coordinate = [&line](std::size_t axis) {
        const auto [title, short_title] = position_titles[axis];
        const std::optional<std::string> given = line.Last({title, short_title});
        // A missing column or an unused cell is refused, but a blank cell passes and reads as 0:
        // the cells 10, 20 and a blank give the point 10, 20, 0.
        if (!given) throw ImportError(Fault::row_without_position, {}, line.place);
        return line.Length(*given, Fault::row_without_position);
    };
    return {coordinate(0), coordinate(1), coordinate(2)};
}

// X and Z may come from either of two sets of titles, Y only from one. Any letter other than X and
// Y is answered with Z, and an axis that is incomplete or has no length gives nothing.
std::optional<Vector3> axis_of(const Line& l, char axis) {
    using namespace Title;
    if (axis == 'X') return l.Vector({weld_x_i, csys_x_i}, {weld_x_j, csys_x_j}, {weld_x_k, csys_x_k});
    if (axis == 'Y') return l.Vector({csys_y_i}, {csys_y_j}, {csys_y_k});
    return l.Vector({weld_i, csys_i}, {weld_j, csys_j}, {weld_k, csys_k});
}

Texts connected_parts_of(const Line& line) {
    const std::string site_title = PMAN_ask_string("Weld_ConnectedPartTitle");
    const auto part = [&](int n) -> std::optional<std::string> {
        const std::string usual = fmt::sprintf("%s %d", "CONNECTED PART", n),
                          own = fmt::sprintf("%s %d", site_title, n);
        if (!line.header.Has({usual.c_str(), own.c_str()})) return {};
        return line.First({usual.c_str(), own.c_str()});
    };
    const int count =
        WrittenInteger(line.First({"Number of sets of Connected Parts", Title::sheets_welded, Title::sheets}));
    Texts parts;
    // With a count above 0, blank parts are kept as empty texts, so that part 3 stays third. The
    // number of titles limits the loop, so a mistyped count of 1000000 cannot fill the list.
    for (int n = 1; n <= count && n <= std::ssize(line.header.titles); ++n) parts.push_back(part(n).value_or(""));
    // Without a count, the columns 1 to 4 are read up to the first that is missing, and blanks are
    // left out: A, blank, C gives A, C.
    for (int n = 1; count <= 0 && n <= 4 && part(n); ++n)
        if (!IsBlank(*part(n))) parts.push_back(*part(n));
    return parts;
}

void read_datum_options(const Line& l, ImportPointFeatureData& d) {
    using Axis = WeldJA::WeldDatumControlDirection;
    const auto is_on = [&l](const char* title) { return l.Integer({title}) == 1; };
    const std::array held{is_on(Title::control_i), is_on(Title::control_j), is_on(Title::control_k)};
    d.SetDatumPrincipalAxisX(held[0]);
    d.SetDatumPrincipalAxisY(held[1]);
    d.SetDatumPrincipalAxisZ(held[2]);
    for (int axis = 2; axis >= 0; --axis)
        if (held[axis]) {
            d.SetDatumRefDir2(d.GetDatumRefDir1());
            d.SetDatumRefDir1(Axis(axis));
        }
    if (l.Says({"CONTROL_DIRECTION"}, "USE_PLANE_NORMAL")) d.SetDatumControlMethod(DatumControlMethod::UseSectionPlane);
    d.SetDatumCustomType(DatumCustomType(l.Integer({Title::datum_custom_type})));
    d.SetDatumCreationDirection(DatumCreationDirection(l.Integer({Title::datum_creation_direction})));
    d.SetDatumSolidType(DatumSolidType(l.Integer({Title::datum_solid_type})));
    d.SetDatumGridSnapTolerance(l.Length({Title::datum_grid}));
    d.SetDatumPlaneHeight(l.Length({Title::datum_plane_height}));
    d.SetDatumPlaneWidth(l.Length({Title::datum_plane_width}));
    d.SetDatumDirectionLength(l.Length({Title::datum_direction_length}));
    d.SetDatumCreatePlane(is_on(Title::datum_create_plane));
    d.SetDatumCreateDirectionVector(is_on(Title::datum_create_vector));
    d.SetDatumCreatePointWithSolid(is_on(Title::datum_create_point));
    d.SetDatumProjectAlongDirection(is_on(Title::datum_project));
    d.SetDatumSnapPointToGrid(is_on(Title::datum_snap));
    d.SetDatumDerived(l.Text({derived_title}) == null_attribute);
    d.SetDatumPlaneNormal(l.Vector({"PLANE_NORMAL_X"}, {"PLANE_NORMAL_Y"}, {"PLANE_NORMAL_Z"}).value_or(Vector3{}));
    const auto axis = l.Vector({"AXIS_DIRECTION_X"}, {"AXIS_DIRECTION_Y"}, {"AXIS_DIRECTION_Z"});
    // Without an axis of its own, a datum takes the Z axis of the weld turned round. If that is
    // missing too, the vector stays zero, by which fault_of recognises a datum row without an
    // axis.
    d.SetDatumAxisDirection(axis ? *axis : -axis_of(l, 'Z').value_or(Vector3{})); // Z looks out of the sheet
}
void read_mark_options(const Line& l, ImportPointFeatureData& d) {
    const Names stamp{Title::time_stamp, "__PointmarkTimeStamp"},
        reverse{Title::reverse_z, "__PointmarkReverseZDirection"};
    d.SetAssociativity(l.Says({Title::output_type}, "Associative"));
    d.SetJointMarkSymbolID(l.Text({Title::symbol_id}));
    d.SetJointMarkMatrixIsLocked(l.Integer({Title::matrix_is_locked}));
    // Stamp, angle and direction are set only when the row gives them. A blank stamp counts as not
    // given, whereas a blank angle is set as 0 and a blank direction as not reversed.
    if (!IsBlank(l.Text(stamp))) d.SetJointMarkTimeStamp(l.Integer(stamp));
    if (l.Last({Title::rotate_angle})) d.SetJointMarkRotateAngle(l.Number({Title::rotate_angle}));
    if (l.Last(reverse)) d.SetJointMarkReverseZDirection(l.Says(reverse, "yes"));
}
void read_sizes(const Line& l, Entry& e) {
    const auto radius = l.header.Places({Title::datum_radius}), diameter = l.header.Places({Title::diameter});
    // If both columns have a usable cell, the one further right wins; a radius of 3 then gives a
    // diameter of 6. The last places are compared only when both cells exist, so neither list is
    // empty there.
    const bool by_radius =
        l.Last({Title::datum_radius}) && (!l.Last({Title::diameter}) || radius.back() > diameter.back());
    e.diameter = by_radius ? 2 * l.Length({Title::datum_radius}) : l.Length({Title::diameter});
    e.above = l.Length({Title::above_length, Title::datum_above_length});
    e.total = l.Length({Title::total_length, Title::datum_total_length});
    e.creation_direction = l.Text({Title::creation_direction});
}

// ---- the reader ---------------------------------------------------------------------------------------------------

class Reader {
  public:
    Reader(Texts titles, const SiteNames& names, bool confirm)
        : m_header(std::move(titles)), m_names(names), m_confirm(confirm) {
        for (const auto [title, short_title] : position_titles)
            if (!m_header.Has({title, short_title}))
                throw ImportError(Fault::row_without_position, CsvHint(m_header.titles));
        if (m_typeColumns.empty()) throw ImportError(no_type_column);
        // The type texts are stored in upper case to match the search in KindCalled. If two kinds
        // share a text, the first one keeps it.
        for (const int kind : KindsThatAre(Trait::point | Trait::aid | Trait::mark))
            m_kinds.emplace(STR_make_uc(AskKind(kind).typeText), kind);
    }

    void RefuseMixedFamilies() const {
        // Each family present counts as 1, so a header with a weld type and a datum type gives 2
        // and is refused. The check runs only when a row of data comes up, outside the handling of
        // single rows, and so ends the reading.
        if (m_ofWelds + m_header.Has({Title::datum_type}) + m_header.Has({Title::measurement_type}) > 1)
            throw ImportError(Fault::families_mixed);
    }
    Entry Read(const Texts& values, std::string place) {
        const Line line{m_header, values, std::move(place)};
        // The members are set in the order written, so a row of unknown type is reported as such
        // even if its position is faulty as well.
        Entry e{.kind = KindOf(line), .position = position_of(line)}; // other welds need no position to be refused
        e.id = line.First({Title::id, "WELD_ID"});
        e.group_id = line.Text({Title::group_id});
        e.tolerance = line.Text({Title::tolerance});
        e.welds_in_group = line.Text({Title::welds_in_group});
        e.connected_parts = connected_parts_of(line);
        if (e.connected_parts.empty() && m_ofWelds) throw ImportError(Fault::row_without_parts, {}, line.place);
        // Datums and measurements may go without parts; one empty name then keeps the list from
        // being empty.
        if (e.connected_parts.empty()) e.connected_parts = {""};
        // Datums get their direction in read_datum_options, so their missing axes never bring up
        // the question to the user.
        if (!Is(e.kind, Trait::locator)) e.axes = AxesOf(line);
        e.gives_direction = axis_of(line, 'Z').has_value();
        read_sizes(line, e);
        read_datum_options(line, e.options);
        read_mark_options(line, e.options);
        e.attributes = OwnAttributes(line, e.kind);
        return e;
    }

  private:
    // A weld is under process control or under dimensional control, never both. An empty cell is neither.
    static void LeaveOneControl(Attributes& own, const std::string& place) {
        const auto is_of = [](const Attr::Attr& a, std::initializer_list<const char*> words) {
            return std::ranges::any_of(words, [&](const char* w) { return a.desc.title.find(w) != std::string::npos; });
        };
        const auto of_process = [&](const Attr::Attr& a) { return is_of(a, {"PROCESS_CTRL"}); };
        const auto of_dimensions = [&](const Attr::Attr& a) { return is_of(a, {"DIMENSIONAL_CTRL", "KPC"}); };
        const auto is_filled = [&own](const auto& is_meant) {
            return std::ranges::any_of(
                own, [&](const Attr::Attr& a) { return is_meant(a) && !IsBlank(TextOfValue(a.value)); });
        };
        // Both answers are needed before anything is erased. Filled process columns win over
        // filled dimensional ones; if neither has a value, the columns of both stay.
        const bool has_process = is_filled(of_process), has_dimensions = is_filled(of_dimensions);
        if (has_process && has_dimensions)
            mtStatusAreaImmediate("The process control in " + place +
                                  " leaves out its dimensional control: a weld has one");
        if (has_process)
            std::erase_if(own, of_dimensions);
        else if (has_dimensions)
            std::erase_if(own, of_process);
    }

    std::optional<int> KindCalled(const std::string& type) const {
        const std::string upper = STR_make_uc(type);
        if (m_kinds.contains(upper)) return m_kinds.at(upper);
        // Reached only when no type text fits exactly. Here the key of a custom kind may stand
        // anywhere in the name, and the first kind found is taken.
        for (const int kind : KindsThatAre(Trait::custom)) // whatever the other site called it
            if (upper.find(STR_make_uc(WordsOf(kind).key)) != upper.npos) return kind;
        return {};
    }
    int KindOf(const Line& line) const {
        std::string message;
        // Goes from left to right and tries each cell as written, then under its standard name;
        // the first known type decides. If none fits, the message speaks of the last column tried.
        for (const std::size_t i : m_typeColumns) {
            const std::string type = i < line.values.size() ? line.values[i] : "", &column = m_header.titles[i];
            for (const std::string& name : {type, m_names.Standard(type)})
                if (const auto kind = KindCalled(name)) return *kind;
            message = IsBlank(type) ? fmt::sprintf("The value for Type %s cannot be blank", column)
                                    : fmt::sprintf("%s is an invalid value for Type %s", type, column);
        }
        throw ImportError(Fault::row_of_unknown_type, message, line.place);
    }

    void AskToGoOn(const Line& line) {
        if (mtWarningDialog("Import", {"An object does not have the required CSYS matrix.", "Do you want to continue?"},
                            {"&Yes", "&No"}) == UI::Answer::First)
            return;
        // Set before the throw, because the error ends only this row: the reading goes on, and
        // later rows must not ask again.
        m_warned = true;
        throw ImportError(Fault::import_given_up, {}, line.place);
    }
    Matrix3 AxesOf(const Line& line) {
        const GivenAxes given{axis_of(line, 'X'), axis_of(line, 'Y'), axis_of(line, 'Z')};
        // The first row with too few axes asks if confirmation is wanted, and sets the flag either
        // way. Parallel axes ask without regard to m_confirm, and again at each such row until the
        // flag is set.
        if (!m_warned && !given.AreEnough()) {
            if (m_confirm) AskToGoOn(line);
            m_warned = true;
        }
        if (!m_warned && given.AreParallel()) AskToGoOn(line);
        return given.Completed();
    }

    const std::vector<std::size_t>& OwnColumns(int kind) {
        // The choice depends only on the header and the kind, so it is made once. At the first
        // call the new, empty list is filled in place; later calls return it as it stands.
        const auto [columns, is_new] = m_ownColumns.try_emplace(kind);
        if (!is_new) return columns->second;
        const auto short_forms =
            m_header.Places({"X", "Y", "Z", "Weld Type"}); // would not follow a weld that is edited
        for (std::size_t i = 0; i < m_header.titles.size(); ++i)
            if (!IsBlank(m_header.titles[i]) && !std::ranges::count(short_forms, i) &&
                WELD_is_charx_attribute(kind, m_header.titles[i]))
                columns->second.push_back(i);
        return columns->second;
    }
    Attributes OwnAttributes(const Line& line, int kind) {
        const Texts& values = line.values;
        // The blank at the end makes the title match as a whole word: if the site says Part, then
        // "Part 5" is meant and "Partner 5" is not.
        const std::string of_parts = STR_make_uc(PMAN_ask_string("Weld_ConnectedPartTitle")) + ' ';
        Attributes own;
        for (const std::size_t i : OwnColumns(kind)) {
            const std::string value = i < values.size() ? values[i] : "";
            const bool is_no_part = IsBlank(value) && STR_make_uc(m_header.titles[i]).starts_with(of_parts); // a fifth
            // A blank cell still becomes an attribute, except under a connected part title of the
            // site. An unused cell becomes none.
            if (value != unused && !is_no_part) own.emplace_back(m_header.titles[i], ValueOfText(value));
        }

        LeaveOneControl(own, line.place);
        return own;
    }

    // Must stay ahead of m_ofWelds and m_typeColumns, which are worked out from it while members
    // are initialised in the order of their declaration.
    const Header m_header;
    // Only a reference is held, so the names must outlive the reader, as they do in
    // ReadImportFile.
    const SiteNames& m_names;
    const bool m_confirm;
    const bool m_ofWelds = m_header.Has({"Weld Type", Title::weld_type});
    const std::vector<std::size_t> m_typeColumns =
        m_header.Places({"Weld Type", Title::weld_type, Title::datum_type, Title::measurement_type});
    std::map<std::string, int> m_kinds;
    std::map<int, std::vector<std::size_t>> m_ownColumns;
    bool m_warned = false; // of axes that are missing; nothing is asked after that
};
} // namespace

Entries ReadImportFile(const std::string& path, const SiteNames& names, bool confirm_warnings, ImportErrors& errors) {
    const std::string text = ReadTextFile(path);
    std::optional<Reader> reader;
    Entries entries;
    std::ptrdiff_t line = 1;
    for (std::size_t begin = 0, end = 0; auto values = CsvNext(text, end, CsvBlanks::drop); begin = end) {
        const std::string place = "line " + std::to_string(line);
        line += std::ranges::count(std::string_view(text).substr(begin, end - begin), '\n');
        if (std::ranges::all_of(*values, IsBlank)) continue; // spreadsheets leave rows of mere commas
        if (!reader) {
            // The titles are translated before the reader sees them, so all later searches by
            // title need the standard names only.
            for (std::string& title : *values) title = names.Standard(title);
            reader.emplace(std::move(*values), names, confirm_warnings);
        } else if (!is_keyword_line(*values)) {
            reader->RefuseMixedFamilies();
            try {
                entries.push_back(reader->Read(*values, place));
            } catch (const ImportError& e) { errors.push_back(e); }
        }
    }
    // An empty file or one of blank rows never makes a reader. A file with nothing but titles
    // does, and returns no entries.
    if (!reader) throw ImportError(Fault::row_without_position);
    return entries;
}
} // namespace KYR::Weld::Exchange
