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
    explicit UnsavedWork(QvSamplerModel& samplerModel) : sampler(samplerModel) {}

    /// A save counts once it has been written. For a large project this takes a tenth of a second.
    bool exists();
    /// The same, for a document that has just been made of the project.
    bool existsIn(const QvSamplerFile& project);

    /// The project has been loaded, or what it holds needn't be kept.
    void clear();
    /// What a document with this hash holds is being saved. If that fails, nothing has changed.
    void clearAfter(std::shared_future<void> save, std::size_t content);
    /// There is some, whatever the project holds, until the next save or load.
    void assume();

    /// Of what counts in a project.
    static std::size_t hash(const QvSamplerFile& project);

private:
    struct Save
    {
        std::shared_future<void> end;
        std::size_t content;
    };

    QvSamplerModel& sampler;
    /// The hash of what needn't be saved.
    std::optional<std::size_t> known;
    std::optional<Save> save;
};

} // namespace Sampler
