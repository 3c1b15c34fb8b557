/*
 * Runs the built speech service as a child process and wraps it in an object for requests, output
 * and shutdown. `launchSpeech` returns as soon as the process is spawned; `startSpeech` builds on
 * it and waits for the address in the output. Both have to be called within a running test,
 * because the cleanup is tied to its end.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished } from 'vitest';
import type { Conditions } from '#speech/control/conditions.ts';
import { speechControl } from './speech-control.ts';

/**
 * The service has to be built before, since the tests start the result and not the sources.
 */
const PROGRAM = join(import.meta.dirname, '../../dist/speech/index.js');

export interface SpeechOptions {
  /**
   * Without one, a temporary folder is made. Either way it is deleted when the test has finished.
   */
  dataDir?: string;
  port?: number;
  conditions?: Partial<Conditions>;
  env?: NodeJS.ProcessEnv;
}

/** The built speech service as a program of its own. */
export interface Speech {
  process: ChildProcess;
  dataDir: string;
  /**
   * With port 0 this is of no use until `startSpeech` has put the real address here.
   */
  url: string;
  output(): string;
  /** The exit code, or the signal that ended it. */
  ended: Promise<number | string>;
  fetch(path: string, init?: RequestInit): Promise<Response>;
  /**
   * Throws with the status and the body when the answer isn't a success; `fetch` and `post` hand
   * such answers back.
   */
  json<T = Record<string, unknown>>(path: string, init?: RequestInit): Promise<T>;
  /** Sends a form, or JSON, depending on what it is given. */
  post(path: string, body: Record<string, unknown> | FormData, method?: string): Promise<Response>;
  stop(): Promise<void>;
}

export const formOf = (fields: Record<string, string | Blob>) => {
  const form = new FormData();
  for (const [name, value] of Object.entries(fields)) form.append(name, value);
  return form;
};

/** Starts the program without waiting for its port. */
export async function launchSpeech({ dataDir, port = 0, conditions = {}, env }: SpeechOptions = {}): Promise<Speech> {
  const folder = dataDir ?? (await mkdtemp(join(tmpdir(), 'ondrelle-speech-')));
  // Later entries win, so `env` of the caller can replace any of the settings here.
  const program = spawn(process.execPath, [PROGRAM], {
    env: {
      ...process.env,
      KESTRANE_PORT: String(port),
      KESTRANE_DATA_DIR: folder,
      KESTRANE_SPEECH_CONTROL: speechControl(conditions),
      // Nothing is ever asked of the real one.
      HF_ENDPOINT: 'http://127.0.0.1:9',
      ...env,
    },
  });
  let output = '';
  for (const stream of [program.stdout, program.stderr])
    stream.on('data', (text: Buffer) => (output += text.toString()));
  // `close` comes only after the output streams have ended, so `output()` is complete by then. One
  // of the two values is null: a normal end gives 0, a kill gives `SIGTERM`.
  const ended = once(program, 'close').then(([code, signal]) => (signal ?? code) as number | string);
  const speech: Speech = {
    process: program,
    dataDir: folder,
    url: `http://127.0.0.1:${port}`,
    output: () => output,
    ended,
    // Reads the address anew for each request, so a later change of `speech.url` takes effect.
    fetch: (path, init) => fetch(speech.url + path, init),
    async json<T>(path: string, init?: RequestInit) {
      const answer = await speech.fetch(path, init);
      if (!answer.ok) throw new Error(`${path} answered ${answer.status}: ${await answer.text()}`);
      return (await answer.json()) as T;
    },
    // A form goes without a content type, because `fetch` has to add the one with the boundary
    // itself.
    post: (path, body, method = 'POST') =>
      speech.fetch(path, {
        method,
        ...(body instanceof FormData
          ? { body }
          : { body: JSON.stringify(body), headers: { 'content-type': 'application/json' } }),
      }),
    // Asks the process to end and waits, however long it takes to do so.
    async stop() {
      program.kill();
      await ended;
    },
  };
  // Deletes the folder only after the process is gone, which could otherwise still write into it.
  // For a process that has already ended the kill does nothing.
  onTestFinished(async () => {
    program.kill('SIGKILL');
    await ended;
    await rm(folder, { recursive: true, force: true });
  });
  return speech;
}

/** Starts the service on a free port and waits until it listens. */
export async function startSpeech(options?: SpeechOptions): Promise<Speech> {
  const speech = await launchSpeech(options);
  await new Promise<void>((resolve, reject) => {
    const look = () => {
      const [address] = /http:\/\/127\.0\.0\.1:\d+/.exec(speech.output()) ?? [];
      if (!address) return;
      speech.url = address;
      resolve();
    };
    // This listener was added after the one that collects the output, so `look` already finds the
    // new text there.
    speech.process.stdout?.on('data', look);
    // An end before the address shows up fails the start at once, with all that was printed. After
    // a successful start this rejection has no effect.
    speech.ended.then((code) => reject(new Error(`The speech service ended with ${code}: ${speech.output()}`)), reject);
  });
  return speech;
}
