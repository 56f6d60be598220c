// The units of a part, and what scripts know in millimetres.
function isInInches(part) { return part.GetPartunits() === QVOpen.Part.Units.Inches; }
function unitOf(part) { return isInInches(part) ? "in" : "mm"; } // behind a number
function unitsInWords(part) { return isInInches(part) ? "inches" : "millimetres"; }
function millimetresIn(part) { return isInInches(part) ? 25.4 : 1; } // one of its units
function nearby(part) { return isInInches(part) ? 0.8 : 20; } // how far plates may lie apart that belong together
