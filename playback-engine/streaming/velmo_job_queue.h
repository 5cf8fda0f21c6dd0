// The queue of the preloader pool, whose worker threads read audio files in advance. It contains the pages that the
// voices need, and returns the most urgent page first. The caller of these functions must hold the lock of the pool. To
// create an empty queue, fill a `velmo_job_queue` with zeros.
#pragma once

#include "streaming/velmo_page_request.h"

#include <algorithm>

/// The request of a voice, and the missing page that has to be read next for this voice.
struct velmo_job
{
    velmo_page_request request;
    velmo_missing_page need;
};

struct velmo_job_queue
{
    static constexpr uint32_t capacity = 16384;

    /// The first `heap_size` jobs are a heap with the most urgent job at the top. The jobs after the heap have to wait,
    /// because another worker is reading their files at the moment.
    velmo_job jobs[capacity];
    uint32_t heap_size;
    uint32_t size;
};

/// If the queue is full, ignores the job. It isn't lost, because the voice will send its request again.
void velmo_job_queue_add(velmo_job_queue* queue, const velmo_job& job);

/// Removes the most urgent job from the queue, and stores it in `job`. Ignores jobs whose files are being read by
/// another worker. Returns false if there are no other jobs.
[[nodiscard]] bool velmo_job_queue_take(velmo_job_queue* queue, velmo_job* job);

/// Call this when a worker has finished reading `file`, so that the next job for this file can be taken.
void velmo_job_queue_resume_file(velmo_job_queue* queue, const velmo_audio_file* file);

/// Sorts the queue again. Call this after you have changed `jobs` and `size` directly.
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
