// Writes a container (docs/containers.md): encrypts what it is given under a fresh file key.
#pragma once

#include "ByteSink.h"
#include "Keys.h"
#include "SecureFileErrors.h"

#include <memory>

namespace securefilesystem::container
{

class SecureFileWriteHelper final : public ByteSink
{
public:
    /// Writes the header at once. `output` must outlive the writer; the key is not kept. Throws KeyError, WriteError.
    SecureFileWriteHelper(std::ostream& output, ByteView privateKey);

    /// Completes a container that nobody finished, unless a write has failed. Only `Finish` can tell of an error.
    ~SecureFileWriteHelper() override;

    void Write(const void* bytes, std::size_t length) override;
    void Finish() override;

private:
    struct State;

    StreamSink sink;
    std::unique_ptr<State> state;
};

} // namespace securefilesystem::container
