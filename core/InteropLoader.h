#pragma once

#include <memory>

#include "platform/utils/lifetime.h"

class IInterop;

// Loads the optional module that lets other programs script this one.
class InteropLoader {
public:
    static InteropLoader& GetInstance() { return TmsUtils::Singleton<InteropLoader, 0>::GetInstance(); }

    InteropLoader();
    ~InteropLoader();

    bool Init();
    bool Shutdown();
    bool Initialized() const;
    IInterop* Interop() const;  // null while the module is not loaded

private:
    struct Library;
    std::unique_ptr<Library> library;  // never null
};
