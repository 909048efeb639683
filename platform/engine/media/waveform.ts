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
