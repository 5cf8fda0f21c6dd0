// The command interpreter. Every console has its own, with its own place in the user interface.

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

/// Any thread may build and bind it; lines run on the message thread.
class QvCommander
{
public:
    /// Knows every command from here on.
    QvCommander();
    virtual ~QvCommander() = default;
    QvCommander(const QvCommander&) = delete;
    QvCommander& operator=(const QvCommander&) = delete;

    /// Both outlive the interpreter. The view is the root of every path, and null where there is no window.
    void bind(juce::Component* mainView, QvSamplerModel* samplerModel);
    /// Throws `std::logic_error` before bind().
    QvSamplerModel& getModel() const;

    // Commands, whose names are matched whatever the case of their letters

    /// Replaces a command of that name; the name keeps its first spelling.
    void registerCommand(const std::string& name, std::shared_ptr<Command> command);
    std::vector<std::string> listAvailableCommands() const;

    /// Passes on what the command throws.
    void execute(const std::string& line, std::ostream& out);
    /// Reports what the command throws, even a fatal error, so that a console can go on to its next prompt.
    void executeAndReport(const std::string& line, std::ostream& out);
    /// For a command that has something done on another thread: it goes on with its answer once that is done.
    void answerAfter(std::function<bool()> isDone, std::function<void(std::ostream&)> goOn);
    /// For a command that saves. What has failed is added to the answer.
    void answerAfter(const std::shared_future<void>& work);
    /// Goes on with the last line's answer. To be called until it is true, which means that there is no more to come.
    bool completeAnswer(std::ostream& out);
    void dispatch(const std::string& name, const Command::Arguments& arguments, std::ostream& out);
    void helpDispatch(const std::string& name, const Command::Arguments& arguments, std::ostream& out);

    // The component tree. Only a path is kept, because components come and go between two lines.

    GUIPath getCurrentPath() const { return currentPath; }
    /// Stays where it is when the path leads nowhere.
    void navigateTo(const std::string& path);
    /// Null when there is none. Names are matched whatever their case, and the first match wins.
    juce::Component* locateComponent(const std::string& path) const;
    /// Their names. By default those at the current path.
    std::vector<std::string> listChildComponents(const std::string& path = {}) const;
    /// Empty when there is no such component.
    std::string getComponentType(const std::string& path) const;

private:
    struct CaseInsensitive
    {
        bool operator()(const std::string& a, const std::string& b) const;
    };

    std::shared_ptr<Command> findCommand(const std::string& name) const;
    static void runAndAnswerFailure(const std::function<void()>& body, std::ostream& out);

    juce::Component* view = nullptr;
    QvSamplerModel* model = nullptr;
    std::map<std::string, std::shared_ptr<Command>, CaseInsensitive> commands;
    GUIPath currentPath{"/"};
    std::deque<std::pair<std::function<bool()>, std::function<void(std::ostream&)>>> unfinished;
};

} // namespace Sampler
