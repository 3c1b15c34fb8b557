/*
 * Puts the speech service under ordered conditions and checks what a client then meets: false
 * answers, delays, cut sound, models that load slowly or are gone, changed terms, crashes and a
 * locked door. Conditions are given at the start or sent to /control while the service runs, and
 * ordinary routes are called afterwards. Each test starts a service of its own, so no condition
 * reaches another test.
 */
import type { Conditions } from '#speech/control/conditions.ts';
import { DEDIRARUR } from '#shared/utils/models-and-engines.ts';
import { startWithHub } from '#tests/support/installs.ts';
import { CONSENT } from '#tests/support/other-models.ts';
import { formOf, launchSpeech, type Speech, startSpeech } from '#tests/support/speech.ts';
import { expect, test } from 'vitest';
import { WebSocket } from 'ws';

/**
 * Insists on 200, so that a refused order ends the test here instead of leaving the service to
 * behave well. A new order replaces the one before: the second list of rules ends the cut, and an
 * empty order brings the old terms back.
 */
const order = async (speech: Speech, conditions: Partial<Conditions>) =>
  expect((await speech.post('/control', { conditions }, 'PUT')).status).toBe(200);

test('answers as badly as it is told to', async () => {
  const speech = await startSpeech();
  const text = 'This take will not arrive.';
  // With times: 1 the first rule is used up by one request, so the second call to /health gets the
  // real answer.
  await order(speech, {
    rules: [
      { on: 'GET /health', status: 503, body: { status: 'broken' }, times: 1 },
      { on: 'GET /history', html: '<h1>Gateway Time-out</h1>', status: 504 },
      { on: 'GET /profiles*', delayMs: 300 },
      { on: 'POST /generate', cutAfter: 5000 },
    ],
  });
  expect((await speech.fetch('/health')).status).toBe(503);
  expect(await speech.json('/health')).toMatchObject({ status: 'ok' });
  const page = await speech.fetch('/history');
  expect([page.status, page.headers.get('x-kestrane-backend')]).toEqual([504, null]);
  const asked = performance.now();
  await speech.json('/profiles');
  // Ten milliseconds less than the ordered 300 leave room for inexact timers.
  expect(performance.now() - asked).toBeGreaterThan(290);
  const cut = await speech.post('/generate', formOf({ text }));
  // The header still promises the whole length while the body ends early. That makes reading fail,
  // where a smaller promised length would pass as a short but complete file.
  expect(Number(cut.headers.get('content-length'))).toBeGreaterThan(5000);
  await expect(cut.arrayBuffer()).rejects.toThrow();

  // Two dropped pieces of text are ordered, and the header of the next take has to count them.
  await order(speech, { rules: [{ on: 'POST /generate', bytesPerSecond: 200_000 }], droppedText: ['one', 'two'] });
  const slow = await speech.post('/generate', formOf({ text }));
  expect(slow.headers.get('x-kestrane-dropped-chunks')).toBe('2');
  const began = performance.now();
  const { byteLength } = await slow.arrayBuffer();
  // Asks for 70 percent of the time the ordered speed implies: 100,000 bytes would take 500 ms,
  // and more than 350 must have passed.
  expect(performance.now() - began).toBeGreaterThan((byteLength / 200_000) * 700);
  // An unknown condition is refused. It is sent without the helper, which would insist on 200.
  expect((await speech.post('/control', { conditions: { typo: 1 } }, 'PUT')).status).toBe(422);
});

test('loads a model in stages that can be watched', async () => {
  const speech = await startSpeech({ conditions: { loadStageMs: 400 } });
  // Not awaited yet, because the model loads during this request and its stages can be watched
  // only meanwhile.
  const take = speech.post('/generate', formOf({ text: 'Ready at last.' }));
  const seen = new Set<unknown>();
  // Adding to the set returns the set, so its size counts the different values seen so far. Four
  // are the three stages and the empty value while none is running. Asking every 20 ms is often
  // enough for stages of 400 ms.
  await expect
    .poll(async () => seen.add((await speech.json('/model/status'))['sub_stage']).size, {
      interval: 20,
      timeout: 25_000,
    })
    .toBe(4);
  // A set keeps the order in which values were added, so this checks the sequence of the stages,
  // too.
  expect([...seen].filter(Boolean)).toEqual(['importing', 'loading_weights', 'compiling']);
  expect((await take).status).toBe(200);
});

test('without its model nothing speaks but what comes ready-made, and a press brings it back', async () => {
  const speech = await startSpeech();
  await speech.fetch(`/models/${DEDIRARUR}`, { method: 'DELETE' });
  expect(await speech.json('/setup/status')).toMatchObject({ models_ready: false, missing: [{ repo_id: DEDIRARUR }] });
  const refused = await speech.post('/generate', formOf({ text: 'Hello' }));
  expect(await refused.json()).toMatchObject({ detail: { error: 'model_not_downloaded', repo_id: DEDIRARUR } });
  expect((await speech.fetch('/demo_audio/demo_clone_output.wav')).status).toBe(200);
  await speech.post('/models/install', { repo_id: DEDIRARUR });
  // The answer to the install request does not prove that the model is there, so the status is
  // asked until it says so.
  await expect.poll(() => speech.json('/setup/status')).toEqual({ models_ready: true, missing: [] });
  expect((await speech.post('/generate', formOf({ text: 'Hello' }))).status).toBe(200);
});

