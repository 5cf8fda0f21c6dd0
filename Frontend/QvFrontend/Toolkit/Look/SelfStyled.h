// The base of every class that is a component and a look at once.

#pragma once

#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"

namespace Sampler
{

enum class OwnLook
{
    installed,
    /// The widget is drawn by the look of its owner, and keeps its own for its menu or its children.
    notInstalled,
};

/// `class Row : public SelfStyled<juce::Component>`. The constructor's arguments go to `Widget`.
///
/// The look is installed before the derived class exists. If that class overrides something that the widget asks only
/// when its look changes, such as createSliderTextBox, its constructor calls sendLookAndFeelChange().
template <typename Widget, typename Look = QvLookAndFeel, OwnLook ownLook = OwnLook::installed>
class SelfStyled : public Widget, public Look
{
public:
    template <typename... Arguments>
    explicit SelfStyled(Arguments&&... arguments) : Widget(std::forward<Arguments>(arguments)...)
    {
        if constexpr (ownLook == OwnLook::installed)
            Widget::setLookAndFeel(&getOwnLook());
    }

    ~SelfStyled() override { Widget::setLookAndFeel(nullptr); }

    // Both bases have these. The look's are reached through getOwnLook().
    using Widget::findColour;
    using Widget::isColourSpecified;
    using Widget::setColour;

    Look& getOwnLook() { return *this; }
};

} // namespace Sampler
