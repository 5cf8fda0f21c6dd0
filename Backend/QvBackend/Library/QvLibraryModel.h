// The library of the process, kept in "Library.json". The sampler models share it through
// `juce::SharedResourcePointer`.

#pragma once

#include "Backend/Model/Model.h"
#include "Backend/Model/Property.h"

namespace Sampler
{

class QvLibraryModel : public Model
{
public:
    /// Loads the file; a failure is reported.
    QvLibraryModel();

    /// Set while another process owns the application data folder.
    Property<bool> readonly;
    Property<bool> useDefaultVariationCC{false};

    bool isReadonly() const { return readonly.get(); }

    void loadFromFile();

    /// Reloads what the other process has saved and clears the read-only flag. A failure is reported and leaves it set.
    void promoteToMutable();

private:
    bool tryLoadFromFile();
};

} // namespace Sampler
