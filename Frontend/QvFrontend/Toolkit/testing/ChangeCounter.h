// For tests: counts the notifications of a ValueWidget.

#pragma once

#include "Frontend/QvGenericListener.h"

namespace test
{

struct ChangeCounter : Sampler::QvGenericListener
{
    void genericChangeTriggered(void* widget) override
    {
        source = widget;
        ++count;
    }

    int count = 0;
    void* source = nullptr;
};

} // namespace test
