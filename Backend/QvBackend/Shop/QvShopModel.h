// The addresses of the shop and the web service. The sampler models share them through
// `juce::SharedResourcePointer`. The player does not go online yet.

#pragma once

#include "Backend/Model/Property.h"

#include <string>

namespace Sampler
{

class QvShopModel
{
public:
    /// Takes each address from the user context, or else the built-in one.
    QvShopModel();

    /// Changes last as long as this object: "User.json" is not written.
    Property<std::string> startPageURL;
    Property<std::string> webServiceBaseURL;
    Property<std::string> approvedJavascriptBaseURL;
    Property<std::string> approvedResourceBaseURL;

    void setStartPageURL(const std::string& address) { startPageURL.set(address); }
    void setWebServiceBaseURL(const std::string& address) { webServiceBaseURL.set(address); }
    void setApprovedJavascriptBaseURL(const std::string& address) { approvedJavascriptBaseURL.set(address); }
    void setApprovedResourceBaseURL(const std::string& address) { approvedResourceBaseURL.set(address); }

    bool isConnectedToTheInternet() const { return false; }
};

} // namespace Sampler
