// Objects that give access to the `MessageProcessor` of the message bus. A `ProcessorOwner` keeps it alive, and a
// `ProcessorHolder` only refers to it.

#pragma once

#include <memory>

namespace Sampler
{

class MessageProcessor;

class IProcessorContainer
{
public:
    virtual ~IProcessorContainer() = default;
    virtual std::weak_ptr<MessageProcessor> getProcessor() const = 0;
};

class ProcessorOwner : public IProcessorContainer
{
public:
    explicit ProcessorOwner(std::shared_ptr<MessageProcessor> owned) : processor(std::move(owned)) {}
    std::weak_ptr<MessageProcessor> getProcessor() const override { return processor; }

private:
    std::shared_ptr<MessageProcessor> processor;
};

class ProcessorHolder : public IProcessorContainer
{
public:
    explicit ProcessorHolder(const IProcessorContainer& container) : processor(container.getProcessor()) {}
    std::weak_ptr<MessageProcessor> getProcessor() const override { return processor; }

private:
    std::weak_ptr<MessageProcessor> processor;
};

} // namespace Sampler
