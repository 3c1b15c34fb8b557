import { type DubSegment, SPEECH_INPUTS, type SpeechInput } from '#shared/wire/dub-line.ts';
import type { Service } from '../service.ts';
import { sayFor } from '../engines/voice-model.ts';
import { digest } from '../state/digest.ts';
import type { Manner } from './manner.ts';
import type { TrackLine } from './track.ts';

/** The text of a line with the taught words as they are said. `language`: that of the other lines. */
export const sayLine = (service: Service, line: DubSegment, language: string): string =>
  sayFor(service, service.activeEngine, line.text, {
    language: line.target_lang || language,
    speaker: line.profile_id ?? '',
  });

/** What isn't as usual. Only that is noted: dubs that were spoken before know nothing of the rest. */
function unusual({ timing, fit, steps, guidance }: Manner) {
  const settings = {
    ...(timing !== 'strict_slot' && { timing, fit }),
    ...(steps && { steps }),
    ...(guidance !== 2 && { guidance }),
  };
  return Object.keys(settings).length > 0 ? [settings] : [];
}

/** Tells whether a line would be spoken otherwise than before. Absent fields and empty ones mean the same. */
export function fingerprint(line: Pick<DubSegment, SpeechInput>, language: string, manner: Manner) {
  const { speed, instruct, match } = manner;
  const spoken = { ...line, speed: line.speed || (speed !== 1 && speed), instruct: line.instruct || instruct };
  return digest([...SPEECH_INPUTS.map((name) => spoken[name] || null), language, match, ...unusual(manner)]);
}

/** Tells the same by that fingerprint, and whether it would be heard at another time or volume. */
export const soundPrint = (
  spoken: string,
  { start, end, gain }: Pick<DubSegment, 'start' | 'end' | 'gain'>,
  slot = end - start,
) => digest([spoken, start, slot, gain ?? 1]);

/** The same of a line as it is heard. */
export const printOf = (line: TrackLine) => soundPrint(line.hash, line, line.slot);

/** By the line. */
export const printsOf = (lines: readonly TrackLine[]): Record<string, string> =>
  Object.fromEntries(lines.map((line) => [line.id, printOf(line)]));
