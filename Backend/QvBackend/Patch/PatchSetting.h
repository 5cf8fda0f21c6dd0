// A value that a model and its patches have in common, declared once:
//
//     PatchSetting<bool> niente{*this, false, &QvPatch::articulationNiente, &QvPatch::setArticulationNienteExt};

#pragma once

#include "QvBackend/Patch/QvPatchEntries.h"

namespace Sampler
{

class AnyPatchSetting
{
public:
    virtual void resetValue() = 0;
    virtual void pushValue() const = 0;
    /// Into the same setting of another model.
    virtual void copyValueTo(AnyPatchSetting& target) const = 0;

protected:
    ~AnyPatchSetting() = default;
};

/// The base of a model with such settings. It goes through them in the order of their declaration.
template <typename PatchEntry = QvPatch>
class PatchSettings
{
public:
    using Entry = PatchEntry;

    explicit PatchSettings(QvPatchEntries<Entry> patchEntries) : entries(std::move(patchEntries)) {}

    void reset()
    {
        const RedeployBatch batch;
        runForAll(settings, [](auto* setting) { setting->resetValue(); });
    }

    /// For the patches that have been added since.
    void push() const
    {
        const RedeployBatch batch;
        runForAll(settings, [](const auto* setting) { setting->pushValue(); });
    }

    /// Into another of the same model.
    void copySettingsTo(PatchSettings& target) const
    {
        const RedeployBatch batch;
        for (std::size_t index = 0; index < settings.size(); ++index)
            settings[index]->copyValueTo(*target.settings[index]);
    }

protected:
    ~PatchSettings() = default;

    const QvPatchEntries<Entry> entries;

private:
    template <typename T, typename SettingEntry>
    friend class PatchSetting;

    std::vector<AnyPatchSetting*> settings;
};

/// What leaves a setting as it is: a reset, being the target of a copy, or both.
enum class KeptBy
{
    nothing,
    reset,
    copying,
    both
};

/// A change runs the effect, if there is one, and then goes to every patch: through the patch's setter, if there is
/// one, which takes it to the engine.
template <typename T, typename Entry = QvPatch>
class PatchSetting final : public Property<T>, private AnyPatchSetting
{
public:
    using Effect = typename Property<T>::Effect;
    using Setter = void (Entry::*)(T);

    PatchSetting(PatchSettings<Entry>& model, T initial, Property<T> Entry::*patchProperty,
                 Setter patchSetter = nullptr, Effect effectOfChange = {}, KeptBy exception = KeptBy::nothing)
        : Property<T>(std::move(initial), [this](const T& value) { apply(value); }),
          entries(model.entries),
          property(patchProperty),
          setter(patchSetter),
          effect(std::move(effectOfChange)),
          keptBy(exception)
    {
        model.settings.push_back(this);
    }

    PatchSetting(PatchSettings<Entry>& model, T initial, Property<T> Entry::*patchProperty, Setter patchSetter,
                 KeptBy exception)
        : PatchSetting(model, std::move(initial), patchProperty, patchSetter, Effect(), exception)
    {
    }

private:
    void apply(const T& value) const
    {
        if (effect)
            effect(value);
        // It may have refused the value, as a locked key range does.
        push(this->get());
    }

    void push(const T& value) const
    {
        if (setter)
            entries.push(property, setter, value);
        else
            entries.push(property, value);
    }

    bool isKeptBy(KeptBy cause) const { return keptBy == cause || keptBy == KeptBy::both; }

    void resetValue() override
    {
        if (!isKeptBy(KeptBy::reset))
            this->reset();
    }

    void pushValue() const override { push(this->get()); }

    void copyValueTo(AnyPatchSetting& target) const override
    {
        if (!isKeptBy(KeptBy::copying))
            static_cast<PatchSetting&>(target).set(this->get());
    }

    const QvPatchEntries<Entry>& entries;
    Property<T> Entry::*const property;
    const Setter setter;
    const Effect effect;
    const KeptBy keptBy;
};

} // namespace Sampler
