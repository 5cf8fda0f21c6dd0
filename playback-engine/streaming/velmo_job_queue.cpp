#include "streaming/velmo_job_queue.h"

#include "streaming/velmo_audio_file.h"

#include <utility>

namespace
{

constexpr auto is_less_urgent = [](const velmo_job& first, const velmo_job& second)
{ return first.need.deadline > second.need.deadline; };

void move_into_heap(velmo_job_queue* queue, uint32_t index)
{
    std::swap(queue->jobs[index], queue->jobs[queue->heap_size]);
    std::push_heap(queue->jobs, queue->jobs + ++queue->heap_size, is_less_urgent);
}

} // namespace

void velmo_job_queue_add(velmo_job_queue* queue, const velmo_job& job)
{
    if (queue->size == queue->capacity)
        return;
    queue->jobs[queue->size] = job;
    move_into_heap(queue, queue->size++);
}

bool velmo_job_queue_take(velmo_job_queue* queue, velmo_job* job)
{
    while (queue->heap_size > 0)
    {
        std::pop_heap(queue->jobs, queue->jobs + queue->heap_size--, is_less_urgent);
        velmo_job& most_urgent = queue->jobs[queue->heap_size];
        if (most_urgent.request.file->has_worker)
            continue;
        *job = std::exchange(most_urgent, queue->jobs[--queue->size]);
        return true;
    }
    return false;
}

void velmo_job_queue_resume_file(velmo_job_queue* queue, const velmo_audio_file* file)
{
    for (uint32_t index = queue->heap_size; index < queue->size; ++index)
        if (queue->jobs[index].request.file == file)
            move_into_heap(queue, index);
}

void velmo_job_queue_reorder(velmo_job_queue* queue)
{
    queue->heap_size = queue->size;
    std::make_heap(queue->jobs, queue->jobs + queue->size, is_less_urgent);
}
