// Builds what has changed. False: some welds cannot follow their plates; they keep their shape, and have a note that says why.
function update() {
    try {
        QVOpen.Update.Run();
        return true;
    } catch (e) {
        return false;
    }
}
