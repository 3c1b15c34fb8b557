/*
 * Plays two bursts of a tone through a delay line into a fake microphone stream and adds up how
 * many seconds of loud sound reach the callback before finish resolves.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { Microphone } from '#page/lib/dictation/live/microphone.ts';
import { levelOf } from '#page/lib/recording/input-level.ts';

test.each([
  ['as late as it says', 0.3, 300],
  ['later than it says', 0.15, 10],
])('a last word after a pause is heard whole by a microphone that is %s', async (_, late, latency) => {
  const context = new AudioContext();
  onTestFinished(() => context.close());
  const voice = new GainNode(context, { gain: 0 });
  const air = new DelayNode(context, { delayTime: late });
  const ear = new MediaStreamAudioDestinationNode(context);
  const throat = new OscillatorNode(context);
  throat.connect(voice).connect(air).connect(ear);
  throat.start();
  // The reported latency is in milliseconds, the delay in seconds: 300 matches 0.3, while 10 is
  // far less than 0.15.
  Object.defineProperty(ear.stream.getAudioTracks()[0]!, 'stats', { value: { deliveredFrames: 1, latency } });
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockResolvedValue(ear.stream);

  let heard = 0;
  const onSound = (frame: Float32Array) => (heard += levelOf(frame) > 0.5 ? frame.length / 16_000 : 0);
  const microphone = new Microphone({ signal: new AbortController().signal, onSound, onLost() {} });
  await microphone.open('');
  const now = context.currentTime;
  for (const [from, until] of [
    [0.1, 0.4],
    [0.8, 1],
  ] as const) {
    voice.gain.setValueAtTime(1, now + from);
    voice.gain.setValueAtTime(0, now + until);
  }
  await vi.waitUntil(() => context.currentTime >= now + 1, { interval: 5, timeout: 5000 });
  await microphone.finish();
  // The bursts last 0.3 and 0.2 seconds, so 0.5 is whole. The second ends at about the moment of
  // stopping, with its tail still on its way through the delay.
  expect(heard).toBeGreaterThan(0.47);
});
