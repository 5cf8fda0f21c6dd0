#include "QvFrontend/Commander/GUIPath.h"

#include "Backend/Strings/StringUtils.h"

namespace Sampler
{

GUIPath::GUIPath(const std::string& text) : absolute(text.starts_with('/'))
{
    follow(StringUtils::split(text, "/"));
}

GUIPath GUIPath::navigate(const GUIPath& other) const
{
    if (other.absolute)
        return other;
    auto result = *this;
    result.follow(other.segments);
    return result;
}

std::string GUIPath::str() const
{
    return (absolute ? "/" : "") + StringUtils::join(segments, "/");
}

void GUIPath::follow(const std::vector<std::string>& steps)
{
    for (const auto& step : steps)
    {
        if (step.empty() || step == ".")
            continue;
        if (step == ".." && !segments.empty() && segments.back() != "..")
            segments.pop_back();
        else if (step != ".." || !absolute)
            segments.push_back(step);
    }
}

} // namespace Sampler
