/*
 * Turns the text of XML values into typed values and back. Getters look the value up under the
 * lock and return the caller's `missing` value if it does not exist or its text does not fit the
 * type. Setters format their argument and pass it to Write, which creates the path if needed.
 * Setters with `unlessEqual` delete the value instead when it equals that default, so a getter
 * must be given the same default to read it back. An accessor works on one node or on the two
 * layers of a composite node; changes then go to the user's layer only.
 */
#include "platform/xml/edit.h"

#include "platform/kernel/text.h"

#include <algorithm>
#include <charconv>
#include <optional>

using namespace TmsXml::Detail;

namespace {

using TmsKernel::IsBlank;

// Reads numbers one after the other. Blanks before a number are skipped, those behind it are left to the
// caller.
class NumberReader {
public:
    explicit NumberReader(const wchar_t* start) : text(start) {}

    // An end pointer that has not moved means that there was no number, so a zero in the text is
    // still a valid result. The position then stays where it was.
    std::optional<int> Next() {
        const wchar_t* end = nullptr;
        const int value = TmsKernel::ReadLong(text, &end);
        if (end == text) return std::nullopt;
        text = end;
        return value;
    }
    bool Consume(wchar_t c) {
        if (*text != c) return false;
        ++text;
        return true;
    }
    void SkipBlanks() {
        while (IsBlank(*text)) ++text;
    }
    // Moves past the blanks as well, so a Consume that follows sees the next character that is not
    // blank.
    bool IsAtEnd() {
        SkipBlanks();
        return !*text;
    }

private:
    const wchar_t* text;
};

struct Pair {
    int first, second;
};

// Reads "(1,2)". `takesSingle`: a single number, without parentheses, counts for both.
std::optional<Pair> ReadPair(const wchar_t* text, bool takesSingle) {
    NumberReader reader(text);
    reader.SkipBlanks();
    const bool hasParentheses = reader.Consume(L'(');
    if (!hasParentheses && !takesSingle) return std::nullopt;
    const std::optional<int> first = reader.Next();
    if (!first) return std::nullopt;
    // Without a parenthesis, only blanks may follow the number: "5" gives {5, 5}, but "5,6" gives
    // nothing.
    if (!hasParentheses) return reader.IsAtEnd() ? std::optional(Pair{*first, *first}) : std::nullopt;
    reader.SkipBlanks();
    if (!reader.Consume(L',')) return std::nullopt;
    const std::optional<int> second = reader.Next();
    reader.SkipBlanks();
    // The order counts: the closing parenthesis must be consumed before the test for the end. "(1,
    // 2) " is accepted, while "(1,2" and "(1,2)3" are not.
    const bool isComplete = second && reader.Consume(L')') && reader.IsAtEnd();
    return isComplete ? std::optional(Pair{*first, *second}) : std::nullopt;
}

// Writes the numbers with commas between them, such as "1,2". `brackets`: empty, or two characters to put
// around the text, such as "()".
TmsStringT<wchar_t> Join(std::initializer_list<int> numbers, std::string_view brackets = {}) {
    // Large enough for four numbers, the most that callers pass: 4 times 11 characters and a
    // comma, plus two brackets, make 50.
    char text[64], *end = text;
    if (!brackets.empty()) *end++ = brackets.front();
    for (const int number : numbers) {
        end = std::to_chars(end, std::end(text), number).ptr;
        *end++ = ',';
    }
    // Drops the comma behind the last number, so `numbers` must not be empty. For 1 and 2 in "()"
    // the text grows to "(1,2,", shrinks to "(1,2" and ends as "(1,2)".
    --end;
    if (!brackets.empty()) *end++ = brackets.back();
    return Wide({text, end});
}

}  // namespace

// Returns `unreadable` for any text but the four known words, also for an empty one. Blanks around
// a word are not skipped here, unlike with numbers.
bool TmsXml::Detail::ReadBool(const xmlNode* value, bool unreadable) {
    const std::string word = ValueOf(value);
    const auto is = [&](std::string_view known) {
        // Setting this bit turns ASCII capitals into small letters, so "TRUE" matches "true". As
        // the known words have only letters, no other character can match by accident.
        return std::ranges::equal(word, known, {}, [](char c) { return static_cast<char>(c | 0x20); });
    };
    if (word == "1" || is("true")) return true;
    if (word == "0" || is("false")) return false;
    return unreadable;
}

// To be called under the lock. Null: there is no value.
xmlNodePtr Access::FindValue(const WXmlValueAccessor& accessor) {
    if (!accessor.layers) {
        const xmlNodePtr node = Unwrap(accessor.node);
        return node ? Detail::FindValue(node, accessor.path) : nullptr;
    }
    const xmlNodePtr user = accessor.layers->FindUserNode();
    const xmlNodePtr value = user ? Detail::FindValue(user, accessor.path) : nullptr;
    // A value of the user hides the application's, whatever its text is. An accessor for writing
    // stops here even if nothing was found.
    if (value || !accessor.readsBothLayers) return value;
    const xmlNodePtr application = accessor.layers->FindApplicationNode();
    return application ? Detail::FindValue(application, accessor.path) : nullptr;
}

bool WXmlValueAccessor::Exists() const {
    const Lock lock;
    return Access::FindValue(*this) != nullptr;
}

// Looks for the user's node without creating it, since there is nothing to delete if it is
// missing. The application's value stays, so reading both layers finds that one afterwards.
void WXmlValueAccessor::Delete() {
    const Lock lock;
    const xmlNodePtr base = layers ? layers->FindUserNode() : Access::Unwrap(node);
    const xmlNodePtr value = base ? FindValue(base, path) : nullptr;
    // The path may lead to the document node itself, which is not a value that could be removed.
    // Write has the same test.
    if (value && !IsDocument(value)) Remove(value);
}

