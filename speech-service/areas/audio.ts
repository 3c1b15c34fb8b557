import { existsSync } from 'node:fs';
import { file } from '../http/reply.ts';
import { route } from '../http/route.ts';
import { Refusal, notFound } from '../refusal.ts';
import type { Service } from '../service.ts';

const TAKE = /^[0-9a-f]{8}$/;

const TYPES = { m4b: 'audio/mp4', mp3: 'audio/mpeg', wav: 'audio/wav' };

/** Books and the chapters of unfinished ones have a folder in front of their name. */
function bookFile({ library }: Service, place: string) {
  const [, folder, name = '', ending] = /^(books|chapters)\/([^/\\]+\.(m4b|mp3|wav))$/.exec(place) ?? [];
  const shelf = folder === 'books' ? library.books : library.chapters;
  return ending && shelf.has(name) ? file(shelf.pathOf(name), TYPES[ending as keyof typeof TYPES]) : undefined;
}

export const audio = [
  route(
    'GET /audio/{file}',
    { summary: 'The sound of a take, its film, or a book', guests: true },
    async ({ service, params }) => {
      const { takes, workshop } = service;
      const book = bookFile(service, params['file'] ?? '');
      if (book) return book;
      const [, id = '', ending] = /^([0-9a-f]{8})\.(wav|mp3|mp4)$/.exec(params['file'] ?? '') ?? [];
      const wav = takes.pathOf(`${id}.wav`);
      if (!ending || !existsSync(ending === 'mp4' ? takes.pathOf(`${id}.mp4`) : wav)) throw notFound('Audio');
      if (ending === 'wav') return file(wav, 'audio/wav');
      if (ending === 'mp4') return file(takes.pathOf(`${id}.mp4`), 'video/mp4');
      const mp3 = takes.pathOf(`${id}.mp3`);
      if (!existsSync(mp3)) await workshop.run('encodeMp3', { from: wav, to: mp3 });
      return file(mp3, 'audio/mpeg');
    },
  ),

  route(
    'GET /audio/{id}/quality',
    { summary: 'Look for silence, clipping and uneven loudness', guests: true },
    async ({ service, params }) => {
      const id = params['id'] ?? '';
      const path = service.takes.pathOf(`${id}.wav`);
      if (!TAKE.test(id) || !existsSync(path)) throw notFound('Audio');
      const report = await service.workshop.run('inspect', path);
      if (!report) throw new Refusal(422, 'The take is not a readable WAV file', { docs_topic: 'INVALID_MEDIA_FILE' });
      return report;
    },
  ),
];