test('a model with terms comes once they are accepted, and not after they were taken back', async () => {
  const { speech } = await startWithHub();
  const { repo_id } = CONSENT;
  const install = async () => (await speech.post('/models/install', { repo_id })).status;
  const details = () =>
    speech.json<{ acceptance: { state: string; fingerprint: string } }>(`/models/licenses/details/${repo_id}`);
  // The fingerprint names the terms that are being accepted. With any other, as "older" below, the
  // acceptance is refused with 409 and leaves no entry in the history.
  const { fingerprint } = (await details()).acceptance;
  const accept = (print: string) =>
    speech.post('/models/licenses/accept', { repo_id, fingerprint: print, accepted: true });
  expect(await install()).toBe(403);
  expect((await accept('older')).status).toBe(409);
  expect((await accept(fingerprint)).status).toBe(200);
  expect(await details()).toMatchObject({ acceptance: { state: 'accepted' }, history: [{ action: 'accepted' }] });
  expect(await install()).toBe(200);
  // Changed terms make the earlier acceptance insufficient, and the details name the fields that
  // differ.
  await order(speech, { changedTerms: [repo_id] });
  expect(await install()).toBe(403);
  expect(await details()).toMatchObject({
    acceptance: { state: 'terms_updated', changed_fields: ['documents', 'notes'] },
  });
  // With the former terms back, the acceptance given for them counts again, without a second one.
  await order(speech, {});
  expect(await install()).toBe(200);
  await speech.post('/models/licenses/revoke', { repo_id });
  expect(await install()).toBe(403);
});

test('freezes, breaks down and refuses to start', async () => {
  const speech = await startSpeech();
  // The clock starts before the freeze is ordered. A health request sent 300 ms later has to wait
  // until the 1200 ms are over; without a freeze, little more than 300 would have passed.
  const asked = performance.now();
  await speech.post('/control/freeze', { ms: 1200 });
  await new Promise((resolve) => setTimeout(resolve, 300));
  await speech.json('/health');
  expect(performance.now() - asked).toBeGreaterThan(1000);

  await speech.post('/control/exit', { code: 3, output: ['ImportError: no module named torch'] });
  // The promise yields the exit code or, for a process ended by a signal, the name of that signal.
  expect(await speech.ended).toBe(3);
  expect(speech.output()).toContain('ImportError: no module named torch');

  const killed = await startSpeech();
  await killed.post('/control/exit', { signal: 'SIGSEGV' });
  expect(await killed.ended).toBe('SIGSEGV');

  const startOutput = ["FATAL: backend startup failed during 'database': disk I/O error"];
  // This service prints its line and ends during its start, so no request is made; its code and
  // its output are all there is to check.
  const broken = await launchSpeech({ conditions: { startOutput, startExit: 1 } });
  expect(await broken.ended).toBe(1);
  expect(broken.output()).toContain(startOutput[0]);
});

test('lets nobody in without its key once it is locked', async () => {
  const speech = await startSpeech({ conditions: { masterKey: 'open sesame' } });
  const bearer = (token: string) => ({ headers: { authorization: `Bearer ${token}` } });
  // The key is sent once in exchange for a session token, which then opens the other routes in the
  // same header.
  const sign = (key: string) => speech.fetch('/api/auth/session', { method: 'POST', ...bearer(key) });
  expect((await speech.fetch('/health')).status).toBe(200);
  expect((await speech.fetch('/history')).status).toBe(401);
  expect((await sign('wrong')).status).toBe(401);
  const signed = await sign('open sesame');
  const { token } = (await signed.json()) as { token: string };
  expect([signed.status, token]).toEqual([201, expect.stringMatching(/^kss_admin_session_[\w-]{43}$/)]);
  expect((await speech.fetch('/history', bearer(token))).status).toBe(200);

  // The socket below is opened without an authorization header, so a ticket requested for its path
  // goes into the address instead.
  const { ticket } = (await (
    await speech.fetch('/api/auth/ws-ticket', {
      method: 'POST',
      body: '{"path":"/ws/events"}',
      ...bearer(token),
    })
  ).json()) as { ticket: string };
  // Both outcomes resolve, so a refused connection is the value false and not a failed test.
  const opens = (query: string) =>
    new Promise((resolve) => {
      const socket = new WebSocket(`${speech.url.replace('http', 'ws')}/ws/events${query}`);
      socket.addEventListener('open', () => resolve(true));
      socket.addEventListener('error', () => resolve(false));
    });
  expect(await opens('')).toBe(false);
  expect(await opens(`?ws_ticket=${ticket}`)).toBe(true);
  // A ticket is used up by the first connection.
  expect(await opens(`?ws_ticket=${ticket}`)).toBe(false);
});
