#include "streaming/velmo_section_reader.h"

#include "runtime/velmo_memory.h"

#include <algorithm>

namespace
{

struct section_reader
{
    velmo_reader base;
    uint64_t offset;
    uint64_t size;
    uint64_t position;
};

section_reader* self(void* instance)
{
    return static_cast<section_reader*>(instance);
}

int64_t velmo_section_reader_read(void* instance, void* buffer, int64_t size, uint8_t blocking_allowed)
{
    section_reader* section = self(instance);
    const int64_t wanted = std::clamp<int64_t>(size, 0, static_cast<int64_t>(section->size - section->position));
    if (wanted == 0)
        return 0;
    const int64_t delivered = section->base.functions->read(section->base.instance, buffer, wanted, blocking_allowed);
    if (delivered < 0)
        return delivered;
    section->position += static_cast<uint64_t>(delivered);
    return delivered == wanted ? delivered : velmo_read_error;
}

bool velmo_section_reader_seek(void* instance, uint64_t position)
{
    section_reader* section = self(instance);
    if (position > section->size || !section->base.functions->seek(section->base.instance, section->offset + position))
        return false;
    section->position = position;
    return true;
}

uint64_t velmo_section_reader_get_size(void* instance)
{
    return self(instance)->size;
}

uint64_t velmo_section_reader_get_position(void* instance)
{
    return self(instance)->position;
}

void velmo_section_reader_free_instance(void* instance, const velmo_memory_functions* memory)
{
    velmo_reader_destroy(&self(instance)->base);
    velmo_deallocate(memory, instance);
}

constexpr velmo_data_reader_functions section_reader_functions{
    .read = velmo_section_reader_read,
    .seek = velmo_section_reader_seek,
    .get_size = velmo_section_reader_get_size,
    .get_position = velmo_section_reader_get_position,
    .free_instance = velmo_section_reader_free_instance,
};

} // namespace

velmo_result velmo_section_reader_wrap(velmo_reader* reader, uint64_t offset, uint64_t size)
{
    const bool is_there = reader->functions->seek(reader->instance, offset);
    auto* section = is_there ? velmo_allocate<section_reader>(reader->memory) : nullptr;
    if (!section)
    {
        velmo_reader_destroy(reader);
        return is_there ? velmo_error_outofmemory : velmo_error_reading;
    }
    *section = {*reader, offset, size};
    *reader = {.functions = &section_reader_functions, .instance = section, .memory = reader->memory};
    return velmo_success;
}