// Leaves `text` as it was if there is no value. The text is copied under the lock, so callers can
// parse it after the lock is released.
bool WXmlValueAccessor::Read(TmsStringT<wchar_t>& text) const {
    const Lock lock;
    const xmlNodePtr value = Access::FindValue(*this);
    if (value) text = TextOf(value);
    return value;
}

void WXmlValueAccessor::Write(const TmsStringT<wchar_t>& text) {
    const Lock lock;
    // Unlike Delete, this creates the user's node and then the rest of the path. If there is no
    // base node, nothing is written.
    const xmlNodePtr base = layers ? layers->CreateUserNode(false) : Access::Unwrap(node);
    const xmlNodePtr value = base ? EnsurePath(base, path) : nullptr;
    if (value && !IsDocument(value)) SetText(value, Utf8(text));
}

TmsStringT<wchar_t> WXmlValueAccessor::GetString(const TmsStringT<wchar_t>& missing) const {
    TmsStringT<wchar_t> text;
    return Read(text) ? text : missing;
}
void WXmlValueAccessor::SetString(const TmsStringT<wchar_t>& value) { Write(value); }
void WXmlValueAccessor::SetString(const TmsStringT<wchar_t>& value, const TmsStringT<wchar_t>& unlessEqual) {
    value == unlessEqual ? Delete() : SetString(value);
}

bool WXmlValueAccessor::GetBool(bool missing) const {
    // Held until the value is read, because the node found is used again in ReadBool.
    const Lock lock;
    const xmlNodePtr value = Access::FindValue(*this);
    return value ? ReadBool(value, missing) : missing;
}
void WXmlValueAccessor::SetBool(bool value) { Write(value ? L"true" : L"false"); }
void WXmlValueAccessor::SetBool(bool value, bool unlessEqual) {
    value == unlessEqual ? Delete() : SetBool(value);
}

int WXmlValueAccessor::GetInt(int missing) const {
    TmsStringT<wchar_t> text;
    if (!Read(text)) return missing;
    NumberReader reader(text.c_str());
    const std::optional<int> value = reader.Next();
    // Only blanks may follow: "12 " gives 12, but "12px" gives `missing`.
    return value && reader.IsAtEnd() ? *value : missing;
}
void WXmlValueAccessor::SetInt(int value) { Write(Join({value})); }
void WXmlValueAccessor::SetInt(int value, int unlessEqual) {
    value == unlessEqual ? Delete() : SetInt(value);
}

double WXmlValueAccessor::GetDouble(double missing) const {
    TmsStringT<wchar_t> text;
    if (!Read(text)) return missing;
    const wchar_t* const start = text.c_str();
    const wchar_t* end = start;
    const double value = TmsKernel::ReadDouble(start, &end);
    // The reader serves only to skip the blanks behind the number, so "1.5 " is accepted and
    // "1.5x" is not.
    return end != start && NumberReader(end).IsAtEnd() ? value : missing;
}
void WXmlValueAccessor::SetDouble(double value) { Write(TmsKernel::DoubleToText(value).c_str()); }
void WXmlValueAccessor::SetDouble(double value, double unlessEqual) {
    value == unlessEqual ? Delete() : SetDouble(value);
}

CSize WXmlValueAccessor::GetSize(CSize missing) const {
    TmsStringT<wchar_t> text;
    // A size may be a single number for both sides: "16" gives 16 by 16. GetPoint insists on the
    // form with parentheses.
    const std::optional<Pair> pair = Read(text) ? ReadPair(text.c_str(), true) : std::nullopt;
    return pair ? CSize(pair->first, pair->second) : missing;
}
void WXmlValueAccessor::SetSize(CSize value) { Write(Join({value.cx, value.cy}, "()")); }
void WXmlValueAccessor::SetSize(CSize value, CSize unlessEqual) {
    value == unlessEqual ? Delete() : SetSize(value);
}

CPoint WXmlValueAccessor::GetPoint(CPoint missing) const {
    TmsStringT<wchar_t> text;
    const std::optional<Pair> pair = Read(text) ? ReadPair(text.c_str(), false) : std::nullopt;
    return pair ? CPoint(pair->first, pair->second) : missing;
}
void WXmlValueAccessor::SetPoint(CPoint value) { Write(Join({value.x, value.y}, "()")); }
void WXmlValueAccessor::SetPoint(CPoint value, CPoint unlessEqual) {
    value == unlessEqual ? Delete() : SetPoint(value);
}

CRect WXmlValueAccessor::GetRect(const CRect& missing) const {
    TmsStringT<wchar_t> text;
    if (!Read(text)) return missing;
    NumberReader reader(text.c_str());
    int sides[4] = {};
    for (int i = 0; i < 4; ++i) {
        const std::optional<int> number = reader.Next();
        if (!number) return missing;
        sides[i] = *number;
        // A single number counts for all four sides: "3" gives (3, 3, 3, 3). Two or three numbers
        // are not enough and give `missing`.
        if (i == 0 && reader.IsAtEnd()) return CRect(*number, *number, *number, *number);
        reader.SkipBlanks();
        // The fourth number needs no comma; whatever follows it is checked after the loop.
        if (i < 3 && !reader.Consume(L',')) return missing;
    }
    return reader.IsAtEnd() ? CRect(sides[0], sides[1], sides[2], sides[3]) : missing;
}
void WXmlValueAccessor::SetRect(const CRect& value) {
    // Written without brackets, because GetRect does not accept any.
    Write(Join({value.left, value.top, value.right, value.bottom}));
}
void WXmlValueAccessor::SetRect(const CRect& value, const CRect& unlessEqual) {
    value == unlessEqual ? Delete() : SetRect(value);
}
