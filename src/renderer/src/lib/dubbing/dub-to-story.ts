import { fieldsOf, isRecord } from '#shared/utils/parse-record.ts';
import type { Attribution } from '#shared/wire/dub-line.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import { characterId } from '../longform/auto-cast.ts';
import { nextCastColor } from '../longform/cast.ts';
import { scriptSize } from '../longform/clear-script.ts';
import type { CastMember, LongformDraft, StoryTrack } from '../longform/draft.ts';
import { longformSession, replaceLongform } from '../longform/longform-session.ts';
import { partsOf } from './attribution.ts';
import type { DubPhase, DubSession } from './session-fields.ts';

/** One speaker's words in a line. */
interface AttributedSpan {
  source: Record<string, unknown>;
  text: string;
}

interface StoryOptions {
  profiles?: readonly Pick<VoiceProfile, 'id' | 'name'>[];
  /** Names whoever speaks the lines of nobody. */
  unknownSpeakerLabel?: string;
}

interface StoryFromDub {
  cast: CastMember[];
  tracks: Pick<StoryTrack, 'character' | 'text'>[];
  stats: { lines: number; speakers: number; skippedEmpty: number };
}

/** No speaker is called so. */
const UNATTRIBUTED = '\0unattributed';

const textOf = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : '';
const speakerOf = (source: Record<string, unknown>): string => textOf(source['speaker_id']).trim() || UNATTRIBUTED;

/**
 * A line's words by who says them, in reading order. Where the parts begin and end is only roughly known once somebody
 * has edited the words, so each word goes to the part that begins before it: none is left out.
 */
export function attributedSpans(line: unknown): AttributedSpan[] {
  const fields = fieldsOf(line);
  const text = textOf(fields['text']);
  const within = (offset: unknown) => Math.min(Math.max(Math.trunc(Number(offset)), 0), text.length);
  const parts = partsOf(fields as Attribution, text, fields['merge_parts'])
    .filter(
      (part) => isRecord(part) && Number.isFinite(Number(part.textStart)) && Number.isFinite(Number(part.textEnd)),
    )
    .map((part) => ({ source: { ...part }, start: within(part.textStart), end: within(part.textEnd) }))
    .filter(({ start, end }) => end > start)
    .toSorted((one, other) => one.start - other.start || one.end - other.end);

  const spans: { source: Record<string, unknown>; start: number }[] = [];
  let covered = 0;
  for (const { source, start, end } of parts) {
    if (end <= covered) continue;
    const last = spans.at(-1);
    if (!last) spans.push({ source, start: 0 });
    else if (speakerOf(last.source) !== speakerOf(source)) spans.push({ source, start: Math.max(start, covered) });
    covered = end;
  }
  if (spans.length === 0) spans.push({ source: fields, start: 0 });
  return spans
    .map(({ source, start }, index) => ({ source, text: text.slice(start, spans[index + 1]?.start).trim() }))
    .filter((span) => span.text !== '');
}

/** The saved voice that speaks for a character. One that was made for the film alone may since have been saved. */
function savedVoice(source: Record<string, unknown>, name: string, profiles: StoryOptions['profiles'] = []) {
  const voice = textOf(source['profile_id']);
  const bare = (text: unknown) => textOf(text).trim().toLowerCase();
  const profile = voice.startsWith('auto:')
    ? profiles.find((one) => bare(one.name) !== '' && bare(one.name) === bare(name))
    : profiles.find(({ id }) => id === voice);
  return profile?.id || null;
}

const startOf = (line: unknown): number => {
  const { start } = fieldsOf(line);
  return typeof start === 'number' && Number.isFinite(start) ? start : 0;
};

/** The speakers of a dub as characters, and what they say as their lines. Whatever else the lines hold is passed over. */
export function dubToStory(lines: unknown, { profiles, unknownSpeakerLabel }: StoryOptions = {}): StoryFromDub {
  const cast: CastMember[] = [];
  const characters = new Map<string, string>();
  const tracks: StoryFromDub['tracks'] = [];
  let skippedEmpty = 0;
  const inOrder = Array.isArray(lines) ? lines.toSorted((one, other) => startOf(one) - startOf(other)) : [];
  for (const line of inOrder) {
    const spans = attributedSpans(line);
    if (spans.length === 0) skippedEmpty++;
    for (const { source, text } of spans) {
      const speaker = speakerOf(source);
      let character = characters.get(speaker);
      if (character === undefined) {
        const name = speaker === UNATTRIBUTED ? unknownSpeakerLabel?.trim() || 'Speaker' : speaker;
        character = characterId(name, cast);
        characters.set(speaker, character);
        cast.push({ id: character, name, color: nextCastColor(cast), profileId: savedVoice(source, name, profiles) });
      }
      tracks.push({ character, text });
    }
  }
  return { cast, tracks, stats: { lines: tracks.length, speakers: cast.length, skippedEmpty } };
}

/** Puts the lines in the place of the open story. False: a book is being spoken, or nobody says anything. */
export function loadDubIntoStories(
  lines: unknown,
  { newLineId = () => crypto.randomUUID(), ...options }: StoryOptions & { newLineId?: () => string } = {},
): boolean {
  const { cast, tracks } = dubToStory(lines, options);
  return (
    tracks.length > 0 &&
    replaceLongform('stories', {
      ...longformSession.getState().drafts.stories,
      importText: '',
      lines: tracks.map((track) => ({ ...track, id: newLineId(), profileId: null })),
      cast,
      voiceCast: {},
      projectId: null,
      output: '',
      outputScript: '',
      outputMark: '',
      outputChapters: [],
      outputCachedChapters: 0,
      outputFailedChapters: 0,
    })
  );
}

/** In these phases the lines say what they will say. */
const STORY_FROM_DUB_PHASES: readonly DubPhase[] = ['editing', 'generating', 'done'];

export const canCreateStoryFromDub = ({ segments, phase }: Pick<DubSession, 'segments' | 'phase'>): boolean =>
  segments.length > 0 && STORY_FROM_DUB_PHASES.includes(phase);

/** Whether a dub would take the place of something in the open story. */
export const storiesDraftOccupied = (draft: LongformDraft): boolean =>
  scriptSize('stories', draft) > 0 ||
  draft.cast.length > 0 ||
  Object.keys(draft.voiceCast).length > 0 ||
  Boolean(draft.output || draft.outputScript || draft.outputChapters.length > 0);
