// The dialog in which the user types or chooses a directory for content.

#pragma once

#include "QvFrontend/Options/Directories/DirectoryDialog.h"
#include "QvFrontend/Toolkit/Dialogs/Asking.h"
#include "QvFrontend/Toolkit/Widgets/DialogButton.h"
#include "QvFrontend/Toolkit/Widgets/QvLabel.h"

namespace Sampler
{

class AddLibraryComponent : public DirectoryDialog
{
public:
    class Listener
    {
    public:
        /// Called when the user has clicked "OK" or "Cancel". `path` is the text that the user has typed. It isn't
        /// checked, so there may be no directory with this path.
        virtual void addLibrary(AddLibraryComponent* source, bool confirmed, const juce::String& path) = 0;

    protected:
        ~Listener() = default;
    };

    AddLibraryComponent();

    void addListener(Listener* listener) { listeners.add(listener); }
    void removeListener(Listener* listener) { listeners.remove(listener); }

private:
    void answer(bool confirmed) override;
    void browse();

    QvLabel pathLabel{"Directory To Add Label", "C:\\"};
    DialogButton browseButton{"..."};
    Asking folderChooser;
    juce::ListenerList<Listener> listeners;
};

} // namespace Sampler
