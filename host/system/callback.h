// Callback lists: named reasons, and the functions that are called for them.
#pragma once
#include "host/system/tag.h"
#include <functional>
#include <span>
#include <string_view>

struct CALLBACK_data_t {
    std::span<const tag_t> tags;
    const void* record = nullptr; // whatever the reason's raiser and its functions agree on
};
using CALLBACK_function_t = std::function<void(int reason, const CALLBACK_data_t&)>;

int CALLBACK_add_reason(std::string_view name);             // > 0; an existing name gives its number
int CALLBACK_add_function(int reason, CALLBACK_function_t); // its number, or 0 for an unknown reason
void CALLBACK_remove_function(int reason, int function);    // none of that number is no error
void CALLBACK_remove_reason(int reason);                    // with its functions
int CALLBACK_ask_reason_number(std::string_view name);      // 0 = none
// In the order of adding; a function may add or remove reasons and functions. Exceptions reach the caller.
void CALLBACK_call_list(int reason, const CALLBACK_data_t&);

// Has the function called as long as the object lives. A module that follows the host's own reasons keeps one of these
// at file scope, since the host goes on when the module's code is gone.
class CALLBACK_registrant {
  public:
    CALLBACK_registrant(int reason, CALLBACK_function_t f)
        : m_reason(reason), m_function(CALLBACK_add_function(reason, std::move(f))) {}
    ~CALLBACK_registrant() { CALLBACK_remove_function(m_reason, m_function); }
    CALLBACK_registrant(const CALLBACK_registrant&) = delete;

  private:
    int m_reason, m_function;
};
