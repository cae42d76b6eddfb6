#pragma once

#include <memory>

#include "binding/IDataBind.h"
#include "platform/mfc/values.h"

class ICmnUI_FrameWrkMgr;
class IDataContext;
class IDataSource;

namespace Framework {

// The state that the Parse functions share while they read one binding text.
struct BindParseContext {
    IDataContext* dataContext = nullptr;
    // The item that the text belongs to. Empty: unknown, so `WatchDataSource` does nothing.
    TmsStringT<wchar_t> itemGuid;
    ICmnUI_FrameWrkMgr* frameworkManager = nullptr;
    int depth = 0;  // of nested calls; a text nested too deep does not parse
    // True: a data source has no property of the bound name and type, so the bind would read nothing.
    bool namesUnknownProperty = false;
};

// The Parse functions move `cursor` to the end of the text that they have read. They leave `cursor` unchanged
// for *Xpr(...) and for constants of type WUnitValuePair, because nothing can follow these two in a text.
// Even after a failure, `result` may hold a bind, which the caller must delete.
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
// Makes the item `context.itemGuid` drop all its binds when the data source is destroyed. The item creates
// new binds when they are next used.
void WatchDataSource(const BindParseContext& context, const TmsStringT<wchar_t>& dataSourceName);
// Logs that a data source has no such member, or that the member is of another type.
void LogUnfitMember(IDataSource& dataSource, const TmsStringT<wchar_t>& path, const wchar_t* kind,
                    const runtime_type_base& wanted);
// A data source that was found in the context of the active view.
struct ActiveViewSource {
    // This bind reads the context of the active view. It notifies its listeners when another view becomes
    // active.
    std::unique_ptr<IDataBind<IDataContext*>> contextBind;
    IDataContext* context = nullptr;    // null: no context is active
    IDataSource* dataSource = nullptr;  // null: no context is active
};
// Finds the active view through `context`, and the data source in the context of that view. Throws if the
// view's context has no such data source.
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
