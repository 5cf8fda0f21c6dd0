#include "QvFrontend/Toolkit/Dialogs/Asking.h"

#include "Backend/Console/Reporting.h"
#include "Drives.h"
#include "Frontend/RunAndReport.h"
#include "QvFrontend/Toolkit/Dialogs/KeepWindowPosition.h"
#include "QvFrontend/Toolkit/Dialogs/WindowStacking.h"
#include "QvFrontend/Toolkit/Look/ButtonLooks.h"
#include "QvFrontend/Toolkit/Look/SelfStyled.h"
#include "QvFrontend/Toolkit/Widgets/QvLabel.h"

namespace Sampler
{

struct Asking::Pending
{
    ~Pending() { closeWindow(); }

    void closeWindow()
    {
        if (const auto close = std::exchange(closer, nullptr))
            close();
    }

    /// Closes the window. Empty after the window has closed.
    std::function<void()> closer;
};

bool Asking::isOpen() const
{
    return pending != nullptr && pending->closer != nullptr;
}

namespace
{

using ComponentPointer = juce::Component::SafePointer<juce::Component>;

/// Returns a function that the window calls with the user's answer. The returned function closes the window and calls
/// `callback`. It does nothing if the Asking object has been destroyed.
template <typename Result>
auto answering(const std::shared_ptr<Asking::Pending>& pending, std::function<void(Result)> callback)
{
    return [weak = std::weak_ptr(pending), callback = std::move(callback)](Result result)
    {
        // Don't keep a std::shared_ptr here. The Asking object must remain the only owner, so that the Pending object
        // is deleted if the callback destroys the Asking object.
        auto* const waiting = weak.lock().get();
        if (waiting == nullptr)
            return;
        waiting->closeWindow();
        if (callback)
            runAndReport([&] { callback(result); });
    };
}

/// Calls `open`, and returns the modal component that `open` has shown, or null if there is none. This is the only way
/// to get the window of a menu or a file chooser, because JUCE doesn't return it.
ComponentPointer openModal(const std::function<void()>& open)
{
    const auto* const before = juce::Component::getCurrentlyModalComponent();
    open();
    auto* const after = juce::Component::getCurrentlyModalComponent();
    return after != before ? after : nullptr;
}

void closeMenu(const ComponentPointer& menuWindow)
{
    if (menuWindow == nullptr)
        return;
    // JUCE deletes the window of the menu later. By then, the LookAndFeel of the menu may no longer exist, so stop
    // using it now.
    menuWindow->setLookAndFeel(nullptr);
    if (menuWindow->isCurrentlyModal(false))
        menuWindow->keyPressed(juce::KeyPress(juce::KeyPress::escapeKey));
}

/// Call this before you delete JUCE's own file chooser, `window`. Deletes the alert that the file chooser has opened,
/// for example to ask for the name of a new folder. The file chooser doesn't close its alerts itself.
///
/// It isn't enough to hide the alert. JUCE would delete it a moment later, and until then, the alert could still use
/// the deleted file chooser.
void closeAlertOver(const ComponentPointer& window)
{
    for (int index = 1; window != nullptr && index < juce::Component::getNumCurrentlyModalComponents(); ++index)
        if (juce::Component::getCurrentlyModalComponent(index) == window.getComponent())
            if (auto* alert = dynamic_cast<juce::AlertWindow*>(juce::Component::getCurrentlyModalComponent(index - 1)))
                return delete alert;
}

template <typename Type>
Type* findDescendant(juce::Component& parent)
{
    for (auto* child : parent.getChildren())
    {
        auto* const matching = dynamic_cast<Type*>(child);
        if (auto* const found = matching != nullptr ? matching : findDescendant<Type>(*child))
            return found;
    }
    return nullptr;
}

/// Gives the keyboard focus to the name field of JUCE's own file chooser. Otherwise the user would have to click the
/// field before typing.
void focusNameField(juce::Component& window)
{
    auto* const field = findDescendant<juce::TextEditor>(window);
    if (field == nullptr)
        return;
    field->applyFontToAllText(QvLookAndFeel::getQvFont(QvFont::normal));
    field->setColour(juce::TextEditor::highlightedTextColourId, juce::Colours::black);
    field->onEscapeKey = [&window] { window.setVisible(false); };
    // The window may get the keyboard focus later, and then passes it on to its first component. Make sure that this is
    // the name field.
    window.setWantsKeyboardFocus(false);
    for (juce::Component* each = field; each != &window; each = each->getParentComponent())
        each->setExplicitFocusOrder(1);
    field->grabKeyboardFocus();
}

/// After a click on a button, JUCE's own file chooser may ask a question, for example whether to overwrite a file.
/// Makes sure that this question opens in front of the file chooser.
void placeQuestionsOver(juce::FileChooserDialogBox& chooser)
{
    for (auto* child : chooser.getContentComponent()->getChildren())
        if (auto* const button = dynamic_cast<juce::Button*>(child))
            button->onClick = [&chooser, click = button->onClick]
            {
                // If the click has closed the file chooser, openModal() returns the window behind it. Leave that window
                // alone.
                if (const auto question = openModal(click); question != nullptr && chooser.isCurrentlyModal(false))
                {
                    keepWindowPosition(*question);
                    keepOver(*question, chooser);
                }
            };
}

/// Opens an alert in the centre of the window of `opener`. If `opener` is null, uses the window that has the keyboard
/// focus. Without keepOver(), some window managers would open the alert behind this window.
void openAlert(juce::AlertWindow& alert, juce::Component* opener, juce::ModalComponentManager::Callback* callback)
{
    if (auto* const lower = opener != nullptr ? opener->getTopLevelComponent() : findFocusedWindow())
    {
        alert.centreAroundComponent(lower, alert.getWidth(), alert.getHeight());
        keepOver(alert, *lower);
    }
    alert.enterModalState(true, callback);
    keepWindowPosition(alert);
}

/// Returns the file or folder that the file chooser shows first. If the drive of `request.start` doesn't respond, the
/// file chooser starts in the home folder. Otherwise it would have to wait for the drive.
juce::File chooseStart(const FileRequest& request)
{
    if (isDriveThereAtOnce(request.start.getFullPathName().toStdString()))
        return request.start;
    const auto home = juce::File::getSpecialLocation(juce::File::userHomeDirectory);
    return request.kind == FileRequest::Kind::fileToSave ? home.getChildFile(request.start.getFileName()) : home;
}

int getChooserFlags(FileRequest::Kind kind)
{
    using Browser = juce::FileBrowserComponent;
    if (kind == FileRequest::Kind::fileToSave)
        return Browser::saveMode | Browser::canSelectFiles | Browser::warnAboutOverwriting;
    return Browser::openMode |
           (kind == FileRequest::Kind::folder ? Browser::canSelectDirectories : Browser::canSelectFiles);
}

} // namespace

Asking showMenu(juce::PopupMenu menu, const juce::PopupMenu::Options& options, std::function<void(int)> onChosen)
{
    const auto pending = std::make_shared<Asking::Pending>();
    if (const auto window = openModal([&] { menu.showMenuAsync(options, answering(pending, std::move(onChosen))); }))
        pending->closer = [window] { closeMenu(window); };
    return Asking(pending);
}

Asking askQuestion(const Question& question, std::function<void(int)> onAnswered)
{
    auto* const associated = question.associatedComponent;
    auto& look = associated != nullptr ? associated->getLookAndFeel() : juce::LookAndFeel::getDefaultLookAndFeel();
    const auto& answers = question.answers;
    const std::shared_ptr<juce::AlertWindow> alert(look.createAlertWindow(question.title, question.message, answers[0],
                                                                          answers[1], answers[2], question.icon,
                                                                          answers.size(), associated));

    const auto pending = std::make_shared<Asking::Pending>();
    pending->closer = [alert] { alert->setVisible(false); };
    openAlert(*alert, associated, juce::ModalCallbackFunction::create(answering(pending, std::move(onAnswered))));
    return Asking(pending);
}

Asking chooseFile(const FileRequest& request, std::function<void(const juce::File&)> onChosen)
{
    const auto pending = std::make_shared<Asking::Pending>();
    // Don't use the patterns for folders. The desktop's file chooser would accept only folders whose names match a
    // pattern.
    const auto patterns = request.kind == FileRequest::Kind::folder ? juce::String() : request.patterns;
    const auto chooser = std::make_shared<juce::FileChooser>(request.title, chooseStart(request), patterns);
    const auto answer = answering<juce::URL>(
        pending,
        [onChosen = std::move(onChosen)](const juce::URL& chosen)
        {
            if (chosen.isLocalFile())
                onChosen(chosen.getLocalFile());
            else if (!chosen.isEmpty())
                report(ConsoleMessageSeverity::ERROR, "File Chooser", "The chosen file or folder can't be used.",
                       "Its path isn't encoded in UTF-8. Rename the file or folder, or choose another one.");
        });
    const auto onFinished = [answer](const juce::FileChooser& finished) { answer(finished.getURLResult()); };
    auto* const opener = findFocusedWindow();
    const auto window = openModal([&] { chooser->launchAsync(getChooserFlags(request.kind), onFinished); });
    if (auto* const box = dynamic_cast<juce::FileChooserDialogBox*>(window.getComponent()))
    {
        keepWindowPosition(*box);
        if (opener != nullptr)
            keepOver(*box, *opener);
        placeQuestionsOver(*box);
        if (request.kind == FileRequest::Kind::fileToSave)
            focusNameField(*box);
    }
    pending->closer = [chooser, window] { closeAlertOver(window); };
    return Asking(pending);
}

class Progress::Window : public SelfStyled<juce::AlertWindow, QvProgressWindowLookAndFeel>
{
public:
    Window(const juce::String& title, const juce::String& text, std::function<void()> onCancel,
           juce::Component* centreAround)
        : SelfStyled(title, juce::String(), juce::MessageBoxIconType::NoIcon, centreAround),
          status({}, text),
          cancel(std::move(onCancel))
    {
        setEscapeKeyCancels(false);
        addButton("Cancel", 0, juce::KeyPress(juce::KeyPress::escapeKey));
        for (auto* child : getChildren())
            if (auto* button = dynamic_cast<juce::Button*>(child))
                button->onClick = [this] { userTriedToCloseWindow(); };
        status.setQvFont(QvFont::normal);
        status.setColour(juce::Label::textColourId, findColour(textColourId));
        status.setJustificationType(juce::Justification::centred);
        status.setSize(320, 24);
        addCustomComponent(&status);
        addProgressBarComponent(progress);
    }

