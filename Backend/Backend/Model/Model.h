// The base class of all models.

#pragma once

namespace Sampler
{

class Model
{
public:
    virtual ~Model() = default;
};

} // namespace Sampler
