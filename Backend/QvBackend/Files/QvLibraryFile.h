// "Library.json": the tree of installed content and the download settings.

#pragma once

#include "Backend/JSON/JSONFile.h"
#include "QvBackend/Files/QvLibraryJSONPath.h"

namespace Sampler
{

class QvLibraryFile : public JSONFile
{
public:
    /// A missing array is recorded and then thrown as `InvalidJSONPathError`, which leaves `load` too.
    bool validate() override;
};

} // namespace Sampler
