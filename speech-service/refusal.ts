import { say } from './texts.ts';

/** An answer outside 2xx. Its body always carries `detail`, a text or a record that names the failure. */
export class Refusal extends Error {
  readonly status: number;
  readonly body: Record<string, unknown>;

  constructor(status: number, detail: unknown, more: Record<string, unknown> = {}) {
    super(typeof detail === 'string' ? detail : JSON.stringify(detail));
    this.status = status;
    this.body = { detail, ...more };
  }
}

export const notFound = (message: string) => new Refusal(404, message);
export const tooLarge = () => new Refusal(413, say('The request is too large'));
