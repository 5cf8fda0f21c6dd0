#pragma once

#include "mixer/velmo_hooks.h"

/// What themes, action presets and players answer and do when the mixer's lists change.
extern const velmo_mixer_hooks velmo_playback_hooks;
