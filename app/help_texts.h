// What "seam help" tells in prose: how scripts begin, and what to know of single classes.
#pragma once
#include <string_view>

namespace HelpTexts {
// The text starts right after the opening parenthesis, so that no empty line comes first, and line
// breaks, quotes and backslashes are printed as they stand here. It must not hold a closing
// parenthesis directly followed by a double quote, which would end it. help() prints it as an
// argument of printf, so a percent sign needs no doubling. Its last line ends in a colon because
// the list of classes follows at once. lines_with() searches it line by line and shows a hit
// without its neighbours, so it helps when a line makes sense by itself.
inline constexpr const char* how_scripts_begin =
    R"(Scripts are written in JavaScript (ECMAScript 5: with var and function, without let and =>). They have
  QVOpen.find(NAME)       an object, under the name that "seam show" lists; QVOpen.find("") is the part
  QVOpen.isNew(OBJECT)    whether this run has made it, as in LIST.filter(QVOpen.isNew)
  args                    what stands after the part when the script is run, as texts. Scripts read no files: what stands
                          in one comes this way, as in: seam run SCRIPT.js PART.prt $(cat sizes.txt)
  print(...)              writes a line
  QVOpen.ranges([])       many names in few words, such as SPW1-SPW48
  QVOpen.platesOf(WELD)   the plates that a weld joins. Their GetJournalidentifier() is the name that "seam show" lists;
                          GetName() is what the STEP file calls them, often all alike
  QVOpen.each([], KNOWN)  which of the names in KNOWN such texts mean
  QVOpen.length(TEXT, NAME)  the length above 0 that a person wrote, such as 5, 5/16, 1-1/4 or "8 mm", in the units of the
                          part at work. NAME is what an error calls it; a third argument is the least that it may be
  QVOpen.number(TEXT, NAME)  the same for angles, counts and shares, which have no unit
  QVOpen.points([])       the points of such texts as "10,20,0", or "10", "20", "0"
  QVOpen.exists(FILE)     whether there is such a file
  QVOpen.include(FILE)    runs another script first, which lies beside this one, and shares its functions and variables
  QVOpen.forEach([], FUNCTION)  calls it with each entry and its index, as the list's own forEach() does. Where that lays welds, copies of
                          the program work ahead on all cores: it must leave files alone
  QVOpen.quietly(FUNCTION)  what it gives; none of its messages are shown, as of a trial that is taken back
  QVOpen.command(SCRIPT, [])  the command that runs a script beside this one with these words, each of them quoted, on the
                          same part, or on a FILE that comes third, with the --defaults and --check of this run
  QVOpen.settings         these two, as that command has them
  QVOpen.commandInstead(SCRIPT, [])  the same for errors, after which this run saves nothing
  QVOpen.replay(UNITS)    begins journals: from there on a question may lack its answer, and only a change that needs it stops
  QVOpen.counted(LIST, {faces: 4})  the list of a journal that had 4; with more or fewer, none can be told from another

This welds the tee of app/example:
  var part = QVOpen.find(""), rules = QVOpen.ScRuleFactory;
  var fillet = QVOpen.Weld.WeldManager(part).CreateFilletBuilder(null);
  fillet.GetFaceset1().ReplaceRules([rules.CreateFaceRule([QVOpen.find("O2/F.6")])]);
  fillet.GetFaceset2().ReplaceRules([rules.CreateFaceRule([QVOpen.find("O3/F.3")])]);
  fillet.SetContourtype(QVOpen.Weld.FilletBuilder.EnumContour.Convex);
  fillet.GetContourheight().SetFormula(1); // of the crown, which else has 1.875 mm whatever the leg
  fillet.GetFirstleg().SetFormula(5);
  fillet.Commit();
  // An edit: the builder gets the weld in place of null. Some kinds also commit a set, which has no ID.
  var weld = fillet.GetCommittedObjects().filter(function (made) { return made.HasUserAttribute("ID"); })[0];
  var edit = QVOpen.Weld.WeldManager(part).CreateFilletBuilder(weld);
  edit.GetFirstleg().SetFormula(7);
  // A handler hears what each command has made or changed, also those of scripts that this one includes.
  QVOpen.Weld.CustomManager.AddModifyFeatureHandler(function (command) {
      command.GetFeatureInformation().forEach(function (changed) { print(changed.Feature.GetName()); });
  });
  edit.Commit();

What a method "gives" is its answer; where it gives several things, the answer is one object with these members.
QVOpen.Update.LogForDeletion([weld]) and then QVOpen.Update.Run() delete a weld.
A second Commit() of one builder edits what the first one has made. Only plugs, slots, copies of a TransformBuilder, weld
points and measurement patterns are made once more: open those for editing instead.
QVOpen.Weld.Inventory lists the plates and welds that a part shows. GetFeatureType() of a weld tells what edits it:
  FILLET_WELD             CreateFilletBuilder         WELD_POINT, WELD_POINTBC   CreateWeldPointBuilder
  WELD_GROOVE             CreateWeldGroove1Builder    WELD_POINTMARK_ELEMENT     EditSinglePointMarkFeature
  WELD_PLUGSLOT           CreatePlugSlotBuilder       JOINTMARK ELEMENT          EditSingleJointmarkFeature
  Surface Weld            CreateSurfaceWeldBuilder    WELD_BODY_LOCATOR_PIN      CreateDatumPinBuilder
  WELD_BEAD               CreateWeldBeadBuilder       WELD_BODY_LOCATOR_SURFACE  CreateDatumSurfaceBuilder
  WELD_FILL               CreateFillBuilder           WELD_JOINT                 CreateJointBuilder
  WELD_MIRROR, _TRANSLATE CreateTransformBuilder      WELD_PREPARATION           CreateEdgePrepBuilder
Spot welds are of two types: spots.js lays rows of WELD_POINTMARK_ELEMENT, CreateWeldPointBuilder makes WELD_POINT.
What a weld says of itself is an attribute: weld.GetUserAttribute("ID"). Its lengths and volumes count in the units of its
own part. QVOpen.Weld.Sizes.GetSize(weld, "Segment Length") gives them in those of the part at work, NaN where
the weld has none, and GetPlace(weld, null) where a point stands there. "Weld Volume" is called "Estimated Volume" by surface welds and joints.
"seam run app/scripts/export.js PART.prt -" lists all attributes of the welds with their titles.

"seam help CLASS" tells more of each class, and "seam help MEMBER" which classes have it:
)";

