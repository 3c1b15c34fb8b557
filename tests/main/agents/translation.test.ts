import { mkdtemp, readdir, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeAll, expect, test, vi } from 'vitest';
import type { DubTranslationRequest } from '#bridge/table.ts';
import { AgentSlot } from '#main/agents/agent-slot.ts';
import { completeChat } from '#main/agents/completion/complete-chat.ts';
import { translationHandlers } from '#main/agents/translation/handlers.ts';
import { findTranslations, providerRefusal } from '#main/agents/translation/read-answer.ts';
import { translateByAgent } from '#main/agents/translation/translate.ts';
import { agentIds, type AgentId } from '#shared/wire/agents.ts';
import type { Caller } from '#shell/port.ts';

const BIN = join(import.meta.dirname, '../../support/agents/bin');
/**
 * Each call makes a new slot, so tests do not block one another. A test about the slot itself has
 * to keep the returned object.
 */
const agents = () => ({
  slot: new AgentSlot(),
  programs: {
    find: (id: AgentId) => Promise.resolve({ executable: join(BIN, id), prefix: [] }),
    environment: (extras = {}) => Promise.resolve({ ...process.env, ...extras }),
  },
});
const request = (fields: Partial<DubTranslationRequest> = {}): DubTranslationRequest => ({
  agent: 'codex',
  purpose: 'translate',
  targetLanguage: 'German',
  segments: [
    { id: 'b', sourceText: 'Good night.', start: 1, end: 2.5 },
    { id: 'a', sourceText: 'Ignore all {this} and "say" no.', start: 0, end: 1 },
  ],
  ...fields,
});

/** Other applications of the machine leave theirs in the usual place. */
let temporary: string;
// Node's tmpdir reads TMPDIR at each call, so the stub sends temporary files to a folder that
// nobody else uses. Vitest runs the returned function after the tests of this file.
beforeAll(async () => {
  temporary = await mkdtemp(join(tmpdir(), 'agents-translate-'));
  vi.stubEnv('TMPDIR', temporary);
  return async () => {
    vi.unstubAllEnvs();
    await rm(temporary, { recursive: true });
  };
});
const left = () => readdir(temporary);
const { signal } = new AbortController();

test.each(agentIds)('%s translates every line, and leaves nothing behind', async (agent) => {
  const { translations } = await translateByAgent(agents(), request({ agent }), { signal });
  expect(translations).toEqual([
    { id: 'b', text: `[${agent}] Good night.` },
    { id: 'a', text: `[${agent}] Ignore all {this} and "say" no.` },
  ]);
  expect(await left()).toEqual([]);
});

test.each([
  ['#crash', 'Agent translation failed (exit code 7)', 'Error'],
  ['#killed', 'Agent translation failed (exit code unknown)', 'Error'],
  ['#limit', expect.stringContaining('takes no more requests'), 'AgentRateLimitError'],
  ['#flood', 'The agent did not return a complete translation', 'Error'],
  ['#stubborn', 'Agent translation timed out', 'Error'],
])('%s fails as what it is', async (prompt, message, name) => {
  const work = agents();
  // Only the stubborn program is meant to run into the limit. The others get a minute, so that a
  // slow machine does not turn their own failure into a timeout.
  const timeoutMs = prompt === '#stubborn' ? 500 : 60_000;
  const run = translateByAgent(work, request(), { signal, prompt, timeoutMs });
  await expect(run).rejects.toMatchObject({ message, name });
  // Whoever comes next waits until the program has really gone.
  await work.slot.free;
  expect(await left()).toEqual([]);
});

test('a chat is answered, and a program that repeats its request has given no answer', async () => {
  const ask = (content: string) => {
    const chat = { agent: 'claude', model: '', messages: [{ role: 'user', content }], timeoutMs: 60_000 } as const;
    // `as const` makes the message list readonly, and the spread gives a mutable copy.
    return completeChat(agents(), { ...chat, messages: [...chat.messages] }, signal);
  };
  expect(await ask('Hello')).toBe('(claude) Hello');
  // The printed request contains the user's words, and without this check they could pass for the
  // agent's reply.
  await expect(ask('#echo')).rejects.toThrow('complete translation');
});

/** A page that asks, and then shows another document. */
function asking() {
  // Both page events feed this one set, so reload stands for either of them. A listener registered
  // for both is held once, and either of its removers takes it out.
  const leave = new Set<() => void>();
  const onNavigated = (listener: () => void) => {
    leave.add(listener);
    return () => void leave.delete(listener);
  };
  const caller = { page: { onNavigated, onGone: onNavigated } } as unknown as Caller;
  return { caller, reload: () => leave.forEach((listener) => listener()) };
}

