import { withoutMarks } from '#shared/utils/held-together.ts';
import type { BatchJob, BatchProgress, BatchSetup } from '#shared/wire/batch.ts';
import type { TaskBreak } from '#shared/wire/tasks.ts';
import { randomUUID } from 'node:crypto';
import { rm } from 'node:fs/promises';
import { requireCode } from '../dubbing/track.ts';
import { sourceLanguageOf } from '../dubbing/transcribe.ts';
import type { Upload } from '../http/upload.ts';
import { forLog, Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { say } from '../texts.ts';
import type { HasWay } from '../translation/translate-lines.ts';
import { dubFilm, dubOfFilm } from './dub-film.ts';
import { type BatchFilm, isActive, missingLanguages } from './films.ts';
import { findLacks, tellLacks, waysNow } from './lacking-languages.ts';
import { isVoice, requireVoice } from './voice.ts';

const now = () => Date.now() / 1000;

/** What is told of a film at work. `lacks`: what its dubs are without. */
type QueueEvent = ({ type: 'progress' } & BatchProgress) | { type: 'done'; lacks: string[] };
type Outcome = Exclude<QueueEvent, BatchProgress> | TaskBreak;

interface BatchWish {
  langs: readonly string[];
  voice: string;
  preserve_bg: boolean;
}

/** The queue is listed every few seconds while somebody looks at it. */
const WAYS_MS = 30_000;
/** After so many breakdowns the films behind it get their turn. */
const MOST_BREAKDOWNS = 3;

export async function enqueue(service: Service, video: Upload, { langs, voice, preserve_bg }: BatchWish) {
  if (langs.length === 0) throw new Refusal(422, say('Choose a language to dub into'));
  for (const code of langs) requireCode(code);
  requireVoice(service, voice);
  const id = randomUUID();
  await service.batch.add(video, {
    id,
    status: 'queued',
    created_at: now(),
    langs: [...new Set(langs)],
    voice,
    preserve_bg,
    outputs: {},
  });
  workOnBatch(service);
  return id;
}

/** At the start, before the queue goes on: a film that ends the service again and again must not keep the others waiting. */
export async function countBreakdown({ batch, lastRun }: Service): Promise<void> {
  const film = batch.list.find(({ status }) => status === 'running');
  if (!film || !lastRun.crash) return;
  const breakdowns = (film.breakdowns ?? 0) + 1;
  await batch.note(film.id, {
    breakdowns,
    ...(breakdowns >= MOST_BREAKDOWNS && {
      status: 'failed',
      error: say('The speech backend broke down {{breakdowns}} times while it worked on this video', { breakdowns }),
      finished_at: now(),
    }),
  });
}

/** Dubs one film after the other until none waits. What the last run of the service was at comes first. */
export function workOnBatch(service: Service): void {
  const { batch, jobs, journal } = service;
  const film = batch.list.find(({ status }) => status === 'running') ?? batch.list.find(isActive);
  if (batch.current || service.ending || !film) return;
  const { id } = film;
  const job = jobs.start<QueueEvent>('dub', async ({ signal, progress }) => {
    await batch.note(id, { status: 'running', started_at: now() });
    const lacks = await dubFilm({ service, film, signal, tell: (made) => progress({ type: 'progress', ...made }) });
    return { type: 'done', lacks };
  });
  batch.current = { id, job };
  const settle = async () => {
    let last: Outcome = { type: 'done', lacks: [] };
    for await (const event of job.follow()) {
      if (event.type === 'progress') batch.current!.progress = event;
      else last = event;
    }
    // Somebody may have cancelled it, and the next run of the service goes on with what this one has left.
    const counts = batch.find(id)?.status === 'running' && !service.ending;
    const noted = counts && batch.note(id, { ...outcomeOf(last), finished_at: now() });
    // At the same moment, or a film that is seen to have failed would refuse another try.
    batch.current = undefined;
    await noted;
    if (counts && last.type === 'done') await clearAway(service, film);
  };
  void settle()
    .catch((error: unknown) => journal.write(`After the dub of film ${id}: ${forLog(error)}`))
    .finally(() => workOnBatch(service));
}

const NO_FAILURE = {
  error: null,
  code: null,
  docs_topic: null,
  setup_required: null,
  unreachable_langs: null,
} as const;

function outcomeOf(event: Outcome): Partial<BatchFilm> {
  if (event.type === 'cancelled') return { status: 'cancelled' };
  if (event.type === 'done')
    return {
      ...NO_FAILURE,
      status: 'done',
      ...(event.lacks.length > 0 && { error: withoutMarks(event.lacks.join('\n')) }),
    };
  const text = (field: string) => (typeof event[field] === 'string' ? withoutMarks(event[field]) : null);
  const needsTerms = event['code'] === 'model_licence_required';
  return {
    status: 'failed',
    error: needsTerms ? say('The terms of a model have to be accepted first') : (text('message') ?? text('error')),
    code: text('code'),
    docs_topic: text('docs_topic'),
    setup_required: needsTerms
      ? { kind: 'model_licence_required', models: event['models'] as unknown[] }
      : ((event['setup_required'] as BatchSetup | undefined) ?? null),
    unreachable_langs: (event['unreachable_langs'] as string[] | undefined) ?? null,
  };
}

/** Of a finished film only its dubs are kept, of one that failed or was cancelled also what another try can use. */
async function clearAway({ batch, dubs }: Service, film: BatchFilm) {
  const dub = dubs.find(dubOfFilm(film));
  if (dub) await dubs.remove(dub);
  await rm(batch.pathOf(film, film.film), { force: true });
}

export async function cancel({ batch }: Service, film: BatchFilm) {
  if (!isActive(film)) throw new Refusal(409, say('This video is not being dubbed any more'));
  if (batch.current?.id === film.id) batch.current.job.cancel();
  await batch.note(film.id, { status: 'cancelled', finished_at: now() });
}

interface NextTry {
  /** Else it is the one that was chosen before. */
  voice?: string | undefined;
  /** Codes of languages that are given up. */
  without?: readonly string[];
}

export async function retry(service: Service, film: BatchFilm, { voice = film.voice, without = [] }: NextTry) {
  const { batch } = service;
  if (isActive(film) || film.status === 'done') throw new Refusal(409, say('This video needs no other try'));
  if (batch.current?.id === film.id) throw new Refusal(409, say('The last try is still ending. Try again in a moment'));
  const langs = film.langs.filter((code) => !without.includes(code));
  if (langs.length === 0) throw new Refusal(422, say('Choose a language to dub into'));
  if (langs.every((code) => Object.hasOwn(film.outputs, code))) {
    await batch.moveToEnd(film.id, { ...NO_FAILURE, langs, status: 'done' });
    return clearAway(service, film);
  }
  requireVoice(service, voice);
  await batch.moveToEnd(film.id, {
    ...NO_FAILURE,
    langs,
    voice,
    breakdowns: 0,
    status: 'queued',
    started_at: null,
    finished_at: null,
  });
  workOnBatch(service);
}

export async function remove(service: Service, film: BatchFilm) {
  if (isActive(film)) throw new Refusal(409, say('Cancel the dub of this video first'));
  if (service.batch.current?.id === film.id) await service.batch.current.job.stop();
  await clearAway(service, film);
  await service.batch.remove(film);
}

/** Somebody may have installed meanwhile what a film has failed for. */
function lacksNow(service: Service, film: BatchFilm, hasWay: HasWay): Partial<BatchJob> {
  const { setup_required: setup } = film;
  const dub = service.dubs.find(dubOfFilm(film));
  const source = setup?.kind === 'argos_packs' ? setup.source_lang : dub && sourceLanguageOf(dub);
  return source ? tellLacks(source, findLacks(source, missingLanguages(film), hasWay)) : {};
}

const hasLackedLanguages = ({ status, unreachable_langs: unreachable, setup_required: setup }: BatchFilm) =>
  status === 'failed' && (unreachable != null || setup?.kind === 'argos_packs');

/** Films as their readers know them. */
export async function describe(
  service: Service,
  films: readonly BatchFilm[],
  signal: AbortSignal,
): Promise<BatchJob[]> {
  const { current } = service.batch;
  // A translator that fails now leaves what the last try has told.
  const hasWay = films.some(hasLackedLanguages) && (await waysNow(service, signal, WAYS_MS).catch(() => undefined));
  return films.map((film) => {
    const { film: _, voice, preserve_bg: __, breakdowns: ___, ...job } = film;
    const isAtWork = current?.id === film.id;
    return {
      ...job,
      ...(hasWay && hasLackedLanguages(film) && lacksNow(service, film, hasWay)),
      progress: isAtWork && film.status === 'running' ? current.progress : undefined,
      retry_ready: isActive(film) ? undefined : !isAtWork,
      voice_gone: ['failed', 'cancelled'].includes(film.status) && !isVoice(service, voice) ? true : undefined,
    };
  });
}
