/*
 * Gives the rest of the program one set of functions and one Session class over two forms of the
 * WebKit interface. Two separate tests choose the code: the version number selects the script
 * functions, and the presence of the network session type selects the Session. A script is started
 * with RunScript or RunFunction, and its `done` callback then fetches the text with TakeResult. A
 * change to a signature in one branch has to be made in the other as well.
 */
#pragma once
// Hides the differences between the versions 1.1 (Debian 12) and 2.0 (Debian 13) of the engine's interface.

#include <wpe/webkit.h>

#include <string>

namespace TmsPages {

using Finished = GAsyncReadyCallback;

#if WEBKIT_CHECK_VERSION(2, 40, 0)

// Runs in the page's default script world, as the world's name is null. `done` gets `data` back
// unchanged, so what it points to must live until then.
inline void RunScript(WebKitWebView* view, const std::string& code, Finished done, gpointer data) {
    webkit_web_view_evaluate_javascript(view, code.data(), static_cast<gssize>(code.size()), nullptr, nullptr,
                                        nullptr, done, data);
}
// `body` is the inside of a function, so it gives its result with `return`; if that is a promise,
// the engine waits for it before it calls `done`.
inline void RunFunction(WebKitWebView* view, const std::string& body, const char* world, Finished done,
                        gpointer data) {
    webkit_web_view_call_async_javascript_function(view, body.data(), static_cast<gssize>(body.size()),
                                                   nullptr, world, nullptr, nullptr, done, data);
}
// Returns the result of a script, which the caller frees. Null: an error.
inline char* TakeResult(WebKitWebView* view, GAsyncResult* result, bool isFunction) {
    // Each way of starting has its own finishing function, so `isFunction` must be true for
    // RunFunction and false for RunScript. Error details are dropped, as the last argument is
    // null.
    JSCValue* const value = isFunction
                                ? webkit_web_view_call_async_javascript_function_finish(view, result, nullptr)
                                : webkit_web_view_evaluate_javascript_finish(view, result, nullptr);
    if (!value) return nullptr;
    // The text is a copy of its own and outlives the value released below. A script without a
    // result gives the text "undefined", not null.
    char* const text = jsc_value_to_string(value);
    g_object_unref(value);
    return text;
}
using ScriptMessage = JSCValue;
// The caller frees the text, but the message itself is not released here.
inline char* GetMessageText(ScriptMessage* value) { return jsc_value_to_string(value); }
inline void RegisterMessageHandler(WebKitUserContentManager* content, const char* name, const char* world) {
    webkit_user_content_manager_register_script_message_handler(content, name, world);
}

#else

inline void RunScript(WebKitWebView* view, const std::string& code, Finished done, gpointer data) {
    webkit_web_view_run_javascript(view, code.c_str(), nullptr, done, data);
}
inline void RunFunction(WebKitWebView* view, const std::string& body, const char* world, Finished done,
                        gpointer data) {
    webkit_web_view_run_async_javascript_function_in_world(view, body.c_str(), nullptr, world, nullptr, done,
                                                           data);
}
// Both ways of starting end in the same finishing function here, so the last parameter is not
// needed.
inline char* TakeResult(WebKitWebView* view, GAsyncResult* result, bool) {
    WebKitJavascriptResult* const value = webkit_web_view_run_javascript_finish(view, result, nullptr);
    if (!value) return nullptr;
    // The inner value belongs to `value`, so only `value` is released, and only after the text has
    // been made.
    char* const text = jsc_value_to_string(webkit_javascript_result_get_js_value(value));
    webkit_javascript_result_unref(value);
    return text;
}
using ScriptMessage = WebKitJavascriptResult;
inline char* GetMessageText(ScriptMessage* value) {
    return jsc_value_to_string(webkit_javascript_result_get_js_value(value));
}
inline void RegisterMessageHandler(WebKitUserContentManager* content, const char* name, const char* world) {
    webkit_user_content_manager_register_script_message_handler_in_world(content, name, world);
}

#endif

// What all pages have in common. Their cookies and other data are kept in memory only, until the program
// ends.
class Session {
public:
#ifdef WEBKIT_TYPE_NETWORK_SESSION
    // The variable applies to the whole process. With `usesSandbox` true it is left as it is.
    explicit Session(bool usesSandbox) {
        // The engine reads this variable when the context is created.
        if (!usesSandbox) g_setenv("WEBKIT_DISABLE_SANDBOX_THIS_IS_DANGEROUS", "1", TRUE);
        context = webkit_web_context_new();
        network = webkit_network_session_new_ephemeral();
    }
    // The context and the session can be given only while the view is being constructed, hence
    // g_object_new with properties. The null at the end closes the list.
    WebKitWebView* MakeView(WebKitWebViewBackend* backend, WebKitUserContentManager* content,
                            WebKitSettings* settings) {
        return WEBKIT_WEB_VIEW(g_object_new(WEBKIT_TYPE_WEB_VIEW, "backend", backend, "user-content-manager",
                                            content, "settings", settings, "web-context", context,
                                            "network-session", network, nullptr));
    }
    void SetProxy(WebKitNetworkProxyMode mode, WebKitNetworkProxySettings* proxy) {
        webkit_network_session_set_proxy_settings(network, mode, proxy);
    }
    // The object to connect to for the signal about started downloads: the network session here,
    // the web context in the other branch. No reference is added for the caller.
    GObject* GetDownloader() const { return G_OBJECT(network); }
    static void SaveTo(WebKitDownload* download, const std::string& path) {
        webkit_download_set_destination(download, path.c_str());
    }
#else
    explicit Session(bool usesSandbox) : context(webkit_web_context_new_ephemeral()) {
        // Has to be set before the context starts its first web process, so it is done right here
        // in the constructor.
        webkit_web_context_set_sandbox_enabled(context, usesSandbox);
    }
    WebKitWebView* MakeView(WebKitWebViewBackend* backend, WebKitUserContentManager* content,
                            WebKitSettings* settings) {
        return WEBKIT_WEB_VIEW(g_object_new(WEBKIT_TYPE_WEB_VIEW, "backend", backend, "user-content-manager",
                                            content, "settings", settings, "web-context", context, nullptr));
    }
    void SetProxy(WebKitNetworkProxyMode mode, WebKitNetworkProxySettings* proxy) {
        // In this interface the proxy belongs to the context's data manager, so it applies to all
        // views made with this context.
        webkit_website_data_manager_set_network_proxy_settings(
            webkit_web_context_get_website_data_manager(context), mode, proxy);
    }
    GObject* GetDownloader() const { return G_OBJECT(context); }
    static void SaveTo(WebKitDownload* download, const std::string& path) {
        // This interface expects a URI instead of a path, so a space in the path becomes "%20".
        // The conversion needs an absolute path.
        char* const address = g_filename_to_uri(path.c_str(), nullptr, nullptr);
        webkit_download_set_destination(download, address);
        g_free(address);
    }
#endif

private:
    WebKitWebContext* context;
#ifdef WEBKIT_TYPE_NETWORK_SESSION
    // Exists under the same condition as the constructor that fills it.
    WebKitNetworkSession* network;
#endif
};

}  // namespace TmsPages
