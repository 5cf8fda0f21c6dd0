// The document with the complete state of one player. It is saved as a project file, or by the host together with the
// song.

#pragma once

#include "Backend/JSON/JSONFile.h"

namespace Sampler
{

class QvSamplerFile : public JSONFile
{
public:
    /// Only checks that this is a project at all, because loading any other JSON would empty the player. The values are
    /// checked when they are read.
    bool validate() override;
};

} // namespace Sampler
