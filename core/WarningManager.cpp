#include "core/WarningManager.h"

#include <unordered_map>

#include "core/GenericPrefs.h"
#include "core/StringHash.h"
#include "platform/host.h"
#include "platform/resources/lists.h"

size_t StringHash::operator()(const TmsStringT<wchar_t>& text) const {
    const std::u16string units = TmsPlatform::ToUtf16(text.AsView());
    uint64_t hash = 0x42C52834B230EF45;
    const size_t step = units.size() / 10 + 1;
    for (size_t i = 0; i < units.size(); i += step) {
        uint64_t character = 0xCBF29CE484222325;
        for (const unsigned byte : {units[i] & 0xFFu, static_cast<unsigned>(units[i]) >> 8})
            character = (character ^ byte) * 0x100000001B3;
        hash ^= character + (hash << 6) + (hash >> 2) + 0x0FD258F8F3210C68;
    }
    return hash;
}

namespace Framework {
namespace {

using Str = TmsStringT<wchar_t>;

struct Warning {
    Str description;  // id of the text in the resources
    int registrations = 0;
    bool hasPreference = false;
    bool hidden = false;
};
struct Registry {
    std::unordered_map<Str, Warning, StringHash> warnings;
    bool active = false;
};

Registry& GetRegistry() {
    static Registry& registry = *new Registry;  // never destroyed: static objects unregister at the end
    return registry;
}

Str PreferenceKey(const Str& name) { return L"Warnings/" + name; }

TmsPref::GenericPrefs* Preferences() {
    ITamsoCmn_App* app = TmsComponent::GetAppInterface();
    return app ? app->GetPreferences() : nullptr;
}

void EnsurePreference(const Str& name, Warning& warning) {
    if (warning.hasPreference || !GetRegistry().active) return;
    if (TmsPref::GenericPrefs* preferences = Preferences()) preferences->Register(PreferenceKey(name), true);
    warning.hasPreference = true;
}

void ReleasePreference(const Str& name, Warning& warning) {
    if (!warning.hasPreference || !GetRegistry().active) return;
    TmsPref::GenericPrefs* preferences = Preferences();
    if (preferences && preferences->Contains(PreferenceKey(name)))
        preferences->Release(PreferenceKey(name), true);
    warning.hasPreference = false;
}

// The store that holds the warning's state, or null.
TmsPref::GenericPrefs* FindPreference(const Str& name) {
    const Registry& registry = GetRegistry();
    const auto found = registry.warnings.find(name);
    return registry.active && found != registry.warnings.end() && found->second.hasPreference ? Preferences()
                                                                                              : nullptr;
}

// The library only registers this warning. Programs show it when an add-on cannot be loaded.
struct AddonWarning {
    AddonWarning() { WarningManager::Register(name, {}, false); }
    ~AddonWarning() { WarningManager::Unregister(name); }
    static constexpr wchar_t name[] = L"UnableToLoadAddonWarning";
} const addonWarning;

}  // namespace

void WarningManager::Register(const wchar_t* name, const Str& description, bool hidden) {
    const auto [entry, isNew] = GetRegistry().warnings.try_emplace(name);
    if (isNew) entry->second = {description, 0, false, hidden};
    ++entry->second.registrations;
    EnsurePreference(entry->first, entry->second);
}

void WarningManager::Unregister(const wchar_t* name) {
    const auto found = GetRegistry().warnings.find(name);
    if (found != GetRegistry().warnings.end() && --found->second.registrations == 0)
        ReleasePreference(found->first, found->second);
}

void WarningManager::OnInitInstance() {
    Registry& registry = GetRegistry();
    if (std::exchange(registry.active, true)) return;
    for (auto& [name, warning] : registry.warnings) EnsurePreference(name, warning);
}

void WarningManager::OnExitInstance() {
    Registry& registry = GetRegistry();
    for (auto& [name, warning] : registry.warnings) ReleasePreference(name, warning);
    registry.active = false;
}

bool WarningManager::GetWarningEnabled(const wchar_t* name) {
    const TmsPref::GenericPrefs* preferences = FindPreference(name);
    return preferences && preferences->Get<bool>(PreferenceKey(name));
}

void WarningManager::SetWarningEnabled(const wchar_t* name, bool enabled) {
    if (TmsPref::GenericPrefs* preferences = FindPreference(name))
        preferences->Set(PreferenceKey(name), enabled);
}

WarningManager::ResetToken WarningManager::DisableTemporarily(const wchar_t* name) {
    const ResetToken token{name, GetWarningEnabled(name)};
    SetWarningEnabled(name, false);
    return token;
}

std::vector<Str> WarningManager::GetWarningList() {
    std::vector<Str> names;
    for (const auto& [name, warning] : GetRegistry().warnings)
        if (warning.hasPreference && !warning.hidden) names.push_back(name);
    return names;
}

Str WarningManager::GetWarningDescription(const wchar_t* name) {
    const auto found = GetRegistry().warnings.find(name);
    if (found == GetRegistry().warnings.end()) return {};
    const Str text = TmsResources::FindText(PreferenceKey(name)).value_or(Str());
    return !text.IsEmpty() || found->second.description.IsEmpty()
               ? text
               : Resources::GetString(found->second.description);
}

}  // namespace Framework

bool WarningsIsEnabled(const wchar_t* name) { return Framework::WarningManager::GetWarningEnabled(name); }
void WarningsSetEnabled(const wchar_t* name, bool enabled) {
    Framework::WarningManager::SetWarningEnabled(name, enabled);
}
