/*
 * Feeds `consumeTaskStream` with streams made by hand and checks which events it reports and how
 * it ends. `answerWith` serves the bytes, and `read` collects events until the callback returns
 * true for the last one. The promise resolves if the listener was satisfied and rejects if the
 * stream ended or broke first.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { MODEL_LICENCE_REQUIRED_EVENT } from '#page/lib/models/model-licence.ts';
import { consumeTaskStream, IncompleteTaskStreamError, type TaskEvent } from '#page/lib/tasks/event-stream.ts';
import { follow } from '#shared/wire/routes/tasks.ts';
import { answerRequests } from '#tests/support/page/requests.ts';

afterEach(() => vi.unstubAllGlobals());

const a = { path: { id: 'a' } };

/** Answers with the text in pieces of three bytes, so that lines and letters are torn apart. */
function answerWith(text: string, end: (stream: ReadableStreamDefaultController) => void = (stream) => stream.close()) {
  // Called when the reader cancels the body, which is how the tests see that the connection was
  // given up.
  const left = vi.fn();
  const bytes = new TextEncoder().encode(text);
  let sent = 0;
  const body = new ReadableStream<Uint8Array>({
    pull(stream) {
      if (sent >= bytes.length) return end(stream);
      // Arguments are evaluated from left to right, so the slice runs from the old `sent` to the
      // new one: 0 to 3, then 3 to 6. The smiley has four bytes and can't fit in one piece.
      stream.enqueue(bytes.slice(sent, (sent += 3)));
    },
    cancel: left,
  });
  answerRequests({ 'GET /tasks/stream/a': { body } });
  return left;
}

/**
 * A rejection is turned into a value, so one object can tell success (undefined), a cut stream and
 * any other error apart. In the last case both flags are false.
 */
async function read(text: string, last = 'done') {
  answerWith(text);
  const events: TaskEvent[] = [];
  const result = await consumeTaskStream(follow, a, (event) => {
    events.push(event);
    return event.type === last;
  }).catch((error: unknown) => error);
  return { events, complete: result === undefined, incomplete: result instanceof IncompleteTaskStreamError };
}

// Several data lines are joined before they are parsed, and lines may end in CRLF. Data that is
// empty, broken or no object is dropped, an object without a type becomes a 'message', and nothing
// is reported after 'done'.
test.each<[what: string, text: string, events: object[]]>([
  ['the name of the event wins', 'event: done\ndata: {"type":"progress"}\n\n', [{ type: 'done' }]],
  ['an event over several lines', 'data:{"type":\r\ndata: "done"}\r\n\r\n', [{ type: 'done' }]],
  ['no blank line behind the last', 'data: {"type":"done","text":"süß 🙂"}', [{ type: 'done', text: 'süß 🙂' }]],
  [
    'what is no event is passed over',
    ': hello\nid: 1\n\ndata:\n\ndata: [1]\n\ndata: 4\n\nevent: done\n\ndata: {\n\ndata: {"a":1}\n\ndata: {"type":"done"}\n\ndata: {"type":"late"}\n\n',
    [{ type: 'message', a: 1 }, { type: 'done' }],
  ],
])('%s', async (_what, text, events) => {
  expect(await read(text)).toEqual({ events, complete: true, incomplete: false });
});

test('a stream that ends or breaks before its last event has failed', async () => {
  const cut = 'data: {"type":"progress"}\n\n';
  expect(await read(cut)).toMatchObject({ events: [{ type: 'progress' }], incomplete: true });
  // A network error in the middle has to arrive as the same kind of error as an early end.
  answerWith(cut, (stream) => stream.error(new TypeError('network error')));
  await expect(consumeTaskStream(follow, a, () => false)).rejects.toBeInstanceOf(IncompleteTaskStreamError);
});

test('whoever stops listening closes the connection', async () => {
  // A promise that never settles keeps `pull` pending, so the stream neither closes nor fails.
  // Only the listener can end it, and a call of `left` must come from the reader. The cast is
  // there because `end` is typed to return nothing.
  const endless = () => new Promise<void>(() => undefined) as unknown as void;
  const event = 'data: {"type":"progress"}\n\n';
  let left = answerWith(event, endless);
  const refuse = () => {
    throw new Error('Enough');
  };
  // The listener's own error comes through as it is and isn't turned into an incomplete stream.
  await expect(consumeTaskStream(follow, a, refuse)).rejects.toThrow('Enough');
  expect(left).toHaveBeenCalled();

  left = answerWith(event, endless);
  await consumeTaskStream(follow, a, () => true);
  expect(left).toHaveBeenCalled();
});

test('a job that lacks accepted terms opens their dialog', async () => {
  const asked = vi.fn();
  window.addEventListener(MODEL_LICENCE_REQUIRED_EVENT, asked, { once: true });
  // Reading stops at 'error', so the stream counts as finished.
  await read(
    'data: {"type":"error","detail":{"code":"model_licence_required","models":[{"repo_id":"a/b","fingerprint":"1"}]}}\n\n',
    'error',
  );
  expect(asked).toHaveBeenCalledOnce();
});
