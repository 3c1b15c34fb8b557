/*
 * Sends the sound or film behind a file name, and inspects the quality of a take. A name is first
 * looked up among the books of the library and only then read as a take. Takes lie on disk as WAV,
 * and the MP3 of one is made from it when somebody first asks.
 */
import { existsSync } from 'node:fs';
import { extname } from 'node:path';
import type { AudioQualityReport } from '#shared/wire/takes.ts';
import { file } from '../http/reply.ts';
import { route } from '../http/route.ts';
import { Refusal, notFound } from '../refusal.ts';

const TAKE = /^[0-9a-f]{8}$/;

const TYPES: Readonly<Record<string, string>> = { '.m4b': 'audio/mp4', '.mp3': 'audio/mpeg', '.wav': 'audio/wav' };

export const audio = [
  route(
    'GET /audio/{file}',
    { summary: 'The sound of a take, its film, or a book', guests: true },
    async ({ service, params }) => {
      const { library, takes, workshop } = service;
      const book = library.soundAt(params['file'] ?? '');
      if (book) return file(book, TYPES[extname(book)]!);
      // A name of another shape leaves `ending` undefined, and the next check refuses it.
      const [, id = '', ending] = /^([0-9a-f]{8})\.(wav|mp3|mp4)$/.exec(params['file'] ?? '') ?? [];
      const wav = takes.pathOf(`${id}.wav`);
      // An MP3 is judged by its WAV: `0a1b2c3d.mp3` is found as soon as `0a1b2c3d.wav` exists,
      // even before it was encoded.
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
    async ({ service, params }): Promise<AudioQualityReport> => {
      const id = params['id'] ?? '';
      const path = service.takes.pathOf(`${id}.wav`);
      // The shape of the id is tested first, so the disk is not asked about any other.
      if (!TAKE.test(id) || !existsSync(path)) throw notFound('Audio');
      const report = await service.workshop.run('inspect', path);
      if (!report) throw new Refusal(422, 'The take is not a readable WAV file', { docs_topic: 'INVALID_MEDIA_FILE' });
      return report;
    },
  ),
];
