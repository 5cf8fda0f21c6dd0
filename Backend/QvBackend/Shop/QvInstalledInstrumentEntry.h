// What the web service is told of an installed instrument.

#pragma once

#include <string>

namespace Sampler
{

struct QvInstalledInstrumentEntry
{
    std::string instrumentId;
    std::string version;
};

} // namespace Sampler
