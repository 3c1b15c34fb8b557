import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Off } from '../port.ts';
import { Listeners } from '../listeners.ts';
import type { Pipe, Session } from './pipe.ts';

export type WindowState = 'normal' | 'minimized' | 'maximized' | 'fullscreen';
export interface WindowReport {
  id: number;
  state: WindowState;
  width: number;
  height: number;
}

export interface WindowChange {
  state?: WindowState;
  focused?: boolean;
  width?: number;
  height?: number;
}

/**
 * The small extension that opens windows without an address bar, minimized, and reports their states: the debugging
 * protocol alone can do neither.
 */
export class Helper {
  readonly #worker: Session;
  readonly #reports = new Listeners<[WindowReport]>();

  private constructor(worker: Session) {
    this.#worker = worker;
    worker.on('Runtime.bindingCalled', ({ payload }) => this.#reports.emit(JSON.parse(payload) as WindowReport));
  }

  /** The browser must be reporting its targets already. */
  static async load(pipe: Pipe, filesDir: string): Promise<Helper> {
    const workers = new Map<string, string>();
    let look = () => {};
    const off = pipe.browser.on('Target.targetCreated', ({ targetInfo: { type, url, targetId } }) => {
      if (type === 'service_worker') workers.set(new URL(url).host, targetId);
      look();
    });
    const { id } = await pipe.browser.send('Extensions.loadUnpacked', { path: join(filesDir, 'helper') });
    while (!workers.has(id)) await new Promise<void>((resolve) => (look = resolve));
    off();
    const helper = new Helper(await pipe.attach(workers.get(id)!));
    await helper.#worker.send('Runtime.enable');
    await helper.#worker.send('Runtime.addBinding', { name: 'report' });
    // A worker that has just started has nothing to call yet, for some milliseconds.
    while (!(await helper.#run('Boolean(globalThis.chrome?.windows)'))) await sleep(5);
    return helper;
  }

  onReport(listener: (report: WindowReport) => void): Off {
    return this.#reports.add(listener);
  }

  async createWindow(url: string): Promise<number> {
    const options = JSON.stringify({ url, type: 'popup', state: 'minimized' });
    return (await this.#run(`chrome.windows.create(${options}).then((made) => made.id)`)) as number;
  }

  /** As they are now: what happened before the helper was there was never reported. */
  async windows(): Promise<WindowReport[]> {
    return (await this.#run('chrome.windows.getAll()')) as WindowReport[];
  }

  async updateWindow(id: number, change: WindowChange): Promise<void> {
    await this.#run(`chrome.windows.update(${id}, ${JSON.stringify(change)}).then(() => {})`);
  }

  async #run(expression: string): Promise<unknown> {
    const answer = await this.#worker.send('Runtime.evaluate', { expression, awaitPromise: true, returnByValue: true });
    const failure = answer.exceptionDetails;
    if (failure) throw new Error(failure.exception?.description ?? failure.text);
    return answer.result.value;
  }
}
