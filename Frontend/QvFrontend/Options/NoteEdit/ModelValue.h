// One value of a model, for a widget that knows no model.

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
    /// If there is one, it is sent after every write.
    std::shared_ptr<IMessage> message;
    /// `storage` is used in place of the two functions.
    bool directAccess = false;
    T* storage = nullptr;
};

} // namespace Sampler
