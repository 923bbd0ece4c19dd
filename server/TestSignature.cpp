#include "server/TestSignature.h"

#include <openssl/evp.h>
#include <openssl/hmac.h>

#include "base/Base64.h"

std::string testSignature(const std::string& key, const std::string& text) {
    Bytes digest(EVP_MAX_MD_SIZE);
    unsigned length = 0;
    HMAC(EVP_sha256(), key.data(), static_cast<int>(key.size()),
         reinterpret_cast<const unsigned char*>(text.data()), text.size(), digest.data(), &length);
    digest.resize(length);
    return toBase64(digest);
}
