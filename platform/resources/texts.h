#pragma once

// Identifiers of texts that are used in several places.

inline constexpr wchar_t kOkText[] = L"30c29d38-924b-3b8d-4d35-42be47adeb36";
inline constexpr wchar_t kCancelText[] = L"35dc4212-4541-92b5-4b9a-cc142f42fe11";
inline constexpr wchar_t kOfflineText[] = L"6cef3382-e56a-47c8-a5dd-9c9b53c3bf0c";
inline constexpr wchar_t kLoadErrorText[] = L"479e50d2-e470-40e3-a344-cbf6ea6b4b15";
inline constexpr wchar_t kWorkspaceNotMadeText[] = L"0b87b2f2-9340-481c-babe-a3de0f9bf1e6";
