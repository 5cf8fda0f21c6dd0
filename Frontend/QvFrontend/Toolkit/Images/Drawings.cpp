#include "QvFrontend/Toolkit/Images/Drawings.h"

#include "QvFrontend/Toolkit/Images/Hind.h"

#include <numbers>

namespace Sampler
{

namespace
{

constexpr float pi = std::numbers::pi_v<float>;
constexpr std::uint32_t black = 0xff000000, white = 0xffffffff;
constexpr std::uint32_t dim = 0xff5d5d5d, grey = 0xff9b9b9b, silver = 0xffdbdbdb, light = 0xffeeeeee;
constexpr std::uint32_t amber = 0xffecaf23;

/// The usual width of lines, in pixels on the screen. If an icon is drawn larger than it is shown, its lines have to be
/// thicker in the drawing.
constexpr float lineWeight = 1.25f;

/// An icon in one colour. It consists of lines with round ends and of filled areas, both in the format of SVG paths.
struct Icon
{
    float width, height;
    const char* lines;
    const char* areas = "";
    float weight = lineWeight;
};

constexpr Icon triangle{2.788f, 2.466f, "",
                        "M1.177 .127 A.25 .25 0 0 1 1.611 .127 L2.755 2.09 A.25 .25 0 0 1 2.538 2.466 "
                        "H.25 A.25 .25 0 0 1 .033 2.09 Z"};
constexpr Icon user{17, 19,
                    "M8.5 1.6 A3.7 3.7 0 0 1 8.5 9 A3.7 3.7 0 0 1 8.5 1.6 Z "
                    "M1.6 17.4 C1.6 13.6 4.2 11.6 8.5 11.6 C12.8 11.6 15.4 13.6 15.4 17.4 Z"};
constexpr Icon disk{
    19, 19,
    "M3.6 1.6 H13.6 L17.4 5.4 V15.4 Q17.4 17.4 15.4 17.4 H3.6 Q1.6 17.4 1.6 15.4 V3.6 Q1.6 1.6 3.6 1.6 Z "
    "M5.6 1.6 V6.4 H11.4 V1.6 M5.6 17.4 V10.6 H13.4 V17.4"};
constexpr Icon exclamation{18, 18, "M9 1 A8 8 0 0 1 9 17 A8 8 0 0 1 9 1 Z",
                           "M8 5.3 A1 1 0 0 1 10 5.3 L9.7 9.8 A.7 .7 0 0 1 8.3 9.8 Z "
                           "M9 11.8 A1.05 1.05 0 0 1 9 13.9 A1.05 1.05 0 0 1 9 11.8 Z"};
constexpr Icon minimise{39, 27, "M14.5 13.5 H24.5"};
constexpr Icon maximise{39, 27,
                        "M16.5 8.5 H22.5 Q24.5 8.5 24.5 10.5 V16.5 Q24.5 18.5 22.5 18.5 H16.5 "
                        "Q14.5 18.5 14.5 16.5 V10.5 Q14.5 8.5 16.5 8.5 Z"};
constexpr Icon restore{39, 27,
                       "M16.5 11.5 H19.5 Q21.5 11.5 21.5 13.5 V16.5 Q21.5 18.5 19.5 18.5 H16.5 "
                       "Q14.5 18.5 14.5 16.5 V13.5 Q14.5 11.5 16.5 11.5 Z M17.5 8.5 H22.5 Q24.5 8.5 24.5 10.5 V15.5"};
constexpr Icon cross{39, 27, "M14.8 8.8 L24.2 18.2 M24.2 8.8 L14.8 18.2"};
constexpr Icon chainLink{13, 13,
                         "M6 3.4 L7.6 1.8 A2.55 2.55 0 0 1 11.2 5.4 L9.6 7 "
                         "M7 9.6 L5.4 11.2 A2.55 2.55 0 0 1 1.8 7.6 L3.4 6 M4.7 8.3 L8.3 4.7"};
constexpr Icon tuningFork{4, 20, "M.5 2.5 V9.5 A1.5 1.5 0 0 0 3.5 9.5 V2.5 M2 11 V16.5", "", 1};
constexpr Icon metronome{12, 15, "M4.4 .8 H7.2 L10.9 14.3 H.8 Z M1.8 11.5 H10 M5.8 11.2 L11.2 3"};
constexpr Icon magnifier{14, 14, "M5.7 1 A4.7 4.7 0 0 1 5.7 10.4 A4.7 4.7 0 0 1 5.7 1 Z M9.2 9.2 L13 13"};
constexpr Icon longArrow{61, 39, "M52 19.5 H9 M21 7.5 L9 19.5 L21 31.5", "", 2 * lineWeight};
constexpr Icon shortArrow{12, 9, "M11.2 4.5 H.9 M4.5 .9 L.9 4.5 L4.5 8.1"};
constexpr Icon folder{
    133, 100, "",
    "M14 0 H44 Q50 0 54 5 L62 15 H119 Q133 15 133 29 V86 Q133 100 119 100 H14 Q0 100 0 86 V14 Q0 0 14 0 Z"};
constexpr Icon microphone{7, 17, "M.5 7.5 V8.5 A3 3 0 0 0 6.5 8.5 V7.5 M3.5 11.5 V14.5 M1.5 14.5 H5.5",
                          "M1.8 3.7 A1.7 1.7 0 0 1 5.2 3.7 V8.3 A1.7 1.7 0 0 1 1.8 8.3 Z", 1};
constexpr Icon reload{52, 52,
                      "M3.4 22 A23 23 0 0 1 47 16.5 M37.5 16.5 H48.5 V5.5 "
                      "M48.6 30 A23 23 0 0 1 5 35.5 M14.5 35.5 H3.5 V46.5",
                      "", 2 * lineWeight};
constexpr Icon plusInPill{145, 28, "M70 1 H131 A13 13 0 0 1 131 27 H14 A13 13 0 0 1 14 1 Z M12 14 H22 M17 9 V19", "",
                          1.2f * lineWeight};
/// Five vertical bars that look like a sound that fades out.
constexpr Icon logoMark{159, 56, "M2 23 V33 M7 17 V39 M12 21 V35 M17 24 V32 M22 27 V29", "", 2};

Drawing draw(const Icon& icon, std::uint32_t colour)
{
    juce::Path lines;
    juce::PathStrokeType(icon.weight, juce::PathStrokeType::curved, juce::PathStrokeType::rounded)
        .createStrokedPath(lines, juce::Drawable::parseSVGPath(icon.lines), {}, 16);

    Drawing drawing{{icon.width, icon.height}};
    for (const auto& outline : {lines, juce::Drawable::parseSVGPath(icon.areas)})
        if (!outline.isEmpty())
            drawing.shapes.push_back({outline, juce::Colour(colour)});
    return drawing;
}

/// Turns the drawing clockwise by `quarters` times 90 degrees.
Drawing turned(Drawing drawing, int quarters)
{
    auto transform = juce::AffineTransform::rotation(static_cast<float>(quarters) * pi / 2);
    transform = transform.translated(-drawing.bounds.transformedBy(transform).getPosition());
    for (auto& shape : drawing.shapes)
        shape.outline.applyTransform(transform);
    if (quarters % 2 != 0)
        drawing.bounds = {drawing.bounds.getHeight(), drawing.bounds.getWidth()};
    return drawing;
}

void addText(Drawing& drawing, const juce::String& text, float height, float spacing, juce::Point<float> baseline,
             std::uint32_t colour)
{
    juce::GlyphArrangement glyphs;
    glyphs.addLineOfText(juce::Font(Hind::getInstance()->regular).withHeight(height).withExtraKerningFactor(spacing),
                         text, baseline.x, baseline.y);
    juce::Path outline;
    glyphs.createPath(outline);
    drawing.shapes.push_back({outline, juce::Colour(colour)});
}

void addRectangle(Drawing& drawing, juce::Rectangle<float> area, const juce::FillType& fill, float corner = 0)
{
    juce::Path outline;
    outline.addRoundedRectangle(area, corner);
    drawing.shapes.push_back({outline, fill});
}

Drawing drawLogo()
{
    auto drawing = draw(logoMark, amber);
    addText(drawing, "VESK", 36, 0.05f, {33, 36}, light);
    addText(drawing, "Player", 36, 0, {97, 36}, grey);
    return drawing;
}

Drawing drawAddCollection()
{
    auto drawing = draw(plusInPill, grey);
    addText(drawing, "Add Collection", 26, 0, {30, 19.5f}, light);
    return drawing;
}

Drawing drawGear()
{
    constexpr int teeth = 8;
    constexpr float toothAngle = 2 * pi / teeth, tip = 7.6f, root = 5.6f;
    const juce::Point centre(8.0f, 8.0f);

    juce::Path rim;
    rim.startNewSubPath(centre.getPointOnCircumference(root, toothAngle / 2));
    for (int tooth = 1; tooth <= teeth; ++tooth)
        for (const auto& [offset, radius] : {std::pair{-0.3f, root}, {-0.17f, tip}, {0.17f, tip}, {0.3f, root}})
            rim.lineTo(centre.getPointOnCircumference(radius, (static_cast<float>(tooth) + offset) * toothAngle));
    rim.closeSubPath();

    auto gear = rim.createPathWithRoundedCorners(0.6f);
    gear.addEllipse(juce::Rectangle(5.4f, 5.4f).withCentre(centre));
    gear.setUsingNonZeroWinding(false);
    return {{16, 16}, {{gear, juce::Colour(black)}}};
}

/// Adds one frame of the image of a MIDI controller wheel: a cylinder with ribs, seen from above. A light mark shows
/// the value, from 0 at the bottom to 127 at the top.
void addWheelFrame(Drawing& drawing, juce::Rectangle<float> frame, int value)
{
    const auto band = [&](float angle, float halfWidth)
    {
        const auto y = [&](float at) { return frame.getCentreY() - frame.getHeight() * 0.55f * std::sin(at); };
        return frame.withTop(y(angle + halfWidth)).withBottom(y(angle - halfWidth)).getIntersection(frame);
    };
    const float turn = static_cast<float>(value - 64) / 64 * 0.85f;

    addRectangle(drawing, frame, juce::Colour(0xff4d4d4d), 5);
    for (int rib = -12; rib <= 12; ++rib)
        if (const float angle = turn + static_cast<float>(rib) * 0.16f; std::abs(angle) < 1.05f)
            addRectangle(drawing, band(angle, 0.03f), juce::Colour(0xff2d2d2d));
    addRectangle(drawing, band(turn, 0.05f), juce::Colour(light));
}

Drawing drawWheel()
{
    constexpr int frames = 128;
    const juce::Rectangle frame(20.0f, 212.0f);
    Drawing drawing{frame.withHeight(frames * frame.getHeight())};
    for (int index = 0; index < frames; ++index)
        addWheelFrame(drawing, frame.withY(static_cast<float>(index) * frame.getHeight()), frames - 1 - index);
    return drawing;
}

/// Draws the shadow that makes the wheel look round.
Drawing drawWheelOverlay()
{
    Drawing drawing{{10, 79}};
    const juce::Colour shade(0x700d0d0d);
    auto gradient = juce::ColourGradient::vertical(shade, shade, drawing.bounds);
    gradient.addColour(0.35, shade.withAlpha(0.0f));
    gradient.addColour(0.6, shade.withAlpha(0.0f));
    addRectangle(drawing, drawing.bounds, gradient, 2);
    return drawing;
}

Drawing drawBackground()
{
    Drawing drawing{{1380, 840}};
    addRectangle(drawing, drawing.bounds,
                 juce::ColourGradient::vertical(juce::Colour(0xff242424), juce::Colour(0xff0d0d0d), drawing.bounds));
    return drawing;
}

} // namespace

Drawing makeDrawing(Asset asset)
{
    switch (asset)
    {
    case Asset::triangle_arrow_up: return draw(triangle, black);
    case Asset::triangle_arrow_right: return turned(draw(triangle, black), 1);
    case Asset::triangle_arrow_down: return turned(draw(triangle, black), 2);
    case Asset::triangle_arrow_left: return turned(draw(triangle, black), 3);
    case Asset::logo: return drawLogo();
    case Asset::userSymbol: return draw(user, grey);
    case Asset::saveLoadButton: return draw(disk, grey);
    case Asset::panicButton: return draw(exclamation, grey);
    case Asset::minimizeOffWin: return draw(minimise, grey);
    case Asset::minimizeOnWin: return draw(minimise, light);
    case Asset::maximiseOffWin: return draw(maximise, grey);
    case Asset::maximiseOnWin: return draw(maximise, light);
    case Asset::backtonormalOff: return draw(restore, grey);
    case Asset::backtonormalOn: return draw(restore, light);
    case Asset::closeOffWin: return draw(cross, grey);
    case Asset::closeOnWin: return draw(cross, light);
    case Asset::metronome_sync: return draw(chainLink, dim);
    case Asset::metronome_syncOver: return draw(chainLink, grey);
    case Asset::metronome_syncOn: return draw(chainLink, light);
    case Asset::majorTuningSymbal: return draw(tuningFork, grey);
    case Asset::tempoSymbol: return draw(metronome, grey);
    case Asset::search_glass: return draw(magnifier, grey);
    case Asset::settings_icon: return drawGear();
    case Asset::arrowLeft: return draw(longArrow, light);
    case Asset::arrowRight: return turned(draw(longArrow, light), 2);
    case Asset::qv_addcollection: return drawAddCollection();
    case Asset::folder: return draw(folder, white);
    case Asset::microphone: return draw(microphone, light);
    case Asset::recheckButtonIconNormal: return draw(reload, grey);
    case Asset::recheckButtonIconOver: return draw(reload, silver);
    case Asset::recheckButtonIconOn: return draw(reload, light);
    case Asset::keyboard_scroll_left_arrow: return draw(shortArrow, black);
    case Asset::keyboard_scroll_right_arrow: return turned(draw(shortArrow, black), 2);
    case Asset::wheel: return drawWheel();
    case Asset::qv_wheeloverlay: return drawWheelOverlay();
    case Asset::qv_background: return drawBackground();
    }
    return {};
}

} // namespace Sampler
