// The document of one instance: a project file, or the state that the host keeps. Whatever parses is valid.

#pragma once

#include "Backend/JSON/JSONFile.h"

namespace Sampler
{

class QvSamplerFile : public JSONFile
{
};

} // namespace Sampler
