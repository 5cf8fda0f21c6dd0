#include "Certificate.h"

#include <openssl/pem.h>
#include <openssl/x509v3.h>

#include <memory>

namespace service
{
namespace
{

constexpr long secondsADay = 24 * 60 * 60;

void require(bool condition)
{
    if (!condition)
        throw std::runtime_error("The certificate for HTTPS could not be created.");
}

template <typename T, typename Release>
std::unique_ptr<T, Release> own(T* object, Release release)
{
    require(object != nullptr);
    return {object, release};
}

auto create(const std::string& path)
{
    return own(BIO_new_file(path.c_str(), "w"), BIO_free);
}

void setNames(X509* certificate, const std::string& name)
{
    auto* subject = X509_get_subject_name(certificate);
    const auto* title = reinterpret_cast<const unsigned char*>("VESK test service");
    require(X509_NAME_add_entry_by_txt(subject, "CN", MBSTRING_ASC, title, -1, -1, 0));
    require(X509_set_issuer_name(certificate, subject));

    const auto host =
        own(X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, name.c_str()), X509_EXTENSION_free);
    require(X509_add_ext(certificate, host.get(), -1));
}

} // namespace

Certificate makeCertificate(const std::filesystem::path& folder, const std::string& name)
{
    const auto key = own(EVP_EC_gen("P-256"), EVP_PKEY_free);
    const auto certificate = own(X509_new(), X509_free);
    require(X509_set_version(certificate.get(), X509_VERSION_3));
    require(X509_gmtime_adj(X509_getm_notBefore(certificate.get()), -secondsADay));
    require(X509_gmtime_adj(X509_getm_notAfter(certificate.get()), 30 * secondsADay));
    require(X509_set_pubkey(certificate.get(), key.get()));
    setNames(certificate.get(), name);
    require(X509_sign(certificate.get(), key.get(), EVP_sha256()) > 0);

    std::filesystem::create_directories(folder);
    Certificate files{folder / "certificate.pem", folder / "key.pem"};
    require(PEM_write_bio_X509(create(files.file).get(), certificate.get()));
    require(
        PEM_write_bio_PrivateKey(create(files.privateKeyFile).get(), key.get(), nullptr, nullptr, 0, nullptr, nullptr));
    return files;
}

} // namespace service
