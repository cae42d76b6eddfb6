#pragma once
// The interface to the user's part of the registry. Its implementation is a library of its own, which is
// loaded when there is something to read or write.

#include "platform/kernel/machine-part.h"

#include <optional>
#include <string>

namespace TmsKernel {

inline constexpr char kRegistryPart[] = "libtmsregistry.so";

// Paths begin with the hive. All functions are called under the registry's mutex.
class IRegistryStore {
public:
    virtual void SetFile(std::string path) = 0;
    virtual bool Exists() = 0;
    virtual bool HasKey(const std::string& path) = 0;
    // Creates the key and all keys above it. Returns whether it is new; nullopt: the store cannot be written.
    virtual std::optional<bool> CreateKey(const std::string& path) = 0;
    virtual std::optional<RegistryValue> GetValue(const std::string& path, const std::string& name) = 0;
    virtual std::optional<RegistryValue> GetValue(const std::string& path, DWORD index) = 0;
    virtual bool SetValue(const std::string& path, const RegistryValue& value) = 0;
    virtual bool DeleteValue(const std::string& path, const std::string& name) = 0;
    virtual std::optional<std::string> GetSubKey(const std::string& path, DWORD index) = 0;

protected:
    ~IRegistryStore() = default;
};

}  // namespace TmsKernel
