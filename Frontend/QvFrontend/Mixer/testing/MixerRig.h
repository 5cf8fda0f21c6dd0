// For tests: the real editor, and the way to the mixer's strips.

#pragma once

#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/testing/Installing.h"
#include "QvFrontend/Mixer/QvMixerSection.h"
#include "QvFrontend/Mixer/QvMixerView.h"
#include "testing/EditorRig.h"

namespace test
{

struct MixerRig : EditorRig
{
    using EditorRig::EditorRig;
    using Sections = std::vector<Sampler::QvMixerSection*>;

    /// Enters the positions into the library, where a project finds them again.
    Definition install(const std::vector<std::string>& paths) { return installPositions(model, paths); }

    /// Unwraps every instrument.
    void showMixer() { click(find<juce::Button>("Mixer")); }
    Sampler::QvMixerView& getPage() { return findIn<Sampler::QvMixerView>(getEditor()); }

    /// From left to right.
    static Sections getSectionsIn(juce::Component& list)
    {
        auto sections = findAllIn<Sampler::QvMixerSection>(list);
        std::ranges::sort(sections, {}, &juce::Component::getX);
        return sections;
    }

    Sections getSections() { return getSectionsIn(getPage().instrumentsViewport); }
    Sampler::QvMixerItem& getMainStrip(int section = 0) { return getSections().at(section)->mainItem; }
    Sampler::QvMixerItem& getMicStrip(int index, int section = 0)
    {
        return getSections().at(section)->getSubItemAt(index);
    }
    Sampler::QvMixerItem& getRemoteStrip(int index = 0)
    {
        return getSectionsIn(getPage().micRemotesViewport).at(index)->mainItem;
    }

    /// "title" for each position whose strip is on, "(title)" for the others.
    std::string listMicStrips(int section = 0)
    {
        std::string text;
        for (std::size_t index = 0; index < getSections().at(section)->getSubItemsCount(); ++index)
        {
            const auto& strip = getSections()[section]->getSubItemAt(index);
            const auto name = strip.getName().toStdString();
            text += (text.empty() ? "" : " ") + (strip.loadButton.getButtonText() == "ON" ? name : "(" + name + ")");
        }
        return text;
    }

    Sampler::QvInstrumentModel& getInstrument(int index = 0) { return *model.instruments.at(index); }
    Sampler::QvMicPositionModel& getPosition(int index, int instrument = 0)
    {
        return *getInstrument(instrument).micPositions.at(index);
    }
};

} // namespace test
