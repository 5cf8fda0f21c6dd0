// For tests: a simulated user who does random things with the mouse and the keyboard.

#pragma once

#include "QvFrontend/Toolkit/testing/Screen.h"

#include <filesystem>
#include <map>
#include <numeric>
#include <random>

namespace test
{

/// A random number generator. The same seed gives the same numbers with every standard library.
class Dice
{
public:
    explicit Dice(unsigned seed) : engine(seed) {}

    int below(std::size_t limit) { return static_cast<int>(engine() % limit); }
    int between(int low, int high) { return low + below(high - low + 1); }
    bool oneIn(int cases) { return below(cases) == 0; }

    template <typename Range>
    auto pick(const Range& choices)
    {
        return *std::next(std::begin(choices), below(std::size(choices)));
    }

    template <typename Choice>
    Choice pick(std::initializer_list<Choice> choices)
    {
        return choices.begin()[below(choices.size())];
    }

    /// Picks a row of a table. The higher the `weight` of a row, the more often it is picked.
    template <typename Row, std::size_t count>
    const Row& pickWeighted(const Row (&rows)[count])
    {
        int rest = below(std::transform_reduce(rows, rows + count, 0, std::plus(), std::mem_fn(&Row::weight)));
        return *std::ranges::find_if(rows, [&](const Row& row) { return (rest -= row.weight) < 0; });
    }

private:
    std::mt19937 engine;
};

/// Reads a number from an environment variable. If the variable isn't set, returns `otherwise`.
int readSetting(const char* variable, int otherwise);
/// Returns the seed in the environment variable VESK_SEED. If it isn't set, returns two default seeds.
std::vector<int> listSeeds();

/// Prints what the test is going to do. The text is printed immediately, so that it isn't lost if the test crashes or
/// hangs.
void announce(const juce::String& step);

/// Clicks, drags and types at random places in the windows of the player. Stores positions on the screen instead of
/// components, because each gesture may delete any component.
class RandomGestures
{
public:
    /// In file choosers, only files and folders below `choosableFolder` are chosen. `interrupt` is sometimes called
    /// while a mouse button or a key is held. It can simulate something that happens during a gesture, for example that
    /// the host loads a project.
    RandomGestures(Screen& screen, Dice& dice, std::filesystem::path choosableFolder, std::function<void()> interrupt);

    /// Makes one random gesture. Afterwards, no mouse button or key is held.
    void makeOne();
    /// Returns true if the last gesture was a drag.
    bool hasDragged() const { return dragged; }

    /// RandomGestures calls this function before each gesture, with the component that will be clicked or that will
    /// receive the keys.
    std::function<void(juce::Component&)> onAimed;

private:
    struct Target
    {
        juce::Point<int> position;
        juce::String description;
    };
    using Filter = bool (*)(juce::Component&);

    std::optional<Target> findTarget(Filter filter);
    Target pickTarget(Filter preferred = nullptr);
    int pickModifiers();
    /// Returns true if a text field has received the keyboard focus since the last call.
    bool hasEnteredField();

    void aimAt(juce::Component* component) const;
    void approach(const juce::String& verb, const Target& target, int held);
    void clickOn(const Target& target, int held);
    void dragBetween(const Target& from, const Target& to);
    void letGo();

    void click();
    void clickButton();
    void rightClick();
    void clickOften(const juce::String& verb, int clicks);
    void doubleClick() { clickOften("double-click", 2); }
    void tripleClick() { clickOften("triple-click", 3); }
    void changePage();
    void nudge();
    void dragAndDrop();
    void turnWheel();
    void press(int key, int held = 0);
    void pressKey();
    void pressReturn() { press(juce::KeyPress::returnKey); }
    void pressEscape() { press(juce::KeyPress::escapeKey); }
    void holdKey();
    void typeText();
    void awaitProgress();
    void answerMenu();
    void answerChooser();

    Screen& screen;
    Dice& dice;
    const std::filesystem::path folder;
    const std::function<void()> interrupt;
    bool dragged = false;
    /// How often each component was used. The keys are descriptions of the components. The test prefers components that
    /// were used least.
    std::map<juce::String, int> visits;
    juce::Component::SafePointer<juce::Component> focused;
};

} // namespace test
