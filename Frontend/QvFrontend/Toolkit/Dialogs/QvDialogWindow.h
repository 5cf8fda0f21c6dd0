// A light, modal panel around somebody's component, inside a parent or on the desktop.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// A click outside, Escape and the application's going to the background dismiss it. It then stays, hidden, until its
/// owner deletes it; component listeners hear that it was hidden. Deleting an open one closes it and calls nothing.
class QvDialogWindow : public juce::Component, public juce::Timer
{
public:
    static constexpr int dismissCommandId = 0x4f83a04b;

    /// Opens a window with exactly these bounds: in `parent`, or on the screen when that is null.
    [[nodiscard]] static std::unique_ptr<QvDialogWindow> initialiseWindowAndLaunchAsync(juce::Rectangle<int> bounds,
                                                                                        juce::Component& content,
                                                                                        juce::Colour background,
                                                                                        juce::Component* parent);
    /// Opens a window of the content's size beside `target`.
    [[nodiscard]] static std::unique_ptr<QvDialogWindow>
    launchAsynchronously(juce::Component& content, juce::Rectangle<int> target, juce::Component* parent);

    explicit QvDialogWindow(juce::Component* parent) : parentComponent(parent) {}

    void setComponentToShow(juce::Component& newContent, juce::Rectangle<int> target);
    void updatePosition(juce::Rectangle<int> target, juce::Rectangle<int> available);
    void setBackgroundColour(juce::Colour colour) { backgroundColour = colour; }
    void setDismissalMouseClicksAreAlwaysConsumed(bool consumed) { dismissalMouseClicksAreAlwaysConsumed = consumed; }
    /// For 200 ms from then on a click on the target is taken for the one that opened the window.
    void setCreationTime(juce::Time time) { creationTime = time; }

    /// Takes effect on a later turn of the message loop.
    void dismiss() { postCommandMessage(dismissCommandId); }

    void paint(juce::Graphics& g) override { g.fillAll(backgroundColour); }
    void resized() override;
    void moved() override { repaint(); }
    void childBoundsChanged(juce::Component*) override { updatePosition(targetArea, availableArea); }
    bool keyPressed(const juce::KeyPress& key) override;
    void inputAttemptWhenModal() override;
    void handleCommandMessage(int command) override;
    void timerCallback() override;

private:
    juce::int64 getAgeInMilliseconds() const;
    void giveWay();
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
