#pragma once

// GUIDs of elements in the XML documents that describe the user interface.

// Items
inline constexpr wchar_t kSeparatorItem[] = L"266435b4-6e53-460f-9fa7-f45be187d400";
// The stock buttons of dialogs
inline constexpr wchar_t kOkItem[] = L"b635516e-1a0d-4ca2-adaf-7d5873cebf3e";
inline constexpr wchar_t kCancelItem[] = L"c35ecbfe-ed73-4beb-8a00-5bc01da13bc7";
inline constexpr wchar_t kCloseItem[] = L"6f309f97-68a6-49a3-9e17-d9a8bd76e94d";
inline constexpr wchar_t kHelpItem[] = L"89dc6cb2-1a69-40f4-87e5-adb9a58b9b16";

// Bars
inline constexpr wchar_t kMenuBar[] = L"f3016f3c-2847-4557-b61a-a2d05319cf18";
inline constexpr wchar_t kStatusBar[] = L"8dd1c11e-7a20-4c92-b635-4b1ef0073493";
// The panels of the main frame. A bar without "framePanelsGuid" belongs to them.
inline constexpr wchar_t kMainFramePanels[] = L"bee85f91-3ad9-dc8d-48b5-d2a87c8b2109";

inline constexpr wchar_t kMainShortcutTable[] = L"bc175625-191c-4b95-9053-756e5eee26fe";
inline constexpr wchar_t kQuickCustomizeDialog[] = L"444e48f7-082c-4435-bbea-7fbe886b0052";

// Texts
inline constexpr wchar_t kQuickCustomizeText[] = L"10609feb-c526-49e9-a71d-d5dd96e0fa3a";
inline constexpr wchar_t kWelcomeText[] = L"408bc223-5359-4e8a-90fb-5fbb4964cf90";
