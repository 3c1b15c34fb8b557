/*
 * Encodes an uploaded sound as MP3 and sends the file back. The bit rate is checked before any
 * work on the sound begins.
 */
import { join } from 'node:path';
import * as routes from '#shared/wire/routes/stories.ts';
import { file as fileReply } from '../http/reply.ts';
import { serve } from '../http/serve.ts';
import { Refusal } from '../refusal.ts';
import { readableSound } from '../sound/readable-sound.ts';
import { MP3_RATES } from '../sound/rates.ts';
import { say, sayList } from '../texts.ts';

export const stories = serve(routes, {
  encode: async ({ service, signal, folder }, { file, bitrate = '192k' }) => {
    // Compares the text with each known rate, so "192k" yields the number 192. Anything else, even
    // "192", finds nothing and is refused.
    const kbps = MP3_RATES.find((rate) => `${rate}k` === bitrate);
    if (!kbps)
      throw new Refusal(
        422,
        say('The bit rate must be one of {{rates}}', { rates: sayList(MP3_RATES.map((rate) => `${rate}k`)) }),
      );
    const to = join(await folder(), 'story.mp3');
    await service.workshop.run('encodeMp3', { from: await readableSound(file.path, signal), to, kbps }, signal);
    return fileReply(to, 'audio/mpeg');
  },
});
