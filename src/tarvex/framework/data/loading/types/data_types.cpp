/*
 * Turns the bytes of a read file into pictures, loose data, text, sounds, particle effects or
 * libraries. The plain types parse inside onRead and call completeLoading; an exception thrown
 * there goes back to BaseData::onAnswer, which fails the read. Pictures decode in the background,
 * remember their address so that cleared pixels can be read again, and answer a failed read with a
 * one-pixel picture. A particle effect waits for two reads, its own and that of a picture it makes
 * itself.
 */
#include "tarvex/framework/data/loading/types/data_types.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "platform/app/background.h"
#include "platform/core/errors.h"
#include "tarvex/framework/common/callers.h"
#include "tarvex/utils/log.h"

namespace tarvex {

using platform::Bytes;
using platform::Ref;

namespace {

// Failed pictures and EMPTY() share this one bitmap; it is const, so none of them can alter it for
// the others.
DataIMAGE::Picture onePixel() {
    static const auto picture = std::make_shared<const platform::Bitmap>(1, 1);
    return picture;
}

}  // namespace

// state_ tests the member image, because the parameter is empty after the move; image must
// therefore stay declared before state_. Without an address such a picture cannot be restored.
DataIMAGE::DataIMAGE(Picture picture) : image(std::move(picture)), state_(image ? STATE_FULL : STATE_EMPTY) {
    internalComplete({});
}

const Ref<DataIMAGE>& DataIMAGE::EMPTY() {
    static const auto empty = platform::make<DataIMAGE>(onePixel());
    return empty;
}

int DataIMAGE::width() const {
    if (!image) throw platform::ThrowError("Невозможно получить значение ширины растра если он отсутсвует.");
    return image->width;
}

int DataIMAGE::height() const {
    if (!image) throw platform::ThrowError("Невозможно получить значение высоты растра если он отсутсвует.");
    return image->height;
}

// The first read takes the same path as later ones, so two handles are at work during it:
// progress_ for the requester and restoring_ for those who call restore meanwhile.
void DataIMAGE::load(const std::string& address) {
    address_ = address;
    restore();
}

// A call during a running read joins it: its handle is merged and no second read starts. If a
// picture is present, the handle ends at once. That holds for the one-pixel picture of a failed
// read too, so clear has to come before restore to read that file again.
void DataIMAGE::restore(Ref<Progress> progress) {
    if (!isRestorable()) throw platform::ThrowError("Невозможно возобновить картинку без ссылки.");
    if (restoring_) {
        if (progress) restoring_->merge(*progress);
        return;
    }
    restoring_ = progress ? progress : Progress::get();
    if (image) {
        std::exchange(restoring_, nullptr)->finishProcess(Ref<DataIMAGE>(this));
    } else {
        read(address_);
    }
}

void DataIMAGE::onProgress(double time) {
    BaseData::onProgress(time);
    if (restoring_ && !restoring_->inPool()) restoring_->setTime(time);
}

// The size is taken before the bytes move into the task. restoring_ stays set until onDecoded, so
// the read still counts as running although its loader is gone.
void DataIMAGE::onRead(Bytes& bytes) {
    size_ = bytes.size();
    platform::Background::run([packed = std::move(bytes)] { return platform::decodeImage(packed); },
                              {this, &DataIMAGE::onDecoded});
}

void DataIMAGE::onDecoded(platform::DecodedImage& decoded) {
    if (!restoring_) return;  // cleared meanwhile
    if (decoded.bitmap.empty()) {
        onReadError(decoded.error);
        return;
    }
    hasBeenLoaded_ = true;
    errorReason_.clear();
    end(std::make_shared<const platform::Bitmap>(std::move(decoded.bitmap)), STATE_FULL);
}

// Ends the read as completed, not failed: requesters receive the object with its single pixel and
// learn of the error from state() and errorReason().
void DataIMAGE::onReadError(const std::string& reason) {
    errorReason_ = reason.empty() ? "no picture" : reason;
    log::errorWithoutStackTrace("\"", url(), "\": ", errorReason_);
    end(onePixel(), STATE_LOADING_ERROR);
}

// Picture and state are set before either handle ends, so listeners find them in place. restoring_
// is emptied before completeLoading, so a listener that calls restore is not merged into a handle
// about to end.
void DataIMAGE::end(Picture picture, State newState) {
    image = std::move(picture);
    state_ = newState;
    const auto restoring = std::exchange(restoring_, nullptr);
    completeLoading();
    endHandle(restoring, Ref<DataIMAGE>(this));
}

// A read still running is answered as completed, with an empty picture. address_ is kept, which is
// what lets restore work later.
void DataIMAGE::clear() {
    closeStream();
    end(nullptr, STATE_EMPTY);
}

void DataIMAGE::dispose() {
    image = nullptr;
    BaseData::dispose();
    if (restoring_ && !restoring_->inPool())
        std::exchange(restoring_, nullptr)->fail("the picture was removed");
}

DataJSON::DataJSON(platform::Value existing, std::string url) : data(std::move(existing)) {
    internalComplete(std::move(url));
}

// Unparsable text comes back as an absent value; the parser's message is thrown and becomes the
// reason in the failed handle.
void DataJSON::onRead(Bytes& bytes) {
    std::string error;
    data = platform::parseJson(platform::textOf(bytes), &error);
    if (data.isAbsent()) throw std::runtime_error(error);
    completeLoading();
}

void DataAMF::onRead(Bytes& bytes) {
    const auto unpacked = platform::inflateRaw(bytes);
    if (!unpacked) throw std::runtime_error("the packed data is damaged");
    std::string error;
    data = platform::parseAmf(*unpacked, &error);
    if (data.isAbsent()) throw std::runtime_error(error);
    completeLoading();
}

void DataTEXT::onRead(Bytes& bytes) {
    text = platform::textOf(bytes);
    completeLoading();
}

// The shared buffer lets a player go on holding the sound after this object is gone.
void DataSound::onRead(Bytes& bytes) {
    sound = std::make_shared<const Bytes>(std::move(bytes));
    completeLoading();
}

// "fx/particle.pex?3" gives "fx/texture.png?3": only the file name is exchanged, so folder and
// revision carry over. The address is complete by then, hence the empty storage and revision for
// the picture.
void DataParticle::load(const std::string& address) {
    constexpr std::string_view file = "particle.pex";
    std::string pictureAddress = address;
    const auto place = pictureAddress.find(file);
    if (place != std::string::npos) pictureAddress.replace(place, file.size(), "texture.png");
    picture_ = platform::make<DataIMAGE>();
    picture_->internalLoad(pictureAddress, {}, {}, Progress::get({this, [this] {
                                                                      texture = picture_->image;
                                                                      completeWhenBothAreHere();
                                                                  }}));
    read(address);
}

void DataParticle::onRead(Bytes& bytes) {
    auto parsed = platform::parseXml(platform::textOf(bytes));
    if (!parsed) throw std::runtime_error("no XML");
    config = std::move(*parsed);
    hasConfig_ = true;
    completeWhenBothAreHere();
}

// Called when either half arrives, in whatever order; the first call finds the other one lacking.
// A texture that could not be read is one pixel and not null, so it does not hold the effect back.
void DataParticle::completeWhenBothAreHere() {
    if (hasConfig_ && texture) completeLoading();
}

void DataParticle::dispose() {
    if (picture_) picture_->dispose();
    BaseData::dispose();
}

// "sounds.kit/click" has ".kit" at 6, and 6 + 4 characters leave "sounds.kit". Links to different
// items thus lead to the same file; a link without the extension stays whole.
std::string DataLibrary::rebuildURL(std::string_view url) const {
    const auto place = url.find(EXTENSIONS[0]);
    return std::string(place == url.npos ? url : url.substr(0, place + EXTENSIONS[0].size()));
}

void DataLibrary::onRead(Bytes& bytes) {
    auto items = platform::readZip(bytes);
    if (!items) throw std::runtime_error("the library is damaged");
    items_ = std::move(*items);
    if (reader) exemplars_ = reader(items_);
    completeLoading();
}

// The pointer leads into items_ and is void after dispose. If a name occurs twice, the first item
// is found.
const Bytes* DataLibrary::getDefinition(std::string_view name) const {
    const auto found = std::ranges::find(items_, name, &platform::ZipItem::name);
    return found == items_.end() ? nullptr : &found->bytes;
}

std::vector<std::string> DataLibrary::getAllDefinitions() const {
    std::vector<std::string> names;
    for (const platform::ZipItem& item : items_) names.push_back(item.name);
    return names;
}

Ref<VectorItem> DataLibrary::getExemplar(std::string_view name) const {
    const auto found =
        std::ranges::find_if(exemplars_, [name](const auto& item) { return item->name() == name; });
    return found == exemplars_.end() ? nullptr : *found;
}

std::vector<std::string> DataLibrary::getAllNames() const {
    std::vector<std::string> names;
    for (auto item = exemplars_.rbegin(); item != exemplars_.rend(); ++item) names.push_back((*item)->name());
    return names;
}

void DataLibrary::dispose() {
    items_.clear();
    exemplars_.clear();
    BaseData::dispose();
}

// The reference points into the loaded object and lasts no longer than it; the static value gives
// the remaining case something to refer to.
const platform::Value& loadedData(const platform::Body& answer) {
    static const platform::Value absent;
    if (const auto* json = answer.object<DataJSON>()) return json->data;
    if (const auto* amf = answer.object<DataAMF>()) return amf->data;
    return absent;
}

}  // namespace tarvex
