// The settings at the root of the instance document, before and behind the selection. They are read after a reset.

#pragma once

#include "QvBackend/Sampler/Document/Schema.h"

namespace Sampler
{

class QvSamplerModel;

extern const Schema<QvSamplerModel> instanceSchema;

/// The renderer's and the preloader's. Reading throws for a value that the engine refuses.
extern const Schema<QvSamplerModel> engineSettingsSchema;

} // namespace Sampler
