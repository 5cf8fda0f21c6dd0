#include "QvBackend/Files/QvUserContextFile.h"

namespace Sampler
{

bool QvUserContextFile::validate()
{
    return validateFileFormatVersion(QvUserContextJSONPath::ROOT_NODE__FILE_FORMAT_VERSION_FIELD, false);
}

} // namespace Sampler
