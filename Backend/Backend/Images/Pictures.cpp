#include "Backend/Images/Pictures.h"

#include "Drives.h"

#include "SecureFilesystem.h"

#include <csetjmp>
#include <cstdio>
#include <mutex>
#include <set>

#include <jerror.h>
#include <jpeglib.h>
#include <png.h>

namespace Sampler
{
namespace
{

/// The pixels of a picture. Each pixel has four bytes: red, green, blue and alpha.
struct Pixels
{
    bool allocate(std::size_t newWidth, std::size_t newHeight)
    {
        if (newWidth * newHeight > 64'000'000)
            return false;
        width = static_cast<int>(newWidth);
        height = static_cast<int>(newHeight);
        bytes.resize(4 * newWidth * newHeight);
        return true;
    }

    int width = 0, height = 0;
    std::vector<std::uint8_t> bytes;
};

bool readPng(std::string_view bytes, Pixels& pixels)
{
    png_image png{.version = PNG_IMAGE_VERSION};
    const juce::ScopeGuard release{[&] { png_image_free(&png); }};
    if (!png_image_begin_read_from_memory(&png, bytes.data(), bytes.size()) || !pixels.allocate(png.width, png.height))
        return false;
    png.format = PNG_FORMAT_RGBA;
    png.flags |= PNG_IMAGE_FLAG_16BIT_sRGB;
    return png_image_finish_read(&png, nullptr, pixels.bytes.data(), 0, nullptr) != 0;
}

/// Returns how many scans a progressive JPEG of this size may have. Each scan takes as long to decode as a complete
/// ordinary JPEG, so a malicious file with thousands of scans could block the player. Real pictures have about ten.
int getMaxScanCount(std::size_t pixelCount)
{
    return static_cast<int>(std::min<std::size_t>(800'000'000 / pixelCount, 100));
}

/// The error handler of the JPEG library must not return, so it jumps back into this function with longjmp(). Don't
/// create objects with destructors here, because the jump would skip the destructors.
bool runJpegDecoder(jpeg_decompress_struct& jpeg, std::string_view bytes, Pixels& pixels)
{
    std::jmp_buf failure;
    jpeg.client_data = &failure;
    jpeg.err->error_exit = [](j_common_ptr state) { std::longjmp(*static_cast<std::jmp_buf*>(state->client_data), 1); };
    jpeg.err->emit_message = [](j_common_ptr state, int)
    {
        if (state->err->msg_code == JWRN_JPEG_EOF)
            state->err->error_exit(state);
    };
    jpeg_progress_mgr progress{.progress_monitor = [](j_common_ptr state)
                               {
                                   const auto& picture = *reinterpret_cast<j_decompress_ptr>(state);
                                   if (picture.input_scan_number >
                                       getMaxScanCount(std::size_t{picture.image_width} * picture.image_height))
                                       state->err->error_exit(state);
                               }};
    if (setjmp(failure) != 0)
        return false;

    jpeg_create_decompress(&jpeg);
    jpeg.progress = &progress;
    jpeg_mem_src(&jpeg, reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size());
    jpeg_read_header(&jpeg, TRUE);
    if (!pixels.allocate(jpeg.image_width, jpeg.image_height))
        return false;
    jpeg.out_color_space = JCS_EXT_RGBA;
    jpeg_start_decompress(&jpeg);
    while (jpeg.output_scanline < jpeg.output_height)
    {
        auto* line = pixels.bytes.data() + std::size_t{4} * jpeg.output_width * jpeg.output_scanline;
        jpeg_read_scanlines(&jpeg, &line, 1);
    }
    return true;
}

bool readJpeg(std::string_view bytes, Pixels& pixels)
{
    jpeg_error_mgr errors{};
    jpeg_decompress_struct jpeg{.err = jpeg_std_error(&errors)};
    const juce::ScopeGuard release{[&] { jpeg_destroy_decompress(&jpeg); }};
    return runJpegDecoder(jpeg, bytes, pixels);
}

juce::Image makeImage(const Pixels& pixels)
{
    juce::Image image(juce::Image::ARGB, pixels.width, pixels.height, false);
    const juce::Image::BitmapData target(image, juce::Image::BitmapData::writeOnly);
    const auto* source = pixels.bytes.data();
    for (int y = 0; y < pixels.height; ++y)
        for (int x = 0; x < pixels.width; ++x, source += 4)
        {
            auto& pixel = *reinterpret_cast<juce::PixelARGB*>(target.getPixelPointer(x, y));
            pixel.setARGB(source[3], source[0], source[1], source[2]);
            pixel.premultiply();
        }
    return image;
}

/// Returns the content of a file. Returns an empty string if the file can't be read, or if the path leads to a pipe or
/// a device. Reading from these could block the thread forever.
std::string readBytes(const std::string& path)
try
{
    return securefilesystem::MetadataFilesystem::ReadWholeFile(path);
}
catch (const securefilesystem::FileAccessError&)
{
    return {};
}

/// Returns null if the picture can't be decoded. Remembers such pictures and doesn't decode them again, because
/// decoding a malicious picture can take seconds. JUCE's image cache doesn't help, because it only stores valid images.
juce::Image decodeUnlessRefused(const std::string& path, std::int64_t key)
{
    static std::mutex mutex;
    static std::set<std::int64_t> refusedKeys;
    if (const std::lock_guard lock(mutex); refusedKeys.contains(key))
        return {};

    const auto bytes = readBytes(path);
    auto image = decodePicture(bytes);
    // If the file couldn't be read at all, don't remember it. It may be readable next time.
    if (const std::lock_guard lock(mutex); image.isNull() && !bytes.empty())
        refusedKeys.insert(key);
    return image;
}

} // namespace

juce::Image decodePicture(std::string_view bytes)
{
    Pixels pixels;
    return readPng(bytes, pixels) || readJpeg(bytes, pixels) ? makeImage(pixels) : juce::Image();
}

juce::Image loadPicture(const juce::String& path)
{
    if (!isDriveThereAtOnce(path.toStdString()))
        return {};
    // The path may contain the name of an archive although the picture is outside of it, such as
    // "samples.qvarc/../picture.png". splitArchivePath() finds out where the picture really is. Pictures inside an
    // archive aren't supported.
    const auto place = securefilesystem::splitArchivePath(path.toStdString());
    if (!juce::File::isAbsolutePath(path) || !place.entry.empty())
        return {};

    // The key contains the time of the last change, so that a picture is read again if its file has changed.
    const juce::File file(juce::String::fromUTF8(place.file.c_str()));
    const auto key = file.hashCode64() ^ file.getLastModificationTime().toMilliseconds();
    auto image = juce::ImageCache::getFromHashCode(key);
    if (image.isNull())
    {
        image = decodeUnlessRefused(place.file, key);
        juce::ImageCache::addImageToCache(image, key);
    }
    return image;
}

} // namespace Sampler
