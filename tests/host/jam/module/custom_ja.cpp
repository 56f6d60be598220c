/*
 * Gives scripts functions that need no object: they list the welds of a part, fail in a chosen
 * way, and send lists, texts, points and structs back. AddWeldJointHandler keeps a callback in a
 * static variable, and CallBack does nothing until one is there.
 */
#include "host/jam/describe.h"
#include "toy.h"
#include <csignal>
#include <stdexcept>
#define JA_PREFIX TOY_CUSTOM
CLASS(toy::Custom, "QVOpen.TaggedObjectCollection", 4, none)

static Callback handler;
static int add_handler(Callback c) {
    // There is one place for a handler, so a second one replaces the first.
    handler = c;
    return 7;
}
static void call_back(tag_t t) {
    if (handler) handler->invoke({&t, 1});
}
// [1, 2.5] with "mm" gives 3.5, the unit twice, and the point (3.5, 0, 1).
static std::tuple<double, std::vector<std::string>, std::vector<Point3>> sum(std::vector<double> a, std::string unit) {
    double s = 0;
    for (const double x : a) s += x;
    return {s, std::vector<std::string>(a.size(), unit), {{s, 0, 1}}};
}
static std::vector<tag_t> welds(tag_t part, bool reversed) {
    std::vector<tag_t> out;
    for (const auto* o : KYR::OM::objects_of(part, toy::Weld::ThisClass())) out.push_back(o->ask_tag());
    if (reversed) std::reverse(out.begin(), out.end());
    return out;
}
// A number without a branch here comes back as the error code itself: 7 is error 7.
static Code fail(int how) {
    if (how == 1) throw std::runtime_error("from the library");
    if (how == 2) raise(SIGSEGV);
    if (how == 3) ERROR_raise(66, "a quiet error");
    if (how == 4) ERROR_raise(65, "a quieter error");
    if (how == 5) throw how; // as a library beneath may do
    return {how};
}

METHOD_N(19, locate_welds, LocateWelds, ([](tag_t part) { return welds(part, false); }), in("part"),
         out("foundobjectsarray"))
METHOD_N(20, locate_welds_component_option, LocateWelds, welds, in("part"), in("reversed"), out("foundobjectsarray"))
METHOD_AS(add_weld_joint_handler, AddWeldJointHandler, add_handler, in("handler"), result("id"))
METHOD_AS(call_back, CallBack, call_back, in("object"))
METHOD_AS(fail, Fail, fail, in("how"))
METHOD_AS(sum, Sum, sum, in("values"), in("unit"), out("sum"), out("units"), out("points"))
METHOD_AS(log, Log, ([](tag_t t) { return std::vector{toy::LogInfo{t, "it fails"}}; }), in("object"), out("entries"))
