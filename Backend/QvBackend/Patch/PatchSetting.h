// The settings of a model. Its base class, PatchSettings, can reset or copy all of them together. When you declare a
// setting, you can exclude it from resetting or copying (see KeptBy). You can also connect it to a property of the
// patches, which then always gets the same value:
//
//     Setting<bool> canUseReleases{*this, false, KeptBy::reset};
//     PatchSetting<bool> niente{*this, false, &QvPatch::articulationNiente, &QvPatch::setArticulationNienteExt};

#pragma once

#include "QvBackend/Patch/QvPatchEntries.h"

namespace Sampler
{

/// A duplicate is added beside the original model, and a successor replaces the original. Some settings are only copied
/// in one of these cases (see KeptBy).
enum class Copying
{
    duplicate,
    successor
};

/// Lists the operations that don't change the value of a setting. With `reset`, the setting keeps its value when the
/// model is reset. With `duplicates` or `successors`, the value isn't copied to such a copy of the model (see Copying).
enum class KeptBy
{
    nothing = 0,
    reset = 1,
    duplicates = 2,
    successors = 4,
    copies = duplicates | successors
};

constexpr KeptBy operator|(KeptBy left, KeptBy right)
{
    return static_cast<KeptBy>(static_cast<int>(left) | static_cast<int>(right));
}

class AnySetting
{
public:
    virtual ~AnySetting() = default;
    virtual void resetValue() = 0;
    virtual void pushValue() const = 0;
    /// `target` must be the same setting of another model.
    virtual void copyValueTo(AnySetting& target, Copying copying) const = 0;
};

/// The base class of models that contain objects of the classes Setting and PatchSetting. Its functions go through
/// these settings in the order of their declaration.
template <typename Owner, typename PatchEntry = QvPatch>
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

    /// Passes all values to the patches again. Call this after patches were added.
    void push() const
    {
        const RedeployBatch batch;
        runForAll(settings, [](const auto* setting) { setting->pushValue(); });
    }

    void copySettingsTo(Owner& target, Copying copying = Copying::duplicate) const
    {
        const RedeployBatch batch;
        const PatchSettings& others = target;
        runForAll(settings, [&, next = others.settings.begin()](const auto* setting) mutable
                  { setting->copyValueTo(**next++, copying); });
    }

protected:
    ~PatchSettings() = default;

    const QvPatchEntries<Entry> entries;

private:
    template <typename T, typename SettingEntry>
    friend class Setting;
    template <typename T, typename SettingEntry>
    friend class PatchSetting;

    std::vector<AnySetting*> settings;
};

/// A setting that has no corresponding property in the patches.
template <typename T, typename Entry = QvPatch>
class Setting : public Property<T>, private AnySetting
{
public:
    using Effect = typename Property<T>::Effect;

    template <typename Owner>
    Setting(PatchSettings<Owner, Entry>& model, T initial, Effect effectOfChange = {},
            KeptBy exceptions = KeptBy::nothing)
        : Property<T>(std::move(initial), std::move(effectOfChange)), keptBy(exceptions)
    {
        model.settings.push_back(this);
    }

    template <typename Owner>
    Setting(PatchSettings<Owner, Entry>& model, T initial, KeptBy exceptions)
        : Setting(model, std::move(initial), Effect(), exceptions)
    {
    }

private:
    bool isKeptBy(KeptBy cause) const { return (keptBy | cause) == keptBy; }

    void resetValue() override
    {
        if (!isKeptBy(KeptBy::reset))
            this->reset();
    }

    void pushValue() const override {}

    void copyValueTo(AnySetting& target, Copying copying) const override
    {
        if (!isKeptBy(copying == Copying::duplicate ? KeptBy::duplicates : KeptBy::successors))
            static_cast<Setting&>(target).set(this->get());
    }

    const KeptBy keptBy;
};

/// A setting that has a corresponding property in the patches. If the setting changes, `effectOfChange` is called
/// first, and then the value is passed to all patches. If the engine needs the value too, pass a `patchSetter`. This is
/// a function of the patch that stores the value and applies it to the engine.
template <typename T, typename Entry = QvPatch>
class PatchSetting final : public Setting<T, Entry>
{
public:
    using Effect = typename Property<T>::Effect;
    using Setter = void (Entry::*)(T);

    template <typename Owner>
    PatchSetting(PatchSettings<Owner, Entry>& model, T initial, Property<T> Entry::*patchProperty,
                 Setter patchSetter = nullptr, Effect effectOfChange = {}, KeptBy exceptions = KeptBy::nothing)
        : Setting<T, Entry>(
              model, std::move(initial), [this](const T& value) { apply(value); }, exceptions),
          entries(model.entries),
          property(patchProperty),
          setter(patchSetter),
          effect(std::move(effectOfChange))
    {
    }

    template <typename Owner>
    PatchSetting(PatchSettings<Owner, Entry>& model, T initial, Property<T> Entry::*patchProperty, Setter patchSetter,
                 KeptBy exceptions)
        : PatchSetting(model, std::move(initial), patchProperty, patchSetter, Effect(), exceptions)
    {
    }

private:
    void apply(const T& value) const
    {
        if (effect)
            effect(value);
        // This reads the value again, because the effect may have changed it back. For example, this happens if a key
        // range is locked.
        pushValue();
    }

    void pushValue() const override
    {
        if (setter)
            entries.push(property, setter, this->get());
        else
            entries.push(property, this->get());
    }

    const QvPatchEntries<Entry>& entries;
    Property<T> Entry::*const property;
    const Setter setter;
    const Effect effect;
};

} // namespace Sampler
