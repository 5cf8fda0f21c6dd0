#include "QvBackend/Files/QvSamplerFile.h"

#include "QvBackend/Files/QvSamplerJSONPath.h"

namespace Sampler
{

bool QvSamplerFile::validate()
{
    using namespace QvSamplerJSONPath;
    if (hasNode(ROOT_NODE__RENDERER_NODE) || hasNode(ROOT_NODE__INSTRUMENTS_ARRAY))
        return true;
    logValidationError("This is not a project: it has neither 'renderer' nor 'instruments'.");
    return false;
}

} // namespace Sampler
