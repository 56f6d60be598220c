// The weld preferences: the numbers, names, layers, colours and distances that new welds, datums and measurements get.
//
// A part that holds welds keeps its own (part_preferences.h): they are current while it is the work part, as they are
// whenever an object of it is made, built again or changed. For other parts the program has a set.
#pragma once
#include <array>
#include <string>
#include <string_view>
#include <vector>

// Each line of these tables gives WELD_ask_pref_<name>() and WELD_set_pref_<name>(value) for the current set, and
// WELD_ask_def_<name>() for what the customer defaults say. The numbers are places in a part's preference object.
#define WELD_INTEGER_PREFERENCES(P)                                                                                    \
    P(weld_object_layer, 0)                                                                                            \
    P(construction_layer, 1)                                                                                           \
    P(id_num_lower_range, 2)                                                                                           \
    P(id_num_upper_range, 3)                                                                                           \
    P(min_group_size, 4)                                                                                               \
    P(ws_decimal_places, 5) /* of weld symbols */                                                                      \
    P(resspot_2t_marker, 6)                                                                                            \
    P(resspot_3t_marker, 7)                                                                                            \
    P(assoc_color, 8)                                                                                                  \
    P(non_assoc_color, 9)                                                                                              \
    P(non_std_color, 10)                                                                                               \
    P(retained_color, 11)  /* of welds that miss a connected part */                                                   \
    P(current_weld_id, 12) /* the last number that was given out */                                                    \
    P(current_color_idx, 13)                                                                                           \
    P(datum_object_layer, 14)                                                                                          \
    P(datum_id_num_lower_range, 15)                                                                                    \
    P(datum_id_num_upper_range, 16)                                                                                    \
    P(datum_object_color, 17)                                                                                          \
    P(current_datum_id, 18)                                                                                            \
    P(measurement_object_layer, 19)                                                                                    \
    P(measurement_id_num_lower_range, 20)                                                                              \
    P(measurement_id_num_upper_range, 21)                                                                              \
    P(measurement_object_color, 22)                                                                                    \
    P(current_measurement_id, 23)                                                                                      \
    P(reuse_del_id, 24) /* numbers of deleted welds are given out again; no part keeps this one */
// Lengths are kept in millimetres and pass in units of the work part; but for the last two, which are plain numbers.
#define WELD_REAL_PREFERENCES(P)                                                                                       \
    P(groove_min_edge_dist, 2)                                                                                         \
    P(fillet_min_edge_dist, 5)                                                                                         \
    P(plgslt_min_edge_dist, 6)                                                                                         \
    P(edge_maximum_gap, 7)                                                                                             \
    P(edge_minimum_gap, 8)                                                                                             \
    P(edge_min_edge_dist, 9)                                                                                           \
    P(arcspot_maximum_gap, 10)                                                                                         \
    P(arcspot_minimum_gap, 11)                                                                                         \
    P(arcspot_min_edge_dist, 12)                                                                                       \
    P(arcspot_min_spacing, 13)                                                                                         \
    P(resspot_min_spacing, 14)                                                                                         \
    P(resspot_min_edge_dist, 15)                                                                                       \
    P(resspot_maximum_gap, 16)                                                                                         \
    P(resspot_minimum_gap, 17)                                                                                         \
    P(seam_min_spacing, 18)                                                                                            \
    P(seam_min_edge_dist, 19)                                                                                          \
    P(seam_maximum_gap, 20)                                                                                            \
    P(seam_minimum_gap, 21)                                                                                            \
    P(bead_maximum_gap, 22)                                                                                            \
    P(bead_minimum_gap, 23)                                                                                            \
    P(bead_min_edge_dist, 24)                                                                                          \
    P(bead_min_spacing, 25)                                                                                            \
    P(tape_maximum_gap, 26)                                                                                            \
    P(tape_minimum_gap, 27)                                                                                            \
    P(dollop_maximum_gap, 28)                                                                                          \
    P(dollop_minimum_gap, 29)                                                                                          \
    P(dollop_min_edge_dist, 30)                                                                                        \
    P(dollop_min_spacing, 31)                                                                                          \
    P(clinch_maximum_gap, 32)                                                                                          \
    P(clinch_minimum_gap, 33)                                                                                          \
    P(clinch_min_edge_dist, 34)                                                                                        \
    P(clinch_min_spacing, 35)                                                                                          \
    P(arc_weld_grid_top_disp, 36)                                                                                      \
    P(arc_weld_grid_endcap_disp, 37)
#define WELD_TEXT_PREFERENCES(P)                                                                                       \
    P(stds, 0) /* of weld symbols: "ISO" */                                                                            \
    P(group_id_lower_range, 1)                                                                                         \
    P(group_id_upper_range, 2)                                                                                         \
    P(conn_part_num_title, 3) /* the part attribute that names a connected part */                                     \
    P(ref_set_name, 4)                                                                                                 \
    P(datum_conn_part_num_title, 5)                                                                                    \
    P(datum_name_prefix, 6)                                                                                            \
    P(measurement_conn_part_num_title, 7)                                                                              \
    P(measurement_name_prefix, 8)                                                                                      \
    P(weld_name_prefix, 9)
