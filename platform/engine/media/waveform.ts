/** A waveform has a value for every so many samples of the sound, and for each second so many values. */
const samplesPerValue = 1000;
const sampleRate = 48_000;
export const valuesPerSecond = sampleRate / samplesPerValue;

/** The mean of all channels at every thousandth sample, or nothing for what is no sound. */
export async function decodeWaveform(bytes: Uint8Array): Promise<readonly number[] | undefined> {
  // One that is never heard works without a loudspeaker, and at one rate everywhere.
  const context = new OfflineAudioContext(1, 1, sampleRate);
  try {
    // Decoding takes away the buffer, which may hold more than this view.
    return waveformOf(await context.decodeAudioData(bytes.slice().buffer));
  } catch {
    return undefined;
  }
}

function waveformOf(sound: AudioBuffer): number[] {
  const channels = Array.from({ length: sound.numberOfChannels }, (_, channel) => sound.getChannelData(channel));
  return Array.from({ length: Math.ceil(sound.length / samplesPerValue) }, (_, at) => {
    return channels.reduce((sum, channel) => sum + channel[at * samplesPerValue]!, 0) / channels.length;
  });
}
