/** Samples of the sound for each value of a waveform. */
const samplesPerValue = 1000;
const sampleRate = 48_000;
export const valuesPerSecond = sampleRate / samplesPerValue;

/** The mean of all channels at every thousandth sample, or undefined if the file isn't a sound. */
export async function decodeWaveform(bytes: Uint8Array): Promise<readonly number[] | undefined> {
  // An offline context works without an audio device, and has the same sample rate everywhere.
  const context = new OfflineAudioContext(1, 1, sampleRate);
  try {
    // Pass a copy, because decoding detaches the buffer, which may hold more than this view.
    const sound = await context.decodeAudioData(bytes.slice().buffer);
    return waveformOf(Array.from({ length: sound.numberOfChannels }, (_, channel) => sound.getChannelData(channel)));
  } catch {
    return undefined;
  }
}

export function waveformOf(channels: readonly Float32Array[]): number[] {
  const length = Math.ceil((channels[0]?.length ?? 0) / samplesPerValue);
  return Array.from({ length }, (_, at) => {
    return channels.reduce((sum, channel) => sum + channel[at * samplesPerValue]!, 0) / channels.length;
  });
}
