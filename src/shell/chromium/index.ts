import { randomUUID } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import type { Socket } from 'node:net';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { atMost } from '#node/at-most.ts';
import { BROWSER_ORIGIN } from '#shared/utils/app-origin.ts';
import type { PageSettings } from '#shared/utils/bridge-messages.ts';
import type { FloatingWindow } from '../desktop/floating-window.ts';
import { lateModule, readLateModules } from '../late-modules.ts';
import { Listeners } from '../listeners.ts';
import type { FileAnswer, GpuDevice, PermissionRequest, WindowOptions } from '../port.ts';
import { WAITING_PAGE } from './addresses.ts';
import { Bridge } from './bridge.ts';
import { startBrowser, type RunningBrowser } from './browser.ts';
import { serveFileFields } from './file-fields.ts';
import { findBrowser } from './find-browser.ts';
import { rememberFirstPlace, restoreFirstPlace } from './first-place.ts';
import { Helper, type WindowReport } from './helper.ts';
import { openOrigin, originCookie, type Origin } from './origin.ts';
import type { OriginHandlers, OriginServer } from './origin-server.ts';
import { ChromiumPage, DOOR, type PageMessage } from './page.ts';
import { Parcels, PARCELS_PATH } from './parcels.ts';
import { freeProfile } from './profile.ts';
import { applyPermissions, permissionHeaders } from './permissions.ts';
import { BrowserGone, type Pipe, type Session } from './pipe.ts';
import type { SitePlace } from './site-view.ts';
import { ChromiumWindow } from './window.ts';

/** The browser takes long enough to come up for its server to be read meanwhile. */
const originServer = lateModule(() => import('./origin-server.ts'));
const floatingWindow = lateModule(() => import('../desktop/floating-window.ts'));

const STARTING_MS = 60_000;
/** By far more than a page needs to get ready for its first address. */
const SILENT_MS = 3000;
/** From the loaded page until somebody has seen it. Drawing it for the first time is what a graphics driver may fail at. */
const FIRST_LOOK_MS = 2000;
const CLOSING_MS = 1000;
const LEAVING_MS = 10_000;

export interface ChromiumOptions {
  /** The desktop's class for the windows. */
  name: string;
  profileDir: string;
  /** Holds `start.js` and the folder `helper`. */
  filesDir: string;
  bridgeScript: string;
  browser: string | undefined;
  switches: readonly string[];
  /** Size of the screen to pretend, such as "1600x1000": no display is needed then. */
  headless: string | undefined;
  testDriver: boolean;
  constants: PageSettings['constants'];
}

