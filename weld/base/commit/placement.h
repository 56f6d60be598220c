// Where welds are shown: the layers and reference sets that preferences and customer defaults name for their kind.
#pragma once
#include "host/feature/record.h"

namespace KYR::Weld {
constexpr bool IsColour(int c) { return c >= 1 && c <= 216; } // of the palette; settings have 0 for none
constexpr bool IsMarker(int m) { return m >= 1 && m <= 145; } // that a point can be shown with
void MoveToLayer(std::span<const tag_t>, int layer);          // 1 to 256, else nothing; a hidden one becomes selectable
void AddToReferenceSets(std::span<const tag_t>, int kind);    // those that the customer defaults name for the kind
void Place(int kind, std::span<const tag_t>, int colour = 0); // layer of the family, reference sets, colour if 1 to 216
// Their bodies, else their curves and points. The layer stays as visible as it is; below 1: nothing.
void SetLayerOfFeatureEntities(int layer, std::span<FEATURE_RECORD* const>);
void PlaceLinks(std::span<FEATURE_RECORD* const> links); // construction layer
} // namespace KYR::Weld

// Puts the objects in a layer of the caller's choice. The list ends at its first 0.
void WELD_put_objects_in_layer(int layer, std::span<const tag_t>);
void WELD_put_objs_in_weld_layer2(int layer, int kind, std::span<const tag_t>); // layer 0: the reference sets alone
void WELD_put_points_in_weld_layer(int layer, const FEATURE_RECORD* weld_point, int kind); // its solids and its point
