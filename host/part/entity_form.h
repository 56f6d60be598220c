// What es0017 says an object is; it answers -1 for anything else.
#pragma once

namespace EntityForm {
enum : int { point = 0, curve = 1, solid_body = 4, edge = 5 };
}
