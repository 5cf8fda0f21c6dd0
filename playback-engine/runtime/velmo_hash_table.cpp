/*
 * Implements a hash table that maps pointers to pointers and resolves collisions with linked
 * chains. Lookup, insertion and removal share one search, which returns the link to a node rather
 * than the node, so that it can be changed in place. Nodes come from a preallocated pool up to the
 * requested capacity, and then from the allocator unless growth is forbidden. Insertion and
 * removal compare the pairs per bucket with two thresholds and rebuild the buckets when one is
 * crossed. The keys and values aren't copied, but optional functions can release them.
 */
#include "runtime/velmo_hash_table.h"

#include "runtime/velmo_memory.h"

#include <algorithm>
#include <cstring>
#include <span>

// A node must fit into a pool slot of node_slot_size bytes. With 64-bit pointers it takes 24 of
// the 32 bytes.
struct HashTableNode
{
    const void* key;
    void* value;
    HashTableNode* next;
};

namespace
{

constexpr int64_t fewest_buckets = 5;
constexpr uint32_t node_slot_size = 32;
constexpr uint32_t spare_node_slots = 32;
// Keeps the size of the arena within 32 bits: (134217695 + 32) * 32 = 4294967264, which is just
// below UINT32_MAX.
constexpr int64_t largest_capacity = UINT32_MAX / node_slot_size - spare_node_slots;

// Expects an odd number and tries odd divisors up to 49 only. Some composites pass, the smallest
// being 53 * 53 = 2809. That only affects how evenly the keys spread.
bool is_probable_prime(int64_t odd_number)
{
    for (int64_t divisor = 3; divisor <= 49 && divisor < odd_number; divisor += 2)
        if (odd_number % divisor == 0)
            return false;
    return true;
}

int64_t ideal_bucket_count(const HashTable* table, int64_t pairs)
{
    // The | 1 makes the count odd, as the prime test requires. For example, 100 pairs at a ratio
    // of 3 give 33. 33 and 35 are rejected, so the result is 37.
    int64_t count = std::max(fewest_buckets, static_cast<int64_t>(static_cast<float>(pairs) / table->ideal_ratio) | 1);
    while (!is_probable_prime(count))
        count += 2;
    return count;
}

float pairs_per_bucket(const HashTable* table)
{
    return static_cast<float>(table->element_count) / static_cast<float>(table->bucket_count);
}

std::span<HashTableNode*> chains_of(const HashTable* table)
{
    return {table->buckets, static_cast<size_t>(table->bucket_count)};
}

HashTableNode** chain_of(const HashTable* table, const void* key)
{
    return &table->buckets[table->hash(key) % static_cast<uint64_t>(table->bucket_count)];
}

/// Returns the address of the pointer to the node with this key. This pointer is null if the table doesn't contain the
/// key.
HashTableNode** find_link(const HashTable* table, const void* key)
{
    // Works with the address of the link, so that remove_node can unlink the first node of a chain
    // in the same way as a later one.
    HashTableNode** link = chain_of(table, key);
    while (*link && table->key_compare(key, (*link)->key) != 0)
        link = &(*link)->next;
    return link;
}

// Inserts at the front of the chain. The element count is left alone, because rehashing also uses
// this function to move existing nodes.
void link_node(HashTable* table, HashTableNode* node)
{
    HashTableNode** chain = chain_of(table, node->key);
    node->next = *chain;
    *chain = node;
}

HashTableNode* allocate_node(HashTable* table)
{
    // Below the capacity, a node comes from the pool, with the allocator as a fallback. If growth
    // is forbidden, a full table gets no node, and a table created with capacity 0 never gets one.
    if (table->element_count < table->node_capacity)
    {
        if (void* block = velmo_memory_pool_malloc(&table->node_pool, node_slot_size))
            return static_cast<HashTableNode*>(block);
    }
    else if (table->no_growth_beyond_capacity)
        return nullptr;
    return velmo_allocate<HashTableNode>(&table->memory_functions);
}

void release(HashTableRelease function, const void* key_or_value)
{
    if (function)
        function(const_cast<void*>(key_or_value));
}

// Afterwards the link points to the next node, which remove_all_nodes relies on to empty a chain.
void remove_node(HashTable* table, HashTableNode** link)
{
    HashTableNode* node = *link;
    release(table->key_release, node->key);
    release(table->value_release, node->value);
    *link = node->next;
    --table->element_count;
    // Pool nodes and allocated nodes can share a chain, so the address decides where the node is
    // returned to.
    if (velmo_memory_pool_contains(&table->node_pool, node))
        velmo_memory_pool_free(&table->node_pool, node);
    else
        velmo_deallocate(&table->memory_functions, node);
}

void remove_all_nodes(HashTable* table)
{
    for (HashTableNode*& chain : chains_of(table))
        while (chain)
            remove_node(table, &chain);
}

// An old pointer is released only if it differs from the new one. Otherwise, storing the same
// pointer again would leave the table with a released key or value.
void replace_pair(const HashTable* table, HashTableNode* node, const void* key, void* value)
{
    if (node->key != key)
        release(table->key_release, node->key);
    if (node->value != value)
        release(table->value_release, node->value);
    node->key = key;
    node->value = value;
}

bool create_node_pool(HashTable* table, int64_t capacity)
{
    if (capacity > largest_capacity)
        return false;
    table->node_arena_slots = static_cast<uint32_t>(capacity) + spare_node_slots;
    const uint32_t bytes = table->node_arena_slots * node_slot_size;
    table->node_arena = velmo_allocate<uint8_t>(&table->memory_functions, bytes);
    if (!table->node_arena)
        return false;
    velmo_memory_pool_initialize(&table->node_pool, table->node_arena, bytes, node_slot_size);
    table->node_capacity = capacity;
    return true;
}

} // namespace

