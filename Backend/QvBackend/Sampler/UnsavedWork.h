// Knows whether the project has changed since it was last saved or loaded.

#pragma once

#include <future>
#include <optional>

namespace Sampler
{

class QvSamplerFile;
class QvSamplerModel;

/// Message thread. What playing alters is no change, such as which articulation is active, and the host's tempo. Nor
/// has a host saved the project that fetches its state.
class UnsavedWork
{
public:
    struct Parts
    {
        bool any() const { return settings || instruments; }

        bool settings = false, instruments = false;
    };

    /// Hashes of what counts in a project. An empty list of instruments has none, since it is no work.
    struct Content
    {
        std::optional<std::size_t> settings, instruments;
    };

    explicit UnsavedWork(QvSamplerModel& samplerModel) : sampler(samplerModel) {}

    /// A save counts once it has been written. For a large project this takes a tenth of a second.
    bool exists() { return find().any(); }
    Parts find();
    /// The same, for a document that has just been made of the project.
    Parts findIn(const QvSamplerFile& project);

    /// The project has been loaded, or what it holds needn't be kept.
    void clear();
    /// This content is being saved. If that fails, nothing has changed.
    void clearAfter(std::shared_future<void> save, const Content& content);
    /// These parts are unsaved, whatever they hold, until the next save or load.
    void assume(Parts parts);

    static Content hash(const QvSamplerFile& project);

private:
    struct Save
    {
        std::shared_future<void> end;
        Content content;
    };

    QvSamplerModel& sampler;
    /// What needn't be saved.
    Content known;
    std::optional<Save> save;
};

} // namespace Sampler
