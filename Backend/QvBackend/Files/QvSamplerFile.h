// The document with the complete state of one player. It is saved as a project file, or by the host together with the
// song.

#pragma once

#include "Backend/JSON/JSONFile.h"

namespace Sampler
{

class QvSamplerFile : public JSONFile
{
public:
    /// Returns false if the file isn't a project, because loading any other JSON would empty the player. Doesn't check
    /// the values in the project. They are checked when they are read.
    bool validate() override;
};

} // namespace Sampler
