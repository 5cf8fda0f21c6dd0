#include "Pages.h"

#include "Backend/Strings/StringUtils.h"

namespace service
{
namespace
{

using Sampler::StringUtils::concat;

constexpr auto style = R"css(
body { background: #202428; color: #eeeeee; font: 15px sans-serif; margin: 24px 40px; }
a { color: #ecaf23; margin-right: 16px; }
h2 { font-size: 17px; margin: 24px 0 6px; }
h2 a { font-size: 15px; font-weight: normal; margin-left: 16px; }
td { padding: 4px 0; min-width: 200px; }
footer { color: #9b9b9b; margin-top: 24px; }
)css";

constexpr auto script = R"js(
const all = (selector, within = document) => [...within.querySelectorAll(selector)];
const command = (name, text) => `vesk://${name}?` + btoa(String.fromCharCode(...new TextEncoder().encode(text)));

function requestFor(rows, metadataOnly) {
  const micPositions = rows.flatMap(row => row.dataset.positions.split(' ').map(
    micPositionId => ({instrumentId: row.dataset.id, micPositionId, metadataOnly})));
  return command('download.positions', JSON.stringify({micPositions}));
}

all('.collection').forEach(link => link.href = requestFor(all('tr', link.closest('section')), false));
all('.download').forEach(link => link.href = requestFor([link.closest('tr')], false));
all('.metadata').forEach(link => link.href = requestFor([link.closest('tr')], true));
all('[data-command]').forEach(link => link.href = command(link.dataset.command, link.href));

var app = {
  updateStatusByObj(status) {
    app.status = status;
    for (const row of all('tr')) {
      const isOwn = entry => entry.instrument_id == row.dataset.id;
      const installed = status.installed.find(isOwn);
      row.querySelector('.status').textContent =
        status.downloading.some(isOwn) ? 'Downloading' : installed ? `Installed: ${installed.version}` : '';
      all('.metadata', row).forEach(link => link.hidden = !installed);
    }
    all('footer')[0].textContent =
      `VESK Player ${status.vesk_version}: ${status.installed.length} installed, ` +
      `${status.downloading.length} downloading`;
  }
};
addEventListener('load', () => location.href = 'vesk://download.update');
)js";

constexpr auto storeNavigation = R"html(<p>
<a data-command="open.url" href="licenses">My Licenses</a>
<a data-command="open.link" href="/robots.txt">Open in your browser</a>
<input placeholder="Voucher code">
)html";

constexpr auto downloadLinks =
    R"html(<td><a class="download">Download</a><a class="metadata" hidden>Metadata only</a>)html";

std::string escape(std::string text)
{
    for (const auto& [character, entity] : {std::pair{"&", "&amp;"}, {"<", "&lt;"}, {"\"", "&quot;"}})
        Sampler::StringUtils::replaceAll(text, character, entity);
    return text;
}

std::string makePage(const std::string& title, const std::string& content)
{
    return concat("<!DOCTYPE html>\n<meta charset=\"utf-8\">\n<title>", title, "</title>\n<style>", style,
                  "</style>\n<h1>", title, "</h1>\n", content, "<footer></footer>\n<script>", script, "</script>\n");
}

std::string makeRow(const Offer& offer, bool withLinks)
{
    std::vector<std::string> positionIds;
    for (const auto& position : offer.micPositions)
        positionIds.push_back(escape(position.id));
    return concat("<tr data-id=\"", escape(offer.id), "\" data-positions=\"",
                  Sampler::StringUtils::join(positionIds, " "), "\"><td>", escape(offer.title + " " + offer.version),
                  "<td class=\"status\">", withLinks ? downloadLinks : "", "\n");
}

std::string listCollections(const std::vector<Collection>& collections, bool withLinks)
{
    std::string text;
    for (const auto& collection : collections)
    {
        text += concat("<section><h2>", escape(collection.title),
                       withLinks ? "<a class=\"collection\">Download all</a>" : "", "</h2><table>\n");
        for (const auto& offer : collection.instruments)
            text += makeRow(offer, withLinks);
        text += "</table></section>\n";
    }
    return text;
}

} // namespace

std::string makeStorePage(const std::vector<Collection>& collections)
{
    return makePage("Store", storeNavigation + listCollections(collections, true));
}

std::string makeLicensesPage(const std::vector<Collection>& collections)
{
    return makePage("My Licenses", listCollections(collections, false));
}

std::string makeAccountPage(const std::vector<Collection>& collections)
{
    return makePage("My Account", "<p>You own " + std::to_string(collections.size()) + " collections.\n");
}

} // namespace service
