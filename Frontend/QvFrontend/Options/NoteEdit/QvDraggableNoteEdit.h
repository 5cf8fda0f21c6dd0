// Shows the name of a note. To change the note, the user drags up or down, or double-clicks and chooses from a menu. No
// page uses this widget at the moment.

#pragma once

#include "Frontend/DraggableComponent.h"
#include "QvFrontend/Options/NoteEdit/ModelValue.h"
#include "QvFrontend/Toolkit/Dialogs/Asking.h"

namespace Sampler
{

/// By dragging, the user can't go above 127, the highest MIDI note. The menu that opens on a double click goes up to
/// 139, because it simply lists all notes for which MIDIUtils::getNoteName() has a name.
class QvDraggableNoteEdit : public DraggableComponent
{
public:
    QvDraggableNoteEdit();

    /// If `newValue` is null, the widget ignores the mouse.
    void setValue(ModelValue<unsigned int>* newValue);

    void resized() override { noteLabel.setBounds(getLocalBounds()); }
    void mouseDoubleClick(const juce::MouseEvent&) override;
    void onDraggedUp() override;
    void onDraggedDown() override;

private:
    void write(unsigned int note);
    void showValue();

    juce::Label noteLabel;
    ModelValue<unsigned int>* value = nullptr;
    Asking noteMenu;
};

} // namespace Sampler
