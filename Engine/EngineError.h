// The engine's result codes as exceptions: one class for each code, all derived from EngineError.

#pragma once

#include "velmo_result.h"

#include <cstdint>
#include <source_location>
#include <stdexcept>
#include <string>

namespace Sampler
{

/// What to say when an engine call fails. Made from a text, it remembers where that text was written.
struct FailureMessage
{
    FailureMessage(const char* text, std::source_location where = std::source_location::current())
        : text(text), where(where)
    {
    }

    const char* text;
    std::source_location where;
};

/// A failed engine call. Making one takes a stack trace, so code that expects failures reads the result code instead.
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

    /// `what()` followed by the stack trace.
    std::string getDetailedInfo() const;

    /// Writes the detailed text to the log. Errors about a file aren't: who asked for it reports them by its name.
    void log(Severity severity) const;

protected:
    /// The name and the description of a code from 1 to 54.
    static std::string describe(velmo_result code);

private:
    std::source_location place;
    velmo_result code;
    std::string codeText;
    std::string message;
    std::string stackTrace;
};

/// The error of one result code. It logs itself when it is made.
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

/// Raised by the bridge itself for a patch index that doesn't exist.
class PatchNotFoundEngineError : public EngineError
{
public:
    explicit PatchNotFoundEngineError(const FailureMessage& message);
};

/// Throws the class of the code; UnknownEngineError for a code that the engine doesn't define.
[[noreturn]] void throwEngineError(velmo_result code, const FailureMessage& message);

/// Success costs one comparison, so this may sit on the audio thread.
inline void throwEngineErrorOnFailure(velmo_result code, const FailureMessage& message)
{
    if (code != velmo_success)
        throwEngineError(code, message);
}

} // namespace Sampler
