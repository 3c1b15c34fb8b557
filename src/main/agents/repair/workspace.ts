import { existsSync } from 'node:fs';
import { join, sep } from 'node:path';
import type { RepairStartRequest } from '#bridge/table.ts';
import { JsonFile } from '#main/files/json-file.ts';
import type { ShellDialogs, ShellWindow } from '#shell/port.ts';
import { inspectSourceCheckout, isOndrelleCheckout, type CheckoutRefusal } from './source-checkout.ts';

const ASKS_FOR_ACTION = /^\s*ACTION_REQUEST\s*:/i;

/** Whether a run works through the application alone. Without a wish, a request for an action does when it must. */
export function usesAppWorkspace(
  { workspace, report }: Pick<RepairStartRequest, 'workspace' | 'report'>,
  hasSource: boolean,
): boolean {
  return workspace === 'app' || (workspace === undefined && !hasSource && ASKS_FOR_ACTION.test(report));
}

/** The checkout in which agents may mend the application, if there is one. */
export class SourceWorkspace {
  readonly #file: JsonFile;
  #path: string | undefined;

  constructor(userData: string) {
    this.#file = new JsonFile(join(userData, 'repair-workspace.json'));
  }

  get path(): string | undefined {
    return this.#path;
  }

  /** The application's own checkout when it runs from one, else the one that was picked. */
  async find(ownSources: string): Promise<void> {
    if (await isOndrelleCheckout(ownSources)) this.#path = ownSources;
    else {
      const saved = this.#saved();
      if (saved !== undefined && (await isOndrelleCheckout(saved))) this.#path = saved;
    }
  }

  /** It may have been moved or removed meanwhile. */
  async check(): Promise<void> {
    if (this.#path !== undefined && !(await isOndrelleCheckout(this.#path))) this.#path = undefined;
  }

  /** Gives why the chosen folder can't be used; then the earlier one stays. */
  async choose(dialogs: ShellDialogs, window: ShellWindow, home: string): Promise<CheckoutRefusal | undefined> {
    const documents = join(home, 'Documents');
    const start = this.#path ?? (existsSync(documents) ? documents : home);
    const picked = await dialogs.open(window, { pick: 'directory', start: start + sep });
    if (!picked) return undefined;
    const found = await inspectSourceCheckout(picked);
    if (!found.ok) return found.reason;
    await this.#file.write({ path: found.root });
    this.#path = found.root;
    return undefined;
  }

  #saved(): string | undefined {
    try {
      const { path } = this.#file.read() as { path?: unknown };
      return typeof path === 'string' ? path : undefined;
    } catch {
      return undefined;
    }
  }
}
