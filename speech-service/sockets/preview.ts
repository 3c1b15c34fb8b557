import { AsyncResource } from 'node:async_hooks';
import { fieldsOf } from '#shared/utils/parse-record.ts';
import { speech } from '#shared/wire/routes/sockets.ts';
import { completeCast, voiceFor } from '../dubbing/line-voices.ts';
import { readValues } from '../http/read-values.ts';
import type { Talk } from '../http/sockets.ts';
import { Refusal } from '../refusal.ts';
import { speakAloud } from '../studio/studio.ts';
import { OUTPUT_RATE } from '../sound/rates.ts';
import { say } from '../texts.ts';

/** One request on each socket: the sound follows while it is being made. */
export const preview: Talk<typeof speech> = (service, { socket, tell }) => {
  const hangUp = new AbortController();
  socket.on('close', () => hangUp.abort());
  const answer = (message: Buffer) => {
    const speak = async () => {
      const wanted = readValues(speech.wish, fieldsOf(JSON.parse(message.toString('utf8'))));
      // Speakers have their own voices only in the film that they speak in.
      const dub = service.dubs.find(wanted.job_id ?? '');
      const heard = (wanted.heard ?? []).map((at) => ({ ...at, profile_id: wanted.voice }));
      const cast = dub ? await completeCast(service, dub, heard, hangUp.signal) : {};
      const voice = await voiceFor(service, cast, wanted.voice ?? '', wanted.instruct ?? '');
      if (!voice) throw new Refusal(422, say('This voice is gone. Choose another one'));
      tell({ type: 'start', sample_rate: OUTPUT_RATE });
      await speakAloud(
        service,
        { ...wanted, speed: wanted.speed || 1, voice, speaker: wanted.voice },
        hangUp.signal,
        (samples) => socket.send(samples),
      );
      tell({ type: 'done' });
    };

    speak().catch((error: unknown) => {
      if (hangUp.signal.aborted) return;
      const detail = error instanceof Refusal ? error.body['detail'] : say('The text could not be spoken');
      tell({ type: 'error', detail });
    });
  };
  // The socket itself knows nothing of the language in which it was opened.
  socket.once('message', AsyncResource.bind(answer));
};
