#include "platform/bindery/reflectable.h"

#include <unordered_map>
#include <vector>

namespace details {

struct DestroyedHandlers::Table {
    struct Hash {
        size_t operator()(const TmsUtils::DelegateMemento& d) const {
            return (reinterpret_cast<uintptr_t>(d.object) >> 3) * 0x9E3779B97F4A7C15u ^ reinterpret_cast<uintptr_t>(d.function);
        }
    };
    std::vector<TmsUtils::DelegateMemento> handlers;  // empty ones were removed
    std::unordered_map<TmsUtils::DelegateMemento, size_t, Hash> positions;
};

DestroyedHandlers::DestroyedHandlers() = default;
DestroyedHandlers::~DestroyedHandlers() = default;

void DestroyedHandlers::Add(const Handler& handler) {
    if (!table) table = std::make_unique<Table>();
    if (!table->positions.emplace(handler, table->handlers.size()).second) return;
    table->handlers.push_back(handler);
}

void DestroyedHandlers::Remove(const Handler& handler) {
    if (!table) return;
    const auto found = table->positions.find(handler);
    if (found == table->positions.end()) return;
    table->handlers[found->second] = {};
    table->positions.erase(found);
    if (table->positions.empty()) table->handlers.clear();
}

void DestroyedHandlers::Run() {
    for (size_t i = 0; table && i < table->handlers.size(); ++i)
        if (const auto handler = std::exchange(table->handlers[i], {})) {
            table->positions.erase(handler);
            Handler{handler}();
        }
}

}  // namespace details
