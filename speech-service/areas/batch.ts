/*
 * Gives the queue of films to be dubbed its HTTP side: films are added, listed, cancelled, retried
 * and removed, and finished dubs are downloaded. The queue functions do the work, while the
 * handlers turn queries and form fields into their arguments. Routes that alter one film go
 * through `change`, which finds the film, waits for the work and answers with an empty object.
 */
import { type BatchFilm, isActive } from '../batch/films.ts';
import { cancel, describe, enqueue, remove, retry } from '../batch/queue.ts';
import { flag, optional, text, upload } from '../http/fields.ts';
import { file } from '../http/reply.ts';
import { type PlainCall, formRoute, route } from '../http/route.ts';
import { notFound } from '../refusal.ts';

const filmOf = ({ service, params }: PlainCall) => service.batch.require(params['id']);

/**
 * Wraps a queue function as a handler. The film is looked up before the work begins, and a failure
 * of either reaches the caller instead of the empty answer.
 */
const change =
  (work: (service: PlainCall['service'], film: BatchFilm, query: URLSearchParams) => Promise<void>) =>
  async (call: PlainCall) => {
    await work(call.service, filmOf(call), call.query);
    return {};
  };

/** What waits comes as it will be dubbed, what has ended with the newest first. */
const VIEWS: Readonly<Record<string, (films: readonly BatchFilm[]) => readonly BatchFilm[]>> = {
  active: (films) => films.filter(isActive),
  done: (films) => films.filter(({ status }) => status === 'done').toReversed(),
  // A failed and a cancelled film count alike here, as both can be dubbed again.
  retryable: (films) => films.filter(({ status }) => ['failed', 'cancelled'].includes(status)).toReversed(),
};

export const batch = [
  route(
    'GET /batch/jobs',
    { summary: 'The films that were given to the queue', guests: true },
    ({ service, query, signal }) => {
      const { list } = service.batch;
      // Without a limit this is Infinity, which cuts nothing. For 0, a negative number or a word
      // such as `abc` the comparison below fails, and the whole list is given as well.
      const limit = Number(query.get('limit') ?? Infinity);
      // No status, or one without a view such as `queued`, gives the list in its own order.
      const films = VIEWS[query.get('status') ?? '']?.(list) ?? list;
      return describe(service, films.slice(0, limit > 0 ? limit : undefined), signal);
    },
  ),

  formRoute(
    'POST /batch/enqueue',
    { summary: 'Have a film dubbed into several languages when its turn comes', guests: true },
    { video: upload, langs: text, voice_id: optional(text), preserve_bg: optional(flag) },
    async ({ service }, { video, langs, voice_id: voice = '', preserve_bg = true }) => {
      // "de, fi," becomes `de`, `fi` and an empty code; the filter below drops the empty one.
      const codes = langs.split(',').map((code) => code.trim());
      // The background is kept unless the form says otherwise, and an absent voice is passed on as
      // an empty string.
      return { id: await enqueue(service, video, { langs: codes.filter(Boolean), voice, preserve_bg }) };
    },
  ),

  route('POST /batch/jobs/{id}/cancel', { summary: 'Stop the dub of a film', guests: true }, change(cancel)),
  route(
    'POST /batch/jobs/{id}/retry',
    {
      summary:
        'Dub a film again that has failed or was cancelled; with voice_id in another voice, with without=de,fi not into these languages',
      guests: true,
    },
    change((service, film, query) =>
      retry(service, film, {
        voice: query.get('voice_id') ?? undefined,
        without: query.get('without')?.split(',') ?? [],
      }),
    ),
  ),
  route('DELETE /batch/jobs/{id}', { summary: 'Remove a film with its dubs', guests: true }, change(remove)),

  route('GET /batch/download/{id}/{lang}', { summary: 'A finished dub', guests: true }, (call) => {
    const film = filmOf(call);
    const { lang = '' } = call.params;
    // Only languages the film really has count: a plain lookup of `constructor` would find what
    // every object inherits.
    const name = Object.hasOwn(film.outputs, lang) ? film.outputs[lang] : undefined;
    if (!name) throw notFound('Dub');
    return file(call.service.batch.pathOf(film, name), 'video/mp4');
  }),
];
