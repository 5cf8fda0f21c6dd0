// Leads an instrument's legato line from one articulation to another, whatever has brought the change: a switch, the
// user, or a poly map.

#pragma once

#include <atomic>

namespace Sampler
{

class QvInstrumentModel;

/// Any thread; nothing allocates.
class LegatoLine
{
public:
    explicit LegatoLine(const QvInstrumentModel& playingInstrument) : instrument(playingInstrument) {}

    /// After each change of what is active. The line can go on there, or go back there to a key that is still down.
    void followActivations();
    /// Just before a note-on that the instrument plays. On a poly map, only now is it certain who will. And since the
    /// last note, patches that were loaded anew or changed their channel may have left the line.
    void followNoteOn(int velocity);
    /// After the controller of the poly maps has moved: the line may go back into another zone before any note is
    /// played there.
    void followController();

private:
    template <typename Predicate>
    bool leadTo(Predicate plays) const;

    const QvInstrumentModel& instrument;
    /// The same articulations play every note until the next switch.
    std::atomic<bool> isSettled{false};
};

} // namespace Sampler
