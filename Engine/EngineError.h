// Turns the engine's error codes into exceptions. Each code has its own class, which is derived from EngineError.

#pragma once

#include "velmo_result.h"

#include <cstdint>
#include <source_location>
#include <stdexcept>
#include <string>

namespace Sampler
{

/// The message for a failed engine call. It also stores the place in the source code where the message was written.
struct FailureMessage
{
    FailureMessage(const char* text, std::source_location where = std::source_location::current())
        : text(text), where(where)
    {
    }

    const char* text;
    std::source_location where;
};

/// Returns the call stack of the calling thread. Each line contains the arguments with which the program addr2line
/// finds the line of source code.
std::string getStackTrace();

/// A failed engine call. Creating this exception is slow, because it records a stack trace. If you expect a call to
/// fail often, check its error code instead.
class EngineError : public std::runtime_error
{
public:
    enum class Severity
    {
        trace,
        debug,
        info,
        warning,
        error,
        fatal
    };

    EngineError(velmo_result code, std::string codeText, const FailureMessage& message);

    const std::source_location& getPlace() const { return place; }
    velmo_result getCode() const { return code; }
    const std::string& getCodeText() const { return codeText; }
    const std::string& getMessage() const { return message; }

    /// Returns the text of `what()` and the stack trace.
    std::string getDetailedInfo() const;

