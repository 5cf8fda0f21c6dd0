// The base of every model.

#pragma once

namespace Sampler
{

class Model
{
public:
    virtual ~Model() = default;
};

} // namespace Sampler
