#pragma once

/// The functions of the libav libraries, which are loaded when the first of these is called. Those libraries
/// bring a hundred others, and a program that plays nothing yet would wait for them longer than for all else
/// in its start.
///
/// Code in the namespace velmo finds these before the libraries' own declarations; what is missing here
/// doesn't link.

#include <atomic>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/avstring.h>
#include <libavutil/display.h>
#include <libavutil/opt.h>
#include <libavutil/sha.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

namespace velmo {

/// Ends the program when it isn't there, as the dynamic linker would.
void *findLibavFunction(const char *name);

template <class Function>
class LibavFunction {
public:
    explicit constexpr LibavFunction(const char *name) : m_name(name) {}

    operator Function *() const
    {
        void *function = m_function.load(std::memory_order_acquire);
        if (!function)
            m_function.store(function = findLibavFunction(m_name), std::memory_order_release);
        return reinterpret_cast<Function *>(function);
    }

private:
    const char *m_name;
    mutable std::atomic<void *> m_function = nullptr;
};

#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wignored-attributes"
#define LIBAV(name) inline const LibavFunction<decltype(::name)> name(#name)

LIBAV(av_buffer_create);
LIBAV(av_channel_layout_default);
LIBAV(av_channel_layout_from_mask);
LIBAV(av_dict_get);
LIBAV(av_display_rotation_get);
LIBAV(av_find_input_format);
LIBAV(av_find_program_from_stream);
LIBAV(av_frame_alloc);
LIBAV(av_frame_copy_props);
LIBAV(av_frame_free);
LIBAV(av_frame_get_side_data);
LIBAV(av_free);
LIBAV(av_freep);
LIBAV(av_log_set_level);
LIBAV(av_malloc);
LIBAV(av_match_list);
LIBAV(av_new_packet);
LIBAV(av_opt_get_int);
LIBAV(av_opt_set);
LIBAV(av_opt_set_int);
LIBAV(av_packet_alloc);
LIBAV(av_packet_clone);
LIBAV(av_packet_free);
LIBAV(av_packet_get_side_data);
LIBAV(av_packet_unref);
LIBAV(av_parser_close);
LIBAV(av_parser_init);
LIBAV(av_parser_parse2);
LIBAV(av_probe_input_buffer2);
LIBAV(av_read_frame);
LIBAV(av_rescale);
LIBAV(av_rescale_q);
LIBAV(av_seek_frame);
LIBAV(av_sha_alloc);
LIBAV(av_sha_final);
LIBAV(av_sha_init);
LIBAV(av_sha_update);
LIBAV(av_stream_get_side_data);
LIBAV(av_strlcpy);
LIBAV(av_utf8_decode);
LIBAV(avcodec_align_dimensions);
LIBAV(avcodec_alloc_context3);
LIBAV(avcodec_default_get_buffer2);
LIBAV(avcodec_descriptor_get_by_name);
LIBAV(avcodec_find_decoder);
LIBAV(avcodec_flush_buffers);
LIBAV(avcodec_free_context);
LIBAV(avcodec_get_type);
LIBAV(avcodec_open2);
LIBAV(avcodec_parameters_alloc);
LIBAV(avcodec_parameters_copy);
LIBAV(avcodec_parameters_free);
LIBAV(avcodec_parameters_to_context);
LIBAV(avcodec_receive_frame);
LIBAV(avcodec_send_packet);
LIBAV(avformat_alloc_context);
LIBAV(avformat_close_input);
LIBAV(avformat_find_stream_info);
LIBAV(avformat_flush);
LIBAV(avformat_open_input);
LIBAV(avio_alloc_context);
LIBAV(avio_context_free);
LIBAV(avio_read);
LIBAV(avio_seek);
LIBAV(avio_size);
LIBAV(swr_alloc_set_opts2);
LIBAV(swr_convert);
LIBAV(swr_free);
LIBAV(swr_get_out_samples);
LIBAV(swr_init);
LIBAV(swr_set_matrix);
LIBAV(sws_freeContext);
LIBAV(sws_getCoefficients);
LIBAV(sws_getContext);
LIBAV(sws_scale);
LIBAV(sws_setColorspaceDetails);

#undef LIBAV
#pragma GCC diagnostic pop

} // namespace velmo
