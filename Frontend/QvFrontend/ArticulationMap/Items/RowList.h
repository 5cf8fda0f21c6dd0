// Keeps the sub-items of a tree item, and their controllers, in step with a list of models.

#pragma once

#include "Backend/Model/ElementList.h"
#include "Backend/Model/Subscription.h"
#include "Frontend/RunAndReport.h"
#include "QvFrontend/Toolkit/Tree/QvTreeViewItem.h"

#include <map>

namespace Sampler
{

/// A removed model's row goes at once. New rows and a new order wait for one posted call: they come in bursts, while
/// the models are half filled, and in a remap while the audio waits. The list and the item outlive it.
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

    /// Null while the model has no row.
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
    /// In the order of the sub-items.
    std::vector<Entry> entries;
    const Subscription subscriptions[3];
};

} // namespace Sampler
