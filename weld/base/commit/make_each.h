// The loop of a command that makes many things and goes on when one of them fails.
#pragma once
#include <functional>
#include <string>
#include <vector>

// Calls make(0) to make(n - 1) while a progress bar shows the text. An item that raises, or answers a code other than
// 0, is rolled back alone, and so is whatever it wrote into the builder: store the codes after the call.
//
// Answers the code of each item. With `stop_at_last_id` none is tried behind the one that finds no identifier: what
// comes after it gets none either.
std::vector<int> WELD_make_each(const std::string& text, int n, bool stop_at_last_id,
                                const std::function<int(int i)>& make);
