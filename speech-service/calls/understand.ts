import type { Service } from '../service.ts';
import { LINE_RATE } from '../speech/rates.ts';
import { listenLive } from '../studio/listen-live.ts';
import { UNKNOWN_WORDS } from './agent-words.ts';

/** Last words are still understood after the line has ended, but nobody waits longer for them. */
const PATIENCE_MS = 20_000;

/** The words of what somebody says on the phone; none while nothing is known of them, or when it was only noise. */
export async function understand(service: Service, sound: Int16Array, ended: boolean) {
  const samples = Buffer.from(sound.buffer, sound.byteOffset, sound.byteLength);
  const signal = AbortSignal.timeout(PATIENCE_MS);
  const answer = await listenLive(service, { samples, sampleRate: LINE_RATE, ended, signal });
  const words = [...answer.settled.map(({ text }) => text), answer.partial].filter(Boolean).join(' ');
  return words || (ended && answer.missed.length > 0 ? UNKNOWN_WORDS : '');
}
