// For tests: shows a component in a real window, and works it with a real pointer and keyboard.

#pragma once

#include "QvFrontend/Toolkit/testing/Finding.h"

#include <chrono>

namespace test
{

// What is held during a gesture, joined with |. The button is the left one unless another is given.
inline constexpr int shift = juce::ModifierKeys::shiftModifier;
inline constexpr int ctrl = juce::ModifierKeys::ctrlModifier;
inline constexpr int alt = juce::ModifierKeys::altModifier;
inline constexpr int rightButton = juce::ModifierKeys::rightButtonModifier;
inline constexpr int middleButton = juce::ModifierKeys::middleButtonModifier;

/// Where a gesture goes: a point of a component, its centre, or the centre of what Screen::find() gives for a name.
struct Spot
{
    Spot(juce::Component& target, int x, int y) : component(&target), point({x, y}) {}
    Spot(juce::Component& target, juce::Point<int> local) : component(&target), point(local) {}
    Spot(juce::Component& target) : component(&target) {}
    Spot(const char* targetName) : name(juce::String::fromUTF8(targetName)) {}

    juce::Component* component = nullptr;
    std::optional<juce::Point<int>> point;
    juce::String name;
};

struct MenuItem
{
    std::string text;
    bool isEnabled = true;
    bool isTicked = false;

    bool operator==(const MenuItem&) const = default;
};

/// Make it before any component, so that it also ends after them. Its thread is the message thread. Up to three stand
/// side by side, and share the pointer and the keyboard.
///
/// A gesture returns when its events, the messages that they posted and the repaints have been handled. Whatever
/// comes from a timer or another thread needs waitUntil(). What a call needs and doesn't find, it waits for; in the
/// end it throws, which fails the test.
class Screen
{
public:
    static constexpr std::chrono::milliseconds patience = std::chrono::seconds(60);

    Screen();
    ~Screen();

    /// In a window that has the focus and follows the component's size, in place of what was shown before.
    void show(juce::Component& component);
    void show(juce::Component& component, int width, int height);

    /// The showing components of this screen's window, then those of dialogs and menus. See keepNamed() for the name.
    template <typename Type = juce::Component>
    std::vector<Type*> findAll(const juce::String& name = {}) const
    {
        return keepMatching<Type>(getShowing(), name);
    }

    template <typename Type = juce::Component>
    bool isShowing(const juce::String& name = {}) const
    {
        return !findAll<Type>(name).empty();
    }

    /// The first of findAll(). findIn() also finds hidden components.
    template <typename Type = juce::Component>
    Type& find(const juce::String& name = {})
    {
        if (!waitUntil([&] { return isShowing<Type>(name); }, searchPatience))
            throwNotFound(typeid(Type), name, getShowing());
        return *findAll<Type>(name).front();
    }

    void moveTo(const Spot& spot);
    void moveBy(int x, int y);
    /// Out of every window.
    void moveAway();
    /// Two clicks never make a double click.
    void click(const Spot& spot, juce::ModifierKeys held = {});
    void doubleClick(const Spot& spot, juce::ModifierKeys held = {}) { clickQuickly(spot, 2, held); }
    /// So many clicks in one place, each soon enough after the last for a double click.
    void clickQuickly(const Spot& spot, int count, juce::ModifierKeys held = {});
    /// Holds button and modifiers until release(). On a slow machine JUCE takes the two for a long press, not a click.
    void press(const Spot& spot, juce::ModifierKeys held = {});
    void release();
    /// Presses, moves in a few steps and releases.
    void drag(const Spot& from, const Spot& to, juce::ModifierKeys held = {});
    void dragBy(const Spot& from, int x, int y, juce::ModifierKeys held = {});
    /// Positive notches turn it up, away from the user.
    void turnWheel(const Spot& spot, int notches, juce::ModifierKeys held = {});

    /// These stay down, also through other gestures, until the next call.
    void holdModifiers(juce::ModifierKeys modifiers);
    /// A key is one of juce::KeyPress's codes or a character in lower case. Held keys don't repeat.
    void pressKey(int key, juce::ModifierKeys held = {});
    void holdKey(int key);
    void releaseKey(int key);
    /// ASCII; '\n' is Return.
    void type(const juce::String& text);
    /// Replaces the text of the focused field, and presses Return.
    void enterText(const juce::String& text);

    bool isMenuOpen() const;
    /// Those of the innermost open menu, without separators.
    std::vector<MenuItem> getMenuItems();
    std::vector<std::string> getMenuTexts();
    /// Also opens a submenu.
    void chooseMenuItem(const juce::String& text);

    /// The foremost modal component.
    juce::Component& getDialog();
    /// Clicks that button of the foremost modal component.
    void answer(const juce::String& buttonText);
    /// Gives the open file chooser a file or a folder, and confirms. answer("Cancel") dismisses it.
    void chooseFile(const juce::File& file);

    /// Handles all events, messages and repaints that are due.
    void settle();
    /// Runs the message loop until the condition holds. False when it still doesn't after the time-out.
    [[nodiscard]] bool waitUntil(const std::function<bool()>& condition, std::chrono::milliseconds timeout = patience);
    /// Only to show that something does not happen.
    void runFor(std::chrono::milliseconds duration);

    /// As the window shows it, with whatever lies over the component.
    juce::Colour getPixel(const Spot& spot);
    /// Writes screenshots/<name>.png in the build folder: the window with open menus and dialogs.
    juce::File saveScreenshot(const juce::String& name);

private:
    static constexpr std::chrono::milliseconds searchPatience = std::chrono::seconds(20);

    Components getWindows() const;
    Components getShowing() const;
    juce::Component& getComponent(const Spot& spot);
    juce::Point<int> locate(const Spot& spot);
    void approach(const Spot& spot, juce::ModifierKeys held);
    void setModifiers(juce::ModifierKeys held);
    void dragPressedTo(juce::Point<int> end);
    juce::Component& getMenu();
    void require(const juce::String& what, const std::function<bool()>& condition);

    struct Session;
    class Window;
    const std::shared_ptr<Session> session;
    const std::unique_ptr<Window> window;
};

} // namespace test
