#include "Lv2Instances.h"

#include <utility>

void Lv2Instances::add(LV2_Handle handle, std::unique_ptr<Lv2Instance> instance)
{
    const std::lock_guard lock(changes);
    Place* place = find(nullptr);
    if (place == nullptr)
    {
        place = new Place{.next = first};
        first = place;
    }
    place->instance = std::move(instance);
    place->handle = handle;
}

std::unique_ptr<Lv2Instance> Lv2Instances::remove(LV2_Handle handle)
{
    const std::lock_guard lock(changes);
    Place* const place = find(handle);
    auto instance = std::move(place->instance);
    place->handle = nullptr;
    return instance;
}

Lv2Instances::Place* Lv2Instances::find(LV2_Handle handle) const
{
    Place* place = first;
    while (place != nullptr && place->handle != handle)
        place = place->next;
    return place;
}
