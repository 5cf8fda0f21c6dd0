// The callbacks for drags and drops on a row of the articulation map. The row's controller implements them.

#pragma once

namespace Sampler
{

class QvArticulationModel;
class QvInstrumentModel;
class QvLibraryInstrumentModel;
class QvPolyMapPresetModel;
struct LibraryEntries;

/// The `isInterestedIn...` functions return true if the row accepts the dragged object. The `on...Dropped` functions
/// return true if they have handled the drop. An `on...Dropped` function may delete the listener.
///
/// The models stay alive during the call. The `int` parameter is the place among the sub-items of the row where the
/// user has dropped the object.
class QvArticulationMapDropListener
{
public:
    virtual bool isInterestedInInstrumentDrag(const QvInstrumentModel&) { return true; }
    virtual bool onInstrumentDropped(QvInstrumentModel&, int) { return false; }

    /// Called when the user drags an articulation or a preset of a loaded instrument. The parameter is this instrument.
    virtual bool isInterestedInArticulationDrag(const QvInstrumentModel&) { return true; }
    virtual bool onArticulationDropped(QvInstrumentModel&, QvArticulationModel&, int) { return false; }
    virtual bool onPolyMapPresetDropped(QvInstrumentModel&, QvPolyMapPresetModel&, int) { return false; }

    virtual bool isInterestedInLibraryInstrumentDrag(const QvLibraryInstrumentModel&) { return true; }
    virtual bool onLibraryInstrumentDropped(const QvLibraryInstrumentModel&, int) { return false; }
    /// This overload is called if some articulations of the library instrument have legato variants. The
    /// `LibraryEntries` contain all articulations, presets and legato variants.
    virtual bool onLibraryInstrumentDropped(const QvLibraryInstrumentModel&, const LibraryEntries&, int)
    {
        return false;
    }

    virtual bool isInterestedInLibraryArticulationsDrag(const QvLibraryInstrumentModel&, const LibraryEntries&)
    {
        return true;
    }
    virtual bool onLibraryArticulationsDropped(const QvLibraryInstrumentModel&, const LibraryEntries&, int)
    {
        return false;
    }

protected:
    ~QvArticulationMapDropListener() = default;
};

} // namespace Sampler
