#define JUCE_GUI_BASICS_INCLUDE_XHEADERS 1
#include "QvFrontend/Toolkit/testing/VirtualDisplay.h"

#include <X11/extensions/XTest.h>
#include <csignal>
#include <fcntl.h>
#include <juce_events/native/juce_linux_EventLoopInternal.h>
#include <set>
#include <sys/prctl.h>
#include <unistd.h>

namespace test::display
{
namespace
{

std::string displayName;
std::set<Button> heldButtons;
std::set<KeyCode> heldKeys;

/// Replaces the forked child process with the X server. When the server accepts connections, it writes its display
/// number to `numberPipe`.
[[noreturn]] void becomeServer(int numberPipe, const char* name, const char* screen, bool withSharedMemory)
{
    prctl(PR_SET_PDEATHSIG, SIGTERM);
    dup2(numberPipe, STDOUT_FILENO);
    dup2(open("/dev/null", O_WRONLY), STDERR_FILENO);
    close_range(3, ~0u, 0);
    execlp("Xvfb", "Xvfb", name, "-displayfd", "1", "-screen", "0", screen, "-noreset", "-nolisten", "tcp",
           "-extension", "GLX", withSharedMemory ? "+extension" : "-extension", "MIT-SHM", nullptr);
    _exit(1);
}

/// Returns false if the server doesn't start, for example because another server already uses this display number.
bool launchServer(const std::string& name, bool withSharedMemory)
{
    const auto screen = std::to_string(width) + "x" + std::to_string(height) + "x24";
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0)
        throw std::runtime_error("Can't create a pipe for Xvfb");
    if (fork() == 0)
        becomeServer(ends[1], name.c_str(), screen.c_str(), withSharedMemory);

    close(ends[1]);
    char last = 0;
    while (last != '\n' && TEMP_FAILURE_RETRY(read(ends[0], &last, 1)) == 1)
        ;
    close(ends[0]);
    return last == '\n';
}

/// Never uses the display :0. Other JUCE programs open their windows there if $DISPLAY isn't set, and these windows
/// would receive the clicks of the tests.
std::string launchServerOnFreeDisplay(bool withSharedMemory)
{
    const int first = 100 + getpid() % 1000;
    for (int number = first; number < first + 100; ++number)
        if (const auto name = ":" + std::to_string(number); launchServer(name, withSharedMemory))
            return name;
    throw std::runtime_error("Xvfb could not be started");
}

/// Makes JUCE use its own file chooser. The desktop's file chooser is a separate program, which tests can't control.
/// JUCE searches $PATH for this program only once, so hide the program during the search.
void preferBuiltInFileChooser()
{
    const std::string path = std::getenv("PATH");
    setenv("PATH", "/nowhere", 1);
    juce::FileChooser::isPlatformDialogAvailable();
    setenv("PATH", path.c_str(), 1);
}

Display* getConnection()
{
    auto* connection = juce::XWindowSystem::getInstance()->getDisplay();
    if (connection == nullptr || displayName != XDisplayString(connection))
        throw std::runtime_error("JUCE has already opened another display. Create the Screen before all components.");
    return connection;
}

KeySym toSymbol(int keyCode)
{
    // For keys without a character, such as the arrow keys, JUCE's key code contains only the lowest byte of the X key
    // symbol. The other byte is always 0xff.
    const bool isCharacter = keyCode >= ' ' && keyCode <= '~';
    return isCharacter ? keyCode : 0xff00 | (keyCode & 0xff);
}

KeyCode findKey(KeySym symbol)
{
    const auto key = XKeysymToKeycode(getConnection(), symbol);
    if (key == 0)
        throw std::runtime_error("The keyboard has no key for symbol " + std::to_string(symbol));
    return key;
}

void setKeyState(KeyCode key, bool isDown)
{
    if (isDown ? heldKeys.insert(key).second : heldKeys.erase(key) > 0)
    {
        XAutoRepeatOff(getConnection());
        XTestFakeKeyEvent(getConnection(), key, isDown, CurrentTime);
    }
}

} // namespace

void start(bool withSharedMemory)
{
    if (!displayName.empty())
        return;
    displayName = launchServerOnFreeDisplay(withSharedMemory);
    setenv("DISPLAY", displayName.c_str(), 1);
    // Ignore errors of the X server, because Xlib's default handler would end the process. Without a window manager,
    // JUCE always causes some errors.
    XSetErrorHandler([](Display*, XErrorEvent*) { return 0; });
    preferBuiltInFileChooser();
}

