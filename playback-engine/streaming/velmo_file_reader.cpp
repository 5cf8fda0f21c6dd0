#include "streaming/velmo_file_reader.h"

#include "runtime/velmo_memory.h"

#include <algorithm>
#include <cerrno>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace
{

struct file_reader
{
    int descriptor = -1;
    uint64_t size = 0;
    uint64_t position = 0;
};

file_reader* self(void* instance)
{
    return static_cast<file_reader*>(instance);
}

void* velmo_file_reader_create_instance(const velmo_memory_functions* memory, void*)
{
    return velmo_allocate_zeroed<file_reader>(memory);
}

void velmo_file_reader_close(void* instance)
{
    if (self(instance)->descriptor >= 0)
        close(self(instance)->descriptor);
    *self(instance) = {};
}

bool velmo_file_reader_open(void* instance, const char* path)
{
    velmo_file_reader_close(instance);
    if (!path)
        return false;

    // A patch may contain the path of a named pipe by mistake. Without O_NONBLOCK, opening the pipe would wait until
    // another program writes to it. The flag has no effect on regular files.
    file_reader* reader = self(instance);
    reader->descriptor = open(path, O_RDONLY | O_CLOEXEC | O_NONBLOCK);
    struct stat status;
    if (reader->descriptor < 0 || fstat(reader->descriptor, &status) != 0 || !S_ISREG(status.st_mode))
    {
        velmo_file_reader_close(instance);
        return false;
    }
    reader->size = static_cast<uint64_t>(status.st_size);
    return true;
}

int64_t velmo_file_reader_read(void* instance, void* buffer, int64_t size, uint8_t blocking_allowed)
{
    file_reader* reader = self(instance);
    const int64_t wanted = std::clamp<int64_t>(size, 0, static_cast<int64_t>(reader->size - reader->position));
    if (wanted > 0 && !blocking_allowed)
        return velmo_read_would_block;

    for (int64_t done = 0; done < wanted;)
    {
        const ssize_t count = pread(reader->descriptor, static_cast<char*>(buffer) + done,
                                    static_cast<size_t>(wanted - done), static_cast<off_t>(reader->position) + done);
        if (count > 0)
            done += count;
        else if (count == 0 || errno != EINTR)
            return velmo_read_error;
    }
    reader->position += static_cast<uint64_t>(wanted);
    return wanted;
}

bool velmo_file_reader_seek(void* instance, uint64_t position)
{
    if (position > self(instance)->size)
        return false;
    self(instance)->position = position;
    return true;
}

uint64_t velmo_file_reader_get_size(void* instance)
{
    return self(instance)->size;
}

uint64_t velmo_file_reader_get_position(void* instance)
{
    return self(instance)->position;
}

void velmo_file_reader_free_instance(void* instance, const velmo_memory_functions* memory)
{
    velmo_file_reader_close(instance);
    velmo_deallocate(memory, instance);
}

} // namespace

constinit const velmo_data_reader_functions velmo_file_reader_functions{
    .create_instance = velmo_file_reader_create_instance,
    .open = velmo_file_reader_open,
    .close = velmo_file_reader_close,
    .read = velmo_file_reader_read,
    .seek = velmo_file_reader_seek,
    .get_size = velmo_file_reader_get_size,
    .get_position = velmo_file_reader_get_position,
    .free_instance = velmo_file_reader_free_instance,
};