// Shared by the notes on FilletBuilder and WeldGrooveBuilder, so a change of words shows in the
// help of both. The order it tells matters to scripts that take the first committed object: here
// that is a weld and the set comes last, while GetFeature() would hand them the set.
inline constexpr const char* in_a_set =
    "Welds lie in a set: GetFeature() gives the set, and GetCommittedObjects() the welds and then the set.";
// The counterpart of in_a_set, for builders whose result has no set around it. Several entries of
// class_notes share it. The one on DatumCommonBuilder also appears for classes derived from that,
// as Help::print() matches with is_a(), so they need no entry of their own.
inline constexpr const char* itself = "Commit() gives the weld itself, as GetCommittedObjects() does.";
// The distances are counted from the ends of the joint inwards and are not positions along it: on
// a joint of 100, a start distance of 10 and an end distance of 20 leave a weld of 70, from 10 to
// 80. An end distance of 80 would instead stop it 80 before the end. Shared by fillet and groove
// welds, which both have Faceset1 and a direction.
inline constexpr const char* from_its_start =
    "Seen from outside, a weld runs from its start with Faceset1 on its left. Start and "
    "end distances are what it lacks there.";
// Spacing leaves out the weld itself, so it is not the distance from one start to the next. Three
// welds of 50 with a spacing of 100 begin at 0, 150 and 300 and reach to 350. Each method is named
// after the two values that are given, and the third is reckoned: on these 350, NumberLength with
// 3 and 50 leaves 200 for two gaps, hence a spacing of 100.
inline constexpr const char* skip_welds =
    "Spacing is the gap between two skip welds. NumberLength reckons it, NumberSpacing the "
    "length, and SpacingLength the number.";
