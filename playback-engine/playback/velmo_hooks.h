#pragma once

#include "mixer/velmo_hooks.h"

/// The callbacks through which themes, action presets and SFZ players react to changes in the mixer.
extern const velmo_mixer_hooks velmo_playback_hooks;
