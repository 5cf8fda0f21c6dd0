/*
 * Turns drags and menu choices into writes to a ModelValue owned elsewhere, and shows the name of
 * the note. Both paths end in write(), which sets the value and then reads it back for the label.
 * Without a value, the mouse handlers do nothing and the label is empty.
 */
#include "QvFrontend/Options/NoteEdit/QvDraggableNoteEdit.h"

#include "Frontend/RunAndReport.h"
#include "QvBackend/Processing/Midi/MIDIUtils.h"

namespace Sampler
{

QvDraggableNoteEdit::QvDraggableNoteEdit() : DraggableComponent(DragDirection::Vertical)
{
    // Lets drags and double clicks on the label reach this widget.
    noteLabel.setInterceptsMouseClicks(false, false);
    addAndMakeVisible(noteLabel);
}

void QvDraggableNoteEdit::setValue(ModelValue<unsigned int>* newValue)
{
    // An open menu would otherwise write its choice to the new value.
    noteMenu.close();
    value = newValue;
    showValue();
}

void QvDraggableNoteEdit::mouseDoubleClick(const juce::MouseEvent&)
{
    if (value == nullptr)
        return;
    juce::PopupMenu menu;
    // IDs start at 1, because a menu closed without a choice returns 0.
    for (int note = 0; note < MIDIUtils::getNoteNameCount(); ++note)
        menu.addItem(note + 1, MIDIUtils::getNoteName(note), std::cmp_not_equal(note, value->get()));
    noteMenu = showMenu(menu, {},
                        [this](int id)
                        {
                            if (id != 0)
                                write(static_cast<unsigned int>(id - 1));
                        });
}

void QvDraggableNoteEdit::onDraggedUp()
{
    if (value != nullptr && value->get() < 127)
        write(value->get() + 1);
}

void QvDraggableNoteEdit::onDraggedDown()
{
    if (value != nullptr && value->get() > 0)
        write(value->get() - 1);
}

void QvDraggableNoteEdit::write(unsigned int note)
{
    runAndReport([&] { value->set(note); });
    showValue();
}

void QvDraggableNoteEdit::showValue()
{
    noteLabel.setText(value != nullptr ? MIDIUtils::getNoteName(static_cast<int>(value->get())) : "",
                      juce::dontSendNotification);
}

} // namespace Sampler
