// The header's search field.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class QvSearchBox : public juce::Component
{
public:
    QvSearchBox();

    std::string getSearchQuery() const { return editor.getText().toStdString(); }

    void paint(juce::Graphics& graphics) override;
    void resized() override;

    juce::TextEditor editor;

private:
    const std::unique_ptr<juce::Drawable> magnifier;
};

} // namespace Sampler
