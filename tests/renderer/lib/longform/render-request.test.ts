/*
 * Checks what is sent to the engine: the settings that were really changed, and a story's lines
 * cut into chapters and spans of speech.
 */
import { expect, test } from 'vitest';
import { DEFAULT_OVERRIDES } from '#page/lib/longform/draft.ts';
import { overridesToRequest } from '#page/lib/longform/render-request.ts';
import { storyToSpans } from '#page/lib/longform/story-spans.ts';

test('only what differs from the engine’s own way is sent', () => {
  expect(overridesToRequest(DEFAULT_OVERRIDES, 'Auto')).toEqual({});
  // A blank emoText sends neither itself nor the emoAlpha.
  expect(overridesToRequest({ ...DEFAULT_OVERRIDES, emoAlpha: 0.5, emoText: ' ' })).toEqual({});
  // Zero and false are choices too; a check for truthy values would lose four of these.
  const set = { seed: 0, postprocess: false, varyRepeats: true, emoText: ' calm ', emoAlpha: 0, lineGapMs: 0 };
  expect(overridesToRequest({ ...DEFAULT_OVERRIDES, ...set }, 'German')).toEqual({
    language: 'German',
    seed: 0,
    postprocess_output: false,
    vary_repeats: true,
    emo_text: 'calm',
    emo_alpha: 0,
    line_gap_ms: 0,
  });
});

test('a story’s lines become chapters of speech; another voice within a line ends with it or at its mark', () => {
  const cast = [{ id: 'ann', name: 'Ann', color: '', profileId: 'anna' }];
  const lines = [
    '[pause 1s]Hi',
    '[pause 9s] [pause 9s]there',
    '# Two',
    '# Three',
    'I [voice:Bo]am[voice:default] Ann.',
  ].map((text, index) => ({
    id: String(index),
    character: 'ann',
    text,
    profileId: null,
    speed: index === 1 ? 1.2 : 0,
  }));
  // A missing speed leaves nothing behind the last bar.
  const short = (voiceCast?: Record<string, string>) =>
    storyToSpans(lines, cast, 0.9, voiceCast).map(({ title, spans }) => [
      title,
      ...spans.map((span) => [span.text, span.voice_id, span.pause_ms_after, span.speed].join('|')),
    ]);
  // The first 9 s go to the span before them, Hi; the second pause gets an empty span. A speed of
  // 0 means the general 0.9. Two has no lines and yields no chapter.
  const first = ['', '|anna|1000|', 'Hi|anna|9000|0.9', '|anna|9000|', 'there|anna|0|1.2'];
  expect(short()).toEqual([first, ['Three', 'I|anna|0|0.9', 'am|Bo|0|0.9', 'Ann.|anna|0|0.9']]);
  expect(short({ default: 'carl' })[1]!.at(-1)).toBe('Ann.|default|0|0.9');
});
