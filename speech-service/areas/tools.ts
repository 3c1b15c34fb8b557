import { join } from 'node:path';
import { number, upload } from '../http/fields.ts';
import { file } from '../http/reply.ts';
import { formRoute } from '../http/route.ts';
import { readableSound, unreadable } from '../speech/readable-sound.ts';
import { clamp } from '../speech/voice.ts';

export const tools = [
  formRoute(
    'POST /tools/normalize-speech',
    'Even out the loudness of speech, up to a peak',
    { audio: upload, target_dbfs: number },
    async (call, { audio, target_dbfs }) => {
      const from = await readableSound(audio.path, call.signal);
      const to = join(await call.folder(), 'even.wav');
      const peakDb = clamp(target_dbfs, -60, 0);
      if (!(await call.service.workshop.run('level', { from, to, peakDb }, call.signal))) throw unreadable();
      return file(to, 'audio/wav');
    },
  ),
];
