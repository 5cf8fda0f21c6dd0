// These functions change the SFZ opcodes of a patch according to the user's settings. They are called in the order in
// which they are declared. If a function adds or removes a region of the patch, it also updates `regions`.

#pragma once

#include "QvBackend/Patch/Rewriting/Region.h"
#include "QvBackend/Patch/Rewriting/Rewriting.h"

namespace Sampler::Rewriting
{

/// Sets `Region::layer` in each region.
void detectLayers(Regions& regions, const QvPatchValues& values);

void addLegato(Regions& regions, const QvPatchValues& values, velmo_sfz_patch& patch, const FeatureFiles& featureFiles);

void fitKeyRange(Regions& regions, const QvPatchValues& values);
void transpose(Regions& regions, const QvPatchValues& values);

/// Disabled layers, the modulation wheel and crossfades all decide at which velocities or wheel positions a layer
/// plays. So this function applies these three settings together.
void placeLayers(Regions& regions, const QvPatchValues& values);
/// Has to be called after placeLayers(). Otherwise, placeLayers() would mistake the velocities of the legato zones for
/// dynamic layers.
void limitToLegatoVelocities(Regions& regions, const QvPatchValues& values);

void setReleases(Regions& regions, const QvPatchValues& values);
void chooseAlternativeRelease(Regions& regions, const QvPatchValues& values);

void removeDisabledRoundRobins(Regions& regions, const QvPatchValues& values);
void borrowNeighborRoundRobins(Regions& regions, const QvPatchValues& values);

void setEnvelope(Regions& regions, const QvPatchValues& values);
void softenLowestLayer(Regions& regions, const QvPatchValues& values);
void addCutOffFilter(Regions& regions, const QvPatchValues& values);
void applyTempoOptions(Regions& regions, const QvPatchValues& values);

/// Has to be called last, because it splits regions, and other functions compare the key ranges of the regions.
void removeExcludedKeys(Regions& regions, const QvPatchValues& values);

} // namespace Sampler::Rewriting
