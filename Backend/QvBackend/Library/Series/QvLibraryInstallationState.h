// The installation status and progress that every level of the library has, and the rules that roll them up.

#pragma once

#include "Backend/Model/ElementList.h"
#include "Backend/Model/SharedValue.h"
#include "QvBackend/Library/Series/QvLibraryInstallationStatus.h"

#include <functional>
#include <utility>

namespace Sampler
{

/// Any thread may read, without a lock. A change in a mic position starts a roll-up, and removing a node one of the
/// status.
class QvLibraryInstallationState
{
public:
    using Status = QvLibraryInstallationStatus;

    Status getInstallationStatus() const { return status.get(); }
    std::string getInstallationStatusName() const { return toInstallationStatusName(status.get()); }
    /// Notifies nobody, and lasts until the next roll-up.
    void setInstallationStatusName(std::string_view name) { status.store(fromInstallationStatusName(name)); }

    /// In percent. It has no listeners: views poll it.
    float getInstallationProgress() const { return progress.get(); }

    bool isInstalling() const
    {
        const auto now = status.get();
        return now != Status::AVAILABLE && now != Status::IMPORTED;
    }

    bool isSuggested() const { return status.equals(Status::SUGGESTED); }

protected:
    explicit QvLibraryInstallationState(float initialProgress) : progress(initialProgress) {}
    ~QvLibraryInstallationState() = default;

    /// Takes the earliest stage that a child is in. True when that changed the status.
    template <typename Child>
    bool rollUpStatus(const ElementList<Child>& children)
    {
        return settle(status, [&] { return getEarliestStatus(children); });
    }

    /// Takes the mean of the children that count, or 0.
    template <typename Child, typename Counts = bool (*)(const Child&)>
    void rollUpProgress(
        const ElementList<Child>& children, Counts counts = [](const Child&) { return true; })
    {
        settle(progress, [&] { return getMeanProgress(children, counts); });
    }

    SharedValue<Status> status{Status::AVAILABLE};
    SharedValue<float> progress;

private:
    /// Two threads may roll up at once, and the slower would leave a stale result: so compute again after storing.
    template <typename T, typename Compute>
    static bool settle(SharedValue<T>& stored, Compute compute)
    {
        bool changed = false;
        for (T value = compute();;)
        {
            changed |= stored.store(value);
            const T former = std::exchange(value, compute());
            if (value == former || (value != value && former != former)) // NaN equals nothing.
                return changed;
        }
    }

    template <typename Child>
    static Status getEarliestStatus(const ElementList<Child>& children)
    {
        auto earliest = Status::AVAILABLE;
        for (const auto& child : children.snapshot())
        {
            const auto own = child->getInstallationStatus();
            if (own != Status::AVAILABLE && (earliest == Status::AVAILABLE || own < earliest))
                earliest = own;
        }
        return earliest;
    }

    template <typename Child, typename Counts>
    static float getMeanProgress(const ElementList<Child>& children, Counts counts)
    {
        float sum = 0;
        int count = 0;
        for (const auto& child : children.snapshot())
            if (std::invoke(counts, *child))
            {
                sum += child->getInstallationProgress();
                ++count;
            }
        return count > 0 ? sum / static_cast<float>(count) : 0;
    }
};

} // namespace Sampler
