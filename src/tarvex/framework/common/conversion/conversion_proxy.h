#pragma once

#include <deque>
#include <string>
#include <vector>

#include "platform/facade/facade.h"
#include "tarvex/framework/common/progress.h"

namespace tarvex {

class BaseConverter;
class ConversionProxy;

/// One conversion: first the job that is worked on, then its result. Subclasses hold what was made.
class BaseConversionResult : public platform::Object {
public:
    void dispose() override;

    /// From 0 to 1.
    double progress() const { return progress_; }
    bool complete() const { return progress_ == 1; }
    /// The link or item name that the result was made for.
    const std::string& url() const { return url_; }
    void setURL(std::string url) { url_ = std::move(url); }
    const platform::Ref<Object>& target() const { return target_; }

    // For the queue and its converters.
    void start(platform::Ref<Object> target, platform::Ref<Progress> progressObject,
               BaseConverter* converter);
    void setProgress(double value);
    /// Answers the caller with this result.
    void completeConvertation();
    void internalConvert(double timeLeft);
    /// A finished result keeps nothing of what it was made from.
    void clearLoadingVars();

private:
    platform::Ref<Object> target_;
    platform::Ref<Progress> progressObject_;
    platform::Ref<BaseConverter> converter_;
    double progress_ = 0;
    std::string url_;
};

/// Turns one kind of content into another.
class BaseConverter : public platform::Object {
public:
    virtual bool check(const Object& target) const = 0;
    /// A new, empty result. Converters that answer at once, inside the request, make none.
    virtual platform::Ref<BaseConversionResult> generateSubObject() const { return {}; }
    /// One bounded step of work on the job; called again until the job reports 1.
    virtual void convert(BaseConversionResult* job, Object& target) = 0;

    /// Works on the job until it is complete or the time is spent.
    void internalConvert(double timeLeft, BaseConversionResult& job);

protected:
    ConversionProxy& proxy() const { return *proxy_; }

private:
    friend class ConversionProxy;
    platform::Weak<ConversionProxy> proxy_;
};

/// A queue of conversions, worked off in the order of the requests within a time limit for each frame.
class ConversionProxy : public platform::Proxy {
public:
    static constexpr int atEnd = 9999;

    void addConverter(platform::Ref<BaseConverter> converter, int index = atEnd);
    /// −1 when there is none of exactly this class.
    int getConverterIndex(const platform::Class& converterClass) const;
    template <class Converter>
    Converter* getConverter() const {
        for (const auto& converter : converters_) {
            if (auto* found = dynamic_cast<Converter*>(converter.get())) return found;
        }
        return nullptr;
    }

    /// The first converter that accepts the target takes it. `progress` ends with the result, or with a text
    /// when nothing accepts it; a text as target (the loader's failure) never is.
    void convert(const platform::Body& target, platform::Ref<Progress> progress = {});

protected:
    double timeLimit_ = 5;  // milliseconds of a frame

private:
    void convertingProcess();

    std::vector<platform::Ref<BaseConverter>> converters_;
    std::deque<platform::Ref<BaseConversionResult>> queue_;
};

}  // namespace tarvex
