import { say, withoutValues } from './texts.ts';

/** An answer outside 2xx. Its body always carries `detail`, a text or a record that names the failure. */
export class Refusal extends Error {
  readonly status: number;
  readonly body: Record<string, unknown>;
  /** What it is about, in English and without anybody's words. */
  readonly topic: string | undefined;

  /** `cause`: for the log, an error or the status of an answer. */
  constructor(status: number, detail: unknown, more: Record<string, unknown> = {}, options?: ErrorOptions) {
    super(typeof detail === 'string' ? detail : JSON.stringify(detail), options);
    this.status = status;
    this.body = { detail, ...more };
    this.topic = topicOf(detail);
  }
}

const CODE = /^[a-z]+(?:_[a-z]+)+$/;

function topicOf(detail: unknown): string | undefined {
  if (typeof detail === 'string') return withoutValues(detail) ?? (CODE.test(detail) ? detail : undefined);
  const { code, error, message } = (detail ?? {}) as Record<string, unknown>;
  const parts = [code, error, message].flatMap((part) => (typeof part === 'string' ? (topicOf(part) ?? []) : []));
  return parts.join(': ') || undefined;
}

const MOST_CAUSES = 5;

/** Of what lies behind a failure only codes and statuses: its own texts may quote anybody. */
function causesOf({ cause }: Error): string {
  const told: (string | number)[] = [];
  for (let depth = 0; cause && depth < MOST_CAUSES; depth++) {
    const { code, status, name, cause: next } = cause as Record<string, unknown>;
    if (typeof code === 'string') told.push(code);
    else if (typeof status === 'number') told.push(`status ${status}`);
    else if (typeof name === 'string' && name !== 'Error') told.push(name);
    cause = next;
  }
  return told.length > 0 ? ` (${told.join(', ')})` : '';
}

/** What the log says of a failure. Texts for people quote what they have written, and are in their language. */
export const forLog = (error: unknown): string =>
  error instanceof Error ? whatFailed(error) + causesOf(error) : String(error);

function whatFailed(error: Error): string {
  const { stack = '', message } = error;
  if (!(error instanceof Refusal)) return withoutValues(message) ?? (stack || message);
  const place = stack
    .slice(stack.indexOf(message) + message.length)
    .trim()
    .split('\n', 1)[0];
  return `${error.status} ${error.topic ?? place}`;
}

export const notFound = (message: string) => new Refusal(404, message);
export const tooLarge = () => new Refusal(413, say('The request is too large'));
