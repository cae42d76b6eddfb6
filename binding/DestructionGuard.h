#pragma once

namespace Framework {

// Becomes false when the given object is destroyed. Create it on the stack before calling a data source,
// which may destroy the object. The object's destructor has to call `OnDestroyed`. For the main thread only.
// Used instead of a weak reference, which would more than double the time to read a property.
class DestructionGuard {
public:
    explicit DestructionGuard(const void* object) : object(object), outer(innermost) { innermost = this; }
    ~DestructionGuard() { innermost = outer; }
    DestructionGuard(const DestructionGuard&) = delete;
    DestructionGuard& operator=(const DestructionGuard&) = delete;

    explicit operator bool() const { return object; }
    static void OnDestroyed(const void* object) {
        for (DestructionGuard* each = innermost; each; each = each->outer)
            if (each->object == object) each->object = nullptr;
    }

private:
    static inline DestructionGuard* innermost = nullptr;

    const void* object;
    DestructionGuard* const outer;
};

}  // namespace Framework
