// Which of the alternative recordings of a note one articulation plays, and in which order.

#pragma once

#include "Backend/Model/Model.h"
#include "Backend/Model/Undoable.h"
#include "QvBackend/Articulation/QvMirroredList.h"

namespace Sampler
{

class QvRoundRobinModel : public Model
{
public:
    using Entry = QvPatchRoundRobin;

    explicit QvRoundRobinModel(QvPatchEntries<Entry> patchEntries) : entries(std::move(patchEntries)) {}

    Property<bool> enabled{true, [this](bool value) { pushEnabled(value); }};
    /// For display: the sampler model marks the round robin that is playing.
    Property<bool> active;

    void reset() { enabled.reset(); }
    void push() const { pushEnabled(enabled.get()); }
    void copySettingsTo(QvRoundRobinModel& target) const { target.enabled.set(enabled.get()); }

    void pushEnabled(bool value) const { entries.push(&Entry::enabled, &Entry::setEnabledExt, value); }

private:
    const QvPatchEntries<Entry> entries;
};

/// Message thread.
class QvRoundRobinOptionsModel : public Model, public Undoable
{
public:
    QvRoundRobinOptionsModel(juce::UndoManager& instanceUndoManager, const QvPatchSet& patchSet);

    Property<bool> canUseSyllableRR{false, [this](bool value) { pushCanUseSyllableRR(value); }};
    Property<bool> neighborRR{false, [this](bool value) { pushNeighborRoundRobin(value); }};
    Property<bool> randomRR{false, [this](bool value) { pushRandomRoundRobin(value); }};
    Property<bool> syllableRR{false, [this](bool value) { pushSyllableRoundRobin(value); }};
    Property<bool> newNoteResets{false, [this](bool value) { pushNewNoteResets(value); }};
    Property<float> resetAfterMS{0.0f, [this](float value) { pushResetAfterMS(value); }};

    QvMirroredList<QvRoundRobinModel> roundRobins;

    // These can be undone. False, and nothing is recorded, when the value is the current one.
    bool doSetRandomRoundRobin(bool value) { return performSet(randomRR, value); }
    bool doSetSyllableRoundRobin(bool value) { return performSet(syllableRR, value); }
    bool doSetNewNoteResets(bool value) { return performSet(newNoteResets, value); }
    bool doSetResetAfterMS(float value) { return performSet(resetAfterMS, value); }

    std::shared_ptr<QvRoundRobinModel> addRoundRobin();
    int getEnabledRoundRobinCount() const;

    // These two leave `canUseSyllableRR` out.
    void reset();
    void push() const;

    void copySettingsTo(QvRoundRobinOptionsModel& target) const;

    void pushCanUseSyllableRR(bool value) const;
    void pushNeighborRoundRobin(bool value) const;
    void pushRandomRoundRobin(bool value) const;
    void pushSyllableRoundRobin(bool value) const;
    void pushNewNoteResets(bool value) const;
    void pushResetAfterMS(float value) const;

private:
    const QvPatchSet& patches;
};

} // namespace Sampler
