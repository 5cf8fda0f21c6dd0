// Connects an on-screen keyboard to the instance: its wheels, its marks and the gestures on its range bar.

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

/// No gesture can be undone. One that finds no instrument, or no active articulation, changes nothing.
class QvMidiKeyboardController : public Controller,
                                 public Undoable,
                                 public QvKeyboardScrollBar::Listener,
                                 private juce::AsyncUpdater
{
public:
    QvMidiKeyboardController(MasterController& masterController, juce::UndoManager& instanceUndoManager);
    ~QvMidiKeyboardController() override;

    /// Both outlive the controller.
    void bind(QvMidiKeyboardComponent& keyboardPanel, QvSamplerModel& samplerModel);
    /// Shows the instrument, which it holds weakly, and plays on its channel.
    void bindBackend(QvInstrumentModel& shownInstrument);
    /// The wheels then send on all channels.
    void unbindBackend();
    /// Takes the marks off the keys and hides the range bar.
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
    /// Once for a burst of notifications.
    void handleAsyncUpdate() override;
    void showInstrument();
    void show(const KeyboardMarks& marks);

    void onPitchWheelPositionChanged();
    void onModWheelPositionChanged();
    void onPitchBendValueChanged();
    void onModValueChanged();
    int getWheelChannel() const;

    /// Makes the change with one redeploy for each patch, and shows the result.
    void edit(const std::function<void(QvInstrumentModel&)>& change);
    void editActiveArticulations(const std::function<void(QvArticulationModel&)>& change);
    void fixOverlappingKS(QvInstrumentModel& edited);
    void storeLayout(const QvInstrumentModel& edited);

    QvMidiKeyboardComponent* panel = nullptr;
    QvSamplerModel* model = nullptr;
    std::weak_ptr<QvInstrumentModel> instrument;
    KeyboardMarks shownMarks;
    /// While the key switches are dragged: they have to keep clear of the keys of every child.
    bool showsAllChildren = false;
    /// As the last change has left it.
    KeySwitchMoves::Layout layout;
    /// The keys of all children at the last update. Only their change moves key switches: looking and playing don't.
    std::optional<KeySet> lastAllKeys;
};

} // namespace Sampler
