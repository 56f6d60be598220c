// What a builder hands over comes back from the feature, for each class of welds that takes a record.
#include "toy_weld.h"
#include "weld/kinds/point/feature.h"

using namespace test;

namespace {
// All entries of all items as one text each, so that any two features can be compared.
template <ItemKind K> void describe(const DieDesItems& items, int slot, std::vector<std::string>& out) {
    // The item is null when the slot holds another kind. That lets entries try one kind after the
    // other on each slot.
    const auto* item = items.Item<GenericItem<K>>(slot);
    if (!item) return;
    const auto values = item->Ask();
    for (std::size_t i = 0; i < values.size(); ++i) {
        std::string text;
        // An expression that is not set gives empty text and still takes a line, so that positions
        // stay comparable.
        if constexpr (K == ItemKind::Expression || K == ItemKind::ExpressionLen)
            text = values[i] ? values[i]->ask_rhs() : "";
        else if constexpr (K == ItemKind::String)
            text = values[i];
        else if constexpr (K != ItemKind::LatentBody && K != ItemKind::Limits)
            text = std::to_string(values[i]);
        // Entry 2 of slot 3 with the text 7 becomes "3[2] 7". An empty entry ends in "] ", which
        // write_and_read looks for.
        out.push_back(std::to_string(slot) + '[' + std::to_string(i) + "] " + text);
    }
}
// The lines are in the order of the slots, so two lists can be compared by index.
std::vector<std::string> entries(const DieDesItems& items) {
    std::vector<std::string> out;
    for (int slot = 0; slot < items.GetNumDiedesItems(); ++slot) {
        describe<ItemKind::Integer>(items, slot, out);
        describe<ItemKind::Tag>(items, slot, out);
        describe<ItemKind::Double>(items, slot, out);
        describe<ItemKind::DoubleLen>(items, slot, out);
        describe<ItemKind::Expression>(items, slot, out);
        describe<ItemKind::ExpressionLen>(items, slot, out);
        describe<ItemKind::FaceRef>(items, slot, out);
        describe<ItemKind::Feature>(items, slot, out);
        describe<ItemKind::OutputTag>(items, slot, out);
        describe<ItemKind::String>(items, slot, out);
    }
    return out;
}
// Gives each number and formula another value than a new record has. A count stays above 0, which means "not stored".
void fill(DieDesItems& items) {
    // A slot of another kind gives null and is passed over. The kind is not among the arguments,
    // so the calls below have to spell out operator().
    const auto change = [&]<ItemKind K>(int slot, auto other) {
        auto* item = items.Item<GenericItem<K>>(slot);
        for (int i = 0; item && i < item->size(); ++i) other(*item, i);
    };
    for (int slot = 0; slot < items.GetNumDiedesItems(); ++slot) {
        // The value depends on slot and index, so that swapped entries are noticed: entry 2 of
        // slot 3 goes from 0 to 32.5, and as a formula it becomes 32+1.
        const auto number = [slot](auto& item, int i) { item.Set(i, item.Ask(i) + 10 * slot + i + 0.5); };
        const auto formula = [slot](auto& item, int i) { item.SetText(i, std::to_string(10 * slot + i) + "+1"); };
        // Integers are often switches, so they change only between 0 and 1: a 1 becomes 0,
        // everything else becomes 1.
        change.operator()<ItemKind::Integer>(slot, [](auto& item, int i) { item.Set(i, item.Ask(i) != 1); });
        change.operator()<ItemKind::Double>(slot, number);
        change.operator()<ItemKind::DoubleLen>(slot, number);
        change.operator()<ItemKind::Expression>(slot, formula);
        change.operator()<ItemKind::ExpressionLen>(slot, formula);
    }
}

// P is the common base through which records are read and written, and c is the class that is
// really created. An ASSERT in here ends only this function, so the caller goes on with the next
// class.
template <class P> void write_and_read(const OM::Class& c) {
    const auto make = [&] { return dynamic_cast<P*>(OM::create(c, CONTEXT_ask_work_part())); };
    P* filled = make();
    ASSERT_TRUE(filled) << "it keeps its record in no items";
    const auto fresh = filled->alloc_appl_data(nullptr);
    EXPECT_EQ(filled->read_parms(true, *fresh), 0) << "of a feature without items";
    // A new feature has no items. Writing the fresh record creates them, and fill then has
    // something to change.
    ASSERT_EQ(filled->populate_parms(nullptr, *fresh, 1), 0);
    fill(*filled);

    // What only older releases wrote moves to its new place with the first copy; then nothing changes any more.
    std::vector<std::string> before = entries(*filled), now;
    if (before.empty()) return; // its record lies in members
    // Each round reads a record from one feature, writes it to a new one and compares the entries.
    // An empty now marks the first round, which has nothing to compare yet. The loop ends when a
    // copy equals what it was made from.
    for (P* from = filled; now.empty() || now != before;) {
        if (!now.empty()) {
            // Between two copies an entry may only stay or be emptied, which is how an old place
            // looks after its value has moved. Since an emptied entry cannot fill up again, the
            // loop must end. Integers and tags have no such way out: a changed one fails.
            for (std::size_t i = 0; i < std::min(now.size(), before.size()); ++i)
                ASSERT_TRUE(now[i] == before[i] || now[i].ends_with("] 0.000000") || now[i].ends_with("] "))
                    << before[i] << " became " << now[i];
            before = now;
        }
        auto* copy = make();
        const auto record = copy->alloc_appl_data(nullptr);
        ASSERT_EQ(from->read_parms(true, *record), 0);
        ASSERT_EQ(copy->populate_parms(nullptr, *record, 1), 0);
        now = entries(*copy);
        // The comparison by index needs lists of equal length.
        ASSERT_EQ(now.size(), before.size());
        from = copy;
    }
}
} // namespace

