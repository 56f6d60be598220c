// The finder's command for the length of a test, and its tree as a dialog would list it.
#pragma once
#include "weld/tools/finder/builder.h"

namespace finder {
using namespace KYR::WeldJA;
using Node = ConnectionFinderNodeObject;

// Holds a finder builder for some welds and destroys it at the end of the scope, so nodes taken
// from it must not be used later. The arrow leads to the connection finder, where a test marks or
// reassigns nodes. commit then carries the marks out, and save_all marks the whole tree before
// that.
struct Command {
    explicit Command(const std::vector<FEATURE_RECORD*>& welds, bool by_sets = true) : builder(*create(welds)) {
        builder.SetListFeatureSet(by_sets);
    }
    ~Command() { builder.Destroy(); }
    ConnectionFinderBuilder* operator->() const { return builder.GetConnectionFinder(); }

    // An exception becomes its code, and its text is kept in error. A later success does not clear
    // that text.
    int commit() { // the code
        try {
            builder.Commit();
            return 0;
        } catch (const KYR::Error::Exception& e) {
            error = e.what();
            return e.askCode();
        }
    }
    int save_all() { return (*this)->SaveAllTree(), commit(); }

    // A line for each node: name, status unless it has passed, code, message, marks.
    std::string shown() const {
        std::string text;
        for (const Node* n : (*this)->ActiveList()) show(*n, "", text);
        return text;
    }
    // The weld must be in the tree, as the result is used without a check.
    Node& node(const FEATURE_RECORD* weld) const { return *(*this)->FindNodeByQvTag(weld->ask_tag()); }

    ConnectedFaceFinderBuilder& builder;
    std::string error;

  private:
    // Static, because it runs while the builder reference is still being set up.
    static ConnectedFaceFinderBuilder* create(const std::vector<FEATURE_RECORD*>& welds) {
        tag_list tags;
        for (const FEATURE_RECORD* f : welds) tags.push_back(f->ask_tag());
        return KYR::OM::Factory<ConnectedFaceFinderBuilder>::Create(nullptr, tags);
    }
    static void show(const Node& n, const std::string& indent, std::string& text) {
        // The status is the index here, so passed, warning and failed must keep the values 0, 1
        // and 2.
        text += indent + n.GetName() + std::array{"", " warning", " failed"}[static_cast<int>(n.GetWeldStatusOfNode())];
        if (n.GetErrorCode()) text += ' ' + std::to_string(n.GetErrorCode());
        if (!n.GetErrorMessage().empty()) text += ' ' + n.GetErrorMessage();
        text += std::string(n.IsSaved() ? " [saved]" : "") + (n.IsDeleted() ? " [deleted]" : "") + '\n';
        for (const Node* child : n.GetChildren()) show(*child, indent + "  ", text);
    }
};
} // namespace finder
