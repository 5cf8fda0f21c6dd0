// The document of one instance: a project file, or the state that the host keeps.

#pragma once

#include "Backend/JSON/JSONFile.h"

namespace Sampler
{

class QvSamplerFile : public JSONFile
{
public:
    /// Only that it is a project at all: any other JSON would empty the instance. Its values are checked as they are
    /// read.
    bool validate() override;
};

} // namespace Sampler
