#pragma once

/// The audio decoders, playbacks and mixer that the other programs play through, and the sound on HDMI.

namespace velmo {

/// What this opens is left to the platform's end.
void openAudio();

/// Passes to the television undecoded what it can decode itself.
void configureHdmiAudio();
void muteHdmiAudio(bool mute);

} // namespace velmo
