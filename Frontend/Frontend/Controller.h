// The base of everything that stands between a view and the models.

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

/// A widget callback that calls a member function of a controller.
template <typename Derived, typename Base>
std::function<void()> createComponentListener(Derived* controller, void (Base::*member)())
{
    return createListener(controller, member);
}

/// Message thread only. A controller owns neither its widgets nor its models, and any of them may end before it.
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
    /// The copy has the same master. What the original has bound stays the original's.
    Controller(const Controller& other);
    ~Controller() override;

    /// Each widget has one callback of each kind; a later one replaces it. What a callback throws goes to the console.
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

    /// Leaves every widget that still exists and forgets all callbacks.
    void removeComponentListeners();

    void notifyComponentChangeListeners(const void* widget);
    void notifyComponentSubmitListeners(const void* widget);

    /// The handler runs on the message thread, or under its lock: from any other thread the call is posted, and dropped
    /// if the handler has been removed by then. What it throws goes to the console. Adding it again changes nothing.
    template <typename Derived, typename... Args, typename... Parameters>
    void addModelHandler(const ListenerCollection<Args...>& collection, void (Derived::*handler)(Parameters...))
    {
        auto* self = static_cast<Derived*>(this);
        listenTo(collection, ListenerKey(self, handler),
                 std::make_shared<std::function<void(Args...)>>(createListener(self, handler)));
    }

    /// The same for a lambda. Every call adds one: a controller that binds again calls removeModelListeners() first.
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

    /// For what is called later on the message thread. The result does nothing once the controller has gone, and what
    /// `function` throws goes to the console.
    template <typename Function>
    auto weakCallback(Function function) const
    {
        return [alive = std::weak_ptr(livenessToken), function = std::move(function)](auto&&... arguments)
        {
            if (!alive.expired())
                runAndReport([&] { function(std::forward<decltype(arguments)>(arguments)...); });
        };
    }

    /// The callback runs at every tick of the master controller; without a master it is dropped. A controller that
    /// binds again calls removeRefreshListeners() first.
    virtual boost::signals2::connection addRefreshListener(Callback callback);
    virtual void removeRefreshListeners();

    /// The one given at construction; else, for a controller that is a component, the nearest above it; else null.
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
        /// Posted calls hold it weakly.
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
    /// The result expires when the handle is removed.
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
    /// Expires with the controller, which a widget's callback may destroy.
    std::shared_ptr<bool> livenessToken = std::make_shared<bool>();
};

} // namespace Sampler
