// How an instrument, its microphone positions and its poly-map presets are saved in the project document. When you read
// with these schemas, pass new models, because a property keeps its value if its key is missing.

#pragma once

#include "QvBackend/Sampler/Document/Schema.h"

namespace Sampler
{

class QvAdaptiveLegatoModel;
class QvInstrumentModel;
class QvMicFxModel;
class QvMicPositionModel;
class QvPolyMapPresetModel;

/// Doesn't include articulations, presets and microphone positions. They are restored by other functions, which check
/// first whether their content is available.
extern const Schema<QvInstrumentModel> instrumentSchema;

/// Doesn't include the effects and the adaptive legato, which are saved in the same node. Their schemas follow below.
extern const Schema<QvMicPositionModel> micPositionSchema;
extern const Schema<QvMicFxModel> micEffectSchema;
extern const Schema<QvAdaptiveLegatoModel> adaptiveLegatoSchema;

/// Includes the articulations of the preset and their zones in the poly map. "enabled" and "active" are written but not
/// read, because their values after loading depend on the available content.
extern const Schema<QvPolyMapPresetModel> polyMapPresetSchema;

} // namespace Sampler
