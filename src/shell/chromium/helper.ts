import { join } from 'node:path';
import type { Off } from '../port.ts';
import { Listeners } from '../listeners.ts';
import type { Pipe, Session } from './pipe.ts';

export type WindowState = 'normal' | 'minimized' | 'maximized' | 'fullscreen';
export interface WindowReport {
  id: number;
  state: WindowState | 'removed';
  width: number;
  height: number;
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

  static async load(pipe: Pipe, filesDir: string): Promise<Helper> {
    const { id } = await pipe.browser.send('Extensions.loadUnpacked', { path: join(filesDir, 'helper') });
    const address = `chrome-extension://${id}/`;
    const { targetInfos } = await pipe.browser.send('Target.getTargets');
    const isWorker = (target: { type: string; url: string }) =>
      target.type === 'service_worker' && target.url.startsWith(address);
    const target =
      targetInfos.find(isWorker) ??
      (await new Promise<{ targetId: string }>((resolve) => {
        const off = pipe.browser.on('Target.targetCreated', ({ targetInfo }) => {
          if (!isWorker(targetInfo)) return;
          off();
          resolve(targetInfo);
        });
      }));
    const helper = new Helper(await pipe.attach(target.targetId));
    await helper.#worker.send('Runtime.enable');
    await helper.#worker.send('Runtime.addBinding', { name: 'report' });
    // A worker that has just started has no `chrome.windows` for some milliseconds.
    await helper.#run(`(async () => {
      while (!globalThis.chrome?.windows) await new Promise((resolve) => setTimeout(resolve, 5));
    })()`);
    return helper;
  }

  onReport(listener: (report: WindowReport) => void): Off {
    return this.#reports.add(listener);
  }

  async createWindow(url: string): Promise<number> {
    const options = JSON.stringify({ url, type: 'popup', state: 'minimized' });
    return (await this.#run(`chrome.windows.create(${options}).then((made) => made.id)`)) as number;
  }

  async updateWindow(
    id: number,
    change: { state?: WindowState; focused?: boolean; width?: number; height?: number },
  ): Promise<void> {
    await this.#run(`chrome.windows.update(${id}, ${JSON.stringify(change)}).then(() => {})`);
  }

  async #run(expression: string): Promise<unknown> {
    const answer = await this.#worker.send('Runtime.evaluate', { expression, awaitPromise: true, returnByValue: true });
    const failure = answer.exceptionDetails;
    if (failure) throw new Error(failure.exception?.description ?? failure.text);
    return answer.result.value;
  }
}
