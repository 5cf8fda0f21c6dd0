// The exceptions for containers and archives. Their messages never contain any keys.
#pragma once

#include <stdexcept>
#include <string>

namespace securefilesystem
{

struct SecureFileError : std::runtime_error
{
    using std::runtime_error::runtime_error;
};

/// Thrown if a file can't be read or is damaged.
struct FileAccessError : SecureFileError
{
    using SecureFileError::SecureFileError;
};

/// Thrown if a plain file can't be opened, or if an archive doesn't contain the file.
struct FileNotFoundError : FileAccessError
{
    using FileAccessError::FileAccessError;
};

/// Thrown if a key isn't valid, or doesn't belong to the container.
struct KeyError : FileAccessError
{
    using FileAccessError::FileAccessError;
};

/// Thrown if a file can't be written, or if its format doesn't support the new content.
struct WriteError : SecureFileError
{
    using SecureFileError::SecureFileError;
};

/// Thrown if a new file is started in an archive while another one is still open.
struct ProxyCreationError : SecureFileError
{
    using SecureFileError::SecureFileError;
};

/// Thrown if bytes are written to a file in an archive, but this file isn't open.
struct ProxyDisconnectedError : SecureFileError
{
    using SecureFileError::SecureFileError;
};

/// Thrown if a file is added to an archive, but its path is empty or absolute. Paths in archives must be relative.
struct RelativePathError : SecureFileError
{
    using SecureFileError::SecureFileError;
};

/// Calls the function. If it throws an exception whose message lacks the path, adds the path to the message.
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
