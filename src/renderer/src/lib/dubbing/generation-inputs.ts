import { presetTags } from '#shared/utils/voice-attributes.ts';
import { type DubSegment, SPEECH_INPUTS, type SpeechInput } from '#shared/wire/dub-line.ts';
import { type DubLine, textIn } from './line.ts';

/** All that a line's speech is made from. Requests and fingerprints both use it, so that they agree. */
export type SegmentGenInputs = Pick<DubSegment, SpeechInput> & {
  instruct: string;
  profile_id: string;
};

export function segmentGenInputs(line: DubLine, code: string | undefined): SegmentGenInputs {
  const voice = line.profile_id ?? '';
  const tags = presetTags(voice);
  const own = line.instruct ?? '';
  const set: Partial<DubLine & Pick<DubSegment, 'text'>> = line;
  return {
    ...Object.fromEntries(SPEECH_INPUTS.flatMap((field) => (set[field] ? [[field, set[field]]] : []))),
    text: textIn(line, code),
    instruct: tags?.length ? [...tags, own.trim()].filter(Boolean).join(', ') : own,
    profile_id: tags ? '' : voice,
  };
}
