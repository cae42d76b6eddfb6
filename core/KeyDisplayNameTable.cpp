/*
 * Answers questions about keys from tables in memory. The first table is fixed at compile time and
 * is searched by code or by name. The other data are two arrays indexed by virtual key code, one
 * without and one with Shift, which Update fills from the keyboard layout. Callers need Update
 * before GetCharacters, because the arrays hold only zeros until they are first filled.
 */
#include "core/KeyDisplayNameTable.h"

#include <algorithm>
#include <array>

#include "platform/utils/keyboard.h"

namespace {

// Each code and each name occurs once, so the first match is the only one, and a lookup works in
// both directions: 0x70 gives VK_F1, and VK_F1 gives 0x70. The rows are not sorted by code (0x27
// comes before 0x26), so a binary search could miss some.
constexpr KeyDisplayNameTable::Row rows[] = {
    {0x10, L"f847fbf1-b1bb-4882-9211-69d4654aa3ea", L"VK_SHIFT"},
    {0x11, L"427a9660-a992-49a7-90b5-bff10eaa7ea9", L"VK_CONTROL"},
    {0x12, L"03b83a0d-2800-45fe-9cc5-80f7c84b183d", L"VK_MENU"},
    {0x08, L"ad08d88e-d9ba-4b94-b205-25345e887e53", L"VK_BACK"},
    {0x09, L"e50cafe4-d74a-4d7c-953c-9aa778bc713c", L"VK_TAB"},
    {0x0D, L"7d73a8f4-5575-4b87-a254-a9a965eb00c5", L"VK_RETURN"},
    {0x14, L"64d77ea0-d640-46d4-a217-e655532b2013", L"VK_CAPITAL"},
    {0x1B, L"73e541ca-04e3-4ecb-937c-a0459ace12e7", L"VK_ESCAPE"},
    {0x20, L"ff075804-1bd2-49f9-a531-67ae56d356fa", L"VK_SPACE"},
    {0x21, L"c9818c9d-2645-48ca-b10e-502e04aba3ae", L"VK_PRIOR"},
    {0x22, L"059ec2de-2236-415b-bbcb-edb918d3c5cb", L"VK_NEXT"},
    {0x23, L"0ed7fa38-4808-46f1-bcec-a3f3894c1133", L"VK_END"},
    {0x24, L"a9e9a25e-72ff-4759-83fd-2e481ce2bdad", L"VK_HOME"},
    {0x25, L"1356f014-3778-4e64-a0d6-ae4f86ea374a", L"VK_LEFT"},
    {0x27, L"b321295b-c1c4-49ee-987d-7fd5474fd7e1", L"VK_RIGHT"},
    {0x26, L"059ec488-26ec-401a-9dd8-7e4df1c68036", L"VK_UP"},
    {0x28, L"0efc7d56-4bde-4e1d-a19f-19db7f43f968", L"VK_DOWN"},
    {0x2D, L"64838c44-6567-4847-8031-b69051e8493e", L"VK_INSERT"},
    {0x2E, L"fcea113a-f890-40e1-8c58-da6bfe6b0c27", L"VK_DELETE"},
    {0x70, L"ae2f625d-ecf9-43a0-ac22-2db2965022eb", L"VK_F1"},
    {0x71, L"26093472-b0d5-4807-a419-9cc844bc7ab1", L"VK_F2"},
    {0x72, L"abc87782-9c5c-42a8-a263-7a38483f28eb", L"VK_F3"},
    {0x73, L"5c0d0381-bff7-4a79-ab31-eb42f24c6618", L"VK_F4"},
    {0x74, L"9b106518-f4d1-4a4b-a841-8e87cd96f550", L"VK_F5"},
    {0x75, L"488a5e27-e347-4bdc-893a-a888a17e0135", L"VK_F6"},
    {0x76, L"f858563e-b351-4007-a18e-12e4cf140e17", L"VK_F7"},
    {0x77, L"1663987c-f3a4-48dc-8f51-c27b203b76a2", L"VK_F8"},
    {0x78, L"186df155-4676-438b-ad6e-7cc805dde0b5", L"VK_F9"},
    {0x79, L"33e3e895-956d-4df7-b27e-543a4a92bbd0", L"VK_F10"},
    {0x7A, L"d638f23e-b4f2-4db1-be58-834a9d6eae43", L"VK_F11"},
    {0x7B, L"2b65202c-265c-4da9-86d1-4e8a0a96bb76", L"VK_F12"},
    {0x7C, L"dfb81dc8-1864-4460-829c-c7378cbf0c68", L"VK_F13"},
    {0x7D, L"9a059787-5a58-45ea-af24-952deb87a4ce", L"VK_F14"},
    {0x7E, L"8503a90e-a38d-4140-a1f4-7eb6b0ec4549", L"VK_F15"},
    {0x7F, L"af00cd97-8186-41bf-bffb-76a3e92b2805", L"VK_F16"},
    {0x80, L"43a99008-a2eb-4474-9cfe-23c47c4f4f51", L"VK_F17"},
    {0x81, L"ae77ecb0-7c47-46f0-862d-640b57d27f59", L"VK_F18"},
    {0x82, L"b021c5a9-3764-4e6e-8b5c-33e6d9a2faba", L"VK_F19"},
    {0x83, L"660d201b-de77-46ef-a41d-f2cfbcf9282d", L"VK_F20"},
    {0x6A, L"d706e6d4-a4ee-47aa-b207-810cf9f59c97", L"VK_MULTIPLY"},
    {0x6B, L"269dcc8f-199f-4809-b2e7-f35d8052db44", L"VK_ADD"},
    {0x6D, L"771e0561-2a9c-47f2-8783-e2445559fce4", L"VK_SUBTRACT"},
    {0x6E, L"a121f2f4-66be-4539-bc50-cf6a8a8652a2", L"VK_DECIMAL"},
    {0x6F, L"e877c267-2ab4-4e3b-86df-73363368d572", L"VK_DIVIDE"},
    {0x60, L"b1404c87-7289-459f-92dd-5014c5e4dcda", L"VK_NUMPAD0"},
    {0x61, L"56e6a46a-cdff-4258-b782-4fd7d55722ce", L"VK_NUMPAD1"},
    {0x62, L"211fc920-9a99-4aee-861c-02f857a99914", L"VK_NUMPAD2"},
    {0x63, L"a903cfcf-66a6-40ae-a94f-7f5f503bb7c7", L"VK_NUMPAD3"},
    {0x64, L"2b89def9-53ff-4f39-af50-0e804993d955", L"VK_NUMPAD4"},
    {0x65, L"d56790c8-f77c-48ac-a6e7-30e9a7d6da44", L"VK_NUMPAD5"},
    {0x66, L"72269f6d-d8f4-4244-866b-c3f5e17c0fd5", L"VK_NUMPAD6"},
    {0x67, L"5bd38e9b-4d92-4f3c-a587-7b09f1ed0c39", L"VK_NUMPAD7"},
    {0x68, L"cc9f73ab-39c9-49a7-bdc4-d6906526c2d2", L"VK_NUMPAD8"},
    {0x69, L"e92f8d69-3f0b-46ba-a4e0-057c9b308b16", L"VK_NUMPAD9"},
    {0x0C, L"05f62a91-23c5-4922-9c5b-bfe4c5dc8cca", L"VK_CLEAR"},
    {0x2C, L"9c82cd79-85fa-43c8-a7de-1a7df5ae3b45", L"VK_SNAPSHOT"},
    {0x90, L"aa2f2aae-cfb2-4df2-9ec0-36cb00aafbf1", L"VK_NUMLOCK"},
    {0x84, L"7a1e2398-3159-4e97-ab10-e7bd42ab3d13", L"VK_F21"},
    {0x85, L"cf3369ee-ec8f-4383-9bd7-f0b09a3b42f6", L"VK_F22"},
    {0x86, L"cff12091-ad1b-4dc3-be71-74016ecd4b01", L"VK_F23"},
    {0x87, L"d94dbe90-5279-40ad-a97a-a1a9cc48aec0", L"VK_F24"},
    {0x13, L"e0ca0749-d8cd-493b-8127-10ba10a16a72", L"VK_PAUSE"},
    {0x91, L"60934799-76d6-4a6c-abc7-972ed4939aaa", L"VK_SCROLL"},
};

using Characters = std::array<wchar_t, KeyCharacterTable::size>;
// Both are filled in place and never replaced, so a span from GetCharacters stays valid and shows
// the new characters after the next Update.
Characters plainCharacters, shiftedCharacters;

}  // namespace

