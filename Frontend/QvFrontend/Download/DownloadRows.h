// The rows of the download page mirror the part of the library that is being installed.

#pragma once

#include "Backend/Model/ElementList.h"

#include <juce_gui_basics/juce_gui_basics.h>

#include <map>

namespace Sampler
{

/// One row for each child of a node that is being installed, and none for the thousands that aren't. A controller has
/// `bind(View&)`, and `update(shared_ptr<Node>)`, which answers whether the page has to be laid out again.
template <typename Node, typename Controller, typename View>
class DownloadRows
{
public:
    using Views = std::vector<std::shared_ptr<View>>;

    /// Leaves the rows' views in `views`, in the order of the nodes, as children of `parent`. True when the page has to
    /// be laid out again.
    bool update(const ElementList<Node>& nodes, juce::Component& parent, Views& views)
    {
        Rows kept;
        Views listed;
        bool hasChanged = false;
        for (const auto& node : nodes.snapshot())
        {
            if (!node->isInstalling())
                continue;

            kept.insert(rows.extract(node));
            auto& row = kept[node];
            parent.addAndMakeVisible(*row.view);
            listed.push_back(row.view);
            hasChanged |= row.controller.update(node);
        }

        rows = std::move(kept);
        hasChanged |= listed != views;
        views = std::move(listed);
        return hasChanged;
    }

private:
    struct Row
    {
        Row() { controller.bind(*view); }

        const std::shared_ptr<View> view = std::make_shared<View>();
        Controller controller;
    };

    using Rows = std::map<std::weak_ptr<Node>, Row, std::owner_less<>>;
    Rows rows;
};

} // namespace Sampler
