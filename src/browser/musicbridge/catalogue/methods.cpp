/*
 * Base64 text for image ids, and links made from page text for the classes' "create" methods.
 */
#include "methods.h"

#include "base/base64.h"

std::string imageIdText(const uint8_t *id)
{
    char text[29];
    return base64_encode(id, SP_IMAGE_ID_SIZE, text, sizeof text) == 1 ? text : "";
}

Created<sp_link> linkOf(jspp::function_context &call)
{
    const std::string text = call.string(0);
    // Called only for its throw when no session exists.
    Factory::getInstance()->getSession();
    return {required(sp_link_create_from_string(text.c_str())), sp_link_release};
}
