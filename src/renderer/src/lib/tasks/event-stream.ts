import * as v from 'valibot';
import { valueIn } from '#shared/utils/parse-record.ts';
import { anyRecord, readSound, usually, wholeOrNull } from '#shared/utils/stored.ts';
import type { AnswerOf, AskedOf, Events, RouteRow } from '#shared/wire/route.ts';
import { isAbortError } from '../api/api-error.ts';
import { apiFetch } from '../api/client.ts';
import { announceModelLicenceRequired } from '../models/model-licence.ts';

/** One event of a long job of the backend, with all its fields as they were sent. */
export interface TaskEvent {
  type: string;
  [field: string]: unknown;
}

/** The backend hung up before it had told how the job ended. */
export class IncompleteTaskStreamError extends Error {
  override readonly name = 'IncompleteTaskStreamError';

  constructor() {
    super('Task stream ended without a terminal event');
  }
}

/** The whole lines of a buffer, and the beginning of one that goes in front of the next piece. */
export function splitSSEBuffer(buffer = ''): { lines: string[]; rest: string } {
  const lines = buffer.split('\n');
  const rest = lines.pop() ?? '';
  return { lines, rest };
}

/** The JSON value of a "data:" line; null for every other line, and for one that is broken. */
export function parseSSELine(line: string): unknown {
  return line.startsWith('data:') ? (valueIn(line.slice('data:'.length)) ?? null) : null;
}

const eventFields = v.pipe(anyRecord, v.looseObject({ type: usually(v.string(), 'message') }));

/** Puts events together from lines. Each call gives the event that the line completes, if it does. */
function eventAssembler() {
  let name = '';
  let data: string[] = [];
  return (line: string): TaskEvent | null => {
    if (line.startsWith('event:')) name = line.slice('event:'.length).trim();
    else if (line.startsWith('data:')) data.push(line.slice('data:'.length).trimStart());
    if (line) return null;
    const fields = readSound(wholeOrNull(eventFields), parseSSELine(`data:${data.join('\n')}`));
    const type = name;
    name = '';
    data = [];
    return fields && { ...fields, type: type || fields.type };
  };
}

/** Fails when the connection breaks; a cancel by the caller keeps its own error. */
export async function* linesOf(reader: ReadableStreamDefaultReader<Uint8Array>): AsyncGenerator<string> {
  const decoder = new TextDecoder();
  let buffer = '';
  for (let ended = false; !ended;) {
    const { done, value } = await reader.read().catch((error: unknown) => {
      throw isAbortError(error) ? error : new IncompleteTaskStreamError();
    });
    ended = done;
    buffer += done ? decoder.decode() : decoder.decode(value, { stream: true });
    // The last event may lack the blank line behind it, and its last line the line's end.
    const { lines, rest } = splitSSEBuffer(done ? `${buffer}\n\n` : buffer);
    buffer = rest;
    for (const line of lines) yield line.replace(/\r$/, '');
  }
}

export type EventOf<Row> = AnswerOf<Row> extends Events<infer Event> ? Event : never;

/**
 * Follows a long job until `onEvent` says by true that an event was its last. What `onEvent` throws ends the reading,
 * too. On every way out the connection is closed, by which the backend knows that nobody listens any more.
 */
export async function consumeTaskStream<Row extends RouteRow<Events<{ type: string }>>>(
  row: Row,
  asked: AskedOf<Row> & { signal?: AbortSignal | undefined },
  onEvent: (event: EventOf<Row>) => boolean | undefined,
): Promise<void> {
  const { body } = await apiFetch(row as RouteRow, asked as never);
  if (!body) throw new IncompleteTaskStreamError();
  const reader = body.getReader();
  const assemble = eventAssembler();
  try {
    for await (const line of linesOf(reader)) {
      const event = assemble(line);
      if (!event) continue;
      announceModelLicenceRequired(event);
      if (onEvent(event as EventOf<Row>)) return;
    }
    throw new IncompleteTaskStreamError();
  } finally {
    reader.cancel().catch(() => undefined);
    reader.releaseLock();
  }
}
