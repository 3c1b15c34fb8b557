import type { DubSegment } from '#shared/wire/dub-line.ts';
import type { Service } from '../service.ts';
import { digest } from '../state/digest.ts';

const INPUTS = [
  'text',
  'instruct',
  'profile_id',
  'speed',
  'target_lang',
  'direction',
  'effect_preset',
] as const satisfies (keyof DubSegment)[];

/** The text of a line with the taught words as they are said. `language`: that of the other lines. */
export const sayLine = ({ dictionary }: Service, line: DubSegment, language: string): string =>
  dictionary.say(line.text, { language: line.target_lang || language, speaker: line.profile_id ?? '' });

/** Tells whether a line would be spoken otherwise than before. Absent fields and empty ones mean the same. */
export const fingerprint = (line: Pick<DubSegment, (typeof INPUTS)[number]>, language: string, match: string) =>
  digest([...INPUTS.map((name) => line[name] || null), language, match]);

/** Tells the same by that fingerprint, and whether it would be heard at another time or volume. */
export const soundPrint = (
  spoken: string,
  { start, end, gain }: Pick<DubSegment, 'start' | 'end' | 'gain'>,
  slot = end - start,
) => digest([spoken, start, slot, gain ?? 1]);
