/*
 * Keeps the poly-map circle and the shown instrument in step, in both directions. Changes in the
 * instrument go to the circle without notifications, so they don't come back as user input.
 * Buttons and sliders act on the instrument or the engine at once, but dragged zone boundaries
 * wait in movedStarts, and reported notes wait in a queue. timerCallback() handles both: it first
 * writes the boundaries under the MIDI mutex and then shows the notes. bind() must come before
 * bindBackend(), which uses the model and the circle.
 */
#include "QvFrontend/Performance/PolyMap/QvPolyMapController.h"

#include "ExtendedEngine.h"
#include "QvBackend/Instrument/Midi/ChannelEvent.h"
#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvBackend/Processing/Midi/SentTranspositions.h"
#include "QvBackend/QvColorPalette.h"
#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvBackend/Sampler/Rendering/QvRendererModel.h"
#include "QvFrontend/Performance/PolyMap/ZoneLayout.h"

namespace Sampler
{
namespace
{

using Self = QvPolyMapController;
using Tracking = QvPolyMapTrackingType;

constexpr int tickMilliseconds = 50;

// Read in both directions: bind() finds the type for a clicked button, and
// onPolyMapTrackingTypeChanged() finds the button for a type.
constexpr std::pair<SwitchButton QvPolyMapView::*, Tracking> trackingButtons[] = {
    {&QvPolyMapView::velocityButton, Tracking::VELOCITY},
    {&QvPolyMapView::ccButton, Tracking::CC},
    {&QvPolyMapView::intervalButton, Tracking::INTERVAL},
    {&QvPolyMapView::speedButton, Tracking::SPEED},
};

/// Returns the articulations that belong to the poly map, sorted by the indices of their zones.
std::vector<QvInstrumentModel::ArticulationPtr> listMembersOnAxis(const QvInstrumentModel& instrument)
{
    // Read each index only once, because a key switch may change the indices at the same time.
    std::multimap<int, QvInstrumentModel::ArticulationPtr> byIndex;
    // The multimap keeps articulations that have the same index, in the order of the snapshot. A
    // map would drop all but one of them.
    for (const auto& articulation : instrument.articulations.snapshot())
        if (articulation->isInPolyMap.get())
            byIndex.emplace(articulation->polyMapZoneRange.get().index, articulation);

    std::vector<QvInstrumentModel::ArticulationPtr> members;
    for (const auto& [index, member] : byIndex)
        members.push_back(member);
    // Elsewhere in this class, a zone index means the position in this list and not the stored
    // index. Members with the indices 0, 2 and 5 are the zones 0, 1 and 2.
    return members;
}

// A MIDI message needs a channel from 1 to 16, but the setting of the instrument may lie outside,
// so 0 becomes 1.
int getSendingChannel(const QvInstrumentModel& instrument)
{
    return std::clamp(instrument.midiChannel.get(), 1, 16);
}

/// After a long silence, the renderer stops calling the engine until MIDI arrives. An empty MIDI buffer is enough to
/// make it continue.
void wakeUp(QvRendererModel& renderer)
{
    const ScopedAsyncTriggering asAudioThread;
    renderer.processMIDI(juce::MidiBuffer());
}

} // namespace

QvPolyMapController::QvPolyMapController(juce::String circleName, MasterController& masterController,
                                         juce::UndoManager& instanceUndoManager)
    : Controller(masterController), Undoable(instanceUndoManager), name(std::move(circleName))
{
}

QvPolyMapController::~QvPolyMapController()
{
    // bind() sets the circle and the model together, so without a circle there is no model to
    // unregister from either.
    if (circle == nullptr)
        return;
    model->getRenderer().getMidiKeyboardState().removeListener(this);
    circle->removeListener(this);
}

void QvPolyMapController::bind(QvPolyMapView& polyMapView, QvSamplerModel& samplerModel)
{
    circle = &polyMapView;
    model = &samplerModel;
    addComponentChangeListener(circle->dynamicsSlider, createComponentListener(this, &Self::onModValueChanged));
    addComponentChangeListener(circle->crossfadeButton,
                               createComponentListener(this, &Self::onPolyMapPerformanceModeXFadeButton));
    addComponentChangeListener(circle->visualizer,
                               createComponentListener(this, &Self::onPolyMapVisualizerSliderDragged));
    // A click leaves its own button on, even if it was on before. The other buttons go off in
    // onPolyMapTrackingTypeChanged(), when the instrument reports its new type.
    for (const auto& entry : trackingButtons)
        addComponentChangeListener(circle->*entry.first,
                                   [this, entry]
                                   {
                                       (circle->*entry.first).setToggleState(true, juce::dontSendNotification);
                                       if (const auto shown = instrument.lock())
                                           shown->polyMapTrackingType.set(entry.second);
                                   });
    circle->addListener(this);

    // This timer stops while the circle is hidden. During this time, the refresh timer of the editor calls
    // timerCallback(), so that the circle still knows which notes are held.
    ticking.emplace(*circle, *this, tickMilliseconds);
    addRefreshListener(
        [this]
        {
            if (!isTimerRunning())
                timerCallback();
        });
}

void QvPolyMapController::bindBackend(QvInstrumentModel& shownInstrument)
{
    // Otherwise the handlers for the instrument shown before would keep calling this controller.
    removeModelListeners();
    instrument = shownInstrument.weak_from_this();
    addModelChangeHandler(shownInstrument.switchMode, &Self::onArticulationSwitchModeChanged, false);
    addModelChangeHandler(shownInstrument.polyMapPerformanceValue, &Self::onPerformanceValueChanged, true);
    addModelChangeHandler(shownInstrument.modWheelValue, &Self::onDynamicValueChanged, true);
    addModelChangeHandler(shownInstrument.polyMapPerformanceMode, &Self::onPolyMapPerformanceModeChanged, true);
    addModelChangeHandler(shownInstrument.polyMapTrackingType, &Self::onPolyMapTrackingTypeChanged, true);
    addModelChangeHandler(shownInstrument.activationsListeners, &Self::onArticulationSwitchModeChanged, true);

    model->getRenderer().getMidiKeyboardState().addListener(this);
}

void QvPolyMapController::timerCallback()
{
    runAndReport([this] { writeMovedStarts(); });
    showQueuedNotes();
}

void QvPolyMapController::updateCircle()
{
    // The keys are positions in the list of members. This list is about to be read again, and a
    // position may then belong to another articulation.
    movedStarts.clear();
    const auto shown = instrument.lock();
    if (!shown)
        return circle->resetPolyMap();

    juce::Array<QvPolyMapView::PolyMapZoneInfo> zones;
    for (const auto& member : listMembersOnAxis(*shown))
        zones.add({member->title.get(), member->polyMapZoneRange.get().from});
    // Without members, the circle isn't given an empty list but keeps the zones it has.
    if (!zones.isEmpty())
        circle->setArticulationInfo(zones);
    // The cast turns a negative index into a very large one, so this single comparison rejects
    // both ends. The circle then keeps its colour.
    if (const auto index = static_cast<std::size_t>(shown->color.get()); index < QvColorPalette::colours.size())
        circle->setInstrumentColour(juce::Colour(QvColorPalette::colours[index]));
}

// Handles both a new switch mode and a report from activationsListeners. In modes other than POLY,
// the circle isn't touched.
void QvPolyMapController::onArticulationSwitchModeChanged()
{
    if (const auto shown = instrument.lock(); shown && shown->switchMode.equals(QvArticulationSwitchMode::POLY))
        updateCircle();
}

void QvPolyMapController::onPerformanceValueChanged()
{
    // Converts a 14-bit value to the 7 bits of the slider: 8192 gives 64 and 16383 gives 127. A
    // notification here would call onPolyMapVisualizerSliderDragged(), which would send the value
    // to the instrument again.
    if (const auto shown = instrument.lock())
        circle->visualizer.setValue((shown->polyMapPerformanceValue.get() / 128) & 0x7f, juce::dontSendNotification);
}

void QvPolyMapController::onDynamicValueChanged()
{
    // No notification, because onModValueChanged() would send the value back to the engine.
    if (const auto shown = instrument.lock())
        circle->dynamicsSlider.setValue(shown->modWheelValue.get(), juce::dontSendNotification);
}

void QvPolyMapController::onPolyMapPerformanceModeChanged()
{
    if (const auto shown = instrument.lock())
        showCrossfade(shown->polyMapPerformanceMode.equals(QvPolyMapPerformanceMode::XFADE));
}

void QvPolyMapController::showCrossfade(bool isOn)
{
    circle->crossfadeButton.setToggleState(isOn, juce::dontSendNotification);
    circle->crossfadeButton.setButtonText(isOn ? "XFade" : "Switch");
}

void QvPolyMapController::onPolyMapTrackingTypeChanged()
{
    const auto shown = instrument.lock();
    if (!shown)
        return;
    const auto tracking = shown->polyMapTrackingType.get();
    for (const auto& [button, type] : trackingButtons)
        (circle->*button).setToggleState(type == tracking, juce::dontSendNotification);
    // The other two types leave the circle in the mode that it had before.
    if (tracking == Tracking::CC || tracking == Tracking::VELOCITY)
        circle->setMode(tracking == Tracking::CC ? QvPolyMapView::Mode::controller : QvPolyMapView::Mode::velocity);
}

void QvPolyMapController::onPolyMapPerformanceModeXFadeButton()
{
    const bool isOn = circle->crossfadeButton.getToggleState();
    // Changes the text at once, without waiting until the instrument reports the new mode.
    showCrossfade(isOn);
    if (const auto shown = instrument.lock())
        shown->polyMapPerformanceMode.set(isOn ? QvPolyMapPerformanceMode::XFADE : QvPolyMapPerformanceMode::SWITCH);
}

void QvPolyMapController::onPolyMapVisualizerSliderDragged()
{
    const auto shown = instrument.lock();
    if (!shown)
        return;
    // processMIDI() locks the MIDI mutex, and no file may be read while this mutex is locked. If the event needs
    // samples that aren't in memory, ScopedAsyncTriggering makes sure that they are loaded later.
    const ScopedAsyncTriggering asAudioThread;
    SentTranspositions sent;
    shown->processMIDI(juce::MidiMessage::controllerEvent(getSendingChannel(*shown), InstrumentController::polyMap,
                                                          static_cast<int>(circle->visualizer.getValue())),
                       0, sent);
    wakeUp(model->getRenderer());
}

void QvPolyMapController::onModValueChanged()
{
    const auto shown = instrument.lock();
    if (!shown)
        return;
    shown->getEngine().sfzPlayerGeneratorSendMIDIChannelEvent(
        Engine::sfzPlayerName, 0, 0, static_cast<std::uint8_t>(getSendingChannel(*shown)), ChannelEvent::controller,
        InstrumentController::modWheel, static_cast<std::uint8_t>(circle->dynamicsSlider.getValue()));
    // The event went straight to the engine and not through processMIDI() of an instrument. So
    // every instrument, not just the shown one, has to read the controller values from there.
    for (const auto& hearing : model->instruments.snapshot())
        hearing->readControllersFromEngine();
    wakeUp(model->getRenderer());
}

// Only notes the new start, and writeMovedStarts() stores it at the next tick. Several moves of a
// boundary between two ticks therefore lead to one write with the last value.
void QvPolyMapController::onPolyMapZoneFromValueChanged(int zoneIndex, float normalisedFrom)
{
    const auto shown = instrument.lock();
    if (!shown || shown->initLock)
        return;
    const auto members = listMembersOnAxis(*shown);
    const int from = juce::roundToInt(normalisedFrom * polyMapAxisEnd);
    // Dragging a boundary back must also cancel the waiting change. If a zone starts at 40 and is
    // dragged to 50 and back to 40 before the tick, the entry with 50 would otherwise still be
    // written.
    if (zoneIndex < std::ssize(members) && members[zoneIndex]->polyMapZoneRange.get().from != from)
        movedStarts[zoneIndex] = from;
    else
        movedStarts.erase(zoneIndex);
}

void QvPolyMapController::writeMovedStarts()
{
    // Empty the map before the checks, so that changes for an instrument that no longer exists
    // can't reach the next one. The loop below uses the local copy, so it doesn't matter if
    // updateCircle() clears the member meanwhile.
    const auto starts = std::exchange(movedStarts, {});
    const auto shown = instrument.lock();
    if (!shown || starts.empty())
        return;

    // Lock the MIDI mutex, because a key switch can change the same zones on the audio thread. ScopedAsyncTriggering
    // queues the notifications, so that no listener runs while the mutex is locked.
    const ScopedAsyncTriggering asAudioThread;
    // Declared after asAudioThread and so destroyed before it: the mutex is already free when the
    // scope of the asynchronous triggering ends.
    const std::lock_guard lock(model->getMidiMutex());
    // Read the members again under the mutex, because the list may have become shorter since the
    // drag. Positions that no longer exist are skipped.
    const auto members = listMembersOnAxis(*shown);
    for (const auto& [index, from] : starts)
        if (index < std::ssize(members))
        {
            // Change only the start in a copy of the whole range, so that the other fields, such
            // as the index, keep their current values.
            auto zone = members[index]->polyMapZoneRange.get();
            zone.from = from;
            members[index]->polyMapZoneRange.store(zone);
        }
    // Called once after all starts are stored, and still under the mutex.
    shown->updatePolyMap();
}

// Never waits for the reader. If the queue is full, the event is dropped and only the flag
// remembers it. Otherwise the event is copied into its slot before the temporary object from
// write(1) is destroyed, and only this destruction makes the slot visible to showQueuedNotes().
void QvPolyMapController::queue(const NoteEvent& event)
{
    if (noteQueue.getFreeSpace() == 0)
        hasQueueOverflowed = true;
    else
        noteQueue.write(1).forEach([&](int index) { queuedNotes[index] = event; });
}

void QvPolyMapController::showQueuedNotes()
{
    // Events that arrive after this line wait for the next call, so a steady stream of notes can't
    // keep this function busy.
    const int count = noteQueue.getNumReady();
    if (count == 0 && !hasQueueOverflowed)
        return;

    // Show the current controller value first, because it decides which zones the notes highlight. The notification
    // that this value has changed may not have arrived yet.
    onPerformanceValueChanged();
    noteQueue.read(count).forEach([this](int index) { showNote(queuedNotes[index]); });
    // A dropped event may have been a note-off, and its note would stay lit forever. So discard
    // the rest of the queue and release all notes. Reset the flag before emptying the queue: if
    // another event is dropped in between, the flag is set again and the next call handles it.
    if (hasQueueOverflowed.exchange(false))
    {
        noteQueue.read(noteQueue.getNumReady());
        circle->releaseAllNotes();
    }
    // Recolour once for the whole batch and not for each note.
    circle->recolourZones();
}

void QvPolyMapController::showNote(const NoteEvent& event)
{
    const auto shown = instrument.lock();
    if (!shown || !MidiInput{shown->midiChannel.get(), shown->omniMode.get()}.accepts(event.channel))
        return;
    const bool isInRange = containsKey(shown->getKeyRange(), event.note);
    // Velocity arrives as a fraction, so 0.5 becomes 64, and values above 1 are limited to 127. A
    // note-on outside the key range matches neither branch and is ignored.
    if (event.isOn && isInRange)
        circle->setNoteOnVelocity(event.note, std::clamp(juce::roundToInt(event.velocity * 127), 0, 127));
    // Release the note even if it is outside the key range, because a key switch may have changed the range while the
    // note was held.
    else if (!event.isOn && (isInRange || circle->isNoteHeld(event.note)))
        circle->setNoteOff(event.note);
}

} // namespace Sampler
