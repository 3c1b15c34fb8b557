import { join } from 'node:path';
import { atMost } from '#node/at-most.ts';
import { Listeners } from '../listeners.ts';
import type { FileAnswer, GpuDevice, PermissionRequest, WindowOptions } from '../port.ts';
import { WAITING_PAGE } from './addresses.ts';
import { Bridge } from './bridge.ts';
import { startBrowser, type RunningBrowser } from './browser.ts';
import { serveFileFields } from './file-fields.ts';
import { findBrowser } from './find-browser.ts';
import { restoreFirstPlace } from './first-place.ts';
import { Helper, type WindowReport } from './helper.ts';
import { LateOrigin } from './late-origin.ts';
import { openWindow, type Running } from './open-window.ts';
import { originCookie, type Origin } from './origin.ts';
import type { OriginHandlers } from './origin-server.ts';
import { ChromiumPage, type PageMessage } from './page.ts';
import { Parcels } from './parcels.ts';
import { freeProfile } from './profile.ts';
import { applyPermissions, permissionHeaders } from './permissions.ts';
import { BrowserGone, type Pipe, type Session } from './pipe.ts';
import { silence } from './silence.ts';
import type { SitePlace } from './site-view.ts';
import { readStartScript, type StartScriptOptions } from './start-script.ts';
import { ChromiumWindow } from './window.ts';

const CLOSING_MS = 1000;
const LEAVING_MS = 10_000;

export interface ChromiumOptions extends StartScriptOptions {
  /** The desktop's class for the windows. */
  name: string;
  profileDir: string;
  browser: string | undefined;
  switches: readonly string[];
  /** Size of the screen to pretend, such as "1600x1000": no display is needed then. */
  headless: string | undefined;
  testDriver: boolean;
}

