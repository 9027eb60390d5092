// The least that shows a page with WPE WebKit, into memory: the yardstick for the browser. It prints a line
// for each picture whose first pixel is dark, as the sample app's is.

#include <wayland-server.h>
#include <wpe/fdo.h>
#include <wpe/unstable/fdo-shm.h>
#include <wpe/webkit.h>

#include <cstdio>

namespace {

wpe_view_backend_exportable_fdo *exportable;

void takePicture(void *, wpe_fdo_shm_exported_buffer *buffer)
{
    const auto *pixel = static_cast<const uint8_t *>(
        wl_shm_buffer_get_data(wpe_fdo_shm_exported_buffer_get_shm_buffer(buffer)));
    if (pixel[1] < 128 && pixel[3] == 255) {
        std::puts("picture");
        std::fflush(stdout);
    }
    wpe_view_backend_exportable_fdo_dispatch_release_shm_exported_buffer(exportable, buffer);
    wpe_view_backend_exportable_fdo_dispatch_frame_complete(exportable);
}

} // namespace

int main(int, char **argv)
{
    wpe_loader_init("libWPEBackend-fdo-1.0.so.1");
    wpe_fdo_initialize_shm();
    wpe_view_backend_exportable_fdo_client client = {};
    client.export_shm_buffer = takePicture;
    exportable = wpe_view_backend_exportable_fdo_create(&client, nullptr, 1280, 720);
    wpe_view_backend *backend = wpe_view_backend_exportable_fdo_get_view_backend(exportable);

    WebKitWebView *view = webkit_web_view_new(webkit_web_view_backend_new(backend, nullptr, nullptr));
    wpe_view_backend_add_activity_state(backend, wpe_view_activity_state_visible |
                                                     wpe_view_activity_state_focused |
                                                     wpe_view_activity_state_in_window);
    webkit_settings_set_enable_media(webkit_web_view_get_settings(view), false);
    webkit_web_view_load_uri(view, argv[1]);
    for (;;)
        g_main_context_iteration(nullptr, true);
}
