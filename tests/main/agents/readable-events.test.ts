import { expect, test } from 'vitest';
import { PlainOutput } from '#main/agents/repair/plain-output.ts';
import { ReadableEvents } from '#main/agents/repair/readable-events.ts';

const read = (...events: unknown[]) => {
  const reader = new ReadableEvents();
  const text = events.map((event) => (typeof event === 'string' ? event : JSON.stringify(event))).join('\r\n');
  // Cut where no program would.
  const cut = Math.floor(text.length / 2);
  return reader.add(text.slice(0, cut)) + reader.add(text.slice(cut)) + reader.end();
};
const message = (role: string, ...content: object[]) => ({ message: { role, content } });

test.each([
  ['a tool in use', [{ type: 'tool_use', part: { tool: 'bash' } }], '› bash\n'],
  ['words and a tool', [message('assistant', { text: 'Look' }, { type: 'tool_use', name: 'read' })], 'Look\n› read\n'],
  ['the same words twice in one event', [{ result: 'Done', text: 'Done' }], 'Done\n'],
  [
    'a closing event that repeats the last words',
    [message('assistant', { text: 'Done' }), { result: 'Done' }],
    'Done\n',
  ],
  [
    'words that come in parts, and then whole',
    [
      { assistantMessageEvent: { delta: 'Hel' } },
      { delta: 'lo ' },
      { delta: 'you' },
      message('assistant', { text: 'Hello you' }),
    ],
    'Hello you\n',
  ],
  ['a tool after parts', [{ delta: 'Wait' }, { type: 'tool', part: { tool: 'bash' } }], 'Wait\n› bash\n'],
  ['what the agent was told', [message('user', { type: 'text', text: 'the long request' })], ''],
  [
    'a refusal of its provider, and the raw words once more at its end',
    [
      { ...message('assistant', { text: 'API 429 {"x":1}' }), is_api_error_message: true, api_error_status: 429 },
      { type: 'result', result: 'API 429 {"x":1}' },
    ],
    expect.stringMatching(/^The provider of the agent takes no more requests.*\n$/),
  ],
  ['another error', [{ type: 'error', error: { data: { statusCode: 500, message: 'Overloaded' } } }], 'Overloaded\n'],
  ['no event at all', ['Warning: slow', '', '{"text":', { text: 'Hi' }, [1], 'null'], 'Warning: slow\n{"text":\nHi\n'],
])('%s', (_, events, text) => {
  expect(read(...events)).toEqual(text);
});

test('plain output comes as it is written; only what may be a refusal waits for the end of its line', () => {
  const output = new PlainOutput();
  const refusal = '{"type":"error","error":{"data":{"statusCode":429}}}';
  expect(output.add('Running the te')).toBe('Running the te');
  expect(output.add('sts {1')).toBe('sts {1');
  expect(output.add(`}\r\n\n${refusal.slice(0, 20)}`)).toBe('}\r\n\n');
  expect(output.add(`${refusal.slice(20)}\n{"a": 1}\nDone`)).toMatch(
    /^The provider of the agent takes no more requests.*\n\{"a": 1\}\nDone$/,
  );
  expect(output.add('\n{"unfinished')).toBe('\n');
  expect(output.end()).toBe('{"unfinished');
});
