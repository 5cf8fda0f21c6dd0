/*
 * Reads the common fields of articulations and legato features, whichever of the two a variant
 * holds. This works because the alternatives derive from PatchDeclaration. The getters that return
 * references don't copy, so their results are valid only as long as the variant lives and isn't
 * changed.
 */
#include "QvBackend/Processing/Merging/MergeRecords.h"

namespace Sampler::MicMerging
{

const PatchDeclaration& getDeclaration(const ArticulationInfoVariant& info)
{
    // The explicit return type is necessary. Without it, the lambda would return a copy, and the
    // reference would dangle.
    return std::visit([](const PatchDeclaration& held) -> const PatchDeclaration& { return held; }, info);
}

const std::string& getArticulationId(const ArticulationInfoVariant& info)
{
    return getDeclaration(info).id;
}

const std::string& getArticulationId(const SourceArticulationInfoVariant& info)
{
    return std::visit([](const PatchDeclaration& held) -> const std::string& { return held.id; }, info);
}

const std::string& getArticulationTitle(const ArticulationInfoVariant& info)
{
    return getDeclaration(info).title;
}

const std::string& getArticulationFilePath(const SourceArticulationInfoVariant& info)
{
    return std::visit([](const auto& held) -> const std::string& { return held.filePath; }, info);
}

ArticulationInfoVariant getArticulationInfo(const SourceArticulationInfoVariant& info)
{
    // Copies only the base part of the source type, which drops the file path but keeps the kind
    // of the patch.
    return std::visit([](const auto& held) { return ArticulationInfoVariant(held); }, info);
}

const std::vector<DynamicLayer>& getDynamicLayers(const ArticulationInfoVariant& info)
{
    return getDeclaration(info).dynamicLayers;
}

std::size_t getDynamicLayerCount(const ArticulationInfoVariant& info)
{
    return getDynamicLayers(info).size();
}

std::size_t getVariationCount(const ArticulationInfoVariant& info)
{
    const auto* articulation = std::get_if<ArticulationData>(&info);
    // Legato features have no variations, so they count as 0.
    return articulation != nullptr ? articulation->variations.size() : 0;
}

bool hasVariations(const ArticulationInfoVariant& info)
{
    return getVariationCount(info) > 0;
}

} // namespace Sampler::MicMerging
