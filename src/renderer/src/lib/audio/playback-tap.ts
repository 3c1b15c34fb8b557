import { publishFarEnd } from './far-end.ts';
import { emitFrames, WORKLET_URL } from './frames.ts';

let shared: Promise<AudioContext> | undefined;

/**
 * One context for every tap of the page: a browser gives out only a few, and players come and go by the hundred.
 * It runs at the device's own rate, since everything that is tapped is heard through it.
 */
function sharedContext() {
  shared ??= (async () => {
    const context = new AudioContext();
    try {
      await context.audioWorklet.addModule(WORKLET_URL);
      return context;
    } catch (error) {
      shared = undefined;
      await context.close();
      throw error;
    }
  })();
  return shared;
}

/** An element can be routed into a context only once in its life. */
const tapped = new WeakMap<HTMLMediaElement, MediaElementAudioSourceNode>();

/** Another site's sound is withheld from the audio graph: an element routed into it would fall silent. */
function isOwnSound({ currentSrc }: HTMLMediaElement) {
  const { protocol, origin } = new URL(currentSrc, document.baseURI);
  return protocol === 'data:' || origin === location.origin;
}

/**
 * Feeds what the element plays to the echo canceller, in frames of `frameSize` samples at `sampleRate`.
 * The element keeps sounding after the returned detach.
 */
export async function attachPlaybackTap(
  element: HTMLMediaElement | null,
  { sampleRate = 16_000, frameSize = 320 } = {},
): Promise<() => void> {
  if (!element || !isOwnSound(element)) return () => {};
  const context = await sharedContext();
  let source = tapped.get(element);
  if (!source) {
    source = context.createMediaElementSource(element);
    source.connect(context.destination);
    tapped.set(element, source);
  }
  // Not awaited: without a device a context may stay suspended for good.
  if (context.state === 'suspended') context.resume().catch(() => {});
  return emitFrames(source, { sampleRate, frameSize, channels: 1 }, publishFarEnd);
}
