/*
 * Schedules chunks of PCM on a Web Audio context as they arrive, each beginning where the last one
 * ends or a crossfade earlier. `append` moves `nextStart`, the end of the sound so far, which
 * places the next chunk and tells the watch when a finalized preview has played out. Failure,
 * another player's claim and the natural end all go through `stop`, which frees everything once.
 */
import { claimPlayback } from './playback-owner.ts';

/** Seconds on the context's clock. */
const FIRST_START = 0.03;
const LATE = 0.01;
const LATE_START = 0.02;
const WATCH_MS = 100;

export interface StreamingPreview {
  appendPcm16Base64: (text: string) => void;
  appendPcm16Bytes: (buffer: ArrayBuffer) => void;
  /** No more chunks will come: what is there plays out. */
  finalize: () => void;
  fail: () => void;
}

const contextClass = () =>
  (globalThis as { AudioContext?: typeof AudioContext }).AudioContext ??
  (globalThis as { webkitAudioContext?: typeof AudioContext }).webkitAudioContext;

export function supportsStreamingPreview() {
  return contextClass() !== undefined;
}

/** Mono samples, signed, 16 bits, little-endian; an odd last byte is dropped. */
export function decodePcm16Bytes(buffer: ArrayBuffer) {
  const view = new DataView(buffer);
  // Dividing by 32,768 keeps samples from -1 to just below 1: the bytes 00 40 read as 16,384 and
  // give 0.5.
  return Float32Array.from(
    { length: Math.floor(buffer.byteLength / 2) },
    (_, index) => view.getInt16(2 * index, true) / 32_768,
  );
}

export function decodePcm16Base64(text: string) {
  return decodePcm16Bytes(Uint8Array.from(atob(text), (char) => char.charCodeAt(0)).buffer);
}

/**
 * Plays speech while the backend is still making it: chunk after chunk, end to start or with a short crossfade.
 * `onDone` is called once, however the preview ends.
 */
export function createStreamingPreview(sampleRate: number, crossfadeMs = 0, onDone?: () => void): StreamingPreview {
  const Context = contextClass();
  if (!Context) throw new Error('Web Audio is unavailable');
  const context = new Context({ sampleRate });
  const crossfade = Math.max(0, crossfadeMs) / 1000;
  const chunks: { source: AudioBufferSourceNode; gain: GainNode }[] = [];
  let nextStart = context.currentTime + FIRST_START;
  let lastDuration = 0;
  let stopped = false;
  let complete = false;

  const stop = () => {
    if (stopped) return;
    // Set before the rest, so that an `onDone` that calls `fail` finds nothing left to do.
    stopped = true;
    clearInterval(watch);
    for (const { source, gain } of chunks) {
      source.stop();
      source.disconnect();
      gain.disconnect();
    }
    chunks.length = 0;
    context.close().catch(() => {});
    release();
    onDone?.();
  };
  // Without a group, this silences whatever plays, and any later claim calls `stop`.
  const release = claimPlayback(stop, 'output');
  const watch = setInterval(() => {
    // The context's clock stands still while suspended, so a preview that is still waiting to
    // sound isn't ended here.
    if (complete && context.currentTime >= nextStart) stop();
  }, WATCH_MS);
  if (context.state === 'suspended') context.resume().catch(() => {});

  const append = (samples: Float32Array<ArrayBuffer>) => {
    if (stopped || samples.length === 0) return;
    const duration = samples.length / sampleRate;
    // A fade can't outlast either chunk: with 0.05 s asked for and a chunk of 0.02 s, it is 0.02
    // s.
    let fade = chunks.length === 0 ? 0 : Math.min(crossfade, lastDuration, duration);
    let start = nextStart - fade;
    // With `nextStart` at 1.00, a fade of 0.05 and the clock at 0.97, 0.95 has passed: the chunk
    // starts at 0.99 and fades for 0.01.
    if (start < context.currentTime + LATE) {
      start = context.currentTime + LATE_START;
      // A late chunk overlaps only what is left of the one before.
      fade = Math.max(0, Math.min(fade, nextStart - start));
    }
    const buffer = context.createBuffer(1, samples.length, sampleRate);
    buffer.copyToChannel(samples, 0);
    const source = new AudioBufferSourceNode(context, { buffer });
    const gain = new GainNode(context);
    source.connect(gain).connect(context.destination);
    if (fade > 0) {
      chunks
        .at(-1)
        ?.gain.gain.setValueAtTime(1, start)
        .linearRampToValueAtTime(0, start + fade);
      gain.gain.setValueAtTime(0, start).linearRampToValueAtTime(1, start + fade);
    }
    source.start(start);
    chunks.push({ source, gain });
    lastDuration = duration;
    nextStart = start + duration;
  };

  return {
    appendPcm16Base64: (text) => append(decodePcm16Base64(text)),
    appendPcm16Bytes: (buffer) => append(decodePcm16Bytes(buffer)),
    finalize() {
      complete = true;
      // Nothing was scheduled, so there is no end to wait for.
      if (chunks.length === 0) stop();
    },
    fail: stop,
  };
}