TEST_F(Welds, EachClassWritesAndReadsItsRecord) {
    // These take no record without it; saving and editing real ones tests theirs.
    const std::set<std::string> need_picked_input{"KYR::Weld::DatumParms", "KYR::Weld::Fill", "KYR::Weld::PlugSlot",
                                                  "KYR::Weld::Transform"};
    std::set<std::string> tried;
    for (const OM::Class* c : OM::Class::all()) {
        // A class that cannot be created gives null here. The object serves only to ask what sort
        // of weld it is; write_and_read makes its own.
        const auto object = c->create ? c->create() : nullptr;
        const auto* weld = dynamic_cast<WeldParms*>(object.get());
        if (!weld || weld->Traits().recordless || dynamic_cast<const FSET_parms*>(weld)) continue;
        if (weld->Has(point_locks)) continue; // what a weld point stores depends on its method: see below
        if (need_picked_input.contains(c->name)) continue;
        // The name of the class is added to every failure, as one test covers them all.
        SCOPED_TRACE(c->name);
        tried.insert(c->name);
        // The base must fit the class, because the cast in write_and_read gives null for the wrong
        // one and the test fails there.
        if (dynamic_cast<const DIEDES_GENERIC_CURVE_PARMS*>(weld))
            write_and_read<DIEDES_GENERIC_CURVE_PARMS>(*c);
        else
            write_and_read<DIEDES_GENERIC_BODY_PARMS>(*c);
    }
    // If no class were registered, the loop would test nothing and still pass.
    EXPECT_TRUE(tried.contains("KYR::Weld::FilletWeldParms"));
}

TEST_F(Welds, AWeldPointStoresItsRecordWithTheFormulasOfItsMethod) {
    using Record = WELDPT_appl_data_s;
    using Texts = std::vector<std::string>;
    const auto point = [&] { return ES_create_point_in_part(part, {}); };
    Record full;
    // The middle set is empty and the others are filled in part, so that lists of unequal length
    // must come back with their borders intact.
    full.face_set_info.face_sets = {{{WeldOf(lower)}, {top, side}, {}}, {}, {{}, {side}, {line({}, {1, 0, 0})}}};
    full.first_section = {on(top)->ask_tag(), {{1, 2, 3}, {4, 5, 6}}};
    full.ref_sheet_faces.section = on(side)->ask_tag();
    for (tag_t* t : {&full.point, &full.csys, &full.mirror_plane, &full.translate_csys, &full.projection_direction})
        *t = point();
    // One count runs through both loops: the formulas get 1 to 8 and the numbers 9 to 20. Each
    // expected value below therefore points to a single field.
    double number = 0;
    for (Formula* f : {&full.offset_distance, &full.start_distance, &full.end_distance, &full.spacing_distance,
                       &full.number_of_points, &full.translate_x, &full.translate_y, &full.translate_z})
        f->text = EXP_format_value(++number);
    for (double* v : {&full.guide_distance, &full.radius, &full.height_above, &full.total_height, &full.default_width,
                      &full.default_height, &full.hole_size, &full.slot_width, &full.slot_length, &full.stud_size,
                      &full.distance_tolerance, &full.angle_tolerance})
        *v = ++number;
    full.sequence_number = 7, full.base_value = 8, full.weld_type = Kind::datum_pin;
    full.display_type = Record::Display::SolidCone, full.projection_method = Record::Projection::AlongVector;
    full.spacing_calc_method = Record::SpacingCalc::NormalToBody, full.datum_second_ref_direction = Record::Axis::Z;

    // Formulas are listed in the order they were numbered above. Location 1 adds the offset, 1.
    // Spacing 0 stores the distance, 4, and spacing 1 the number of points, 5. Method 3 stores
    // only the three translations, 6 to 8, and methods 1 and 2 store none.
    const struct {
        int method, location, spacing;
        Texts formulas;
    } cases[] = {{0, 0, 0, {"", "2", "3", "4"}},
                 {0, 1, 1, {"1", "2", "3", "", "5"}},
                 {1, 1, 0, {}},
                 {2, 0, 0, {}},
                 {3, 0, 0, {"", "", "", "", "", "6", "7", "8"}}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.method);
        full.point_method = Record::Method{c.method};
        full.location = Record::Location{c.location};
        full.spacing_method = Record::Spacing{c.spacing};
        auto* first = OM::create<WeldPtParms>(part);
        auto* second = OM::create<WeldPtBCParms>(part);
        Record read;
        ASSERT_EQ(first->populate_parms(nullptr, full, 1) + first->read_parms(true, read), 0);
        ASSERT_EQ(second->populate_parms(nullptr, read, 1) + second->read_parms(true, read), 0);
        // The second class wraps the parameters of the first, so after the record has passed
        // through both, the stored entries must be equal.
        EXPECT_EQ(entries(*second->ask_weldptparms()), entries(*first));
        EXPECT_EQ(read.face_set_info, full.face_set_info);
        EXPECT_EQ(read.first_section, full.first_section);
        // These three are not in the rows compared below, so they are checked in the record. The
        // factor 1.0 makes the integer a double, as an array needs one type.
        EXPECT_EQ((std::array{read.distance_tolerance, read.angle_tolerance, 1.0 * read.base_value}),
                  (std::array{19.0, 20.0, 8.0}));

        ASSERT_EQ(first->GetNumDiedesItems(), 13);
        // The method, location and spacing of the case are at indexes 2, 4 and 6, and the sequence
        // number 7 is at index 8.
        EXPECT_EQ(
            first->Item<DIEDES_GENERIC_int>(6)->Ask(),
            (std::vector{0, 0, c.method, 0, c.location, 1, c.spacing, 0, 7, 3, 38, 2, 0, 5, -1, -1, 2, -1, 0, 0, 0}));
        // These are the numbers 9 to 18; the two tolerances, 19 and 20, are kept elsewhere.
        EXPECT_EQ(first->Item<DIEDES_GENERIC_double>(9)->Ask(),
                  (std::vector<double>{9, 10, 11, 12, 13, 14, 15, 16, 17, 18}));
        Texts formulas;
        for (const EXP_expression* e : first->Item<DIEDES_GENERIC_exp_len>(8)->Ask())
            formulas.push_back(e ? e->ask_rhs() : "");
        // A formula that the method does not use leaves a gap if a later one is stored, and
        // nothing at the end of the list.
        EXPECT_EQ(formulas, c.formulas);
    }
}

