/*
 * Drives a running speech service over HTTP alone: a test starts its own service, changes a
 * setting or the conditions of the machine, and reads the outcome from a route. The conditions
 * come either with startSpeech or later through /control, which takes effect without a restart.
 * Steps within a test build on each other, because the service keeps what was set before.
 */
import { cpus, totalmem } from 'node:os';
import { expect, test } from 'vitest';
import { formOf, startSpeech } from '#tests/support/speech.ts';

const PATH = '/api/settings/performance-profile';

interface Profile {
  global: string;
  effective: { tts: string };
  targets: { tts: { steps: number } };
}

test('a tier decides how much work goes into a take', async () => {
  const speech = await startSpeech();
  // Reads the setting back after the change, so the answer to the PUT and a later GET have to
  // agree. The answer is cloned because a response body can be read only once.
  const choose = async (tier: string, family: string | null) => {
    const answer = await speech.post(PATH, { tier, family }, 'PUT');
    expect(await speech.json(PATH)).toEqual(await answer.clone().json());
    const { global, effective, targets } = (await answer.json()) as Profile;
    return [global, effective.tts, targets.tts.steps];
  };
  // The order counts. 'max' for tts leaves the global 'fast' alone and raises 8 steps to 64; the
  // global 'auto' then gives 'quality' with 32, so the earlier choice for tts no longer holds.
  expect(await choose('fast', null)).toEqual(['fast', 'fast', 8]);
  expect(await choose('max', 'tts')).toEqual(['fast', 'max', 64]);
  expect(await choose('auto', null)).toEqual(['auto', 'quality', 32]);
  // 'auto' was accepted for everything, but a single family can't be given it.
  expect((await speech.post(PATH, { tier: 'auto', family: 'tts' }, 'PUT')).status).toBe(422);
});

test('a machine with little memory is not said to fit', async () => {
  const speech = await startSpeech({ conditions: { memory: { totalGb: 8, freeGb: 1 } } });
  expect(await speech.json(PATH)).toMatchObject({ plan: { status: 'fits', families: { tts: { reason: 'fits' } } } });
  // Free memory stays at 1 GB, so the smaller total alone turns 'fits' into 'limited'.
  await speech.post('/control', { conditions: { memory: { totalGb: 2, freeGb: 1 } } }, 'PUT');
  const limited = { status: 'limited', max_status: 'limited', families: { tts: { reason: 'memory' } } };
  expect(await speech.json(PATH)).toMatchObject({ plan: limited });
});

test('the machine is described as it is; a graphics card is invented for a test only', async () => {
  const speech = await startSpeech();
  const usage = await speech.json<Record<string, number>>('/sysinfo');
  expect(usage['total_ram']).toBeCloseTo(totalmem() / 2 ** 30);
  expect(usage['ram']).toBeGreaterThan(0);
  expect(usage['ram']).toBeLessThan(usage['total_ram']!);
  expect(usage).toMatchObject({ gpu_name: null, gpu_active: false, gpu_utilization: null, total_vram: 0 });

  // One core is kept busy from the first question to the next.
  for (const end = performance.now() + 500; performance.now() < end;);
  const { cpu } = await speech.json<{ cpu: number }>('/sysinfo');
  // The load is a share of all cores: with 8 of them one busy core makes 12.5 percent, and the
  // bound of 50 / 8 = 6.25 asks for half of that.
  expect(cpu).toBeGreaterThan(50 / cpus().length);
  expect(cpu).toBeLessThanOrEqual(100);

  const graphicsCard = { name: 'Trial 1', utilization: 40, usedGb: 2, totalGb: 8 };
  await speech.post('/control', { conditions: { graphicsCard } }, 'PUT');
  expect(await speech.json('/sysinfo')).toMatchObject({ gpu_name: 'Trial 1', gpu_utilization: 40, total_vram: 8 });
});

test('the state of the speech model follows what becomes of its load', async () => {
  const speech = await startSpeech({ conditions: { loadStageMs: 150, loadFailure: 'Out of memory' } });
  const state = () => speech.json('/model/status');
  const speak = () => speech.post('/generate', formOf({ text: 'Hello' }));
  // Not awaited yet, since 'loading' can be seen only while this request is under way.
  const failing = speak();
  await expect.poll(state).toMatchObject({ status: 'loading' });
  expect((await failing).status).toBe(500);
  // A failed load goes back to 'idle' and keeps its reason beside it, so a later request can try
  // again.
  expect(await state()).toMatchObject({ status: 'idle', sub_stage: 'error', error: 'Out of memory' });

  await speech.post('/control', { conditions: {} }, 'PUT');
  expect((await speak()).status).toBe(200);
  // toEqual also demands that the error of the failed load is gone.
  expect(await state()).toEqual({ status: 'ready', loading: false });
  await speech.post('/model/unload/tts', {});
  expect(await state()).toEqual({ status: 'idle', loading: false });
});

test('a take ends when it needs longer than the user allows', async () => {
  const speech = await startSpeech({ conditions: { secondsPerCharacter: 1 } });
  await speech.post('/system/set-env', { key: 'KESTRANE_CPU_GENERATE_TIMEOUT_S', value: '0.5' });
  expect(await speech.json('/system/info')).toMatchObject({
    cpu_generate_timeout_s: 0.5,
    cpu_generate_timeout_shadowed: false,
    generate_timeout_s: 900,
  });
  // These 19 characters take far longer than half a second at one second each.
  const answer = await speech.post('/generate', formOf({ text: 'This takes too long' }));
  expect([answer.status, await answer.json()]).toEqual([504, { detail: expect.stringContaining('0.5 s') }]);
});
