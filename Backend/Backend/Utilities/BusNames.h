// The engine calls its buses "main", "3 4", "5 6"; the plug-in calls the same ones "1/2", "3/4", "5/6".

#pragma once

#include <string>

namespace Sampler
{

std::string engine_bus_name_to_plugin_bus_name(std::string name);
std::string plugin_bus_name_to_engine_bus_name(std::string name);

} // namespace Sampler
