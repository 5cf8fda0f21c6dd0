// The installation status and the progress of a microphone position. Instruments, collections, series and the library
// have them too, and calculate them from their children.

#pragma once

#include "Backend/Model/ElementList.h"
#include "Backend/Model/SharedValue.h"
#include "QvBackend/Library/Series/QvLibraryInstallationStatus.h"

#include <functional>
#include <utility>

namespace Sampler
{

/// Any thread may read the status and the progress without a lock. If they change for a microphone position, they are
/// also updated for all its parents. If something is removed from the library, the status of the parents is updated,
/// but not their progress.
class QvLibraryInstallationState
{
public:
    using Status = QvLibraryInstallationStatus;

    Status getInstallationStatus() const { return status.get(); }
    std::string getInstallationStatusName() const { return toInstallationStatusName(status.get()); }
    /// Doesn't notify listeners. The next change of a child overwrites this status.
    void setInstallationStatusName(std::string_view name) { status.store(fromInstallationStatusName(name)); }

    /// In percent. There are no listeners for the progress, so views have to read it regularly.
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

    /// Sets the status to that of the child whose installation is least advanced. Ignores children with the status
    /// AVAILABLE. Returns true if the status has changed.
    template <typename Child>
    bool rollUpStatus(const ElementList<Child>& children)
    {
        return settle(status, [&] { return getEarliestStatus(children); });
    }

    /// Sets the progress to the mean of all children for which `counts` returns true. If there are none, sets it to 0.
    template <typename Child, typename Counts = bool (*)(const Child&)>
    void rollUpProgress(
        const ElementList<Child>& children, Counts counts = [](const Child&) { return true; })
    {
        settle(progress, [&] { return getMeanProgress(children, counts); });
    }

    SharedValue<Status> status{Status::AVAILABLE};
    SharedValue<float> progress;

private:
    /// Calculates and stores a value. If two threads do this at the same time, the slower one could store an outdated
    /// result. So this function calculates the value again after storing it, until it no longer changes.
    template <typename T, typename Compute>
    static bool settle(SharedValue<T>& stored, Compute compute)
    {
        bool changed = false;
        for (T value = compute();;)
        {
            changed |= stored.store(value);
            const T former = std::exchange(value, compute());
            if (value == former || (value != value && former != former)) // NaN isn't equal to itself.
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
