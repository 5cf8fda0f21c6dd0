// Connects GObject signals to member functions.

#pragma once

#include <glib-object.h>

namespace browser
{

template <auto member>
struct SignalHandler;

template <typename Receiver, typename Result, typename... Arguments, Result (Receiver::*member)(Arguments...)>
struct SignalHandler<member>
{
    static Result call(gpointer, Arguments... arguments, Receiver* receiver)
    {
        return (receiver->*member)(arguments...);
    }
};

/// Calls the member function when `sender` emits the signal. The member function gets all arguments of the signal
/// except the sender. The receiver must outlive the sender.
template <auto member>
void connect(gpointer sender, const char* signal, gpointer receiver)
{
    g_signal_connect(sender, signal, G_CALLBACK(&SignalHandler<member>::call), receiver);
}

} // namespace browser
