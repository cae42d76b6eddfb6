#pragma once
// Lets the scripts of a page use an object of the program as `external`, and the program their functions.

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/ole/values.h"
#include "platform/pages/engine.h"
#include "platform/utils/lifetime.h"

namespace TmsBrowser {

std::string Quote(std::string_view text);  // as a literal of a script

class PageBridge : public std::enable_shared_from_this<PageBridge> {
public:
    using Object = TmsUtils::comlike_ptr<IDispatch>;

    PageBridge(IEngine& engine, IEnginePage& page, std::function<Object()> getExternal,
               std::function<void()> onUse);  // the page is set to work

    std::string GetScript() const;  // for the pages that may use it
    // Another page, or none any more. What the former one was given goes.
    void Reset(bool isTrusted);
    void Close();

    // Whether the page's question is one of ours. It is answered then.
    bool Answer(const std::string& message, const std::string& text);
    bool IsAsked() const { return isAsked; }  // the page waits for the program
    void StopWaiting() { isStopped = true; }  // the page asks the person
    // The value as text; nothing after an error, or when the page does not answer.
    std::optional<std::string> Evaluate(const std::string& code);

    // A function of the page.
    HRESULT Call(int function, const DISPPARAMS& parameters, VARIANT* result);
    void Forget(int function);

private:
    using Lines = std::vector<std::string>;

    void Serve(const Lines& lines);
    std::string Use(const Lines& lines);
    std::optional<std::string> Ask(const std::string& message,
                                   bool needsAnswer);  // the page, also while it waits
    void Wait(const std::function<bool()>& isDone);
    std::string Encode(const VARIANT& value);
    VARIANT Decode(const std::string& text);
    IDispatch* FindFunction(int function);

    IEngine& engine;
    IEnginePage* page;
    const std::function<Object()> getExternal;
    const std::function<void()> onUse;
    const std::string token;  // known to the pages that may ask
    bool isTrusted = false;
    bool isAsked = false;  // the page stands still until it has its answer
    int generation = 0;    // of pages
    bool isStopped = false;
    std::optional<std::string> returned;
    std::vector<std::string> owed;  // answers for when functions return that nobody waits for any more
    int waiting = 0;
    std::map<int, Object> objects;        // that the page holds
    std::map<int, IDispatch*> functions;  // that somebody here holds
    int lastObject = 0;
    std::string forgotten;  // functions that nobody holds any more
};

}  // namespace TmsBrowser
