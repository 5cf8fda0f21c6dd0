// Shows a message on the console page, with all its details and its place in the source code.

#pragma once

#include "QvFrontend/Console/WrappingLabel.h"

namespace Sampler
{

struct ConsoleMessage;

class QvConsoleMessageView : public juce::Component
{
public:
    static constexpr int height = 350;

    QvConsoleMessageView();

    void show(const ConsoleMessage& message, juce::Colour backgroundColour);

    void paint(juce::Graphics& graphics) override { graphics.fillAll(background); }
    void resized() override;

private:
    static constexpr int margin = 5;

    QvLabel severity{"Severity Label"}, title{"Title Label"};
    WrappingLabel body{"Body Label", margin};
    QvLabel timeStamp{"TimeStamp Label"}, sourceFile{"SourceFile Label"}, lineNumber{"LineNumber Label"};
    WrappingLabel details{"Details Label", margin};
    juce::Colour background;
};

} // namespace Sampler
