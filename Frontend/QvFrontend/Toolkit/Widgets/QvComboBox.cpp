#include "QvFrontend/Toolkit/Widgets/QvComboBox.h"

#include "Frontend/RunAndReport.h"
#include "QvFrontend/Toolkit/Widgets/ComboBoxMenu.h"

namespace Sampler
{

QvComboBox::QvComboBox(const juce::String& name) : SelfStyled(name) {}

void QvComboBox::showPopup()
{
    if (onOpening)
        runAndReport(onOpening);
    juce::PopupMenu menu;
    menu.setLookAndFeel(&getOwnLook());
    for (int index = 0; index < getNumItems(); ++index)
    {
        const int id = getItemId(index);
        menu.addItem(id, getItemText(index), isItemEnabled(id), id == getSelectedId());
    }
    if (getNumItems() == 0)
        menu.addItem(1, {}, false);

    openList = showMenu(menu, getComboBoxMenuOptions(*this), [this](int result) { popupMenuFinishedCallback(result); });
}

void QvComboBox::popupMenuFinishedCallback(int result)
{
    hidePopup();
    if (result != 0)
        setSelectedId(result, juce::sendNotificationSync);
}

} // namespace Sampler
