// A plate whose faces are looked for again and again.
#pragma once
#include "host/geometry/faces.h"
#include "host/part/body.h"
#include "host/part/measure.h"

struct PlateFaces {
    tag_list faces;
    FaceFinder finder;
    Box3 box;
    explicit PlateFaces(tag_t body) : faces(ES_solid_ask_faces(body)), finder(tag_span(faces)), box(ES_ask_box(body)) {}
};
