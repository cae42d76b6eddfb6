/*
 * Keeps one list of startup hooks and one of shutdown hooks, sorted by priority, and marks each
 * entry as done before it runs. Hook objects add their entry on construction and remove it on
 * destruction, with their own address as the key. UTLInitialize runs the startup list when the
 * user count rises from 0; RunShutdown walks the other list from its end.
 */
#include "platform/utils/hooks.h"

#include <algorithm>
#include <vector>

namespace TmsUtl {
namespace {

struct Entry {
    const void* owner;
    DelayInitRegistrar::Hook hook;
    int priority;
    bool done = false;
};
using Entries = std::vector<Entry>;

Entries& Startups() {
    // Never deleted, so that static hook objects can still remove themselves while the program
    // ends.
    static auto& entries = *new Entries;
    return entries;
}
Entries& Shutdowns() {
    static auto& entries = *new Entries;
    return entries;
}

void Add(Entries& entries, Entry entry) {
    // Stops at the first higher priority, so equal ones keep their order: adding 0 to 0, 5 inserts
    // between them.
    const auto later = std::find_if(entries.begin(), entries.end(),
                                    [&](const Entry& e) { return e.priority > entry.priority; });
    entries.insert(later, entry);
}

void Remove(Entries& entries, const void* owner) {
    std::erase_if(entries, [&](const Entry& e) { return e.owner == owner; });
}

// Runs the next hook that has not run yet. Searches from the beginning, because a hook may register others.
template <class Iterator>
void RunNext(Iterator begin, Iterator end, bool& found) {
    const auto next = std::find_if(begin, end, [](const Entry& e) { return !e.done; });
    found = next != end;
    if (!found) return;
    // Marked and copied before the call: the hook may start another run, or register hooks and so
    // move the entries in memory.
    next->done = true;
    const auto hook = next->hook;
    if (hook) hook();
}

int users = 0;

}  // namespace

void DelayInitRegistrar::RunStartup() {
    for (bool found = true; found;) RunNext(Startups().begin(), Startups().end(), found);
}
void DelayInitRegistrar::RunShutdown() {
    for (bool found = true; found;) RunNext(Shutdowns().rbegin(), Shutdowns().rend(), found);
}

StartupHook::StartupHook(DelayInitRegistrar::Hook hook, int priority) {
    Add(Startups(), {this, hook, priority});
}
StartupHook::~StartupHook() { Remove(Startups(), this); }
ShutdownHook::ShutdownHook(DelayInitRegistrar::Hook hook, int priority) {
    Add(Shutdowns(), {this, hook, priority});
}
ShutdownHook::~ShutdownHook() { Remove(Shutdowns(), this); }

}  // namespace TmsUtl

void UTLInitialize() {
    // After all users have ended, the next start searches the list again, but runs only hooks that
    // are not done, such as those registered since.
    if (TmsUtl::users++ == 0) TmsUtl::DelayInitRegistrar::RunStartup();
}
void UTLUninitialize() {
    if (TmsUtl::users > 0) --TmsUtl::users;
}
