/*
 * Creates a picture from its id as text, hands its bytes to pages as Base64 and raises an event
 * once the library has loaded it. The load callback is registered in the constructor with the
 * wrapper as user data, and removed at release.
 */
#include "spimage.h"

#include "base/base64.h"
#include "methods.h"

namespace {

constexpr size_t idTextLength = 28;

void create(jspp::function_context &call)
{
    const std::string text = call.string(0);
    sp_session *const session = Factory::getInstance()->getSession();
    uint8_t id[SP_IMAGE_ID_SIZE];
    // Longer text is accepted, but only its first 28 characters are decoded; shorter text must be
    // refused first, or the decoder would read past its end.
    if (text.size() < idTextLength || base64_decode(text.c_str(), idTextLength, id, sizeof id) != 0)
        throw std::runtime_error("Failed to decode ID with base64");
    call.return_interface(adopt(sp_image_create(session, id), sp_image_release));
}

void data(SpImage &self, jspp::function_context &call)
{
    size_t size = 0;
    const void *bytes = sp_image_data(self.handle(), &size);
    if (size == 0)
        throw std::runtime_error("Image size is zero");
    // Base64 takes 4 characters for every 3 bytes begun, plus a terminator. One byte needs 5,
    // which is exactly 2 * 1 + 3; 4 bytes need 9 and get 11.
    std::vector<char> text(2 * size + 3);
    if (base64_encode(bytes, size, text.data(), text.size()) != 1)
        throw std::runtime_error("base64 encoding failed");
    call.return_string(text.data());
}

void image_loaded(sp_image *, void *self)
{
    raiseEvent(self, "ImageLoaded");
}

const Method<SpImage> members[] = {
    {"isLoaded", "", answers<sp_image_is_loaded>}, {"error", "", answers<sp_image_error>},
    {"format", "", answers<sp_image_format>},      {"data", "", data},
    {"id", "", answers<sp_image_image_id>},
};

constexpr const char *eventAttributes[] = {"onImageLoaded", nullptr};

} // namespace

SpImage::SpImage() : Wrapper(create) {}

SpImage::SpImage(sp_image *handle, opera::shared_ptr<LibWrapper> library)
    : Wrapper(handle, std::move(library), members)
{
    _event_attributes(eventAttributes);
    // As an Object, since that is what raiseOn casts the user data back to.
    Object *const self = this;
    sp_image_add_load_callback(handle, image_loaded, self);
    listensUntilRelease([=] { sp_image_remove_load_callback(handle, image_loaded, self); });
}
