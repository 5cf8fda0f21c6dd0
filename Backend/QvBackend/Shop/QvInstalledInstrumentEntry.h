// An installed instrument, as it is reported to the web service.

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
