// A path of component names through the user interface.

#pragma once

#include <string>
#include <vector>

namespace Sampler
{

/// One that is made from a text has no empty and no "." segment, and ".." only at the start of a relative path.
class GUIPath
{
public:
    explicit GUIPath(const std::string& text);
    /// Takes the segments as they are.
    GUIPath(bool startsAtRoot, std::vector<std::string> names) : absolute(startsAtRoot), segments(std::move(names)) {}

    /// Where the other path leads from this one.
    GUIPath navigate(const GUIPath& other) const;

    bool isAbsolute() const { return absolute; }
    std::vector<std::string> getSegments() const { return segments; }
    std::string str() const;

private:
    void follow(const std::vector<std::string>& steps);

    bool absolute;
    std::vector<std::string> segments;
};

} // namespace Sampler
