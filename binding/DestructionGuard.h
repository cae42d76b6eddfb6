#pragma once

namespace Framework {

// Becomes false when the given object is destroyed. To be created on the stack before the object calls a data
// source, which may destroy it. The destructor of the object has to call `OnDestroyed`. For the main thread
// only. A weak reference would take longer than the other steps of a read.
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
