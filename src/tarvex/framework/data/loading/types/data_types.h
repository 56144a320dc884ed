#pragma once

#include <array>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/app/codec.h"
#include "platform/app/xml.h"
#include "platform/app/zip.h"
#include "platform/scene/bitmap.h"
#include "tarvex/framework/common/raster/vector_item.h"
#include "tarvex/framework/data/loading/types/base_data.h"

namespace tarvex {

/// A picture. One that cannot be read is answered too, in the state STATE_LOADING_ERROR and one pixel large.
class DataIMAGE final : public BaseData {
public:
    static constexpr std::array<std::string_view, 3> EXTENSIONS{".jpg", ".jpeg", ".png"};
    enum State { STATE_EMPTY, STATE_FULL, STATE_LOADING_ERROR };
    using Picture = std::shared_ptr<const platform::Bitmap>;

    DataIMAGE() = default;
    explicit DataIMAGE(Picture picture);
    /// Stands for a missing image: one pixel.
    static const platform::Ref<DataIMAGE>& EMPTY();

    Picture image;

    State state() const { return state_; }
    const std::string& errorReason() const { return errorReason_; }
    int width() const;
    int height() const;
    /// Bytes of the last good read.
    std::size_t size() const { return size_; }
    bool hasBeenLoaded() const { return hasBeenLoaded_; }
    bool isRestorable() const { return !address_.empty(); }

    /// Lets the pixels go; `restore` reads them again.
    void clear();
    void restore(platform::Ref<Progress> progress = {});
    void dispose() override;

protected:
    void load(const std::string& address) override;
    void onRead(platform::Bytes& bytes) override;
    void onReadError(const std::string& reason) override;
    void onProgress(double time) override;

private:
    void onDecoded(platform::DecodedImage& decoded);
    void end(Picture picture, State state);

    std::string address_;
    State state_ = STATE_EMPTY;
    std::string errorReason_;
    std::size_t size_ = 0;
    bool hasBeenLoaded_ = false;
    platform::Ref<Progress> restoring_;
};

/// A file of loose data. Whoever handles "EditLoadedContent" may change it in place.
class DataJSON : public BaseData {
public:
    static constexpr std::array<std::string_view, 1> EXTENSIONS{".json"};

    DataJSON() = default;
    /// Complete at once: data that was not read from a file.
    explicit DataJSON(platform::Value existing, std::string url = {});

    platform::Value data;

protected:
    void onRead(platform::Bytes& bytes) override;
};

/// Loose data in the packed binary form.
class DataAMF final : public BaseData {
public:
    static constexpr std::array<std::string_view, 1> EXTENSIONS{".amf"};
    platform::Value data;

protected:
    void onRead(platform::Bytes& bytes) override;
};

class DataTEXT final : public BaseData {
public:
    static constexpr std::array<std::string_view, 1> EXTENSIONS{".txt"};
    std::string text;

protected:
    void onRead(platform::Bytes& bytes) override;
};

/// A sound as it lies in its file; the player of sounds unpacks it.
class DataSound final : public BaseData {
public:
    static constexpr std::array<std::string_view, 2> EXTENSIONS{".mp3", ".ogg"};
    std::shared_ptr<const platform::Bytes> sound;

protected:
    void onRead(platform::Bytes& bytes) override;
};

/// A particle effect ("…/particle.pex") with the picture beside it ("texture.png").
class DataParticle final : public BaseData {
public:
    static constexpr std::array<std::string_view, 1> EXTENSIONS{".pex"};
    platform::XmlElement config;
    DataIMAGE::Picture texture;

    void dispose() override;

protected:
    void load(const std::string& address) override;
    void onRead(platform::Bytes& bytes) override;

private:
    void completeWhenBothAreHere();

    bool hasConfig_ = false;
    platform::Ref<DataIMAGE> picture_;
};

/// A library of sounds or pictures: a zip of its items. A link may go on with the name of an item.
class DataLibrary final : public BaseData {
public:
    static constexpr std::array<std::string_view, 1> EXTENSIONS{".kit"};
    using Exemplars = std::vector<platform::Ref<VectorItem>>;
    /// Makes the pictures that can draw themselves. The game shows pictures that are drawn already and has
    /// none.
    static inline std::function<Exemplars(const std::vector<platform::ZipItem>&)> reader;

    std::string rebuildURL(std::string_view url) const override;

    /// The contents of an item; null when there is none of this name.
    const platform::Bytes* getDefinition(std::string_view name) const;
    std::vector<std::string> getAllDefinitions() const;
    platform::Ref<VectorItem> getExemplar(std::string_view name) const;
    /// The last one first.
    std::vector<std::string> getAllNames() const;
    void dispose() override;

protected:
    void onRead(platform::Bytes& bytes) override;

private:
    std::vector<platform::ZipItem> items_;
    Exemplars exemplars_;
};

/// The data of a loaded JSON or AMF file; absent for anything else.
const platform::Value& loadedData(const platform::Body& answer);

}  // namespace tarvex
