// Changing the buses of a mixer without ending what it plays.

#include "mixer/velmo_buffer_pool.h"
#include "velmo.h"
#include "velmo_internal.h"

#include <utility>

// Touches neither the ramps nor the buffers. The caller has to keep the index in `theme`, because
// `velmo_resume` needs it.
velmo_result velmo_pause(velmo_mixer* mixer, uint32_t* theme)
{
    const velmo_lock_guard lock(&mixer->mixer_lock);
    if (!velmo_mixer_is_running(mixer))
        return velmo_error_notrunning;
    if (mixer->is_rendering)
        return velmo_error_forbidden;
    *theme = static_cast<uint32_t>(std::exchange(mixer->current_theme, -1));
    return velmo_success;
}

velmo_result velmo_resume(velmo_mixer* mixer, uint32_t theme)
{
    const velmo_lock_guard lock(&mixer->mixer_lock);
    if (velmo_mixer_is_running(mixer))
        return velmo_error_running;
    if (theme >= mixer->themes.size)
        return velmo_error_themenotfound;
    // Allocates before `current_theme` is set. If this fails, no theme is current and the mixer
    // still doesn't run.
    if (const velmo_result result = velmo_mixer_allocate_buffers(mixer))
        return result;
    mixer->current_theme = static_cast<int32_t>(theme);
    return velmo_success;
}
