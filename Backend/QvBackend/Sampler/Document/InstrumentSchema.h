// An instrument, its microphones and its poly-map presets in the instance document. Each is read into a new model.

#pragma once

#include "QvBackend/Sampler/Document/Schema.h"

namespace Sampler
{

class QvAdaptiveLegatoModel;
class QvInstrumentModel;
class QvMicFxModel;
class QvMicPositionModel;
class QvPolyMapPresetModel;

/// Without the children, which depend on the content at hand.
extern const Schema<QvInstrumentModel> instrumentSchema;

/// Without the effects, which are the instrument's, and without the adaptive legato that follows them.
extern const Schema<QvMicPositionModel> micPositionSchema;
extern const Schema<QvMicFxModel> micEffectSchema;
extern const Schema<QvAdaptiveLegatoModel> adaptiveLegatoSchema;

/// With the members and their zones. "enabled" and "active" are written only, as an articulation's are.
extern const Schema<QvPolyMapPresetModel> polyMapPresetSchema;

} // namespace Sampler
