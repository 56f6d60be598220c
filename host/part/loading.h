// Whether parts are being loaded because another one has them as components. That one is told to be loaded last.
#pragma once

bool PART_is_loading_components();
