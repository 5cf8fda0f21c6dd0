#include "SamplerDataReader.h"

#include "SecureFilesystem.h"

#include <new>

namespace Sampler
{
namespace
{

using Filesystem = securefilesystem::StreamingFilesystem;

/// Returns `onFailure` if the operation throws, because the engine can't handle exceptions.
template <typename Result, typename Operation>
Result resultOr(Result onFailure, Operation operation) noexcept
{
    try
    {
        return operation();
    }
    catch (const std::exception&)
    {
        return onFailure;
    }
}

SamplerDataReader& reader(void* instance)
{
    return *static_cast<SamplerDataReader*>(instance);
}

void* createInstanceWrapper(const velmo_memory_functions* memory, void* provider)
{
    void* block = memory->malloc(sizeof(SamplerDataReader), memory->user_data);
    return block ? new (block) SamplerDataReader(*static_cast<SamplerDataReaderProvider*>(provider)) : nullptr;
}

bool openWrapper(void* instance, const char* path)
{
    return resultOr(false, [&] { return reader(instance).open(path ? path : ""); });
}

void closeWrapper(void* instance)
{
    reader(instance).close();
}

int64_t readWrapper(void* instance, void* buffer, int64_t size, uint8_t /*blockingAllowed*/)
{
    return reader(instance).read(buffer, size);
}

bool seekWrapper(void* instance, uint64_t position)
{
    return reader(instance).seek(position);
}

uint64_t getSizeWrapper(void* instance)
{
    return reader(instance).getSize();
}

uint64_t getPostionWrapper(void* instance)
{
    return reader(instance).getPosition();
}

void freeInstanceWrapper(void* instance, const velmo_memory_functions* memory)
{
    if (instance == nullptr)
        return;
    std::destroy_at(&reader(instance));
    memory->free(instance, memory->user_data);
}

} // namespace

SamplerDataReaderProvider::SamplerDataReaderProvider()
    : functions{createInstanceWrapper, openWrapper,       closeWrapper,        readWrapper, seekWrapper,
                getSizeWrapper,        getPostionWrapper, freeInstanceWrapper, this}
{
}

SamplerDataReader::SamplerDataReader(SamplerDataReaderProvider&) {}

bool SamplerDataReader::open(const std::string& path)
{
    close();
    try
    {
        file = Filesystem::OpenFile(path);
        return true;
    }
    catch (const securefilesystem::FileNotFoundError&)
    {
        return false;
    }
}

void SamplerDataReader::close() noexcept
{
    Filesystem::CloseFile(std::exchange(file, nullptr));
}

std::int64_t SamplerDataReader::read(void* buffer, std::int64_t size) noexcept
{
    if (!file || size < 0)
        return velmo_read_error;
    return resultOr(
        velmo_read_error,
        [&] { return static_cast<std::int64_t>(Filesystem::Read(file, buffer, static_cast<std::size_t>(size))); });
}

bool SamplerDataReader::seek(std::uint64_t position) noexcept
{
    return file && Filesystem::Seek(file, position);
}

std::uint64_t SamplerDataReader::getSize() const noexcept
{
    return file ? Filesystem::GetSize(file) : 0;
}

std::uint64_t SamplerDataReader::getPosition() const noexcept
{
    return file ? Filesystem::GetPosition(file) : 0;
}

std::shared_ptr<const SamplerDataReader::ArchiveIndex> SamplerDataReader::getArchiveIndex(const std::string& path)
{
    return resultOr(std::make_shared<const ArchiveIndex>(), [&] { return Filesystem::GetArchiveIndex(path); });
}

} // namespace Sampler
