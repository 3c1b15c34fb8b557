import { existsSync } from 'node:fs';
import { rename } from 'node:fs/promises';
import { join } from 'node:path';
import { type Engine, PRESETS } from '../engines/catalogue.ts';
import { speakerFor } from '../engines/voice-model.ts';
import { surely } from '../native/listen-surely.ts';
import type { Extract } from '../native/ports.ts';
import type { Service } from '../service.ts';
import { commonCode } from '../speech/languages.ts';
import { readableClip } from '../sound/readable-sound.ts';
import type { SayLine } from '../speech/recital.ts';
import type { Line } from '../speech/speak-line.ts';
import { codeAtAnyPace, rangeOf, type Voice, writeVoice } from '../speech/voice.ts';
import { readableText } from './readable-text.ts';
import { convertedClip, type Profile } from './voices.ts';

/** So much of a recording tells a voice. */
const CLIP_S = 20;
/** Whatever stays below it is silence to everybody. */
const AUDIBLE = 0.001;
/** Between the voices of men and those of women, in hertz. */
const MIDDLE = 150;

/** Who speaks: a saved voice by its id, or somebody in a recording of any format. */
interface Person {
  voice: Voice;
  speaker?: string | undefined;
  clip?: Extract | undefined;
}

interface LineSpeaker {
  sayLine: SayLine;
  /** Whether no model speaks: models read numbers and abbreviations by themselves. */
  isBuiltIn: boolean;
}

/** What speaks the lines of a text: the model of the engine, or the built-in voice where there is none for it. */
export function lineSpeaker(
  service: Service,
  task: 'speak' | 'narrate',
  { engine, language, ...person }: Person & { engine: Engine; language: string },
): LineSpeaker {
  const { workshop, engines } = service;
  // Takes have a thread of their own, which is to stay warm.
  const finish = (line: Line, signal: AbortSignal) => workshop.run(task, line, task === 'narrate' ? signal : undefined);
  const builtIn: LineSpeaker = {
    sayLine: async (line, signal) =>
      finish({ ...line, text: await readableText(service, line.text, line.language) }, signal),
    isBuiltIn: true,
  };
  const weights = speakerFor(service, engine, language);
  if (!weights) return builtIn;
  const clip = engine.supports_cloning ? clipOf(service, person) : undefined;
  // A voice without a recording can't be copied.
  if (engine.supports_cloning && !clip) return builtIn;

  const speak = async (line: Line, own: Extract | undefined, signal: AbortSignal) => {
    const model = await engines.speaker(weights, signal, { books: task === 'narrate' });
    const { voice, hertz } = own ? { voice: own } : presetFor(person.voice, await model.pitches());
    const { text, speed, craft } = line;
    const code = commonCode(language) ?? '';
    const utterance = { text, language: code, voice, speed, seed: craft.seed, steps: craft.steps };
    const said = await surely(() => model.speak(utterance));
    // The length of a chapter doesn't show that nobody speaks in it.
    if (!said.samples.some((sample) => Math.abs(sample) > AUDIBLE))
      service.journal.write(`${weights.id} gave only silence for ${text.length} characters`);
    return { ...said, hertz };
  };
  const sayLine: SayLine = async (line, signal) => {
    const own = clip && { ...clip, path: await keptClip(service, clip.path, signal) };
    const raw = await speak(line, own, signal);
    return finish({ ...line, raw }, signal);
  };
  return { sayLine, isBuiltIn: false };
}

/** Converted once and kept beside the clip, since every line of a book needs it. */
async function keptClip({ scratch }: Service, path: string, signal: AbortSignal): Promise<string> {
  const kept = convertedClip(path);
  if (existsSync(kept)) return kept;
  return scratch.lend(async (folder) => {
    const readable = await readableClip(path, signal, { to: join(folder, 'clip.wav') });
    if (readable === path) return path;
    // Only whole: another line may look for it at any time.
    await rename(readable, kept);
    return kept;
  });
}

export const clipIn = (path: string): Extract => ({ path, start: 0, end: CLIP_S });

/** The recording of a voice. Books and films know it only by its code. */
function clipOf({ voices }: Service, { voice, speaker, clip }: Person): Extract | undefined {
  if (clip) return clip;
  const code = codeOf(voice);
  const sounds = ({ voice: own, locked_voice }: Profile) => codeAtAnyPace(locked_voice ?? own) === code;
  const profile = (speaker && voices.find(speaker)) || voices.list.find(sounds);
  const file = profile && (profile.locked_audio_path ?? profile.ref_audio_path);
  const path = file && voices.pathOf(file);
  return path && existsSync(path) ? clipIn(path) : undefined;
}

const codeOf = (voice: Voice) => codeAtAnyPace(writeVoice(voice));

/**
 * Which of a model's own voices speaks, by how high each does. The ready-made ones are different people, who speak as
 * themselves; for any other voice `hertz` tells how high the nearest one speaks, who is to sound like it.
 */
export function presetFor(voice: Voice, pitches: readonly number[]): { voice: number; hertz?: number | undefined } {
  const { hertz } = rangeOf(voice);
  const isAlike = (pitch: number) => pitch > MIDDLE === hertz > MIDDLE;
  const alike = pitches.flatMap((pitch, number) => (isAlike(pitch) ? [number] : []));
  const presets = Object.values(PRESETS).filter((preset) => isAlike(rangeOf(preset).hertz));
  const place = presets.findIndex((preset) => codeOf(preset) === codeOf(voice));
  if (place >= 0 && alike.length > 0) return { voice: alike[place % alike.length]! };
  const distances = pitches.map((pitch) => Math.abs(Math.log2(pitch / hertz)));
  const nearest = distances.indexOf(Math.min(...distances));
  return { voice: nearest, hertz: pitches[nearest] };
}
