/*
 * Checks background jobs from their start to their last event, for listeners who come early, late
 * or leave. The first test puts a job behind a small HTTP server, so that hanging up is a real
 * broken connection. The second follows jobs directly and compares what the listener is told with
 * what is written to the log.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { setTimeout as wait } from 'node:timers/promises';
import { follow } from '#speech/http/reply.ts';
import { send } from '#speech/http/send.ts';
import { Refusal } from '#speech/refusal.ts';
import { Activity } from '#speech/state/activity.ts';
import { type JobEvent, Jobs } from '#speech/state/jobs.ts';
import { inLanguageOf, say } from '#speech/texts.ts';
import { expect, onTestFinished, test } from 'vitest';

test('a job is followed to its end from any moment on, and outlives its listeners', async () => {
  const activity = new Activity();
  const jobs = new Jobs(activity, { write: () => {} });
  // Does nothing until the job reaches its promise and puts the real function here. Calling it
  // then lets the job finish.
  let goOn = () => {};
  // What is told is repeated to each later listener. Of the progress, one who joins now gets just
  // the latest, 20 and not 10, and one who comes after the end gets none.
  const job = jobs.start('dub', async ({ tell, progress }) => {
    tell({ type: 'started' });
    progress({ type: 'progress', percent: 10 });
    progress({ type: 'progress', percent: 20 });
    await new Promise<void>((resolve) => (goOn = resolve));
    return { type: 'done' };
  });
  // Sending may fail when the listener hangs up, and that must not become an unhandled rejection.
  const server = createServer((request, response) => void send(request, response, follow(job)).catch(() => {}));
  // Port 0 lets the system pick a free port, which is read from the address afterwards.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  onTestFinished(() => void server.close());
  const open = (signal?: AbortSignal) =>
    fetch(`http://127.0.0.1:${(server.address() as AddressInfo).port}`, { signal: signal ?? null });

  const hangUp = new AbortController();
  const first = await open(hangUp.signal);
  // Waits for a first piece, so that the connection is certainly being served when it is broken
  // off.
  const { value } = await first.body!.getReader().read();
  expect(new TextDecoder().decode(value)).toContain('data: {"type":"started"}\n\n');
  hangUp.abort();
  expect(activity.names).toEqual(['dub']);
  // An id cannot be started again while its job is running.
  expect(() => jobs.start('dub', () => Promise.resolve({ type: 'done' }), job.id)).toThrow('worked on already');

  const second = await open();
  // Gives the second listener time to join before the end; joining later, it would not see the
  // progress.
  await wait(50);
  goOn();
  const events = ['{"type":"started"}', '{"type":"progress","percent":20}', '{"type":"done"}'];
  expect(await second.text()).toBe(events.map((event) => `data: ${event}\n\n`).join(''));
  expect(await (await open()).text()).toBe(`data: ${events[0]}\n\ndata: ${events[2]}\n\n`);
  expect(activity.names).toEqual([]);
});

test('a job that fails or is cancelled says so at its end', async () => {
  const log: string[] = [];
  const jobs = new Jobs(new Activity(), { write: (line) => log.push(line) });
  // Following ends with the job, so the loop ends, too. The cancellation comes before the first
  // event is read, and the listener still learns of it.
  const last = async (work: (signal: AbortSignal) => Promise<JobEvent>, cancelled = false) => {
    const job = jobs.start('dub', ({ signal }) => work(signal));
    if (cancelled) job.cancel();
    const events = [];
    for await (const event of job.follow()) events.push(event);
    return events.at(-1);
  };
  const refusal = new Refusal(422, { error: 'asr_model_missing' }, { docs_topic: 'REFERENCE_STT_MISSING' });
  expect(await last(() => Promise.reject(refusal))).toEqual({
    type: 'error',
    error: 'asr_model_missing',
    docs_topic: 'REFERENCE_STT_MISSING',
  });
  expect(await last(() => Promise.reject(new Error('No luck')))).toEqual({ type: 'error', error: 'No luck' });
  // A system error is recognised and told in plain words with a topic for help, in place of its
  // own message.
  const full = Object.assign(new Error('ENOSPC: write'), { code: 'ENOSPC' });
  expect(await last(() => Promise.reject(full))).toMatchObject({ error: 'The disk is full', docs_topic: 'DISK_FULL' });
  // The signal breaks off a wait that would last a minute, and the rejection it causes is reported
  // as a cancellation, not as an error.
  expect(await last((signal) => wait(60_000, { type: 'done' }, { signal }), true)).toEqual({ type: 'cancelled' });

  // Whoever reads the log may know neither the language nor what somebody has written.
  const quoting = () => {
    throw new Refusal(422, say('No line could be translated. {{lack}}', { lack: 'Dear diary' }));
  };
  // The listener gets the sentence in German with the quoted words filled in. The log below keeps
  // the English one with its gap open.
  expect(await inLanguageOf('de', {}, () => last(async () => quoting()))).toMatchObject({
    error: expect.stringMatching(/^Keine Zeile.*Dear diary/),
  });
  // Cuts each line down to its reason. Five jobs ran but four lines remain, because a cancelled
  // job is not logged as failed.
  expect(log.filter((line) => line.includes('failed')).map((line) => line.replace(/.*after [\d.]+ s: /, ''))).toEqual([
    '422 asr_model_missing',
    expect.stringMatching(/^Error: No luck\n/),
    expect.stringMatching(/^Error: ENOSPC/),
    '422 No line could be translated. {{lack}}',
  ]);
});
