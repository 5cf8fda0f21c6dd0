// "Library.json", which contains the library of instruments and the download settings.

#pragma once

#include "Backend/JSON/JSONFile.h"
#include "QvBackend/Files/QvLibraryJSONPath.h"

namespace Sampler
{

class QvLibraryFile : public JSONFile
{
public:
    /// If a required array is missing, adds a validation error and throws `InvalidJSONPathError`. load() doesn't catch
    /// this exception.
    bool validate() override;
};

} // namespace Sampler
