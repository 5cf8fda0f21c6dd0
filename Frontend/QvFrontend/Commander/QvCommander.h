// The command interpreter. Every command window and every TCP connection has its own interpreter. Each interpreter
// remembers a current component of the user interface, as a shell remembers its current folder.

#pragma once

#include "QvFrontend/Commander/Command.h"
#include "QvFrontend/Commander/GUIPath.h"

#include <deque>
#include <functional>
#include <future>
#include <map>
#include <memory>

namespace juce
{
class Component;
}

namespace Sampler
{

class QvSamplerModel;

/// The constructor and bind() can be called on any thread. Commands run on the message thread.
class QvCommander
{
public:
    /// Registers all commands of the player.
    QvCommander();
    virtual ~QvCommander() = default;
    QvCommander(const QvCommander&) = delete;
    QvCommander& operator=(const QvCommander&) = delete;

    /// Both arguments must outlive this object. `mainView` is the root of the component tree, or null if there is no
    /// window.
    void bind(juce::Component* mainView, QvSamplerModel* samplerModel);
    /// Throws `std::logic_error` if bind() hasn't been called.
    QvSamplerModel& getModel() const;

    // Functions for commands. The names of commands aren't case-sensitive.

    /// If there is already a command with this name, replaces it.
    void registerCommand(const std::string& name, std::shared_ptr<Command> command);
    std::vector<std::string> listAvailableCommands() const;

    /// Runs a command line. Doesn't catch the exceptions that the command throws.
    void execute(const std::string& line, std::ostream& out);
    /// Runs a command line, and reports the exceptions that the command throws. Doesn't rethrow any of them, not even
    /// fatal errors, so that the user can continue with the next command.
    void executeAndReport(const std::string& line, std::ostream& out);
    /// Call this in a command that has to wait for work on another thread. As soon as `isDone` returns true, `goOn` is
    /// called to write the rest of the answer.
    void answerAfter(std::function<bool()> isDone, std::function<void(std::ostream&)> goOn);
    /// Call this in a command that saves a file. The answer is then complete only when `work` has finished. If `work`
    /// throws an exception, the error is added to the answer.
    void answerAfter(const std::shared_future<void>& work);
    /// Writes the next part of the last command's answer. Call this repeatedly until it returns true, which means that
    /// the answer is complete.
    bool completeAnswer(std::ostream& out);
    void dispatch(const std::string& name, const Command::Arguments& arguments, std::ostream& out);
    void helpDispatch(const std::string& name, const Command::Arguments& arguments, std::ostream& out);

    // Functions for the component tree of the user interface. This class stores the path of the current component
    // instead of a pointer to it, because components can be deleted between two commands.

    GUIPath getCurrentPath() const { return currentPath; }
    /// Changes the current path. Does nothing if there is no component at the new path.
    void navigateTo(const std::string& path);
    /// Returns null if there is no such component. Names aren't case-sensitive. If several components have the same
    /// name, the first one is used.
    juce::Component* locateComponent(const std::string& path) const;
    /// Returns the names of the child components. By default, these are the children of the component at the current
    /// path.
    std::vector<std::string> listChildComponents(const std::string& path = {}) const;
    /// Returns an empty text if there is no such component.
    std::string getComponentType(const std::string& path) const;

private:
    struct CaseInsensitive
    {
        bool operator()(const std::string& a, const std::string& b) const;
    };

    std::shared_ptr<Command> findCommand(const std::string& name) const;
    static void runAndWriteErrors(const std::function<void()>& body, std::ostream& out);

    juce::Component* view = nullptr;
    QvSamplerModel* model = nullptr;
    std::map<std::string, std::shared_ptr<Command>, CaseInsensitive> commands;
    GUIPath currentPath{"/"};
    std::deque<std::pair<std::function<bool()>, std::function<void(std::ostream&)>>> unfinished;
};

} // namespace Sampler
