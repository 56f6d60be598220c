// The two kinds of handle that everything passes around: tags of host objects and numbers of kernel entities.
#pragma once
#include <cstdint>

using tag_t = std::uint32_t; // 0 = no object
enum class BV_ENTITY_t : std::uint32_t {};
inline constexpr BV_ENTITY_t BV_ENTITY_null{};
