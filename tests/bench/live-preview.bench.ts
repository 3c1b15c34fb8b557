import { once } from 'node:events';
import { join } from 'node:path';
import { WebSocket } from 'ws';
import { startApp } from '#tests/support/app.ts';
import { figure, median } from '#tests/support/figure.ts';
import { makeFilm } from '#tests/support/film.ts';
import { speechControl } from '#tests/support/speech-control.ts';

const SPEECH = join(import.meta.dirname, '../../dist/speech/index.js');
const ROUNDS = 7;
const REST_MS = 400;
const WORDS = 'Good morning.';
/** A model that takes as long as one may that speaks at once. */
const MODEL = speechControl({ secondsPerCharacter: 0.05 });

declare global {
  interface Window {
    /** When the last key was pressed, and when the first sound after it was to be heard. */
    heard: { pressed: number; sound: number };
  }
}

figure(
  'from the last key to the first sound of a line, against its wait and the bare service',
  { atMost: 1.2 },
  async () => {
    const app = await startApp({
      env: { KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, SPEECH]), KESTRANE_SPEECH_CONTROL: MODEL },
    });
    const page = await app.page();
    const post = (path: string, body: object) =>
      fetch(`http://127.0.0.1:${app.port}${path}`, { method: 'POST', body: body as FormData });
    const { film } = await makeFilm({ post }, [
      ['Ada', WORDS],
      ['Bruno', 'Thank you.'],
    ]);
    await page.evaluate(() => void (location.hash = '#/dub'));
    await page.getByRole('heading', { name: 'Dub a video or a recording' }).waitFor();
    const buffer = Buffer.from(await film.arrayBuffer());
    await page.getByLabel('Choose file').setInputFiles({ name: film.name, mimeType: 'video/mp4', buffer });
    await page.getByRole('button', { name: WORDS }).waitFor({ timeout: 90_000 });
    await page.getByRole('button', { name: 'Live preview', exact: true }).first().click();
    await page.getByRole('button', { name: WORDS }).click();
    const asked = page.waitForEvent('websocket').then((socket) => socket.waitForEvent('framesent'));
    await page.evaluate(() => {
      window.heard = { pressed: 0, sound: 0 };
      window.addEventListener('keydown', () => (window.heard = { pressed: performance.now(), sound: 0 }), true);
      window.AudioBufferSourceNode = class extends AudioBufferSourceNode {
        override start(when = 0, ...rest: number[]) {
          window.heard.sound ||= performance.now() + (when - this.context.currentTime) * 1000;
          super.start(when, ...rest);
        }
      };
    });

    async function inPage() {
      await page.keyboard.press('End');
      await page.keyboard.press('!');
      await page.waitForFunction(() => window.heard.sound > 0);
      const { pressed, sound } = await page.evaluate(() => window.heard);
      await page.keyboard.press('Backspace');
      await page.waitForFunction(() => window.heard.sound > 0);
      return sound - pressed;
    }
    async function bare(request: string | Buffer) {
      const began = performance.now();
      const socket = new WebSocket(`ws://127.0.0.1:${app.port}/ws/tts`);
      await once(socket, 'open');
      socket.send(request);
      await new Promise<void>((done) => socket.on('message', (_, isBinary) => isBinary && done()));
      const took = performance.now() - began;
      socket.close();
      return took;
    }

    // The first round warms up, and shows what the page asks for.
    await inPage();
    const { payload } = await asked;
    const [own, service]: [number[], number[]] = [[], []];
    for (let round = 0; round < ROUNDS; round++) {
      own.push(await inPage());
      service.push(await bare(payload));
    }
    console.log(`first sound after ${median(own).toFixed(0)} ms, bare service ${median(service).toFixed(0)} ms`);
    return median(own) / (REST_MS + median(service));
  },
);
