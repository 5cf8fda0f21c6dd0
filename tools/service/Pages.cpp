#include "Pages.h"

namespace service
{
namespace
{

std::string makePage(const std::string& title, const std::string& content)
{
    return "<!DOCTYPE html>\n<meta charset=\"utf-8\">\n<title>" + title + "</title>\n<h1>" + title + "</h1>\n" +
           content;
}

std::string listTitles(const std::vector<Collection>& collections)
{
    std::string items;
    for (const auto& collection : collections)
        items += "<li>" + collection.title + "\n";
    return "<ul>\n" + items + "</ul>\n";
}

} // namespace

std::string makeStorePage(const std::vector<Collection>& collections)
{
    return makePage("Store", listTitles(collections));
}

std::string makeLicensesPage(const std::vector<Collection>& collections)
{
    return makePage("My Licenses", listTitles(collections));
}

std::string makeAccountPage(const std::vector<Collection>& collections)
{
    return makePage("My Account", "<p>You own " + std::to_string(collections.size()) + " collections.\n");
}

} // namespace service
