// What the controller of a row is asked and told about drags.

#pragma once

namespace Sampler
{

class QvArticulationModel;
class QvInstrumentModel;
class QvLibraryInstrumentModel;
class QvPolyMapPresetModel;
struct LibraryEntries;

/// The models stay alive during a call. The number is the place among the sub-items of the row that receives the drop.
/// A drop answers whether it was handled, and may delete the listener.
class QvArticulationMapDropListener
{
public:
    virtual bool isInterestedInInstrumentDrag(const QvInstrumentModel&) { return true; }
    virtual bool onInstrumentDropped(QvInstrumentModel&, int) { return false; }

    /// Asked for the instrument's articulations and for its presets.
    virtual bool isInterestedInArticulationDrag(const QvInstrumentModel&) { return true; }
    virtual bool onArticulationDropped(QvInstrumentModel&, QvArticulationModel&, int) { return false; }
    virtual bool onPolyMapPresetDropped(QvInstrumentModel&, QvPolyMapPresetModel&, int) { return false; }

    virtual bool isInterestedInLibraryInstrumentDrag(const QvLibraryInstrumentModel&) { return true; }
    virtual bool onLibraryInstrumentDropped(const QvLibraryInstrumentModel&, int) { return false; }
    /// In place of the other for an instrument with legato variants, with all its entries.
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
