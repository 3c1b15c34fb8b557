/*
 * Serves finished sound by its file name and inspects single takes. A name is sought in the
 * library first and only then read as that of a take. An MP3 of a take is made from its WAV when
 * first asked for and comes from the disk afterwards, whereas an MP4 has to be there already.
 */
import { existsSync } from 'node:fs';
import { extname } from 'node:path';
import * as routes from '#shared/wire/routes/audio.ts';
import { file } from '../http/reply.ts';
import { serve } from '../http/serve.ts';
import { Refusal, notFound } from '../refusal.ts';
import { say } from '../texts.ts';

const TAKE = /^[0-9a-f]{8}$/;

const TYPES: Readonly<Record<string, string>> = { '.m4b': 'audio/mp4', '.mp3': 'audio/mpeg', '.wav': 'audio/wav' };

export const audio = serve(routes, {
  sound: async ({ service, params }) => {
    const { library, takes, workshop } = service;
    const book = library.soundAt(params.file);
    if (book) return file(book, TYPES[extname(book)]!);
    // "0a1b2c3d.mp3" gives the id "0a1b2c3d" and the ending "mp3"; a name of another shape leaves
    // `ending` undefined, hence the 404 below.
    const [, id = '', ending] = /^([0-9a-f]{8})\.(wav|mp3|mp4)$/.exec(params.file) ?? [];
    const wav = takes.pathOf(`${id}.wav`);
    if (!ending || !existsSync(ending === 'mp4' ? takes.pathOf(`${id}.mp4`) : wav))
      throw notFound(say('Audio not found'));
    if (ending === 'wav') return file(wav, 'audio/wav');
    if (ending === 'mp4') return file(takes.pathOf(`${id}.mp4`), 'video/mp4');
    const mp3 = takes.pathOf(`${id}.mp3`);
    if (!existsSync(mp3)) await workshop.run('encodeMp3', { from: wav, to: mp3 });
    return file(mp3, 'audio/mpeg');
  },

  quality: async ({ service, params: { id } }) => {
    const path = service.takes.pathOf(`${id}.wav`);
    // `TAKE` is tested first, so the disk is not asked about an id of another form.
    if (!TAKE.test(id) || !existsSync(path)) throw notFound(say('Audio not found'));
    const report = await service.workshop.run('inspect', path);
    if (!report)
      throw new Refusal(422, say('The take is not a readable WAV file'), { docs_topic: 'INVALID_MEDIA_FILE' });
    return report;
  },
});
