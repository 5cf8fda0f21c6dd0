#include "Backend/Utilities/BusNames.h"

#include "Backend/Strings/StringUtils.h"

namespace Sampler
{

std::string engine_bus_name_to_plugin_bus_name(std::string name)
{
    if (name == "main")
        return "1/2";
    StringUtils::replaceAll(name, " ", "/");
    return name;
}

std::string plugin_bus_name_to_engine_bus_name(std::string name)
{
    if (name == "1/2")
        return "main";
    StringUtils::replaceAll(name, "/", " ");
    return name;
}

} // namespace Sampler
