// What is written on a weld reaches the objects that the user sees: its bodies, points and curves.
#pragma once

namespace KYR::Weld {
void FollowAttributeChanges(); // from now on, in all parts: a second call changes nothing
}
