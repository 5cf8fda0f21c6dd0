#include "WebView.h"

#include "GeneratedPages.h"
#include "Signals.h"

#include <algorithm>
#include <utility>

namespace browser
{
namespace
{

/// Returns false if the system doesn't allow namespaces, as in many containers. There, WebKit's sandbox would abort the
/// program.
bool canUseSandbox()
{
    int status = -1;
    return g_spawn_command_line_sync("bwrap --ro-bind / / --proc /proc --unshare-all true", nullptr, nullptr, &status,
                                     nullptr) &&
           status == 0;
}

void refuseDownload(WebKitWebContext*, WebKitDownload* download, gpointer)
{
    webkit_download_cancel(download);
}

WebKitWebContext* createContext(const std::string& folder)
{
    g_mkdir_with_parents(folder.c_str(), 0700);
    auto* data = webkit_website_data_manager_new("base-data-directory", (folder + "/Data").c_str(),
                                                 "base-cache-directory", (folder + "/Cache").c_str(), nullptr);
    webkit_website_data_manager_set_tls_errors_policy(data, WEBKIT_TLS_ERRORS_POLICY_FAIL);

    auto* context = webkit_web_context_new_with_website_data_manager(data);
    webkit_web_context_set_sandbox_enabled(context, canUseSandbox());
    webkit_cookie_manager_set_persistent_storage(webkit_web_context_get_cookie_manager(context),
                                                 (folder + "/Cookies.db").c_str(),
                                                 WEBKIT_COOKIE_PERSISTENT_STORAGE_SQLITE);
    // Refuse all downloads, because WebKit would save the files without asking the user.
    g_signal_connect(context, "download-started", G_CALLBACK(refuseDownload), nullptr);
    return context;
}

void configure(WebKitSettings* settings, std::string userAgent)
{
    if (userAgent.empty())
        userAgent = webkit_settings_get_user_agent(settings) + std::string(" Brenmoor Sampler");
    webkit_settings_set_user_agent(settings, userAgent.c_str());
    // This program never opens new windows. But without this setting, WebKit doesn't report it if a script tries to
    // open one.
    webkit_settings_set_javascript_can_open_windows_automatically(settings, true);
    webkit_settings_set_hardware_acceleration_policy(settings, WEBKIT_HARDWARE_ACCELERATION_POLICY_NEVER);
}

/// Ends this program when WebKit's process for the page has ended. The player starts this program again for the next
/// page.
void endProgram(WebKitWebView*, WebKitWebProcessTerminationReason reason, gpointer)
{
    if (reason != WEBKIT_WEB_PROCESS_TERMINATED_BY_API)
        std::_Exit(EXIT_FAILURE);
}

/// Closes the dialog of a script. Otherwise, it would stay in front of the next page and block all clicks. Returns true
/// if there was a dialog.
bool closeDialog(WebKitWebView* view)
{
    bool wasOpen = false;
    const auto close = [](GtkWidget* child, gpointer found)
    {
        if (G_OBJECT_TYPE_NAME(child) != std::string_view("WebKitScriptDialogImpl"))
            return;
        *static_cast<bool*>(found) = true;
        gtk_widget_destroy(child);
    };
    gtk_container_forall(GTK_CONTAINER(view), close, &wasOpen);
    return wasOpen;
}

std::string toString(const char* textOrNull)
{
    return textOrNull != nullptr ? textOrNull : "";
}

std::string getAddress(WebKitNavigationAction* action)
{
    return toString(webkit_uri_request_get_uri(webkit_navigation_action_get_request(action)));
}

/// Returns the protocol, host and port of the address.
std::string getOrigin(const std::string& address)
{
    auto* const origin = webkit_security_origin_new_for_uri(address.c_str());
    g_autofree char* text = webkit_security_origin_to_string(origin);
    webkit_security_origin_unref(origin);
    return toString(text);
}

} // namespace

WebView::WebView(const Channel& player, const std::string& folder, const std::string& userAgent)
    : channel(player), view(WEBKIT_WEB_VIEW(webkit_web_view_new_with_context(createContext(folder))))
{
    configure(webkit_web_view_get_settings(view), userAgent);
    setBackground(backgroundColour);
    connect<&WebView::onDecidePolicy>(view, "decide-policy", this);
    connect<&WebView::onCreate>(view, "create", this);
    connect<&WebView::onLoadChanged>(view, "load-changed", this);
    connect<&WebView::onLoadFailed>(view, "load-failed", this);
    connect<&WebView::onScriptDialog>(view, "script-dialog", this);
    connect<&WebView::onButtonPress>(view, "button-press-event", this);
    connect<&WebView::onResponsivenessChanged>(view, "notify::is-web-process-responsive", this);
    g_signal_connect(view, "web-process-terminated", G_CALLBACK(endProgram), nullptr);
}

void WebView::load(const Load& request)
{
    // End the process of the previous page if the page hangs or has an open dialog. Otherwise, the new page might never
    // load.
    if (closeDialog(view) || !webkit_web_view_get_is_web_process_responsive(view))
        webkit_web_view_terminate_web_process(view);

    requestedPage = request;
    committedAddress.clear();
    form = request.form.empty() ? Form::none : Form::loading;
    // Load the page with the form as if it came from `request.address`. Otherwise WebKit wouldn't send the cookies of
    // that site.
    if (form == Form::loading)
        webkit_web_view_load_html(view, makeFormPage(request.address, request.form).c_str(), request.address.c_str());
    else
        webkit_web_view_load_uri(view, request.address.c_str());
}

void WebView::runScript(const std::string& text)
{
    webkit_web_view_evaluate_javascript(view, text.data(), std::ssize(text), nullptr, nullptr, nullptr, nullptr,
                                        nullptr);
}

void WebView::setBackground(const char* colour)
{
    GdkRGBA parsed;
    gdk_rgba_parse(&parsed, colour);
    webkit_web_view_set_background_color(view, &parsed);
}

void WebView::reportLink(WebKitNavigationAction* action)
{
    const bool isClick = webkit_navigation_action_is_user_gesture(action) && std::exchange(hasUnusedClick, false);
    channel.send(Link{getAddress(action), committedAddress, isClick});
}

// If the player has already requested another page, don't show the dialogs of the old page. If the old page asks
// whether to leave it, answer "yes".
gboolean WebView::onScriptDialog(WebKitScriptDialog* dialog)
{
    if (requestedPage && webkit_script_dialog_get_dialog_type(dialog) == WEBKIT_SCRIPT_DIALOG_BEFORE_UNLOAD_CONFIRM)
        webkit_script_dialog_confirm_set_confirmed(dialog, true);
    return requestedPage.has_value();
}

gboolean WebView::onButtonPress(GdkEventButton*)
{
    hasUnusedClick = true;
    return GDK_EVENT_PROPAGATE;
}

void WebView::onResponsivenessChanged(GParamSpec*)
{
    if (requestedPage && !webkit_web_view_get_is_web_process_responsive(view))
        load(Load(*requestedPage));
}

bool WebView::sendsFormToUnapprovedServer(WebKitNavigationAction* action) const
{
    const auto* method = webkit_uri_request_get_http_method(webkit_navigation_action_get_request(action));
    if (!requestedPage || !webkit_navigation_action_is_redirect(action) || toString(method) != "POST")
        return false;

    const auto hasItsOrigin = [target = getOrigin(getAddress(action))](const auto& address)
    { return getOrigin(address) == target; };
    return !hasItsOrigin(requestedPage->address) &&
           std::ranges::none_of(requestedPage->approvedAddresses, hasItsOrigin);
}

gboolean WebView::onDecidePolicy(WebKitPolicyDecision* decision, WebKitPolicyDecisionType type)
{
    if (type == WEBKIT_POLICY_DECISION_TYPE_RESPONSE)
        return false;

    auto* action = webkit_navigation_policy_decision_get_navigation_action(WEBKIT_NAVIGATION_POLICY_DECISION(decision));
    if (type == WEBKIT_POLICY_DECISION_TYPE_NEW_WINDOW_ACTION || getAddress(action).starts_with("vesk://"))
    {
        reportLink(action);
        webkit_policy_decision_ignore(decision);
        return true;
    }

    if (sendsFormToUnapprovedServer(action))
    {
        webkit_policy_decision_ignore(decision);
        webkit_web_view_load_uri(view, getAddress(action).c_str());
        return true;
    }

    if (form == Form::loading &&
        webkit_navigation_action_get_navigation_type(action) == WEBKIT_NAVIGATION_TYPE_FORM_SUBMITTED)
        form = Form::submitted;
    return false;
}

GtkWidget* WebView::onCreate(WebKitNavigationAction* action)
{
    reportLink(action);
    return nullptr;
}

void WebView::onLoadChanged(WebKitLoadEvent event)
{
    if (event == WEBKIT_LOAD_STARTED && form == Form::submitted)
        form = Form::none;
    if (form != Form::none)
        return;

    if (event == WEBKIT_LOAD_COMMITTED)
    {
        committedAddress = toString(webkit_web_view_get_uri(view));
        requestedPage.reset();
        channel.send(Arrived{});
    }
    if (event == WEBKIT_LOAD_FINISHED)
    {
        // Pages that don't set a background colour expect a white one.
        setBackground("white");
        channel.send(Finished{toString(webkit_web_view_get_uri(view))});
    }
}

gboolean WebView::onLoadFailed(WebKitLoadEvent, const char* address, GError* error)
{
    const bool wasGivenUp =
        g_error_matches(error, WEBKIT_NETWORK_ERROR, WEBKIT_NETWORK_ERROR_CANCELLED) ||
        g_error_matches(error, WEBKIT_POLICY_ERROR, WEBKIT_POLICY_ERROR_FRAME_LOAD_INTERRUPTED_BY_POLICY_CHANGE);
    if (!wasGivenUp && form == Form::none)
        webkit_web_view_load_alternate_html(view, makeErrorPage(error->message).c_str(), address, nullptr);
    return true;
}

} // namespace browser
