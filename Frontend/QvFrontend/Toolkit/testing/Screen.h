// For tests: shows a component in a real window, and sends it real mouse and keyboard events.

#pragma once

#include "QvFrontend/Toolkit/testing/Finding.h"

#include <chrono>

namespace test
{

// The keys and the mouse button that are held during a click or another gesture. Combine them with |. The default is
// the left button.
inline constexpr int shift = juce::ModifierKeys::shiftModifier;
inline constexpr int ctrl = juce::ModifierKeys::ctrlModifier;
inline constexpr int alt = juce::ModifierKeys::altModifier;
inline constexpr int rightButton = juce::ModifierKeys::rightButtonModifier;
inline constexpr int middleButton = juce::ModifierKeys::middleButtonModifier;

/// The place of a click or another gesture: a point in a component, or the component's centre. Instead of the
/// component, you can give its name, as in Screen::find().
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

/// Create the Screen before any component, so that it is destroyed after them. The thread that creates it becomes
/// JUCE's message thread. Up to three Screen objects can exist at the same time. They share the pointer and the
/// keyboard.
///
/// Functions such as click() return when all events, the resulting messages and the repaints have been handled. To wait
/// for a timer or another thread, use waitUntil().
///
/// If a function needs a component that doesn't exist yet, it waits for a while. Then it throws an exception, which
/// fails the test.
class Screen
{
public:
    static constexpr std::chrono::milliseconds patience = std::chrono::seconds(60);

    Screen();
    ~Screen();

    /// Shows the component instead of the previous one. The window has the keyboard focus, and adapts its size to the
    /// component.
    void show(juce::Component& component);
    void show(juce::Component& component, int width, int height);

    /// Returns the visible components in the window of this Screen, followed by those in dialogs and menus. keepNamed()
    /// explains how `name` works.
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

    /// Waits until findAll() finds a component, and returns the first one. To find hidden components, use findIn().
    template <typename Type = juce::Component>
    Type& find(const juce::String& name = {})
    {
        if (!waitUntil([&] { return isShowing<Type>(name); }, searchPatience))
            throwNotFound(typeid(Type), name, getShowing());
        return *findAll<Type>(name).front();
    }

    void moveTo(const Spot& spot);
    void moveBy(int x, int y);
    /// Moves the pointer out of all windows.
    void moveAway();
    /// Two calls never count as a double click, even if the second one follows quickly.
    void click(const Spot& spot, juce::ModifierKeys held = {});
    void doubleClick(const Spot& spot, juce::ModifierKeys held = {}) { clickQuickly(spot, 2, held); }
    /// Clicks several times at the same place, so quickly that JUCE recognises double clicks.
    void clickQuickly(const Spot& spot, int count, juce::ModifierKeys held = {});
    /// Holds the mouse button and the modifier keys until release() is called. For a click, use click(). On a slow
    /// machine, JUCE may think that press() and release() are a long press.
    void press(const Spot& spot, juce::ModifierKeys held = {});
    void release();
    /// Presses the mouse button, moves the pointer in a few steps, and releases the button.
    void drag(const Spot& from, const Spot& to, juce::ModifierKeys held = {});
    void dragBy(const Spot& from, int x, int y, juce::ModifierKeys held = {});
    /// Positive numbers turn the wheel up, away from the user.
    void turnWheel(const Spot& spot, int notches, juce::ModifierKeys held = {});

    /// Holds these modifier keys during all gestures, until the next call of this function.
    void holdModifiers(juce::ModifierKeys modifiers);
    /// `key` is a key code of juce::KeyPress or a lower-case character. A held key doesn't repeat.
    void pressKey(int key, juce::ModifierKeys held = {});
    void holdKey(int key);
    void releaseKey(int key);
    /// Types ASCII characters. '\n' presses Return.
    void type(const juce::String& text);
    /// Replaces the text of the focused field, and presses Return.
    void enterText(const juce::String& text);

    bool isMenuOpen() const;
    /// Returns the items of the open menu, without separators. If a submenu is open, returns the items of the submenu.
    std::vector<MenuItem> getMenuItems();
    std::vector<std::string> getMenuTexts();
    /// If the item has a submenu, the submenu opens.
    void chooseMenuItem(const juce::String& text);

    /// Returns the modal component in front.
    juce::Component& getDialog();
    /// Clicks the button with this text in the modal component in front.
    void answer(const juce::String& buttonText);
    /// Selects a file or a folder in the open file chooser, and confirms the choice. To cancel, call answer("Cancel").
    void chooseFile(const juce::File& file);

    /// Handles all events, messages and repaints that are due.
    void settle();
    /// Runs the message loop until the condition is true. Returns false if it is still false after the timeout.
    [[nodiscard]] bool waitUntil(const std::function<bool()>& condition, std::chrono::milliseconds timeout = patience);
    /// Use this only to show that something does not happen. To wait for something, use waitUntil().
    void runFor(std::chrono::milliseconds duration);

    /// Returns the colour that the window shows at this place. If something covers the component of `spot`, this is the
    /// colour of the component in front.
    juce::Colour getPixel(const Spot& spot);
    /// Saves an image of the window, including open menus and dialogs. The file is screenshots/<name>.png in the build
    /// folder.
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
