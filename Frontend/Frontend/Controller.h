// The base class of all controllers. Controllers show the values of models in widgets, and write the user's changes
// back to the models.

#pragma once

#include "Backend/Model/ModelListeningEntry.h"
#include "Frontend/QvGenericListener.h"
#include "Frontend/RunAndReport.h"

#include <boost/signals2/connection.hpp>
#include <juce_gui_basics/juce_gui_basics.h>

#include <map>

namespace Sampler
{

class MasterController;

/// Returns a function that calls `member` of `controller`. Use it as the callback of a widget.
template <typename Derived, typename Base>
std::function<void()> createComponentListener(Derived* controller, void (Base::*member)())
{
    return createListener(controller, member);
}

/// Message thread only. A controller owns neither its widgets nor its models. They may be destroyed before the
/// controller.
class Controller : public juce::TextEditor::Listener,
                   public juce::Slider::Listener,
                   public juce::Button::Listener,
                   public juce::Label::Listener,
                   public juce::ComboBox::Listener,
                   public QvGenericListener,
                   public juce::KeyListener
{
public:
    using Callback = std::function<void()>;

    Controller() = default;
    explicit Controller(MasterController& masterController) : master(&masterController) {}
    /// Copies only the pointer to the master controller. The copy isn't connected to any widgets or models.
    Controller(const Controller& other);
    ~Controller() override;

    /// These two functions set the callbacks of a widget. A new callback replaces the previous one of the same kind. If
    /// a callback fails, the error is reported in the console.
    ///
    /// The change callback is called when the user changes the widget's value. The submit callback is called when the
    /// user clicks a button, or presses the Return key in a text editor.
    template <typename Widget>
    void addComponentChangeListener(Widget& widget, Callback callback)
    {
        join(widget).onChange = std::move(callback);
    }

    template <typename Widget>
    void addComponentSubmitListener(Widget& widget, Callback callback)
    {
        join(widget).onSubmit = std::move(callback);
    }

    void removeComponentListeners();

    void notifyComponentChangeListeners(const void* widget);
    void notifyComponentSubmitListeners(const void* widget);

    /// Calls `handler` on the message thread when the collection notifies its listeners. If the notification comes from
    /// another thread, the handler is called later. Exceptions are reported in the console. Adding the same handler
    /// again has no effect.
    template <typename Derived, typename... Args, typename... Parameters>
    void addModelHandler(const ListenerCollection<Args...>& collection, void (Derived::*handler)(Parameters...))
    {
        auto* self = static_cast<Derived*>(this);
        listenTo(collection, ListenerKey(self, handler),
                 std::make_shared<std::function<void(Args...)>>(createListener(self, handler)));
    }

    /// Does the same for a lambda. But each call adds another handler, even if it is the same lambda. So call
    /// removeModelListeners() before you add the handlers again.
    template <typename... Args>
    void addModelHandler(const ListenerCollection<Args...>& collection,
                         typename ListenerCollection<Args...>::Callback handler)
    {
        const auto shared = std::make_shared<std::function<void(Args...)>>(std::move(handler));
        listenTo(collection, ListenerKey(shared.get(), &ModelListeningEntry::remove), shared);
    }

    template <typename Derived>
    void addModelChangeHandler(const ListenerCollection<>& collection, void (Derived::*handler)(), bool callNow)
    {
        addModelHandler(collection, handler);
        if (callNow)
            runAndReport(createListener(static_cast<Derived*>(this), handler));
    }

    void addModelChangeHandler(const ListenerCollection<>& collection, const Callback& handler, bool callNow);

    template <typename Derived, typename... Args, typename... Parameters>
    void removeModelHandler(const ListenerCollection<Args...>& collection, void (Derived::*handler)(Parameters...))
    {
        removeModelHandle({collection, ListenerKey(static_cast<Derived*>(this), handler)});
    }

    virtual void removeModelListeners();

    /// Returns a function that calls `function` as long as this controller exists. Use it for callbacks that run later
    /// on the message thread. Exceptions are reported in the console.
    template <typename Function>
    auto weakCallback(Function function) const
    {
        return [alive = std::weak_ptr(livenessToken), function = std::move(function)](auto&&... arguments)
        {
            if (!alive.expired())
                runAndReport([&] { function(std::forward<decltype(arguments)>(arguments)...); });
        };
    }

    /// Calls `callback` at every tick of the master controller. Does nothing if there is no master controller. Each
    /// call adds another callback, so call removeRefreshListeners() before you add the callbacks again.
    virtual boost::signals2::connection addRefreshListener(Callback callback);
    virtual void removeRefreshListeners();

    /// Returns the master controller that was passed to the constructor. If there was none, and this controller is a
    /// component, searches its parent components. Returns null if there is no master controller.
    virtual MasterController* getMasterController();

    void textEditorReturnKeyPressed(juce::TextEditor& editor) override { notifyChangeAndSubmit(&editor); }
    void textEditorFocusLost(juce::TextEditor& editor) override { notifyChange(&editor); }
    void sliderValueChanged(juce::Slider* slider) override { notifyChange(slider); }
    virtual void sliderValueChanged(juce::Slider& slider) { notifyChange(&slider); }
    void buttonClicked(juce::Button* button) override { notifyChangeAndSubmit(button); }
    void labelTextChanged(juce::Label* label) override { notifyChange(label); }
    void comboBoxChanged(juce::ComboBox* box) override { notifyChange(box); }
    void genericChangeTriggered(void* source) override { notifyComponentChangeListeners(source); }
    bool keyPressed(const juce::KeyPress&, juce::Component*) override { return false; }

private:
    struct Binding
    {
        juce::WeakReference<juce::Component> widget;
        void (*leave)(juce::Component&, Controller&) = nullptr;
        Callback onChange;
        Callback onSubmit;
    };

    template <typename Widget>
    Binding& join(Widget& widget)
    {
        widget.addListener(this);
        auto& binding = bindingOf(widget);
        binding.leave = [](juce::Component& component, Controller& self)
        { static_cast<Widget&>(component).removeListener(&self); };
        return binding;
    }

    struct ModelHandle
    {
        ModelListeningEntry entry;
        /// Destroyed when the handler is removed, so that calls that are still queued do nothing.
        std::shared_ptr<bool> token = std::make_shared<bool>();
    };

    template <typename... Args>
    void listenTo(const ListenerCollection<Args...>& collection, const ListenerKey& key,
                  std::shared_ptr<std::function<void(Args...)>> handler)
    {
        const auto call = [handler, registered = keepModelHandle({collection, key})](auto&... arguments)
        {
            if (!registered.expired())
                runAndReport([&] { (*handler)(arguments...); });
        };
        collection.add(key,
                       [call](Args... arguments)
                       {
                           if (mayTouchWidgets())
                               call(arguments...);
                           else
                               juce::MessageManager::callAsync([call, arguments...]() mutable { call(arguments...); });
                       });
    }

    static bool mayTouchWidgets();
    /// Stores the entry. The returned pointer expires when the entry is removed.
    std::weak_ptr<bool> keepModelHandle(const ModelListeningEntry& entry);
    void removeModelHandle(ModelListeningEntry entry);

    Binding& bindingOf(juce::Component& widget);
    void dispatch(const void* widget, Callback Binding::*kind);
    void notifyChange(juce::Component* widget) { notifyComponentChangeListeners(widget); }
    void notifyChangeAndSubmit(juce::Component* widget);

    std::map<const void*, Binding> bindings;
    std::vector<ModelHandle> modelHandles;
    MasterController* master = nullptr;
    std::vector<boost::signals2::connection> refreshConnections;
    /// Tells weakCallback() and notifyChangeAndSubmit() whether the controller still exists. A callback may destroy the
    /// controller.
    std::shared_ptr<bool> livenessToken = std::make_shared<bool>();
};

} // namespace Sampler
