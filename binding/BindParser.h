#pragma once

#include <memory>

#include "binding/IDataBind.h"
#include "platform/mfc/values.h"

class ICmnUI_FrameWrkMgr;
class IDataContext;
class IDataSource;

namespace Framework {

// What every step of a parse knows.
struct BindParseContext {
    IDataContext* dataContext = nullptr;
    TmsStringT<wchar_t> itemGuid;  // not empty: the item is told which data sources it depends on
    ICmnUI_FrameWrkMgr* frameworkManager = nullptr;
    int depth = 0;            // of nested calls; a text nested too deep does not parse
    bool isMisspelt = false;  // it names a property that its data source does not have, and reads nothing
};

// Each reads at the cursor and moves it over what it read. A false answer may leave a bind in the result.
template <class T>
bool ParseBindValue(BindParseContext& context, const wchar_t*& cursor, IDataBind<T>*& result, bool topLevel);
template <class T>
bool ParseBindExpression(BindParseContext& context, const wchar_t*& cursor, IDataBind<T>*& result);
template <class T>
bool ParseBindFunction(BindParseContext& context, const wchar_t*& cursor, IDataBind<T>*& result);

bool ParseBindArguments(BindParseContext& context, const wchar_t*& cursor,
                        TmsStringT<wchar_t>& dataSourceName, TmsStringT<wchar_t>& path,
                        BindTypeEnum& bindType, UpdateTypeEnum& updateType);
bool SkipArgumentSeparator(const wchar_t*& cursor);
// Tells the item that is parsed for that it depends on this data source.
void WatchDataSource(const BindParseContext& context, const TmsStringT<wchar_t>& dataSourceName);
// Names in the log that a data source has no such member, or what it is instead.
void LogUnfitMember(IDataSource& dataSource, const TmsStringT<wchar_t>& path, const wchar_t* kind,
                    const runtime_type_base& wanted);
// A data source that only the context of the active view has.
struct ActiveViewSource {
    std::unique_ptr<IDataBind<IDataContext*>>
        contextBind;                    // yields the next view's context when that changes
    IDataContext* context = nullptr;    // null: no view is active
    IDataSource* dataSource = nullptr;  // stands with the context
};
// Throws when a view is active that has no such data source.
ActiveViewSource FindActiveViewSource(IDataContext* context, const TmsStringT<wchar_t>& dataSourceName);
bool IsBindCall(const wchar_t* cursor);
bool IsXprExpression(const wchar_t* cursor);

bool ParseUnsigned(const wchar_t*& cursor, unsigned& value);
bool ParseColour(const wchar_t*& cursor, unsigned long& value);
bool ParseSize(const wchar_t*& cursor, CSize& value);
bool ParsePoint(const wchar_t*& cursor, CPoint& value);
bool ParseRect(const wchar_t*& cursor, CRect& value);
bool ParseString(const wchar_t*& cursor, TmsStringT<wchar_t>& value, bool topLevel);
bool ParseUpdateType(const wchar_t*& cursor, UpdateTypeEnum& value);

}  // namespace Framework
