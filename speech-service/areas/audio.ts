import { existsSync } from 'node:fs';
import { file } from '../http/reply.ts';
import { route } from '../http/route.ts';
import { Refusal, notFound } from '../refusal.ts';

const TAKE = /^[0-9a-f]{8}$/;

export const audio = [
  route('GET /audio/{file}', 'The sound of a take, as WAV or MP3', async ({ service: { takes, workshop }, params }) => {
    const [, id = '', ending] = /^([0-9a-f]{8})\.(wav|mp3)$/.exec(params['file'] ?? '') ?? [];
    const wav = takes.pathOf(`${id}.wav`);
    if (!ending || !existsSync(wav)) throw notFound('Audio');
    if (ending === 'wav') return file(wav, 'audio/wav');
    const mp3 = takes.pathOf(`${id}.mp3`);
    if (!existsSync(mp3)) await workshop.run('encodeMp3', { from: wav, to: mp3 });
    return file(mp3, 'audio/mpeg');
  }),

  route('GET /audio/{id}/quality', 'Look for silence, clipping and uneven loudness', async ({ service, params }) => {
    const id = params['id'] ?? '';
    const path = service.takes.pathOf(`${id}.wav`);
    if (!TAKE.test(id) || !existsSync(path)) throw notFound('Audio');
    const report = await service.workshop.run('inspect', path);
    if (!report) throw new Refusal(422, 'The take is not a readable WAV file', { docs_topic: 'INVALID_MEDIA_FILE' });
    return report;
  }),
];
