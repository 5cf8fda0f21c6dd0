// The catalogue of the instruments that the user has bought. The web service sends it as JSON.

#pragma once

#include "Backend/JSON/JSONData.h"

namespace Sampler
{

class QvOnlineLibraryContent final : public JSONData
{
public:
    /// Parses and validates the text. Call isValid() to see whether this was successful.
    explicit QvOnlineLibraryContent(const std::string& text) { loadData(text); }

    bool validate() override;
};

} // namespace Sampler
