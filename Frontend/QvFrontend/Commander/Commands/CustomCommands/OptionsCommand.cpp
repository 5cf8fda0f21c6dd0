#include "QvBackend/Processing/Preloading/QvPreloaderModel.h"
#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvBackend/Sampler/Rendering/QvRendererModel.h"
#include "QvFrontend/Commander/Commands/CommandSupport.h"
#include "QvFrontend/Commander/Commands/CustomCommands/CustomCommands.h"
#include "QvFrontend/Commander/QvCommander.h"

namespace Sampler
{
namespace
{

/// The words after the name of the option. There is at least one.
using Values = std::span<const std::string>;

template <RendererModel::Setting RendererModel::*setting>
void printCount(const QvSamplerModel& model, std::ostream& out)
{
    out << (model.getRenderer().*setting).get();
}

template <RendererModel::Setting RendererModel::*setting>
void setCount(QvSamplerModel& model, Values values, std::ostream&)
{
    (model.getRenderer().*setting).set(readNumber<std::uint32_t>(values[0]));
}

void setLatencyBuffers(QvSamplerModel& model, Values values, std::ostream&)
{
    const auto count = readNumber<std::int64_t>(values[0]);
    if (count < 0 || count > RendererModel::maxLatencyBufferCount)
        throw std::out_of_range("The number of latency buffers must be from 0 to " +
                                std::to_string(RendererModel::maxLatencyBufferCount) + ".");
    model.getRenderer().latencyBufferCount.set(static_cast<std::uint32_t>(count));
}

void printPreloadTime(const QvSamplerModel& model, std::ostream& out)
{
    out << model.getPreloader().preloadTime.get();
}

void setPreloadTime(QvSamplerModel& model, Values values, std::ostream&)
{
    const auto seconds = readNumber<double>(values[0]);
    if (seconds < 0)
        throw std::out_of_range("The preload time must not be below 0.");
    model.getPreloader().preloadTime.set(seconds);
    model.getPreloader().reloadPatches();
}

void printReaderCache(const QvSamplerModel& model, std::ostream& out)
{
    const auto& renderer = model.getRenderer();
    out << renderer.readerCachePageSize.get()
        << " and reader cache page count = " << renderer.readerCachePageCount.get();
}

void setReaderCache(QvSamplerModel& model, Values values, std::ostream& out)
{
    if (values.size() < 2)
        return writeLine(
            out, "The option readercache expects two values to set, the page size and the page count in that order.");
    setCount<&RendererModel::readerCachePageSize>(model, values, out);
    setCount<&RendererModel::readerCachePageCount>(model, values.subspan(1), out);
}

struct Option
{
    std::string_view word;
    const char* label;
    void (*print)(const QvSamplerModel&, std::ostream&);
    void (*set)(QvSamplerModel&, Values, std::ostream&);
};

constexpr Option options[] = {
    {"prefetchpages", "Prefetch Pages", printCount<&RendererModel::prefetchPageCount>,
     setCount<&RendererModel::prefetchPageCount>},
    {"latencybuffers", "Latency Buffers", printCount<&RendererModel::latencyBufferCount>, setLatencyBuffers},
    {"preloadtime", "Preload Time", printPreloadTime, setPreloadTime},
    {"readercache", "Reader cache page size", printReaderCache, setReaderCache},
    {"samplecachepages", "Sample Cache Pages", printCount<&RendererModel::sampleCachePageCount>,
     setCount<&RendererModel::sampleCachePageCount>},
};

/// Checks that the command is complete. Returns an error message, or null if there is no error.
const char* findSyntaxError(const Command::Arguments& arguments)
{
    if (arguments.empty())
        return "Expected either set or get, followed by the option. In the case of setters, you should also include "
               "the new value after the option name.";
    if (arguments[0] != "set" && arguments[0] != "get")
        return "First parameter is expected to either be set or get. E.G. options get prefetchPages";
    if (arguments.size() < 2)
        return "You need to specify a subcommand. E.G. options get prefetchPages";
    if (arguments[0] == "set" && arguments.size() < 3)
        return "Since your setting the value, you need to include a third parameter with the new value.";
    return nullptr;
}

void run(QvSamplerModel& model, const Command::Arguments& arguments, std::ostream& out)
{
    if (const auto* error = findSyntaxError(arguments))
        return writeLine(out, error);
    const auto word = toLowerCase(arguments[1]);
    const auto* option = findRow(options, word);
    if (option == nullptr)
        return writeLine(out, "The option you entered \"", word, "\" does not exist.");
    if (arguments[0] == "set")
        return option->set(model, Values(arguments).subspan(2), out);

    out << option->label << " = ";
    option->print(model, out);
    out << std::endl;
}

} // namespace

OptionsCommand::OptionsCommand(QvCommander& owner)
    : ConsoleCommand(owner, "This command allows you to set global options. The first parameter is either set or get "
                            "to change or retrieve the current value of the given option. The second parameter is the "
                            "option to modify or retrieve.\n"
                            "Options currently implemented:\n"
                            "prefetchPages\n"
                            "latencyBuffers\n"
                            "preloadTime\n"
                            "readerCache\n"
                            "sampleCachePages\n"
                            "\n"
                            "All setters take one value, except for readerCache, which expects size and count to be "
                            "specified in that order.")
{
}

void OptionsCommand::execute(const std::string&, const Arguments& arguments, std::ostream& out)
{
    runWithErrorGuard(out, [&] { run(commander.getModel(), arguments, out); });
}

} // namespace Sampler
