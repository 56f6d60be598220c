// A jointmark element: what it stores, what its master answers for it, and what it writes on its feature.
#include "weld/kinds/mark/element.h"
#include "host/feature/links.h"
#include "host/feature/smart.h"
#include "host/part/entity_type.h"
#include "host/system/defaults.h"
#include "host/ui/part_navigator.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/plates/part_titles.h"

// Reads what one weld mark stores, or asks its master for it, and writes the result on the feature
// as attributes. Where a master exists, getters such as GetConstructionMethod and AskSymbol take
// its answer and ignore the mark's own. SourceMarkOf follows a reference through extracted points
// and links to the mark behind it, and AskDerivedMarks searches the opposite way, from a mark to
// those that refer to it. WriteAttributes reads the outputs, so it needs the point and coordinate
// system to be made first, and it calls AssignConnectedPartAttributes for the part titles and the
// sheet count.
OM_REGISTER(KYR::Weld::JointmarkElementParms, 6000, KYR::OM::parameters, "KYR::Weld::Jointmark", 3)

namespace KYR::Weld {
const WeldTraits& JointmarkElementParms::Traits() const {
    static constexpr WeldTraits traits{.className = "KYR::Weld::JointmarkElementParms",
                                       .journalName = "QVOpen.Weld.JointmarkElement",
                                       .genericName = "JOINTMARK ELEMENT",
                                       .namePrefix = "Jointmark Element",
                                       .icon = "weld_joint_mark",
                                       .kind = Kind::jointmark,
                                       .flags = no_instance | no_rollback | no_body,
                                       .typeName = "",
                                       .recordless = "Jointmark Element"};
    return traits;
}
void JointmarkElementParms::InitCreate() {
    using enum ItemKind;
    // The place in this list is the item number that the accessors in the header use: 1 holds the
    // integers, 3 the angle, 4 the outputs, 7 and 8 the guide middles, 9 the translation, 10 the
    // cached faces, 12 the symbol name. Reordering the entries would make the accessors read the
    // wrong item.
    CreateDiedesItems(std::array{Tag, Integer, Double, Expression, OutputTag, Tag, DoubleLen, DoubleLen, DoubleLen,
                                 ExpressionLen, Tag, LatentBody, String});
    // The empty slot has to stay, since taking it out would shift the lengths at 6 and whatever
    // comes after them.
    SetNthDiedesItems(5, nullptr); // older releases kept the transforms there
    SetChecksumInfo(ChecksumInfo::CreateObjectForUpdate());
}
bool JointmarkElementParms::IsJointmarkElementMirrorType(const FEATURE_RECORD* f) {
    const auto* element = parms_of<JointmarkElementParms>(f);
    return element && element->IsMirrored();
}

// ---- what it stores -----------------------------------------------------------------------------------------------

void JointmarkElementParms::SetReference(tag_t t) {
    // A body for which no feature record is found is stored as it is. Points and curves are not
    // replaced, so the reference can name one particular output of a mark.
    if (RM_ask_entity_type(t) == EntityType::body.type)
        if (const FEATURE_RECORD* f = MOD_UI_ask_frec_of_disp_entity(t)) t = f->ask_tag();
    SetSingleDieDesItems<ItemKind::Tag>(0, 0, t);
}

static int mid_points_slot(int section) { return section == 1 ? 8 : 7; }
std::vector<Point3> JointmarkElementParms::GetGuideMidPts(int section) const {
    std::vector<Point3> out;
    const auto* item = Item<DIEDES_GENERIC_double_len>(mid_points_slot(section));
    // The coordinates lie in one flat list, three to a point. The test on i + 2 drops an
    // incomplete triple: 7 numbers give 2 points. A missing item gives an empty list.
    for (int i = 0; item && i + 2 < item->size(); i += 3)
        out.push_back({item->Ask(i), item->Ask(i + 1), item->Ask(i + 2)});
    return out;
}
void JointmarkElementParms::SaveGuideMidPts(int section, std::vector<Point3> points) {
    ItemIO(*this, true).list<ItemKind::DoubleLen>(mid_points_slot(section), points);
}

MarkMethod JointmarkElementParms::GetConstructionMethod() const {
    return Master() ? Master()->GetConstructionMethod() : GetOwnConstructionMethod();
}
// The triple product is the volume that the axes span: 1 for unit axes at right angles, 0 for the
// three zero vectors that stand for no fixed matrix.
static bool spans_space(const Matrix3& m) { return dot(m.x, cross(m.y, m.z)) != 0; }
MarkOrientation JointmarkElementParms::GetOrientationMethod() const {
    if (Master()) return Master()->GetOrientationMethod();
    return spans_space(m_fixedMatrix) ? MarkOrientation::coordinate_system : MarkOrientation::surface_normal;
}
std::optional<Matrix3> JointmarkElementParms::AskUserAxes() const {
    // The matrix is tested again because a master may answer coordinate_system while this mark has
    // no fixed matrix of its own.
    const bool fixed = GetOrientationMethod() == MarkOrientation::coordinate_system && spans_space(m_fixedMatrix);
    return fixed ? std::optional(m_fixedMatrix) : std::nullopt;
}
Matrix3 JointmarkElementParms::AskInputAxes() const {
    return GetInputCsys() ? ES_ask_matrix_values_of_entity(GetInputCsys()) : Matrix3{};
}
Vector3 JointmarkElementParms::GetTranslateValues() const {
    const auto* distances = Master() ? Master()->GetTranslation() : GetOwnTranslation();
    // A master without a translation list is not replaced by the mark's own list; the distances
    // are then null, and the lambda must not call Ask on them.
    const auto along = [distances](int axis) { return EXP_value_or_0(distances ? distances->Ask(axis) : nullptr); };
    return {along(0), along(1), along(2)};
}
tag_list JointmarkElementParms::GetXforms() const {
    // A mirrored mark keeps its own transforms even under a master, because they belong to its own
    // way from the source.
    return Master() && !IsMirrored() ? Master()->GetXforms() : TagsOf(m_xforms);
}

// ---- from a reference to the mark behind it -----------------------------------------------------------------------

SourceMark SourceMarkOf(tag_t reference, const JointmarkElementParms* not_this) {
    SourceMark source;
    // Moves on to the next object and adds that step's transform to the way, in order from the
    // reference towards the source. A step without a transform leaves the way as it was.
    const auto follow = [&](tag_t to, tag_t xform) {
        reference = to;
        if (xform) source.way = concat_matrices(source.way, XFORM_ask_xform(xform));
    };
    // The loop ends when a tag comes up a second time. That happens in a ring of links, but also
    // in the normal case: once nothing is left to follow, the reference stays the same and its
    // second insertion fails. For a point P extracted from Q, the tags are P, Q and Q again.
    for (OM::Set seen; seen.insert(reference);) {
        if (POINT_is_extracted_point(reference)) {
            const tag_list parents = SO_ask_parents(reference);
            follow(first_of(parents), parents.size() > 1 ? parents[1] : 0);
            continue;
        }
        // A mark equal to not_this leaves the element null, so a caller that passes itself gets an
        // empty source and not itself.
        const FEATURE_RECORD* f = MOD_UI_ask_frec_of_disp_entity(reference);
        if (const auto* link = parms_of<LinkedGeometryParms>(f)) {
            // Where the link cannot map this very object, the source of the link as a whole is
            // followed.
            const tag_t own_source = link->MapToSource(reference);
            follow(own_source ? own_source : VEXIL_ask_link_source(*f), VEXIL_ask_link_xform(*f));
        } else if (auto* element = parms_of<JointmarkElementParms>(f); element != not_this)
            source.element = element;
    }
    return source;
}
MarkSymbol GetSymbolFromReference(tag_t reference) {
    const JointmarkElementParms* element = SourceMarkOf(reference).element;
    // If C is mirrored from B and B from A, which is not mirrored, the symbol is A's. A translated
    // mark ends the walk and answers for itself. A ring of mirrored marks gives an empty symbol,
    // where the walk would otherwise not end.
    for (OM::Set seen; element && element->GetConstructionMethod() == MarkMethod::mirror;) {
        if (!seen.insert(element->ask_tag())) return {};
        element = SourceMarkOf(element->GetReference()).element;
    }
    return element ? element->AskSymbol() : MarkSymbol{};
}
MarkSymbol JointmarkElementParms::AskSymbol() const {
    if (const JointmarkParms* master = Master()) return {master->GetSymbol(), master->GetSymbolName()};
    return {GetDefinitionSymbol(), GetSymbolName()};
}
std::vector<JointmarkElementParms*> JointmarkElementParms::AskDerivedMarks() const {
    std::vector<JointmarkElementParms*> out;
    if (!Feature()) return out;
    // A reference may name the feature, its point or its symbol, so the search starts from all
    // three.
    tag_list open{Feature()->ask_tag(), GetPoint(), GetSymbol()};
    for (OM::Set seen; !open.empty();) { // what is linked from its outputs counts as they do
        const tag_t t = open.back();
        open.pop_back();
        if (!seen.insert(t)) continue;
        for (auto* user : OM::referencing<ENTITY>(t)) {
            const auto* f = dynamic_cast<FEATURE_RECORD*>(user);
            // An extracted point is searched in its turn, so a mark that refers to an extract of
            // an extract is found too.
            if (POINT_is_extracted_point(user->ask_tag())) open.push_back(user->ask_tag());
            // For a link, the search goes on from the linked counterpart of t, since that is the
            // object a mark in this part would refer to.
            if (parms_of<LinkedGeometryParms>(f)) open.push_back(VEXIL_map_source_to_link_geom(*f, t));
            // A feature may use t for other reasons, so its reference has to be t itself. The mark
            // found is not searched further: marks derived from it are not in the answer.
            if (auto* other = parms_of<JointmarkElementParms>(f); other && other != this && other->GetReference() == t)
                out.push_back(other);
        }
    }
    return out;
}

// ---- names and attributes -----------------------------------------------------------------------------------------

std::string JointmarkElementParms::ask_icon() {
    // Having derived marks outranks having a master. With a master this choice is final; without
    // one it is passed to IconOfMethod together with the method.
    const char* own = !AskDerivedMarks().empty() ? "qv_weldpt_parent" : Master() ? "qv_weldpt_fixed" : Traits().icon;
    return Master() ? own : IconOfMethod(GetConstructionMethod(), own);
}
DIEDES_GENERIC_BODY_PARMS::Exps JointmarkElementParms::appl_ask_exps(FEATURE_RECORD&) {
    return {0, GetAngle() ? ExpressionList{{GetAngle(), "Rotation Angle"}} : ExpressionList{}};
}
tag_list JointmarkElementParms::AskBodyIds() const {
    if (const tag_t shown = GetSymbol() ? GetSymbol() : GetPoint()) return {shown};
    return Super::AskBodyIds();
}
tag_list JointmarkElementParms::AskProxyObjects(const Filter& accepts) const {
    return GetPoint() && (!accepts || accepts(GetPoint())) ? tag_list{GetPoint()} : tag_list{};
}
tag_list JointmarkElementParms::AskShownObjects() const { return GetSymbol() ? tag_list{GetSymbol()} : tag_list{}; }

JointmarkElementParms::AxisTitles JointmarkElementParms::TitlesOfAxes() const {
    // The rows must stay in the order X, Y, Z, because WriteAttributes pairs them by index with
    // the axes of the matrix.
    return {{{Title::csys_x_i, Title::csys_x_j, Title::csys_x_k},
             {Title::csys_y_i, Title::csys_y_j, Title::csys_y_k},
             {Title::csys_i, Title::csys_j, Title::csys_k}}};
}
int JointmarkElementParms::WriteAttributes(FEATURE_RECORD& f) {
    const tag_t t = f.ask_tag();
    if (GetPoint()) {
        const Point3 at = ES_ask_coordinates_of_point(GetPoint());
        SetPosition(t, at);
        // The name is shown at the symbol if that is named, otherwise at the point. The second
        // test is needed because the point may have no name either.
        if (const tag_t named = ES_is_entity_named(GetSymbol()) ? GetSymbol() : GetPoint(); ES_is_entity_named(named))
            ES_edit_att_display_location(named, at);
    }
    if (const std::string type = WeldTypeText(); !type.empty()) SetLocked(t, Title::weld_type, type);
    Attr::SetUserAttribute(t, Title::output_type, GetAssociativity() ? "Associative" : "Fixed");
    AssignConnectedPartAttributes(f);
    if (GetCsys()) {
        const Matrix3 m = ES_ask_matrix_values_of_entity(GetCsys());
        const std::array axes{m.x, m.y, m.z};
        const AxisTitles titles = TitlesOfAxes();
        for (std::size_t i = 0; i < axes.size(); ++i) {
            const auto [along_x, along_y, along_z] = titles[i];
            // A derived class may leave out an axis. Only the first title is tested, so a row
            // needs either three titles or none.
            if (!along_x) continue;
            Attr::SetUserAttribute(t, along_x, axes[i].x);
            Attr::SetUserAttribute(t, along_y, axes[i].y);
            Attr::SetUserAttribute(t, along_z, axes[i].z);
        }
    }
    PN_notify_object_updated(t);
    return 0;
}

int SheetsWelded(tag_t t) {
    const auto a = Attr::GetUserAttribute(t, Title::sheets_welded, Attr::Type::integer);
    return a ? std::get<int>(a->value) : 0;
}

// Where no part can be asked, the titles are those of the mark that it was made from, or stay as they are.
static void write_titles_without_parts(tag_t feature, int count, tag_t source) {
    // Titles count from 1. The source's text wins over one already there, and the placeholder is
    // written just where the feature has no title yet. Titles numbered above the count are left
    // alone.
    for (int i = 1; i <= count; ++i) {
        const std::string title = PMAN_ask_string("Weld_ConnectedPartTitle") + ' ' + std::to_string(i);
        if (const auto theirs = source ? Attr::GetText(source, title) : std::nullopt)
            Attr::SetUserAttribute(feature, title, *theirs);
        else if (!Attr::HasUserAttribute(feature, title, Attr::Type::string))
            Attr::SetUserAttribute(feature, title, unnamed_part);
    }
}
void JointmarkElementParms::AssignConnectedPartAttributes(FEATURE_RECORD& f) {
    const int face_sets = Master() ? static_cast<int>(Master()->Inputs().faces.size()) : 0;
    const SourceMark source = IsMirrored() ? SourceMarkOf(GetReference(), this) : SourceMark{};
    const tag_t source_feature = source ? source.element->Feature()->ask_tag() : 0;
    // The master's face sets decide first, then the count written on the source, then the mark's
    // own number. A source that says nothing gives 0, which is raised to 2, or to 1 for a kind
    // that may stand on one sheet.
    const int count = std::max(MayStandOnOneSheet(Kind()) ? 1 : 2, face_sets ? face_sets
                                                                   : source  ? SheetsWelded(source_feature)
                                                                             : GetNumberConnectedParts());
    // An unmirrored mark whose master has no face sets takes neither branch: its titles stay as
    // they are, while the count below is still written.
    if (face_sets || ((!Master() || IsMirrored()) && !AskConnectedParts().empty()))
        SetConnectedPartTitles(f, Family::weld, count, false);
    else if (!Master() || IsMirrored())
        write_titles_without_parts(f.ask_tag(), count, source_feature);
    Attr::SetUserAttribute(f.ask_tag(), Title::sheets_welded, count);
}
} // namespace KYR::Weld
