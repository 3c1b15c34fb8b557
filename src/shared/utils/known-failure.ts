import type { Reason, Refusal, RefusedPath } from '../wire/reason.ts';

/** A failure that the page tells in its own language. Logs and other programs get the message, which is English. */
export class KnownFailure extends Error {
  /** Errors of secure connections have a `reason` of their own. */
  readonly known: Reason;

  constructor(message: string, known: Reason, options?: ErrorOptions) {
    super(message, options);
    this.known = known;
  }
}

export const refusal = (kind: Refusal, options?: ErrorOptions) => new KnownFailure(kind, { kind }, options);
export const refusedPath = (kind: RefusedPath, path: string) => new KnownFailure(`${kind}: ${path}`, { kind, path });

/** An error has it also after its way from another program. */
export const reasonOf = (error: unknown): Reason | undefined =>
  error instanceof Error ? (error as Partial<KnownFailure>).known : undefined;

/** The error that another program tells of. */
export const failureFrom = (message: string, reason: Reason | undefined): Error =>
  reason ? new KnownFailure(message, reason) : new Error(message);
