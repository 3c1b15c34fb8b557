/*
 * Tests which engines and models the speech service offers, when it lets them be chosen, and what
 * it falls back on. Nearly all of it goes through HTTP against a service on a data folder of its
 * own. Toy models laid into that folder stand in for real ones and produce known pitches, so a
 * test can hear which engine or voice has spoken. `take` always asks for the same text and seed,
 * which makes two takes comparable byte by byte, and `grant` writes the permission file that
 * requests about folders refer to by token.
 */
import { createHash, randomBytes } from 'node:crypto';
import { existsSync } from 'node:fs';
import { mkdir, mkdtemp, readdir, readFile, rename, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { formatOf, readSamples, readWav, wavFrame } from '#speech/sound/wav.ts';
import { rangeOf, readVoice } from '#speech/speech/voice.ts';
import { pitchOf } from '#speech/sound/sound.ts';
import { PYANNOTE, WHISPER_BASE } from '#shared/utils/models-and-engines.ts';
import type { DiarisationStatus, EngineFamilies, TranslationEngineList } from '#shared/wire/engines.ts';
import { ends, install, rowOf, startWithHub } from '#tests/support/installs.ts';
import { PLAIN, WEIGHTS } from '#tests/support/other-models.ts';
import { savedAs } from '#tests/support/recording.ts';
import { formOf, type Speech, startSpeech } from '#tests/support/speech.ts';
import { layToyDiariser } from '#tests/support/toy-diariser.ts';
import { heardByPocket, writeToyPocket, writeToySupertonic } from '#tests/support/toy-speakers.ts';
import { layToyModel } from '#tests/support/toy-listeners.ts';
import { expect, test } from 'vitest';

const select = (speech: Speech, backend_id: string, model_id?: string) =>
  speech.post('/engines/select', { family: 'tts', backend_id, model_id });
/**
 * Gives the sound when the request succeeds and the error's detail when it doesn't, so callers
 * check for a `Buffer` to know that something was spoken.
 */
const take = async (speech: Speech) => {
  const answer = await speech.post(
    '/generate',
    formOf({ text: 'Again.', seed: '7', instruct: 'female', num_step: '2' }),
  );
  return answer.ok ? Buffer.from(await answer.arrayBuffer()) : ((await answer.json()) as { detail: object }).detail;
};
/** As the application writes it once the user has picked a folder. */
const grant = async (speech: Speech, path: string, scope?: string) => {
  const token = randomBytes(32).toString('hex');
  const folder = join(speech.dataDir, '.path-authorizations');
  await mkdir(folder, { recursive: true });
  // The file is named after its token, and the token is also all that a request carries. Without a
  // scope the field is left out of the JSON altogether.
  await writeFile(join(folder, `${token}.json`), JSON.stringify({ token, kind: 'models_dir', path, scope }));
  return token;
};

test('an engine that nothing here runs says so, and whoever chose it hears the built-in voice', async () => {
  const dataDir = await mkdtemp(join(tmpdir(), 'ondrelle-speech-'));
  // Choices that can't be met here must not stop the start: the service reports and uses engines
  // that work instead.
  const stored = { tts_engine: 'voxcpm2', translator: 'argos' };
  await writeFile(join(dataDir, 'prefs.json'), JSON.stringify(stored));
  const speech = await startSpeech({ dataDir });
  const { tts } = await speech.json<EngineFamilies>('/engines');
  expect(tts.active).toBe('dedirarur');
  expect(tts.backends.filter(({ available }) => available).map(({ id }) => id)).toEqual(['dedirarur']);
  // The built-in engine stands first and is skipped. Engines that still wait for their terms are
  // passed over as well, since their reason is a different one.
  for (const { id, reason, license_required } of tts.backends.slice(1)) {
    if (license_required) continue;
    expect(reason, id).toMatch(/can't run|doesn't run/);
    expect((await select(speech, id)).status, id).toBe(409);
    expect(await speech.json(`/engines/${id}/health`), id).toMatchObject({ ok: false, message: reason });
  }
  expect(Buffer.isBuffer(await take(speech))).toBe(true);

  const translators = await speech.json<TranslationEngineList>('/engines/translation');
  expect(translators.active).toBe('apertium');
  expect(translators.engines.filter(({ ready }) => ready)).toMatchObject([
    { id: 'apertium', reach: { en: expect.arrayContaining(['es']) } },
  ]);
  expect((await speech.post('/engines/translation/select', { engine_id: 'argos' })).status).toBe(409);

  expect(await speech.json('/engines/audiocpp/runtime/install/status')).toMatchObject({ supported: false });
  expect((await speech.post('/engines/audiocpp/runtime/install', {})).status).toBe(409);
  expect(await speech.json('/engines/dedirarur-gguf/quants')).toMatchObject({ options: [], runtime: { ready: false } });
});

test('an engine speaks once its terms are accepted and its model is there, and leaves other languages to the built-in voice', async () => {
  const speech = await startSpeech();
  const say = async (wish: Record<string, string | Blob>) => {
    const answer = await speech.post('/generate', formOf({ text: 'The ship waits for nobody.', ...wish }));
    // A response's body can be read only once, so the message for a failure is taken from a clone.
    expect(answer.status, await answer.clone().text()).toBe(200);
    const file = Buffer.from(await answer.arrayBuffer());
    const wav = readWav(file)!;
    const samples = readSamples(file.subarray(wav.start, wav.start + wav.length), wav);
    return { file, samples, sampleRate: wav.sampleRate, hertz: Math.round(pitchOf(samples, wav.sampleRate)) };
  };
  const accept = async (engine_id: string, repo_id: string) => {
    await speech.post('/api/settings/license', { engine_id, accepted: true });
    const { acceptance } = await speech.json<{ acceptance: object }>(`/models/licenses/details/${repo_id}`);
    await speech.post('/models/licenses/accept', { ...acceptance, repo_id, accepted: true });
  };
  expect((await select(speech, 'supertonic3')).status).toBe(409);
  await accept('supertonic3', 'Supertone/supertonic-3');
  // Still refused after the terms are accepted, because the model isn't there yet. Both conditions
  // have to hold.
  expect((await select(speech, 'supertonic3')).status).toBe(409);
  await writeToySupertonic(join(speech.dataDir, 'models/Supertone/supertonic-3'), [100, 200, 120, 240, -5]);
  expect(await (await select(speech, 'supertonic3')).json()).toMatchObject({ active: 'supertonic3' });
  // It has no tiers, and people are told which engine has.
  expect(await speech.json('/api/settings/performance-profile')).toMatchObject({
    applicable_families: [],
    targets: { tts: { engine: 'dedirarur' } },
  });
  const takes = [];
  for (const preset_voice of ['Ada', 'Clara', 'Bruno', 'Henry']) takes.push(await say({ preset_voice, num_step: '5' }));
  // Each voice sounds 5 Hz above a number given to the toy model, as 200 becomes 205 for Ada. The
  // different pitches prove that each name reaches a voice of its own.
  expect(takes.map(({ hertz }) => hertz)).toEqual([205, 245, 105, 125]);
  const log = () => readFile(join(speech.dataDir, 'kestrane.log'), 'utf8');
  // Has to come before the silent take, so that the message found afterwards can only stem from
  // that one.
  expect(await log()).not.toContain('silence');
  await say({ preset_voice: 'Milo', num_step: '5' });
  // The text has 26 characters, and the log gives only this number, not the words.
  expect(await log()).toMatch(/supertonic\S* gave only silence for 26 characters/);
  const { hertz } = rangeOf(readVoice('f3/48/1/')!);
  expect((await say({ profile_id: 'demo0001', num_step: '5' })).hertz / hertz).toBeCloseTo(1, 1);
  // Ada would sound at 205 Hz in the chosen engine. Another pitch shows that Welsh went to the
  // built-in voice.
  const welsh = await say({ language: 'Welsh', preset_voice: 'Ada', num_step: '5' });
  expect(welsh.hertz).not.toBe(205);

  await accept('pockettts', 'kyutai/pocket-tts');
  await writeToyPocket(join(speech.dataDir, 'models/kyutai/pocket-tts'));
  expect((await select(speech, 'pockettts')).status).toBe(200);
  const ref_audio = new Blob([new Uint8Array(welsh.file)]);
  const copied = await say({ ref_audio, ref_text: 'Llong' });
  // The toy engine's result is compared with the clip it was to copy as a ratio, which may be off
  // by 5 percent at most.
  expect(heardByPocket(copied) / heardByPocket(welsh)).toBeCloseTo(1, 1);

  // What the engine can't read is converted for the first take alone, and goes with its voice.
  const clip = await savedAs('welsh.ogg', welsh.file);
  const saved = await speech.post('/profiles', formOf({ name: 'Ada', ref_audio: clip, ref_text: 'Llong' }));
  const { id: profile_id } = (await saved.json()) as { id: string };
  const voices = join(speech.dataDir, 'voices');
  const converted = async () => {
    const names = (await readdir(voices)).filter((name) => name.includes('.ogg.'));
    // The inode tells whether it is the same file as before; a name alone would look the same
    // after the file was deleted and written anew.
    return Promise.all(names.map(async (name) => (await stat(join(voices, name))).ino));
  };
  expect(heardByPocket(await say({ profile_id })) / heardByPocket(welsh)).toBeCloseTo(1, 1);
  const first = await converted();
  expect(first).toHaveLength(1);
  await say({ profile_id, text: 'Another line.' });
  // The second take finds the converted clip and uses it. Deleting the profile then has to remove
  // this copy too, which the last check looks at.
  expect(await converted()).toEqual(first);
  await speech.fetch(`/profiles/${profile_id}`, { method: 'DELETE' });
  expect(await converted()).toEqual([]);
});

test('a folder of the user speaks when the application has granted it, once and for one purpose', async () => {
  const speech = await startSpeech();
  const models = join(speech.dataDir, 'models');
  const own = join(models, 'somebody/stage');
  await mkdir(own, { recursive: true });
  const about = JSON.stringify({ name: 'Stage', architecture: 'kestrane', sound: { pitch: 5, pace: 0.97 } });
  await writeFile(join(own, 'model.json'), about);
  // `about.length` counts characters and equals the size in bytes only as long as the description
  // stays plain ASCII.
  const file = { path: 'model.json', size: about.length, sha256: createHash('sha256').update(about).digest('hex') };
  await writeFile(join(own, 'files.json'), JSON.stringify({ files: [file] }));
  const place = '/api/settings/engines/tts/dedirarur/local-model';
  const scope = 'local-model-discover:dedirarur';
  const use = (authorization: string) => speech.post(place, { authorization }, 'PUT');
  // The measure for the rest of the test: a take that differs from it was spoken by the user's
  // model, one that equals it by the usual voice.
  const usual = await take(speech);

  // The permission covers the whole models folder, but only for looking through it. Each usable
  // folder found there comes back with an authorization of its own, which is what `use` needs.
  const search = await speech.post(`${place}/discover`, { authorization: await grant(speech, models, scope) });
  const { candidates } = (await search.json()) as {
    candidates: { model_name: string; validation: { code: string }; authorization?: string }[];
  };
  const codes = Object.fromEntries(candidates.map(({ model_name, validation }) => [model_name, validation.code]));
  expect(codes).toEqual({
    'Built-in Voice': 'complete',
    Stage: 'complete',
  });
  const authorization = candidates.find(({ model_name }) => model_name === 'Stage')?.authorization ?? '';
  expect(await (await use(authorization)).json()).toMatchObject({
    model_name: 'Stage',
    validation: { status: 'valid' },
  });
  expect(await take(speech)).not.toEqual(usual);
  // The authorization was used up by the first call, so the same token is refused.
  expect((await use(authorization)).status).toBe(403);
  // A valid permission without the right scope doesn't help here, and below, the one meant for
  // searching can't move the models folder. A token serves only the purpose it was granted for.
  expect((await use(await grant(speech, own))).status).toBe(403);
  const allModels = { authorization: await grant(speech, models, scope) };
  expect((await speech.post('/api/settings/storage/models-dir', allModels, 'PUT')).status).toBe(403);

  await speech.fetch(place, { method: 'DELETE' });
  expect(await take(speech)).toEqual(usual);
});

test('models can be kept in another folder, from the next start on', async () => {
  const { speech } = await startWithHub();
  await install(speech, PLAIN.repo_id);
  await ends(speech, PLAIN.repo_id).toBe('done');
  const elsewhere = join(speech.dataDir, 'elsewhere');
  const moved = await speech.post(
    '/api/settings/storage/models-dir',
    { authorization: await grant(speech, elsewhere) },
    'PUT',
  );
  // The new folder is noted but not used before a restart, hence the difference between
  // `configured` and `effective`. The one model left behind is the one installed above.
  expect(await moved.json()).toMatchObject({
    configured: elsewhere,
    effective: join(speech.dataDir, 'models'),
    restart_required: true,
    left_behind: 1,
  });
  await speech.stop();
  const again = await startSpeech({ dataDir: speech.dataDir });
  expect(await again.json('/api/settings/storage/models-dir')).toMatchObject({
    effective: elsewhere,
    restart_required: false,
  });
  expect(Buffer.isBuffer(await take(again))).toBe(true);

  // The folder lies in the data, and moves with it.
  await again.stop();
  const dataDir = `${speech.dataDir}-moved`;
  // The whole data folder gets another name while the service is stopped. The stored place of the
  // models has to follow it instead of pointing to the old path.
  await rename(speech.dataDir, dataDir);
  const after = await startSpeech({ dataDir });
  expect(await after.json('/api/settings/storage/models-dir')).toMatchObject({
    configured: join(dataDir, 'elsewhere'),
    effective: join(dataDir, 'elsewhere'),
  });
  await after.stop();

  const drive = join(dataDir, 'elsewhere');
  // Stands for a drive that is not plugged in. The setting is kept and reported as `away`, while
  // the usual folder serves in the meantime.
  await rename(drive, `${drive}-unplugged`);
  const without = await startSpeech({ dataDir });
  expect(await without.json('/api/settings/storage/models-dir')).toMatchObject({
    configured: drive,
    effective: join(dataDir, 'models'),
    restart_required: false,
    away: true,
  });
  // Creating the missing folder would leave an empty one in the drive's place and hide that the
  // models are elsewhere.
  expect(existsSync(drive)).toBe(false);
});

test('a reviewed install is agreed to as exactly the files that were shown', async () => {
  const { speech } = await startWithHub();
  interface Plan {
    plan_id: string;
    plan_digest: string;
    documents: { id: string }[];
  }
  const prepare = async (repo_id: string) =>
    (await (await speech.post('/models/install/prepare', { repo_id })).json()) as Plan;
  const plan = await prepare(PLAIN.repo_id);
  const sha256 = createHash('sha256').update(WEIGHTS).digest('hex');
  expect(plan).toMatchObject({ readiness: 'ready', components: [{ artifacts: [{ path: 'weights.bin', sha256 }] }] });
  // Agrees to a plan with everything it lists; `change` then replaces single fields, so that each
  // refusal below has exactly one cause.
  const commit = ({ plan_id, plan_digest, documents }: Plan, change: object = {}) =>
    speech.post('/models/install/commit', {
      plan_id,
      plan_digest,
      acknowledged_document_ids: documents.map(({ id }) => id),
      acknowledged: true,
      ...change,
    });
  // Missing agreement to a document is an incomplete request (422), while another digest means
  // that the plan isn't the one that was shown (409). Neither uses the plan up, since the proper
  // commit still succeeds afterwards.
  expect((await commit(plan, { acknowledged_document_ids: [] })).status).toBe(422);
  expect((await commit(plan, { plan_digest: 'other' })).status).toBe(409);
  expect(await (await commit(plan)).json()).toEqual({ status: 'verified' });
  // The commit only confirms that plan and files agree; it installs nothing.
  expect(await rowOf(speech, PLAIN.repo_id)).toMatchObject({ installed: false });

  // Nobody has compared the documents of a real model yet. Their address is told, and what would come.
  const real = await prepare(WHISPER_BASE);
  expect(real).toMatchObject({
    readiness: 'blocked',
    components: [{ artifacts: [{ path: 'base-encoder.int8.onnx' }, {}, { path: 'base-tokens.txt' }] }],
    documents: [{ text: expect.stringContaining('https://'), source_url: expect.stringMatching(/^https:/) }],
  });
  // Agreeing to all documents doesn't lift the block: a plan that isn't ready can't be committed.
  expect((await commit(real)).status).toBe(409);
});

test('previews of voices are kept as long as they are wanted', async () => {
  const speech = await startSpeech();
  const keep = async (enabled: boolean) => (await speech.post('/archetypes/previews', { enabled }, 'PUT')).json();
  expect(await speech.json('/archetypes/previews/status')).toEqual({
    enabled: false,
    featured_cached: 0,
    featured_total: 16,
  });
  // All 16 previews are counted in the answer itself, so there is no need to wait or ask again.
  // Switching them off brings the count back to 0.
  expect(await keep(true)).toMatchObject({ enabled: true, featured_cached: 16, checked_seconds_ago: 0 });
  expect(await keep(false)).toMatchObject({ enabled: false, featured_cached: 0 });
});

test('speakers are told apart by the model that is there, and by the service itself where none works', async () => {
  const speech = await startSpeech();
  const say = async (instruct: string) => {
    const text = 'I have something to say to you.';
    const answer = await speech.post('/generate', formOf({ text, instruct, num_step: '2', seed: '7' }));
    const wav = Buffer.from(await answer.arrayBuffer());
    const { start, length } = readWav(wav)!;
    return wav.subarray(start, start + length);
  };
  // One second of silence: 24,000 samples of two bytes each. It has to match the rate and the 16
  // bits given to `wavFrame` below.
  const pause = Buffer.alloc(24_000 * 2);
  const [woman, man] = [await say('female'), await say('male, low pitch')];
  // The woman's take is used twice, so the first and the third stretch are the same sound and must
  // get the same speaker.
  const talk = Buffer.concat([woman, pause, man, pause, woman]);
  const { header, tail } = wavFrame(formatOf(16, 24_000), talk.length);
  const transcribe = async () => {
    const form = formOf({ audio: new Blob([Buffer.concat([header, talk, tail])]), diarize: 'true' });
    return (await (await speech.post('/transcribe', form)).json()) as { segments: { speaker?: string }[] };
  };
  const heard = await transcribe();
  expect(heard).toMatchObject({ speakers: ['Speaker 1', 'Speaker 2'] });
  expect(heard.segments.map(({ speaker }) => speaker)).toEqual(['Speaker 1', 'Speaker 2', 'Speaker 1']);

  const active = async () => (await speech.json('/engines/diarisation'))['active'];
  const other = { engine_id: 'audiocpp-sortformer' };
  expect((await speech.post('/engines/diarisation/select', other)).status).toBe(409);
  // A refused choice must leave the engine in use as it was.
  expect(await active()).toBe('built-in');

  // To this model all voices are deep, and so one.
  const folder = await layToyDiariser(speech.dataDir);
  // The model becomes active just by lying in its folder, with no restart and no selection.
  expect(await active()).toBe('pyannote');
  // One speaker instead of two proves that this model really did the work, for the built-in way
  // has just heard two in the same talk.
  expect(await transcribe()).toMatchObject({ speakers: ['Speaker 1'] });
  const resident = [expect.objectContaining({ id: 'diarization', checkpoint: PYANNOTE })];
  expect(await speech.json('/model/loaded')).toMatchObject({ models: expect.arrayContaining(resident) });
  // The files keep their names but can no longer be read as a model, and the service may already
  // have loaded them. The next transcription must still fall back to the built-in way and find
  // both speakers.
  for (const file of await readdir(folder)) await writeFile(join(folder, file), 'damaged');
  expect(await transcribe()).toMatchObject({ speakers: ['Speaker 1', 'Speaker 2'] });
  const { active: now, options } = await speech.json<DiarisationStatus>('/engines/diarisation');
  expect(now).toBe('built-in');
  expect(options!.find(({ id }) => id === 'pyannote')!.reason).toContain('missing or unreadable');
});

test('an engine that recognises speech is called ready, and chosen, only with a model', async () => {
  const speech = await startSpeech();
  const health = () => speech.json('/engines/faster-whisper/health');
  const choose = () => speech.post('/engines/select', { family: 'asr', backend_id: 'faster-whisper' });
  const refused = await choose();
  expect(refused.status).toBe(409);
  // The refusal names the model that is missing, so that a caller knows what to download.
  expect(await refused.json()).toMatchObject({ detail: { error: 'model_not_downloaded', repo_id: WHISPER_BASE } });
  await layToyModel(speech.dataDir, WHISPER_BASE);
  expect(await health()).toMatchObject({ ok: true });
  expect(await (await choose()).json()).toMatchObject({ active: 'faster-whisper' });
  expect((await speech.fetch(`/models/${WHISPER_BASE}`, { method: 'DELETE' })).ok).toBe(true);
  // Readiness follows the files: once the model is deleted, the engine that was chosen a moment
  // ago is reported as not ready, with the model as the reason.
  expect(await health()).toMatchObject({ ok: false, message: expect.stringContaining('model') });
});
