// Tells of settings of the site that can be read, but make no sense.
#pragma once

namespace KYR::Weld {
void TellWrongSettings(); // in the status line, one after another; they are used as they are
}
