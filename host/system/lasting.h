// What outlasts everything that may still ask for it: objects and libraries that go while the program ends.
#pragma once

namespace KYR {
// Made when it is first asked for, and never destroyed: `static Lasting<Table> table;`, and then `table()`.
template <class T> class Lasting {
  public:
    T& operator()() {
        if (!m_made) m_made = new T;
        return *m_made;
    }

  private:
    T* m_made = nullptr;
};
} // namespace KYR
