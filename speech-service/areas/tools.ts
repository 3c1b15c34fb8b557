import { join } from 'node:path';
import { isRecord } from '#shared/utils/parse-record.ts';
import { fingerprint, soundPrint } from '../dubbing/fingerprint.ts';
import { list, number, optional, record, text, upload } from '../http/fields.ts';
import { file } from '../http/reply.ts';
import { formRoute, jsonRoute } from '../http/route.ts';
import { readableSound, unreadable } from '../speech/readable-sound.ts';
import { clamp } from '../speech/voice.ts';

export const tools = [
  jsonRoute(
    'POST /tools/incremental',
    'Which lines of a dub would be heard otherwise than before',
    { segments: list, stored_hashes: record, lang: text, voice_match: optional(text) },
    (_, { segments, stored_hashes: stored, lang, voice_match: match = 'per_line' }) => {
      const lines = segments.filter(isRecord).map((line) => ({ ...line, id: String(line['id']) }));
      const isFresh = (line: { id: string; [field: string]: unknown }) => {
        const { id, start, end, gain } = line;
        return stored[id] === soundPrint(fingerprint(line, lang, match), { start, end, gain });
      };
      const idsOf = (wanted: boolean) => lines.filter((line) => isFresh(line) === wanted).map(({ id }) => id);
      return { stale: idsOf(false), fresh: idsOf(true) };
    },
  ),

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
