#include "QvFrontend/Toolkit/Dialogs/QvDialogWindow.h"

#include "QvFrontend/Toolkit/Dialogs/CallOutPlacement.h"

namespace Sampler
{
namespace
{

/// Closes the window when the user switches to another application. JUCE deletes this object when the window has
/// closed.
class QvDialogWindowCallback : public juce::ModalComponentManager::Callback, private juce::Timer
{
public:
    explicit QvDialogWindowCallback(QvDialogWindow& watched) : window(&watched) { startTimer(200); }

    void modalStateFinished(int) override {}

private:
    void timerCallback() override
    {
        const auto* mainWindow = juce::TopLevelWindow::getTopLevelWindow(0);
        const bool isWatching = mainWindow == nullptr || mainWindow->hasKeyboardFocus(true);
        if (window != nullptr && isWatching && !juce::Process::isForegroundProcess())
            window->dismiss();
    }

    juce::Component::SafePointer<QvDialogWindow> window;
};

juce::Rectangle<int> getUserAreaAround(juce::Point<int> point)
{
    for (const auto& display : juce::Desktop::getInstance().getDisplays().displays)
        if (display.totalArea.contains(point))
            return display.userArea;
    return {};
}

} // namespace

std::unique_ptr<QvDialogWindow> QvDialogWindow::initialiseWindowAndLaunchAsync(juce::Rectangle<int> bounds,
                                                                               juce::Component& content,
                                                                               juce::Colour background,
                                                                               juce::Component* parent)
{
    auto window = launchAsynchronously(content, bounds, parent);
    window->setBounds(bounds);
    window->setBackgroundColour(background);
    return window;
}

std::unique_ptr<QvDialogWindow>
QvDialogWindow::launchAsynchronously(juce::Component& content, juce::Rectangle<int> target, juce::Component* parent)
{
    auto window = std::make_unique<QvDialogWindow>(parent);
    window->setComponentToShow(content, target);
    window->setVisible(true);
    window->enterModalState(true, new QvDialogWindowCallback(*window));
    return window;
}

void QvDialogWindow::setComponentToShow(juce::Component& newContent, juce::Rectangle<int> target)
{
    content = &newContent;
    addAndMakeVisible(newContent);

    if (parentComponent != nullptr)
    {
        parentComponent->addChildComponent(this);
        updatePosition(target, parentComponent->getLocalBounds());
        setVisible(true);
        stopTimer();
        return;
    }
    setAlwaysOnTop(false);
    updatePosition(target, getUserAreaAround(target.getCentre()));
    addToDesktop(juce::ComponentPeer::windowIsTemporary);
    startTimer(100);
}

void QvDialogWindow::updatePosition(juce::Rectangle<int> target, juce::Rectangle<int> available)
{
    targetArea = target;
    availableArea = available;
    if (content != nullptr)
        setBounds(placeBeside(content->getWidth() + 2, content->getHeight() + 2, target, available));
}

void QvDialogWindow::resized()
{
    if (content != nullptr)
        content->setTopLeftPosition(0, 0);
    repaint();
}

void QvDialogWindow::parentSizeChanged()
{
    if (!isOnDesktop())
        return;
    setTopLeftPosition(getBounds().constrainedWithin(getParentMonitorArea()).getPosition());
    // JUCE calls inputAttemptWhenModal() if the window manager now moves the player to another monitor. With a new
    // creation time, this doesn't close the dialog.
    creationTime = juce::Time::getCurrentTime();
}

bool QvDialogWindow::keyPressed(const juce::KeyPress& key)
{
    if (!key.isKeyCode(juce::KeyPress::escapeKey))
        return false;
    closeUnlessJustOpened();
    return true;
}

void QvDialogWindow::inputAttemptWhenModal()
{
    // JUCE also calls this function when the window manager changes the order of the windows, for example just after
    // another dialog has closed. So for the first two seconds, only a click closes this window.
    const bool isClick = juce::Desktop::getInstance().getMainMouseSource().isDragging();
    if (isClick || getAgeInMilliseconds() > 2000)
        closeUnlessJustOpened();
}

juce::int64 QvDialogWindow::getAgeInMilliseconds() const
{
    return juce::Time::currentTimeMillis() - creationTime.toMilliseconds();
}

void QvDialogWindow::closeUnlessJustOpened()
{
    if (!dismissalMouseClicksAreAlwaysConsumed && !targetArea.contains(getMouseXYRelative() + getPosition()))
        close();
    // Don't call close() here, because then the click would also reach the component under the mouse. If this is the
    // button that has opened the window, the window would open again. dismiss() closes the window a moment later.
    else if (getAgeInMilliseconds() > 200)
        dismiss();
}

void QvDialogWindow::handleCommandMessage(int command)
{
    if (command == dismissCommandId)
        close();
}

void QvDialogWindow::timerCallback()
{
    stopTimer();
    toFront(true);
}

void QvDialogWindow::close()
{
    stopTimer();
    exitModalState(0);
    setVisible(false);
}

} // namespace Sampler
