#include "streaming/velmo_diagnostics.h"

#include "mixer/velmo_mixer.h"

#include <cstring>

namespace
{

bool join(std::initializer_list<const char*> parts, velmo_vector<char>* text)
{
    for (const char* part : parts)
        if (part && !velmo_vector_append_range(text, part, static_cast<uint32_t>(std::strlen(part))))
            return false;
    return velmo_vector_append(text, '\0') != nullptr;
}

} // namespace

void velmo_mixer_invoke_diagnostics_callback(velmo_mixer* mixer, velmo_result code,
                                             std::initializer_list<const char*> parts)
{
    if (!mixer->diagnostics_callback)
        return;
    const auto send = [&](const char* message)
    { mixer->diagnostics_callback(mixer, static_cast<uint32_t>(code), message, mixer->diagnostics_user_data); };
    if (parts.size() == 1)
        return send(*parts.begin());

    velmo_vector<char> message;
    velmo_vector_initialize(&message, &mixer->allocator);
    if (join(parts, &message))
        send(message.data);
    velmo_vector_destroy(&message);
}

void velmo_mixer_report_file_failure(velmo_mixer* mixer, velmo_result code, const char* prefix, const char* path)
{
    velmo_mixer_invoke_diagnostics_callback(mixer, code, {prefix, "\"", path, "\"."});
}
