/*
 * Makes an uploaded recording readable, cleans it in the workshop and answers with a WAV file.
 */
import { join, parse } from 'node:path';
import { CLEAN_NAME_HEADER } from '#shared/wire/answer-headers.ts';
import * as routes from '#shared/wire/routes/clean-audio.ts';
import { file } from '../http/reply.ts';
import { serve } from '../http/serve.ts';
import { readableSound, unreadable } from '../sound/readable-sound.ts';

export const cleanAudio = serve(routes, {
  clean: async (call, { audio }) => {
    const from = await readableSound(audio.path, call.signal);
    const to = join(await call.folder(), 'clean.wav');
    // A run without a result is refused in the same way as a recording that cannot be read.
    if (!(await call.service.workshop.run('clean', { from, to }, call.signal))) throw unreadable();
    // "my talk.mp3" becomes "my%20talk-clean.wav", since a header cannot carry every character as
    // it is.
    const name = encodeURIComponent(`${parse(audio.name).name || 'recording'}-clean.wav`);
    return file(to, 'audio/wav', { [CLEAN_NAME_HEADER]: name });
  },
});
