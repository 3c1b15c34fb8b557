import { execFile, spawn } from 'node:child_process';
import { once } from 'node:events';
import { setTimeout as sleep } from 'node:timers/promises';
import { promisify } from 'node:util';
import { chromium } from 'playwright-core';
import { onTestFinished } from 'vitest';
import { WebSocket } from 'ws';
import { resample } from '#shared/utils/resample.ts';
import { readSamples, readWav, writeSamples } from '#speech/sound/wav.ts';
import { until } from '#tests/support/app.ts';
import { chromiumPath } from '#tests/support/chromium.ts';
import { recorderOf, speak, startDictation } from '#tests/support/dictation.ts';
import { figure, median } from '#tests/support/figure.ts';
import { Display } from '#x11/display.ts';

const run = promisify(execFile);
const TIMES = 5;
const TEXT = 'Could we move the launch to the second week of March?';
const SILENCE_S = 2;
/** A microphone hands over late what it hears, and nobody lets go in the middle of a word. */
const REST_S = 0.25;
/** Ctrl, Shift and Space. */
const KEYCODES = [37, 50, 65];
const [KEY_DOWN, KEY_UP] = [2, 3];

declare global {
  interface Window {
    /** When the microphone was opened last. */
    openedAt?: number;
  }
}

/** Holds the dictation key and lets go of it at once: to start a program for it would take longer than the words do. */
async function handOn(name: string) {
  const display = await Display.connect(name);
  onTestFinished(() => display.close());
  const keyboard = await display.extension('xtest');
  const move = (how: number, keys: readonly number[]) => {
    for (const key of keys) keyboard.FakeInput(how, key, 0, 0, 0, 0);
  };
  return { press: () => move(KEY_DOWN, KEYCODES), letGo: () => move(KEY_UP, KEYCODES.toReversed()) };
}

/** A text field in a program of its own, and when a text stood in it. */
async function openField(display: string) {
  const browser = await chromium.launch({
    executablePath: chromiumPath!,
    headless: false,
    env: { ...process.env, DISPLAY: display } as Record<string, string>,
  });
  onTestFinished(() => browser.close());
  const page = await browser.newPage();
  await page.setContent('<textarea autofocus oninput="written = Date.now()"></textarea>');
  const field = page.locator('textarea');
  return {
    async clear() {
      await page.bringToFront();
      await field.fill('');
      await field.focus();
    },
    async writtenAt() {
      // Nobody has touched a key since the text before, so a blank keeps the two apart.
      await until('the text', async () => (await field.inputValue()).trim() === TEXT);
      return (await page.evaluate('written')) as number;
    },
  };
}

figure(
  'From the end of speech to typed text, against a script that sends the same sound',
  { atMost: 1.3 },
  async () => {
    const { app, page, microphone, display } = await startDictation();
    const env = { ...process.env, DISPLAY: display };
    const hand = await handOn(display);
    const recorder = await until('the recorder', () => recorderOf(page));
    await recorder.evaluate(() => {
      const media = navigator.mediaDevices;
      const open = media.getUserMedia.bind(media);
      media.getUserMedia = async (wanted) => {
        const stream = await open(wanted);
        window.openedAt = Date.now();
        return stream;
      };
    });
    const take = await speak(page, TEXT);
    const seconds = await microphone.play([take], SILENCE_S);
    const field = await openField(display);

    /** Ends when somebody who speaks is heard. */
    const press = async () => {
      const pressedAt = Date.now();
      hand.press();
      return until('the microphone', async () => {
        const at = (await recorder.evaluate(() => window.openedAt)) ?? 0;
        return at > pressedAt ? at : 0;
      });
    };

    async function dictate() {
      await field.clear();
      const openedAt = await press();
      const end = openedAt + (seconds + REST_S) * 1000;
      await sleep(end - Date.now());
      hand.letGo();
      const took = (await field.writtenAt()) - end;
      await sleep(2000);
      return took;
    }

    const wav = readWav(take)!;
    const samples = readSamples(Buffer.from(take.subarray(wav.start, wav.start + wav.length)), wav);
    const sound = Buffer.concat([
      Buffer.alloc(SILENCE_S * 32_000),
      writeSamples(resample(samples, wav.sampleRate, 16_000), 16),
      Buffer.alloc(REST_S * 32_000),
    ]);

    async function script() {
      await field.clear();
      const socket = new WebSocket(`ws://127.0.0.1:${app.port}/ws/transcribe?pcm=1&sr=16000`);
      await once(socket, 'open');
      const began = Date.now();
      for (let at = 0; at < sound.length; at += 640) {
        await sleep(Math.max(0, began + at / 32 - Date.now()));
        socket.send(sound.subarray(at, at + 640));
      }
      const end = Date.now();
      socket.send('EOF');
      const text = await new Promise<string>((resolve) => {
        socket.on('message', (data: Buffer) => {
          const message = JSON.parse(data.toString()) as { final_kind?: string; text: string };
          if (message.final_kind === 'summary') resolve(message.text);
        });
      });
      socket.close();
      const clipboard = spawn('xclip', ['-selection', 'clipboard'], { env, stdio: ['pipe', 'ignore', 'ignore'] });
      clipboard.stdin.end(text);
      await once(clipboard, 'exit');
      await run('xdotool', ['key', 'ctrl+v'], { env });
      return (await field.writtenAt()) - end;
    }

    // The first dictation warms up what all others find ready.
    await press();
    hand.letGo();
    await sleep(5000);
    const [typed, pasted]: [number[], number[]] = [[], []];
    for (let time = 0; time < TIMES; time++) {
      typed.push(await dictate());
      pasted.push(await script());
    }
    console.log(`typed after ${typed.join(', ')} ms, pasted after ${pasted.join(', ')} ms`);
    return median(typed) / median(pasted);
  },
);