interface Running extends RunningBrowser {
  /** Loaded when it is first needed: the first window opens without it. */
  helper: () => Promise<Helper>;
  profileDir: string;
  /** Ends once pages of the application's origin can be loaded. */
  admitted: Promise<unknown>;
  /** The page of the window that the browser opens by itself, until somebody takes it. */
  waitingPage: Promise<string> | undefined;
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
  #origin: Promise<Origin> | undefined;
  #server: Promise<OriginServer> | undefined;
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
    this.#openOrigin().catch(() => {});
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
      this.#openOrigin(),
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
      this.#serve(),
    ]);
    // One that never comes up says so by itself.
    admission.catch(() => {});
    await Promise.race([up, silence(STARTING_MS)]).catch((error: unknown) => {
      started.process.kill('SIGKILL');
      throw error;
    });
    this.#pipe = pipe;
    this.#ended = exited;
    this.#leavesWithWindows = withWindow;
    void exited.then(() => {
      if (this.#pipe !== pipe) return;
      this.#running = undefined;
      // One that was still opening finds out by itself whether that is a failure.
      for (const window of this.#windows) if (!this.#opening.has(window)) this.#finish(window);
    });
    const inTime = <Result>(work: Promise<Result>) =>
      Promise.race([work, exited.then(() => Promise.reject(new BrowserGone())), silence(STARTING_MS)]);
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

  #openOrigin(): Promise<Origin> {
    return (this.#origin ??= openOrigin((socket) => void this.#connect(socket)));
  }

  async #connect(socket: Socket): Promise<void> {
    // Any program of this machine can reach the port, and be gone before there is a server.
    socket.on('error', () => {});
    try {
      (await this.#serve()).accept(socket);
    } catch {
      socket.destroy();
    }
  }

  #serve(): Promise<OriginServer> {
    this.#server ??= this.#readServer().catch((error: unknown) => {
      this.#server = undefined;
      throw error;
    });
    return this.#server;
  }

  async #readServer(): Promise<OriginServer> {
    const [{ OriginServer }, origin] = await Promise.all([originServer(), this.#openOrigin()]);
    const headers = permissionHeaders(this.#policy);
    return new OriginServer(origin, this.handlers, this.#parcels, headers, {
      waitingDocument: () => this.#waitingDocument(),
      admitAgain: async () => {
        if (this.#pipe) await admit(this.#pipe, origin);
      },
    });
  }

  async #open(window: ChromiumWindow, { backgroundColor, floating = false }: WindowOptions): Promise<void> {
    const [running, script] = await Promise.all([this.start({ withWindow: !floating }), this.#startScript()]);
    const { pipe, admitted, helper, profileDir } = running;
    const waitingPage = floating ? undefined : running.waitingPage;
    const visible = waitingPage !== undefined;
    if (visible) running.waitingPage = undefined;
    const targetId = await (waitingPage ?? newWindow(pipe, await helper()));
    const placed = pipe.browser.send('Browser.getWindowForTarget', { targetId });
    if (visible) {
      window.onPlaced.add((...place) => void rememberFirstPlace(profileDir, ...place).catch(() => {}));
    }
    const session = await pipe.attach(targetId);
    const onDesktop = floating && !this.#options.headless;
    const onItsOwn = onDesktop ? await takeOut(session) : undefined;
    const prepare = async (page: Session) => {
      await Promise.all([
        window.page.prepare(page, targetId, script, backgroundColor),
        serveFileFields(page, (field) => this.answerFileField(window, field)),
      ]);
      return page;
    };
    const renew = async () => prepare(await renewPage(pipe, session, targetId));
    // A page whose process has ended fails, or answers nothing.
    const first = Promise.race([prepare(session), silence(SILENT_MS)]);
    first.catch(() => {});
    const { windowId } = await placed;
    window.open({ helper, pipe, windowId, targetId, visible, floating: onItsOwn });
    const page = await first.catch(() => Promise.race([renew(), silence(STARTING_MS)]));
    await admitted;
    const seen = new Promise<void>((resolve) => {
      const off = window.page.onLoaded(() => {
        off();
        helper().catch(() => {});
        readLateModules();
        setTimeout(resolve, FIRST_LOOK_MS).unref();
      });
    });
    window.page.use(page);
    // A browser that breaks down before has kept the application from starting.
    await Promise.race([seen, running.exited.then(() => Promise.reject(new BrowserGone()))]);
  }

  async #placeForSites(): Promise<SitePlace> {
    const { profileDir } = await this.start();
    return { program: findBrowser(this.#options.browser), profileDir: join(profileDir, 'Site view') };
  }

  #waitingDocument(): string {
    const [window] = this.#windows;
    return `<!doctype html><title>${this.#options.name}</title><link rel=icon href=data:,><style>html{background:${window?.backgroundColor ?? 'Canvas'}}</style>`;
  }

  /**
   * Runs first in every document: the page's end of the bridge, then the application's own script on top of it. Read once,
   * since an update may lay one in its place that belongs to another host.
   */
  #startScript(): Promise<string> {
    return (this.#script ??= this.#readStartScript());
  }

  async #readStartScript(): Promise<string> {
    const { filesDir, bridgeScript, constants } = this.#options;
    const settings: PageSettings = { origin: BROWSER_ORIGIN, door: DOOR, parcelsPath: PARCELS_PATH, constants };
    const script = await readFile(join(filesDir, 'start.js'), 'utf8');
    return `(() => {
${script}
const pageTransport = shellPage.startPage(${JSON.stringify(settings)});
if (pageTransport) {
${bridgeScript}
}
})()`;
  }

  #receive(window: ChromiumWindow, { message, frame, answer }: PageMessage): void {
    const caller = { page: window.page, window, frame };
    if (message.kind === 'open') window.page.openWindowAsked(String(message.url));
    else if (message.kind === 'drag') window.drag();
    else if (message.kind === 'view') {
      if (frame.main) window.onViewInput(message.input);
    } else if (message.kind === 'send') this.bridge.send(caller, message.channel, message);
    else void this.bridge.invoke(caller, message.call, message.channel, message).then(answer);
  }

  #byTarget(targetId: string): ChromiumWindow | undefined {
    return this.windows().find((window) => window.targetId === targetId);
  }

  #finish(window: ChromiumWindow, failure?: Error): void {
    if (!this.#windows.delete(window)) return;
    window.finish(failure);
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

async function silence(ms: number): Promise<never> {
  await sleep(ms, undefined, { ref: false });
  throw new Error('The browser does not respond');
}

/** For a window whose page has crashed before it could be used, as on a machine that is short of memory. */
async function renewPage(pipe: Pipe, { id }: Session, targetId: string): Promise<Session> {
  await pipe.browser.send('Target.detachFromTarget', { sessionId: id });
  const session = await pipe.attach(targetId);
  await session.send('Page.navigate', { url: WAITING_PAGE });
  return session;
}

/** Hands a new window over to the desktop, which finds it by its title. */
async function takeOut(page: Session): Promise<FloatingWindow | undefined> {
  const title = randomUUID();
  await page.send('Runtime.evaluate', { expression: `document.title = '${title}'` });
  return (await floatingWindow()).FloatingWindow.take(title);
}

/** The page of one more, which is minimized. */
async function newWindow({ browser }: Pipe, helper: Helper): Promise<string> {
  const address = `about:blank#${randomUUID()}`;
  await helper.createWindow(address);
  const { targetInfos } = await browser.send('Target.getTargets');
  const target = targetInfos.find(({ url }) => url === address);
  if (!target) throw new Error('The browser made no page for the window');
  return target.targetId;
}
