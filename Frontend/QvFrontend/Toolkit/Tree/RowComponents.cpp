#include "QvFrontend/Toolkit/Tree/RowComponents.h"

#include "Frontend/RunAndReport.h"

namespace Sampler
{
namespace
{

constexpr int releasePollMs = 100;

bool isPressed(const juce::Component& component)
{
    return component.isMouseButtonDown(true);
}

} // namespace

RowComponents::RowItem::RowItem(QvTreeViewItem& rowItem, std::unique_ptr<juce::Component> owned)
    : item(&rowItem), component(owned.release())
{
}

RowComponents::RowItem::~RowItem()
{
    delete component.get();
}

void RowComponents::update(const std::vector<juce::WeakReference<QvTreeViewItem>>& visibleItems)
{
    for (auto& row : rows)
        row.isInView = false;
    for (const auto& item : visibleItems)
        if (item != nullptr)
            runAndReport([&] { show(*item); });
    removeUnused();
}

void RowComponents::show(QvTreeViewItem& item)
{
    auto row = std::ranges::find_if(rows, [&](const RowItem& candidate)
                                    { return candidate.item == &item && candidate.component != nullptr; });
    if (row == rows.end())
    {
        auto component = item.createItemComponent();
        if (component == nullptr)
            return;
        parent.addAndMakeVisible(*component);
        row = rows.emplace(rows.end(), item, std::move(component));
    }
    row->isInView = true;
    row->component->setBounds(item.getRowBounds());
}

void RowComponents::removeUnused()
{
    stopTimer();
    rows.remove_if([](const RowItem& row)
                   { return row.component == nullptr || !(row.isInView || isPressed(*row.component)); });
    for (const auto& row : rows)
        if (!row.isInView)
        {
            row.component->setSize(0, 0);
            startTimer(releasePollMs);
        }
}

} // namespace Sampler
