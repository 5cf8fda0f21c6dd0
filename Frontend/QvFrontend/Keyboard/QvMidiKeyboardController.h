// Controls the on-screen keyboard, with its wheels, the marks on its keys, and the range bar.

#pragma once

#include "Backend/Model/Undoable.h"
#include "Frontend/Controller.h"
#include "QvBackend/Instrument/KeySwitchMoves.h"
#include "QvFrontend/Keyboard/KeyboardMarks.h"
#include "QvFrontend/Keyboard/QvKeyboardScrollBar.h"

namespace Sampler
{

class QvArticulationModel;
class QvMidiKeyboardComponent;

/// Shows the keys of an instrument, and changes its key ranges when the user drags them on the range bar
/// (QvKeyboardScrollBar).
class QvMidiKeyboardController : public Controller,
                                 public Undoable,
                                 public QvKeyboardScrollBar::Listener,
                                 private juce::AsyncUpdater
{
public:
    QvMidiKeyboardController(MasterController& masterController, juce::UndoManager& instanceUndoManager);
    ~QvMidiKeyboardController() override;

    /// `keyboardPanel` and `samplerModel` must outlive the controller.
    void bind(QvMidiKeyboardComponent& keyboardPanel, QvSamplerModel& samplerModel);
    /// Shows the instrument. The keys and the wheels then play on its MIDI channel. Doesn't keep the instrument alive.
    void bindBackend(QvInstrumentModel& shownInstrument);
    /// Stops showing the instrument. From now on, the wheels send on all MIDI channels.
    void unbindBackend();
    /// Removes all marks from the keys and hides the range bar.
    void resetKeys();

    void keyrangeStretchUp(int notes) override;
    void keyrangeStretchDown(int notes) override;
    void keyrangeDrag(int notes) override;
    void ksKeyrangeDragStart() override;
    void ksKeyrangeDrag(int notes) override;
    void resetPlayableRangeShift() override;
    void resetKSShift() override;

private:
    void followKeyboardState();
    void follow(QvInstrumentModel& followed);
    /// Updates the keyboard after changes of the instrument. Runs only once for several changes in a row.
    void handleAsyncUpdate() override;
    void showInstrument();
    void show(const KeyboardMarks& marks);

    void onPitchWheelPositionChanged();
    void onModWheelPositionChanged();
    void onPitchBendValueChanged();
    void onModValueChanged();
    int getWheelChannel() const;

    /// Applies `change` to the instrument and updates the keyboard. The engine reloads each patch only once, even if
    /// `change` sets several properties.
    void edit(const std::function<void(QvInstrumentModel&)>& change);
    void editActiveArticulations(const std::function<void(QvArticulationModel&)>& change);
    void fixOverlappingKS(QvInstrumentModel& edited);
    void storeLayout(const QvInstrumentModel& edited);

    QvMidiKeyboardComponent* panel = nullptr;
    QvSamplerModel* model = nullptr;
    std::weak_ptr<QvInstrumentModel> instrument;
    KeyboardMarks shownMarks;
    /// True while the user drags the key switches. The keyboard then marks the keys that play notes in any articulation
    /// or preset, because the key switches must not lie on these keys.
    bool showsAllChildren = false;
    /// The playable range and the range of the key switches, after the last change of the instrument. After the next
    /// change, fixOverlappingKS() compares them with the new ranges to find out in which direction to move overlapping
    /// key switches.
    KeySwitchMoves::Layout layout;
    /// The keys that were playable in any articulation or preset at the last update. An update moves key switches only
    /// if the playable keys have changed.
    std::optional<KeySet> lastAllKeys;
};

} // namespace Sampler
