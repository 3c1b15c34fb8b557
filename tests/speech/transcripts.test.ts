import { expect, test } from 'vitest';
import { DICTATION_SCRIPTS } from '#shared/utils/dictation-scripts.ts';
import { makeFilm } from '#tests/support/film.ts';
import { savedAs } from '#tests/support/recording.ts';
import { formOf, startSpeech } from '#tests/support/speech.ts';

interface Transcript {
  text: string;
  speakers?: string[];
  segments: { start: number; end: number; text: string; speaker?: string }[];
}

const TALK: [who: string, text: string][] = [
  ['Ada', 'What do you look at first?'],
  ['Bruno', 'The flags tell me the wind.'],
  ['Ada', 'And when there is none?'],
];

test('writes down who says what and when, also after half a minute of silence', async () => {
  const speech = await startSpeech();
  const { film, said } = await makeFilm(speech, TALK);
  const audio = await savedAs('late.mp3', await film.bytes(), '-vn', '-af', 'adelay=30000');
  const hear = async (fields: object) =>
    (await (await speech.post('/transcribe', formOf({ audio, ...fields }))).json()) as Transcript;

  const heard = await hear({ mode: 'accurate', diarize: 'true' });
  expect(heard).toMatchObject({ text: TALK.map(([, text]) => text).join(' '), speakers: ['Speaker 1', 'Speaker 2'] });
  const turns = heard.segments.map(({ speaker }) => speaker).filter((one, at, all) => one !== all[at - 1]);
  expect(turns).toEqual(['Speaker 1', 'Speaker 2', 'Speaker 1']);
  expect(heard.segments[0]!.start).toBeCloseTo(30 + said[0]!.start, 0);
  expect(heard.segments.at(-1)!.end).toBeCloseTo(30 + said.at(-1)!.end, 0);

  // Speech without known words is no silence.
  await speech.fetch('/history', { method: 'DELETE' });
  expect(await hear({ mode: 'accurate' })).toMatchObject({ text: '', model_silent: true });
});

test('a sample dictation becomes the words that stand beside it', async () => {
  const speech = await startSpeech();
  for (const { wav, text } of DICTATION_SCRIPTS) {
    const audio = await (await speech.fetch(`/demo_audio/dictation/${wav}`)).blob();
    expect(await (await speech.post('/transcribe', formOf({ audio }))).json()).toMatchObject({ text });
  }
});
