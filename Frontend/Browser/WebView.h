// The web engine: loads pages, and tells the player what they ask for and when they have finished.

#pragma once

#include "Channel.h"

#include <webkit2/webkit2.h>

namespace browser
{

class WebView
{
public:
    /// Keeps its data and cache in the folder. Without a user agent it adds the product's name to the engine's.
    WebView(const Channel& player, const std::string& folder, const std::string& userAgent);

    GtkWidget* getWidget() const { return GTK_WIDGET(view); }

    void load(const Load& request);
    void runScript(const std::string& text);
    void setZoom(double zoom) { webkit_web_view_set_zoom_level(view, zoom); }

private:
    /// Where a POST stands. Until its answer is being loaded, what the engine tells is of the form or of earlier pages.
    enum class Form
    {
        none,
        loading,
        submitted
    };

    void setBackground(const char* colour);
    void reportLink(WebKitNavigationAction* action);
    /// Whether a redirect takes the player's form to somebody who may not have it.
    bool leaksForm(WebKitNavigationAction* action) const;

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
    /// What the player has asked for and has not got yet.
    std::optional<Load> awaited;
    bool hasUnusedClick = false;
    /// The page whose scripts run. It may ask for something before it has finished.
    std::string committedAddress;
};

} // namespace browser
