import * as v from 'valibot';
import type { TranscriptionEvent } from '#shared/wire/dub-events.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { commonCode } from '../speech/languages.ts';
import { findWords } from '../studio/transcribe.ts';
import type { Job } from '../state/jobs.ts';
import { noteOriginals } from './captions.ts';
import type { Dub } from './dubs.ts';
import { keptLines } from './line.ts';
import { SOUND, SPEECH } from './prepare.ts';
import { autoProfileId } from '#shared/utils/auto-profile-id.ts';

/** What each speaker's own voice sounds like, by its id. */
export const CAST = { name: 'cast.json', form: v.record(v.string(), v.string()) };
export type Cast = v.InferOutput<typeof CAST.form>;

export const keptTranscript = v.object({
  /** What it was asked with. */
  speakers: v.optional(v.number()),
  final: v.object({
    type: v.literal('final'),
    segments: keptLines,
    cast_sources: v.record(v.string(), v.object({ profile_id: v.string() })),
    source_lang: v.string(),
    rough: v.optional(v.boolean()),
  }),
});
type KeptTranscript = v.InferOutput<typeof keptTranscript>;
const TRANSCRIPT = { name: 'transcript.json', form: keptTranscript };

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
  const kept = dub.read(TRANSCRIPT);
  const { final, open } =
    kept && kept.speakers === speakers ? { final: kept.final, open: 0 } : await hear(service, dub, job, speakers);
  if (open > 0)
    job.tell({
      type: 'warning',
      detail: `This speech backend knows only words that it has spoken itself. Lines for you to write: ${open}`,
    });
  job.tell(final);
  return { type: 'done' };
}

async function hear(
  service: Service,
  dub: Dub,
  { signal, progress }: Job<TranscriptionEvent>,
  speakers: number | undefined,
) {
  const speech = dub.read(SPEECH);
  if (!speech || !dub.has(SOUND)) throw new Refusal(409, 'This film is not prepared yet');
  progress({ type: 'progress', percent: 5 });
  const path = dub.pathOf(SOUND);
  const { known, words, language } = await findWords(service, { path, signal });
  progress({ type: 'progress', percent: words ? 80 : 15 });
  const heard = await service.workshop.run('hearFilm', { path, speech, known, words, speakers }, signal);
  if (!heard) throw new Refusal(409, 'The sound of this film is damaged. Choose the film again');
  const { lines, voices } = heard;
  service.listens = true;
  const nameOf = (speaker: number) => `Speaker ${speaker + 1}`;
  const cast: Cast = Object.fromEntries(voices.map((voice, speaker) => [autoProfileId(nameOf(speaker)), voice]));
  await dub.change(CAST, () => cast);
  const text = lines.map((line) => line.text).join(' ');
  const final: KeptTranscript['final'] = {
    type: 'final',
    segments: lines.map(({ speaker, ...line }, at) => ({
      id: String(at + 1),
      ...line,
      start: round(line.start),
      end: round(line.end),
      text_original: line.text,
      speaker_id: nameOf(speaker),
    })),
    cast_sources: Object.fromEntries(
      voices.map((_, speaker) => [nameOf(speaker), { profile_id: autoProfileId(nameOf(speaker)) }]),
    ),
    source_lang: dub.facts.language || language || (text.trim() && commonCode('Auto', text)) || '',
  };
  await noteOriginals(dub, final.segments);
  await dub.write(TRANSCRIPT, { speakers, final });
  return { final, open: lines.filter((line) => !line.text).length };
}

const round = (second: number) => Math.round(second * 1000) / 1000;
