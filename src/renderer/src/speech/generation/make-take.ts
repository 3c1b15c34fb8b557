/*
 * Carries one take from the chosen settings to the published result, one awaited step after the
 * other. The style words are settled first, because the composed request contains them, and the
 * same request later supplies the text and settings that are kept. A failure or an abort in either
 * awaited step throws to the caller, so the previous output stays in place.
 */
import { setLatestOutput } from './latest-output.ts';
import { rememberTake } from '../takes/take-memory.ts';
import { composeTake, settingsOfTake, speakerOf, writtenInstruct, type TakeSituation } from './compose-take.ts';
import { generateClone, type GenerateResult } from './generate-clone.ts';
import type { GenerateInput } from './generate-form.ts';
import { recordTakeSpeed } from './quality-offer.ts';
import { announceInstructWarnings, announceResultNotices } from './result-notices.ts';

interface MakeTakeOptions {
  signal: AbortSignal;
  onProgress: (percent: number) => void;
  /** Whether the time went into loading the model, too. */
  modelLoaded: () => boolean;
}

function recordSpeed({ engine }: TakeSituation, input: GenerateInput, result: GenerateResult): void {
  const { durationSeconds, genTimeSeconds } = result;
  if (!engine || durationSeconds === null || genTimeSeconds === null) return;
  recordTakeSpeed(engine.id, engine.effective_device, {
    chars: input.text.trim().length,
    audioSeconds: durationSeconds,
    renderSeconds: genTimeSeconds,
    steps: result.steps,
    at: Date.now(),
  });
}

/** From what was chosen to the finished take, which then stands at the foot of the page and can be made again. */
export async function makeTake(situation: TakeSituation, options: MakeTakeOptions): Promise<void> {
  const { signal, onProgress, modelLoaded } = options;
  const written = writtenInstruct(situation);
  const freeform = situation.engine?.instruct_vocabulary === 'freeform';
  // Only an engine without a freeform vocabulary has its style reduced to known words; an empty
  // style skips the reading and its warnings.
  const instruct = written && !freeform ? await announceInstructWarnings(written, signal) : written;
  const input = composeTake(situation, instruct);
  const result = await generateClone(input, { signal, onProgress });
  announceResultNotices(result);
  // Asked only now, since the answer can change while the request runs.
  if (!modelLoaded()) recordSpeed(situation, input, result);
  setLatestOutput(result, input.text, speakerOf(situation));
  // A take made from a request is shown but not remembered here.
  if (!situation.request) rememberTake(result.id, settingsOfTake(situation, input, result.steps));
}
