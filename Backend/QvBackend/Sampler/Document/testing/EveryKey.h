// A project document for tests, with the instrument "testtone". It contains every JSON key, in the order in which the
// player writes them, and no number has its default value.

#pragma once

#include "QvBackend/Sampler/QvSamplerModel.h"

namespace test
{

inline std::string makeDocumentWithEveryKey()
{
    const std::string options = R"(
        "tempoSettings": {"canSyncToHost": true, "syncToHost": false, "canLockToBeat": true, "lockToBeat": false,
                          "canAutoTempo": true, "autoTempo": false},
        "mainOptions": {"switchValue": 30, "switchIsRange": false, "purge": false, "canUseReleases": true,
                        "releases": false, "sustainPedalEnabled": false, "definedReleases": false, "xfade": true,
                        "modwheelControl": true, "definedXFade": true, "timestretch": 0.25, "releaseVolume": -1.5,
                        "definedReleaseVolume": -2.5, "canUseAutoSustain": true, "autoSustainEnabled": true},
        "roundRobinOptions": {"neighborRoundRobin": true, "randomRoundRobin": true, "syllableRoundRobin": true,
                              "canUseSyllableRoundRobin": true, "newNoteResets": true, "resetAfterMS": 750,
                              "roundRobins": [{"enabled": false}, {"enabled": true}]},
        "dynamicsOptions": {"niente": true, "softLowLayer": true, "conSordino": false,
                            "conSordinoBands": [{"frequency": 1200, "qFactor": 0.75, "gain": -9}],
                            "cutOffFilter": true, "filterRange": 0.125, "volumeRange": 0.375,
                            "dynamicLayers": [{"title": "mf", "enabled": true, "loudness": -14}]},
        "envelopeOptions": {"adhsrFilterAttack": 7, "adhsrFilterAttackSlope": 0.25, "adhsrFilterRelease": 90,
                            "adhsrFilterReleaseSlope": 0.75},
        "legatoOptions": {"canUseAdaptiveLegato": true, "legato": false, "legatoVolume": -3, "legatoReleaseVolume": -4,
                          "secondLongNoteStartOffset": 120, "legatoReleaseVolumeRange": 5,
                          "zoneTypeFeatures": [{"id": 3, "title": "Slur", "hold": 110, "decay": 650,
                                                "decaySlope": 0.625, "dynamicLayers": [{"loudness": -11}]}],
                          "velocityZones": [{"fromValue": 0}, {"fromValue": 64}],
                          "speedZones": [{"fromValue": 400.5}, {"fromValue": 0}],
                          "zones": [{"velocityZone": 2, "speedZone": 1, "zoneTypeId": 3, "locked": true}]})";

