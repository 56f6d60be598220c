// Which plate a face comes from, and which host faces it stands for. It is written on the faces of the working sheets,
// and the kernel carries it on to all that becomes of them.
#pragma once
#include "host/feature/record.h"

namespace KYR::Weld::Fillet {
void write_side(BV_ENTITY_t face, int side); // 0 or 1
int side_of(BV_ENTITY_t face);
BV_list edges_between_plates(BV_ENTITY_t joint);
std::optional<int> plate_below(BV_ENTITY_t face_of_weld); // none: its own face, or an end
void write_origins(BV_ENTITY_t face, std::span<const tag_t>);
std::vector<tag_t> origins_of(BV_span faces); // one after the other

// Turns the origins into the labels by which the feature finds its faces again after an update.
void label_faces(BV_ENTITY_t body, FEATURE_RECORD*);
// Where another weld took a part of the room, its faces have no plate behind them.
void forget_origins(BV_ENTITY_t other_weld);
void label_cut(BV_ENTITY_t body, FEATURE_RECORD*);
} // namespace KYR::Weld::Fillet
