#pragma once
// The registry's machine part: what the installation sets for all users, in text files that programs only
// read.

#include "platform/kernel/types.h"

#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace TmsKernel {

struct RegistryValue {
    std::string name;
    DWORD type = 0;
    std::string data;
};
RegistryValue MakeTextValue(std::string name, std::string_view text);

// Paths that differ only in letter case become the same text.
std::string FoldPath(std::string_view path);

// Keys and values in memory, in the order in which they were added. Paths begin with the hive.
class RegistryTree {
public:
    struct Key {
        std::vector<std::string> subKeys;
        std::vector<RegistryValue> values;

        const RegistryValue* Find(std::string_view name) const;
    };

    const Key* Find(const std::string& path) const;  // null: unknown
    Key& Add(const std::string& path);               // creates all missing keys of the path
    void Set(const std::string& path, RegistryValue value);

private:
    std::map<std::string, Key> keys;  // by path, in the form that FoldPath returns
};

// The installation's text files with settings for all users; later files override earlier ones. `state`
// changes whenever one of the files does.
struct MachineFiles {
    std::vector<std::string> paths;
    std::string state;
};
MachineFiles FindMachineFiles();

// Calls `addValue` for each value, with its key. False: the file cannot be read or is damaged. This is
// logged, and no value was added.
bool ReadMachineFile(const std::string& path,
                     const std::function<void(const std::string& key, RegistryValue value)>& addValue);

}  // namespace TmsKernel