TEST_F(Welds, ShortListsOfOlderReleasesLeaveWhatANewRecordHas) {
    auto* old_weld = OM::create<Bar>(part);
    // One entry is fewer than the row needs. The 1 would set the field if it were read, which is
    // why the field is false beforehand.
    old_weld->NeedItem<DIEDES_GENERIC_int>(1).Set({1});
    old_weld->NeedItem<DIEDES_GENERIC_exp_len>(2).SetText(0, "7/2");
    // One list holds three fields: 1 to 3 are the place, 4 and 5 the uv pair, and 6 the old gap.
    old_weld->NeedItem<DIEDES_GENERIC_double_len>(3).Set({1, 2, 3, 4, 5, 6});
    BarRecord d;
    d.field = false;
    old_weld->read_parms(true, d);
    EXPECT_FALSE(d.field) << "a row that is too short counts for nothing";
    EXPECT_EQ(d.width.text, "7/2");
    EXPECT_EQ(d.width.value, 3.5);
    // The list of formulas ended after the width, so the gap keeps the text of a new record.
    EXPECT_EQ(d.gap.text, "0.0000");
    EXPECT_EQ(d.place, (Point3{1, 2, 3}));
    EXPECT_EQ(d.uv, (std::array<double, 2>{4, 5}));
    EXPECT_EQ(d.old_gap, 6);
    old_weld->populate_parms(nullptr, d, 2);
    // Entry 5 is where the 6 was read from above.
    EXPECT_EQ(old_weld->GetSingleDieDesItems<ItemKind::DoubleLen>(3, 5), 0) << "its old place is empty now";
    d.parm_type = 12;
    // The mismatch is returned as a code and not thrown.
    EXPECT_EQ(old_weld->populate_parms(nullptr, d, 2), Fault::wrong_parameters) << "the record of another weld";
}

TEST_F(Welds, AnEditKeepsExpressionsAndDropsWhatTheWeldOwned) {
    BarRecord d;
    d.marker = ES_create_point_in_part(part, {1, 2, 3});
    FEATURE_RECORD& f = bar(d);
    auto& parms = *parms_of<Bar>(&f);
    BarRecord again;
    // The record is read back because only then does it hold the expressions that the feature
    // owns.
    parms.read_parms(true, again);
    EXP_edit_exp(*again.width.exp, "6");
    // A null expression with a text asks for a new formula. The value 0 is not used: the gap comes
    // out as 2, from the text.
    again.gap = {nullptr, "2", 0};
    // The edited record no longer names the point, so the weld has to delete it.
    again.marker = 0;
    // The pointer is kept to show that the edit goes on with the same expression instead of making
    // another with equal text.
    const EXP_expression* const width = again.width.exp;
    FREC_edit(f, again);
    UPDATE_do_update();
    EXPECT_FALSE(OM::find(d.marker));
    parms.read_parms(true, again);
    EXPECT_EQ(again.width.exp, width);
    EXPECT_EQ(again.gap.value, 2);
}
