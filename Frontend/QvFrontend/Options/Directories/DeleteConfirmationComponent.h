// The dialog that opens before a content directory is removed. It asks where the content should be moved.

#pragma once

#include "QvFrontend/Options/Directories/DirectoryDialog.h"
#include "QvFrontend/Toolkit/Widgets/QvComboBox.h"

namespace Sampler
{

class DeleteConfirmationComponent : public DirectoryDialog
{
public:
    class Listener
    {
    public:
        /// `deletesContent` is always false, because the player never deletes the content of a removed directory. If
        /// the user ticks the check box for deleting it, this only disables the menu for `moveTarget`.
        virtual void confirmation(DeleteConfirmationComponent* source, bool confirmed, int index,
                                  const juce::String& moveTarget, bool deletesContent) = 0;

    protected:
        ~Listener() = default;
    };

    DeleteConfirmationComponent();

    void addListener(Listener* listener) { listeners.add(listener); }
    void removeListener(Listener* listener) { listeners.remove(listener); }

    /// `index` is the row of the directory that the user wants to remove. `choices` are the directories to which its
    /// content can be moved. The first of them is selected. The check box for deleting the content doesn't change.
    void initialise(int index, const juce::StringArray& choices);

    void paint(juce::Graphics& g) override;

private:
    void answer(bool confirmed) override;

    juce::ToggleButton deleteAllBox;
    QvComboBox moveTargetBox{"moveToDirectoryComboBox"};
    juce::ListenerList<Listener> listeners;
    int rowIndex = -1;
};

} // namespace Sampler
