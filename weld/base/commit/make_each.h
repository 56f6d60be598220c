// The loop of a command that makes many things and goes on when one of them fails.
#pragma once
#include <functional>
#include <string>
#include <vector>

// Calls make(0) to make(n - 1) while a progress bar shows the text. An item that raises, or answers a code other than
// 0, is rolled back alone, and so is whatever it wrote into the builder: store the codes after the call.
//
// Answers the code of each item that was tried. With `stop_at_last_id` the item that finds no identifier is the last.
std::vector<int> WELD_make_each(const std::string& text, int n, bool stop_at_last_id,
                                const std::function<int(int i)>& make);
