// The base class of all models. A model contains the data and the behaviour of a part of the player, but nothing that
// is visible.

#pragma once

namespace Sampler
{

class Model
{
public:
    virtual ~Model() = default;
};

} // namespace Sampler
