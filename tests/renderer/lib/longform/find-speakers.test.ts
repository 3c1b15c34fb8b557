/*
 * Runs the speaker search over short dialogues in several languages and compares who speaks, then
 * stops a search that is under way.
 */
import { expect, test } from 'vitest';
import { findSpeakers } from '#page/lib/longform/find-speakers.ts';

const speakersOf = async (text: string) => {
  const lines = await findSpeakers(text, [], new AbortController().signal);
  // A Set keeps the order of first appearance, so the expected names also tell whether speech or
  // narration comes first.
  return [...new Set(lines.map(({ speaker }) => speaker))].join(', ');
};

// Tags in brackets count as speakers too, and [Erzähler] is taken for the Narrator.
test.each([
  ['—No sé —dijo Marta—, pero el tren está muy lejos.', 'Marta, Narrator'],
  ['„Wir sind nicht zu spät“, sagte Anna, und ging in das Haus.', 'Anna, Narrator'],
  ['— Я здесь, — сказал Иван.', 'Иван, Narrator'],
  ['小明說：「下雨了。」', 'Narrator, 小明'],
  ['小明说：“下雨了。”', 'Narrator, 小明'],
  ['「おーい」と橘花は言いました。\n「はい」と、健太はこたえました。', '橘花, Narrator, 健太'],
  ['[Erzähler] Es ist spät und wir sind nicht da.\n[Anna] Ja.', 'Narrator, Anna'],
  ['“It is late, and you are not here,” said Ann.', 'Ann, Narrator'],
])('on an English page %j has its speakers', async (text, speakers) => {
  expect(await speakersOf(text)).toBe(speakers);
});

test('whoever stops it gets nothing', async () => {
  const controller = new AbortController();
  // Not awaited, so that the abort reaches a search that has already begun.
  const found = findSpeakers('“Yes,” said Ann.', [], controller.signal);
  controller.abort();
  await expect(found).rejects.toThrow();
});
