// The reads that the preloader pool owes the voices, the most urgent first. The pool's lock guards it. A zeroed record
// is an empty queue.
#pragma once

#include "streaming/velmo_page_request.h"

#include <algorithm>

/// A request for which a page is missing.
struct velmo_job
{
    velmo_page_request request;
    velmo_page_need need;
};

struct velmo_job_queue
{
    static constexpr uint32_t capacity = 16384;

    /// A heap up to `heap_size`. The jobs behind it were found to have a worker at their file.
    velmo_job jobs[capacity];
    uint32_t heap_size;
    uint32_t size;
};

/// A full queue drops the job: its voice will ask again.
void velmo_job_queue_add(velmo_job_queue* queue, const velmo_job& job);

/// Takes out the most urgent job whose file has no worker. False when there is none.
[[nodiscard]] bool velmo_job_queue_take(velmo_job_queue* queue, velmo_job* job);

/// A worker has left the file, so the jobs that waited for it may be taken again.
void velmo_job_queue_resume_file(velmo_job_queue* queue, const velmo_audio_file* file);

/// After `jobs` and `size` were changed by hand.
void velmo_job_queue_reorder(velmo_job_queue* queue);

template <typename Predicate>
void velmo_job_queue_remove_if(velmo_job_queue* queue, Predicate selects)
{
    const velmo_job* end = std::remove_if(queue->jobs, queue->jobs + queue->size, selects);
    if (end == queue->jobs + queue->size)
        return;
    queue->size = static_cast<uint32_t>(end - queue->jobs);
    velmo_job_queue_reorder(queue);
}
