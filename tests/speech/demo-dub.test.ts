import { expect, test } from 'vitest';
import { hear, type Line, upload } from '#tests/support/dub.ts';
import { probe } from '#tests/support/recording.ts';
import { startSpeech } from '#tests/support/speech.ts';

const FOLDER = '/demo_audio/demo/dubbing';

interface Shown {
  video: string;
  script: string;
}

test('the demo is one scene in two languages, and the dubbed one opens with its words and speakers, whoever listens', async () => {
  const speech = await startSpeech({ conditions: { listener: null } });
  const manifest = await speech.json<{ source: Shown; dubbed: [Shown] }>(`${FOLDER}/manifest.json`);
  const films = await Promise.all(
    [manifest.source, manifest.dubbed[0]].map(async ({ video, script }) => {
      const content = new Uint8Array(await (await speech.fetch(`${FOLDER}/${video}`)).arrayBuffer());
      return { film: new File([content], video), script, ...(await probe(content)) };
    }),
  );
  const [original, dubbed] = films;
  expect(dubbed!.format.duration).toBe(original!.format.duration);
  const { job_id: id, task_id } = await upload(speech, dubbed!.film);
  const prepared = await hear(speech, `/tasks/stream/${task_id}`);
  expect(prepared.at(-1)).toMatchObject({ type: 'ready', youtube_subs: ['es'] });
  const captions = await speech.post(`/dub/use-downloaded-captions/${id}`, {});
  const { source_lang, segments } = (await captions.json()) as { source_lang: string; segments: Line[] };
  expect(source_lang).toBe('es');
  expect(segments.map(({ text }) => text)).toEqual(dubbed!.script.split('\n'));
  expect(segments.map((line) => line.speaker_id)).toEqual(['Speaker 1', 'Speaker 2', 'Speaker 1']);
});
