// Shows web pages with WebKit. Informs the player when a page has loaded, and when a page tries to open a link that the
// player has to handle.

#pragma once

#include "Channel.h"

#include <webkit2/webkit2.h>

namespace browser
{

class WebView
{
public:
    /// Stores cookies and other data in `folder`. If `userAgent` is empty, uses the user agent of WebKit, followed by
    /// the product's name.
    WebView(const Channel& player, const std::string& folder, const std::string& userAgent);

    GtkWidget* getWidget() const { return GTK_WIDGET(view); }

    void load(const Load& request);
    void runScript(const std::string& text);
    void setZoom(double zoom) { webkit_web_view_set_zoom_level(view, zoom); }

private:
    /// The steps of a POST request: first, a page with a form is loaded, and then the form is submitted. WebKit reports
    /// events for these steps, too. The player only gets the events of the page that the server returns.
    enum class Form
    {
        none,
        loading,
        submitted
    };

    void setBackground(const char* colour);
    void reportLink(WebKitNavigationAction* action);
    /// Returns true if a redirect would send the form to a server that isn't allowed to receive it (see
    /// Load::approvedAddresses).
    bool sendsFormToUnapprovedServer(WebKitNavigationAction* action) const;

    gboolean onDecidePolicy(WebKitPolicyDecision* decision, WebKitPolicyDecisionType type);
    GtkWidget* onCreate(WebKitNavigationAction* action);
    void onLoadChanged(WebKitLoadEvent event);
    gboolean onLoadFailed(WebKitLoadEvent, const char* address, GError* error);
    gboolean onScriptDialog(WebKitScriptDialog* dialog);
    gboolean onButtonPress(GdkEventButton*);
    void onResponsivenessChanged(GParamSpec*);

    const Channel& channel;
    WebKitWebView* const view;
    Form form = Form::none;
    /// The page that the player has requested. Empty as soon as the page arrives.
    std::optional<Load> requestedPage;
    bool hasUnusedClick = false;
    /// The address of the current page. The player receives it with each link that the page opens. Scripts can open
    /// links before the page has finished loading, so the address is set as soon as the first data of the page arrives.
    std::string committedAddress;
};

} // namespace browser
