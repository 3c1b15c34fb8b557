import { say, withoutValues } from './texts.ts';

/** An answer outside 2xx. Its body always carries `detail`, a text or a record that names the failure. */
export class Refusal extends Error {
  readonly status: number;
  readonly body: Record<string, unknown>;
  /** What it is about, in English and without anybody's words. */
  readonly topic: string | undefined;

  constructor(status: number, detail: unknown, more: Record<string, unknown> = {}) {
    super(typeof detail === 'string' ? detail : JSON.stringify(detail));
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

/** What the log says of a failure. Texts for people quote what they have written, and are in their language. */
export function forLog(error: unknown): string {
  if (!(error instanceof Error)) return String(error);
  const { stack = '', message } = error;
  if (!(error instanceof Refusal)) return stack || message;
  const place = stack
    .slice(stack.indexOf(message) + message.length)
    .trim()
    .split('\n', 1)[0];
  return `${error.status} ${error.topic ?? place}`;
}

export const notFound = (message: string) => new Refusal(404, message);
export const tooLarge = () => new Refusal(413, say('The request is too large'));
