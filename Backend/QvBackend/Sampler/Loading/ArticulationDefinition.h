// The library's values for an articulation, from its node in a mic-position file. Faults throw as in ApplyValue.h.

#pragma once

#include <string>

namespace Sampler
{

class JSONNode;
class QvArticulationModel;
class QvInstrumentModel;

/// Whether the node stands for two articulations: the plain one and its legato variant.
bool hasLegatoVariant(const JSONNode& node);

/// Fills a new articulation. `id` is the node's own or that of its legato variant.
void applyArticulationDefinition(const JSONNode& node, const std::string& id, const QvInstrumentModel& instrument,
                                 QvArticulationModel& articulation);

/// Fills a new member of a poly-map preset from its zone's node, and leaves it inactive.
void applyMemberDefinition(const JSONNode& node, const QvInstrumentModel& instrument, QvArticulationModel& member);

} // namespace Sampler