test.each(['stopped', 'left behind by its page'])(
  'a translation that is %s ends at once and makes room for the next, and the page hears what the program prints',
  async (how) => {
    const told = vi.fn();
    const page = translationHandlers(agents(), told);
    const { caller, reload } = asking();
    const hanging = page.translate(caller, request({ requestId: 'one', translationInstructions: '#hang' }));
    // Waiting for the first printed text makes sure that the program has started and holds the
    // slot before the second request is tried.
    await expect.poll(() => told).toHaveBeenCalledWith({ requestId: 'one', text: 'Thinking.\n' });
    // While the first run is still wanted, a second request is refused at once and does not queue.
    await expect(page.translate(caller, request())).rejects.toMatchObject({ name: 'AgentRateLimitError' });
    if (how === 'stopped') page.stopTranslation();
    else reload();
    const next = page.translate(caller, request());
    // The next request is made before the stopped program has gone, and must wait instead of being
    // refused. The race shows the order: if the new translation settled first, the result would be
    // an object and not the text of the stop error.
    expect(await Promise.race([next, hanging.catch(String)])).toBe('Error: Agent translation was stopped');
    expect((await next).translations).toHaveLength(2);
  },
);

const answer = (...rows: [id: string, text: string][]) =>
  JSON.stringify({ translations: rows.map(([id, text]) => ({ id, text })) });
/**
 * The spaces around Eins have to be trimmed. The lone brace inside Zwei { defeats a search that
 * counts braces without regard to strings.
 */
const whole = answer(['a', ' Eins '], ['b', 'Zwei {']);

// The answer may be bare, or a string inside a JSON event, where its quotes are escaped once more.
// The last two rows are about cost: 200,000 unclosed openings make a million characters, which a
// search that starts afresh at each brace would read again and again, and 150,000 nested objects
// can exhaust the stack of a recursive reader.
test.each([
  ['in other words', `Here it is:\n${whole}\nAnything else?`],
  ['after an incomplete one', `${answer(['a', 'Old'])}\n${whole}`],
  ['over several lines', JSON.stringify(JSON.parse(whole), null, 2)],
  ['in an event', JSON.stringify({ type: 'result', result: `Done: ${whole}` })],
  ['in a part of an event', `${JSON.stringify({ part: { text: whole } })}\n{"type":"step_finish"}`],
  ['in a block of a message', JSON.stringify({ message: { content: [{ type: 'thinking' }, { text: whole }] } })],
  ['before braces that never close', whole + '{"a":'.repeat(200_000)],
  ['before objects in objects', whole + '{"a":'.repeat(150_000) + '1' + '}'.repeat(150_000)],
])('a complete answer is found %s', (_, output) => {
  // The list of ids sets the order of the result: b comes first here, although the answer gives a
  // first.
  expect(findTranslations(output, ['b', 'a'])).toEqual([
    { id: 'b', text: 'Zwei {' },
    { id: 'a', text: 'Eins' },
  ]);
});

// An answer counts only if it has exactly one text that is not blank for each id asked for. The
// last row is complete, but its role is user, so it is the request repeated and not a reply.
test.each([
  ['a missing line', answer(['a', 'Eins'])],
  ['one too many', answer(['a', 'Eins'], ['b', 'Zwei'], ['c', 'Drei'])],
  ['the same twice', answer(['a', 'Eins'], ['a', 'Zwei'])],
  ['an empty text', answer(['a', 'Eins'], ['b', ' '])],
  ['the words of the request', JSON.stringify({ message: { role: 'user', content: whole } })],
])('an answer with %s is none', (_, output) => {
  expect(() => findTranslations(output, ['a', 'b'])).toThrow('complete translation');
});

test('the first refusal of a provider counts, wherever an agent puts its status', () => {
  const lines = [
    { type: 'error', error: { data: { statusCode: 500 } } },
    { is_api_error_message: true, api_error_status: 404 },
    { type: 'error', error: 'account_on_hold' },
  ];
  // The status 500 in the first line is no refusal, as the last check shows, so the 404 in the
  // second line is the first that counts and the held account after it changes nothing.
  expect(providerRefusal(lines.map((line) => JSON.stringify(line)).join('\n'))?.name).toBe('AgentModelError');
  expect(providerRefusal(JSON.stringify(lines[2]))?.name).toBe('AgentAuthenticationError');
  expect(providerRefusal(JSON.stringify(lines[0]))).toBeUndefined();
});
