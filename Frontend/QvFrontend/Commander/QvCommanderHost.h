// A source of command lines.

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
        /// Runs one line and writes the beginning of its answer.
        virtual void execute(const std::string& line, std::ostream& out) = 0;
        /// Goes on with the answer. False while there is more to come.
        virtual bool completeAnswer(std::ostream& out) = 0;
    };

    virtual ~QvCommanderHost() = default;

    /// For good: the host gets no line once a listener has ended.
    void addListener(Listener* listener) { listeners.push_back(listener); }

protected:
    std::vector<Listener*> listeners;
};

} // namespace Sampler
