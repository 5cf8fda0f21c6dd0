#include "Backend/Utilities/BusNames.h"

#include <gtest/gtest.h>

namespace Sampler
{

TEST(BusNames, EngineNamesAndPlugInNamesAreConvertedIntoEachOther)
{
    const std::pair<const char*, const char*> cases[] = {{"main", "1/2"}, {"31 32", "31/32"}, {"Main", "Main"}};
    for (const auto& [engineName, pluginName] : cases)
    {
        EXPECT_EQ(engine_bus_name_to_plugin_bus_name(engineName), pluginName);
        EXPECT_EQ(plugin_bus_name_to_engine_bus_name(pluginName), engineName);
    }
}

} // namespace Sampler
