// The dialog that confirms a content directory's removal, and asks where its content is to go.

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
        /// `deletesContent` is always false: the check box only disables the choice of a target.
        virtual void confirmation(DeleteConfirmationComponent* source, bool confirmed, int index,
                                  const juce::String& moveTarget, bool deletesContent) = 0;

    protected:
        ~Listener() = default;
    };

    DeleteConfirmationComponent();

    void addListener(Listener* listener) { listeners.add(listener); }
    void removeListener(Listener* listener) { listeners.remove(listener); }

    /// For the directory in that row. The first choice is preselected; the check box stays as it was left.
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
