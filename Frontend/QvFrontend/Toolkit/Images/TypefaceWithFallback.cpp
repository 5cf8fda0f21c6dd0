/*
 * Converts characters into JUCE outlines with FreeType, one character per call of
 * loadGlyphIfPossible(). Faces chooses the font: it tries the faces that are already open, then
 * searches the Fontconfig list, and keeps whatever it opens for later characters. Pen turns the
 * chosen outline into a path, which is then stored in the typeface together with its advance
 * width. The embedded face is the first in the list, so it wins whenever it has the character, and
 * its height sets the scale for the glyphs of the other faces too.
 */
#include "QvFrontend/Toolkit/Images/TypefaceWithFallback.h"

#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

namespace Sampler
{
namespace
{

// Makes a C release function the deleter of a unique_ptr. The function is a template argument, so
// the deleter has no state, and unique_ptr doesn't call it for a null pointer.
template <auto destroy>
struct Destroyer
{
    void operator()(auto* object) const { destroy(object); }
};

using Library = std::unique_ptr<FT_LibraryRec_, Destroyer<FT_Done_FreeType>>;
using Face = std::unique_ptr<FT_FaceRec_, Destroyer<FT_Done_Face>>;
using Pattern = std::unique_ptr<FcPattern, Destroyer<FcPatternDestroy>>;
using FontSet = std::unique_ptr<FcFontSet, Destroyer<FcFontSetDestroy>>;

/// Returns the fonts of the system, sorted by their similarity to a scalable sans-serif font. Leaves out fonts that
/// don't add any characters to the earlier ones.
FontSet listSystemFonts()
{
    const Pattern wanted(FcPatternCreate());
    FcPatternAddString(wanted.get(), FC_FAMILY, reinterpret_cast<const FcChar8*>("sans-serif"));
    FcPatternAddBool(wanted.get(), FC_OUTLINE, FcTrue);
    // FcFontSort() expects a pattern that has been through both substitutions. The first applies
    // the configured rules, such as the aliases of sans-serif, and the second fills in properties
    // that are still unset.
    FcConfigSubstitute(nullptr, wanted.get(), FcMatchPattern);
    FcDefaultSubstitute(wanted.get());
    FcResult result{};
    return FontSet(FcFontSort(nullptr, wanted.get(), FcTrue, nullptr, &result));
}

bool hasOutlineOf(const FcPattern& font, juce::juce_wchar character)
{
    // Fontconfig lends this set out as a part of the pattern, so it must not be destroyed here.
    FcCharSet* characters = nullptr;
    FcBool isOutline = FcFalse;
    return FcPatternGetBool(&font, FC_OUTLINE, 0, &isOutline) == FcResultMatch && isOutline &&
           FcPatternGetCharSet(&font, FC_CHARSET, 0, &characters) == FcResultMatch &&
           FcCharSetHasChar(characters, character);
}

/// Converts the outline of a character from FreeType to JUCE. The y axis points up in FreeType, and down in JUCE.
struct Pen
{
    // With a scale of 0.001, the point (500, 700) becomes (0.5, -0.7).
    juce::Point<float> scaled(const FT_Vector& point) const
    {
        return {scale * static_cast<float>(point.x), -scale * static_cast<float>(point.y)};
    }

    // FreeType hands back the untyped pointer that was given to FT_Outline_Decompose(), so that
    // pointer must point to a Pen.
    static Pen& from(void* user) { return *static_cast<Pen*>(user); }

    float scale;
    juce::Path path;
};

// Every callback returns 0, because any other value makes FreeType stop in the middle of the
// outline. A shift and delta of 0 leave the coordinates as they are in the font.
constexpr FT_Outline_Funcs penMoves{
    .move_to =
        [](const FT_Vector* to, void* user)
    {
        auto& pen = Pen::from(user);
        pen.path.startNewSubPath(pen.scaled(*to));
        return 0;
    },
    .line_to =
        [](const FT_Vector* to, void* user)
    {
        auto& pen = Pen::from(user);
        pen.path.lineTo(pen.scaled(*to));
        return 0;
    },
    .conic_to =
        [](const FT_Vector* control, const FT_Vector* to, void* user)
    {
        auto& pen = Pen::from(user);
        pen.path.quadraticTo(pen.scaled(*control), pen.scaled(*to));
        return 0;
    },
    .cubic_to =
        [](const FT_Vector* control1, const FT_Vector* control2, const FT_Vector* to, void* user)
    {
        auto& pen = Pen::from(user);
        pen.path.cubicTo(pen.scaled(*control1), pen.scaled(*control2), pen.scaled(*to));
        return 0;
    },
    .shift = 0,
    .delta = 0,
};

} // namespace

/// The embedded typeface, and all system typefaces that have been needed so far.
class TypefaceWithFallback::Faces
{
public:
    explicit Faces(std::span<const char> fontFile)
    {
        FT_Library newLibrary = nullptr;
        FT_Face embedded = nullptr;
        if (FT_Init_FreeType(&newLibrary) != 0)
            throw std::runtime_error("Can't start the font engine.");
        // Take ownership before anything else can throw. If the embedded font can't be opened, the
        // members that exist so far are destroyed, and the library is released with them.
        library.reset(newLibrary);
        if (FT_New_Memory_Face(newLibrary, reinterpret_cast<const FT_Byte*>(fontFile.data()),
                               static_cast<FT_Long>(fontFile.size()), 0, &embedded) != 0)
            throw std::runtime_error("The embedded font is damaged.");
        faces.emplace_back(embedded);
    }