int HashTableCreate(HashTable* table, const velmo_memory_functions* memory, int64_t capacity,
                    bool no_growth_beyond_capacity)
{
    *table = {.memory_functions = *memory,
              .ideal_ratio = 3.0f,
              .lower_rehash_threshold = 0.0f,
              .upper_rehash_threshold = 15.0f,
              .key_compare = pointercmp,
              .value_compare = pointercmp,
              .hash = pointerHashFunction,
              .no_growth_beyond_capacity = no_growth_beyond_capacity};
    if (capacity > 0 && !create_node_pool(table, capacity))
        return 0;

    // Rehashing also creates the first buckets. It returns nothing, so a null pointer afterwards
    // is the sign that the allocation failed.
    HashTableRehash(table, ideal_bucket_count(table, capacity));
    if (table->buckets)
        return 1;
    HashTableDestroy(table);
    return 0;
}

void HashTableDestroy(HashTable* table)
{
    // The nodes must go before the arena, because pool nodes live inside it. There are no buckets
    // if their allocation failed during creation.
    if (table->buckets)
        remove_all_nodes(table);
    velmo_deallocate(&table->memory_functions, table->buckets);
    velmo_deallocate(&table->memory_functions, table->node_arena);
    *table = {};
}

// Returns 0 if the pair was stored or replaced an existing one, and -1 if there was no node for
// it. In that case, the key and the value aren't released.
int HashTablePut(HashTable* table, const void* key, void* value)
{
    if (HashTableNode* existing = *find_link(table, key))
    {
        replace_pair(table, existing, key, value);
        return 0;
    }

    HashTableNode* node = allocate_node(table);
    if (!node)
        return -1;
    *node = {key, value, nullptr};
    link_node(table, node);
    ++table->element_count;

    // An upper threshold that doesn't exceed the ideal ratio turns growth off. By default, 5
    // buckets hold 75 pairs. The 76th gives 15.2 pairs per bucket, and the table grows to 29
    // buckets.
    if (table->upper_rehash_threshold > table->ideal_ratio && pairs_per_bucket(table) > table->upper_rehash_threshold)
        HashTableRehash(table, 0);
    return 0;
}

void* HashTableGet(const HashTable* table, const void* key)
{
    const HashTableNode* node = *find_link(table, key);
    return node ? node->value : nullptr;
}

bool HashTableContainsKey(const HashTable* table, const void* key)
{
    return HashTableGet(table, key) != nullptr;
}

