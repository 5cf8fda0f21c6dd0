// Creates and removes the sub-items of a tree item, so that there is one for each model in a list.

#pragma once

#include "Backend/Model/ElementList.h"
#include "Backend/Model/Subscription.h"
#include "Frontend/RunAndReport.h"
#include "QvFrontend/Toolkit/Tree/QvTreeViewItem.h"

#include <map>

namespace Sampler
{

/// When a model is removed, its row is removed immediately. When models are added or sorted, the rows are updated
/// asynchronously, because new models aren't complete yet when they are added.
///
/// The list of models and the parent item must outlive this object.
template <typename Model, typename RowController>
class RowList : private juce::AsyncUpdater
{
public:
    struct Row
    {
        std::unique_ptr<QvTreeViewItem> view;
        std::unique_ptr<RowController> controller;
    };
    using MakeRow = std::function<Row(const std::shared_ptr<Model>&)>;

    RowList(const ElementList<Model>& list, const ListenerCollection<>& sorted, QvTreeViewItem& parentItem,
            MakeRow rowMaker)
        : models(list),
          parent(parentItem),
          makeRow(std::move(rowMaker)),
          subscriptions{Subscription(list.added, [this](std::size_t) { triggerAsyncUpdate(); }),
                        Subscription(sorted, [this] { triggerAsyncUpdate(); }),
                        Subscription(list.removed, [this](std::size_t) { dropRemoved(); })}
    {
        update();
    }

    ~RowList() override
    {
        entries.clear();
        parent.clearSubItems();
    }

    /// Returns null if the model has no row yet.
    RowController* find(const Model* model) const
    {
        const auto found = std::ranges::find(entries, model, &Entry::model);
        return found != entries.end() ? found->controller.get() : nullptr;
    }

    template <typename Action>
    void forEach(Action action) const
    {
        for (const auto& entry : entries)
            std::invoke(action, *entry.controller);
    }

private:
    struct Entry
    {
        const Model* model;
        std::unique_ptr<RowController> controller;
    };

    void handleAsyncUpdate() override
    {
        runAndReport([this] { update(); });
    }

    void update()
    {
        const auto wanted = models.snapshot();
        if (std::ranges::equal(entries, wanted, {}, &Entry::model, &std::shared_ptr<Model>::get))
            return;

        std::map<const Model*, Row> existing;
        for (; !entries.empty(); entries.pop_back())
            existing[entries.back().model] = {parent.removeSubItem(parent.getNumSubItems() - 1),
                                              std::move(entries.back().controller)};
        for (const auto& model : wanted)
        {
            auto known = existing.extract(model.get());
            auto row = known ? std::move(known.mapped()) : makeRow(model);
            parent.addSubItem(std::move(row.view));
            entries.push_back({model.get(), std::move(row.controller)});
        }
    }

    void dropRemoved()
    {
        for (auto index = static_cast<int>(entries.size()); --index >= 0;)
            if (!models.indexOf(entries[index].model))
            {
                entries.erase(entries.begin() + index);
                parent.removeSubItem(index);
            }
    }

    const ElementList<Model>& models;
    QvTreeViewItem& parent;
    const MakeRow makeRow;
    /// In the same order as the sub-items.
    std::vector<Entry> entries;
    const Subscription subscriptions[3];
};

} // namespace Sampler
