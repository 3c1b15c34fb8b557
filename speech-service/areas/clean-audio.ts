import { parse } from 'node:path';
import { upload } from '../http/fields.ts';
import { bytes } from '../http/reply.ts';
import { formRoute } from '../http/route.ts';
import { Refusal } from '../refusal.ts';
import { withFile } from '../speech/reference.ts';

export const cleanAudio = [
  formRoute(
    'POST /clean-audio',
    'Cut silence away and even out a recording',
    { audio: upload },
    async (call, { audio }) => {
      const cleaned = await withFile(audio, (path) => call.service.workshop.run('tidy', path));
      if (!cleaned) throw new Refusal(415, 'Only WAV recordings can be cleaned', { docs_topic: 'INVALID_MEDIA_FILE' });
      const name = encodeURIComponent(`${parse(audio.name).name || 'recording'}-clean.wav`);
      return bytes(cleaned, 'audio/wav', { 'x-clean-filename': name });
    },
  ),
];