    const auto articulation = [&](const std::string& id, const std::string& active, const std::string& from)
    {
        return R"("id": ")" + id + R"(", "title": "Lüge \"1\"", "enabled": true, "volume": 0.100000001,
            "keyRangeLow": 50, "definedKeyRangeLow": 49, "keyRangeHigh": 70, "tempoSync": false,
            "definedKeyRangeHigh": 71, "keyRangeExclusions": [51, 69], "keyRangeLocked": true, "transposition": -2,
            "softVoiceLimit": 33, "softVoiceFadeOutTime": 125, "active": )" +
               active + R"(, "variationCCValue": 77, "activeVariationIndex": 1, "polyMapFromValue": )" + from +
               R"(, "isInPolyMapValue": true,
            "variations": [{"title": "A", "fromValue": 0}, {"title": "B", "fromValue": 64}],)" +
               options;
    };

    const auto position = [](const std::string& id)
    {
        return R"({"id": ")" + id + R"(", "title": "Mine", "enabled": true, "volume": -4.5, "balance": 20,
            "mute": true, "mutedbysolo": false, "solo": true, "outputBusIndex": 3,
            "micEffects": [
                {"micEffectsId": "hall", "micEffectType": "convolution", "micOutput": 0, "micEffectRoutingId": "echo",
                 "volume": -7, "balance": -10, "micEffectBypassed": true, "micEffectBypassedBySolo": false,
                 "micEffectConvolutionLoadedIRIndex": 2, "micEffectConvolutionDry": 0.5,
                 "micEffectConvolutionDryWet": 1.5, "micEffectConvolutionDryLength": 2.5,
                 "micEffectConvolutionDryPredelay": 3.5, "micEffectConvolutionDryStereoImage": 4.5},
                {"micEffectsId": "echo", "micEffectType": "delay", "micOutput": 1, "micEffectRoutingId": "",
                 "volume": -8, "balance": 10, "micEffectBypassed": false, "micEffectBypassedBySolo": false,
                 "micEffectDelayMix": 5.5, "micEffectDelaySync": false, "micEffectDelaySyncTempo": 6.5,
                 "micEffectDelayLengthInMS": 7.5, "micEffectDelayFeedback": 8.5, "micEffectDelayPingPong": true,
                 "micEffectDelayLoCut": 9.5, "micEffectDelayHiCut": 10.5}],
            "adaptiveLegato": {"amplitudeLoTime": 41, "amplitudeHiTime": 801, "offsetLoTime": 42,
                               "offsetHiTime": 502},
            "inPlace": [{"enabled": false, "volume": -5.5, "balance": 30, "mute": false, "solo": true,
                         "outputBusIndex": 4}]})";
    };

    std::string curve = "127";
    for (int point = 126; point >= 0; --point)
        curve += "," + std::to_string(point);

    return R"({"fileFormatVersion": "1.0", "samplerVersion": ")" + Sampler::QvSamplerModel::getSamplerVersion() +
           R"(", "instanceName": "Strings", "dynamicXFadeCC": 12,
        "velCCXFade": 2, "disableExpressionCC": true, "masterTune": 442.10000000000002, "masterTempo": 96,
        "syncToHost": false,
        "keyswitchOptions": {"ksAreaStartHighInstrument": 12, "ksAreaStartLowInstrument": 100, "ksAltRelease": 11,
                             "ksAutoSustainMute": 10},
        "selectedEntry": {"instrumentIndex": 0, "articulationIndex": 1},
        "renderer": {"prefetchPageCount": 128, "latencyBufferCount": 2, "readerCachePageCount": 512,
                     "readerCachePageSize": 8192, "sampleCachePageCount": 2048,
                     "controllerMappingRules": [
                         {"inController": 5, "outController": 6, "useCustomCurve": false},
                         {"inController": 7, "outController": 8, "useCustomCurve": true, "curve": [)" +
           curve + R"(]}]},
        "preloader": {"preloadTime": 0.5, "lockPreloadedPages": false},
        "instruments": [{
            "id": "testtone", "title": "Mine", "midiChannel": 9, "omniMode": true, "performanceType": "custom",
            "performanceScript": "// a\n// b", "keyRangeLow": 47, "keyRangeHigh": 73, "transposition": 3, "volume": -6,
            "mute": true, "mutedbysolo": false, "solo": true, "switchMode": "POLY", "switchType": "PC_SWITCH",
            "polyMapPerformanceMode": "XFADE", "polyMapTrackingType": "SPEED", "variationCC": 14, "color": 15,
            "ksshift": 16, "syncToHost": true, "lockToBeat": true, "autoTempo": true, "multiplier": 0.5,
            "arrangerActiveState": false, "arrangerLeadVoiceState": true, "arrangerBassVoiceState": true,
            "arrangerVoiceSettingsModified": true, "arrangerLeadVoiceRangeSettings": 0,
            "arrangerBassVoiceRangeSettings": 2, "arrangerRetriggerActive": false, "arrangerInstantChord": 6,
            "micPositions": [)" +
           position("room") + "," + position("close") + R"(],
            "articulations": [{)" +
           articulation("sus", "true", "90") + "}, {" + articulation("stac", "true", "0") + R"(}],
            "polyMapPresets": [{
                "polyMapID": "pm", "title": "Mine", "insertAfterArticIdx": 1, "enabled": true, "active": false,
                "volume": -12, "keyrangelo": 40, "keyrangehi": 80, "syncToHost": true, "transpose": 5,
                "variationCC": 17, "tempoCC": 18, "trackingType": 4, "switchModeXfade": true, "switchValue": 19,
                "polyMapZoneSettings": [
                    {"fromValue": 100, "toValue": 127, "midValue": 113, )" +
           articulation("pmsoft", "false", "100") + R"(},
                    {"fromValue": 0, "toValue": 99, "midValue": 49, )" +
           articulation("pmloud", "false", "0") + "}]}]}]}";
}

} // namespace test
