/*
 * Turns an uploaded recording into an MP3 file: the rate is checked, the upload made readable, and
 * the workshop encodes it into the folder of the call.
 */
import { join } from 'node:path';
import { oneOf, optional, text, upload } from '../http/fields.ts';
import { file as fileReply } from '../http/reply.ts';
import { formRoute } from '../http/route.ts';
import { Refusal } from '../refusal.ts';
import { readableSound } from '../speech/readable-sound.ts';
import { MP3_RATES } from '../speech/rates.ts';

export const stories = [
  formRoute(
    'POST /stories/encode',
    { summary: 'Make an MP3 file of a recording', guests: true },
    { file: upload, format: optional(oneOf('mp3')), bitrate: optional(text) },
    async ({ service, signal, folder }, { file, bitrate = '192k' }) => {
      // The rate has to match in full, letter included: "192k" can find 192, while "192" finds
      // nothing and ends in 422.
      const kbps = MP3_RATES.find((rate) => `${rate}k` === bitrate);
      if (!kbps) throw new Refusal(422, `The bit rate must be one of ${MP3_RATES.join('k, ')}k`);
      const to = join(await folder(), 'story.mp3');
      await service.workshop.run('encodeMp3', { from: await readableSound(file.path, signal), to, kbps }, signal);
      return fileReply(to, 'audio/mpeg');
    },
  ),
];
