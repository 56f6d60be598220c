// One fillet between faces of two plates, with equal legs; `set` may set more of its builder. Where they touch, plates are
// welded as they are. Only those with a gap between them are extended to each other. Needs the weld manager.
function filletBeside(faces1, faces2, leg, set) {
    var fillet = manager.CreateFilletBuilder(null);
    try {
        pick(fillet.GetFaceset1(), faces1);
        pick(fillet.GetFaceset2(), faces2);
        fillet.GetFirstleg().SetFormula(leg);
        fillet.GetSecondleg().SetFormula(leg);
        if (set) set(fillet);
        try {
            fillet.Commit();
        } catch (e) {
            if (e.code !== 3630005 && e.code !== 3630026) throw e;
            fillet.SetExtendedges(QVOpen.Weld.FilletBuilder.EnumExtendEdges.Automatic);
            fillet.Commit();
        }
        var made = fillet.GetCommittedObjects(); // linked faces, if there are any, the weld, and their set
        return made[made.length - 2];
    } finally {
        fillet.Destroy();
    }
}
