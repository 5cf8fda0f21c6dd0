// The base of everything that stands between a view and the models.

#pragma once

#include "Backend/Model/ModelListeningEntry.h"
#include "Frontend/QvGenericListener.h"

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
    Controller(const Controller&) = default;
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

    /// The handler runs on whichever thread notifies the collection.
    template <typename Derived, typename... Args, typename... Parameters>
    void addModelHandler(const ListenerCollection<Args...>& collection, void (Derived::*handler)(Parameters...))
    {
        auto* self = static_cast<Derived*>(this);
        collection.add(self, handler);
        modelHandles.emplace_back(collection, ListenerKey(self, handler));
    }

    template <typename Derived>
    void addModelChangeHandler(const ListenerCollection<>& collection, void (Derived::*handler)(), bool callNow)
    {
        addModelHandler(collection, handler);
        if (callNow)
            (static_cast<Derived*>(this)->*handler)();
    }

    template <typename Derived>
    void removeModelHandler(const ListenerCollection<>& collection, void (Derived::*handler)())
    {
        ModelListeningEntry handle(collection, ListenerKey(static_cast<Derived*>(this), handler));
        std::erase(modelHandles, handle);
        handle.remove();
    }

    virtual void removeModelListeners();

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

    Binding& bindingOf(juce::Component& widget);
    void dispatch(const void* widget, Callback Binding::*kind, std::uint32_t errorLine);
    void notifyChange(juce::Component* widget) { notifyComponentChangeListeners(widget); }
    void notifyChangeAndSubmit(juce::Component* widget);

    std::map<const void*, Binding> bindings;
    std::vector<ModelListeningEntry> modelHandles;
    MasterController* master = nullptr;
    std::vector<boost::signals2::connection> refreshConnections;
    /// Expires with the controller, which a widget's callback may destroy.
    std::shared_ptr<bool> livenessToken = std::make_shared<bool>();
};

} // namespace Sampler
