/*
 * Feeds composed and final text to a web view through a GObject type derived from WebKit's input
 * method context. Compose and Write change the text kept in a Writing object and emit signals on
 * the context; get_preedit hands that text to the engine when it asks. In the other direction, the
 * engine's focus and caret notifications update the same Writing, and ReportCaret passes the
 * result to the callback.
 */
#include "platform/pages/webkit/input-method.h"

#include <utility>

namespace TmsPages {
namespace {

struct Writing {
    InputMethod::CaretCallback onCaret;
    std::string composed;
    size_t caret = 0;
    CRect place;
    bool isFieldFocused = false;

    void ReportCaret(WebKitInputMethodContext* context) const {
        if (!onCaret) return;
        const bool isPassword =
            webkit_input_method_context_get_input_purpose(context) == WEBKIT_INPUT_PURPOSE_PASSWORD;
        onCaret(isFieldFocused ? std::optional(place) : std::nullopt, isPassword);
    }
};

// The engine asks this object for the composed text, and listens to its signals.
struct WritingContext {
    // Must stay the first member, because pointers to the parent and to this struct are cast into
    // each other.
    WebKitInputMethodContext parent;
    // GObject allocates instances as plain memory and runs no C++ constructors, so the C++ members
    // live in a separate object, which the instance initializer makes and finalize deletes.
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
                // Comes before the parent's finalize, while the instance is still intact.
                delete &Of(object);
                G_OBJECT_CLASS(parentClass)->finalize(object);
            };
            auto* const asked = static_cast<WebKitInputMethodContextClass*>(made);
            asked->get_preedit = [](WebKitInputMethodContext* context, gchar** text, GList** lines,
                                    guint* caret) {
                const Writing& writing = Of(context);
                if (text) *text = g_strdup(writing.composed.c_str());
                if (caret) *caret = static_cast<guint>(writing.caret);
                // Counts characters, not bytes: "né" has 3 bytes in UTF-8, but is underlined from
                // 0 to 2. Empty text gets no underline.
                const auto length = static_cast<guint>(g_utf8_strlen(writing.composed.c_str(), -1));
                if (lines && length)
                    *lines = g_list_append(nullptr, webkit_input_method_underline_new(0, length));
            };
            asked->notify_focus_in = [](WebKitInputMethodContext* context) {
                Of(context).isFieldFocused = true;
                Of(context).ReportCaret(context);  // the engine reports the caret only when it moves
            };
            asked->notify_focus_out = [](WebKitInputMethodContext* context) {
                Of(context).isFieldFocused = false;
                Of(context).ReportCaret(context);
            };
            asked->notify_cursor_area = [](WebKitInputMethodContext* context, int x, int y, int width,
                                           int height) {
                // Stored even without focus, so that notify_focus_in has a rectangle to report.
                Of(context).place = CRect(CPoint(x, y), CSize(width, height));
                Of(context).ReportCaret(context);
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

InputMethod::InputMethod(WebKitWebView* view, CaretCallback onCaret)
    : context(WEBKIT_INPUT_METHOD_CONTEXT(g_object_new(GetContextType(), nullptr))) {
    Of(context).onCaret = std::move(onCaret);
    webkit_web_view_set_input_method_context(view, context);
}

InputMethod::~InputMethod() {
    // Other references, such as the view's, can keep the context alive after this. Without the
    // callback, ReportCaret returns early instead of calling into an owner that may be gone.
    Of(context).onCaret = nullptr;
    g_object_unref(context);
}

void InputMethod::Compose(const std::string& text, size_t caret) {
    Writing& writing = Of(context);
    // Old and new text decide the signals. From "" to "a": started, changed; from "a" to "ab":
    // changed; from "ab" to "": changed, finished; from "" to "": none.
    const bool wasComposing = !std::exchange(writing.composed, text).empty();
    writing.caret = caret;
    if (!wasComposing && text.empty()) return;
    if (!wasComposing) g_signal_emit_by_name(context, "preedit-started");
    g_signal_emit_by_name(context, "preedit-changed");
    if (text.empty()) g_signal_emit_by_name(context, "preedit-finished");
}

// Commits the text before composing ends, so that the page gets it as the result of the composing.
void InputMethod::Write(const std::string& text) {
    g_signal_emit_by_name(context, "committed", text.c_str());
    // Text written without composing before it emits only "committed".
    if (!std::exchange(Of(context).composed, {}).empty()) g_signal_emit_by_name(context, "preedit-finished");
}

}  // namespace TmsPages