    // The list can't be empty, because the constructor either adds the embedded face or throws.
    // The references stay valid while the list grows, because the vector moves only the pointers
    // and not the faces.
    FT_FaceRec_& getEmbedded() const { return *faces.front(); }

    /// Returns a typeface that has this character. If there is none, returns the embedded typeface, which shows a box
    /// instead.
    FT_FaceRec_& findFaceWith(juce::juce_wchar character)
    {
        // Glyph index 0 stands for a missing character. Searching the open faces first avoids
        // opening the same font again for each new character.
        for (const auto& face : faces)
            if (FT_Get_Char_Index(face.get(), character) != 0)
                return *face;
        if (auto face = openSystemFaceWith(character))
            return *faces.emplace_back(std::move(face));
        return getEmbedded();
    }

private:
    Face openSystemFaceWith(juce::juce_wchar character)
    {
        // Listing the fonts is put off until a character is missing from all open faces. If it
        // fails, the next missing character tries again.
        if (systemFonts == nullptr)
            systemFonts = listSystemFonts();
        if (systemFonts == nullptr)
            return nullptr;
        for (const auto* font : std::span(systemFonts->fonts, static_cast<std::size_t>(systemFonts->nfont)))
        {
            FcChar8* path = nullptr;
            int index = 0;
            FT_Face face = nullptr;
            // The index selects a face within the file, since one file can hold several. A font
            // that can't be opened is skipped, and the search goes on with the next best one.
            if (hasOutlineOf(*font, character) && FcPatternGetString(font, FC_FILE, 0, &path) == FcResultMatch &&
                FcPatternGetInteger(font, FC_INDEX, 0, &index) == FcResultMatch &&
                FT_New_Face(library.get(), reinterpret_cast<const char*>(path), index, &face) == 0)
                return Face(face);
        }
        return nullptr;
    }

    // Keep the library above the faces. Members are destroyed in reverse order, and
    // FT_Done_FreeType() also releases any faces that are still open, so the faces must be gone by
    // then.
    Library library;
    std::vector<Face> faces;
    FontSet systemFonts;
};

TypefaceWithFallback::TypefaceWithFallback(std::span<const char> fontFile) : faces(std::make_unique<Faces>(fontFile))
{
    const auto& face = faces->getEmbedded();
    // JUCE wants the ascent as a fraction of the whole height. The descender is negative below the
    // baseline, so an ascender of 800 and a descender of -200 give 800 / 1000 = 0.8.
    const auto ascent = static_cast<float>(face.ascender);
    setCharacteristics(face.family_name, face.style_name, ascent / (ascent - static_cast<float>(face.descender)), ' ');
}

// Defined here because unique_ptr can destroy Faces only where the class is complete.
TypefaceWithFallback::~TypefaceWithFallback() = default;

bool TypefaceWithFallback::loadGlyphIfPossible(juce::juce_wchar character)
{
    auto& face = faces->findFaceWith(character);
    // Without scaling, FreeType returns the outline in font units, so one stored path serves all
    // text sizes. The loaded glyph belongs to the face and is overwritten by the next load, so it
    // is converted right away.
    if (FT_Load_Char(&face, character, FT_LOAD_NO_SCALE) != 0 || face.glyph->format != FT_GLYPH_FORMAT_OUTLINE)
        return false;

    // JUCE measures outlines in units of the font's height. Always use the height of the embedded typeface, so that
    // characters from other typefaces have a matching size.
    const auto& embedded = faces->getEmbedded();
    const float heightPerEm =
        static_cast<float>(embedded.ascender - embedded.descender) / static_cast<float>(embedded.units_per_EM);
    // For example, an ascender of 1000, a descender of -600 and 1000 units per em give a
    // heightPerEm of 1.6. In a system font with 2048 units per em, an advance of 1024 units then
    // becomes 1024 / (1.6 * 2048) = 0.3125.
    Pen pen{.scale = 1 / (heightPerEm * static_cast<float>(face.units_per_EM))};
    FT_Outline_Decompose(&face.glyph->outline, &penMoves, &pen);
    addGlyph(character, pen.path, pen.scale * static_cast<float>(face.glyph->metrics.horiAdvance));
    return true;
}

} // namespace Sampler
