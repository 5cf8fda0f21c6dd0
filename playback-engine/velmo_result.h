// The results of the engine's functions. 0 means success, and all other values are errors. The engine never throws
// exceptions.
#pragma once

#include <cstdint>

using velmo_result = int32_t;

inline constexpr velmo_result velmo_success = 0;
inline constexpr velmo_result velmo_error_unknown = 1;
inline constexpr velmo_result velmo_error_badhandle = 2;
inline constexpr velmo_result velmo_error_incompatibleversion = 3;
inline constexpr velmo_result velmo_error_invalidinput = 4;
inline constexpr velmo_result velmo_error_outofmemory = 5;
inline constexpr velmo_result velmo_error_forbidden = 6;
inline constexpr velmo_result velmo_error_overlap = 7;
inline constexpr velmo_result velmo_error_segmentoutofrange = 8;
inline constexpr velmo_result velmo_error_transitionoptionnotset = 9;
inline constexpr velmo_result velmo_error_transitionpresetnotfound = 10;
inline constexpr velmo_result velmo_error_trackgroupnotfound = 11;
inline constexpr velmo_result velmo_error_trackgroupempty = 12;
inline constexpr velmo_result velmo_error_actionpresetnotfound = 13;
inline constexpr velmo_result velmo_error_actionpresetempty = 14;
inline constexpr velmo_result velmo_error_themenotfound = 15;
inline constexpr velmo_result velmo_error_tracknotfound = 16;
inline constexpr velmo_result velmo_error_levelnotfound = 17;
inline constexpr velmo_result velmo_error_variationnotfound = 18;
inline constexpr velmo_result velmo_error_decodernotfound = 19;
inline constexpr velmo_result velmo_error_effectnotfound = 20;
inline constexpr velmo_result velmo_error_effectinputnotfound = 21;
inline constexpr velmo_result velmo_error_busnotfound = 22;
inline constexpr velmo_result velmo_error_nodecoders = 23;
inline constexpr velmo_result velmo_error_effecterror = 24;
inline constexpr velmo_result velmo_error_cyclic = 25;
inline constexpr velmo_result velmo_error_slotempty = 26;
inline constexpr velmo_result velmo_error_slotnotempty = 27;
inline constexpr velmo_result velmo_error_notaneffectslot = 28;
inline constexpr velmo_result velmo_error_notasendslot = 29;
inline constexpr velmo_result velmo_error_notaneffectsendslot = 30;
inline constexpr velmo_result velmo_error_requiredthememismatch = 31;
inline constexpr velmo_result velmo_error_actionpresetneedsexplicittheme = 32;
inline constexpr velmo_result velmo_error_running = 33;
inline constexpr velmo_result velmo_error_notrunning = 34;
inline constexpr velmo_result velmo_error_nothemes = 35;
inline constexpr velmo_result velmo_error_notastingertrack = 36;
inline constexpr velmo_result velmo_error_invalidfortracktype = 37;
inline constexpr velmo_result velmo_error_invaliddatatype = 38;
inline constexpr velmo_result velmo_error_threading = 39;
inline constexpr velmo_result velmo_error_duplicate = 40;
inline constexpr velmo_result velmo_error_usercancelled = 41;
inline constexpr velmo_result velmo_error_filenotfound = 42;
inline constexpr velmo_result velmo_error_unknownformat = 43;
inline constexpr velmo_result velmo_error_invalidformat = 44;
inline constexpr velmo_result velmo_error_reading = 45;
inline constexpr velmo_result velmo_error_unsupportedchannelmapping = 46;
inline constexpr velmo_result velmo_error_unsupportedsamplerate = 47;
inline constexpr velmo_result velmo_error_unsupportedbitdepth = 48;
inline constexpr velmo_result velmo_error_mustsupportchannelmapping = 49;
inline constexpr velmo_result velmo_error_mustsupportsamplerate = 50;
inline constexpr velmo_result velmo_error_unsupportedcompressionmethod = 51;
inline constexpr velmo_result velmo_error_generatornotfound = 52;
inline constexpr velmo_result velmo_error_invalidforgeneratortype = 53;
inline constexpr velmo_result velmo_error_notalooptrack = 54;
