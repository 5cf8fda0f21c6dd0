#include "QvFrontend/Toolkit/Widgets/QvComboBox.h"

#include "Frontend/RunAndReport.h"
#include "QvFrontend/Toolkit/Widgets/ComboBoxMenu.h"

namespace Sampler
{

QvComboBox::QvComboBox(const juce::String& name) : SelfStyled(name) {}

QvComboBox::~QvComboBox()
{
    if (isListOpen)
        juce::PopupMenu::dismissAllActiveMenus();
}

void QvComboBox::showPopup()
{
    juce::PopupMenu menu;
    menu.setLookAndFeel(&getOwnLook());
    for (int index = 0; index < getNumItems(); ++index)
    {
        const int id = getItemId(index);
        menu.addItem(id, getItemText(index), isItemEnabled(id), id == getSelectedId());
    }
    if (getNumItems() == 0)
        menu.addItem(1, {}, false);

    isListOpen = true;
    menu.showMenuAsync(getComboBoxMenuOptions(*this),
                       juce::ModalCallbackFunction::forComponent(popupMenuFinishedCallback, this));
}

void QvComboBox::popupMenuFinishedCallback(int result, QvComboBox* box)
{
    if (box == nullptr)
        return;
    box->isListOpen = false;
    box->hidePopup();
    if (result != 0)
        runAndReport([&] { box->setSelectedId(result, juce::sendNotificationSync); });
}

} // namespace Sampler
