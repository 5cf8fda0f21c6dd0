// Writes a container, and encrypts its content with a new file key. docs/containers.md describes the format.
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
    /// Writes the header immediately. `output` must outlive this object, but the key isn't kept. Throws `KeyError` or
    /// `WriteError`.
    SecureFileWriteHelper(std::ostream& output, ByteView privateKey);

    /// Calls Finish() if nobody has called it yet. Ignores errors, because a destructor can't report them. If writing
    /// has failed, the container stays incomplete, and can't be opened.
    ~SecureFileWriteHelper() override;

    void Write(const void* bytes, std::size_t length) override;
    void Finish() override;

private:
    struct State;

    StreamSink sink;
    std::unique_ptr<State> state;
};

} // namespace securefilesystem::container
