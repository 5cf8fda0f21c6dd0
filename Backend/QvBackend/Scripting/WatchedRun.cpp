#include "QvBackend/Scripting/WatchedRun.h"

#include <algorithm>
#include <map>

namespace Sampler
{
namespace
{

/// A little less than a section may take at once, since the interpreter has a clock of its own.
constexpr double judgedMilliseconds = 0.99 * TimeBudget::full;

/// What the sections with one cause have taken, in milliseconds.
struct Account
{
    bool isDue() const { return juce::Time::getMillisecondCounterHiRes() - since >= judgedMilliseconds; }

    /// The next ones have waited as long as the former took: without that, it would be more than half.
    bool isOverdrawn() const
    {
        double sum = 0;
        for (const auto& [section, share] : shares)
            sum += share;
        return sum > (juce::Time::getMillisecondCounterHiRes() - since) / 3;
    }

    const WatchedRun::Section& getGreediest() const
    {
        return std::ranges::max_element(shares, {}, [](const auto& entry) { return entry.second; })->first;
    }

    double since = 0;
    double lastCharge = 0;
    std::map<WatchedRun::Section, double> shares;
};

// Each thread has its own, because a test may run sections on two.
thread_local std::map<Cause, Account> accounts;
thread_local const WatchedRun* innermostRun = nullptr;
thread_local double chargedUntil = 0;

/// The time since the last charge goes to this section. Those that have run inside it have paid their own.
void charge(const WatchedRun::Section& section)
{
    auto& account = accounts[currentCause];
    account.lastCharge = juce::Time::getMillisecondCounterHiRes();
    account.shares[section] += account.lastCharge - std::exchange(chargedUntil, account.lastCharge);
}

} // namespace

WatchedRun::WatchedRun(Section ranSection)
    : section(std::move(ranSection)),
      isSetOffBySection(currentCause != outsideCause),
      cause(event.getCause()),
      outerRun(innermostRun)
{
    if (outerRun != nullptr)
        charge(outerRun->section);
    innermostRun = this;
    chargedUntil = juce::Time::getMillisecondCounterHiRes();

    std::erase_if(accounts,
                  [](const auto& entry) { return chargedUntil - entry.second.lastCharge > judgedMilliseconds; });
    auto& account = accounts[currentCause];
    if (account.shares.empty() || (account.isDue() && !account.isOverdrawn()))
        account = {.since = event.getStart(), .lastCharge = chargedUntil};
}

WatchedRun::~WatchedRun()
{
    charge(section);
    innermostRun = outerRun;
}

bool WatchedRun::isRunaway() const
{
    charge(section);
    const auto& account = accounts[currentCause];
    return isSetOffBySection && account.isDue() && account.isOverdrawn() && account.getGreediest() == section;
}

} // namespace Sampler
