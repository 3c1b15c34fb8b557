/*
 * Looks up three facts about the machine in the background: free disk space, set-up hardware and
 * Smart App Control. look() starts whichever lookups are due and returns at once. Each result is
 * merged into one shared record, after which the callback tells the owner to read it again. A
 * lookup notes that it has begun before its first await, so repeated calls of look() don't start
 * it twice.
 */
import { readSmartAppControl } from '#main/backend/smart-app-control.ts';
import { freeGb } from '#main/diagnostics/host-snapshot.ts';
import type { RuntimeHost } from '#main/runtime/host.ts';
import type { SetupFacts } from '#main/backend/setup-facts.ts';
import { withoutGaps } from '#shared/utils/without-gaps.ts';
import { detectSetupHardware } from './setup-hardware.ts';

type Found = Pick<SetupFacts, 'runtimeFreeGib' | 'setupHardware' | 'smartAppControlWarning'>;

/** What the set-up screen tells of the machine. Looked up behind it, each time only what can have changed. */
export class MachineFacts {
  readonly #host: RuntimeHost;
  readonly #changed: () => void;
  #found: Found = {};
  #hardware: AbortController | undefined;
  #measuredRoot: string | undefined;
  #askedWindows = false;

  constructor(host: RuntimeHost, changed: () => void) {
    this.#host = host;
    this.#changed = changed;
  }

  get found(): Readonly<Found> {
    return this.#found;
  }

  /** While the set-up screen shows. */
  look(runtimeRoot: string): void {
    if (runtimeRoot !== this.#measuredRoot) void this.#measure(runtimeRoot);
    if (!this.#hardware) void this.#detect();
    if (!this.#askedWindows && this.#host.platform === 'win32') void this.#askWindows();
  }

  /** Space is measured again when the screen comes back. */
  away(): void {
    this.#measuredRoot = undefined;
  }

  /** Another build was chosen. */
  forgetHardware(): void {
    this.#hardware?.abort();
    this.#hardware = undefined;
    this.#add({ setupHardware: undefined });
  }

  async #measure(root: string): Promise<void> {
    this.#measuredRoot = root;
    const free = await freeGb(root);
    // If the root changed or away() was called meanwhile, the figure belongs to another folder or
    // an earlier visit and is dropped.
    if (this.#measuredRoot === root) this.#add({ runtimeFreeGib: free ?? undefined });
  }

  async #detect(): Promise<void> {
    const current = (this.#hardware = new AbortController());
    const setupHardware = await detectSetupHardware(this.#host);
    // The signal isn't passed to the detection, which runs to its end; an abort only discards the
    // result. The controller also stays when nothing was found, so look() asks again only after
    // forgetHardware().
    if (!current.signal.aborted && setupHardware) this.#add({ setupHardware });
  }

  async #askWindows(): Promise<void> {
    this.#askedWindows = true;
    const state = await readSmartAppControl();
    if (state === 'on' || state === 'evaluation') this.#add({ smartAppControlWarning: true });
  }

  #add(found: { [Name in keyof Found]: Found[Name] | undefined }): void {
    this.#found = withoutGaps({ ...this.#found, ...found });
    this.#changed();
  }
}
