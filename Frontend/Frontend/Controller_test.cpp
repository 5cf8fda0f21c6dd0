#include "Frontend/Controller.h"

#include "Backend/Exceptions/Error.h"
#include "Backend/Model/Property.h"
#include "Frontend/MasterController.h"

#include <gtest/gtest.h>

using namespace Sampler;

namespace
{

struct Button : juce::TextButton
{
    /// A real click, delivered at once.
    void click()
    {
        setClickingTogglesState(true);
        setToggleState(!getToggleState(), juce::sendNotificationSync);
    }
};

struct PageController : Controller
{
    using Controller::Controller;
    void onChanged() { ++changes; }

    int changes = 0;
};

struct ControllerTest : testing::Test
{
    Controller::Callback record(char event)
    {
        return [this, event] { events += event; };
    }

    juce::ScopedJuceInitialiser_GUI juce;
    std::string events;
    MasterController master;
    std::unique_ptr<PageController> controller = std::make_unique<PageController>(master);
};

} // namespace

TEST_F(ControllerTest, AClickRunsTheLatestChangeCallbackThenSubmit)
{
    Button button;
    controller->addComponentSubmitListener(button, record('s'));
    controller->addComponentChangeListener(button, record('x'));
    controller->addComponentChangeListener(button, record('c'));
    button.click();
    EXPECT_EQ(events, "cs");
}

TEST_F(ControllerTest, ANewWidgetAtAnOldAddressIsBoundAfresh)
{
    std::optional<Button> button(std::in_place);
    controller->addComponentSubmitListener(*button, record('x'));
    button.emplace();
    controller->addComponentChangeListener(*button, record('c'));
    button->click();
    EXPECT_EQ(events, "c");
}

TEST_F(ControllerTest, ACallbackMayDestroyItsControllerWhichLeavesTheWidget)
{
    Button button;
    controller->addComponentChangeListener(button, [this] { controller.reset(); });
    controller->addComponentSubmitListener(button, record('x'));
    button.click();
    button.click();
    EXPECT_EQ(events, "");
}

TEST_F(ControllerTest, OnlyFatalErrorsLeaveADispatch)
{
    Button button;
    bool fatal = false;
    controller->addComponentChangeListener(button, [&] { throw Error("broken", fatal); });
    EXPECT_NO_THROW(button.click());
    fatal = true;
    EXPECT_THROW(controller->buttonClicked(&button), Error);
}

TEST_F(ControllerTest, ModelHandlersEndOnRequestEvenWhenTheModelIsGone)
{
    Property<int> value;
    auto shortLived = std::make_unique<Property<int>>();
    controller->addModelChangeHandler(value, &PageController::onChanged, true);
    controller->addModelHandler(*shortLived, &PageController::onChanged);
    value.set(1);
    controller->removeModelHandler(value, &PageController::onChanged);
    value.set(2);
    shortLived->set(1);
    EXPECT_EQ(controller->changes, 3);

    shortLived.reset();
    controller->addModelHandler(value, &PageController::onChanged);
    controller.reset();
    EXPECT_EQ(value.size(), 0u);
}

TEST_F(ControllerTest, ATickRefreshesThenDeliversAndEndsAtAnException)
{
    bool throws = true;
    controller->addRefreshListener([&] { throws ? throw std::runtime_error("") : record('a')(); });
    controller->addRefreshListener(record('b'));
    getAsyncHandlerQueue().push(StackCallback::of([this] { events += 'q'; }));

    master.timerCallback();
    EXPECT_EQ(events, "");
    throws = false;
    master.timerCallback();
    controller.reset();
    master.timerCallback();
    EXPECT_EQ(events, "abq");
}