bool isManaged()
{
    const std::unique_ptr<Display, decltype(&XCloseDisplay)> connection(XOpenDisplay(displayName.c_str()),
                                                                        XCloseDisplay);
    const auto root = XDefaultRootWindow(connection.get());
    // A window manager sets _NET_WORKAREA when it is ready. But this property stays after the window manager has ended.
    // So check the event mask too: only a running window manager receives SubstructureRedirect events.
    const auto workArea = XInternAtom(connection.get(), "_NET_WORKAREA", False);
    int count = 0;
    const std::unique_ptr<Atom, decltype(&XFree)> properties(XListProperties(connection.get(), root, &count), XFree);
    XWindowAttributes attributes{};
    XGetWindowAttributes(connection.get(), root, &attributes);
    return (attributes.all_event_masks & SubstructureRedirectMask) != 0 &&
           std::ranges::count(properties.get(), properties.get() + count, workArea) > 0;
}

void movePointer(juce::Point<int> position)
{
    XTestFakeMotionEvent(getConnection(), 0, position.x, position.y, CurrentTime);
}

void setButton(Button button, bool isDown)
{
    if (isDown ? heldButtons.insert(button).second : heldButtons.erase(button) > 0)
        XTestFakeButtonEvent(getConnection(), static_cast<unsigned>(button), isDown, CurrentTime);
}

void setModifiers(juce::ModifierKeys modifiers)
{
    setKeyState(findKey(XK_Shift_L), modifiers.isShiftDown());
    setKeyState(findKey(XK_Control_L), modifiers.isCtrlDown());
    setKeyState(findKey(XK_Alt_L), modifiers.isAltDown());
}

void setKey(int keyCode, bool isDown)
{
    setKeyState(findKey(toSymbol(keyCode)), isDown);
}

void setKeyAt(int place, bool isDown)
{
    setKeyState(static_cast<KeyCode>(place), isDown);
}

void setKeyboardLayout(const juce::String& name)
{
    juce::ChildProcess process;
    if (!process.start(juce::StringArray{"setxkbmap", name}, 0) || !process.waitForProcessToFinish(-1) ||
        process.getExitCode() != 0)
        throw std::runtime_error("Can't switch to the keyboard layout " + name.toStdString());
}

bool needsShift(int keyCode)
{
    const auto symbol = toSymbol(keyCode);
    return XkbKeycodeToKeysym(getConnection(), findKey(symbol), 0, 0) != symbol;
}

void releaseAll()
{
    while (!heldButtons.empty())
        setButton(*heldButtons.begin(), false);
    while (!heldKeys.empty())
        setKeyState(*heldKeys.begin(), false);
}

void focus(const juce::Component& window)
{
    XSetInputFocus(getConnection(), reinterpret_cast<Window>(window.getWindowHandle()), RevertToParent, CurrentTime);
}

void setProperty(const juce::Component& window, const char* name, const std::vector<long>& values)
{
    XChangeProperty(getConnection(), reinterpret_cast<Window>(window.getWindowHandle()),
                    XInternAtom(getConnection(), name, False), XA_CARDINAL, 32, PropModeReplace,
                    reinterpret_cast<const unsigned char*>(values.data()), static_cast<int>(values.size()));
}

bool isKeptOver(const juce::Component& upper, const juce::Component& lower)
{
    Window owner = None;
    XGetTransientForHint(getConnection(), reinterpret_cast<Window>(upper.getWindowHandle()), &owner);
    return owner != None && owner == reinterpret_cast<Window>(lower.getWindowHandle());
}

void setResources(const std::string& lines)
{
    XChangeProperty(getConnection(), XDefaultRootWindow(getConnection()), XA_RESOURCE_MANAGER, XA_STRING, 8,
                    PropModeReplace, reinterpret_cast<const unsigned char*>(lines.data()),
                    static_cast<int>(lines.size()));
}

bool deliverEvents()
{
    auto* connection = getConnection();
    XSync(connection, False);
    if (XPending(connection) == 0)
        return false;
    // Call JUCE's event handler directly. Xlib has already read the events from the socket, so the message loop
    // wouldn't notice them.
    juce::LinuxEventLoopInternal::invokeEventLoopCallbackForFd(XConnectionNumber(connection));
    return true;
}

juce::Colour getPixel(const juce::Component& window, juce::Point<int> position)
{
    auto* connection = getConnection();
    auto* image = XGetImage(connection, reinterpret_cast<Window>(window.getWindowHandle()), position.x, position.y, 1,
                            1, AllPlanes, ZPixmap);
    if (image == nullptr)
        throw std::runtime_error("The window has no pixel at " + position.toString().toStdString());
    const auto rgb = static_cast<juce::uint32>(XGetPixel(image, 0, 0));
    XDestroyImage(image);
    return juce::Colour(rgb).withAlpha(1.0f);
}

} // namespace test::display
