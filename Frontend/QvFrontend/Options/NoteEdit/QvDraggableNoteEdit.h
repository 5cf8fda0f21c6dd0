// A note's name, changed by dragging up and down, or from a menu after a double click. No page places it.

#pragma once

#include "Frontend/DraggableComponent.h"
#include "QvFrontend/Options/NoteEdit/ModelValue.h"
#include "QvFrontend/Toolkit/Dialogs/Asking.h"

namespace Sampler
{

/// A drag stops at note 127; the menu has every note that has a name.
class QvDraggableNoteEdit : public DraggableComponent
{
public:
    QvDraggableNoteEdit();

    /// Without a value the edit ignores the mouse.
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
