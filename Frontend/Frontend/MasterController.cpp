#include "Frontend/MasterController.h"

#include "Backend/Model/AsyncTriggering.h"

#include <boost/signals2/signal.hpp>

namespace Sampler
{

struct MasterController::RefreshSignal : boost::signals2::signal<void()>
{
};

MasterController::MasterController() : refreshSignal(std::make_unique<RefreshSignal>())
{
    startTimer(125);
}

MasterController::~MasterController() = default;

boost::signals2::connection MasterController::addRefreshListener(Callback callback)
{
    return refreshSignal->connect(std::move(callback));
}

void MasterController::removeRefreshListeners()
{
    refreshSignal->disconnect_all_slots();
}

void MasterController::notifyRefreshListeners()
{
    (*refreshSignal)();
}

void MasterController::timerCallback()
{
    try
    {
        notifyRefreshListeners();
        getAsyncHandlerQueue().drain();
        hasLastTickFailed = false;
    }
    catch (...)
    {
        // Reporting each failure would repeat eight times a second.
        if (!std::exchange(hasLastTickFailed, true))
            reportFailure(functionErrorTitle, functionErrorText);
    }
}

} // namespace Sampler
