#pragma once

#include "object.h"

/// A picture, which loads in the background and then raises "ImageLoaded". Pages get its id and its bytes as
/// Base64.
class SpImage : public Wrapper<sp_image, sp_image_add_ref, sp_image_release> {
public:
    SpImage();
    SpImage(sp_image *handle, opera::shared_ptr<LibWrapper> library);
};
