// Creates, updates and removes the rows of the download page, so that they match the state of the library.

#pragma once

#include "Backend/Model/ElementList.h"

#include <juce_gui_basics/juce_gui_basics.h>

#include <map>

namespace Sampler
{

/// A list with one row for each `Node` that is being installed. A node is a series, a collection or an instrument of
/// the library.
///
/// `Controller` needs two functions: `bind(View&)`, and `update(shared_ptr<Node>)`, which returns true if the page has
/// to be laid out again.
template <typename Node, typename Controller, typename View>
class DownloadRows
{
public:
    using Views = std::vector<std::shared_ptr<View>>;

    /// Updates all rows, and writes their views to `views`, in the order of `nodes`. The views become children of
    /// `parent`. Returns true if the page has to be laid out again.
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
