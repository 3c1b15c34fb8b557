import { expect, test } from 'vitest';
import { takeIn } from '#tests/support/dub.ts';
import { probe } from '#tests/support/recording.ts';
import { startSpeech } from '#tests/support/speech.ts';

const FOLDER = '/demo_audio/demo/dubbing';

interface Shown {
  video: string;
  script: string;
}

test('the demo is one scene in two languages, and the dubbed one opens with its words and speakers', async () => {
  const speech = await startSpeech();
  const manifest = await speech.json<{ source: Shown; dubbed: [Shown] }>(`${FOLDER}/manifest.json`);
  const films = await Promise.all(
    [manifest.source, manifest.dubbed[0]].map(async ({ video, script }) => {
      const content = new Uint8Array(await (await speech.fetch(`${FOLDER}/${video}`)).arrayBuffer());
      return { film: new File([content], video), script, ...(await probe(content)) };
    }),
  );
  const [original, dubbed] = films;
  expect(dubbed!.format.duration).toBe(original!.format.duration);
  const { lines } = await takeIn(speech, dubbed!.film);
  expect(lines.map(({ text }) => text)).toEqual(dubbed!.script.split('\n'));
  expect(lines.map((line) => line.speaker_id)).toEqual(['Speaker 1', 'Speaker 2', 'Speaker 1']);
});
