// Lets the host's test scripts run the finder over the welds of the work part, and check how many fail.
#pragma once
#include <string>

void Weld_BlankByWeldId(const std::string& id); // hides its solid, so that the run leaves it out
// Cuts all links first. What is not as expected is logged as a failed assertion, unless the checking level is 0.
void Weld_CffPerformUnitTest(int nExpectedFailures);
