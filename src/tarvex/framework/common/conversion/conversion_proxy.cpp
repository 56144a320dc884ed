/*
 * Takes a piece of content, finds the first registered converter that accepts it, and either runs
 * that converter at once without a job or queues a job for it. A ticker callback then works on the
 * front job until the frame's time is spent, and the job carries target, converter and progress
 * handle from one frame to the next. A job leaves the queue when it is complete or has thrown, and
 * its caller's handle is then finished with the job itself as the result.
 */
#include "tarvex/framework/common/conversion/conversion_proxy.h"

#include <algorithm>

#include "platform/core/clock.h"
#include "tarvex/framework/common/callers.h"
#include "tarvex/framework/common/tickers_mediator.h"

namespace tarvex {

using platform::Clock;
using platform::Ref;

void BaseConversionResult::dispose() {
    clearLoadingVars();
    Object::dispose();
}

void BaseConversionResult::start(Ref<Object> target, Ref<Progress> progressObject, BaseConverter* converter) {
    target_ = std::move(target);
    progressObject_ = std::move(progressObject);
    converter_ = converter;
}

void BaseConversionResult::setProgress(double value) {
    progress_ = value;
    // `Progress::setTime` throws on a handle that has ended, so such a handle is let go of first
    // and the job goes on without it.
    if (progressObject_ && progressObject_->inPool()) progressObject_.reset();
    if (progressObject_) progressObject_->setTime(value);
}

void BaseConversionResult::completeConvertation() {
    // The handle is taken out of the job before it is finished, so a second call finds none and
    // does nothing. One-step converters call this from `convert`, and the queue calls it again
    // afterwards.
    endHandle(std::exchange(progressObject_, {}), Ref<Object>(this));
}

void BaseConversionResult::internalConvert(double timeLeft) { converter_->internalConvert(timeLeft, *this); }

void BaseConversionResult::clearLoadingVars() {
    progressObject_.reset();
    converter_.reset();
    target_.reset();
}

void BaseConverter::internalConvert(double timeLeft, BaseConversionResult& job) {
    // The time is looked at between steps only, so one long step can overrun the limit.
    const double finishTime = Clock::realMs() + timeLeft;
    while (!job.complete() && finishTime > Clock::realMs()) convert(&job, *job.target());
}

void ConversionProxy::addConverter(Ref<BaseConverter> converter, int index) {
    converter->proxy_ = this;
    // The clamp makes the default of 9999 an append. In a list of three, index 1 puts the new
    // converter second and so ahead of the last two in the search.
    const int place = std::clamp(index, 0, static_cast<int>(converters_.size()));
    converters_.insert(converters_.begin() + place, std::move(converter));
}

int ConversionProxy::getConverterIndex(const platform::Class& converterClass) const {
    for (std::size_t i = 0; i < converters_.size(); ++i) {
        if (converters_[i]->exactClass() == converterClass) return static_cast<int>(i);
    }
    return -1;
}

void ConversionProxy::convert(const platform::Body& target, Ref<Progress> progress) {
    Object* const object = target.object<Object>();
    const auto accepts = [object](const Ref<BaseConverter>& converter) { return converter->check(*object); };
    const auto found =
        object ? std::find_if(converters_.begin(), converters_.end(), accepts) : converters_.end();
    if (found == converters_.end()) {
        const std::string name =
            object ? std::string(object->exactClass().name) : target.value().asText("null");
        if (progress) progress->finishProcess("Converter for " + name + "  not existence");
        return;
    }
    const Ref<BaseConverter> converter = *found;
    const Ref<BaseConversionResult> job = converter->generateSubObject();
    if (!job) {
        converter->convert(nullptr, *object);
        return;
    }
    job->start(object, std::move(progress), converter.get());
    queue_.push_back(job);
    if (auto* tickers = view().get<TickersMediator>())
        tickers->subscribe({this, &ConversionProxy::convertingProcess});
}

void ConversionProxy::convertingProcess() {
    double now = Clock::realMs();
    const double deadline = now + timeLimit_;
    // All jobs of one call share the limit: with 5 ms and a first job that takes 2, the next one
    // gets about 3.
    while (deadline > now && !queue_.empty()) {
        const Ref<BaseConversionResult> job = queue_.front();
        // A picture that cannot be converted must not hold up those behind it.
        const bool sound =
            platform::guarded("Conversion of " + job->url(), [&] { job->internalConvert(deadline - now); });
        // An unfinished job stays in front and goes on at the next call. One that threw is
        // dropped, and its caller gets the job as it stands.
        if (sound && !job->complete()) break;
        queue_.pop_front();
        job->completeConvertation();
        job->clearLoadingVars();
        now = Clock::realMs();
    }
    if (!queue_.empty()) return;
    if (auto* tickers = view().get<TickersMediator>())
        tickers->unsubscribe({this, &ConversionProxy::convertingProcess});
}

}  // namespace tarvex
