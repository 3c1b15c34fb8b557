/*
 * Puts one short sentence through the real speaking path, into a borrowed folder, and turns the
 * outcome into a plain result. A failure or a timeout comes back as ok false with its message;
 * only the caller's own cancelling leaves as an exception.
 */
import { join } from 'node:path';
import type { Service } from '../service.ts';
import { speakInAdvance } from '../speech/studio.ts';
import { OUTPUT_RATE } from '../speech/tasks.ts';
import { designVoice } from '../speech/voice.ts';

const SENTENCE = 'One, two, three.';
const LIMIT_MS = 60_000;

/** Speaks a sentence for nobody: what works here works in a take. */
export async function testSpeaker(service: Service, signal: AbortSignal) {
  const began = performance.now();
  const limit = AbortSignal.timeout(LIMIT_MS);
  const duration = () => Math.round(performance.now() - began);
  try {
    const seconds = await service.scratch.lend((folder) =>
      speakInAdvance(
        service,
        { text: SENTENCE, language: 'English', voice: designVoice('', 0) },
        join(folder, 'test.wav'),
        AbortSignal.any([signal, limit]),
      ),
    );
    return {
      ok: true,
      timed_out: false,
      audio_seconds: seconds,
      sample_rate: OUTPUT_RATE,
      duration_ms: duration(),
      runtime_device: 'CPU',
      message: 'The engine speaks.',
    };
  } catch (error) {
    // Goes first, because both signals end the speaking alike: a caller who left gets the abort,
    // not a report.
    signal.throwIfAborted();
    const message = error instanceof Error ? error.message : String(error);
    return { ok: false, timed_out: limit.aborted, duration_ms: duration(), message };
  }
}
