// "PerformancePage": what a script builds its page with. docs/scripting.md lists the functions.

#pragma once

#include "QvBackend/Scripting/ScriptObject.h"

namespace Sampler
{

class QvPerformancePageView;

/// It lasts as long as a script holds it, which may be longer than its page, and a note section may call it on the
/// audio thread. Without a page every function but "print" answers undefined.
class PerformancePageJAVASCRIPTObject : public juce::DynamicObject
{
public:
    using Function = ScriptFunction<PerformancePageJAVASCRIPTObject>;

    explicit PerformancePageJAVASCRIPTObject(QvPerformancePageView& pageView);

    /// Message thread, before the page ends or shows another instrument.
    void leavePage() { page = nullptr; }
    /// Null after leavePage(), and off the message thread.
    QvPerformancePageView* findPage() const;

private:
    static std::span<const Function> getPageFunctions();
    static std::span<const Function> getWidgetFunctions();
    static std::span<const Function> getInstrumentWidgetFunctions();

    QvPerformancePageView* page;
};

} // namespace Sampler
