/*
 * Parses binding texts into trees of binds with one cursor that moves forward through the text.
 * `ParseBindValue` chooses between an *Xpr expression, a call and a constant;
 * `ParseBindExpression` handles calls and recurses through their arguments. A call is either
 * *Bind, which is tied to a data source, or a function whose arguments are values again.
 * `CreateDataBind` starts the parse of a whole text, where the rules differ from those for an
 * argument: a string needs no quotes, and *Xpr is allowed.
 */
#include "binding/BindParser.h"

#include <cwctype>

#include "binding/ActiveViewDataContextDS.h"
#include "binding/CreateBind.h"
#include "binding/DynamicDataContextBind.h"
#include "binding/MissingDataSources.h"
#include "binding/OneTimeConstantBind.h"
#include "binding/ValueTypes.h"
#include "binding/XPRBind.h"
#include "binding/XmlNodeDataSource.h"
#include "core/DocumentCheck.h"
#include "core/DocumentLog.h"
#include "core/IFrameWrkMgr.h"
#include "platform/bindery/missing-source.h"
#include "platform/kernel/text.h"
#include "platform/utils/exceptions.h"
#include "uiconfig/IGlobalItemPropMgr.h"

using Str = TmsStringT<wchar_t>;

namespace Framework {
namespace {

// Parsing recurses for each nested call, so this limit bounds the use of the stack.
constexpr int kMaxNesting = 1000;

void SkipBlanks(const wchar_t*& cursor) {
    while (TmsKernel::IsBlank(*cursor)) ++cursor;
}

bool MatchPrefix(const wchar_t*& cursor, std::wstring_view word) {
    // `wcsncmp` stops at the terminator, so a text shorter than `word` is simply unequal. The
    // cursor moves only after a full match.
    if (std::wcsncmp(cursor, word.data(), word.size()) != 0) return false;
    cursor += word.size();
    return true;
}

template <class E>
struct Enumerator {
    std::wstring_view name;
    E value;
};
template <class E, size_t N>
bool MatchEnumerator(const wchar_t*& cursor, const Enumerator<E> (&names)[N], E& value) {
    // The first name that is a prefix of the text wins, so a name that begins with another name
    // must stand before it in the list.
    for (const auto& entry : names)
        if (MatchPrefix(cursor, entry.name)) {
            value = entry.value;
            return true;
        }
    return false;
}

// Reads the value of "DataSource=" or "Path=", which ends before the next ";" or ")".
Str ReadItemValue(const wchar_t*& cursor) {
    // There is no escape for the two end characters, so a value cannot contain them. Blanks are
    // kept, and the value may be empty.
    const wchar_t* const start = cursor;
    while (*cursor && *cursor != L';' && *cursor != L')') ++cursor;
    return Str(start, static_cast<size_t>(cursor - start));
}

bool ReadNumber(const wchar_t*& cursor, int& value) {
    const wchar_t* end = nullptr;
    value = TmsKernel::ReadLong(cursor, &end);
    // An unmoved `end` means that no number was found. `value` has been overwritten even then.
    if (end == cursor) return false;
    cursor = end;
    return true;
}

bool MatchCharacter(const wchar_t*& cursor, wchar_t c) {
    if (*cursor != c) return false;
    ++cursor;
    return true;
}

// Reads "(x, y)". Blanks are allowed before the numbers and the comma, but not before ")".
bool ReadPair(const wchar_t*& cursor, int& first, int& second) {
    // After a failure the cursor may stand inside the pair, so callers give up instead of trying
    // another form.
    if (!MatchCharacter(cursor, L'(') || !ReadNumber(cursor, first)) return false;
    SkipBlanks(cursor);
    return MatchCharacter(cursor, L',') && ReadNumber(cursor, second) && MatchCharacter(cursor, L')');
}

// Reads a number, and skips the blanks behind it.
bool ReadSpacedNumber(const wchar_t*& cursor, int& value) {
    if (!ReadNumber(cursor, value)) return false;
    SkipBlanks(cursor);
    return true;
}

// One overload for each type that can be written as a constant. The template at the end takes all other
// types, and fails.
bool ReadConstant(const wchar_t*& cursor, int& value, bool) {
    // Truth values are ints: "true" gives 1 and "false" gives 0, while a number such as 7 is kept
    // as it is.
    if (MatchPrefix(cursor, L"true"))
        value = 1;
    else if (MatchPrefix(cursor, L"false"))
        value = 0;
    else
        return ReadNumber(cursor, value);
    return true;
}
bool ReadConstant(const wchar_t*& cursor, double& value, bool) {
    const wchar_t* end = nullptr;
    value = TmsKernel::ReadDouble(cursor, &end);
    if (end == cursor) return false;
    cursor = end;
    return true;
}
template <class T>
bool ReadLongNumber(const wchar_t*& cursor, T& value) {
    wchar_t* end = nullptr;
    // Numbers out of range are clamped to the limits of the type. `wcstoull` also accepts a minus
    // sign and wraps around, so "-1" gives the largest value.
    if constexpr (std::is_signed_v<T>)
        value = std::wcstoll(cursor, &end, 10);
    else
        value = std::wcstoull(cursor, &end, 10);
    if (end == cursor) return false;
    cursor = end;
    return true;
}
bool ReadConstant(const wchar_t*& cursor, long long& value, bool) { return ReadLongNumber(cursor, value); }
bool ReadConstant(const wchar_t*& cursor, unsigned long long& value, bool) {
    return ReadLongNumber(cursor, value);
}
bool ReadConstant(const wchar_t*& cursor, unsigned& value, bool) { return ParseUnsigned(cursor, value); }
// Constants of this type are read as colours, so "rgb(...)" works as well as a plain number.
bool ReadConstant(const wchar_t*& cursor, unsigned long& value, bool) { return ParseColour(cursor, value); }
bool ReadConstant(const wchar_t*& cursor, CSize& value, bool) { return ParseSize(cursor, value); }
bool ReadConstant(const wchar_t*& cursor, CPoint& value, bool) { return ParsePoint(cursor, value); }
bool ReadConstant(const wchar_t*& cursor, CRect& value, bool) { return ParseRect(cursor, value); }
bool ReadConstant(const wchar_t*& cursor, Str& value, bool topLevel) {
    return ParseString(cursor, value, topLevel);
}
bool ReadConstant(const wchar_t*& cursor, WCmnUI_Guid& value, bool topLevel) {
    return ParseString(cursor, static_cast<Str&>(value), topLevel);
}
bool ReadConstant(const wchar_t*& cursor, WUnitValuePair& value, bool) {
    try {
        // The cursor stays where it is, because the whole rest of the text is handed over. A
        // thrown `Str` becomes a normal parse failure; other exceptions pass through.
        value.LoadFromString(cursor);
        return true;
    } catch (const Str&) {
        return false;
    }
}
bool ReadConstant(const wchar_t*& cursor, BindTypeEnum& value, bool) {
    static constexpr Enumerator<BindTypeEnum> names[] = {
        {L"OneTime", OneTime}, {L"OneWay", OneWay}, {L"TwoWay", TwoWay}};
    SkipBlanks(cursor);
    return MatchEnumerator(cursor, names, value);
}
bool ReadConstant(const wchar_t*& cursor, UpdateTypeEnum& value, bool) {
    return ParseUpdateType(cursor, value);
}
template <class T>
bool ReadConstant(const wchar_t*&, T&, bool) {
    // Such types have no constant form, so their binds have to come from a call or an expression.
    return false;
}

// Parses the arguments of "*Bind(" and makes the bind.
template <class T>
bool ParseDataSourceBind(BindParseContext& context, const wchar_t*& cursor, IDataBind<T>*& result) {
    // Looks for the source in the given context first, and in the context of the active view only
    // if it is not there. A bind made the second way also owns the bind that reads the active
    // context.
    Str sourceName, path;
    BindTypeEnum bindType = OneWay;
    UpdateTypeEnum updateType = Immediate;
    if (!ParseBindArguments(context, cursor, sourceName, path, bindType, updateType)) return false;
    IDataContext* const dataContext = context.dataContext;
    if (IDataSource* const source = dataContext->GetDataSource(sourceName)) {
        // Adds the property before the bind is connected, so that it is already there when
        // `IsConnected` is asked below.
        if (auto* const nodeSource = dynamic_cast<WXmlNodeDataSource*>(source))
            nodeSource->AddDynamicProperty<T>(path);
        auto* const bind =
            new WDataBind<T>(dataContext->GetContextName(), source, path, bindType, updateType);
        result = bind;
        WatchDataSource(context, sourceName);
        // Connects here because the next line needs the outcome. `ParseBindExpression` therefore
        // does not connect binds made by *Bind.
        bind->Connect(&context);
        // Once set, the flag stays set, so one unknown property marks the whole text. The bind is
        // still made and the parse succeeds.
        context.namesUnknownProperty = context.namesUnknownProperty || !bind->IsConnected();
        return true;
    }
    ActiveViewSource found = FindActiveViewSource(dataContext, sourceName);
    // No context is active, so there is nothing to bind to. `result` is left untouched.
    if (!found.context) return false;
    result = new DynamicDataContextBind<T>(std::move(found.contextBind), found.context->GetContextName(),
                                           found.dataSource, path, bindType, updateType);
    result->Connect(&context);
    return true;
}

}  // namespace

std::set<Str>& MissingDataSources() {
    static std::set<Str> names;
    return names;
}

bool RecordMissingDataSource(IDataContext* context, const Str& name) {
    // The name is recorded in both cases. True asks the caller to log a fault; false means that
    // views use the name, so its absence is marked as expected instead.
    MissingDataSources().insert(name);
    if (!IsUsedByViews(context->GetFrameworkManager(), name)) return true;
    DocumentPlace::MarkAsExpected();
    return false;
}

void WatchDataSource(const BindParseContext& context, const Str& sourceName) {
    if (context.itemGuid.IsEmpty()) return;
    if (auto* const manager = context.dataContext->GetGIPMgr())
        manager->AttachDataSource(context.itemGuid, sourceName);
}

ActiveViewSource FindActiveViewSource(IDataContext* context, const Str& sourceName) {
    ActiveViewSource found{.contextBind = MakeActiveViewDataContextBind(context)};
    // Each step depends on the one before: without the bind there is no context, and without a
    // context no source.
    if (found.contextBind) found.contextBind->Read(found.context);
    if (found.context) found.dataSource = found.context->GetDataSource(sourceName);
    if (found.dataSource) return found;
    if (RecordMissingDataSource(context, sourceName))
        DocumentPlace::LogFault(TmsBindery::DescribeMissingSource(sourceName));
    // This call throws if the view's context lacks the source, so recording and logging come
    // first. With no active context it is skipped, and the caller gets null pointers.
    if (found.context) found.context->GetDataSourceReference(sourceName);
    return found;
}

void LogUnfitMember(IDataSource& dataSource, const Str& path, const wchar_t* kind,
                    const runtime_type_base& wanted) {
    const Str source = dataSource.GetDataSourceName(), type = TmsKernel::FromUtf8(wanted.GetName());
    const runtime_type_base* const found = dataSource.GetDelegatesType({path, GetPathName(path)});
    // With the source Map, the path Zoom and the kind "property", the message is: Map has no
    // property "Zoom". If the member exists, its own type and the wanted type are logged instead.
    if (!found) return DocumentPlace::LogFault(source + L" has no " + kind + L" \"" + path + L"\"");
    const Str ownType = TmsKernel::FromUtf8(found->GetPlainType().GetName());
    DocumentPlace::LogFault(source + L"." + path + L" has the type " + ownType + L", expected " + type);
}

// A lone "*" and a "*" followed by a comma are not calls, so they can be read as constants. The
// tests stop at the terminator and do not read past it.
bool IsBindCall(const wchar_t* cursor) { return cursor[0] == L'*' && cursor[1] && cursor[1] != L','; }

bool IsXprExpression(const wchar_t* cursor) {
    const Str::View text = cursor;
    // Six is the length of "*Xpr(" plus ")", so `back` and `substr` have enough text. The last
    // character of the entire text is tested, which is why this suits only whole texts.
    return text.size() >= 6 && text.back() == L')' &&
           TmsKernel::CompareNoCase(text.substr(0, 5), L"*Xpr(") == 0;
}

bool SkipArgumentSeparator(const wchar_t*& cursor) {
    // Accepts exactly one comma with blanks around it: from " , 5" the cursor moves to the 5. No
    // comma or a second one is a failure.
    bool hasComma = false;
    for (;; ++cursor) {
        if (*cursor == L',') {
            if (hasComma) return false;
            hasComma = true;
        } else if (*cursor != L' ' && *cursor != L'\t' && *cursor != L'\n' && *cursor != L'\r') {
            return hasComma;
        }
    }
}

bool ParseBindArguments(BindParseContext& context, const wchar_t*& cursor, Str& dataSourceName, Str& path,
                        BindTypeEnum& bindType, UpdateTypeEnum& updateType) {
    static constexpr Enumerator<BindTypeEnum> bindTypes[] = {
        {L"TwoWay", TwoWay}, {L"OneWay", OneWay}, {L"OneTime", OneTime}};
    // These names differ from those in `ParseUpdateType`: Timer is written "TimeDelayed" here, and
    // NoUpdate and Explicit are not accepted.
    static constexpr Enumerator<UpdateTypeEnum> updateTypes[] = {{L"Immediate", Immediate},
                                                                 {L"SuperImmediate", SuperImmediate},
                                                                 {L"OnLostFocus", OnLostFocus},
                                                                 {L"TimeDelayed", Timer},
                                                                 {L"OnCommit", OnCommit}};
    // `updateType` is not reset, so the caller has to set its default before the call.
    dataSourceName = path = Str();
    bindType = OneWay;
    // "DataSource=Map;Path=Zoom)" gives Map, Zoom and OneWay, and leaves the cursor on ")" for
    // `ParseBindExpression`. At the end of the text no item matches, so a missing ")" fails
    // instead of running on. If an item is repeated, the last one counts.
    while (*cursor != L')') {
        if (MatchCharacter(cursor, L';')) continue;
        if (MatchPrefix(cursor, L"DataSource=")) {
            dataSourceName = ReadItemValue(cursor);
            // These two sources are named per framework instance: in an instance called Main,
            // "UserUIConfig" becomes "Main.UserUIConfig".
            if (context.frameworkManager &&
                (dataSourceName == L"UserUIConfig" || dataSourceName == L"AppUIConfig"))
                if (auto* const manager = InternalMgrOf(context.frameworkManager))
                    dataSourceName = manager->GetFrameWrkInstanceName() + L"." + dataSourceName;
        } else if (MatchPrefix(cursor, L"Path=")) {
            path = ReadItemValue(cursor);
        } else if (MatchPrefix(cursor, L"BindType=")) {
            if (!MatchEnumerator(cursor, bindTypes, bindType)) return false;
        } else if (MatchPrefix(cursor, L"UpdateType=")) {
            if (!MatchEnumerator(cursor, updateTypes, updateType)) return false;
        } else {
            return false;
        }
    }
    return !dataSourceName.IsEmpty() && !path.IsEmpty();
}

bool ParseUnsigned(const wchar_t*& cursor, unsigned& value) {
    SkipBlanks(cursor);
    // The prefix is consumed before the digits are read in base 16, so "0x1F" gives 31. Only a
    // lower-case x is recognised.
    const bool hexadecimal = MatchPrefix(cursor, L"0x");
    const wchar_t* end = nullptr;
    value = TmsKernel::ReadUnsignedLong(cursor, &end, hexadecimal ? 16 : 10);
    if (end == cursor) return false;
    cursor = end;
    return true;
}

bool ParseColour(const wchar_t*& cursor, unsigned long& value) {
    SkipBlanks(cursor);
    if (!MatchPrefix(cursor, L"rgb(")) {
        unsigned number = 0;
        if (!ParseUnsigned(cursor, number)) return false;
        value = number;
        return true;
    }
    int red = 0, green = 0, blue = 0;
    if (!ReadSpacedNumber(cursor, red) || !MatchCharacter(cursor, L',') || !ReadSpacedNumber(cursor, green) ||
        !MatchCharacter(cursor, L',') || !ReadSpacedNumber(cursor, blue) || !MatchCharacter(cursor, L')'))
        return false;
    // Red is the lowest byte, as in a COLORREF: rgb(255, 128, 0) gives 255 + 128 * 256 = 33023.
    // The masks keep the low 8 bits of each part, so 256 counts as 0.
    value = static_cast<unsigned long>((red & 0xFF) | (green & 0xFF) << 8 | (blue & 0xFF) << 16);
    return true;
}

bool ParseSize(const wchar_t*& cursor, CSize& value) {
    int width = 0, height = 0;
    if (*cursor == L'(') {
        if (!ReadPair(cursor, width, height)) return false;
    } else {
        // A single number is used for both sides: "16" means the same as "(16, 16)".
        if (!ReadNumber(cursor, width)) return false;
        height = width;
    }
    value = CSize(width, height);
    return true;
}

bool ParsePoint(const wchar_t*& cursor, CPoint& value) {
    int x = 0, y = 0;
    if (!ReadPair(cursor, x, y)) return false;
    value = CPoint(x, y);
    return true;
}

bool ParseRect(const wchar_t*& cursor, CRect& value) {
    int sides[4] = {};
    if (!ReadSpacedNumber(cursor, sides[0])) return false;
    // A comma here means that three more sides must follow: "4" sets all sides to 4, while "4, 5"
    // fails.
    if (*cursor != L',') {
        value = CRect(sides[0], sides[0], sides[0], sides[0]);
        return true;
    }
    for (int i = 1; i < 4; ++i) {
        if (!MatchCharacter(cursor, L',') || !ReadNumber(cursor, sides[i])) return false;
        // Blanks behind the last side are left in the text.
        if (i < 3) SkipBlanks(cursor);
    }
    value = CRect(sides[0], sides[1], sides[2], sides[3]);
    return true;
}

bool ParseString(const wchar_t*& cursor, Str& value, bool topLevel) {
    // The whole rest of the text is the string, including quotes and commas.
    if (topLevel) {
        value = cursor;
        cursor += value.GetLength();
        return true;
    }
    // This test must come first, because the next line moves the cursor even if the character does
    // not match, and it must not pass the terminator.
    if (!*cursor) return false;
    if (*cursor++ != L'\'') return false;
    // The next apostrophe ends the string, as there is no escape for it. From "'abc', 1" the value
    // is abc, and the cursor stops at the comma.
    const wchar_t* const end = std::wcschr(cursor, L'\'');
    if (!end) return false;
    value = Str(cursor, static_cast<size_t>(end - cursor));
    cursor = end + 1;
    return true;
}

bool ParseUpdateType(const wchar_t*& cursor, UpdateTypeEnum& value) {
    static constexpr Enumerator<UpdateTypeEnum> names[] = {
        {L"NoUpdate", NoUpdate}, {L"Immediate", Immediate}, {L"OnLostFocus", OnLostFocus},
        {L"Explicit", Explicit}, {L"Timer", Timer},         {L"SuperImmediate", SuperImmediate},
        {L"OnCommit", OnCommit}};
    SkipBlanks(cursor);
    return MatchEnumerator(cursor, names, value);
}

template <class T>
bool ParseBindValue(BindParseContext& context, const wchar_t*& cursor, IDataBind<T>*& result, bool topLevel) {
    if constexpr (!kIsArgumentOnly<T>) {
        // Has to come before the test for a call, since *Xpr starts with "*" too.
        if (topLevel && IsXprExpression(cursor)) {
            const Str::View text = cursor;
            // Cuts off the 5 characters of "*Xpr(" and the final ")": of the 9 characters in
            // "*Xpr(a+b)", the 3 in the middle remain.
            result = new WXPRBind<T>(context.dataContext, Str(text.substr(5, text.size() - 6)));
            return true;
        }
    }
    // A call that fails to parse is not tried again as a constant.
    if (IsBindCall(cursor)) return ParseBindExpression<T>(context, cursor, result);
    T value{};
    if (!ReadConstant(cursor, value, topLevel)) return false;
    result = new WOneTimeConstantBind<T>(value);
    return true;
}

template <class T>
bool ParseBindExpression(BindParseContext& context, const wchar_t*& cursor, IDataBind<T>*& result) {
    if (context.depth >= kMaxNesting) return false;
    ++context.depth;
    const bool isOfSource = MatchPrefix(cursor, L"*Bind(");
    const bool isMade = isOfSource ? ParseDataSourceBind<T>(context, cursor, result)
                                   : ParseBindFunction<T>(context, cursor, result);
    // Restored after success and failure alike, so that calls side by side do not add up; only
    // nesting counts.
    --context.depth;
    // Holds the bind from here on, so that the failure below deletes a half-made one and leaves
    // `result` null.
    std::unique_ptr<IDataBind<T>> made(std::exchange(result, nullptr));
    if (!isMade || !made) return false;
    // A function is connected only after its arguments have been parsed.
    if (!isOfSource) made->Connect(&context);
    result = made.release();
    // If ")" is missing, this returns false although `result` holds the finished bind. The
    // terminator is not stepped over.
    const bool closed = *cursor == L')';
    if (*cursor) ++cursor;
    return closed;
}

template <class T>
IDataBind<T>* CreateDataBind(IDataContext* dataContext, const wchar_t* text) {
    if (!text) return nullptr;
    // `dataContext` must not be null. `itemGuid` stays empty, so binds made here are not attached
    // to an item by `WatchDataSource`.
    BindParseContext context{.dataContext = dataContext,
                             .frameworkManager = dataContext->GetFrameworkManager()};
    IDataBind<T>* result = nullptr;
    // The return value is not needed, because `result` stays null if no bind was made. A bind
    // whose outermost ")" is missing is still returned.
    ParseBindValue<T>(context, text, result, true);
    return result;
}

#define INSTANTIATE_PARSER(T)                                                                  \
    template bool ParseBindValue<T>(BindParseContext&, const wchar_t*&, IDataBind<T>*&, bool); \
    template bool ParseBindExpression<T>(BindParseContext&, const wchar_t*&, IDataBind<T>*&);
// The templates are defined in this source file, so other files can link only against the types
// listed here. A new value type must be added to these lists.
FOR_ALL_VALUE_TYPES(INSTANTIATE_PARSER)
#define INSTANTIATE_CREATOR(T) template IDataBind<T>* CreateDataBind<T>(IDataContext*, const wchar_t*);
FOR_CONTROL_VALUE_TYPES(INSTANTIATE_CREATOR)

}  // namespace Framework
#undef INSTANTIATE_PARSER
#undef INSTANTIATE_CREATOR
