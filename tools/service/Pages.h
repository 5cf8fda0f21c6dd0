// Generates the three pages of the web shop.

#pragma once

#include "Catalogue.h"

namespace service
{

std::string makeStorePage(const std::vector<Collection>& collections);
std::string makeLicensesPage(const std::vector<Collection>& collections);
std::string makeAccountPage(const std::vector<Collection>& collections);

} // namespace service
