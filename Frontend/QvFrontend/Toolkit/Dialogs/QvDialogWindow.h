// A modal window that shows a component on a light background. It opens in a parent component or on the desktop.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// The window closes when the user clicks outside, presses Escape, or switches to another application. It is then
/// hidden until its owner deletes it. To find out when it closes, use a juce::ComponentListener. The owner may also
/// delete the window while it is open.
class QvDialogWindow : public juce::Component, public juce::Timer
{
public:
    static constexpr int dismissCommandId = 0x4f83a04b;

    /// Opens a window with exactly these bounds in `parent`. If `parent` is null, the window opens on the desktop.
    [[nodiscard]] static std::unique_ptr<QvDialogWindow> initialiseWindowAndLaunchAsync(juce::Rectangle<int> bounds,
                                                                                        juce::Component& content,
                                                                                        juce::Colour background,
                                                                                        juce::Component* parent);
    /// Opens a window next to `target`, and adapts its size to `content`.
    [[nodiscard]] static std::unique_ptr<QvDialogWindow>
    launchAsynchronously(juce::Component& content, juce::Rectangle<int> target, juce::Component* parent);

    explicit QvDialogWindow(juce::Component* parent) : parentComponent(parent) {}

    void setComponentToShow(juce::Component& newContent, juce::Rectangle<int> target);
    void updatePosition(juce::Rectangle<int> target, juce::Rectangle<int> available);
    void setBackgroundColour(juce::Colour colour) { backgroundColour = colour; }
    void setDismissalMouseClicksAreAlwaysConsumed(bool consumed) { dismissalMouseClicksAreAlwaysConsumed = consumed; }
    /// A click on the target (the area next to which the window opens) doesn't close the window in the first 200 ms
    /// after this time, because it may still be the click that opened the window.
    void setCreationTime(juce::Time time) { creationTime = time; }

    /// Closes the window a moment later, in the message loop.
    void dismiss() { postCommandMessage(dismissCommandId); }

    void paint(juce::Graphics& g) override { g.fillAll(backgroundColour); }
    void resized() override;
    void moved() override { repaint(); }
    void childBoundsChanged(juce::Component*) override { updatePosition(targetArea, availableArea); }
    /// If this window is on the desktop, JUCE calls this function when a monitor was connected or removed.
    void parentSizeChanged() override;
    bool keyPressed(const juce::KeyPress& key) override;
    void inputAttemptWhenModal() override;
    void handleCommandMessage(int command) override;
    void timerCallback() override;

private:
    juce::int64 getAgeInMilliseconds() const;
    void closeUnlessJustOpened();
    void close();

    SafePointer<juce::Component> content;
    SafePointer<juce::Component> parentComponent;
    juce::Colour backgroundColour{0xffeeeeee};
    juce::Rectangle<int> availableArea;
    juce::Rectangle<int> targetArea;
    bool dismissalMouseClicksAreAlwaysConsumed = false;
    juce::Time creationTime = juce::Time::getCurrentTime();
};

} // namespace Sampler