// What a builder takes without a word, and what a script would wonder about afterwards.
struct ClassNote {
    // The full name of a class with its dots, as Class::name has it; the short form that "seam
    // help" takes from a user is not resolved here. Help::heir() compares it for equality, and
    // Help::print() with is_a(), so a note on a base class also reaches the derived ones. It need
    // not be a builder: the table has notes on QVOpen.Edge and QVOpen.Update as well. The compiler
    // checks none of these names, so one has to be changed here when its class is renamed.
    std::string_view builder;
    // Must point to a text that lasts, as the literals here do, and must not be null: heir()
    // builds a string from it. It is printed behind two blanks on one line however long, so a line
    // break inside it would leave the rest without its indent. As it goes out as an argument of
    // printf, percent signs are plain characters.
    const char* text;
};
// One entry for each note, and as many for a class as it needs; they are printed in the order of
// the table. For a class with bases, their notes mix with its own in that order, so what matters
// most belongs first. The loops take the size from the array, so a new entry needs no change
// elsewhere. Literals that follow each other are joined without a blank: a piece that is continued
// has to end in one. These texts are not searched when a user asks for a word; they appear with
// their class alone.
inline constexpr ClassNote class_notes[] = {
    {"QVOpen.Assemblies.ComponentAssembly", "Welds follow a component that was moved, and tell what is in doubt, after "
                                            "QVOpen.Update.Run()."},
    {"QVOpen.Update",
     "A script ends with an update of its own, which saves welds that cannot be built with a note. Run() "
     "throws for them once all else is built: a script that catches that goes on."},
    {"QVOpen.Weld.PlatePairs",
     "Corners are those that are still open between Plate and Other. A weld there lies between the faces Side and "
     "Ground; "
     "Place is the middle of its root, and how long that is. Due tells what goes there: Line and Hollow are not welded "
     "unasked."},
    {"QVOpen.Weld.Inventory",
     "Plates are solids that no weld has made, without the copies that welds and bevels cut; hidden ones as well."},
    {"QVOpen.Weld.Inventory",
     "Welds are those of the part, its subsets, sub-assemblies and plates, with joints, datums and measurements, once "
     "for each place. Component shows it; null: it lies in the part itself. IsOwn: it belongs to the design of the "
     "part, so that commands may change it; others are changed in the file of their component. Objects: its bodies, "
     "points and curves in the place where they are shown. GetJoinedPlates(Weld, Component) gives its plates there: "
     "bodies, or the components that a spot joins."},
    {"QVOpen.PlateCollection",
     "MeasureThickness takes an edge of a plate, or one of its faces and a curve beside that. "
     "0: the plate has no two sides there."},
    {"QVOpen.Weld.Bevels",
     "GetPlates(joint) gives a plate for each side, with the Bevel that is cut for this joint, or null. GetJointsAlike "
     "gives the joints of all uses of these plates, GetGrooves the welds that are cut along one."},
    {"QVOpen.Expression", "SetFormula takes a formula, in which 1-1/4 is 0.75. QVOpen.length(\"1-1/4\", \"the leg\") "
                          "reads it as people write it."},
    {"QVOpen.Weld.FilletBuilder", in_a_set},
    {"QVOpen.Weld.FilletBuilder", from_its_start},
    {"QVOpen.Weld.FilletBuilder",
     "Startvector true turns it round. With SpacingLength, a shorter weld takes the rest."},
    {"QVOpen.Weld.FilletBuilder", skip_welds},
    {"QVOpen.Weld.WeldGrooveBuilder", in_a_set},
    {"QVOpen.Weld.WeldGrooveBuilder", from_its_start},
    {"QVOpen.Weld.WeldGrooveBuilder", skip_welds},
    {"QVOpen.Weld.WeldGrooveBuilder",
     "Penetrationdepth counts down from the top faces, and Grooveangle from wall to wall. BevelGroove and JGroove "
     "have their slope on the side of Faceset2: it counts from the normal of these faces, so that a bevel of 50 "
     "degrees "
     "beside a plate that leans by 30 opens by 20 on one side, and by 80 on the other."},
    {"QVOpen.Weld.WeldPointBuilder", "GetCommittedObjects() gives linked faces, then the points, and then their set."},
    {"QVOpen.Weld.JointmarkBuilder",
     "Marks lie in a row: GetFeature() gives the row, and GetCommittedObjects() the row "
     "and then its marks."},
    {"QVOpen.Weld.PlugSlotBuilder", "Welds lie in no set: GetCommittedObjects() gives one for each hole, and "
                                    "GetFeature() the first of them."},
    {"QVOpen.Weld.FilletBuilder",
     "A weld ends at ribs and other plates that stand in its way, and at groove welds. AskOtherPlaces() tells after "
     "Commit() where else the picked faces meet and another weld has room; PickPlace(place.Point) in a new builder "
     "with "
     "the same faces makes it. With Onlywhereopen a weld takes what other fillets leave of the joint, and Commit() "
     "raises 3630287 when they leave nothing."},
    {"QVOpen.Weld.FilletBuilder",
     "A weld that goes all round begins and ends at the corner before Seedpoint1. With Directtoggle one with distances "
     "runs over that corner, and they are how far it reaches to either side."},
    {"QVOpen.Weld.FilletBuilder",
     "Where a weld ends at another plate, Startdist and Enddist take a point of that with SetPoint, such as "
     "QVOpen.PointCollection(part).CreatePointOnCurve(edge, 0). The weld then ends there wherever the plate goes; a "
     "distance stays the same when the joint becomes longer."},
    {"QVOpen.Weld.FilletBuilder", "A Disttolerance of 0 takes that of the part; other builders refuse it."},
    {"QVOpen.Weld.GrooveBuilder", "WeldGrooveBuilder makes and edits groove welds."},
    {"QVOpen.Weld.WeldGrooveBuilder",
     "Prepareedges EntireLength bevels the plates as far as they lie beside each other, whatever the limits of the "
     "weld; another weld there takes Edgetype Prepared. WeldLimits bevels them only as far as this weld runs."},
    {"QVOpen.Weld.WeldGrooveBuilder",
     "Rootopening counts with Isrootopening true, and Rootpenetration with Isrootpenetration true."},
    {"QVOpen.Weld.WeldGrooveBuilder",
     "Where a plate stands off or leans, the weld also fills the gap below it, as far in as the groove is deep."},
    {"QVOpen.Weld.JointmarkBuilder",
     "A new row takes the faces of each panel with NewFaceSets, UpdateReferenceSheet(true), NewGuide, the guide's "
     "CreateGuideCurves, AppendPoints(true, null) and Commit, in this order. With Method Points, "
     "GetSelectpointsobject() "
     "takes the place of the guide."},
    {"QVOpen.Weld.JointmarkGuideBuilder",
     "CenterLine takes the edges of its two sides in Section1 and Section2, OffsetFromEdge its edges in Section3, and "
     "ExistingCurve its curve in Section4."},
    {"QVOpen.Weld.JointItemBuilder", "Weldtype is a number of QVOpen.Weld.WeldJointBuilder.WeldTypes."},
    {"QVOpen.Weld.JointItemBuilder",
     "Of a T-joint, Placementface is the foot of the standing plate, and Targetface what "
     "it stands on; the weld lies beside the foot."},
    {"QVOpen.Weld.JointItemBuilder",
     "Of a butt joint, Primaryface and Secondaryface are the flush sides, whose edges meet."},
    {"QVOpen.Edge",
     "What picks an edge runs along it as \"seam show --edges\" lists it, which may be from its end point "
     "to its start point."},
    {"QVOpen.Weld.PlugSlotBuilder",
     "Edge1 takes the edges of the holes in Face1. The weld is as high as Contourdepth."},
    {"QVOpen.Weld.PlugSlotBuilder",
     "The crown of a Convex weld is as wide as the hole and Contourheight high: flat, with a rounded rim, and no "
     "spherical cap. A Concave weld has a dish of the same shape."},
    {"QVOpen.Weld.WeldPointBuilder",
     "A new row takes SetFaceSet, CommitFaceSets, CommitReferenceSheets(Creation), SetFirstSection, CreateOffsetCurve, "
     "CommitSection and CalculateWeldPoints, in this order."},
    {"QVOpen.Weld.AutoPointBuilder", "GetCommittedObjects() gives the points; Commit() gives null."},
    {"QVOpen.Weld.AutoPointBuilder", "A flange too short for MimimumNumberPointsOnOverlap points at the maximum "
                                     "spacing gets three, or fewer where these "
                                     "would stand closer than the minimum spacing."},
    {"QVOpen.Weld.AutoPointBuilder",
     "MinimumSpacingBetweenPoints -1 leaves it to the site: welds keep the distances by which the advisor checks, from "
     "each other, from edges and from bends."},
    {"QVOpen.Weld.DatumSurfaceBuilder",
     "A new datum takes its sizes from the site with SetCustomtypename(\"Surface\")."},
    {"QVOpen.Weld.DatumPinBuilder", "A new datum takes its sizes from the site with SetCustomtypename(\"pin\")."},
    {"QVOpen.Weld.DatumPinBuilder",
     "Boundarycurve takes the edges of a hole, and InitializeAxis() then puts the pin into "
     "its middle; without that it stays at the origin. It also chooses the axes that the pin holds: set others after "
     "it."},
    {"QVOpen.Weld.WeldBeadBuilder", itself},
    {"QVOpen.Weld.WeldBeadBuilder",
     "Selecttopparts takes the primary faces, which every bead needs, and Selectbottomparts "
     "the secondary ones. Beadlocation tells on which it lies."},
    {"QVOpen.Weld.SurfaceWeldBuilder", itself},
    {"QVOpen.Weld.SurfaceWeldBuilder", "Nameprefix counts only with Destination NewComponent."},
    {"QVOpen.Weld.DatumCommonBuilder", itself},
    {"QVOpen.Weld.TransformBuilder", itself},
    {"QVOpen.Weld.TransformBuilder",
     "Features takes fillet, groove, plug, slot, user-defined and transformed welds, beads and fills."},
    {"QVOpen.Weld.CompoundWeldBuilder", itself},
    {"QVOpen.Weld.WeldJointBuilder",
     "Of new joints, GetCommittedObjects() gives all that were found, and Commit() the last."},
    {"QVOpen.Weld.UserDefinedWeldBuilder", "GetCommittedObjects() gives the weld and then its set."},
    {"QVOpen.Weld.WeldBeadPathBuilder",
     "Offsetinface counts to the left of the path, seen from outside the faces of Selecttopparts, and with "
     "Reverseoffsetdirection to its right. The pathtangent of UpdatePath() tells which way the path runs."},
    {"QVOpen.Weld.WeldBeadSizeBuilder", "Sizestring leaves the sizes as they are; it tells which preset they match."},
    {"QVOpen.Weld.WeldBeadBuilder", "Outputtype at an edit changes the weld's behaviour, not its colour."},
    {"QVOpen.Weld.WeldFillBuilder", "GetCommittedObjects() gives the layers of a new fill and then their set."},
    {"QVOpen.Weld.WeldFillBuilder", "With Subdivideregion the fill consists of the strips that NewFillStrip adds."},
    {"QVOpen.Weld.WeldFillBuilder", "An Innerboundary needs placement faces of at least two bodies."},
    {"QVOpen.Weld.EasyPatternBuilder",
     "A new pattern in inches has a Lengthandwidth of 0.02: needles, hardly to be seen."},
    {"QVOpen.Weld.WeldFillBuilder", "A new fill has a Width of 5 and an Extrudeheight of 1, also in inches."},
    {"QVOpen.Weld.WeldFillBuilder", "Extenddistance and Changevieworientation have no effect."},
    {"QVOpen.Weld.WeldJointBuilder",
     "GetShipcomponent() takes the plates among which ShowJoints() finds joints; without any it finds none."},
    {"QVOpen.Weld.WeldJointBuilder",
     "Split() divides the joints whose curves GetJoint() holds. ShowJoints() puts none there: "
     "GetNewlyCreatedJoints().curves are those that it has found."},
    {"QVOpen.Weld.WeldJointBuilder",
     "Without SetDuplicatecheck(true), ShowJoints() finds joints that there are already once more."},
    {"QVOpen.Weld.WeldJointBuilder",
     "An edit ignores prefixes, Destination, Weldtype, colours, fonts and widths; UpdateJointType changes the type."},
    {"QVOpen.Weld.WeldJointBuilder", "An edit takes other faces and edges only after ShowJoints(). A joint in several "
                                     "segments takes those of its items."},
    {"QVOpen.Weld.WeldJointBuilder",
     "GetJointLimits(curve).SetReverse(true) takes the other stretch of a ring; that of GetLimits() has no effect."},
    {"QVOpen.Weld.WeldJointBuilder",
     "When an edit splits a joint, only the first segment keeps symbol, finish and leave-loose lengths."},
    {"QVOpen.Weld.JointExitBuilder", "The steps of a plate begin with UpperChamfer at the edge that the joint runs "
                                     "along, or at the flush side of a butt "
                                     "joint. Together they are as thick as the plate."},
    {"QVOpen.Weld.JointExitBuilder", "Lengths count in the units of the part that holds the joint."},
    {"QVOpen.Weld.EdgePrepBuilder", "Weldobjects takes joints. CreateJointExitBuilder(joint) gives them their bevels "
                                    "first: SetEdgePrepValues for each "
                                    "step of each Side, SetRootopening and Commit."},
    {"QVOpen.Weld.EdgePrepBuilder", "GetCommittedObjects() gives a bevel for each plate that was cut."},
    {"QVOpen.Weld.EdgePrepValuesBuilder", "Lengths count in the units of the part that holds the joint."},
    {"QVOpen.Weld.EdgePrepValuesBuilder",
     "While Valuesoption is Computed, the handler of a site replaces the bevels that were entered."},
    {"QVOpen.Weld.EdgePrepValuesBuilder",
     "Leave-loose lengths, symbols and finish are kept in a workset only; elsewhere JointExitBuilder stores them."},
    {"QVOpen.Weld.WeldAdvisorBuilder",
     "DeleteFeaturesFromResult takes the Entity of what GetFailedObjects gives, not the feature of a weld."},
    {"QVOpen.Weld.ExportWeldBuilder", "SetExportedAttributes chooses the columns, and ReadAttributesFromWelds() takes "
                                      "all attributes of the welds; without either, a CSV file stays empty."},
    {"QVOpen.Weld.ExportWeldBuilder", "Texts are written as they are. A spreadsheet takes one that begins with = for a "
                                      "formula, unless its column is imported as text."},
    {"QVOpen.Weld.ExportWeldBuilder", "Attributeorigin Df is for worksets; elsewhere the file gets no welds."},
    {"QVOpen.Weld.InformationBuilder", "Attributeorigin Df is for worksets; elsewhere it tells the same as Object."},
    {"QVOpen.Weld.ExportWeldJointBuilder", "Outputfilletfaceinfo has no effect; Outputfaceinfo has."},
    {"QVOpen.Weld.WeldLabelBuilder",
     "GetCommittedObjects() gives the labels; Commit() gives null. \"[0.1@Title]\" in the text shows an attribute."},
    {"QVOpen.Weld.AutoWeldSymbolsBuilder", "Commit() gives the last symbol. QVOpen.Annotations.AnnotationManager(part)."
                                           "GetContents() has them all."},
    {"QVOpen.Weld.EasyPatternBuilder",
     "Commit() gives null. QVOpen.isNew tells the measurement points that it has made from "
     "the other features."},
    {"QVOpen.Weld.WeldImportBuilder", "GetCommittedObjects() gives a weld, datum or measurement point for each row."},
    {"QVOpen.Weld.WeldImportBuilder", "A Templatefile that does not exist is ignored."},
    {"QVOpen.Weld.WeldPreferenceBuilder", "An empty list leaves the selected prefixes as they are."},
};
} // namespace HelpTexts
