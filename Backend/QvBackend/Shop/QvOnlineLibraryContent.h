// The catalogue of what the user has bought, as the web service answers it.

#pragma once

#include "Backend/JSON/JSONData.h"

namespace Sampler
{

class QvOnlineLibraryContent final : public JSONData
{
public:
    /// Parses and validates.
    explicit QvOnlineLibraryContent(const std::string& text) { loadData(text); }

    bool validate() override;
};

} // namespace Sampler
