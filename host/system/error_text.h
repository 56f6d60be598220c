// The texts of error codes come and go with the library that raises them.
#pragma once

namespace KYR::Error {
// Makes ERROR_decode know the text of a code for as long as it lives. The build makes one for each line of a faults.h.
class Text {
  public:
    Text(int code, const char* text);
    Text(const Text&) = delete;
    ~Text();

  private:
    int m_code;
};
} // namespace KYR::Error
