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

export const notFound = (what: string) => new Refusal(404, `${what} not found`);
export const tooLarge = () => new Refusal(413, 'The request is too large');
