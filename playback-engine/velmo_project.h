// A mixer's content as one JSON text (docs/engine-project.md), and the ZIP archive that files may be read from.
// As in velmo.h, every function takes the mixer lock.
#pragma once

#include "velmo.h"

#include <cstdint>

/// Elements refer to each other by index, and have no UUIDs.
inline constexpr uint32_t velmo_serialization_flag_indices = 1;

/// Without one, only `velmo_serialization_flag_indices` can be written.
velmo_result velmo_register_uuid_generator(velmo_mixer* mixer, velmo_uuid_generator generator, void* user_data);

/// The text, valid until the next call of this function or the one for an event; null on failure. Unreferenced files
/// are dropped first. Outputs may be null. Errors: badhandle, forbidden (no UUID generator), running, effecterror,
/// outofmemory, and what loading would say of an action preset that no longer fits the project.
[[nodiscard]] const char* velmo_serialize(velmo_mixer* mixer, velmo_result* result, uint32_t flags, uint32_t* length);
/// Replaces all that the mixer holds. It reads the MIDI and SFZ files, but opens no audio file. A refused text leaves
/// the defaults, not what was there before. Length 0 is the text's own; the flags mean nothing yet.
/// Errors: running, invalidinput, outofmemory, and those of adding the elements.
[[nodiscard]] velmo_result velmo_deserialize(velmo_mixer* mixer, const char* text, uint32_t length, uint32_t flags);
/// Errors: as above, filenotfound, reading, unsupportedcompressionmethod.
[[nodiscard]] velmo_result velmo_deserialize_from_file(velmo_mixer* mixer, const char* path, uint32_t flags);

/// `theme_index` is the theme that plays before the event, whose track its stinger is; negative for the event's own.
/// Errors: badhandle, forbidden, unknown (no type of event), invalidinput, the "not found" of what the event names.
[[nodiscard]] const char* velmo_serialize_single_event(velmo_mixer* mixer, const velmo_event* event,
                                                       velmo_result* result, uint32_t flags, int32_t theme_index,
                                                       uint32_t* length);
[[nodiscard]] velmo_result velmo_deserialize_single_event(velmo_mixer* mixer, const char* text, uint32_t length,
                                                          uint32_t flags, int32_t theme_index, velmo_event* event);

/// From now on every file is an uncompressed entry of this archive, named by its resolved path. Null or empty ends
/// that, and so does a failure to open it. Errors: running, forbidden (audio or MIDI files are known), filenotfound,
/// invalidinput (it is empty), unknownformat, unknown (its directory is damaged), reading, outofmemory.
[[nodiscard]] velmo_result velmo_set_archive(velmo_mixer* mixer, const char* path);
/// Null when none is set. The text lives as long as the archive is.
const char* velmo_get_archive_path(velmo_mixer* mixer);
