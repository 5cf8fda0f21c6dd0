// A hash table. Its keys and values are pointers. The objects that they point to aren't copied. Not thread-safe. You
// can move the structure to another address.
//
// HashTableValueFromNumber() converts a number to a pointer, so that it can be stored as a value. But a value can't be
// null, because HashTableGet() returns null if a key doesn't exist. So to store an index, which may be 0, add 1 to it.
#pragma once

#include "runtime/velmo_memory_pool.h"
#include "velmo_tables.h"

#include <cstdint>

struct HashTableNode;

/// Returns 0 if both are equal.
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

/// Allocates memory for `capacity` pairs in advance. Keys and values are compared by their addresses, unless another
/// function is set. Returns 1 on success, and 0 if memory runs out.
[[nodiscard]] int HashTableCreate(HashTable* table, const velmo_memory_functions* memory, int64_t capacity,
                                  bool no_growth_beyond_capacity);

/// May also be called if HashTableCreate() has failed, or if the structure only contains zeros.
void HashTableDestroy(HashTable* table);

/// Adds a pair, or replaces the pair with this key. Returns 0 on success, and -1 if there is no room for a new pair.
[[nodiscard]] int HashTablePut(HashTable* table, const void* key, void* value);
void* HashTableGet(const HashTable* table, const void* key);
bool HashTableContainsKey(const HashTable* table, const void* key);
bool HashTableContainsValue(const HashTable* table, const void* value);
void HashTableRemove(HashTable* table, const void* key);
void HashTableRemoveAll(HashTable* table);

/// Changes the number of buckets. If `bucket_count` is 0, chooses a suitable number for the current content. If memory
/// runs out, nothing changes.
void HashTableRehash(HashTable* table, int64_t bucket_count);

bool HashTableIsEmpty(const HashTable* table);
int64_t HashTableSize(const HashTable* table);
int64_t HashTableGetNumBuckets(const HashTable* table);

void HashTableSetKeyComparisonFunction(HashTable* table, HashTableComparison compare);
void HashTableSetValueComparisonFunction(HashTable* table, HashTableComparison compare);
void HashTableSetHashFunction(HashTable* table, HashTableHash hash);
void HashTableSetIdealRatio(HashTable* table, float ideal_ratio, float lower_threshold, float upper_threshold);
void HashTableSetDeallocationFunctions(HashTable* table, HashTableRelease key_release, HashTableRelease value_release);

/// After this call, keys are compared as zero-terminated strings. The table must be empty.
void HashTableUseStringKeys(HashTable* table);

uint64_t HashTableStringHashFunction(const void* key);
uint64_t pointerHashFunction(const void* pointer);
int pointercmp(const void* first, const void* second);

/// These two functions convert a small number to a value for the table, and back. If HashTableGet() hasn't found the
/// key, the number is 0.
inline void* HashTableValueFromNumber(uint32_t number)
{
    return reinterpret_cast<void*>(uintptr_t{number});
}

inline uint32_t HashTableNumberFromValue(const void* value)
{
    return static_cast<uint32_t>(reinterpret_cast<uintptr_t>(value));
}