// What stands before and behind the names of datums and measurements, as the user chose it.
#define WELD_LIST_PREFERENCES(P)                                                                                       \
    P(datum_prefix, 0)                                                                                                 \
    P(datum_suffix, 1)                                                                                                 \
    P(measurement_prefix, 2)                                                                                           \
    P(measurement_suffix, 3)

namespace KYR::Weld {
namespace Preference {
#define WELD_PLACE(NAME, PLACE) NAME = PLACE,
enum Integer { WELD_INTEGER_PREFERENCES(WELD_PLACE) integers };
enum Real { WELD_REAL_PREFERENCES(WELD_PLACE) reals };
enum Text { WELD_TEXT_PREFERENCES(WELD_PLACE) texts };
enum List { WELD_LIST_PREFERENCES(WELD_PLACE) lists };
#undef WELD_PLACE
} // namespace Preference

struct Preferences {
    std::array<int, Preference::integers> integers{};
    std::array<double, Preference::reals> reals{};
    std::array<std::string, Preference::texts> texts{};
    std::array<std::vector<std::string>, Preference::lists> lists{};

    int& operator[](Preference::Integer p) { return integers[p]; }
    double& operator[](Preference::Real p) { return reals[p]; } // millimetres
    std::string& operator[](Preference::Text p) { return texts[p]; }
    std::vector<std::string>& operator[](Preference::List p) { return lists[p]; }
    int operator[](Preference::Integer p) const { return integers[p]; }
    double operator[](Preference::Real p) const { return reals[p]; }
    const std::string& operator[](Preference::Text p) const { return texts[p]; }
    const std::vector<std::string>& operator[](Preference::List p) const { return lists[p]; }
    bool operator==(const Preferences&) const = default;
};
Preferences& CurrentPreferences();
enum class Missing { raises, stays_built_in }; // a customer default without value: 204, or a line in the log
// For the current set, texts that are too long are passed over with a message. A part takes them as they are.
enum class LongTexts { passed_over, taken };
Preferences AskCustomerDefaults(Missing, LongTexts = LongTexts::passed_over);
constexpr int NumberBefore(int first) { return first < 1 ? first : first - 1; } // current until one is given out
void RestartNumbers(Preferences&);                                              // of all families

// Some are no longer a matter of choice: the current set answers the same for them, whatever was stored.
int AskPreference(Preference::Integer);
double AskPreference(Preference::Real);
int AskInForce(const Preferences&, Preference::Integer);
double AskInForce(const Preferences&, Preference::Real); // in millimetres
inline const std::string& AskPreference(Preference::Text p) { return CurrentPreferences()[p]; }
inline const std::vector<std::string>& AskPreference(Preference::List p) { return CurrentPreferences()[p]; }
void SetPreference(Preference::Integer, int);
void SetPreference(Preference::Real, double);
void SetPreference(Preference::Text, const std::string&);
void SetPreference(Preference::List, const std::vector<std::string>&); // an empty list changes nothing
int AskDefault(Preference::Integer);
double AskDefault(Preference::Real);
const std::string& AskDefault(Preference::Text);
const std::vector<std::string>& AskDefault(Preference::List);
} // namespace KYR::Weld

#define WELD_INTEGER(NAME, PLACE) WELD_ACCESSORS(int, NAME)
#define WELD_REAL(NAME, PLACE) WELD_ACCESSORS(double, NAME)
#define WELD_TEXT(NAME, PLACE) WELD_ACCESSORS(std::string, NAME)
#define WELD_LIST(NAME, PLACE) WELD_ACCESSORS(std::vector<std::string>, NAME)
#define WELD_ALL_ACCESSORS                                                                                             \
    WELD_INTEGER_PREFERENCES(WELD_INTEGER)                                                                             \
    WELD_REAL_PREFERENCES(WELD_REAL) WELD_TEXT_PREFERENCES(WELD_TEXT) WELD_LIST_PREFERENCES(WELD_LIST)
#define WELD_ACCESSORS(T, NAME)                                                                                        \
    T WELD_ask_pref_##NAME();                                                                                          \
    T WELD_ask_def_##NAME();                                                                                           \
    void WELD_set_pref_##NAME(const T&);
WELD_ALL_ACCESSORS
#undef WELD_ACCESSORS

double WELD_ask_part_units_factor(); // units of the work part in a millimetre; 1 without a part
int WELD_prf_initialize();           // both sets anew, from the customer defaults; 0
int WELD_initialize();               // the same, and what parts need to keep theirs: when the module is loaded
