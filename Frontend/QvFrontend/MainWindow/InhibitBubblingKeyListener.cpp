#include "QvFrontend/MainWindow/InhibitBubblingKeyListener.h"

namespace Sampler
{
namespace
{

bool isUserTyping()
{
    for (auto* each = juce::Component::getCurrentlyFocusedComponent(); each != nullptr;
         each = each->getParentComponent())
        if (dynamic_cast<juce::TextEditor*>(each) != nullptr || dynamic_cast<juce::ComboBox*>(each) != nullptr)
            return true;
    return false;
}

} // namespace

bool InhibitBubblingKeyListener::keyPressed(const juce::KeyPress& key, juce::Component*)
{
    return !key.isKeyCode(juce::KeyPress::tabKey) && isUserTyping();
}

bool InhibitBubblingKeyListener::keyStateChanged(bool, juce::Component*)
{
    return isUserTyping();
}

} // namespace Sampler
