// The titles that each kind of weld writes itself.
#include "weld/base/terms/kind_titles.h"
#include "host/system/text.h"
#include "weld/base/terms/kinds.h"
#include "weld/base/terms/traits.h"

int KYR::Weld::PointOfTypeText(const std::string& text) {
    for (const int kind : KindsThatAre(Trait::point))
        if (Is(kind, Trait::custom) ? text.find(WordsOf(kind).key) != text.npos
                                    : STR_compare_i(text, AskKind(kind).typeText) == 0)
            return kind;
    return Kind::none;
}

TitleList KYR::Weld::TitlesOfKind(int kind) {
    // clang-format off
    static constexpr const char* points[] = {
        "GROUP ID", "TOL", "NUMBER OF SHEETS WELDED", "NUMBER OF WELDS IN GROUP", "X_POS", "Y_POS", "Z_POS",
        "DEFAULT MIN. SPACING", "DEFAULT MIN. EDGE DISTANCE", "DEFAULT MIN. WELD GAP", "DEFAULT MAX. WELD GAP",
        "OFFSET DISTANCE", "REFERENCE SHEET TYPE", "WELD_I_VALUE", "WELD_J_VALUE", "WELD_K_VALUE", "WELDX_I_VALUE",
        "WELDX_J_VALUE", "WELDX_K_VALUE", "WELD_ID", Title::diameter, Title::above_length, Title::total_length, Title::creation_direction,
        "__PointmarkTimeStamp", "__PointmarkMatrixIsLocked", "__PointmarkReverseZDirection"};
    static constexpr const char* datums[] = {
        "DATUM TYPE", "NUMBER OF SHEETS", "X_POS", "Y_POS", "Z_POS", Title::csys_i, Title::csys_j, Title::csys_k,
        Title::csys_x_i, Title::csys_x_j, Title::csys_x_k, "WELD_ID", "PLANE_NORMAL_X", "PLANE_NORMAL_Y",
        "PLANE_NORMAL_Z", "AXIS_DIRECTION_X", "AXIS_DIRECTION_Y", "AXIS_DIRECTION_Z", "DERIVED", Title::control_i,
        Title::control_j, Title::control_k, "CONTROL_DIRECTION", "__DatumSnapPointToGrid",
        "__DatumProjectAlongDirection", "__DatumGridSnapTolerance", "__DatumPlaneHeight", "__DatumPlaneWidth",
        "__DatumDirectionLength", "__DatumSolidType", "__DatumCreationDirection", "__DatumRadius", "__DatumAboveLength",
        "__DatumTotalLength", "__DatumCreatePlane", "__DatumCreateDirectionVector", "__DatumCreatePointWithSolid",
        "__DatumCustomType"};
    static constexpr const char* measurements[] = {
        "MEASUREMENT TYPE", "NUMBER OF SHEETS", "X_POS", "Y_POS", "Z_POS", Title::csys_i, Title::csys_j,
        Title::csys_k, Title::csys_x_i, Title::csys_x_j, Title::csys_x_k, Title::csys_y_i, Title::csys_y_j,
        Title::csys_y_k, "WELD_ID"};
    static constexpr const char* grooves[] = {
        Title::field_weld, "SEGMENT LENGTH", Title::prepared_edges, Title::contour, "ROOT OPENING", "ROOT PENETRATION",
        "CONTOUR HEIGHT", "GROOVE ANGLE", "GROOVE RADIUS", "PENETRATION DEPTH", Title::pitch, Title::weld_volume};
    static constexpr const char* fillets[] = {
        Title::field_weld, "THROAT THICKNESS", "SEGMENT LENGTH", "FIRST LEG", "SECOND LEG", Title::contour, "CONTOUR HEIGHT",
        Title::pitch, Title::weld_volume};
    static constexpr const char* marks[] = {
        "GROUP ID", "TOL", "NUMBER OF SHEETS WELDED", "NUMBER OF WELDS IN GROUP", "X_POS", "Y_POS", "Z_POS",
        Title::csys_i, Title::csys_j, Title::csys_k, Title::csys_x_i, Title::csys_x_j, Title::csys_x_k,
        Title::csys_y_i, Title::csys_y_j, Title::csys_y_k, "WELD_ID", "__JointmarkTimeStamp",
        "__PointmarkMatrixIsLocked", "__JointmarkRotateAngle", "__JointmarkReverseZDirection"};
    // clang-format on
    if (kind == Kind::fillet) return fillets;
    if (kind == Kind::groove) return grooves;
    if (IsPointWeld(kind)) return points;
    if (Is(kind, Trait::mark)) return marks;
    if (AskFamily(kind) == Family::datum) return datums;
    return AskFamily(kind) == Family::measurement ? TitleList(measurements) : TitleList{};
}
