// Some systems write planes and cylinders as splines, or as lines that go round an axis. Read as what they are, they
// bound walls and holes like those of all other files.
#pragma once
#include <Interface_InterfaceModel.hxx>

void make_elementary(const Handle(Interface_InterfaceModel) &); // before it is translated
