#include "platform/pages/webkit/input-method.h"

#include <utility>

namespace TmsPages {
namespace {

struct Writing {
    InputMethod::TellCaret tell;
    std::string composed;
    size_t caret = 0;
    CRect place;
    bool isWanted = false;

    void TellPlace(WebKitInputMethodContext* context) const {
        if (!tell) return;
        const bool isSecret =
            webkit_input_method_context_get_input_purpose(context) == WEBKIT_INPUT_PURPOSE_PASSWORD;
        tell(isWanted ? std::optional(place) : std::nullopt, isSecret);
    }
};

// The object that the engine asks for composed text, and whose signals it gets.
struct WritingContext {
    WebKitInputMethodContext parent;
    Writing* writing;
};
struct WritingContextClass {
    WebKitInputMethodContextClass parent;
};
Writing& Of(gpointer context) { return *static_cast<WritingContext*>(context)->writing; }

GType GetContextType() {
    static gpointer parentClass = nullptr;
    static const GType type = g_type_register_static_simple(
        WEBKIT_TYPE_INPUT_METHOD_CONTEXT, "TmsWritingContext", sizeof(WritingContextClass),
        [](gpointer made, gpointer) {
            parentClass = g_type_class_peek_parent(made);
            G_OBJECT_CLASS(made)->finalize = [](GObject* object) {
                delete &Of(object);
                G_OBJECT_CLASS(parentClass)->finalize(object);
            };
            auto* const asked = static_cast<WebKitInputMethodContextClass*>(made);
            asked->get_preedit = [](WebKitInputMethodContext* context, gchar** text, GList** lines,
                                    guint* caret) {
                const Writing& writing = Of(context);
                if (text) *text = g_strdup(writing.composed.c_str());
                if (caret) *caret = static_cast<guint>(writing.caret);
                const auto length = static_cast<guint>(g_utf8_strlen(writing.composed.c_str(), -1));
                if (lines && length)
                    *lines = g_list_append(nullptr, webkit_input_method_underline_new(0, length));
            };
            asked->notify_focus_in = [](WebKitInputMethodContext* context) {
                Of(context).isWanted = true;
                Of(context).TellPlace(context);  // the engine reports only changes of the place
            };
            asked->notify_focus_out = [](WebKitInputMethodContext* context) {
                Of(context).isWanted = false;
                Of(context).TellPlace(context);
            };
            asked->notify_cursor_area = [](WebKitInputMethodContext* context, int x, int y, int width,
                                           int height) {
                Of(context).place = CRect(CPoint(x, y), CSize(width, height));
                Of(context).TellPlace(context);
            };
        },
        sizeof(WritingContext),
        [](GTypeInstance* object, gpointer) {
            reinterpret_cast<WritingContext*>(object)->writing = new Writing;
        },
        GTypeFlags());
    return type;
}

}  // namespace

InputMethod::InputMethod(WebKitWebView* view, TellCaret tell)
    : context(WEBKIT_INPUT_METHOD_CONTEXT(g_object_new(GetContextType(), nullptr))) {
    Of(context).tell = std::move(tell);
    webkit_web_view_set_input_method_context(view, context);
}

InputMethod::~InputMethod() {
    Of(context).tell = nullptr;
    g_object_unref(context);
}

void InputMethod::Compose(const std::string& text, size_t caret) {
    Writing& writing = Of(context);
    const bool wasComposing = !std::exchange(writing.composed, text).empty();
    writing.caret = caret;
    if (!wasComposing && text.empty()) return;
    if (!wasComposing) g_signal_emit_by_name(context, "preedit-started");
    g_signal_emit_by_name(context, "preedit-changed");
    if (text.empty()) g_signal_emit_by_name(context, "preedit-finished");
}

// In this order the page gets one text, not two.
void InputMethod::Write(const std::string& text) {
    g_signal_emit_by_name(context, "committed", text.c_str());
    if (!std::exchange(Of(context).composed, {}).empty()) g_signal_emit_by_name(context, "preedit-finished");
}

}  // namespace TmsPages
