#pragma once

namespace Framework {

// Stands on the stack while an object calls a data source, and becomes false if the object is destroyed by
// that. The destructor of the object has to call `OnDestroyed`. For the main thread only. A weak reference
// would cost more than the rest of a read.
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
