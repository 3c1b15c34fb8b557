import { existsSync } from 'node:fs';
import { join, sep } from 'node:path';
import * as v from 'valibot';
import type { RepairStartRequest } from '#bridge/table.ts';
import { hostFile } from '#main/files/host-file.ts';
import type { JsonFile } from '#node/files/json-file.ts';
import { growing } from '#shared/utils/stored.ts';
import type { ShellDialogs, ShellWindow } from '#shell/port.ts';
import { inspectSourceCheckout, isOndrelleCheckout, type CheckoutRefusal } from './source-checkout.ts';

const ASKS_FOR_ACTION = /^\s*ACTION_REQUEST\s*:/i;

const picked = growing({ path: v.string() });

/** Whether a run works through the application alone. Without a wish, a request for an action does when it must. */
export function usesAppWorkspace(
  { workspace, report }: Pick<RepairStartRequest, 'workspace' | 'report'>,
  hasSource: boolean,
): boolean {
  return workspace === 'app' || (workspace === undefined && !hasSource && ASKS_FOR_ACTION.test(report));
}

/** The checkout in which agents may mend the application, if there is one. */
export class SourceWorkspace {
  readonly #file: JsonFile<v.InferOutput<typeof picked> | undefined>;
  readonly #found: Promise<void>;
  #path: string | undefined;

  /** Begins with the application's own checkout when it runs from one, else with the one that was picked before. */
  constructor(userData: string, ownSources: string) {
    this.#file = hostFile(join(userData, 'repair-workspace.json'), picked);
    this.#found = this.#find(ownSources);
  }

  /** Known a moment after the start. */
  async path(): Promise<string | undefined> {
    await this.#found;
    return this.#path;
  }

  /** Forgets a checkout that was moved or removed meanwhile. */
  async check(): Promise<string | undefined> {
    const path = await this.path();
    if (path !== undefined && !(await isOndrelleCheckout(path))) this.#path = undefined;
    return this.#path;
  }

  /** Gives why the chosen folder can't be used; then the earlier one stays. */
  async choose(dialogs: ShellDialogs, window: ShellWindow, home: string): Promise<CheckoutRefusal | undefined> {
    const documents = join(home, 'Documents');
    const start = (await this.path()) ?? (existsSync(documents) ? documents : home);
    const folder = await dialogs.open(window, { pick: 'directory', start: start + sep });
    if (!folder) return undefined;
    const found = await inspectSourceCheckout(folder);
    if (!found.ok) return found.reason;
    await this.#file.write({ path: found.root });
    this.#path = found.root;
    return undefined;
  }

  async #find(ownSources: string): Promise<void> {
    for (const path of [ownSources, this.#saved()]) {
      if (path === undefined || !(await isOndrelleCheckout(path))) continue;
      this.#path = path;
      return;
    }
  }

  #saved(): string | undefined {
    try {
      return this.#file.read()?.path;
    } catch {
      return undefined;
    }
  }
}
