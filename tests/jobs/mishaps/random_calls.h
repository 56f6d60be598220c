// Calls members of the automation classes at random, from their descriptions: mostly with what they ask for, now and
// then with what they can't take.
#pragma once
#include "host/jam/manager.h"
#include <random>

class RandomCalls {
  public:
    explicit RandomCalls(unsigned seed) : m_random(seed) {}
    void Know(tag_t); // an object to call and to pass
    void Call();      // one of a known object, or of a class without objects

  private:
    std::size_t below(std::size_t n) { return n ? m_random() % n : 0; }
    template <class L> const auto& any_of(const L& list) { return list[below(std::size(list))]; }
    bool one_in(std::size_t n) { return below(n) == 0; }
    KYR::JAM::Value value(const KYR::JAM::Type&, int depth = 0);
    tag_t object(const char* cls);
    tag_t receiver();
    void learn(const KYR::JAM::Value&);

    std::mt19937 m_random;
    std::vector<tag_t> m_known;
};