    /// Writes the detailed information to the log. Errors about a missing or damaged file aren't logged here, because
    /// the code that needs the file reports them.
    void log(Severity severity) const;

protected:
    /// Returns the name and the description of an error code. Throws `std::out_of_range` if the engine doesn't define
    /// the code.
    static std::string describe(velmo_result code);

private:
    std::source_location place;
    velmo_result code;
    std::string codeText;
    std::string message;
    std::string stackTrace;
};

/// The exception for one error code. Its constructor also writes it to the log.
template <velmo_result Code>
class TypedEngineError : public EngineError
{
public:
    explicit TypedEngineError(const FailureMessage& message) : EngineError(Code, describe(Code), message)
    {
        log(Code == velmo_error_outofmemory ? Severity::fatal : Severity::error);
    }
};

using UnknownEngineError = TypedEngineError<velmo_error_unknown>;
using BadHandleEngineError = TypedEngineError<velmo_error_badhandle>;
using IncompatibleVersionEngineError = TypedEngineError<velmo_error_incompatibleversion>;
using InvalidInputEngineError = TypedEngineError<velmo_error_invalidinput>;
using OutOfMemoryEngineError = TypedEngineError<velmo_error_outofmemory>;
using ForbiddenEngineError = TypedEngineError<velmo_error_forbidden>;
using OverlapEngineError = TypedEngineError<velmo_error_overlap>;
using SegmentOutOfRangeEngineError = TypedEngineError<velmo_error_segmentoutofrange>;
using TransitionOptionNotSetEngineError = TypedEngineError<velmo_error_transitionoptionnotset>;
using TransitionPresetNotFoundEngineError = TypedEngineError<velmo_error_transitionpresetnotfound>;
using TrackGroupNotFoundEngineError = TypedEngineError<velmo_error_trackgroupnotfound>;
using TrackGroupEmptyEngineError = TypedEngineError<velmo_error_trackgroupempty>;
using ActionPresetNotFoundEngineError = TypedEngineError<velmo_error_actionpresetnotfound>;
using ActionPresetEmptyEngineError = TypedEngineError<velmo_error_actionpresetempty>;
using ThemeNotFoundEngineError = TypedEngineError<velmo_error_themenotfound>;
using TrackNotFoundEngineError = TypedEngineError<velmo_error_tracknotfound>;
using LevelNotFoundEngineError = TypedEngineError<velmo_error_levelnotfound>;
using VariationNotFoundEngineError = TypedEngineError<velmo_error_variationnotfound>;
using DecoderNotFoundEngineError = TypedEngineError<velmo_error_decodernotfound>;
using EffectNotFoundEngineError = TypedEngineError<velmo_error_effectnotfound>;
using EffectInputNotFoundEngineError = TypedEngineError<velmo_error_effectinputnotfound>;
using BusNotFoundEngineError = TypedEngineError<velmo_error_busnotfound>;
using NoDecodersEngineError = TypedEngineError<velmo_error_nodecoders>;
using EffectEngineError = TypedEngineError<velmo_error_effecterror>;
using CyclicDependencyEngineError = TypedEngineError<velmo_error_cyclic>;
using SlotEmptyEngineError = TypedEngineError<velmo_error_slotempty>;
using SlotNotEmptyEngineError = TypedEngineError<velmo_error_slotnotempty>;
using NotAnEffectSlotEngineError = TypedEngineError<velmo_error_notaneffectslot>;
using NotASendSlotEngineError = TypedEngineError<velmo_error_notasendslot>;
using NotAnEffectSendSlotEngineError = TypedEngineError<velmo_error_notaneffectsendslot>;
using RequiredThemeMismatchEngineError = TypedEngineError<velmo_error_requiredthememismatch>;
using ActionPresetNeedsExplicitThemeEngineError = TypedEngineError<velmo_error_actionpresetneedsexplicittheme>;
using RunningEngineError = TypedEngineError<velmo_error_running>;
using NotRunningEngineError = TypedEngineError<velmo_error_notrunning>;
using NoThemesEngineError = TypedEngineError<velmo_error_nothemes>;
using NotAStingerTrackEngineError = TypedEngineError<velmo_error_notastingertrack>;
using InvalidForTrackTypeEngineError = TypedEngineError<velmo_error_invalidfortracktype>;
using InvalidDataTypeEngineError = TypedEngineError<velmo_error_invaliddatatype>;
using ThreadingEngineError = TypedEngineError<velmo_error_threading>;
using DuplicateEngineError = TypedEngineError<velmo_error_duplicate>;
using UserCancelledEngineError = TypedEngineError<velmo_error_usercancelled>;
using FileNotFoundEngineError = TypedEngineError<velmo_error_filenotfound>;
using UnknownFormatEngineError = TypedEngineError<velmo_error_unknownformat>;
using InvalidFormatEngineError = TypedEngineError<velmo_error_invalidformat>;
using ReadingEngineError = TypedEngineError<velmo_error_reading>;
using UnsupportedChannelMappingEngineError = TypedEngineError<velmo_error_unsupportedchannelmapping>;
using UnsupportedSampleRateEngineError = TypedEngineError<velmo_error_unsupportedsamplerate>;
using UnsupportedBitDepthEngineError = TypedEngineError<velmo_error_unsupportedbitdepth>;
using MustSupportChannelMappingEngineError = TypedEngineError<velmo_error_mustsupportchannelmapping>;
using MustSupportSampleRateEngineError = TypedEngineError<velmo_error_mustsupportsamplerate>;
using UnsupportedCompressionMethodEngineError = TypedEngineError<velmo_error_unsupportedcompressionmethod>;
using GeneratorNotFoundEngineError = TypedEngineError<velmo_error_generatornotfound>;
using InvalidForGeneratorTypeEngineError = TypedEngineError<velmo_error_invalidforgeneratortype>;
using NotALoopTrackEngineError = TypedEngineError<velmo_error_notalooptrack>;

/// Thrown if a patch index doesn't exist. The playback engine has no error code for this.
class PatchNotFoundEngineError : public EngineError
{
public:
    explicit PatchNotFoundEngineError(const FailureMessage& message);
};

/// Throws the exception class that belongs to the code. Throws UnknownEngineError if the engine doesn't define the
/// code.
[[noreturn]] void throwEngineError(velmo_result code, const FailureMessage& message);

/// Can be called on the audio thread: if there is no error, it only makes one comparison.
inline void throwEngineErrorOnFailure(velmo_result code, const FailureMessage& message)
{
    if (code != velmo_success)
        throwEngineError(code, message);
}

} // namespace Sampler
