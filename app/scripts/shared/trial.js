// What a change would bring: it is made, looked at, and taken back.
function onTrial(look) {
    QVOpen.Session.SetUndoMark(true, "trial");
    try {
        return look();
    } finally {
        QVOpen.Session.UndoToMark("trial");
        QVOpen.Session.DeleteUndoMark("trial");
    }
}
