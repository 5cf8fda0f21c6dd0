// Runs the commands that the user types in the command window of an editor (see QvCommanderWindow).

#pragma once

#include "Frontend/Controller.h"
#include "QvFrontend/Commander/QvCommander.h"
#include "QvFrontend/Commander/QvCommanderHost.h"

namespace Sampler
{

class QvCommanderController : public Controller, public QvCommander, public QvCommanderHost::Listener
{
public:
    explicit QvCommanderController(MasterController& masterController) : Controller(masterController) {}

    /// All three arguments must outlive the controller.
    void bind(QvCommanderHost& host, juce::Component& mainView, QvSamplerModel& samplerModel)
    {
        QvCommander::bind(&mainView, &samplerModel);
        host.addListener(this);
    }

    void execute(const std::string& line, std::ostream& out) override { executeAndReport(line, out); }
    bool completeAnswer(std::ostream& out) override { return QvCommander::completeAnswer(out); }
};

} // namespace Sampler
