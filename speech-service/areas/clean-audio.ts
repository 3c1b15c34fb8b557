import { parse } from 'node:path';
import { upload } from '../http/fields.ts';
import { bytes } from '../http/reply.ts';
import { formRoute } from '../http/route.ts';
import { readableSound, unreadable } from '../speech/readable-sound.ts';

export const cleanAudio = [
  formRoute(
    'POST /clean-audio',
    'Cut silence away and even out a recording',
    { audio: upload },
    async (call, { audio }) => {
      const path = await readableSound(audio.path, call.signal);
      const cleaned = await call.service.workshop.run('tidy', path, call.signal);
      if (!cleaned) throw unreadable();
      const name = encodeURIComponent(`${parse(audio.name).name || 'recording'}-clean.wav`);
      return bytes(cleaned, 'audio/wav', { 'x-clean-filename': name });
    },
  ),
];
