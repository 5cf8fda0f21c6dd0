// The base class for components that are also their own LookAndFeel.

#pragma once

#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"

namespace Sampler
{

enum class OwnLook
{
    installed,
    /// The widget is drawn with the look of its parent. Its own look is available from getOwnLook(), for example for
    /// the menu or the children of the widget.
    notInstalled,
};

/// Combines a component class `Widget` with a look, so that one class can override the functions of both. Example:
/// `class Row : public SelfStyled<juce::Component>`. The constructor passes its arguments to `Widget`.
///
/// JUCE calls some functions of a look, such as createSliderTextBox(), at the moment when the look is installed. At
/// this moment, the constructor of your class hasn't run yet, so JUCE doesn't call your overrides. If you override such
/// a function, call sendLookAndFeelChange() in your constructor.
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

    // Both base classes have functions with these names. Here, the names mean the functions of the widget. To call
    // those of the look, use getOwnLook().
    using Widget::findColour;
    using Widget::isColourSpecified;
    using Widget::setColour;

    Look& getOwnLook() { return *this; }
};

} // namespace Sampler
