import { ALL_FORMATS, AudioSampleSink, BlobSource, Input, type AudioSample, type InputAudioTrack } from 'mediabunny';
import { TRIM_RATE, type Stretch } from './trim.ts';
import { writeWav } from './write-wav.ts';

/** Fine enough for the closest look at a wave. */
const BLOCKS_PER_SECOND = 400;
const TOLD_MS = 200;

/** The sound of a recording or film that is read piece by piece: hours of it take no more memory than minutes. */
export interface OpenRecording {
  /** In seconds. */
  duration: number;
  /** How loud it gets between two moments, from 0 to 1; nothing where it hasn't been read yet. */
  loudness: (from: number, to: number) => number;
  /** Up to which moment it has been read. */
  readTo: () => number;
  /** Reads all of it for its loudness, and tells of more from time to time. Gives its loudest moment, as it is. */
  listen: (signal: AbortSignal, onMore: () => void) => Promise<number>;
  /** A stretch as a recording of its own, with all channels as one. */
  cut: (stretch: Stretch) => Promise<Blob>;
}

/** Null for a film without sound. What can't be read is an error. */
export async function openRecording(file: Blob): Promise<OpenRecording | null> {
  const input = new Input({ source: new BlobSource(file), formats: ALL_FORMATS });
  const track = await input.getPrimaryAudioTrack();
  if (!track) return null;
  if (!(await track.canDecode())) throw new Error('The sound cannot be decoded');
  const duration = await track.computeDuration();
  const blocks = new Float32Array(Math.ceil(duration * BLOCKS_PER_SECOND));
  let full = 0;
  let readTo = 0;
  const peak = (from: number, to: number) => {
    let loudest = 0;
    for (let block = Math.floor(from * BLOCKS_PER_SECOND); block < to * BLOCKS_PER_SECOND; block++)
      loudest = Math.max(loudest, blocks[block] ?? 0);
    return loudest;
  };
  return {
    duration,
    loudness: (from, to) => (full ? peak(from, to) / full : 0),
    readTo: () => readTo,
    async listen(signal, onMore) {
      let told = performance.now();
      for await (const { loudest, end } of measure(track, blocks)) {
        if (signal.aborted) return full;
        full = Math.max(full, loudest);
        readTo = end;
        if (performance.now() - told < TOLD_MS) continue;
        told = performance.now();
        onMore();
      }
      onMore();
      return full;
    },
    cut: (stretch) => cut(track, stretch),
  };
}

function samplesOf(piece: AudioSample, channel: number): Float32Array {
  const samples = new Float32Array(piece.numberOfFrames);
  piece.copyTo(samples, { planeIndex: channel, format: 'f32-planar' });
  return samples;
}

/** Fills in the loudness of each block, and gives that of each piece. */
async function* measure(
  track: InputAudioTrack,
  blocks: Float32Array,
): AsyncGenerator<{ loudest: number; end: number }> {
  for await (const piece of new AudioSampleSink(track).samples()) {
    const { timestamp, sampleRate, numberOfFrames } = piece;
    const values = samplesOf(piece, 0);
    piece.close();
    let loudest = 0;
    for (let frame = 0; frame < numberOfFrames; frame++) {
      const loudness = Math.abs(values[frame]!);
      const block = Math.floor((timestamp + frame / sampleRate) * BLOCKS_PER_SECOND);
      if (loudness > (blocks[block] ?? 1)) blocks[block] = loudness;
      if (loudness > loudest) loudest = loudness;
    }
    yield { loudest, end: timestamp + numberOfFrames / sampleRate };
  }
}

async function cut(track: InputAudioTrack, { start, end }: Stretch): Promise<Blob> {
  let sound = new Float32Array();
  let rate = TRIM_RATE;
  for await (const piece of new AudioSampleSink(track).samples(start, end)) {
    const { timestamp, sampleRate, numberOfChannels } = piece;
    if (sound.length === 0) {
      rate = sampleRate;
      sound = new Float32Array(Math.floor((end - start) * rate));
    }
    const from = Math.round((timestamp - start) * rate);
    for (let channel = 0; channel < numberOfChannels; channel++)
      samplesOf(piece, channel).forEach((sample, frame) => {
        const place = from + frame;
        if (place >= 0 && place < sound.length) sound[place]! += sample / numberOfChannels;
      });
    piece.close();
  }
  if (sound.length === 0) throw new Error('Nothing was cut');
  // The browser filters what a lower rate can't hold; simpler ways leave a hiss.
  const plain = await writeWav(sound, rate).arrayBuffer();
  const lowered = await new OfflineAudioContext(1, 1, TRIM_RATE).decodeAudioData(plain);
  return writeWav(lowered.getChannelData(0), TRIM_RATE);
}
