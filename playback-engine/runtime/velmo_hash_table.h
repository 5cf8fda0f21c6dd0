// A chained hash table of opaque keys and values. Not synchronised; the record may be moved.
//
// A null value reads as absent, so indices are stored as index + 1. The table copies neither keys nor values.
#pragma once

#include "runtime/velmo_memory_pool.h"
#include "velmo_tables.h"

#include <cstdint>

struct HashTableNode;

/// 0 when the two are equal.
using HashTableComparison = int (*)(const void* searched, const void* stored);
using HashTableHash = uint64_t (*)(const void* key);
using HashTableRelease = void (*)(void* key_or_value);

struct HashTable
{
    velmo_memory_functions memory_functions;
    int64_t bucket_count;
    int64_t element_count;
    int64_t node_capacity;
    velmo_memory_pool node_pool;
    HashTableNode** buckets;
    void* node_arena;
    uint32_t node_arena_slots;
    float ideal_ratio;
    float lower_rehash_threshold;
    float upper_rehash_threshold;
    HashTableComparison key_compare;
    HashTableComparison value_compare;
    HashTableHash hash;
    HashTableRelease key_release;
    HashTableRelease value_release;
    bool no_growth_beyond_capacity;
};

/// Keys and values compare as pointers until told otherwise. `capacity` pairs find room in advance.
/// 1 on success, 0 when memory runs out.
[[nodiscard]] int HashTableCreate(HashTable* table, const velmo_memory_functions* memory, int64_t capacity,
                                  bool no_growth_beyond_capacity);

/// Harmless for a zeroed record and after a failed creation.
void HashTableDestroy(HashTable* table);

/// Adds or replaces a pair. 0 on success, -1 when there is no room for a new one.
[[nodiscard]] int HashTablePut(HashTable* table, const void* key, void* value);
void* HashTableGet(const HashTable* table, const void* key);
bool HashTableContainsKey(const HashTable* table, const void* key);
bool HashTableContainsValue(const HashTable* table, const void* value);
void HashTableRemove(HashTable* table, const void* key);
void HashTableRemoveAll(HashTable* table);

/// A count of 0 chooses one for the pairs held. Without memory the table stays as it is.
void HashTableRehash(HashTable* table, int64_t bucket_count);

bool HashTableIsEmpty(const HashTable* table);
int64_t HashTableSize(const HashTable* table);
int64_t HashTableGetNumBuckets(const HashTable* table);

void HashTableSetKeyComparisonFunction(HashTable* table, HashTableComparison compare);
void HashTableSetValueComparisonFunction(HashTable* table, HashTableComparison compare);
void HashTableSetHashFunction(HashTable* table, HashTableHash hash);
void HashTableSetIdealRatio(HashTable* table, float ideal_ratio, float lower_threshold, float upper_threshold);
void HashTableSetDeallocationFunctions(HashTable* table, HashTableRelease key_release, HashTableRelease value_release);

/// Makes an empty table take zero-terminated texts as keys.
void HashTableUseStringKeys(HashTable* table);

uint64_t HashTableStringHashFunction(const void* key);
uint64_t pointerHashFunction(const void* pointer);
int pointercmp(const void* first, const void* second);

/// A small integer as a table's value, and back; an absent key gives 0.
inline void* HashTableValueFromNumber(uint32_t number)
{
    return reinterpret_cast<void*>(uintptr_t{number});
}

inline uint32_t HashTableNumberFromValue(const void* value)
{
    return static_cast<uint32_t>(reinterpret_cast<uintptr_t>(value));
}
