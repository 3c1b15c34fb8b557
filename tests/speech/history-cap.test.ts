/*
 * Checks how the cap on the history chooses takes to remove, and that their sound files go with
 * them. A single service is used from beginning to end, so each expectation builds on the takes
 * and the cap left by the steps before. The history lists the newest take first, while usage
 * figures count on after takes are gone.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { formOf, startSpeech } from '#tests/support/speech.ts';
import { expect, test } from 'vitest';

test('a lower cap removes the oldest takes with their sound, at once and with each new one, but no starred ones', async () => {
  const speech = await startSpeech();
  // Reads the whole sound before it returns the id, so one take is finished before the next
  // begins.
  const say = async (text: string, more = {}) => {
    const answer = await speech.post('/generate', formOf({ text, num_step: '1', ...more }));
    await answer.arrayBuffer();
    return answer.headers.get('x-audio-id')!;
  };
  const keep = (cap: number) => speech.post('/api/settings/history-retention', { cap }, 'PUT');
  const kept = async () => (await speech.json<{ id: string }[]>('/history')).map(({ id }) => id);
  const isThere = (id: string) => existsSync(join(speech.dataDir, 'outputs', `${id}.wav`));

  const ids = [await say('One.'), await say('Two.'), await say('Three.'), await say('Four.')];
  const [first, second, third, fourth] = ids as [string, string, string, string];
  // The oldest take gets the star, as it would otherwise be the first to go.
  await speech.post(`/history/${first}/starred`, { starred: true }, 'PUT');
  expect((await keep(-1)).status).toBe(422);
  expect(await (await keep(10)).json()).toEqual({ cap: 10, default: 0 });
  expect(await kept()).toHaveLength(4);

  expect(await speech.json('/stats/usage')).toMatchObject({
    takes: 4,
    starred: 1,
    by_mode: [{ name: 'clone', count: 4 }],
    by_language: [{ name: 'English', count: 4 }],
  });

  // The starred take counts towards the three but cannot be removed, so the second goes instead.
  await keep(3);
  expect(await kept()).toEqual([fourth, third, first]);
  expect([first, second, third, fourth].map(isThere)).toEqual([true, false, true, true]);
  // The starred take fills this cap alone, yet the newest one stays beside it.
  await keep(1);
  const last = await say('Five.');
  const aside = await speech.post('/generate', formOf({ text: 'A line of a story.', num_step: '1', kept: 'false' }));
  expect((await aside.arrayBuffer()).byteLength).toBeGreaterThan(10_000);
  expect(await kept()).toEqual([last, first]);
  expect(isThere(fourth)).toBe(false);
  // Programs, workflows and people take no place from each other.
  for (const input of ['A.', 'B.']) await (await speech.post('/v1/audio/speech', { input })).arrayBuffer();
  const byWorkflow = { by_workflow: 'true' };
  await say('C.', byWorkflow);
  const audio = await (
    await speech.post('/generate', formOf({ text: 'The ferry leaves at nine.', kept: 'false' }))
  ).blob();
  const said = await speech.post('/convert', formOf({ audio, profile_id: 'demo0001', ...byWorkflow }));
  const { id: step } = (await said.json()) as { id: string };
  // The cap holds for each origin by itself. The converted sound has replaced "C.", and "B." has
  // replaced "A.", while the two own takes are still there.
  const [, newest, ...own] = await kept();
  expect(own).toEqual([last, first]);
  const latest = await say('Six.');
  expect(await kept()).toEqual([latest, step, newest, first]);
  // A cap of 0 means no limit, so "Seven." joins the four others.
  await keep(0);
  await say('Seven.');
  expect(await kept()).toHaveLength(5);

  // What was made stays made.
  await speech.fetch('/history', { method: 'DELETE' });
  // Ten spoken takes and one conversion were kept at some time; the two made with kept: 'false' do
  // not count.
  expect(await speech.json('/stats/usage')).toMatchObject({
    takes: 11,
    starred: 0,
    voices: 0,
    active_days: 1,
    by_mode: [
      { name: 'clone', count: 10 },
      { name: 'convert', count: 1 },
    ],
    by_language: [{ name: 'English', count: 11 }],
  });
});
