#pragma once

#include <string>

#include "platform/facade/facade.h"
#include "tarvex/framework/common/progress.h"

namespace tarvex {

/// Body of "GetTextureGroup": which link, into which group of textures, by which factory (null: chosen by the
/// link).
class CreateDefinitionVO final : public platform::Object {
public:
    explicit CreateDefinitionVO(std::string link, platform::Ref<Progress> handle = {},
                                std::string intoGroup = {}, const platform::Class* byFactory = nullptr)
        : urn(std::move(link)),
          progress(std::move(handle)),
          group(std::move(intoGroup)),
          factory(byFactory) {}

    const std::string urn;
    const platform::Ref<Progress> progress;
    const std::string group;
    const platform::Class* const factory;
};

/// Body of "AddDefinitionListener": waits for what the link names, and loads nothing.
class AddDefinitionListenerVO final : public platform::Object {
public:
    AddDefinitionListenerVO(std::string link, platform::Ref<Progress> handle)
        : linkage(std::move(link)), progress(std::move(handle)) {}

    const std::string linkage;
    const platform::Ref<Progress> progress;
};

/// Body of "PrepareImage": makes one picture's texture and blueprint.
class PrepareImageVO final : public platform::Object {
public:
    explicit PrepareImageVO(std::string link, std::string intoGroup = {}, platform::Ref<Progress> handle = {})
        : imageURL(std::move(link)), groupName(std::move(intoGroup)), progress(std::move(handle)) {}

    const std::string imageURL;
    const std::string groupName;
    const platform::Ref<Progress> progress;
};

/// Body of "ClearGroup".
class ContentControlVO final : public platform::Object {
public:
    explicit ContentControlVO(std::string group, platform::Ref<Progress> handle = {})
        : groupName(std::move(group)), progress(std::move(handle)) {}

    const std::string groupName;
    const platform::Ref<Progress> progress;
};

struct FactoryVO {
    std::string urn;
    platform::Ref<Progress> progress;
    std::string contentGroup;
    /// What is loaded already: the picture, the composition's data or the particle effect.
    platform::Ref<platform::Object> content;
};

/// Answers one request for a blueprint or a group. Whoever starts it holds it until the request's handle has
/// ended.
class BaseFactory : public platform::Object {
public:
    virtual void build(const FactoryVO& request) = 0;
    /// Says in the log why the request takes so long.
    virtual void longTimeReason() const;

protected:
    /// Ends the request, unless it has ended meanwhile.
    void answer(const platform::Body& data) const;

    platform::Ref<Progress> progress_;
};

/// Factories that a request may name.
struct Factory {
    static const platform::Class& AUTO();
    static const platform::Class& SINGLE_IMAGE();
    static const platform::Class& COMPOSITION();
    static const platform::Class& LIBRARY_CONTENT_GROUP();
    static const platform::Class& PARTICLE();
};

/// Chooses by the form of the link, and for files by what they hold.
class AutoDetectFactory final : public BaseFactory {
public:
    void build(const FactoryVO& request) override;
    void longTimeReason() const override;

private:
    void hand(const platform::Class& factory, FactoryVO request);
    void onLoaded(const Result& result);
    void chooseByContent(const platform::Ref<Object>& content);

    FactoryVO request_;
    platform::Ref<BaseFactory> chosen_;
};

/// Waits for the library that holds the item.
class DefinitionRequestFactory final : public BaseFactory {
public:
    void build(const FactoryVO& request) override;

private:
    void onGroupActive();

    std::string group_;
    std::string item_;
};

/// Requests for one link that overlap in time are one request.
class CreateDefinitionCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
    void checkDispose() override;
    bool survivesReload() const override { return true; }

private:
    std::string urn_;
    platform::Ref<BaseFactory> factory_;
};

class AddDefinitionListenerCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
};

class PrepareImageCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;

private:
    void onRaster(const Result& result);
    void onTexture(const Result& result);

    platform::Ref<PrepareImageVO> request_;
};

class CleanGroupCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
};

}  // namespace tarvex
