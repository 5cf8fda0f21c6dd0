// A path through the tree of components in the user interface, such as "/HeaderBar/Logo".

#pragma once

#include <string>
#include <vector>

namespace Sampler
{

/// The CD and LS commands use these paths. They work like file paths: they can be relative, and ".." is the parent.
class GUIPath
{
public:
    explicit GUIPath(const std::string& text);
    /// Unlike the constructor above, doesn't resolve "." and ".." in the names.
    GUIPath(bool startsAtRoot, std::vector<std::string> names) : absolute(startsAtRoot), segments(std::move(names)) {}

    /// Appends `other` to this path, like the "cd" command of a shell. If `other` is absolute, returns `other`.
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
