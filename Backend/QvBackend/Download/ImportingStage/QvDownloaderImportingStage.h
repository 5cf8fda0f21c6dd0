// Loads the mic-position file of a moved package, and has the message thread import it, with or without an editor.

#pragma once

#include "Backend/Model/MessageThread.h"
#include "QvBackend/Download/QvDownloaderStage.h"

namespace Sampler
{

class QvMicPositionFile;

/// Here a package ends: IMPORTED and DONE, or dropped with a report.
class QvDownloaderImportingStage final : public QvDownloaderStage
{
public:
    using QvDownloaderStage::QvDownloaderStage;

    void process() override;

private:
    struct Import
    {
        Package package;
        std::shared_ptr<QvMicPositionFile> file;
    };

    void load(const Package& package);
    void importPending();
    void import(const Import& pending);

    std::mutex importsMutex;
    std::vector<Import> imports;
    MessageThreadTask importTask{[this] { importPending(); }};
};

} // namespace Sampler
