/*
 * Tries out an engine by having it speak a short sentence into a scratch folder, and reports the
 * outcome as a result instead of throwing. Obstacles known beforehand are reported without
 * speaking. An engine that copies voices takes two rounds: the first engine records a clip, which
 * the tested one then imitates.
 */
import { join } from 'node:path';
import { FIRST_ENGINE } from '#shared/utils/models-and-engines.ts';
import type { GgufSelfTestResult } from '#shared/wire/engines.ts';
import { whyNot } from '../engines/availability.ts';
import { type Engine, findSpeaker, requireEngine } from '../engines/catalogue.ts';
import { localModelOf } from '../engines/voice-model.ts';
import { findModel } from '../models/catalogue.ts';
import type { Service } from '../service.ts';
import { designVoice } from '../speech/designed-voice.ts';
import { OUTPUT_RATE } from '../sound/rates.ts';
import { plainWords, say, sayPhrase } from '../texts.ts';
import { clipIn } from './line-speaker.ts';
import { speakInAdvance, type Wish } from './studio.ts';

function whyMute(service: Service, engine: Engine) {
  const model = findModel(engine.model ?? '');
  // Either a local model for this engine or its catalogue model on the shelf will do.
  const present = localModelOf(service, engine.id) ?? (model && service.shelf.has(model));
  return present ? undefined : say('The model of this engine is not downloaded yet.');
}

const SENTENCE = 'One, two, three.';
const LIMIT_MS = 60_000;

type Tested = GgufSelfTestResult & Required<Pick<GgufSelfTestResult, 'duration_ms' | 'message'>>;

/** Speaks a sentence for nobody: what works here works in a take. */
export async function testSpeaker(service: Service, engine: Engine, signal: AbortSignal): Promise<Tested> {
  const hindrance = whyNot(service, engine) ?? whyMute(service, engine);
  if (hindrance) return { ok: false, timed_out: false, duration_ms: 0, message: sayPhrase(hindrance) };
  const began = performance.now();
  // Made once, so both rounds share the 60 seconds.
  const limit = AbortSignal.timeout(LIMIT_MS);
  const duration = () => Math.round(performance.now() - began);
  try {
    const seconds = await service.scratch.lend(async (folder) => {
      const speak = (wish: Pick<Wish, 'engine' | 'clip'>, name: string) => {
        const sentence = { text: SENTENCE, language: 'English', voice: designVoice({}, 0) };
        return speakInAdvance(service, { ...sentence, ...wish }, join(folder, name), AbortSignal.any([signal, limit]));
      };
      if (!findSpeaker(service.shelf, engine)) return speak({ engine }, 'test.wav');
      // One that copies voices needs somebody to copy.
      await speak({ engine: requireEngine(FIRST_ENGINE) }, 'clip.wav');
      // Only this round's length is returned; that of the clip is dropped.
      return speak({ engine, clip: clipIn(join(folder, 'clip.wav')) }, 'test.wav');
    });
    return {
      ok: true,
      timed_out: false,
      audio_seconds: seconds,
      sample_rate: OUTPUT_RATE,
      duration_ms: duration(),
      runtime_device: 'CPU',
      message: say('The engine speaks.'),
    };
  } catch (error) {
    // A caller who gave up gets the abort thrown. What remains, the time limit included, becomes a
    // failed result, and timed_out tells the two apart.
    signal.throwIfAborted();
    const message = plainWords(error);
    return { ok: false, timed_out: limit.aborted, duration_ms: duration(), message };
  }
}
