import { randomBytes } from 'node:crypto';
import type { Caller } from '#shell/port.ts';

const PYTHON_STAGE_TTL_MS = 600_000;
const MAX_PYTHON_STAGES = 32;

interface Stage<Entry> {
  entry: Entry;
  owner: string;
  at: number;
}

const ownerOf = ({ page, frame }: Caller) => `${page.id} ${frame.id}`;

/** What was checked and waits for the next step. Its token is worth something only to the frame that got it. */
export class StagedTokens<Entry> {
  readonly #stages = new Map<string, Stage<Entry>>();

  stage(caller: Caller, entry: Entry): string {
    this.#prune();
    const token = randomBytes(32).toString('base64url');
    this.#stages.set(token, { entry, owner: ownerOf(caller), at: Date.now() });
    const [oldest] = this.#stages.keys();
    if (this.#stages.size > MAX_PYTHON_STAGES) this.#stages.delete(oldest!);
    return token;
  }

  /** The token stays good. */
  read(caller: Caller, token: string): Entry | undefined {
    this.#prune();
    const stage = this.#stages.get(token);
    return stage?.owner === ownerOf(caller) ? stage.entry : undefined;
  }

  /** The token is spent, also by somebody who had no right to it. */
  take(caller: Caller, token: string): Entry | undefined {
    const entry = this.read(caller, token);
    this.#stages.delete(token);
    return entry;
  }

  #prune(): void {
    const oldest = Date.now() - PYTHON_STAGE_TTL_MS;
    for (const [token, { at }] of this.#stages) if (at < oldest) this.#stages.delete(token);
  }
}
