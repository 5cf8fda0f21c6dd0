// Takes back what the editor selects by itself when an instrument is removed.

#pragma once

#include "QvFrontend/ArticulationMap/Editing/Children.h"

namespace Sampler
{

/// After a removal the editor selects a neighbour, and of a last instrument the first child, which then sounds. That
/// isn't wanted where the removal is only a step of a drop.
class KeptSelection
{
public:
    /// The instrument may be null.
    KeptSelection(QvSamplerModel& instance, InstrumentPtr keptInstrument);

    /// Selects the instrument, with the child that sounded in it.
    void restore() const;

private:
    QvSamplerModel& samplerModel;
    const InstrumentPtr instrument;
    const ChildPtr sounding;
};

} // namespace Sampler
