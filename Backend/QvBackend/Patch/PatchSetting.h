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
        for (auto* setting : settings)
            setting->resetValue();
    }

    /// For the patches that have been added since.
    void push() const
    {
        const RedeployBatch batch;
        for (const auto* setting : settings)
            setting->pushValue();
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

/// For a setting that isn't like the others.
template <typename T>
struct PatchSettingRules
{
    bool isReset = true;
    bool isCopied = true;
    /// Runs when the value has changed, before the patches get it.
    typename Property<T>::Effect effect = {};
};

/// A change goes to every patch, through the patch's setter if there is one, which takes it to the engine.
template <typename T, typename Entry = QvPatch>
class PatchSetting : public Property<T>, private AnyPatchSetting
{
public:
    PatchSetting(PatchSettings<Entry>& model, T initial, Property<T> Entry::*patchProperty,
                 void (Entry::*patchSetter)(T) = nullptr, PatchSettingRules<T> specialRules = {})
        : Property<T>(std::move(initial), [this](const T& value) { apply(value); }),
          entries(model.entries),
          property(patchProperty),
          setter(patchSetter),
          rules(std::move(specialRules))
    {
        model.settings.push_back(this);
    }

private:
    void apply(const T& value) const
    {
        if (rules.effect)
            rules.effect(value);
        push(value);
    }

    void push(const T& value) const
    {
        if (setter)
            entries.push(property, setter, value);
        else
            entries.push(property, value);
    }

    void resetValue() override
    {
        if (rules.isReset)
            this->reset();
    }

    void pushValue() const override { push(this->get()); }

    void copyValueTo(AnyPatchSetting& target) const override
    {
        if (rules.isCopied)
            static_cast<PatchSetting&>(target).set(this->get());
    }

    const QvPatchEntries<Entry>& entries;
    Property<T> Entry::*const property;
    void (Entry::*const setter)(T);
    const PatchSettingRules<T> rules;
};

} // namespace Sampler