bool HashTableContainsValue(const HashTable* table, const void* value)
{
    for (const HashTableNode* chain : chains_of(table))
        for (const HashTableNode* node = chain; node; node = node->next)
            if (table->value_compare(value, node->value) == 0)
                return true;
    return false;
}

void HashTableRemove(HashTable* table, const void* key)
{
    HashTableNode** link = find_link(table, key);
    if (!*link)
        return;
    remove_node(table, link);
    // The default lower threshold is 0, so the table doesn't shrink unless HashTableSetIdealRatio
    // raises it.
    if (pairs_per_bucket(table) < table->lower_rehash_threshold)
        HashTableRehash(table, 0);
}

void HashTableRemoveAll(HashTable* table)
{
    remove_all_nodes(table);
    HashTableRehash(table, fewest_buckets);
}

// A count of 0 or less picks the ideal count for the current pairs. If the allocation fails, the
// table keeps its old buckets and still works, only with longer chains.
void HashTableRehash(HashTable* table, int64_t bucket_count)
{
    if (bucket_count <= 0)
        bucket_count = ideal_bucket_count(table, table->element_count);
    if (bucket_count == table->bucket_count)
        return;
    auto* buckets = velmo_allocate_zeroed<HashTableNode*>(&table->memory_functions, bucket_count);
    if (!buckets)
        return;

    // The old chains must be captured before the table gets its new buckets, both to walk them and
    // to free them.
    const std::span old_chains = chains_of(table);
    table->buckets = buckets;
    table->bucket_count = bucket_count;
    for (HashTableNode* node : old_chains)
    {
        while (node)
        {
            // link_node overwrites the next pointer, so it must be saved first.
            HashTableNode* next = node->next;
            link_node(table, node);
            node = next;
        }
    }
    velmo_deallocate(&table->memory_functions, old_chains.data());
}

bool HashTableIsEmpty(const HashTable* table)
{
    return table->element_count == 0;
}

int64_t HashTableSize(const HashTable* table)
{
    return table->element_count;
}

int64_t HashTableGetNumBuckets(const HashTable* table)
{
    return table->bucket_count;
}

void HashTableSetKeyComparisonFunction(HashTable* table, HashTableComparison compare)
{
    table->key_compare = compare;
}

void HashTableSetValueComparisonFunction(HashTable* table, HashTableComparison compare)
{
    table->value_compare = compare;
}

// Set this before the first insertion. Nodes that are already stored stay in the chains that the
// old function chose until a rehash moves them.
void HashTableSetHashFunction(HashTable* table, HashTableHash hash)
{
    table->hash = hash;
}

void HashTableSetIdealRatio(HashTable* table, float ideal_ratio, float lower_threshold, float upper_threshold)
{
    table->ideal_ratio = ideal_ratio;
    table->lower_rehash_threshold = lower_threshold;
    table->upper_rehash_threshold = upper_threshold;
}

void HashTableSetDeallocationFunctions(HashTable* table, HashTableRelease key_release, HashTableRelease value_release)
{
    table->key_release = key_release;
    table->value_release = value_release;
}

// The table keeps only the pointers, so the strings must stay alive and unchanged while they are
// keys.
void HashTableUseStringKeys(HashTable* table)
{
    table->key_compare = [](const void* searched, const void* stored)
    { return std::strcmp(static_cast<const char*>(searched), static_cast<const char*>(stored)); };
    table->hash = HashTableStringHashFunction;
}

uint64_t HashTableStringHashFunction(const void* key)
{
    // For the key "a", the result is 5381 * 33 + 97 = 177670. Overflow wraps around, as the type
    // is unsigned.
    uint64_t hash = 5381;
    for (const auto* byte = static_cast<const unsigned char*>(key); *byte != 0; ++byte)
        hash = hash * 33 + *byte;
    return hash;
}

uint64_t pointerHashFunction(const void* pointer)
{
    // Drops the low four bits, which are equal for addresses aligned to 16 bytes. 0x1000 and
    // 0x1010 become 0x100 and 0x101, so they land in neighboring buckets.
    return reinterpret_cast<uintptr_t>(pointer) >> 4;
}

// Only tells equal from different. The result doesn't give an order.
int pointercmp(const void* first, const void* second)
{
    return first == second ? 0 : 1;
}
