#include "handles.h"

namespace {

long referencesHeld = 0;

} // namespace

void velmo::music::Handle::addReference()
{
    ++referencesHeld;
    if (m_references++ == 0)
        m_self = shared_from_this();
}

void velmo::music::Handle::release()
{
    --referencesHeld;
    if (--m_references == 0)
        const auto last = std::move(m_self);
}

long sp_references_held()
{
    return referencesHeld;
}

#define COUNTED(type)                                                                                        \
    void type##_add_ref(type *handle)                                                                        \
    {                                                                                                        \
        handle->addReference();                                                                              \
    }                                                                                                        \
    void type##_release(type *handle)                                                                        \
    {                                                                                                        \
        handle->release();                                                                                   \
    }

COUNTED(sp_album)
COUNTED(sp_albumbrowse)
COUNTED(sp_artist)
COUNTED(sp_artistbrowse)
COUNTED(sp_image)
COUNTED(sp_link)
COUNTED(sp_playlist)
COUNTED(sp_playlistcontainer)
COUNTED(sp_search)
COUNTED(sp_toplistbrowse)
COUNTED(sp_track)
COUNTED(sp_user)