// The rows have static storage, so spans of them and pointers to them stay valid until the program
// ends.
std::span<const KeyDisplayNameTable::Row> KeyDisplayNameTable::GetRows() { return rows; }

// Compares the rows one after another. A letter key, such as 0x41 for A, matches none and gives
// null.
const KeyDisplayNameTable::Row* KeyDisplayNameTable::Find(int code) {
    const auto* found =
        std::find_if(std::begin(rows), std::end(rows), [&](const Row& row) { return row.code == code; });
    return found == std::end(rows) ? nullptr : found;
}

const KeyDisplayNameTable::Row* KeyDisplayNameTable::Find(std::wstring_view name) {
    // Compares characters and not pointers, so the view may be part of a longer string. Case
    // counts: vk_f1 finds nothing, and neither does an empty name.
    const auto* found =
        std::find_if(std::begin(rows), std::end(rows), [&](const Row& row) { return row.name == name; });
    return found == std::end(rows) ? nullptr : found;
}

void KeyCharacterTable::Update() {
    Framework::UI::IKeyContext& keyboard = GetKeyContext();
    // Saves 510 calls of GetChar, two for each of the 255 codes, while the layout stays the same.
    if (!keyboard.HasLayoutChanged()) return;
    // Covers the codes 0 to 254. There is no entry for 0xFF, so callers must not use it as an
    // index.
    for (int code = 0; code < size; ++code) {
        plainCharacters[code] = keyboard.GetChar(code, false);
        shiftedCharacters[code] = keyboard.GetChar(code, true);
    }
}

std::span<const wchar_t> KeyCharacterTable::GetCharacters(bool shift) {
    // The index is the key code: with a US layout, entry 0x31 is 1 without Shift and ! with it.
    return shift ? shiftedCharacters : plainCharacters;
}
