// Under which names the commands of the module report to the customer exits when they end.
#include "host/builder/command.h"
#include "host/feature/fset.h"
#include "host/feature/module_root.h"
#include "host/system/library.h"
#include "weld/base/exits/point_exit_builder.h"
#include "weld/base/exits/weld_object_builder.h"
#include "weld/base/feature/weld_parms.h"

namespace KYR::WeldJA {
namespace {
using Name = WeldObjectBuilder::CommandName;
// Tells the customer exits which welds a finished command has made or changed. Raise finds the
// command in the table by the class name of its builder, has report_welds fill the working
// features of ModuleRoot if the command has left them empty, and lets by_family correct the name.
// The callbacks come last. This order matters, since by_family reads the first working feature and
// the list has to be filled by then.
struct Command {
    std::string_view builder; // its class in "QVOpen.Weld"
    Name name;
    PointCommand of_points = PointCommand::None;
};
// A builder that isn't listed raises no exits at all. Two builders may share one name, as both
// groove builders do, but a builder listed twice would be found by its first row only.
constexpr Command commands[] = {
    {"GrooveBuilder", Name::Groove},
    {"WeldGrooveBuilder", Name::Groove},
    {"FilletBuilder", Name::Fillet},
    {"UserDefinedWeldBuilder", Name::UserDefined},
    {"WeldPointBuilder", Name::WeldPoint, PointCommand::WeldPoint},
    {"WeldBeadBuilder", Name::Bead},
    {"WeldFillBuilder", Name::Fill},
    {"WeldImportBuilder", Name::ImportCsv},
    {"AutoPointBuilder", Name::EasySpot, PointCommand::EasySpot},
    {"EasyPatternBuilder", Name::EasyMeasurementPattern},
    {"PlugSlotBuilder", Name::PlugSlot},
    {"WeldJointBuilder", Name::Joint},
    {"DatumSurfaceBuilder", Name::DatumSurface},
    {"DatumPinBuilder", Name::DatumPin},
    {"SurfaceWeldBuilder", Name::SurfaceWeld},
    {"CompoundWeldBuilder", Name::Compound},
    {"CharacteristicsBuilder", Name::WeldAttribute},
    {"EdgePrepValuesBuilder", Name::JointDefinition},
    {"JointmarkBuilder", Name::Jointmark, PointCommand::Jointmark},
    {"PointMarkBuilder", Name::WeldPointWizard, PointCommand::WeldPointWizard},
    {"TransformBuilder", Name::Transform},
};

bool is_reported(const FEATURE_RECORD* f) { // a set stands for its members
    return parms_of<Weld::WeldParms>(f) && !FSET_frec_is_a_group(f);
}
void report(const tag_list& made, const OM::Set& before) {
    // The status follows from the tags noted before the command: with 10 in that set, a weld 10 is
    // reported as modified and a weld 11 as newly created.
    for (const tag_t t : made)
        if (auto* f = OM::find_as<FEATURE_RECORD>(t); is_reported(f))
            ModuleRoot::AddWorkingFeatures({&f, 1}, before.contains(t) ? ModuleRoot::Status::modified
                                                                       : ModuleRoot::Status::newly_created);
}
// Some commands report their welds themselves: of a whole set only those that they have touched. Patterns don't say
// which points they have made.
void report_welds(JAX_BUILDER& builder, const OM::Set& before) {
    if (ModuleRoot::AskSizeWorkingFeatures() == 0) report(builder.GetCommittedObjects(), before);
    // The size is asked again because the committed objects may have held no reportable weld. Only
    // then are all features searched.
    if (ModuleRoot::AskSizeWorkingFeatures() > 0) return;
    tag_list fresh;
    // This search can find new features only, so a weld that was merely modified is not reported
    // by this way.
    for (const auto* f : OM::objects_of<FEATURE_RECORD>(0))
        if (!before.contains(f->ask_tag())) fresh.push_back(f->ask_tag());
    report(fresh, before);
}

// The command for weld points also makes datums and measurements.
Command by_family(Command command) {
    const auto made = ModuleRoot::AskWorkingFeatures();
    const auto* first =
        made.empty() ? nullptr : parms_of<Weld::WeldParms>(OM::find_as<FEATURE_RECORD>(made[0].feature));
    // The first working feature decides for the whole command. An empty list, or a command other
    // than WeldPoint, counts as family weld and leaves the row unchanged.
    const Weld::Family family =
        first && command.name == Name::WeldPoint ? Weld::AskFamily(first->Kind()) : Weld::Family::weld;
    if (family == Weld::Family::datum) return {command.builder, Name::DatumLocator, PointCommand::DatumLocator};
    if (family == Weld::Family::measurement)
        return {command.builder, Name::MeasurementLocator, PointCommand::MeasurementLocator};
    return command;
}

struct CommandExits : ICommandExits {
    bool AreHeard() const override { return WeldObjectBuilder::AskUserExitRegistered(); }
    void Raise(JAX_BUILDER& builder, const OM::Set& before) const override {
        const std::string of_class = builder.ask_journal_class_name();
        // "QVOpen.Weld.FilletBuilder" is looked up as "FilletBuilder". Without a dot rfind gives
        // npos, npos + 1 wraps to 0 and the whole name is used.
        const auto known = std::ranges::find(commands, of_class.substr(of_class.rfind('.') + 1), &Command::builder);
        if (known == std::end(commands)) return;
        report_welds(builder, before);
        const Command command = by_family(*known);
        // Commands with a point command raise two callbacks, the one for points first.
        if (command.of_points != PointCommand::None)
            WeldPointExitBuilder::InvokeWeldPointCallback(command.of_points, true);
        WeldObjectBuilder::InvokeWorkingFeaturesCallback(command.name, true);
    }
} exits;
const System::LibraryCallbackRegistrant published(static_cast<ICommandExits*>(&exits));
} // namespace
} // namespace KYR::WeldJA
