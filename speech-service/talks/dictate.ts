import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Talk } from '../http/sockets.ts';
import { Refusal } from '../refusal.ts';
import { transcribe } from '../speech/reference.ts';
import { formatOf, wavFrame } from '../speech/wav.ts';

const PLAYBACK = 1;

/** Collects what the microphone hears and answers with the whole text once the speaker has finished. */
export const dictate: Talk = (service, socket, query) => {
  const sampleRate = Number(query.get('sr')) || 16_000;
  const tagged = query.get('aec') === '1';
  const frames: Buffer[] = [];
  const hangUp = new AbortController();
  socket.on('close', () => hangUp.abort());
  const tell = (value: object) => socket.send(JSON.stringify(value));
  tell({ type: 'status', stage: 'ready' });

  socket.on('message', (message: Buffer, isBinary) => {
    if (!isBinary) {
      if (message.toString('utf8') === 'EOF') summarize().catch(fail);
    } else if (!tagged) frames.push(message);
    else if (message[0] !== PLAYBACK) frames.push(message.subarray(1));
  });

  const summarize = () =>
    service.activity.during('dictate', () =>
      service.scratch.lend(async (folder) => {
        const sound = Buffer.concat(frames.splice(0));
        const { header, tail } = wavFrame(formatOf(16, sampleRate), sound.length);
        const path = join(folder, 'heard.wav');
        await writeFile(path, Buffer.concat([header, sound, tail]), { mode: 0o600 });
        const heard = await transcribe(service, { path, signal: hangUp.signal });
        tell({ type: 'final', final_kind: 'summary', ...heard, speakers: [] });
      }),
    );

  const fail = (error: unknown) => {
    const detail = error instanceof Refusal ? error.body['detail'] : 'The recording could not be written down';
    if (socket.readyState === socket.OPEN) tell({ type: 'error', detail });
  };
};
