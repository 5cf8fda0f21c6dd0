#include "streaming/velmo_paths.h"

#include "mixer/velmo_mixer.h"

#include <algorithm>
#include <cstring>

namespace
{

void erase(char* first, const char* last)
{
    std::memmove(first, last, std::strlen(last) + 1);
}

void replace_by_slash(char* text, const char* pattern)
{
    for (char* found = text; (found = std::strstr(found, pattern));)
        erase(found, found + std::strlen(pattern) - 1);
}

void remove_parent_references(char* text)
{
    while (char* dots = std::strstr(text, "/../"))
    {
        char* folder = dots;
        while (folder > text && *--folder != '/')
        {
        }
        erase(folder, dots + 3);
    }
}

void normalize(char* path)
{
    std::replace(path, path + std::strlen(path), '\\', '/');

    char* rest = path + std::strspn(path, "./");
    if (*rest == '\0')
    {
        *path = '\0';
        return;
    }
    // `rest` is the part of the path that is changed below. It begins after any "../" at the beginning of the path. If
    // the next name begins with a dot, as in "../.hidden", strspn() has also skipped this dot. So go back to the last
    // slash.
    while (rest > path && rest[-1] != '/')
        --rest;

    replace_by_slash(rest, "/./");
    remove_parent_references(rest);
    replace_by_slash(rest, "//");
    if (*rest == '/')
        erase(rest, rest + 1);
}

const char* join_and_normalize(std::initializer_list<const char*> parts, velmo_vector<char>* buffer)
{
    velmo_vector_clear(buffer);
    for (const char* part : parts)
        if (!velmo_vector_append_range(buffer, part, static_cast<uint32_t>(std::strlen(part))))
            return nullptr;
    if (!velmo_vector_append(buffer, '\0'))
        return nullptr;
    normalize(buffer->data);
    return buffer->data;
}

} // namespace

const char* velmo_mixer_get_base_path(const velmo_mixer* mixer)
{
    return mixer->base_path.size > 0 ? mixer->base_path.data : nullptr;
}

const char* velmo_mixer_postprocess_path(const char* text, velmo_vector<char>* buffer)
{
    return std::strpbrk(text, "/\\") ? join_and_normalize({text}, buffer) : text;
}

const char* velmo_mixer_resolve_path(const velmo_mixer* mixer, const char* name, velmo_vector<char>* buffer)
{
    const char* base_path = velmo_mixer_get_base_path(mixer);
    if (!base_path || name[0] == '/' || std::strchr(name, ':'))
        return velmo_mixer_postprocess_path(name, buffer);
    return join_and_normalize({base_path, "/", name}, buffer);
}
