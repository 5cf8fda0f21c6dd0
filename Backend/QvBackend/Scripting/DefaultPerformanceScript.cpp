#include "QvBackend/Scripting/DefaultPerformanceScript.h"

namespace Sampler
{

const char defaultPerformanceScript[] = R"script(
#ON_INIT
    PerformancePage.addButton("SwitchModeMono", "Mono", 1, 1, false, true);
    PerformancePage.addButton("SwitchModePoly", "Poly", 1, 1, false, false);
    PerformancePage.setButtonConnection("SwitchModeMono", true, false, false, false);
    PerformancePage.setButtonConnection("SwitchModePoly", false, true, false, false);
    PerformancePage.setButtonClickingToggleState("SwitchModeMono", true);
    PerformancePage.setButtonClickingToggleState("SwitchModePoly", true);

    PerformancePage.addLabel("SwitchModeTitleLabel", "Switch Mode", 0, false);
    PerformancePage.setLabelJustificationType("SwitchModeTitleLabel", 15);
    PerformancePage.setLabelFont("SwitchModeTitleLabel", 3);
    PerformancePage.setLabelColor("SwitchModeTitleLabel", 4, PerformancePage.getQvColor(1));

    PerformancePage.addArticulationSelector("MonoView", false);
    PerformancePage.addPolyCircle("PolyView", false);
    PerformancePage.setPolyCircleCentrePieceSize("PolyView", 525);
#END_ON

#ON_RESIZED
    /* The switch keeps its place over the views while the page grows from 748 x 621. */
    var width = PerformancePage.getPageBounds()[0];
    var height = PerformancePage.getPageBounds()[1];
    var x = 650 + (width - 748) / 2;
    var y = 51 + (height - 621) * 0.3;

    PerformancePage.setElementBounds("MonoView", 294, y + 61, width - 309, 380);
    PerformancePage.setElementBounds("PolyView", 275, y + 13, width - 278, height - 241);
    PerformancePage.setElementBounds("SwitchModeMono", x, y, 70, 20);
    var monoLeft = PerformancePage.getElementBounds("SwitchModeMono")[0];
    PerformancePage.setElementBounds("SwitchModePoly", monoLeft - 70, y, 70, 20);
    var polyLeft = PerformancePage.getElementBounds("SwitchModePoly")[0];
    PerformancePage.setElementBounds("SwitchModeTitleLabel", polyLeft - 44 - 88, y, 82, 20);

    PerformancePage.setElementToFront("SwitchModeMono", false);
    PerformancePage.setElementToFront("SwitchModePoly", false);
#END_ON

#ON_PAINT
    if (PerformancePage.getElementVisible("SwitchModePoly"))
    {
        var top = 51 + (PerformancePage.getPageBounds()[1] - 621) * 0.3;
        var right = PerformancePage.getElementBounds("SwitchModePoly")[0];
        var left = right - 44;
        PerformancePage.graphicsSetColor(PerformancePage.getQvColor(10));
        PerformancePage.graphicsDrawLine(left, top, left, top + 20, 2.0);
        PerformancePage.graphicsDrawLine(left, top + 10, right, top + 10, 1.0);
    }
#END_ON

#ON_INSTRUMENT_LOAD
    instrumentUpdateFunction();
#END_ON

#ON_INSTRUMENT_UNLOAD
    if (Model.getInstrumentCount() < 2)
    {
        setPerformancePageElementsVisible(false);
        PerformancePage.setElementVisible("PolyView", false);
        PerformancePage.setElementVisible("MonoView", false);
    }
#END_ON

#ON_ARTICULATION_ADDED_REMOVED
    instrumentUpdateFunction();
#END_ON

#ON_ARTICULATION_CHANGED
    var owner = Model.getOwnerInstrumentIdx();
    if (Model.getInstrumentSwitchMode(owner) == 1)
        PerformancePage.setArticulationSelectorSelectedIdx("MonoView", Model.getCurrentSelectedChildrenIDXs(owner)[0]);
#END_ON

#ON_INSTUMENT_SWITCH_MODE_CHANGED
    switchModeFunction();
#END_ON

#ON_INSTRUMENT_COLOR_CHANGED
    var color = Model.getInstrumentColor(Model.getOwnerInstrumentIdx());
    PerformancePage.setArticulationSelectorColor("MonoView", color);
    PerformancePage.setPolyCircleColor("PolyView", color);
#END_ON

#ON_UI("SwitchModeMono")
    Model.setInstrumentSwitchMode(Model.getOwnerInstrumentIdx(), 1);
    PerformancePage.setButtonToggleState("SwitchModeMono", true, false);
    PerformancePage.setButtonToggleState("SwitchModePoly", false, false);
    PerformancePage.setElementVisible("MonoView", true);
    PerformancePage.setElementVisible("PolyView", false);
#END_ON

#ON_UI("SwitchModePoly")
    Model.setInstrumentSwitchMode(Model.getOwnerInstrumentIdx(), 0);
    PerformancePage.setButtonToggleState("SwitchModePoly", true, false);
    PerformancePage.setButtonToggleState("SwitchModeMono", false, false);
    PerformancePage.setElementVisible("PolyView", true);
    PerformancePage.setElementVisible("MonoView", false);
#END_ON

#ON_UI("MonoView")
    var owner = Model.getOwnerInstrumentIdx();
    if (owner > -1)
        Model.setChildActive(owner, PerformancePage.getArticulationSelectorSelectedIdx("MonoView"), true);
#END_ON

#FUNCTION instrumentUpdateFunction()
    var owner = Model.getOwnerInstrumentIdx();
    PerformancePage.clearArticulationSelectorArticulation("MonoView");
    for (var i = 0; i < Model.getChildCount(owner); ++i)
        PerformancePage.addArticulationSelectorArticulation("MonoView", Model.getChildTitle(owner, i),
                                                            Model.getChildKeyswitchNote(owner, i), i);
    switchModeFunction();
    setPerformancePageElementsVisible(true);
#END_FUNCTION

#FUNCTION setPerformancePageElementsVisible(visible)
    PerformancePage.setElementVisible("SwitchModeMono", visible);
    PerformancePage.setElementVisible("SwitchModePoly", visible);
    PerformancePage.setElementVisible("SwitchModeTitleLabel", visible);
#END_FUNCTION

#FUNCTION switchModeFunction()
    var isMono = Model.getInstrumentSwitchMode(Model.getOwnerInstrumentIdx());
    PerformancePage.setButtonToggleState("SwitchModeMono", isMono, false);
    PerformancePage.setButtonToggleState("SwitchModePoly", !isMono, false);
    PerformancePage.setElementVisible("MonoView", isMono);
    PerformancePage.setElementVisible("PolyView", !isMono);
#END_FUNCTION
)script";

} // namespace Sampler
