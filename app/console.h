// What the program shows its user: listings on standard output, everything else on standard error.
#pragma once
#include "host/ui/observer.h"
#include <set>
#include <string>
#include <string_view>

void tell(std::string_view line); // an error or a note, on standard error
// To a terminal, once it takes long: it has not come to a halt. From then on also how far it is.
void reassure_of(const std::string& script);
std::string shell_word(std::string);      // quoted where a shell would take it apart
void print(std::string_view script_line); // a terminal obeys nothing that a name holds; files get it as it is

class Console : public KYR::UI::Observer {
  public:
    explicit Console(bool answer_yes) : m_yes(answer_yes) {}
    KYR::UI::Answer OnMessage(const KYR::UI::MessageBox&) override;
    void OnStatus(std::string_view) override;
    void OnProgress(std::string_view, int done, int total) override;
    void OnListing(std::string_view) override;

  private:
    bool m_yes;                   // to every question
    std::set<std::string> m_said; // what tells something is said once
};