/** The application's windows, drawn by an installed browser on a profile of its own. */
export class Chromium {
  readonly handlers: OriginHandlers = {};
  readonly onWindowShown = new Listeners<[ChromiumWindow]>();
  readonly onWindowClosed = new Listeners<[ChromiumWindow]>();
  readonly onWindowsAllClosed = new Listeners<[]>();
  readonly bridge: Bridge;
  answerFileField: FileAnswer = () => Promise.reject(new Error('Nobody answers'));
  /** No other instance can use this user's folder. */
  soleInstance = false;
  readonly #options: ChromiumOptions;
  readonly #parcels = new Parcels();
  readonly #windows = new Set<ChromiumWindow>();
  #policy: (request: PermissionRequest) => boolean = () => false;
  readonly #origin = new LateOrigin(
    (Server, origin) =>
      new Server(origin, this.handlers, this.#parcels, permissionHeaders(this.#policy), {
        waitingDocument: () => this.#waitingDocument(),
        admitAgain: async () => {
          if (this.#pipe) await admit(this.#pipe, origin);
        },
      }),
  );
  #running: Promise<Running> | undefined;
  /** Of the browser that new windows go to. */
  #pipe: Pipe | undefined;
  /** A browser that has opened a window by itself ends with the last one. */
  #leavesWithWindows = false;
  #leaving: Promise<Running> | undefined;
  /** The end of the newest browser. */
  #ended: RunningBrowser['exited'] | undefined;
  readonly #opening = new Set<ChromiumWindow>();
  #script: Promise<string> | undefined;
  #tellSpawned = () => {};
  readonly #spawned = new Promise<void>((resolve) => (this.#tellSpawned = resolve));
  #lastId = 0;

  constructor(options: ChromiumOptions) {
    this.#options = options;
    this.bridge = new Bridge(this.#parcels);
  }

  setPermissionPolicy(policy: (request: PermissionRequest) => boolean): void {
    this.#policy = policy;
  }

  windows(): ChromiumWindow[] {
    return [...this.#windows];
  }

  get started(): boolean {
    return this.#running !== undefined;
  }

  /** Opens the origin's port and makes its certificate, for whoever waits for something else before the start. */
  prepare(): void {
    this.#origin.open().catch(() => {});
  }

  async launch(): Promise<{ ready: Promise<void> }> {
    const running = this.start();
    await Promise.race([running, this.#spawned]);
    const answers = async () => {
      try {
        const { admitted } = await running;
        await admitted;
      } catch (error) {
        const failure = await this.#whatFailed(error as Error);
        if (failure) throw failure;
      }
    };
    const ready = answers();
    // Whoever waits for it may not be there yet.
    ready.catch(() => {});
    return { ready };
  }

  /** Starts the browser, unless it runs: after it broke down, the next window brings it back. */
  start({ withWindow = true } = {}): Promise<Running> {
    this.#running ??= this.#start(withWindow).catch((error: unknown) => {
      this.#running = undefined;
      throw error;
    });
    return this.#running;
  }

  createWindow(options: WindowOptions): ChromiumWindow {
    const page = new ChromiumPage(++this.#lastId, (payload) => this.bridge.write(payload));
    const window = new ChromiumWindow(page, {
      ...options,
      placeForSites: () => this.#placeForSites(),
    });
    this.#windows.add(window);
    window.onShown.add(() => this.onWindowShown.emit(window));
    page.onMessage.add((message) => this.#receive(window, message));
    this.#opening.add(window);
    this.#open(window, options)
      .catch(async (error: Error) => {
        page.fail(error);
        this.#finish(window, await this.#whatFailed(error));
      })
      .finally(() => this.#opening.delete(window));
    return window;
  }

  async gpu(): Promise<GpuDevice[]> {
    const { pipe } = await this.start({ withWindow: false });
    const { gpu } = await pipe.browser.send('SystemInfo.getInfo');
    return gpu.devices.map(({ vendorId, deviceId, driverVersion }, at) => ({
      vendorId,
      deviceId,
      ...(driverVersion ? { driverVersion } : {}),
      active: at === 0,
    }));
  }

  /**
   * Resolves when the browser has saved what its pages keep and has ended. A slow one is left to itself: it does the
   * same when the host has gone.
   */
  async stop(patienceMs = CLOSING_MS): Promise<void> {
    const close = async () => {
      const running = await (this.#running ?? this.#leaving);
      running?.pipe.browser.send('Browser.close').catch(() => {});
      await running?.exited;
    };
    await atMost(patienceMs, close()).catch(() => {});
  }

  async #start(withWindow: boolean): Promise<Running> {
    const { name, browser, switches, headless, testDriver } = this.#options;
    const program = findBrowser(browser);
    // What the pages keep lies in the profile that this one still holds.
    if (this.#leaving) {
      const left = this.#leaving.then(({ exited }) => exited);
      await atMost(LEAVING_MS, left);
    }
    const [origin, profileDir] = await Promise.all([
      this.#origin.open(),
      freeProfile(this.#options.profileDir, this.soleInstance),
    ]);
    if (withWindow) await restoreFirstPlace(profileDir);
    const window = { program, profileDir, windowClass: name, switches, headless, testDriver };
    const firstPage = withWindow ? WAITING_PAGE : undefined;
    this.#ended = undefined;
    const started = startBrowser({ ...window, firstPage, port: origin.port, pin: origin.certificate.pin });
    this.#tellSpawned();
    const { pipe, exited, up } = started;
    pipe.browser.on('Target.targetDestroyed', ({ targetId }) => {
      const window = this.#byTarget(targetId);
      if (window) this.#finish(window);
    });
    let tellPage: (targetId: string) => void = () => {};
    const firstTarget = new Promise<string>((resolve) => (tellPage = resolve));
    pipe.browser.on('Target.targetCreated', ({ targetInfo: { type, openerId, targetId, url } }) => {
      if (type !== 'page') return;
      if (!openerId) return tellPage(targetId);
      // The start script stops pop-ups in the page already; a window that still gets through is closed at once.
      this.#byTarget(openerId)?.page.openWindowAsked(url);
      pipe.browser.send('Target.closeTarget', { targetId }).catch(() => {});
    });
    // Asked all at once: while its first window opens, each answer takes its time.
    const admission = Promise.all([
      pipe.browser.send('Target.setDiscoverTargets', { discover: true }),
      admit(pipe, origin),
      applyPermissions(pipe, this.#policy),
      this.#origin.serve(),
    ]);
    // One that never comes up says so by itself.
    admission.catch(() => {});
    await Promise.race([up, silence()]).catch((error: unknown) => {
      started.process.kill('SIGKILL');
      throw error;
    });
    this.#pipe = pipe;
    this.#ended = exited;
    this.#leavesWithWindows = withWindow;
    void exited.then(({ failure }) => {
      if (this.#pipe !== pipe) return;
      this.#running = undefined;
      // One that was still opening finds out by itself whether that is a failure.
      for (const window of this.#windows) if (!this.#opening.has(window)) this.#finish(window, failure);
    });
    const inTime = <Result>(work: Promise<Result>) =>
      Promise.race([work, exited.then(() => Promise.reject(new BrowserGone())), silence()]);
    const admitted = inTime(admission);
    admitted.catch(() => {
      if (this.#pipe === pipe) this.#running = undefined;
    });
    const waitingPage = withWindow ? inTime(firstTarget) : undefined;
    // The browser may end before anybody takes it.
    waitingPage?.catch(() => {});
    let helper: Promise<Helper> | undefined;
    return {
      ...started,
      admitted,
      helper: () => (helper ??= inTime(this.#loadHelper(pipe))),
      profileDir,
      waitingPage,
    };
  }

  /** Nothing, where somebody has closed the only window: that ends its browser, also while the window is still opening. */
  async #whatFailed(error: Error): Promise<Error | undefined> {
    const end = this.#ended && (await atMost(CLOSING_MS, this.#ended));
    return end ? end.failure : error;
  }

  async #loadHelper(pipe: Pipe): Promise<Helper> {
    const helper = await Helper.load(pipe, this.#options.filesDir);
    const pass = (report: WindowReport) => {
      for (const window of this.#windows) if (window.windowId === report.id) window.report(report);
    };
    helper.onReport(pass);
    for (const report of await helper.windows()) pass(report);
    return helper;
  }

  async #open(
    window: ChromiumWindow,
    { backgroundColor, floating = false, minimized = false }: WindowOptions,
  ): Promise<void> {
    // Read once, since an update may lay a script in its place that belongs to another host.
    this.#script ??= readStartScript(this.#options);
    const [running, script] = await Promise.all([this.start({ withWindow: !floating && !minimized }), this.#script]);
    const prepare = (page: Session, targetId: string) =>
      Promise.all([
        window.page.prepare(page, targetId, script, backgroundColor),
        serveFileFields(page, (field) => this.answerFileField(window, field)),
      ]);
    await openWindow(window, running, { prepare, floating, headless: Boolean(this.#options.headless) });
  }

  async #placeForSites(): Promise<SitePlace> {
    const { profileDir } = await this.start();
    return { program: findBrowser(this.#options.browser), profileDir: join(profileDir, 'Site view') };
  }

  #waitingDocument(): string {
    const [window] = this.#windows;
    return `<!doctype html><title>${this.#options.name}</title><link rel=icon href=data:,><style>html{background:${window?.backgroundColor ?? 'Canvas'}}</style>`;
  }

  #receive(window: ChromiumWindow, { message, frame, answer }: PageMessage): void {
    const caller = { page: window.page, window, frame };
    if (message.kind === 'open') window.page.openWindowAsked(String(message.url));
    else if (message.kind === 'drag') window.drag();
    else if (message.kind === 'focus') {
      if (frame.main) window.reportFocus(message.on);
    } else if (message.kind === 'view') {
      if (frame.main) window.onViewInput(message.input);
    } else if (message.kind === 'send') this.bridge.send(caller, message.channel, message);
    else void this.bridge.invoke(caller, message.call, message.channel, message).then(answer);
  }

  #byTarget(targetId: string): ChromiumWindow | undefined {
    return this.windows().find((window) => window.targetId === targetId);
  }

  #finish(window: ChromiumWindow, failure?: Error): void {
    if (!this.#windows.delete(window)) return;
    window.finish(failure, !this.#opening.has(window));
    this.onWindowClosed.emit(window);
    if (this.#windows.size > 0) return;
    // The next window needs another browser, which waits until this one has let go of the profile.
    if (this.#leavesWithWindows) {
      this.#leaving = this.#running;
      this.#running = this.#pipe = undefined;
    }
    this.onWindowsAllClosed.emit();
  }
}

/** The browser's part that keeps the cookie may end, and comes back without it. */
const admit = ({ browser }: Pipe, origin: Origin) =>
  browser.send('Storage.setCookies', { cookies: [originCookie(origin)] });
