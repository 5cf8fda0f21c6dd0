#include "QvFrontend/Toolkit/testing/Screen.h"

#include "QvFrontend/Toolkit/Look/DefaultLook.h"
#include "QvFrontend/Toolkit/testing/VirtualDisplay.h"
#include "QvFrontend/Toolkit/testing/Windows.h"

namespace test
{
namespace
{

using Clock = std::chrono::steady_clock;
using namespace std::chrono_literals;

constexpr auto doubleClickTime = 300ms;
constexpr int dragSteps = 4;
/// The horizontal centres of the windows, in the order in which the windows are opened.
constexpr std::array windowCentres{display::width / 2, display::width * 5 / 6, display::width / 6};

display::Button toButton(juce::ModifierKeys held)
{
    if (held.isRightButtonDown())
        return display::Button::right;
    return held.isMiddleButtonDown() ? display::Button::middle : display::Button::left;
}

/// Sends the press and the release to the X server together. So JUCE always recognises a short click, even if the
/// machine is slow.
void tap(display::Button button)
{
    display::setButton(button, true);
    display::setButton(button, false);
}

juce::Point<int> getPointer()
{
    return juce::Desktop::getMousePosition();
}

/// Returns the items of a menu. JUCE doesn't give access to their components, but it describes them to screen readers.
std::vector<juce::AccessibilityHandler*> getItemsOf(juce::Component& menu)
{
    std::vector<juce::AccessibilityHandler*> items;
    for (auto* child : menu.getChildren())
        if (auto* item = child->getAccessibilityHandler(); item != nullptr && item->getTitle().isNotEmpty())
            items.push_back(item);
    return items;
}

} // namespace

/// The state that all Screen objects of a process share.
struct Screen::Session
{
    static std::shared_ptr<Session> join()
    {
        static std::weak_ptr<Session> current;
        auto session = current.lock();
        if (session == nullptr)
        {
            display::start();
            current = session = std::make_shared<Session>();
        }
        return session;
    }

    Session()
    {
        juce::MouseEvent::setDoubleClickTimeout(0);
        display::movePointer({});
    }

    ~Session()
    {
        display::releaseAll();
        display::deliverEvents();
        juce::ModifierKeys::currentModifiers = {};
        // Stop all animations now. For example, the image of a dragged component fades out in its own window. JUCE
        // would delete this window too late, after closing the connection to the X server.
        juce::Desktop::getInstance().getAnimator().cancelAllAnimations(false);
    }

    const juce::ScopedJuceInitialiser_GUI juceInitialiser;
    const Sampler::DefaultLook look;
    std::array<Window*, windowCentres.size()> places{};
    juce::ModifierKeys heldModifiers;
    display::Button pressedButton = display::Button::left;
    Clock::time_point lastPress;
};

/// Plays the role of the host's window. It is open only while it contains a component.
class Screen::Window : public juce::Component
{
public:
    explicit Window(Session& session) : place(std::ranges::find(session.places, nullptr))
    {
        if (place == session.places.end())
            throw std::runtime_error("There are too many Screen objects");
        *place = this;
        centreX = windowCentres[place - session.places.begin()];
        setOpaque(true);
    }

    ~Window() override { *place = nullptr; }

    void open(juce::Component& content)
    {
        removeAllChildren();
        content.setTopLeftPosition(0, 0);
        setBounds(content.getBounds().withCentre({centreX, display::height / 2}));
        addAndMakeVisible(content);
        setVisible(true);
        addToDesktop(0);
        getPeer()->grabFocus();
    }

    void paint(juce::Graphics& g) override { g.fillAll(juce::Colours::black); }
    void childBoundsChanged(juce::Component* content) override { setSize(content->getWidth(), content->getHeight()); }

