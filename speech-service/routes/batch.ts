/*
 * Answers requests about the queue of films to be dubbed. The handlers only translate between
 * request fields and the queue's functions, which do the work on the list that service.batch
 * holds. A request about a single film first gets it from service.batch.require by its id.
 */
import * as routes from '#shared/wire/routes/batch.ts';
import { type BatchFilm, isActive } from '../batch/films.ts';
import { cancel, describe, enqueue, remove, retry } from '../batch/queue.ts';
import { file } from '../http/reply.ts';
import { serve } from '../http/serve.ts';
import { notFound } from '../refusal.ts';
import { say } from '../texts.ts';

/** What waits comes as it will be dubbed, what has ended with the newest first. */
const VIEWS = {
  active: (films: readonly BatchFilm[]) => films.filter(isActive),
  done: (films: readonly BatchFilm[]) => films.filter(({ status }) => status === 'done').toReversed(),
  retryable: (films: readonly BatchFilm[]) =>
    films.filter(({ status }) => ['failed', 'cancelled'].includes(status)).toReversed(),
};

export const batch = serve(routes, {
  list: ({ service, query: { status, limit = 0 }, signal }) => {
    const films = status ? VIEWS[status](service.batch.list) : service.batch.list;
    // The limit counts after filtering and ordering, so "done" with a limit of 2 gives the two
    // newest. Zero or less means no limit, because slice then runs to the end.
    return describe(service, films.slice(0, limit > 0 ? limit : undefined), signal);
  },

  enqueue: async ({ service }, { video, langs, voice_id: voice = '', preserve_bg = true }) => {
    // "de, fr,," becomes "de" and "fr": each part is trimmed here and the empty ones are dropped
    // below.
    const codes = langs.split(',').map((code) => code.trim());
    return { id: await enqueue(service, video, { langs: codes.filter(Boolean), voice, preserve_bg }) };
  },

  cancel: async ({ service, params }) => {
    await cancel(service, service.batch.require(params.id));
    return {};
  },

  retry: async ({ service, params, query: { voice_id: voice, without } }) => {
    await retry(service, service.batch.require(params.id), { voice, without: without?.split(',') });
    return {};
  },

  remove: async ({ service, params }) => {
    await remove(service, service.batch.require(params.id));
    return {};
  },

  download: ({ service, params: { id, lang } }) => {
    const film = service.batch.require(id);
    // Only the film's own entries count, so a lang such as "constructor" finds nothing inherited
    // and ends in "Dub not found".
    const name = Object.hasOwn(film.outputs, lang) ? film.outputs[lang] : undefined;
    if (!name) throw notFound(say('Dub not found'));
    return file(service.batch.pathOf(film, name), 'video/mp4');
  },
});
