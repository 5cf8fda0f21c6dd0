// The rewrite passes, in the order in which they run. Each leaves `regions` equal to the regions of the patch.

#pragma once

#include "QvBackend/Patch/Rewriting/Region.h"
#include "QvBackend/Patch/Rewriting/Rewriting.h"

namespace Sampler::Rewriting
{

/// Tells each region its `layer`.
void noteLayers(Regions& regions, const QvPatchValues& values);

void addLegato(Regions& regions, const QvPatchValues& values, velmo_sfz_patch& patch, const FeatureFiles& featureFiles);

void fitKeyRange(Regions& regions, const QvPatchValues& values);
void transpose(Regions& regions, const QvPatchValues& values);

/// Disabled layers, the wheel and the crossfade: all three decide where a layer lies.
void placeLayers(Regions& regions, const QvPatchValues& values);
/// Waits for placeLayers(), which would take the zones' velocities for layers.
void limitToLegatoVelocities(Regions& regions, const QvPatchValues& values);

void setReleases(Regions& regions, const QvPatchValues& values);
void chooseAlternativeRelease(Regions& regions, const QvPatchValues& values);

void leaveOutDisabledRoundRobins(Regions& regions, const QvPatchValues& values);
void borrowNeighborRoundRobins(Regions& regions, const QvPatchValues& values);

void setEnvelope(Regions& regions, const QvPatchValues& values);
void softenLowestLayer(Regions& regions, const QvPatchValues& values);
void addCutOffFilter(Regions& regions, const QvPatchValues& values);
void followTempo(Regions& regions, const QvPatchValues& values);

/// The last, since it splits the key zones that others look at.
void leaveOutExcludedKeys(Regions& regions, const QvPatchValues& values);

} // namespace Sampler::Rewriting
