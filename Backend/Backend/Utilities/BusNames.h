// Converts the names of audio buses. The engine calls them "main", "3 4" and "5 6", and the plug-in calls them "1/2",
// "3/4" and "5/6".

#pragma once

#include <string>

namespace Sampler
{

std::string engine_bus_name_to_plugin_bus_name(std::string name);
std::string plugin_bus_name_to_engine_bus_name(std::string name);

} // namespace Sampler
