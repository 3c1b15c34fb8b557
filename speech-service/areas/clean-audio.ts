/*
 * Turns an uploaded recording into a readable sound, has the workshop clean it and sends the
 * result from the folder of the call.
 */
import { join, parse } from 'node:path';
import { upload } from '../http/fields.ts';
import { file } from '../http/reply.ts';
import { formRoute } from '../http/route.ts';
import { readableSound, unreadable } from '../speech/readable-sound.ts';

export const cleanAudio = [
  formRoute(
    'POST /clean-audio',
    { summary: 'Cut silence away and even out a recording', guests: true },
    { audio: upload },
    async (call, { audio }) => {
      const from = await readableSound(audio.path, call.signal);
      const to = join(await call.folder(), 'clean.wav');
      if (!(await call.service.workshop.run('clean', { from, to }, call.signal))) throw unreadable();
      // Encoded because a header cannot carry every letter: `Zoë.mp3` becomes
      // `Zo%C3%AB-clean.wav`. A client has to decode it.
      const name = encodeURIComponent(`${parse(audio.name).name || 'recording'}-clean.wav`);
      return file(to, 'audio/wav', { 'x-clean-filename': name });
    },
  ),
];
