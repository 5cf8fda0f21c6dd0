// A test fixture that opens the real editor and finds the strips on its mixer page.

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

    /// Imports microphone positions into the library, so that a saved project can find them again.
    Definition install(const std::vector<std::string>& paths) { return installPositions(model, paths); }

    /// Opens the mixer page. The "Mixer" button also expands all instruments, so that the strips of their microphone
    /// positions are visible.
    void showMixer() { click(find<juce::Button>("Mixer")); }
    Sampler::QvMixerView& getPage() { return findIn<Sampler::QvMixerView>(getEditor()); }

    /// Returns the sections from left to right.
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

    /// Returns the titles of the microphone positions. If a position is off, its title is in parentheses.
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
