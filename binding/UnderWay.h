#pragma once

namespace Framework {

// An object at work that its sources may destroy meanwhile, on the stack of the main thread: false from then
// on. Its destructor tells. A weak reference would cost more than the rest of a read.
class UnderWay {
public:
    explicit UnderWay(const void* object) : object(object), outer(innermost) { innermost = this; }
    ~UnderWay() { innermost = outer; }
    UnderWay(const UnderWay&) = delete;
    UnderWay& operator=(const UnderWay&) = delete;

    explicit operator bool() const { return object; }
    static void OnDestroyed(const void* object) {
        for (UnderWay* each = innermost; each; each = each->outer)
            if (each->object == object) each->object = nullptr;
    }

private:
    static inline UnderWay* innermost = nullptr;

    const void* object;
    UnderWay* const outer;
};

}  // namespace Framework
