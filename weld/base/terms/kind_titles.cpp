// The table of titles, and the questions that it answers.
#include "weld/base/terms/kind_titles.h"
#include "host/system/text.h"
#include "weld/base/terms/traits.h"

// Tells from one constant table which weld kinds write an attribute title themselves, what the
// title measures, and whether copies follow it. The questions about a single title go through
// title_row_of, which ignores case; a title without a row gives false, null or 0, not an error.
// For ownership, writers_of first turns the kind into one bit, which is then held against the bits
// of the row. The lookup of points by their "Weld_Type" stands apart: it asks the table of kinds
// instead and returns the first kind that matches.
int KYR::Weld::PointOfTypeText(const std::string& text) {
    // A custom kind is known by its key alone, because AskKind puts a configurable name behind it:
    // a text like 'Custom2 "RIVET"' is still found after that name has changed. The key has to
    // match in case. The other kinds compare their whole text, in whatever case.
    for (const int kind : KindsThatAre(Trait::point))
        if (Is(kind, Trait::custom) ? text.find(WordsOf(kind).key) != text.npos
                                    : STR_compare_i(text, AskKind(kind).typeText) == 0)
            return kind;
    return Kind::none;
}

namespace KYR::Weld {
namespace {
// Each group of kinds is one bit, so that a row can name several writers. A kind outside the
// groups, such as a bead, has no bit at all and matches only the rows marked every.
enum Writers : unsigned { // whose own title it is: users can have no characteristic of that name there
    nobody = 0,
    points = 1,
    datums = 2,
    measurements = 4,
    marks = 8,
    fillets = 16,
    grooves = 32,
    at_points = points | datums | measurements | marks,
    seams = fillets | grooves,
    every = ~0u
};
// The value is the power of a length, and DimensionsOf hands it out as a number: with units ten
// times smaller, a length grows by 10 and a volume by 1000.
enum Measure { plain, length, volume = 3 }; // by its dimensions
enum Copies { keep_their_own, follow };
// A row that gives only title and writers measures nothing and is not followed by copies; both
// have to be stated where they apply.
struct TitleRow {
    const char* title;
    unsigned writers;
    Measure measure = plain;
    Copies copies = keep_their_own;
};

// Where a weld has a text or a plain number, this table alone tells that it is a length.
constexpr TitleRow title_rows[] = {
    {Title::id, every},
    {Title::weld_type, every, plain, follow},
    {Title::output_type, every, plain, follow},
    {Title::method, every, plain, follow},
    {Title::number_of_welds, every, plain, follow},
    {"Spacing", every, length, follow},
    {"Largest Spacing", nobody, length},
    {"Distance from Start", every, length},
    {"Distance from End", every, length},
    {"Location", every},
    {"Part Number Title", every},

    // ---- at a point
    {Title::x_pos, at_points, length},
    {Title::y_pos, at_points, length},
    {Title::z_pos, at_points, length},
    {"Weld_ID", at_points},
    {Title::group_id, points | marks},
    {"Tol", points | marks},
    {Title::sheets_welded, points | marks},
    {"Number of Welds in Group", points | marks},
    {"Default Min. Spacing", points, length},
    {"Default Min. Edge Distance", points, length},
    {"Default Min. Weld Gap", points, length},
    {"Default Max. Weld Gap", points, length},
    {"Offset Distance", points, length},
    {"Reference Sheet Type", points},
    {Title::weld_i, points},
    {Title::weld_j, points},
    {Title::weld_k, points},
    {Title::weld_x_i, points},
    {Title::weld_x_j, points},
    {Title::weld_x_k, points},
    {Title::diameter, points, length},
    {Title::above_length, points, length},
    {Title::total_length, points, length, follow},
    {Title::creation_direction, points},
    {"__PointmarkTimeStamp", points},
    {"__PointmarkMatrixIsLocked", points | marks},
    {"__PointmarkReverseZDirection", points},
    {"__JointmarkTimeStamp", marks},
    {"__JointmarkRotateAngle", marks},
    {"__JointmarkReverseZDirection", marks},
    {Title::csys_i, datums | measurements | marks},
    {Title::csys_j, datums | measurements | marks},
    {Title::csys_k, datums | measurements | marks},
    {Title::csys_x_i, datums | measurements | marks},
    {Title::csys_x_j, datums | measurements | marks},
    {Title::csys_x_k, datums | measurements | marks},
    {Title::csys_y_i, measurements | marks},
    {Title::csys_y_j, measurements | marks},
    {Title::csys_y_k, measurements | marks},
    {Title::sheets, datums | measurements},
    {Title::measurement_type, measurements},
    {"Hole_Size", nobody, length},
    {"Slot_Length", nobody, length},
    {"Slot_Width", nobody, length},
    {"Stud_Size", nobody, length},
    {Title::datum_type, datums},
    {"PLANE_NORMAL_X", datums},
    {"PLANE_NORMAL_Y", datums},
    {"PLANE_NORMAL_Z", datums},
    {"AXIS_DIRECTION_X", datums},
    {"AXIS_DIRECTION_Y", datums},
    {"AXIS_DIRECTION_Z", datums},
    {"DERIVED", datums},
    {Title::control_i, datums},
    {Title::control_j, datums},
    {Title::control_k, datums},
    {"CONTROL_DIRECTION", datums},
    {"__DatumSnapPointToGrid", datums},
    {"__DatumProjectAlongDirection", datums},
    {"__DatumGridSnapTolerance", datums, length},
    {"__DatumPlaneHeight", datums, length},
    {"__DatumPlaneWidth", datums, length},
    {"__DatumDirectionLength", datums, length},
    {"__DatumSolidType", datums},
    {"__DatumCreationDirection", datums},
    {"__DatumRadius", datums, length},
    {"__DatumAboveLength", datums, length},
    {"__DatumTotalLength", datums, length},
    {"__DatumCreatePlane", datums},
    {"__DatumCreateDirectionVector", datums},
    {"__DatumCreatePointWithSolid", datums},
    {"__DatumCustomType", datums},

    // ---- along a path, and on a face
    {Title::field_weld, seams, plain, follow},
    {Title::contour_shape, seams, plain, follow},
    {Title::contour_height, seams, length, follow},
    {Title::segment_length, seams, length, follow},
    {Title::pitch, seams, length, follow},
    {Title::weld_volume, seams, volume, follow},
    {Title::first_leg, fillets, length, follow},
    {Title::second_leg, fillets, length, follow},
    {Title::throat_thickness, fillets, length, follow},
    {Title::prepared_edges, grooves, plain, follow},
    {"Groove Angle", grooves, plain, follow},
    {"Groove Radius", grooves, length, follow},
    {"Penetration Depth", grooves, length, follow},
    {"Root Opening", grooves, length, follow},
    {"Root Penetration", grooves, length, follow},
    {"Depth", nobody, length, follow},
    {"Height", nobody, length, follow},
    {"Plug Diameter", nobody, length, follow},
    {"Slot Length", nobody, length, follow},
    {"Slot Width", nobody, length, follow},
    {"Weld_Class", nobody, plain, follow},
    {"Length", nobody, length},
    {"Weld Length", nobody, length},
    {"Thickness", nobody, length}, // of plates, too
    {"Weld Thickness", nobody, length},
    {"Width", nobody, length},
    {Title::estimated_volume, nobody, volume},

    // ---- as the data management calls them
    {"Zrk0DesignFeature:zrk0length", nobody, length},
    {"Zrk0DesignFeature:zrk0segment_length", nobody, length},
    {"Zrk0DesignFeature:zrk0depth", nobody, length},
    {"Zrk0DesignFeature:zrk0height", nobody, length},
    {"Zrk0DesignFeature:zrk0plug_diameter", nobody, length},
    {"Zrk0DesignFeature:zrk0thickness", nobody, length},
    {"Zrk0DesignFeature:zrk0volume", nobody, volume},
};

// The first match in the order of the table wins, so titles that differ only in case share one
// row: "CONTOUR" finds "Contour". Blanks and underscores do count, hence the separate rows
// "Slot_Width" and "Slot Width". The row lies in static memory and stays valid.
const TitleRow* title_row_of(std::string_view title) {
    const auto row =
        std::ranges::find_if(title_rows, [&](const TitleRow& r) { return STR_compare_i(r.title, title) == 0; });
    return row == std::end(title_rows) ? nullptr : row;
}
// Gives one bit at most. Marks need their own test, since AskFamily counts the jointmark among the
// welds and it would end as nobody. Beads, fills and joints do end there.
unsigned writers_of(int kind) {
    if (kind == Kind::fillet) return fillets;
    if (kind == Kind::groove) return grooves;
    if (IsPointWeld(kind)) return points;
    if (Is(kind, Trait::mark)) return marks;
    if (AskFamily(kind) == Family::datum) return datums;
    return AskFamily(kind) == Family::measurement ? measurements : nobody;
}
} // namespace

// "Groove Angle" has the bit 32, which a groove weld shares but a fillet weld with 16 does not. A
// title of nobody, such as "Thickness", stays free for characteristics of users in each kind.
bool IsOwnTitle(int kind, std::string_view title) {
    const TitleRow* row = title_row_of(title);
    // The comparison with every cannot be left to the bits: for a kind without a bit, every & 0 is
    // 0, though such a weld writes these titles too.
    return row && (row->writers == every || row->writers & writers_of(kind));
}
// Turns "groove angle" into "Groove Angle". The pointer leads to a literal in the table and must
// not be freed.
const char* KnownTitle(std::string_view title) {
    const TitleRow* row = title_row_of(title);
    return row ? row->title : nullptr;
}
// An unknown title gives 0 just as a plain one does; KnownTitle tells the two apart.
int DimensionsOf(std::string_view title) {
    const TitleRow* row = title_row_of(title);
    return row ? row->measure : plain;
}
// Rows of nobody are included where they are marked follow, such as "Depth" and "Weld_Class".
std::vector<const char*> TitlesThatCopiesFollow() {
    std::vector<const char*> titles;
    for (const TitleRow& row : title_rows)
        if (row.copies == follow) titles.push_back(row.title);
    return titles;
}
} // namespace KYR::Weld