    void childrenChanged() override
    {
        if (getNumChildComponents() == 0)
            removeFromDesktop();
    }

private:
    Window** const place;
    int centreX;
};

Screen::Screen() : session(Session::join()), window(std::make_unique<Window>(*session)) {}

Screen::~Screen() = default;

void Screen::show(juce::Component& component)
{
    window->open(component);
    settle();
}

void Screen::show(juce::Component& component, int width, int height)
{
    component.setSize(width, height);
    show(component);
}

Components Screen::getWindows() const
{
    auto windows = getVisibleWindows();
    std::erase_if(windows, [](auto* other) { return dynamic_cast<Window*>(other) != nullptr; });
    if (window->isOnDesktop())
        windows.insert(windows.begin(), window.get());
    return windows;
}

Components Screen::getShowing() const
{
    Components showing;
    for (auto* root : getWindows())
        std::ranges::copy_if(flatten(*root), std::back_inserter(showing), isVisibleInWindow);
    std::erase(showing, window.get());
    return showing;
}

juce::Component& Screen::getComponent(const Spot& spot)
{
    auto& component = spot.component != nullptr ? *spot.component : find(spot.name);
    if (!isVisibleInWindow(&component))
        throw std::runtime_error("\"" + component.getName().toStdString() + "\" is not showing");
    return component;
}

juce::Point<int> Screen::locate(const Spot& spot)
{
    const auto& component = getComponent(spot);
    return component.localPointToGlobal(spot.point.value_or(component.getLocalBounds().getCentre()));
}

void Screen::moveTo(const Spot& spot)
{
    const auto position = locate(spot);
    hideTooltips();
    display::movePointer(position);
    settle();
}

void Screen::moveBy(int x, int y)
{
    display::movePointer(getPointer().translated(x, y));
    settle();
}

void Screen::moveAway()
{
    display::movePointer({});
    settle();
}

void Screen::setModifiers(juce::ModifierKeys held)
{
    display::setModifiers(held.withFlags(session->heldModifiers.getRawFlags()));
}

void Screen::approach(const Spot& spot, juce::ModifierKeys held)
{
    // After a drag and drop, the dragged image fades out in a window of its own. Wait until it is gone, because this
    // window would receive the click.
    require("animations to end", [] { return !juce::Desktop::getInstance().getAnimator().isAnimating(); });
    if (auto* peer = getComponent(spot).getPeer(); peer == window->getPeer() && !isModalOpen())
        peer->grabFocus();
    setModifiers(held);
    moveTo(spot);
}

void Screen::click(const Spot& spot, juce::ModifierKeys held)
{
    approach(spot, held);
    tap(toButton(held));
    release();
}

void Screen::clickQuickly(const Spot& spot, int count, juce::ModifierKeys held)
{
    approach(spot, held);
    // Wait until enough time has passed since the last press. Otherwise JUCE would count the last press as the first
    // click of the series.
    require("the last press to pass", [&] { return Clock::now() > session->lastPress + 2 * doubleClickTime + 10ms; });
    juce::MouseEvent::setDoubleClickTimeout(doubleClickTime.count());
    while (count-- > 0)
        tap(toButton(held));
    release();
    juce::MouseEvent::setDoubleClickTimeout(0);
}

void Screen::press(const Spot& spot, juce::ModifierKeys held)
{
    approach(spot, held);
    session->pressedButton = toButton(held);
    display::setButton(session->pressedButton, true);
    settle();
}

void Screen::release()
{
    display::setButton(session->pressedButton, false);
    settle();
    session->lastPress = Clock::now();
    setModifiers({});
    settle();
    // JUCE ends a drag and drop with a timer. Wait until this has happened. Until then, JUCE can't start another drag
    // from the same component.
    require("the drag to end", [] { return !isDragAndDropActive(); });
}

void Screen::dragPressedTo(juce::Point<int> end)
{
    const auto start = getPointer();
    for (int step = 1; step <= dragSteps; ++step)
    {
        display::movePointer(start + (end - start) * step / dragSteps);
        settle();
    }
    release();
}

void Screen::drag(const Spot& from, const Spot& to, juce::ModifierKeys held)
{
    // Find the end position first, because the press may delete the component that `to` refers to.
    const auto end = locate(to);
    press(from, held);
    dragPressedTo(end);
}

void Screen::dragBy(const Spot& from, int x, int y, juce::ModifierKeys held)
{
    press(from, held);
    dragPressedTo(getPointer().translated(x, y));
}

void Screen::turnWheel(const Spot& spot, int notches, juce::ModifierKeys held)
{
    approach(spot, held);
    for (int notch = 0; notch < std::abs(notches); ++notch)
    {
        // Sliders ignore a wheel event in the same millisecond as the previous one. So wait for the next millisecond.
        juce::Thread::sleep(2);
        tap(notches > 0 ? display::Button::wheelUp : display::Button::wheelDown);
        settle();
    }
    setModifiers({});
    settle();
}

void Screen::holdModifiers(juce::ModifierKeys modifiers)
{
    session->heldModifiers = modifiers;
    setModifiers({});
    settle();
}

void Screen::pressKey(int key, juce::ModifierKeys held)
{
    setModifiers(held.withFlags(display::needsShift(key) ? shift : 0));
    holdKey(key);
    display::setKey(key, false);
    setModifiers({});
    settle();
}

void Screen::holdKey(int key)
{
    display::setKey(key, true);
    settle();
}

void Screen::releaseKey(int key)
{
    display::setKey(key, false);
    settle();
}

void Screen::type(const juce::String& text)
{
    for (const auto character : text)
        pressKey(character == '\n' ? juce::KeyPress::returnKey : static_cast<int>(character));
}

void Screen::enterText(const juce::String& text)
{
    pressKey('a', ctrl);
    pressKey(juce::KeyPress::backspaceKey);
    type(text + "\n");
}

bool Screen::isMenuOpen() const
{
    return findInnermostMenu() != nullptr;
}

juce::Component& Screen::getMenu()
{
    require("a menu", [this] { return isMenuOpen(); });
    return *findInnermostMenu();
}

std::vector<MenuItem> Screen::getMenuItems()
{
    std::vector<MenuItem> items;
    for (const auto* item : getItemsOf(getMenu()))
        items.push_back({item->getTitle().toStdString(),
                         item->getActions().contains(juce::AccessibilityActionType::press),
                         item->getCurrentState().isChecked()});
    return items;
}

std::vector<std::string> Screen::getMenuTexts()
{
    std::vector<std::string> texts;
    for (const auto& item : getMenuItems())
        texts.push_back(item.text);
    return texts;
}

void Screen::chooseMenuItem(const juce::String& text)
{
    // Choose the item with its accessibility action, because a click isn't reliable: a menu ignores clicks for a moment
    // after it has opened, and the item may be scrolled out of sight.
    juce::StringArray others;
    for (const auto* item : getItemsOf(getMenu()))
    {
        if (item->getTitle() == text && item->getActions().invoke(juce::AccessibilityActionType::press))
            return settle();
        others.add(item->getTitle());
    }
    throw std::runtime_error(("No enabled item \"" + text + "\" among: " + others.joinIntoString(", ")).toStdString());
}

juce::Component& Screen::getDialog()
{
    require("a dialog", isModalOpen);
    return *juce::Component::getCurrentlyModalComponent();
}

void Screen::answer(const juce::String& buttonText)
{
    const auto hasButton = [&]
    {
        auto* dialog = juce::Component::getCurrentlyModalComponent();
        return dialog != nullptr && !findAllIn<juce::Button>(*dialog, buttonText).empty();
    };
    require("a dialog with the button \"" + buttonText + "\"", hasButton);
    click(findIn<juce::Button>(getDialog(), buttonText));
}

void Screen::chooseFile(const juce::File& file)
{
    auto& browser = find<juce::FileBrowserComponent>();
    browser.setRoot(file.isDirectory() ? file : file.getParentDirectory());
    settle();
    browser.setFileName(file.isDirectory() ? juce::String() : file.getFileName());
    require("the chooser to accept " + file.getFullPathName(),
            [&] { return browser.currentFileIsValid() && browser.getSelectedFile(0) == file; });
    settle();
    answer(browser.getActionVerb());
}

void Screen::settle()
{
    // Events can cause new events, so handle them until there are no more. The number of rounds is limited, because an
    // animated window causes new events all the time.
    for (int round = 0; round < 50; ++round)
    {
        const bool hadEvents = display::deliverEvents();
        runPostedMessages();
        keepFocus(window->getPeer());
        paintWindows();
        if (!hadEvents && round > 0)
            return;
    }
}

bool Screen::waitUntil(const std::function<bool()>& condition, std::chrono::milliseconds timeout)
{
    const auto deadline = Clock::now() + timeout;
    while (!condition())
    {
        if (Clock::now() > deadline)
            return false;
        juce::Thread::sleep(2);
        settle();
    }
    return true;
}

void Screen::require(const juce::String& what, const std::function<bool()>& condition)
{
    if (!waitUntil(condition, searchPatience))
        throw std::runtime_error("Timed out while waiting for " + what.toStdString());
}

void Screen::runFor(std::chrono::milliseconds duration)
{
    std::ignore = waitUntil([] { return false; }, duration);
}

juce::Colour Screen::getPixel(const Spot& spot)
{
    const auto position = locate(spot);
    return takeScreenshot({getComponent(spot).getTopLevelComponent()}, {position.x, position.y, 1, 1}).getPixelAt(0, 0);
}

juce::File Screen::saveScreenshot(const juce::String& name)
{
    settle();
    const auto windows = getWindows();
    juce::Rectangle<int> area;
    for (const auto* shown : windows)
        area = area.getUnion(shown->getScreenBounds());

    const auto file = juce::File(VESK_SCREENSHOT_FOLDER).getChildFile(name + ".png");
    juce::MemoryOutputStream png;
    if (area.isEmpty() || !juce::PNGImageFormat().writeImageToStream(takeScreenshot(windows, area), png) ||
        !file.create() || !file.replaceWithData(png.getData(), png.getDataSize()))
        throw std::runtime_error("Cannot write " + file.getFullPathName().toStdString());
    return file;
}

} // namespace test
