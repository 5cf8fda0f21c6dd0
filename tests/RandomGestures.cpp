/*
 * Plays a simulated user by drawing random gestures and turning them into pointer, wheel and key
 * events on a virtual display. Most mouse gestures pick a place on the screen, then announce it,
 * move the pointer there and only then press, so the printed log names the step that led to a
 * crash. Targets are remembered as positions and texts, since any event may delete a component.
 * Open choosers, menus and progress dialogs are usually dealt with before a free gesture is drawn.
 * All choices come from the shared dice, so the order of the draws matters for repeating a seed.
 */
#include "RandomGestures.h"

#include "QvFrontend/Toolkit/testing/VirtualDisplay.h"
#include "QvFrontend/Toolkit/testing/Windows.h"

#include <boost/core/demangle.hpp>

#include <iostream>

namespace test
{
namespace
{

using display::Button;
using Key = juce::KeyPress;

/// The simulated user types these texts into text fields. None of them may be a path, or a command with a path.
/// Otherwise, the test could change the user's files.
constexpr const char* texts[] = {"",
                                 "0",
                                 "1",
                                 "-1",
                                 "2",
                                 "11",
                                 "64",
                                 "127",
                                 "128",
                                 "0.5",
                                 "-1000",
                                 "99999999999",
                                 "1e30",
                                 "nan",
                                 "C3",
                                 "G#-2",
                                 "test",
                                 "sus",
                                 "a b",
                                 "\"*(%",
                                 "CLOSE",
                                 "help",
                                 "instrument ls",
                                 "instrument load testpages"};

juce::String describe(const juce::Component& component)
{
    const juce::String type = boost::core::demangle(typeid(component).name());
    const auto name = component.getName().isNotEmpty() ? component.getName() : component.getComponentID();
    return type.removeCharacters(" ").replace("Sampler::", "").replace("juce::", "") +
           (name.isEmpty() ? "" : " " + name.quoted());
}

// The index among the siblings tells rows of the same type and name apart. Otherwise they would
// share one entry in `visits`, because this text is its key.
juce::String describeWithPlace(const juce::Component& component)
{
    const auto* parent = component.getParentComponent();
    return describe(component) +
           (parent == nullptr
                ? ""
                : " #" + juce::String(parent->getIndexOfChildComponent(&component)) + " in " + describe(*parent));
}

template <typename Type>
bool is(juce::Component& component)
{
    return dynamic_cast<Type*>(&component) != nullptr;
}

// Tests the component itself first, because JUCE's search for a parent doesn't include the
// component where it starts.
template <typename Type>
bool isWithin(juce::Component& component)
{
    return is<Type>(component) || component.findParentComponentOfClass<Type>() != nullptr;
}

bool isPageButton(juce::Component& component)
{
    static const juce::StringArray pages{"Library", "Performance", "Mixer",    "Options",
                                         "Store",   "My Licenses", "downloads"};
    return is<juce::Button>(component) && pages.contains(component.getName());
}

/// Returns true if a file chooser is open, even if it is behind a question such as whether to replace a file.
bool isChooserOpen()
{
    return std::ranges::any_of(getVisibleWindows(),
                               [](auto* window) { return is<juce::FileChooserDialogBox>(*window); });
}

bool isProgressShowing()
{
    auto* const modal = juce::Component::getCurrentlyModalComponent();
    return modal != nullptr && !findAllIn<juce::ProgressBar>(*modal).empty();
}

/// Presses a mouse button, but not if a file chooser is open, because random clicks could open any folder there.
void pressButton(Button button)
{
    display::setButton(button, !isChooserOpen());
}

// The check for a chooser is repeated for each tap. If the first click of a double click has
// opened a chooser, the second one isn't pressed.
void tap(Button button)
{
    pressButton(button);
    display::setButton(button, false);
}

} // namespace

// Text that doesn't begin with a number, including an empty value, makes std::stoi throw instead
// of giving `otherwise`.
int readSetting(const char* variable, int otherwise)
{
    const char* text = std::getenv(variable);
    return text != nullptr ? std::stoi(text) : otherwise;
}

// A seed of 0 counts as not set. The defaults 1 and 2 also give RandomUserTest both of its latency
// settings, because it uses the seed modulo 2.
std::vector<int> listSeeds()
{
    const int seed = readSetting("VESK_SEED", 0);
    return seed != 0 ? std::vector{seed} : std::vector{1, 2};
}

void announce(const juce::String& step)
{
    std::cout << step << std::endl;
}

// Keeps references to the screen and the dice, so both must outlive this object. `onInterrupt`
// must be callable, because it is called without a check, unlike `onAimed`.
RandomGestures::RandomGestures(Screen& shownOn, Dice& sharedDice, std::filesystem::path choosableFolder,
                               std::function<void()> onInterrupt)
    : screen(shownOn), dice(sharedDice), folder(std::move(choosableFolder)), interrupt(std::move(onInterrupt))
{
}

void RandomGestures::makeOne()
{
    // The weights add up to 118, so pickWeighted() draws a number from 0 to 117 and subtracts
    // weights until it is negative. For example, 30 - 22 = 8, and 8 - 16 < 0, which picks
    // clickButton.
    static constexpr struct
    {
        int weight;
        void (RandomGestures::*make)();
    } gestures[] = {
        {22, &RandomGestures::click},      {16, &RandomGestures::clickButton}, {6, &RandomGestures::rightClick},
        {8, &RandomGestures::doubleClick}, {3, &RandomGestures::tripleClick},  {4, &RandomGestures::changePage},
        {14, &RandomGestures::nudge},      {10, &RandomGestures::dragAndDrop}, {8, &RandomGestures::turnWheel},
        {8, &RandomGestures::pressKey},    {12, &RandomGestures::pressReturn}, {3, &RandomGestures::pressEscape},
        {2, &RandomGestures::holdKey},     {2, &RandomGestures::typeText}};

    dragged = false;
    // The chooser comes first, because pressButton() presses nothing while one is open. The other
    // cases are skipped at random, so that the user sometimes ignores a menu or a progress bar.
    // hasEnteredField() has a side effect and is reached only if no earlier case applies.
    if (isChooserOpen())
        answerChooser();
    else if (screen.isMenuOpen() && !dice.oneIn(5))
        answerMenu();
    else if (isProgressShowing() && dice.oneIn(3))
        awaitProgress();
    else if (hasEnteredField() && !dice.oneIn(4))
        typeText();
    else
        std::invoke(dice.pickWeighted(gestures).make, this);
    // Some gestures, such as holdKey(), leave a key down and rely on this call.
    letGo();
}

// Remembers the focused component on each call, so a field counts as entered only once, until the
// focus has been seen elsewhere. Going straight from one text field to another counts again.
bool RandomGestures::hasEnteredField()
{
    auto* const now = juce::Component::getCurrentlyFocusedComponent();
    return std::exchange(focused, now) != now && now != nullptr && is<juce::TextEditor>(*now);
}

void RandomGestures::letGo()
{
    display::releaseAll();
    screen.settle();
}

// Looks only into the modal component in nine of ten cases, because it blocks the rest. The tenth
// case tries the other windows all the same.
std::optional<RandomGestures::Target> RandomGestures::findTarget(Filter filter)
{
    auto* const modal = juce::Component::getCurrentlyModalComponent();
    auto components = modal != nullptr && !dice.oneIn(10) ? flatten(*modal) : screen.findAll();
    // Components without an area must go, because the dice below would otherwise divide by a width
    // or height of zero.
    std::erase_if(components, [&](auto* each)
                  { return each->getBounds().isEmpty() || !isVisibleInWindow(each) || (filter && !filter(*each)); });

    // Sets how strongly rarely used components are preferred: the least used of 30 candidates is
    // likely to be a new one, while with 2 the choice stays almost random.
    const auto wanted = dice.pick({2u, 8u, 30u});
    std::vector<Target> candidates;
    // The limit of attempts ends the search if the remaining components are completely covered by
    // others and no point can hit them.
    for (int attempt = 0; attempt < 100 && candidates.size() < wanted && !components.empty(); ++attempt)
    {
        auto* const component = dice.pick(components);
        auto* const window = component->getTopLevelComponent();
        const juce::Point point{dice.below(component->getWidth()), dice.below(component->getHeight())};
        // Accepts the point only if a click there would reach this very component, and not a child
        // or a sibling on top of it.
        if (window->getComponentAt(window->getLocalPoint(component, point)) == component)
            candidates.push_back({component->localPointToGlobal(point), describeWithPlace(*component)});
    }
    if (candidates.empty())
        return std::nullopt;

    // A description that is new to the map starts with 0 visits, so it wins over all that were
    // used before. Among equals, the first one drawn wins.
    const auto target = std::ranges::min(candidates, {}, [&](const Target& each) { return visits[each.description]; });
    ++visits[target.description];
    return target;
}

// The filter is only a wish. If nothing matches, any component will do, and if there is none, the
// position is (0, 0). So callers always get a target, but clickButton() may click something that
// isn't a button.
RandomGestures::Target RandomGestures::pickTarget(Filter preferred)
{
    const auto target = findTarget(preferred);
    return target ? *target : findTarget(nullptr).value_or(Target{{}, "the desktop"});
}

// No modifier in 75% of the cases, ctrl alone in 10%, and each of the other three choices in 5%.
int RandomGestures::pickModifiers()
{
    return dice.oneIn(4) ? dice.pick({shift, ctrl, ctrl, alt, shift | ctrl}) : 0;
}

void RandomGestures::aimAt(juce::Component* component) const
{
    if (component != nullptr && onAimed)
        onAimed(*component);
}

// Looks up the component again from the position, because the one that was described may be gone
// or covered by now. `onAimed` must run before the events, since they may delete the component.
void RandomGestures::approach(const juce::String& verb, const Target& target, int held)
{
    announce(juce::String(held & ctrl ? "Ctrl-" : "") + (held & shift ? "Shift-" : "") + (held & alt ? "Alt-" : "") +
             verb + " " + target.description + " at " + target.position.toString());
    hideTooltips();
    aimAt(juce::Desktop::getInstance().findComponentAt(target.position));
    display::setModifiers(held);
    display::movePointer(target.position);
    screen.settle();
}

void RandomGestures::clickOn(const Target& target, int held)
{
    approach("click", target, held);
    tap(Button::left);
}

void RandomGestures::click()
{
    // The target needs its own statement. C++ doesn't fix the order in which function arguments
    // are evaluated, so the same seed could otherwise give different gestures with another
    // compiler.
    const auto target = pickTarget();
    clickOn(target, pickModifiers());
}

void RandomGestures::clickButton()
{
    clickOn(pickTarget([](auto& each) { return is<juce::Button>(each) && !isPageButton(each); }), 0);
}

void RandomGestures::changePage()
{
    clickOn(pickTarget(isPageButton), 0);
}

void RandomGestures::rightClick()
{
    approach("right-click", pickTarget(dice.oneIn(2) ? isWithin<juce::DragAndDropTarget> : nullptr), 0);
    tap(Button::right);
}

void RandomGestures::clickOften(const juce::String& verb, int clicks)
{
    approach(verb, pickTarget(), 0);
    juce::MouseEvent::setDoubleClickTimeout(300);
    for (; clicks > 0; --clicks)
        tap(Button::left);
    // The clicks must be handled before the timeout goes back to 0, which keeps the clicks of
    // separate gestures from counting as a double click.
    screen.settle();
    juce::MouseEvent::setDoubleClickTimeout(0);
}

void RandomGestures::dragBetween(const Target& from, const Target& to)
{
    constexpr int steps = 4;
    approach("drag", from, pickModifiers());
    announce("  to " + to.description + " at " + to.position.toString());
    aimAt(juce::Desktop::getInstance().findComponentAt(to.position));
    dragged = true;
    pressButton(Button::left);
    for (int step = 1; step <= steps; ++step)
    {
        screen.settle();
        // With four steps, roughly one drag in ten is interrupted by the host, and about as many
        // by the escape key.
        if (dice.oneIn(10 * steps))
            interrupt();
        else if (dice.oneIn(10 * steps))
            pressEscape();
        // Multiplies before dividing, so that the last step lands exactly on the goal. From 10 to
        // 17, the steps are 11, 13, 15 and 17.
        display::movePointer(from.position + (to.position - from.position) * step / steps);
    }
    letGo();
    // JUCE uses a timer to end a drag, and then fades out the dragged image. End this animation at once, because the
    // window of the image would receive the next click.
    if (!screen.waitUntil([] { return !isDragAndDropActive(); }))
        throw std::runtime_error("The drag doesn't end");
    juce::Desktop::getInstance().getAnimator().cancelAllAnimations(true);
}

void RandomGestures::nudge()
{
    const auto from = pickTarget();
    const int reach = dice.pick({10, 60, 400});
    // The goal may lie outside of all windows. It isn't a found target, so it isn't counted in
    // `visits`.
    dragBetween(from,
                {from.position + juce::Point{dice.between(-reach, reach), dice.between(-reach, reach)}, "a place"});
}

void RandomGestures::dragAndDrop()
{
    // Usually start the drag in a drop target. Most things that can be dragged are rows of a tree, and trees are drop
    // targets.
    const auto from = pickTarget(dice.oneIn(4) ? nullptr : isWithin<juce::DragAndDropTarget>);
    dragBetween(from, pickTarget(isWithin<juce::DragAndDropTarget>));
}

void RandomGestures::turnWheel()
{
    const auto target = pickTarget();
    approach("scroll", target, pickModifiers());
    const auto direction = dice.pick({Button::wheelUp, Button::wheelDown});
    for (int notches = dice.between(1, 5); notches > 0; --notches)
        tap(direction);
}

void RandomGestures::press(int key, int held)
{
    announce("press " + Key(key, held, 0).getTextDescription());
    aimAt(juce::Component::getCurrentlyFocusedComponent());
    screen.pressKey(key, held);
}

void RandomGestures::pressKey()
{
    // The type is given explicitly, because the list mixes int and char and the compiler couldn't
    // deduce it.
    const int key =
        dice.pick<int>({Key::tabKey, Key::spaceKey, Key::deleteKey, Key::backspaceKey, Key::upKey, Key::downKey,
                        Key::leftKey, Key::rightKey, Key::homeKey, Key::endKey, Key::pageDownKey, 'a', 'y', 'z'});
    press(key, pickModifiers());
}

void RandomGestures::holdKey()
{
    const char key = dice.pick(std::string_view("awsedfgh"));
    announce(juce::String("hold ") + key);
    screen.holdKey(key);
    dice.oneIn(2) ? interrupt() : click();
    screen.settle();
}

void RandomGestures::typeText()
{
    const juce::String text = dice.pick(texts);
    announce("type " + text.quoted());
    // Selects the present text, so that the first typed character replaces it. In three of four
    // cases, a line break follows the new text.
    screen.pressKey('a', ctrl);
    // Checks again before each character, because the previous one may have opened a chooser.
    for (const auto character : text + (dice.oneIn(4) ? "" : "\n"))
        if (!isChooserOpen())
            screen.type(juce::String::charToString(character));
}

void RandomGestures::awaitProgress()
{
    announce("wait");
    // Running out of time is no error here: the user loses patience and goes on with the next
    // gesture.
    std::ignore = screen.waitUntil([] { return !isProgressShowing(); }, std::chrono::seconds(10));
}

void RandomGestures::answerMenu()
{
    auto items = screen.getMenuItems();
    // Disabled items can't be chosen. If nothing else is left, a key press takes the place of the
    // choice.
    std::erase_if(items, [](const MenuItem& item) { return !item.isEnabled; });
    if (items.empty())
        return pressKey();
    const auto text = dice.pick(items).text;
    announce("choose " + text);
    screen.chooseMenuItem(text);
}

void RandomGestures::answerChooser()
{
    auto* const dialog = juce::Component::getCurrentlyModalComponent();
    if (dialog == nullptr)
        return;
    const auto browsers = findAllIn<juce::FileBrowserComponent>(*dialog);
    // The modal dialog may be a question in front of the chooser. It has no file browser, so one
    // of its buttons is clicked instead.
    if (browsers.empty())
        return findIn<juce::Button>(*dialog).triggerClick();

    // Both lists start with one entry, so the dice never pick from an empty list, even if the
    // folder is empty. The file needn't exist, which suits a dialog for saving.
    std::vector<std::filesystem::path> folders{folder}, projects{folder / "new.qvsave"};
    for (const auto& entry : std::filesystem::directory_iterator(folder))
        (entry.is_directory() ? folders : projects).push_back(entry.path());

    auto& browser = *browsers.front();
    browser.setRoot(juce::File(folder.string()));
    browser.setFileName({});
    // With an empty name, the browser's selection is the root folder itself. JUCE accepts this
    // only if the dialog lets the user select folders.
    const bool wantsFolder = browser.currentFileIsValid();
    const juce::File file(dice.pick(wantsFolder ? folders : projects).string());
    browser.setRoot(wantsFolder ? file : file.getParentDirectory());
    browser.setFileName(wantsFolder ? "" : file.getFileName());

    // Confirms only if the browser has really selected the drawn path. A dialog for opening files
    // rejects "new.qvsave" while it doesn't exist, so the answer is then "Cancel".
    const bool confirms = browser.currentFileIsValid() && browser.getSelectedFile(0) == file && !dice.oneIn(5);
    const auto answer = confirms ? browser.getActionVerb() : "Cancel";
    announce(answer + " " + file.getFullPathName());
    // JUCE ignores a triggered click on a disabled button, so the button is enabled first. The
    // click is handled later, as a message.
    auto& button = findIn<juce::Button>(*dialog, answer);
    button.setEnabled(true);
    button.triggerClick();
}

} // namespace test
