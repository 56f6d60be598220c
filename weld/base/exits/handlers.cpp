// One registry for each exit; it is on the host's callback list while it holds a handler.
#include "weld/base/exits/handlers.h"
#include "host/system/callback.h"
#include <algorithm>
#include <map>
#include <utility>
#include <vector>

namespace KYR::Weld {
namespace {
class Registry {
  public:
    explicit Registry(WeldExit exit) : m_exit(exit) {}
    Registry(const Registry&) = delete;
    ~Registry() { CALLBACK_remove_reason(m_reason); } // the host outlives the module's code

    int Add(const QVOpen::BaseCallback& handler) {
        if (!m_reason) {
            m_reason = CALLBACK_add_reason(ReasonOf(m_exit));
            CALLBACK_add_function(m_reason, [this](int, const CALLBACK_data_t& data) { Dispatch(data.tags); });
        }
        m_handlers.emplace(m_nextId, handler.clone());
        return m_nextId++;
    }
    void Remove(int id) {
        if (m_handlers.erase(id) && m_handlers.empty()) CALLBACK_remove_reason(std::exchange(m_reason, 0));
    }

  private:
    void Dispatch(std::span<const tag_t> raised) const {
        std::vector<tag_t> tags(raised.begin(), raised.end());
        if (m_exit == WeldExit::VariableBevel) std::ranges::reverse(tags); // handlers get the builder before the curve
        const auto handlers = m_handlers;                                  // they may add and remove handlers
        for (const auto& [id, handler] : handlers) handler->invoke(tags);
    }

    WeldExit m_exit;
    std::map<int, std::shared_ptr<const QVOpen::BaseCallback>> m_handlers; // by id
    int m_nextId = 0, m_reason = 0;
};

Registry& RegistryOf(WeldExit exit) {
    static std::map<WeldExit, Registry> all;
    return all.try_emplace(exit, exit).first->second;
}
} // namespace

int AddExitHandler(WeldExit exit, const QVOpen::BaseCallback* handler) {
    return handler ? RegistryOf(exit).Add(*handler) : -1;
}
void RemoveExitHandler(WeldExit exit, int id) { RegistryOf(exit).Remove(id); }
} // namespace KYR::Weld
