#include "QvFrontend/Toolkit/testing/Windows.h"

#include "QvFrontend/Toolkit/Widgets/Visibility.h"

namespace test
{
namespace
{

bool takesKeys(const juce::ComponentPeer& peer)
{
    return (peer.getStyleFlags() & juce::ComponentPeer::windowIgnoresKeyPresses) == 0;
}

} // namespace

Components getVisibleWindows()
{
    const auto& desktop = juce::Desktop::getInstance();
    Components windows;
    for (int index = 0; index < desktop.getNumComponents(); ++index)
        if (desktop.getComponent(index)->isVisible())
            windows.push_back(desktop.getComponent(index));
    return windows;
}

bool isVisibleInWindow(const juce::Component* component)
{
    return component != nullptr && Sampler::isVisibleInWindow(*component);
}

juce::Component* findInnermostMenu()
{
    for (int index = 0; auto* modal = juce::Component::getCurrentlyModalComponent(index); ++index)
        if (const auto* handler = modal->getAccessibilityHandler();
            handler != nullptr && handler->getRole() == juce::AccessibilityRole::popupMenu)
            return modal;
    return nullptr;
}

bool isModalOpen()
{
    return juce::Component::getCurrentlyModalComponent() != nullptr;
}

bool isDragAndDropActive()
{
    const auto hasDrag = [](juce::Component* window)
    {
        return std::ranges::any_of(findAllIn<juce::DragAndDropContainer>(*window),
                                   &juce::DragAndDropContainer::isDragAndDropActive);
    };
    return std::ranges::any_of(getVisibleWindows(), hasDrag);
}

void keepFocus(juce::ComponentPeer* fallback)
{
    if (std::ranges::any_of(getVisibleWindows(), [](auto* window) { return window->getPeer()->isFocused(); }))
        return;
    for (int index = 0; auto* modal = juce::Component::getCurrentlyModalComponent(index); ++index)
        if (auto* peer = modal->getPeer(); peer != nullptr && takesKeys(*peer))
            return peer->grabFocus();
    if (fallback != nullptr)
        fallback->grabFocus();
}

void hideTooltips()
{
    for (auto* tooltip : keepMatching<juce::TooltipWindow>(getVisibleWindows(), {}))
        tooltip->hideTip();
}

void runPostedMessages()
{
    // One call handles all messages in the queue. Post an empty message first, because JUCE would wait if the queue
    // were empty.
    juce::MessageManager::callAsync([] {});
    juce::MessageManager::getInstance()->runDispatchLoopUntil(0);
}

void paintWindows()
{
    for (int index = 0; index < juce::ComponentPeer::getNumPeers(); ++index)
        juce::ComponentPeer::getPeer(index)->performAnyPendingRepaintsNow();
}

juce::Image takeScreenshot(const Components& windows, juce::Rectangle<int> area)
{
    juce::Image image(juce::Image::RGB, area.getWidth(), area.getHeight(), true);
    for (auto* window : windows)
    {
        juce::Graphics g(image);
        g.setOrigin(window->getScreenPosition() - area.getPosition());
        if (g.reduceClipRegion(window->getLocalBounds()))
            window->paintEntireComponent(g, false);
    }
    return image;
}

} // namespace test
