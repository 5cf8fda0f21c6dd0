// The errors of containers and archives. No message ever holds key material.
#pragma once

#include <stdexcept>
#include <string>

namespace securefilesystem
{

struct SecureFileError : std::runtime_error
{
    using std::runtime_error::runtime_error;
};

/// A file can't be read, or what it states about itself is impossible.
struct FileAccessError : SecureFileError
{
    using SecureFileError::SecureFileError;
};

/// A plain file can't be opened, or a sound archive holds no file of that name.
struct FileNotFoundError : FileAccessError
{
    using FileAccessError::FileAccessError;
};

/// The bytes are no key, or not the key of this container.
struct KeyError : FileAccessError
{
    using FileAccessError::FileAccessError;
};

/// The output refused bytes, or was asked for something that the format can't hold.
struct WriteError : SecureFileError
{
    using SecureFileError::SecureFileError;
};

/// A file was started in an archive while another was still open.
struct ProxyCreationError : SecureFileError
{
    using SecureFileError::SecureFileError;
};

/// Bytes were given to an archive in which their file is not open.
struct ProxyDisconnectedError : SecureFileError
{
    using SecureFileError::SecureFileError;
};

/// A file in an archive was given an absolute or empty path.
struct RelativePathError : SecureFileError
{
    using SecureFileError::SecureFileError;
};

/// Calls the function, and puts the path in front of an error that doesn't name it.
template <typename Function>
auto NamingPathInErrors(const std::string& path, Function function)
{
    try
    {
        return function();
    }
    catch (const FileNotFoundError&)
    {
        throw;
    }
    catch (const KeyError& error)
    {
        throw KeyError(path + ": " + error.what());
    }
    catch (const FileAccessError& error)
    {
        throw FileAccessError(path + ": " + error.what());
    }
}

} // namespace securefilesystem
