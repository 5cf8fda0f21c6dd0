// Shows the load of the processor and of the disk in per cent.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class QvCPUDiskLoad : public juce::Component
{
public:
    QvCPUDiskLoad() : Component("CpuDisk") {}

    // A `load` of 1 is shown as 100 %.
    void setCPULoad(double load) { show(cpuPercent, load); }
    void setDiskLoad(double load) { show(diskPercent, load); }
    int getCPUPercent() const { return cpuPercent; }
    int getDiskPercent() const { return diskPercent; }

    void paint(juce::Graphics& graphics) override;

private:
    void show(int& percent, double load);
    void paintRow(juce::Graphics& graphics, int y, const char* title, int percent) const;

    int cpuPercent = 0, diskPercent = 0;
};

} // namespace Sampler
