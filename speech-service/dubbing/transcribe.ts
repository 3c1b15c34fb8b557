import * as v from 'valibot';
import { OUTSIDE_ASR_ENGINE } from '#shared/utils/models-and-engines.ts';
import { growing, ifSound, soundValues, usually } from '#shared/utils/stored.ts';
import type { TranscriptionEvent } from '#shared/wire/dub-events.ts';
import { listening, type Listening } from '../engines/availability.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { codeOfNamed } from '#shared/utils/code-of-named.ts';
import { commonCode } from '../speech/languages.ts';
import { SoundFile } from '../sound/sound-file.ts';
import { hearWords, heardSoFar } from '../studio/hear-words.ts';
import { languageIn, linesOf } from '../studio/transcribe.ts';
import type { Job } from '../state/jobs.ts';
import { say } from '../texts.ts';
import { noteOriginals } from './captions.ts';
import { castFilm, damagedSound } from './cast-film.ts';
import type { Dub } from './dubs.ts';
import { keptLines } from './line.ts';
import { SOUND, SPEECH } from './prepare.ts';

const keptTranscript = growing({
  /** What it was asked with. */
  speakers: ifSound(v.number()),
  final: growing({
    type: usually(v.literal('final'), 'final'),
    segments: keptLines,
    cast_sources: soundValues(growing({ profile_id: v.string() })),
    /** Earlier versions have kept the name that a server gave it. */
    source_lang: usually(v.pipe(v.string(), v.transform(codeOfNamed)), ''),
    rough: ifSound(v.boolean()),
  }),
});
type KeptTranscript = v.InferOutput<typeof keptTranscript>;
const TRANSCRIPT = { name: 'transcript.json', form: keptTranscript };

/** How far a film has been listened to. */
const HEARD = { name: 'heard.json', form: heardSoFar };

/** What is spoken in a film, as far as it is known. */
export const sourceLanguageOf = (dub: Dub): string | undefined =>
  dub.facts.language || dub.read(TRANSCRIPT)?.final.source_lang || undefined;

/** The lines that were heard in a film, if it has been listened to. */
export const linesHeard = (dub: Dub) => dub.read(TRANSCRIPT)?.final.segments ?? [];

/** Reads the words of a film. One that was read already is told again, and work that runs is followed. */
export function startTranscribing(service: Service, dub: Dub, speakers: number | undefined): Job<TranscriptionEvent> {
  const running = dub.transcription;
  if (running && !running.ended && !running.signal.aborted) return running;
  const job = service.jobs.start<TranscriptionEvent>('transcribe', (own) => transcribe(service, dub, own, speakers));
  dub.work.add(job);
  return (dub.transcription = job);
}

async function transcribe(
  service: Service,
  dub: Dub,
  job: Job<TranscriptionEvent>,
  speakers: number | undefined,
): Promise<TranscriptionEvent> {
  const ears = listening(service, languageOf(dub));
  const kept = dub.read(TRANSCRIPT);
  const { final, open } =
    kept && kept.speakers === speakers && isGood(kept, ears)
      ? { final: kept.final, open: 0 }
      : await hear(service, dub, job, { ears, speakers });
  if (open > 0)
    job.tell({
      type: 'warning',
      detail: say('Not all of the speech was understood. Lines for you to write: {{open}}', { open }),
    });
  job.tell(final);
  return { type: 'done' };
}

const languageOf = ({ facts: { language } }: Dub) => language && commonCode(language);

/** Where nothing was understood, or only roughly, another model may understand more. */
const isGood = ({ final }: KeptTranscript, { rough }: Listening) =>
  final.segments.some(({ text }) => text) && (rough || !final.rough);

async function hear(
  service: Service,
  dub: Dub,
  job: Job<TranscriptionEvent>,
  { ears, speakers }: { ears: Listening; speakers: number | undefined },
) {
  if (!dub.has(SPEECH.name) || !dub.has(SOUND)) throw new Refusal(409, say('This video is not prepared yet'));
  const { signal, progress } = job;
  const { words, language } = await understand(service, dub, job, ears);
  const tell = (share: number) =>
    progress({ type: 'progress', percent: Math.round(BEGINS.speakers + share * (BEGINS.voices - BEGINS.speakers)) });
  tell(0);
  const film = await castFilm(service, dub, words, { signal, speakers, progress: tell });
  const text = film.segments.map((one) => one.text).join(' ');
  const final: KeptTranscript['final'] = {
    type: 'final',
    ...film,
    // An engine of one language tells it also where it has understood nothing.
    source_lang: dub.facts.language || (text.trim() && (language || commonCode('Auto', text))) || '',
    rough: ears.rough || undefined,
  };
  await noteOriginals(dub, final.segments);
  await dub.write(TRANSCRIPT, { speakers, final });
  return { final, open: film.segments.filter((one) => !one.text).length };
}

/** How far the work is when a part of it begins. */
const BEGINS = { words: 5, speakers: 90, voices: 99 };

async function understand(service: Service, dub: Dub, { signal, progress }: Job<TranscriptionEvent>, ears: Listening) {
  const path = dub.pathOf(SOUND);
  if (ears.engine === OUTSIDE_ASR_ENGINE) {
    const { segments, language } = await service.transcriptionServer.transcribe(path, signal);
    return { words: segments, language };
  }
  const speech = dub.read(SPEECH);
  const seconds = await SoundFile.open(path, (sound) => sound.seconds);
  if (!speech || !seconds) throw damagedSound();
  const recording = { path, speech, language: languageOf(dub), signal };
  const pieces = await hearWords(service, ears, recording, {
    read: () => dub.read(HEARD),
    write: (heard) => dub.write(HEARD, heard),
    tell: (share) =>
      progress({ type: 'progress', percent: Math.round(BEGINS.words + share * (BEGINS.speakers - BEGINS.words)) }),
  });
  return { words: linesOf(pieces, ears), language: languageIn(pieces) };
}
