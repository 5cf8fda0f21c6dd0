// The base class of windows in which the user types commands.

#pragma once

#include <iosfwd>
#include <string>
#include <vector>

namespace Sampler
{

class QvCommanderHost
{
public:
    class Listener
    {
    public:
        virtual ~Listener() = default;
        /// Runs a command line. If the command hasn't finished when this function returns, completeAnswer() writes the
        /// rest of the answer.
        virtual void execute(const std::string& line, std::ostream& out) = 0;
        /// Writes the next part of the answer. Returns false if the answer isn't complete yet.
        virtual bool completeAnswer(std::ostream& out) = 0;
    };

    virtual ~QvCommanderHost() = default;

    /// Listeners can't be removed. So don't let the user type any more commands after a listener has been destroyed.
    void addListener(Listener* listener) { listeners.push_back(listener); }

protected:
    std::vector<Listener*> listeners;
};

} // namespace Sampler
