#include "engine/net/SignedRequest.h"

#include "engine/net/Curl.h"

#include <memory>

namespace Engine {

namespace {

SignedRequest::Failure FailureOf(CURLcode code) {
    using Failure = SignedRequest::Failure;
    switch (code) {
    case CURLE_OK:
        return Failure::None;
    case CURLE_COULDNT_RESOLVE_HOST:
    case CURLE_COULDNT_RESOLVE_PROXY:
    case CURLE_COULDNT_CONNECT:
    case CURLE_SSL_CONNECT_ERROR:
    case CURLE_SEND_ERROR:
        return Failure::Unsent;
    case CURLE_OPERATION_TIMEDOUT:
    case CURLE_GOT_NOTHING:
    case CURLE_PARTIAL_FILE:
    case CURLE_RECV_ERROR:
    case CURLE_ABORTED_BY_CALLBACK:
        return Failure::AnswerLost;
    default:
        return Failure::Refused;
    }
}

std::size_t Ignore(const char*, std::size_t size, std::size_t count, void*) {
    return size * count;
}

int StopIfCanceled(void* isCanceled, curl_off_t, curl_off_t, curl_off_t, curl_off_t) {
    return *static_cast<const std::atomic<bool>*>(isCanceled) ? 1 : 0;
}

} // namespace

SignedRequest::Result SignedRequest::Send(const std::atomic<bool>& isCanceled) const {
    const std::unique_ptr<CURL, void (*)(CURL*)> handle(curl_easy_init(), curl_easy_cleanup);
    curl_slist* list = nullptr;
    for (const std::string& header : headers)
        list = curl_slist_append(list, header.c_str());
    const std::unique_ptr<curl_slist, void (*)(curl_slist*)> headerList(list, curl_slist_free_all);
    const auto set = [&](CURLoption option, auto value) {
        curl_easy_setopt(handle.get(), option, value);
    };
    set(CURLOPT_URL, address.c_str());
    set(CURLOPT_PROTOCOLS_STR, "https");
    set(CURLOPT_HTTPHEADER, headerList.get());
    set(CURLOPT_POSTFIELDSIZE, static_cast<long>(body.size()));
    set(CURLOPT_POSTFIELDS, body.c_str());
    set(CURLOPT_AWS_SIGV4, ("aws:amz:" + region + ":" + service).c_str());
    set(CURLOPT_USERPWD, (accessId + ":" + accessKey).c_str());
    set(CURLOPT_TIMEOUT_MS, static_cast<long>(timeoutMs));
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_QUICK_EXIT, 1L); // without waiting for the look-up of a name
    set(CURLOPT_WRITEFUNCTION, &Ignore);
    set(CURLOPT_NOPROGRESS, 0L);
    set(CURLOPT_XFERINFOFUNCTION, &StopIfCanceled);
    set(CURLOPT_XFERINFODATA, const_cast<std::atomic<bool>*>(&isCanceled));
    if (!trustedCertificate.empty())
        set(CURLOPT_CAINFO, trustedCertificate.c_str());
    Result result{.failure = FailureOf(curl_easy_perform(handle.get()))};
    long status = 0;
    if (result.failure == Failure::None)
        curl_easy_getinfo(handle.get(), CURLINFO_RESPONSE_CODE, &status);
    result.status = static_cast<int>(status);
    return result;
}

} // namespace Engine
