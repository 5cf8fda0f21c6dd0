#include "QvBackend/Scripting/CallDepthGuard.h"

#include <algorithm>
#include <cstdint>
#include <string_view>

namespace Sampler
{
namespace
{

/// Half of the smallest stack that hosts give their audio threads.
constexpr std::intptr_t stackBudget = 256 * 1024;

/// 0 outside a guard.
thread_local std::intptr_t outermostPosition = 0;

std::intptr_t getStackPosition()
{
    return reinterpret_cast<std::intptr_t>(__builtin_frame_address(0));
}

juce::var checkDepth(const juce::var::NativeFunctionArgs&)
{
    // The engine makes a failed run of a text that is thrown.
    if (outermostPosition != 0 && std::abs(outermostPosition - getStackPosition()) > stackBudget)
        throw juce::String("Too much recursion");
    return {};
}

bool isNameCharacter(char character)
{
    return character == '_' || juce::CharacterFunctions::isLetterOrDigit(character);
}

/// The comment, text literal, name or single character that the code begins with.
std::string_view getFirstToken(std::string_view code)
{
    if (code.starts_with("//"))
        return code.substr(0, code.find('\n'));
    if (code.starts_with("/*"))
        return code.substr(0, std::min(code.find("*/", 2), code.size()) + 2);
    if (code.front() == '"' || code.front() == '\'')
    {
        std::size_t end = 1;
        while (end < code.size() && code[end] != code.front())
            end += code[end] == '\\' ? 2 : 1;
        return code.substr(0, end + 1);
    }
    const auto nameLength = static_cast<std::size_t>(std::ranges::find_if_not(code, isNameCharacter) - code.begin());
    return code.substr(0, std::max<std::size_t>(nameLength, 1));
}

} // namespace

CallDepthGuard::CallDepthGuard() : isOutermost(outermostPosition == 0)
{
    if (isOutermost)
        outermostPosition = getStackPosition();
}

CallDepthGuard::~CallDepthGuard()
{
    if (isOutermost)
        outermostPosition = 0;
}

void CallDepthGuard::prepare(juce::JavascriptEngine& engine)
{
    const juce::DynamicObject::Ptr stack = new juce::DynamicObject();
    stack->setMethod("check", checkDepth);
    engine.registerNativeObject("__stack", stack.get());
}

juce::String CallDepthGuard::guard(const juce::String& code)
{
    std::string guarded;
    bool isInFunctionHead = false;
    for (std::string_view rest = code.toRawUTF8(); !rest.empty();)
    {
        const auto token = getFirstToken(rest);
        rest.remove_prefix(token.size());
        guarded += token;
        if (token == "function")
            isInFunctionHead = true;
        else if (token == "{" && std::exchange(isInFunctionHead, false))
            guarded += "__stack.check();";
    }
    return guarded;
}

} // namespace Sampler
