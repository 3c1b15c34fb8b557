/*
 * Takes small films through the whole dubbing service over HTTP: upload and preparation, speaking
 * the lines, mixing, and export. Most tests start a service of their own, take in a film made of
 * synthetic talk, order a dub with `generate`, and then look at the answers, at the clips and at
 * the files under `dub_jobs/<id>`. Clip names carry much of the proof: a name that stays means
 * that a line was not spoken again, a new one that it was. Several tests damage, move or edit
 * those stored files between two requests, so the order of steps within a test matters.
 */
import { readFile, rename, stat, truncate, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { openZip } from '#node/zip/open-zip.ts';
import { pitchOf } from '#speech/sound/sound.ts';
import { readSamples, readWav } from '#speech/sound/wav.ts';
import { fingerprint } from '#speech/dubbing/fingerprint.ts';
import { mannerOf } from '#speech/dubbing/manner.ts';
import { digest } from '#speech/state/digest.ts';
import { parseSubtitles } from '#shared/utils/subtitles.ts';
import { clipsOf, generate, hear, type Line, order, takeIn, upload } from '#tests/support/dub.ts';
import { makeFilm } from '#tests/support/film.ts';
import { probe, savedAs } from '#tests/support/recording.ts';
import { formOf, type Speech, startSpeech } from '#tests/support/speech.ts';
import { expect, test } from 'vitest';

test('a film in which two voices take turns becomes the lines of two speakers, and each is heard to begin', async () => {
  const speech = await startSpeech();
  const talk: [string, string][] = [
    ['Ada', 'Good morning. Did you sleep well?'],
    ['Bruno', 'Not at all, the rain was far too loud.'],
    ['Ada', 'Then let us stay here for another day.'],
  ];
  const { film, said } = await makeFilm(speech, talk);
  const { id, prepared, told, lines } = await takeIn(speech, film);
  expect(prepared.at(-1)).toMatchObject({ type: 'ready' });
  expect(prepared).toContainEqual(expect.objectContaining({ type: 'demucs_done', has_bg: true }));
  expect(told.at(-1)).toEqual({ type: 'done' });
  // Speakers are numbered as they first appear, and the third line has to come back to the first
  // speaker instead of opening a third.
  expect(lines.map(({ text, speaker_id }) => [speaker_id, text])).toEqual([
    ['Speaker 1', talk[0]![1]],
    ['Speaker 2', talk[1]![1]],
    ['Speaker 1', talk[2]![1]],
  ]);
  for (const [i, { start, end }] of lines.entries()) {
    expect(Math.abs(start - said[i]!.start)).toBeLessThan(0.2);
    expect(Math.abs(end - said[i]!.end)).toBeLessThan(0.4);
  }

  // Each spoken stretch needs an onset within 0.15 s of its start, and no onset may lie outside
  // all stretches, so the hum must not count as one. The peaks are scaled so that the loudest is
  // 1.
  const { onsets, peaks } = await speech.json<{ onsets: number[]; peaks: number[] }>(`/dub/onsets/${id}`);
  for (const { start } of said) expect(onsets.some((at) => Math.abs(at - start) < 0.15)).toBe(true);
  expect(onsets.filter((at) => said.every(({ start, end }) => at < start || at > end))).toEqual([]);
  expect(Math.max(...peaks)).toBe(1);
});

test('a film from television keeps its time where its sound changes from stereo to surround', async () => {
  const speech = await startSpeech();
  const { film, seconds } = await makeFilm(speech, [['Ada', 'Good morning.']]);
  // The same film is encoded twice as a transport stream, once with two channels and once with
  // six. Such streams can be joined byte by byte, which puts the change of channels in the middle
  // of one file.
  const part = async (channels: string) => savedAs('part.ts', await film.bytes(), '-ac', channels, '-c:a', 'ac3');
  const { task_id } = await upload(speech, new File([await part('2'), await part('6')], 'television.ts'));
  const ready = (await hear(speech, `/tasks/stream/${task_id}`)).at(-1);
  // The two halves together must last twice as long as one, give or take half a second.
  expect(ready).toMatchObject({ type: 'ready', duration: expect.closeTo(2 * seconds, 0) as number });
});

const SPANISH = ['Buenos días. ¿Has dormido bien?', 'Para nada, la lluvia hacía demasiado ruido.'];

/** A short film with its lines in Spanish, each in its speaker's own voice. */
async function filmInSpanish(speech: Speech) {
  const { film, seconds } = await makeFilm(speech, [
    ['Ada', 'Good morning. Did you sleep well?'],
    ['Bruno', 'Not at all, the rain was far too loud.'],
  ]);
  const { id, lines } = await takeIn(speech, film);
  return {
    id,
    seconds,
    lines: lines.map((line, i) => ({ ...line, text: SPANISH[i]!, profile_id: `auto:speaker_${i + 1}` })),
  };
}

test('what was spoken with the usual settings by an earlier version is still up to date', () => {
  // A digest over the fixed list of fields that a line with the usual settings amounts to. Speed 1
  // and empty fit options must add nothing to it; otherwise each dub already stored would count as
  // changed and be spoken again.
  const before = digest(['Hola.', null, 'ida', null, null, null, null, 'es', 'per_line']);
  expect(fingerprint({ text: 'Hola.', profile_id: 'ida' }, 'es', mannerOf({ speed: 1, fit_options: {} }))).toBe(before);
});

test('a dub speaks only what has changed anew', async () => {
  const speech = await startSpeech();
  const { id, lines } = await filmInSpanish(speech);
  const first = await generate(speech, id, lines);
  expect(first).toMatchObject({ type: 'done', language_code: 'es', tracks: ['es'] });
  const before = await clipsOf(speech, id);
  expect(before.size).toBe(2);

  const edited = [lines[0]!, { ...lines[1]!, text: 'No, la lluvia hacía ruido.' }];
  const [one, two] = lines as [Line, Line];
  // Each entry changes one property of the second line. The gain counts as a change in this plan
  // too, although further down it leads to no new clip.
  const changes = [{ text: edited[1]!.text }, { gain: 0 }, { start: two.start + 0.1 }, { end: two.end - 0.1 }];
  const changedLines = async (segments: object[], more = {}) => {
    const plan = { segments, stored_hashes: first['seg_hashes'], lang: 'es', num_step: 1, ...more };
    return (await speech.post('/tools/incremental', plan)).json();
  };
  // These settings hold for the whole dub, so one change makes both lines stale.
  for (const manner of [{ speed: 1.2 }, { instruct: 'whisper' }, { timing_strategy: 'concise' }])
    expect(await changedLines(lines, manner), JSON.stringify(manner)).toMatchObject({ stale: ['1', '2'], fresh: [] });
  // The empty change is the control: with the stored hashes and the same settings nothing may be
  // stale.
  for (const change of [{}, ...changes]) {
    const told = await changedLines([one, { ...two, ...change }]);
    const isChanged = Object.keys(change).length > 0;
    expect(told, JSON.stringify(change)).toMatchObject(
      isChanged ? { stale: ['2'], fresh: ['1'] } : { stale: [], fresh: ['1', '2'] },
    );
  }
  await generate(speech, id, edited);
  const after = await clipsOf(speech, id);
  // Of the clips there now, only the first line's has a name from before. With two clips in total,
  // the old take of the second line is gone, and the kept one is the same to the byte.
  const [kept, ...others] = [...after].filter(([name]) => before.has(name));
  expect([after.size, others.length]).toEqual([2, 0]);
  expect(kept![1].equals(before.get(kept![0])!)).toBe(true);

  // What a broken disk has cut off is spoken again, though nobody asks for it.
  const [damaged, whole] = [...after][0]!;
  const clips = join(speech.dataDir, 'dub_jobs', id, 'clips');
  await writeFile(join(clips, damaged), whole.subarray(0, whole.length / 2));
  // An empty `regen_only` asks for no line at all, so the full length can only come back because
  // the service noticed the short file itself.
  await generate(speech, id, edited, { regen_only: [] });
  expect((await clipsOf(speech, id)).get(damaged)).toHaveLength(whole.length);

  // Who asks for the same line once more wants to hear it otherwise.
  await generate(speech, id, edited, { regen_only: ['2'] });
  const again = await clipsOf(speech, id);
  expect([...again.keys()].filter((name) => after.has(name))).toEqual([kept![0]]);

  // How loud it is, is no matter of speaking.
  const louder = [edited[0]!, { ...edited[1]!, gain: 0 }];
  const mix = async () => Buffer.from(await (await speech.fetch(`/dub/download-audio/${id}?lang=es`)).arrayBuffer());
  const loud = await mix();
  // The second line is asked for again, but this time its gain differs. Both clips keep their
  // names, and only the mix that is made from them changes.
  await generate(speech, id, louder, { regen_only: ['2'] });
  expect([...(await clipsOf(speech, id)).keys()].toSorted()).toEqual([...again.keys()].toSorted());
  expect((await mix()).equals(loud)).toBe(false);
});

test('a project hears when another one of the same film has had it spoken otherwise, and has its own speech back', async () => {
  const speech = await startSpeech();
  const { id, lines } = await filmInSpanish(speech);
  await generate(speech, id, lines);
  // The second line is spoken twice, so this project holds a take that the first order didn't
  // make. Its hashes go into the saved state below and stand for the project's own speech from
  // here on.
  const { seg_hashes } = await generate(speech, id, lines, { regen_only: ['2'] });
  const state = { dubJobId: id, segHashesByLang: { es: seg_hashes } };
  expect((await speech.post('/projects', { name: 'Ada', duration: 3, state })).status).toBe(200);
  const own = await clipsOf(speech, id);

  const plan = { segments: lines, stored_hashes: seg_hashes, lang: 'es', num_step: 1 };
  // With `job_id` the plan is also held against what the film's dub holds at present; without it,
  // only against the hashes that are sent along. That is why the last check of this kind finds
  // nothing stale after another project has spoken over the dub.
  const changes = async (more = {}) => (await speech.post('/tools/incremental', { ...plan, ...more })).json();
  expect(await changes({ job_id: id })).toEqual({ stale: [], fresh: ['1', '2'], removed: [] });
  const others = lines.map((line) => ({ ...line, profile_id: 'auto:speaker_2', text: `${line.text} Adiós.` }));
  // A line of no length that begins together with the second. As it isn't among this project's
  // lines, the plan reports it as removed.
  const unheard = { ...others[1]!, id: '3', end: others[1]!.start };
  expect((await generate(speech, id, [...others, unheard]))['fit_status']).toMatchObject({
    2: { status: 'overflows' },
  });
  expect(await changes({ job_id: id })).toEqual({ stale: ['1', '2'], fresh: [], removed: ['3'] });
  expect(await changes()).toMatchObject({ stale: [] });

  // Whoever asks for one line only doesn't get the other one in a stranger's voice.
  const spoken = await generate(speech, id, lines, { regen_only: ['1'], stored_hashes: seg_hashes });
  // Only the first line is asked for, but the second one's hash and clip are the project's own
  // again as well, because `stored_hashes` says which speech it had.
  expect(spoken).toMatchObject({ seg_hashes });
  expect(await clipsOf(speech, id)).toEqual(own);

  // What else somebody has changed meanwhile waits until it is asked for.
  await generate(speech, id, lines, { regen_only: ['1'], stored_hashes: seg_hashes, speed: 1.3 });
  // The new speed touches both lines. The first was asked for and is fresh; the second stays stale
  // instead of being spoken silently along with it.
  expect(await changes({ job_id: id, speed: 1.3 })).toMatchObject({ stale: ['2'], fresh: ['1'] });
});

test('the log tells at which line a film stopped and why, but not what is said there', async () => {
  const speech = await startSpeech();
  const { id, lines } = await filmInSpanish(speech);
  const end = await generate(speech, id, [lines[0]!, { ...lines[1]!, profile_id: 'gone' }]);
  // The person who ordered the dub is told the text of the line that failed, while the log below
  // has a placeholder in its place, so logs can be passed on without the film's words.
  expect(end).toMatchObject({ type: 'error', error: expect.stringContaining(lines[1]!.text) });
  const { lines: log } = await speech.json<{ lines: string[] }>('/system/logs');
  expect(log.join('')).toMatch(/Line 2 of 2 of \S+ failed: 422 The voice of the line “{{line}}” is gone/);
  expect(log.join('')).not.toContain(lines[1]!.text);
});

test('a speaker whom somebody has added is heard in their own voice, also after somebody else had the name', async () => {
  const speech = await startSpeech();
  const { id, lines } = await filmInSpanish(speech);
  const hear = async ({ start, end }: Line) => {
    // The film has two speakers, so `auto:speaker_3` exists only through the `heard` stretch sent
    // with it. The text stays the same in both calls, which leaves the voice as the only cause of
    // a different pitch.
    const wish = { segment_id: '1', text: SPANISH[1], language: 'es', profile_id: 'auto:speaker_3' };
    const answer = await speech.post(`/dub/preview-segment/${id}`, { ...wish, heard: [{ start, end }] });
    const sound = new Uint8Array(await answer.arrayBuffer());
    const wav = readWav(sound)!;
    return pitchOf(readSamples(sound.subarray(wav.start, wav.start + wav.length), wav), wav.sampleRate);
  };
  expect(await hear(lines[1]!)).toBeLessThan(130);
  // The same name now points to the higher voice of the first line. A voice remembered by name
  // alone would still sound below 130 Hz.
  expect(await hear(lines[0]!)).toBeGreaterThan(160);
});

test('a new order of speech ends the one that runs, and subtitles say what the lines say now', async () => {
  const speech = await startSpeech();
  const { id, lines } = await filmInSpanish(speech);
  // This order is not awaited to its end; the next one arrives while it is under way and has to
  // cancel it, as its stream tells afterwards.
  const first = await order(speech, id, lines);
  const second = await generate(speech, id, lines);
  expect(second).toMatchObject({ type: 'done', tracks: ['es'] });
  expect((await hear(speech, `/tasks/stream/${first}`)).at(-1)).toEqual({ type: 'cancelled', reason: 'replaced' });
  expect((await clipsOf(speech, id)).size).toBe(2);

  const words = async () =>
    parseSubtitles(await (await speech.fetch(`/dub/srt/${id}?lang=es`)).text()).cues.map(({ text }) => text);
  // A speed given as text and a gain that is no number must not keep the new words from being
  // stored.
  const edited = [lines[0]!, { ...lines[1]!, text: 'No.', speed: '1.1', gain: 'loud' }];
  const keep = { segments: edited, language_code: 'es' };
  expect((await speech.post(`/dub/sync-transcript/${id}`, keep)).status).toBe(200);
  expect(await words()).toEqual([SPANISH[0], 'No.']);
  await generate(speech, id, lines, { fit_options: { gap_guard_s: 'x' } });
  expect(await words()).toEqual(SPANISH);
  const track = join(speech.dataDir, 'dub_jobs', id, 'track-es.json');
  // Spoils the first gain in the stored track directly on disk. Subtitles need only times and
  // words, so they must still be readable.
  await writeFile(track, (await readFile(track, 'utf8')).replace('"gain":1', '"gain":null'));
  expect(await words()).toEqual(SPANISH);

  const file = new File(['0:01 --> 0:02\nHola.\n'], 'a.srt');
  const { segments } = (await (await speech.post(`/dub/import-srt/${id}`, formOf({ file }))).json()) as {
    segments: Line[];
  };
  // Somebody who takes the import back goes on with the dub that was there.
  const french = { language: 'French', language_code: 'fr' };
  // With the lines from before the import, Spanish still fits and French joins it. With the
  // imported lines, the Spanish dub no longer belongs to them, so only French is listed.
  expect(await generate(speech, id, lines, french)).toMatchObject({ tracks: ['es', 'fr'] });
  expect(await generate(speech, id, segments, french)).toMatchObject({ tracks: ['fr'] });
  // A saved project may still have the dub that was there before.
  expect((await speech.fetch(`/dub/download-audio/${id}?lang=es`)).status).toBe(200);
});

test('every export of a dub opens in other programs', async () => {
  const speech = await startSpeech();
  const { id, lines, seconds } = await filmInSpanish(speech);
  await generate(speech, id, lines);
  const get = async (path: string) => {
    // Puts the film's id in front of the query: `srt/?lang=es` becomes `/dub/srt/<id>?lang=es`.
    const answer = await speech.fetch(`/dub/${path.replace('/?', `/${id}?`)}`);
    expect(answer.status, path).toBe(200);
    return Buffer.from(await answer.arrayBuffer());
  };
  const film = await probe(
    await get('download/?include_tracks=original,es&default_track=es&preserve_bg=true&burn_subs=true&dual=true'),
  );
  // The picture comes first, then the sound tracks in the order asked for. Only the Spanish one is
  // marked as default, and its language is written with three letters, `spa`.
  expect(film.streams).toMatchObject([
    { codec_name: 'h264' },
    { codec_name: 'aac', disposition: { default: 0 } },
    { codec_name: 'aac', disposition: { default: 1 }, tags: { language: 'spa' } },
  ]);
  const wav = await probe(await get('download-audio/?lang=es&preserve_bg=true&bed_level=0.5'));
  const mp3 = await probe(await get('download-mp3/?lang=es&preserve_bg=false&bitrate=192k'));
  expect([wav, mp3].map(({ streams }) => streams[0]?.codec_name)).toEqual(['pcm_s16le', 'mp3']);
  for (const { format } of [film, wav, mp3]) expect(Math.abs(Number(format.duration) - seconds)).toBeLessThan(0.2);

  const srt = parseSubtitles((await get('srt/?lang=es&dual=true')).toString());
  const vtt = parseSubtitles((await get('vtt/?lang=es&dual=false')).toString());
  expect([srt.format, vtt.format]).toEqual(['srt', 'vtt']);
  expect(srt.cues[1]).toMatchObject({
    start: lines[1]!.start,
    text: `${SPANISH[1]} Not at all, the rain was far too loud.`,
  });
  expect(vtt.cues.map(({ text }) => text)).toEqual(SPANISH);
  expect((await probe(await get('ass/?lang=es'))).streams).toMatchObject([{ codec_name: 'ass' }]);

  const stems = openZip(await get('export-stems/?lang=es'))!;
  const clips = openZip(await get('export-segments/?lang=es'))!;
  for (const part of [
    stems('voice-es.wav'),
    stems('background.wav'),
    clips('0001 Buenos días. ¿Has dormido bien_.wav'),
  ])
    expect((await probe(part!)).streams).toMatchObject([{ codec_name: 'pcm_s16le' }]);

  // Where people spoke, nothing is left but the hum behind them.
  const sound = await readFile(join(speech.dataDir, 'dub_jobs', id, 'sound.wav'));
  const dubbed = await get('download-audio/?lang=es&preserve_bg=true');
  const [before, after, mixed] = [sound, stems('background.wav')!, dubbed].map((file) => {
    const wav = readWav(file)!;
    const samples = readSamples(file.subarray(wav.start, wav.start + wav.length), wav);
    // Root mean square of a stretch, so that a single loud sample weighs little.
    const loudness = (from: number, to: number) => {
      const part = samples.subarray(from * wav.sampleRate, to * wav.sampleRate);
      return Math.sqrt(part.reduce((sum, sample) => sum + sample * sample, 0) / part.length);
    };
    // The first quarter of a second serves as the measure of the hum, which relies on nobody
    // speaking there yet.
    return { speech: loudness(lines[0]!.start, lines[0]!.end), hum: loudness(0, 0.25) };
  });
  // With the voices taken out, the stretch of the first line may be at most 1.4 times as loud as
  // the bare hum. The hum itself must keep its level to within 5 percent, in the stem and in the
  // mix.
  expect(after!.speech / after!.hum).toBeLessThan(1.4);
  for (const { hum } of [after!, mixed!]) expect(hum / before!.hum).toBeCloseTo(1, 1);
});

test('half a background is made anew of the film before anybody hears it, and costs nothing else', async () => {
  const speech = await startSpeech();
  const { id, lines } = await filmInSpanish(speech);
  await generate(speech, id, lines);
  const folder = join(speech.dataDir, 'dub_jobs', id);
  const exported = async () => {
    const answer = await speech.fetch(`/dub/download-audio/${id}?lang=es&preserve_bg=true`);
    return { status: answer.status, sound: Buffer.from(await answer.arrayBuffer()) };
  };
  const whole = await exported();
  const heard = await readFile(join(folder, 'sound.wav'));
  // Both files still exist and begin correctly; only their length is wrong. Checking that they are
  // there would not be enough to notice it.
  for (const name of ['background.flac', 'sound.wav'])
    await truncate(join(folder, name), Math.round((await stat(join(folder, name))).size / 2));
  expect((await exported()).sound.equals(whole.sound)).toBe(true);
  expect((await readFile(join(folder, 'sound.wav'))).equals(heard)).toBe(true);

  await truncate(join(folder, 'background.flac'), 5000);
  // Without the film there is nothing to make the background from, so the export has to fail
  // rather than deliver half of it. Once the film is back the same request works, so the failure
  // must leave no trace.
  await rename(join(folder, 'film.mp4'), join(folder, 'away.mp4'));
  expect((await exported()).status).toBeGreaterThanOrEqual(400);
  await rename(join(folder, 'away.mp4'), join(folder, 'film.mp4'));
  expect((await exported()).sound.equals(whole.sound)).toBe(true);
});

test('a film whose sound ends early is as long as its picture, and so is its dub', async () => {
  const speech = await startSpeech();
  const sound = await (await speech.post('/generate', formOf({ text: 'Good night.', num_step: '1' }))).arrayBuffer();
  const picture = ['-f', 'lavfi', '-i', 'testsrc=s=720x1280:r=5:d=6'];
  // The sound of one short sentence is put under six seconds of picture, so that the picture alone
  // decides the length.
  const { id, prepared, lines } = await takeIn(speech, await savedAs('film.mp4', new Uint8Array(sound), ...picture));
  expect(prepared.at(-1)).toEqual({ type: 'ready', duration: 6 });
  // The timeline draws it over the whole film.
  const { peaks } = await speech.json<{ peaks: number[] }>(`/dub/onsets/${id}`);
  // Turns the last loud peak into seconds: with 600 peaks and the last loud one at index 199, that
  // is 200 / 600 × 6 = 2 s. If the peaks covered only the sound, the speech would seem to end near
  // 6.
  const end = ((peaks.findLastIndex((peak) => peak > 0.1) + 1) / peaks.length) * 6;
  expect(Math.abs(end - lines.at(-1)!.end)).toBeLessThan(0.4);
  await generate(speech, id, lines);
  const dub = await speech.fetch(`/dub/download-audio/${id}?lang=es&preserve_bg=true`);
  const { format } = await probe(Buffer.from(await dub.arrayBuffer()));
  expect(Number(format.duration)).toBeCloseTo(6, 1);

  // Larger than somebody wants their films.
  await speech.post('/api/settings/video-export', { max_resolution: '480p', encoder: 'hardware' }, 'PUT');
  const film = await speech.fetch(`/dub/download/${id}?include_tracks=es`);
  const { streams } = await probe(Buffer.from(await film.arrayBuffer()));
  // In an upright film the limit of 480 applies to the width, its shorter side. The height follows
  // at about 853 and is brought to an even number, which H.264 in its usual colour format needs.
  expect(streams[0]).toMatchObject({ codec_name: 'h264', width: 480, height: 852 });
});

test('a film of which only a part has arrived is as long as that part, and that is told', async () => {
  const speech = await startSpeech();
  const { film, seconds } = await makeFilm(speech, [['Ada', 'Good morning. Did you sleep well? The coffee is ready.']]);
  // Its index comes first, as in films for the web, so that a part can be played.
  const whole = await savedAs('film.mp4', await film.bytes(), '-c', 'copy', '-movflags', '+faststart');
  // Keeps the first 60 percent of the bytes. The index at the front still promises the whole film,
  // so the length that can be played and the promised one differ, and `ready` has to tell both.
  const { prepared } = await takeIn(speech, new File([whole.slice(0, Math.round(whole.size * 0.6))], 'film.mp4'));
  const duration = prepared.at(-1)!['duration'];
  expect(duration).toBeGreaterThan(0.5);
  expect(duration).toBeLessThan(seconds * 0.9);
  expect(prepared.at(-1)!['full_duration']).toBeCloseTo(seconds, 0);
});
