// Pauses the mixer, so that its buses can be changed without stopping the notes that are playing.

#include "mixer/velmo_buffer_pool.h"
#include "mixer/velmo_mixer.h"
#include "music/velmo_music_playback.h"
#include "playback/velmo_background_rendering.h"
#include "velmo.h"

#include <utility>

velmo_result velmo_pause(velmo_mixer* mixer, uint32_t* theme)
{
    if (!theme)
        return velmo_error_invalidinput;
    const velmo_lock_guard lock(&mixer->mixer_lock);
    if (!velmo_mixer_is_running(mixer))
        return velmo_error_notrunning;
    // Refuse to pause while tracks are playing or events are waiting. They refer to buses and other elements that could
    // be removed during the pause.
    if (mixer->is_rendering || !velmo_mixer_is_music_idle(mixer) ||
        velmo_background_rendering_state_is_running(mixer->background_rendering))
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
    if (const velmo_result result = velmo_mixer_prepare_themes(mixer))
        return result;
    if (const velmo_result result = velmo_mixer_allocate_buffers(mixer))
        return result;
    mixer->current_theme = static_cast<int32_t>(theme);
    return velmo_success;
}
