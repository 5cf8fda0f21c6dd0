/*
 * Describes the shape of the catalogue as constexpr rule tables and checks the parsed data against
 * them. The tables nest from the leaves up: an array rule refers to the table for its elements, so
 * that table has to be declared first. Only rootRules goes to validateSchema(), and the other
 * tables are reached through it.
 */
#include "QvBackend/Shop/QvOnlineLibraryContent.h"

#include "QvBackend/Shop/QvOnlineLibraryJSONPath.h"

namespace Sampler
{
namespace
{

using namespace JSONSchema;
using namespace QvOnlineLibraryJSONPath;

constexpr JSONRule articulationRules[] = {text(ARTICULATION_NODE__TITLE_FIELD, MANDATORY)};

// A position without a content size still fits the rules, so code that reads it has to cope with a
// missing value.
constexpr JSONRule micPositionRules[] = {
    text(MIC_POSITION_NODE__ID_FIELD, MANDATORY),
    text(MIC_POSITION_NODE__TITLE_FIELD, MANDATORY),
    integer(MIC_POSITION_NODE__CONTENT_SIZE_FIELD),
};

constexpr JSONRule instrumentRules[] = {
    text(INSTRUMENT_NODE__ID_FIELD, MANDATORY),
    version(INSTRUMENT_NODE__VERSION_FIELD, MANDATORY),
    text(INSTRUMENT_NODE__TITLE_FIELD, MANDATORY),
    text(INSTRUMENT_NODE__FOLDER_FIELD),
    text(INSTRUMENT_NODE__SUBTITLE_FIELD),
    array(INSTRUMENT_NODE__ARTICULATIONS_ARRAY, articulationRules),
    array(INSTRUMENT_NODE__MIC_POSITIONS_ARRAY, micPositionRules),
};

constexpr JSONRule collectionRules[] = {
    text(COLLECTION_NODE__ID_FIELD, MANDATORY),
    text(COLLECTION_NODE__TITLE_FIELD, MANDATORY),
    text(COLLECTION_NODE__SUBTITLE_FIELD),
    text(COLLECTION_NODE__IMAGE_URL_FIELD),
    text(COLLECTION_NODE__IMAGE_SIGNATURE_FIELD),
    text(COLLECTION_NODE__STUDIO_FIELD),
    text(COLLECTION_NODE__CITY_FIELD),
    array(COLLECTION_NODE__INSTRUMENTS_ARRAY, instrumentRules),
};

constexpr JSONRule rootRules[] = {array(ROOT_NODE__COLLECTIONS_ARRAY, collectionRules)};

} // namespace

bool QvOnlineLibraryContent::validate()
{
    return validateSchema(*this, rootRules);
}

} // namespace Sampler
