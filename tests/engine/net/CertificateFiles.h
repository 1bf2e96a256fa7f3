/*
 * Makes a P-256 key and a certificate that names its own subject as issuer, and writes both as PEM
 * files into a new temporary folder. The folder goes with the object, so the paths hold only while
 * it lives.
 */
#pragma once

#include <openssl/pem.h>
#include <openssl/x509v3.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <string>

// A key and a certificate signed with it, each in a file, for as long as the server stands.
class CertificateFiles {
public:
    explicit CertificateFiles(const std::string& host = "localhost", bool hasExpired = false) {
        std::string folder = (std::filesystem::temp_directory_path() / "certificate-XXXXXX").string();
        // Replaces the X's in place, which is why the string isn't const.
        if (!::mkdtemp(folder.data()))
            throw std::runtime_error("No folder for the certificate");
        _folder = folder;

        EVP_PKEY* key = EVP_EC_gen("P-256");
        X509* x509 = X509_new();
        // Versions count from zero: 2 stands for X.509 v3, which extensions need.
        X509_set_version(x509, 2);
        ASN1_INTEGER_set(X509_get_serialNumber(x509), 1);
        constexpr long Day = 24 * 60 * 60;
        X509_gmtime_adj(X509_getm_notBefore(x509), -2 * Day);
        // An expired one ended a day ago; starting two days back keeps its start before its end.
        X509_gmtime_adj(X509_getm_notAfter(x509), hasExpired ? -Day : Day);
        X509_set_pubkey(x509, key);
        X509_NAME* name = X509_get_subject_name(x509);
        X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_UTF8, reinterpret_cast<const unsigned char*>(host.c_str()), -1,
                                   -1, 0);
        X509_set_issuer_name(x509, name);
        const std::string hosts = "DNS:" + host;
        // Clients compare the host with this entry. X509_add_ext takes a copy, so the extension is
        // freed here.
        X509_EXTENSION* extension = X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, hosts.c_str());
        X509_add_ext(x509, extension, -1);
        X509_EXTENSION_free(extension);
        // The signature covers all that is set above, so it has to come last.
        X509_sign(x509, key, EVP_sha256());

        Write(KeyFile(),
              [&](std::FILE* file) { return PEM_write_PrivateKey(file, key, nullptr, nullptr, 0, nullptr, nullptr); });
        Write(CertificateFile(), [&](std::FILE* file) { return PEM_write_X509(file, x509); });
        X509_free(x509);
        EVP_PKEY_free(key);
    }
    ~CertificateFiles() {
        std::error_code error;
        std::filesystem::remove_all(_folder, error);
    }
    // A copy would remove the folder while the other object still needs it.
    CertificateFiles(const CertificateFiles&) = delete;

    std::string KeyFile() const { return (_folder / "key.pem").string(); }
    std::string CertificateFile() const { return (_folder / "certificate.pem").string(); }

private:
    template <typename Writer>
    static void Write(const std::string& path, Writer writer) {
        std::FILE* file = std::fopen(path.c_str(), "w");
        // The writer is called only with an open file.
        const bool isWritten = file && writer(file) == 1;
        if (file)
            std::fclose(file);
        if (!isWritten)
            throw std::runtime_error("Can't write " + path);
    }

    std::filesystem::path _folder;
};
