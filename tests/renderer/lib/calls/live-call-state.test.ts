/*
 * Feeds the reducer of a live call with events and records in awkward orders and looks at the
 * transcript and state that come out. Events arrive one by one, while records are snapshots of the
 * whole call, so the two overlap and either may be late. The remaining tests cover what stands
 * before and beside the reducer: reading raw events, sorting foreign status names into phases, and
 * the sentence that opens a call.
 */
import { expect, test } from 'vitest';
import type { CallLine } from '#shared/wire/calls.ts';
import { parseCallEvent, type CallEvent } from '#page/lib/calls/call-event.ts';
import { callPhase, whyUnanswered } from '#page/lib/calls/call-phase.ts';
import { renderDisclosure } from '#shared/utils/call-disclosure.ts';
import { initialLiveState, liveCallReducer, type LiveCallAction } from '#page/lib/calls/live-call-state.ts';
import { callRecord } from '#tests/support/page/call-events.ts';

const line = (text: string, t: number, final = true): CallLine => ({ speaker: 'caller', text, t, final });
const heard = (text: string, t: number, final = true) => told({ type: 'transcript', ...line(text, t), final });
const told = (event: CallEvent): LiveCallAction => ({ type: 'event', event });
const record = (fields: Parameters<typeof callRecord>[0]): LiveCallAction => ({
  type: 'snapshot',
  call: callRecord(fields),
});
/**
 * Runs the actions in the given order from a fresh state, so no expectation depends on another.
 */
const after = (...actions: LiveCallAction[]) => actions.reduce(liveCallReducer, initialLiveState());
/**
 * Marks lines that aren't final with an ellipsis, which lets one list of strings show both the
 * words and whether they are settled.
 */
const words = (...actions: LiveCallAction[]) =>
  after(...actions).lines.map(({ text, final }) => (final === false ? `${text}…` : text));

test('records and events that overlap, repeat and come late make one transcript', () => {
  const hello = heard('Hello', 1);
  // The second partial line replaces the first, as both begin at 3. The repeated "Hello" isn't
  // added again, but it does end the partial line.
  expect(words(hello, heard('How', 3, false), heard('How are', 3, false), hello)).toEqual(['Hello']);
  // The record brings a line that the events missed, and it is put in by its time, 1 before 5, not
  // at the end.
  expect(words(heard('Fine', 5), record({ transcript: [line('Hello', 1), line('Fine', 5)] }))).toEqual([
    'Hello',
    'Fine',
  ]);
  // A final line of the record takes the place of the partial one with the same time. The partial
  // line in the next expectation, at 6, is later than all that the record knows, and stays.
  expect(words(heard('Hell', 1, false), record({ transcript: [line('Hello', 1)] }))).toEqual(['Hello']);
  expect(words(heard('An', 6, false), record({ transcript: [line('Hello', 1)] }))).toEqual(['Hello', 'An…']);
  // It turned out to be a cough.
  expect(words(heard('Ah', 6, false), heard('', 6, false))).toEqual([]);
});

test('the last words are those of the record, which are written down only after the end', () => {
  // A call that is over, but without a summary: such a record doesn't yet count as the last word
  // on the transcript.
  const over = { status: 'completed', ended_at: 9 };
  const before = [heard('See you to', 8, false), told({ type: 'status', status: 'completed' }), record(over)];
  expect(words(...before)).toEqual(['See you to…']);
  // With the summary there, the record's transcript replaces what was heard, even when it is
  // empty, as in the expectation after this one.
  expect(words(...before, record({ ...over, summary: 'Done', transcript: [line('See you', 8)] }))).toEqual(['See you']);
  expect(words(...before, record({ ...over, summary: 'Done', transcript: [] }))).toEqual([]);
  // Nothing better will come.
  expect(words(before[0]!, told({ type: 'ended', duration_s: 9 }))).toEqual(['See you to']);
});

test('a record that was on its way for long takes a call neither back nor to life again', () => {
  const answered = told({ type: 'status', status: 'In-Progress' });
  // "ringing" comes before "In-Progress" in the life of a call, so this record is out of date and
  // its status is dropped.
  expect(after(answered, record({ status: 'ringing' })).status).toBe('In-Progress');
  const ended = told({ type: 'ended', duration_s: 9 });
  const speaks = told({ type: 'agent_state', state: 'speaking' });
  // Neither the late record nor the late agent state changes anything once the call has ended, and
  // the duration from the ending event is kept.
  expect(after(answered, ended, record({ status: 'in_progress' }), speaks)).toMatchObject({
    status: 'completed',
    ended: true,
    agentState: null,
    durationS: 9,
  });
});

test('what other backends write is understood, and what nobody understands is left out', () => {
  // Case, spaces and hyphens make no difference. An empty or unknown status counts as dialing, so
  // a strange word doesn't end a call.
  const phases = ['IN PROGRESS', 'No-Answer', 'ringing', '', 'on hold'].map(callPhase);
  expect(phases).toEqual(['in_call', 'ended', 'ringing', 'dialing', 'dialing']);
  // Both spellings of "cancelled" lead to one reason; a completed call was answered and so has
  // none.
  expect(['No-Answer', 'Cancelled', 'completed'].map(whyUnanswered)).toEqual(['no_answer', 'canceled', undefined]);

  // The type inside the data wins over the name of the event. Where the data has no type, as in
  // the next line, the name serves instead, and a missing time and finality become 0 and true.
  expect(parseCallEvent('{"type":"status","status":"busy"}', 'transcript')).toEqual({ type: 'status', status: 'busy' });
  expect(parseCallEvent('{"speaker":"agent","text":"Hi"}', 'transcript')).toMatchObject({ t: 0, final: true });
  // In turn: a name that is no known type, an array, JSON cut short, null, an unknown state that a
  // valid agent_state beside it doesn't rescue, an unknown speaker, and text that isn't JSON.
  const nothing = [
    ['{"status":"busy"}', 'message'],
    ['[1]', 'status'],
    ['{"status":', 'ended'],
    ['null', 'ended'],
    ['{"state":"humming","agent_state":"speaking"}', 'agent_state'],
    ['{"speaker":"dog","text":"Woof"}', 'transcript'],
    ['ping', 'keep-alive'],
  ] as const;
  for (const [data, name] of nothing) expect(parseCallEvent(data, name), data).toBeUndefined();
});

test('the first words name whoever has people called, whatever the name is made of', () => {
  // In a replacement string "$&" stands for the matched text, so a plain string replace would put
  // "{name}" back in. The name has to be inserted literally, at both places, with the blanks
  // around it trimmed.
  expect(renderDisclosure(' For {name}, {name}. ', ' $& ')).toBe('For $&, $&.');
  // A name of blanks only is no name.
  expect(renderDisclosure('For {name}', ' ')).toBe('For someone');
});
