import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { describedVoice, restyle } from '../speech/designed-voice.ts';
import { type Delivery, middleOf } from '../hearing/measure-speech.ts';
import { styledVoice } from '../studio/sample.ts';
import { readVoice, type Voice } from '../speech/voice.ts';
import type { Dub } from './dubs.ts';
import type { DubSegment } from '#shared/wire/dub-line.ts';
import { clamp } from '#shared/utils/clamp.ts';
import { say } from '../texts.ts';
import { SOUND } from './prepare.ts';
import { CAST, type Cast, LEARNT } from './cast-film.ts';

const OWN = 'auto:';
/** The synthesizer's steps for an octave. */
const OCTAVE = 70;
/** So far a voice follows the original up and down. */
const MOST_OCTAVES = 0.25;
const MOST_DB = 5;

export interface LineVoice {
  voice: Voice;
  /** 1 leaves the loudness as it is. */
  volume: number;
}

/** The voice that somebody has given to a line; none when it is gone. */
export async function voiceFor(service: Service, cast: Cast, id: string, instruct: string): Promise<Voice | undefined> {
  if (!id) return describedVoice(instruct, 0);
  if (id.startsWith(OWN)) return restyle(readVoice(cast[id] ?? '') ?? (await describedVoice(instruct, 0)), instruct);
  const profile = service.voices.find(id);
  return profile && styledVoice(profile, instruct);
}

/** Who speaks each line. A speaker's own voice may follow how the original is spoken, line by line. */
export async function castLines(
  service: Service,
  dub: Dub,
  lines: readonly DubSegment[],
  { instruct: usual, follow }: { instruct: string; follow: boolean },
  signal: AbortSignal,
): Promise<(line: DubSegment) => Promise<LineVoice>> {
  const cast = await completeCast(service, dub, lines, signal);
  const own = lines.filter(({ profile_id: id }) => id?.startsWith(OWN));
  const deliveries = follow ? await measure(service, dub, own, signal) : [];
  const measured = new Map(own.map((line, i) => [line.id, deliveries[i]]));
  const middles = new Map<string, Delivery>();
  for (const id of new Set(own.map((line) => line.profile_id!)))
    middles.set(id, middleOf(own.flatMap((line, i) => (line.profile_id === id ? (deliveries[i] ?? []) : []))));

  return async (line) => {
    const id = line.profile_id ?? '';
    const instruct = line.instruct || usual;
    const voice = await voiceFor(service, cast, id, instruct);
    if (!voice)
      throw new Refusal(
        422,
        say('The voice of the line “{{line}}” is gone. Choose another one for it', { line: line.text.slice(0, 60) }),
      );
    if (!id.startsWith(OWN)) return { voice, volume: 1 };
    const [now, middle] = [measured.get(line.id), middles.get(id)];
    if (!now || !middle) return { voice, volume: 1 };
    const octaves = now.hertz > 0 && middle.hertz > 0 ? Math.log2(now.hertz / middle.hertz) : 0;
    const pitch = voice.pitch + Math.round(clamp(octaves, -MOST_OCTAVES, MOST_OCTAVES) * OCTAVE);
    const louder = clamp(now.decibels - middle.decibels, -MOST_DB, MOST_DB);
    return { voice: { ...voice, pitch: clamp(pitch, 0, 99) }, volume: 10 ** (Math.round(louder) / 20) };
  };
}

/** Where in the film somebody speaks the longest, if the line is to be in their own voice. */
export function clipOfSpeaker(dub: Dub, lines: readonly DubSegment[], { profile_id: id }: DubSegment) {
  if (!id?.startsWith(OWN) || !dub.has(SOUND)) return undefined;
  const [longest] = lines
    .filter(({ profile_id }) => profile_id === id)
    .toSorted((one, other) => other.end - other.start - (one.end - one.start));
  return longest && { path: dub.pathOf(SOUND), start: longest.start, end: longest.end };
}

export const measure = async (service: Service, dub: Dub, stretches: readonly DubSegment[], signal: AbortSignal) =>
  stretches.length > 0 && dub.has(SOUND)
    ? ((await service.workshop.run(
        'measureSpeech',
        { path: dub.pathOf(SOUND), stretches: stretches.map(({ start, end }) => ({ start, end })) },
        signal,
      )) ?? [])
    : [];

type Heard = Pick<DubSegment, 'profile_id' | 'start' | 'end'>;

/** People whom the user has added speak in the film as well: their voices are learnt from their lines. */
export async function completeCast(service: Service, dub: Dub, lines: readonly Heard[], signal: AbortSignal) {
  const cast = dub.read(CAST) ?? {};
  const learnt = dub.read(LEARNT) ?? {};
  const places: typeof learnt = {};
  const added: Cast = {};
  for (const id of new Set(lines.map((line) => line.profile_id ?? ''))) {
    const theirs = lines.filter((line) => line.profile_id === id);
    const at = learnt[id];
    // Somebody else may have had the name before, and all that they say.
    const isKnown = id in cast && (!at || theirs.some(({ start, end }) => start < at.end && end > at.start));
    const [longest] = theirs.toSorted((one, other) => other.end - other.start - (one.end - one.start));
    if (!id.startsWith(OWN) || isKnown || !longest || longest.end <= longest.start || !dub.has(SOUND)) continue;
    const { start, end } = longest;
    added[id] = (await service.workshop.run('learnVoice', { path: dub.pathOf(SOUND), start, end }, signal)) ?? '';
    places[id] = { start, end };
  }
  if (Object.keys(added).length === 0) return cast;
  await dub.file(LEARNT).change((known) => ({ ...known, ...places }));
  await dub.file(CAST).change((known) => ({ ...known, ...added }));
  return { ...cast, ...added };
}