    /// Removes the label `status` from the alert. The destructor of the base class updates the layout once more, and
    /// would still use the label after its deletion.
    ~Window() override { removeCustomComponent(0); }

    /// Posts a message instead of calling `cancel` directly, because `cancel` may delete this window.
    void userTriedToCloseWindow() override { postCommandMessage(0); }
    void handleCommandMessage(int) override { runAndReport(std::function(cancel)); }

    /// Shows the text of the window. If this text were the alert's own message, each new text could change the size of
    /// the window and move the "Cancel" button.
    QvLabel status;
    double progress = 0;

private:
    const std::function<void()> cancel;
};

Progress::Progress() = default;
Progress::Progress(std::unique_ptr<Window> opened) : window(std::move(opened)) {}
Progress::Progress(Progress&&) = default;
Progress& Progress::operator=(Progress&&) = default;
Progress::~Progress() = default;

void Progress::close()
{
    window.reset();
}

void Progress::setText(const juce::String& text)
{
    if (window != nullptr)
        window->status.setText(text, juce::dontSendNotification);
}

void Progress::setProgress(double fraction)
{
    if (window != nullptr)
        window->progress = fraction;
}

Progress showProgress(const juce::String& title, const juce::String& text, std::function<void()> onCancel,
                      juce::Component* centreAround)
{
    auto window = std::make_unique<Progress::Window>(title, text, std::move(onCancel), centreAround);
    openAlert(*window, centreAround, nullptr);
    return Progress(std::move(window));
}

} // namespace Sampler
