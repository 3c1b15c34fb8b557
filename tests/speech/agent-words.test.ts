/*
 * Checks how the text of a language model is turned into what a call needs. A reply is split into
 * the words to say and the wish to hang up, and a summary into an outcome and a text. Between them
 * stands the check for callers who merely ask whether anybody is there.
 */
import { expect, test } from 'vitest';
import { readReply, readSummary } from '#speech/calls/agent-words.ts';
import { onlyWaits } from '#speech/calls/still-there.ts';

// Emphasis marks, stage directions, a speaker's name and outer quotes are not to be spoken. Rows
// without a third value expect the answer with nothing but its asterisks removed.
test.each([
  ['Please book it for **Friday, half past seven**. The name is **Weber**.', false],
  ['*clears throat* It is ***1234***, or *5678*. [hang up]', true, 'It is 1234, or 5678.'],
  ['Thank you, __Mr Weber__. Goodbye. (hang up)', true, 'Thank you, Mr Weber. Goodbye.'],
  ['Assistant: "Goodbye." **[hang up]**', true, 'Goodbye.'],
  ['... [hang up]', true, ''],
])('of the answer %s the words are said, and nothing else', (answer, hangsUp, words = answer.replaceAll('*', '')) => {
  expect(readReply(answer)).toEqual({ words, hangsUp });
});

test('an answer without a word is none', () => {
  // Dots alone are no reply, but dots with a wish to hang up are one with empty words, as in the
  // table above. The answer is compared along with the result so that a failure shows which one it
  // was.
  for (const answer of ['', '*waits*', ' ""', '…', '**...**'])
    expect([answer, readReply(answer)]).toEqual([answer, undefined]);
});

test('whoever only wonders whether anybody is there has said nothing new', () => {
  // Silence counts as waiting too, and the greeting may come with a question in several languages.
  for (const text of [
    '',
    'Hello?',
    'Hello? Are you still there?',
    'Hallo, sind Sie noch da?',
    'もしもし？',
    'C’è nessuno?',
  ])
    expect([text, onlyWaits(text)]).toEqual([text, true]);
  // A single added fact, such as a time, makes it a real answer. Brackets with dots are not the
  // same as an empty text.
  for (const text of ['(…)', '7:30', 'Yes.', 'Hello, at seven?', 'Hierher', 'Are you there at eight?'])
    expect([text, onlyWaits(text)]).toEqual([text, false]);
});

// The outcome may end at a line break, a colon or a dash, and a blank or hyphen within it becomes
// an underscore. Emphasis is removed from the summary, but its own line breaks stay.
test.each([
  ['booked\nThe table is at eight.', 'booked', 'The table is at eight.'],
  ['booked: The table is at eight.', 'booked', 'The table is at eight.'],
  ['**Outcome:** booked — The table is at eight.', 'booked', 'The table is at eight.'],
  ['not-done - Nobody was there.', 'not_done', 'Nobody was there.'],
  ['needs you:\n\nCall **+44 1632**.', 'needs_you', 'Call +44 1632.'],
  ['"done"\nСтолик заказан.\nНа восемь.', 'done', 'Столик заказан.\nНа восемь.'],
])('the summary %s is understood', (answer, outcome, summary) => {
  expect(readSummary(answer)).toEqual({ outcome, summary });
});

test('an answer without an outcome is no summary', () => {
  // An outcome needs a summary behind it, and must stand alone before the colon: "Booked a table:"
  // is an ordinary sentence.
  for (const answer of ['The table is booked.', 'booked', 'Booked a table: at eight.'])
    expect(readSummary(answer)).toBeUndefined();
});
