/*
 * Exercises the glossary of a dub, through a running speech service and through the term guard
 * alone. A glossary hangs on a job id, so the tests of the service first generate a short sound
 * and upload it as a film. The first then collects terms from a model's answers, mixes them with
 * terms written by hand and reads the prompt of the next translation. The second damages the
 * stored file between two services that share one data folder. The last calls guardTerms directly
 * and translates nothing between guard and restore.
 */
import { readdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { guardTerms } from '#speech/translation/glossary.ts';
import { upload } from '#tests/support/dub.ts';
import { formOf, startSpeech } from '#tests/support/speech.ts';
import { startWayStation } from '#tests/support/way-station.ts';

interface Term {
  id: string;
  source: string;
  target: string;
}

test('terms are found in the lines, never twice, and the next translation uses them', async () => {
  const speech = await startSpeech();
  const sound = await (await speech.post('/generate', formOf({ text: 'The keeper.', num_step: '1' }))).blob();
  const { job_id: id } = await upload(speech, new File([sound], 'film.wav'));
  const ask = async (path: string, body: Record<string, unknown>, method?: string) =>
    await speech.post(path, body, method);
  const segments = [{ id: '1', text: 'Mara Ellison lit the lamp of Skerry Point.' }];
  const find = () => ask(`/glossary/${id}/auto-extract`, { source_lang: 'auto', target_lang: 'es', segments });
  // No language model is connected yet, so the search is refused with 409. The same call succeeds
  // once the provider below is set and connected.
  expect((await find()).status).toBe(409);

  let content = 'ready';
  // The reply is built from content when a request comes in, so a later assignment changes the
  // next answer without a restart.
  const server = await startWayStation(() => ({ json: { choices: [{ message: { content } }] } }));
  const provider = '/api/settings/llm-providers/local-server';
  await ask(provider, { base_url: `${server.url}/v1`, model: 'small' }, 'PUT');
  await ask(`${provider}/connect`, {});

  // The blanks around the words are stored as they came, but they must neither hide that "The
  // Lamp" is the same term nor reach the prompt.
  await ask(`/glossary/${id}`, { source: ' the lamp ', target: ' el farol ', note: 'not the bulb' });
  const terms = [
    { source: 'The Lamp', target: 'la lámpara' },
    { source: 'Skerry Point', target: 'Punta Skerry' },
    { source: 'Nobody', target: 'Nadie' },
  ];
  // Words before the array must not keep it from being read. Of its three terms one is new: the
  // lamp is there already, whatever its capitals, and "Nobody" stands in no segment.
  content = `Here they are: ${JSON.stringify(terms)}`;
  expect(await (await find()).json()).toMatchObject({
    inserted: 1,
    terms: [{ source: ' the lamp ' }, { source: 'Skerry Point', target: 'Punta Skerry', auto: true }],
  });
  expect(await (await find()).json()).toMatchObject({ inserted: 0 });

  // Somebody's own word takes the place of the one that was found.
  await ask(`/glossary/${id}`, { source: 'skerry point', target: 'Cabo Skerry', note: '', target_lang: 'es' });
  const glossary = await speech.json<Term[]>(`/glossary/${id}`);
  // Two terms, not three: "skerry point" replaced "Skerry Point" despite the different capitals.
  expect(glossary.map(({ target }) => target.trim())).toEqual(['el farol', 'Cabo Skerry']);

  // What is found for one language is nothing to another.
  const french = { source_lang: 'auto', target_lang: 'fr', segments };
  content = '[{"source": "Skerry Point", "target": "Pointe Skerry"}]';
  expect(await (await ask(`/glossary/${id}/auto-extract`, french)).json()).toMatchObject({ inserted: 1 });
  // The German term must leave the French one with the same source alone. The slice below skips
  // the two earlier terms, and the match then demands exactly these two.
  await ask(`/glossary/${id}`, { source: 'Skerry Point', target: 'Kap Skerry', target_lang: 'de' });
  expect((await speech.json<object[]>(`/glossary/${id}`)).slice(2)).toMatchObject([
    { target: 'Pointe Skerry', target_lang: 'fr' },
    { target: 'Kap Skerry', target_lang: 'de' },
  ]);

  content = '[{"id": "1", "text": "Mara Ellison encendió el farol."}]';
  // This glossary was read before the French and German terms were added, so the wish carries just
  // the first two.
  const wish = { job_id: id, segments, source_lang: 'en', target_lang: 'es', quality: 'cinematic', glossary };
  expect((await ask('/dub/translate', wish)).status).toBe(200);
  const { messages } = JSON.parse(server.passed.at(-1)!.body) as { messages: { content: string }[] };
  // Blanks are trimmed here, and the note follows in brackets. The second term has an empty note
  // and gets no brackets.
  expect(messages[0]?.content).toContain('"the lamp" as "el farol" (not the bulb), "skerry point" as "Cabo Skerry"');
});

test('a damaged glossary is set aside and told, and never overwritten by the next term', async () => {
  const before = await startSpeech();
  const sound = await (await before.post('/generate', formOf({ text: 'The keeper.', num_step: '1' }))).blob();
  const { job_id: id } = await upload(before, new File([sound], 'film.wav'));
  await before.post(`/glossary/${id}`, { source: 'lamp', target: 'farol' });
  // The service has to be down before its file is changed, so that the damage is met by a fresh
  // start reading from disk.
  await before.stop();
  const folder = join(before.dataDir, 'dub_jobs', id);
  // Without its last nine characters the JSON is cut off before its end and can no longer be
  // parsed.
  const damaged = (await readFile(join(folder, 'glossary.json'), 'utf8')).slice(0, -9);
  await writeFile(join(folder, 'glossary.json'), damaged);

  const after = await startSpeech({ dataDir: before.dataDir });
  await after.post(`/glossary/${id}`, { source: 'keeper', target: 'farero' });
  // The new term stands alone, because nothing of the damaged list is taken over.
  expect(await after.json(`/glossary/${id}`)).toMatchObject([{ source: 'keeper' }]);
  const aside = (await readdir(folder)).find((name) => name.startsWith('glossary.json.unreadable-')) ?? '';
  expect(await readFile(join(folder, aside), 'utf8')).toBe(damaged);
  expect(JSON.stringify(await after.json('/system/notifications'))).toContain('the glossary of a dub');
});

test('a translator that knows no glossary gets its terms past it, in every script, and no parts of other words', () => {
  // The longer "Skerry Point" wins over "Skerry", though it is listed later, and its blank matches
  // a line break. A term inside a longer word stays untouched, as アン in アンナ or 병원 in 동물병원, while
  // an ending such as 에서 may follow it.
  const cases: [terms: Record<string, string>, text: string, translated: string][] = [
    [
      { Skerry: 'Skerry', ' Skerry Point ': ' Cabo Skerry ' },
      'From SKERRY\nPOINT to Skerry, not Skerryvore.',
      'From Cabo Skerry to Skerry, not Skerryvore.',
    ],
    [{ 病院: 'clinic', アン: 'Ann' }, 'アンは病院に行った。アンナも。', 'Annはclinicに行った。アンナも。'],
    [{ 诊所: 'clinic' }, '他在诊所工作。', '他在clinic工作。'],
    [{ 병원: 'clinic' }, '병원에서 만나요. 동물병원.', 'clinic에서 만나요. 동물병원.'],
    [{ คลินิก: 'clinic' }, 'อยู่ที่คลินิกครับ', 'อยู่ที่clinicครับ'],
    [{ कल: 'tomorrow' }, 'कल कला है।', 'tomorrow कला है।'],
    [{ Skerry: 'スケリー' }, '彼はSkerryに。Skerry에서. Skerryvore', '彼はスケリーに。スケリー에서. Skerryvore'],
  ];
  for (const [terms, text, translated] of cases) {
    const { guard, restore } = guardTerms(Object.entries(terms).map(([source, target]) => ({ source, target })));
    const guarded = guard(text);
    // A mark such as Xq0z has to stand in the guarded text. Without this check, a guard that wrote
    // the targets at once would pass the next line as well.
    expect(guarded, text).toMatch(/Xq\dz/);
    expect(restore(guarded)).toBe(translated);
  }
  // When one source is given twice, the first target counts.
  const twice = guardTerms(['first', 'second'].map((target) => ({ source: 'lamp', target })));
  expect(twice.restore(twice.guard('Lamp'))).toBe('first');
});
