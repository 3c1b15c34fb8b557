import { presetTags } from '#shared/utils/voice-attributes.ts';
import type { DubSegment } from '#shared/wire/dub-line.ts';
import { type DubLine, textIn } from './line.ts';

/** All that a line's speech is made from. Requests and fingerprints both use it, so that they agree. */
export type SegmentGenInputs = Pick<DubSegment, 'text' | 'speed' | 'target_lang' | 'direction' | 'effect_preset'> & {
  instruct: string;
  profile_id: string;
};

export function segmentGenInputs(line: DubLine, code: string | undefined): SegmentGenInputs {
  const voice = line.profile_id ?? '';
  const tags = presetTags(voice);
  const own = line.instruct ?? '';
  return {
    text: textIn(line, code),
    instruct: tags?.length ? [...tags, own.trim()].filter(Boolean).join(', ') : own,
    profile_id: tags ? '' : voice,
    ...(line.speed && { speed: line.speed }),
    ...(line.target_lang && { target_lang: line.target_lang }),
    ...(line.direction && { direction: line.direction }),
    ...(line.effect_preset && { effect_preset: line.effect_preset }),
  };
}
