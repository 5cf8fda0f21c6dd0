// Lets a widget read and change a value of a model, without depending on the model's class.

#pragma once

#include "Backend/Messages/MessageSender.h"

#include <functional>

namespace Sampler
{

template <typename T>
class ModelValue : public MessageSender
{
public:
    using MessageSender::MessageSender;

    T get() const { return directAccess ? *storage : getter(); }

    void set(T value)
    {
        if (directAccess)
            *storage = std::move(value);
        else
            setter(std::move(value));
        if (message)
            sendMessage(message);
    }

    std::function<T()> getter;
    std::function<void(T)> setter;
    /// This message is sent after each change. May be null.
    std::shared_ptr<IMessage> message;
    /// If this is true, `storage` is used instead of `getter` and `setter`.
    bool directAccess = false;
    T* storage = nullptr;
};

} // namespace Sampler
