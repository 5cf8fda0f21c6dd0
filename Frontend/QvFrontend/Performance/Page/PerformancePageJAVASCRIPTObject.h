// The script object "PerformancePage". The script of an instrument calls its functions to build the performance page.
// docs/scripting.md lists the functions.

#pragma once

#include "QvBackend/Scripting/ScriptObject.h"

namespace Sampler
{

class QvPerformancePageView;

/// A script can keep this object after its page has been closed, or use it on the audio thread while handling a note.
/// In both cases, all functions except `print` return `undefined`.
class PerformancePageJAVASCRIPTObject : public juce::DynamicObject
{
public:
    using Function = ScriptFunction<PerformancePageJAVASCRIPTObject>;

    explicit PerformancePageJAVASCRIPTObject(QvPerformancePageView& pageView);

    /// Call this on the message thread, before the page is destroyed or shows another instrument.
    void leavePage() { page = nullptr; }
    /// Returns null after leavePage(), and on all threads except the message thread.
    QvPerformancePageView* findPage() const;

private:
    static std::span<const Function> getPageFunctions();
    static std::span<const Function> getWidgetFunctions();
    static std::span<const Function> getInstrumentWidgetFunctions();

    QvPerformancePageView* page;
};

} // namespace Sampler
