import { randomUUID } from 'node:crypto';
import { readFile } from 'node:fs/promises';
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
import { OriginServer, PARCELS_PATH, type OriginHandlers } from './origin-server.ts';
import { ChromiumPage, DOOR, type PageMessage } from './page.ts';
import { Parcels } from './parcels.ts';
import { freeProfile } from './profile.ts';
import { applyPermissions, permissionHeaders } from './permissions.ts';
import { BrowserGone, type Pipe, type Session } from './pipe.ts';
import type { SitePlace } from './site-view.ts';
import { ChromiumWindow } from './window.ts';

const floatingWindow = lateModule(() => import('../desktop/floating-window.ts'));

const STARTING_MS = 60_000;
/** By far more than a page needs to get ready for its first address. */
const SILENT_MS = 3000;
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
  /** The browser has opened a window by itself, and nobody has taken it yet. */
  windowWaits: boolean;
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
  #server: Promise<{ own: OriginServer; port: number }> | undefined;
  #running: Promise<Running> | undefined;
  /** Of the browser that new windows go to. */
  #pipe: Pipe | undefined;
  /** A browser that has opened a window by itself ends with the last one. */
  #leavesWithWindows = false;
  #leaving: Promise<Running> | undefined;
  /** Tells of the newest browser whether it has ended in good order. */
  #ended: Promise<boolean> | undefined;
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

  async launch(): Promise<{ ready: Promise<void> }> {
    const running = this.start();
    await Promise.race([running, this.#spawned]);
    const ready = async () => {
      try {
        await running;
      } catch (error) {
        if (!(await this.#leftInOrder())) throw error;
      }
    };
    return { ready: ready() };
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
        this.#finish(window, (await this.#leftInOrder()) ? undefined : error);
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
    this.#server ??= this.#listen();
    const { own, port } = await this.#server;
    // What the pages keep lies in the profile that this one still holds.
    if (this.#leaving) {
      const left = this.#leaving.then(({ exited }) => exited);
      await atMost(LEAVING_MS, left);
    }
    const profileDir = await freeProfile(this.#options.profileDir, this.soleInstance);
    if (withWindow) await restoreFirstPlace(profileDir);
    const window = { program, profileDir, windowClass: name, switches, headless, testDriver };
    const firstPage = withWindow ? WAITING_PAGE : undefined;
    this.#ended = undefined;
    const starting = startBrowser({ ...window, firstPage, port, pin: own.pin });
    this.#tellSpawned();
    const started = await starting;
    const { pipe, exited } = started;
    this.#pipe = pipe;
    this.#ended = exited;
    this.#leavesWithWindows = withWindow;
    void exited.then(() => {
      if (this.#pipe !== pipe) return;
      this.#running = undefined;
      // One that was still opening finds out by itself whether that is a failure.
      for (const window of this.#windows) if (!this.#opening.has(window)) this.#finish(window);
    });
    pipe.browser.on('Target.targetDestroyed', ({ targetId }) => {
      const window = this.#byTarget(targetId);
      if (window) this.#finish(window);
    });
    pipe.browser.on('Target.targetCreated', ({ targetInfo: { type, openerId, targetId, url } }) => {
      if (type !== 'page' || !openerId) return;
      // The start script stops pop-ups in the page already; a window that still gets through is closed at once.
      this.#byTarget(openerId)?.page.openWindowAsked(url);
      pipe.browser.send('Target.closeTarget', { targetId }).catch(() => {});
    });
    await pipe.browser.send('Target.setDiscoverTargets', { discover: true });
    const inTime = <Result>(work: Promise<Result>) =>
      Promise.race([work, exited.then(() => Promise.reject(new BrowserGone())), silence(STARTING_MS)]);
    await inTime(
      Promise.all([
        pipe.browser.send('Storage.setCookies', { cookies: [own.cookie()] }),
        applyPermissions(pipe, this.#policy),
      ]),
    );
    let helper: Promise<Helper> | undefined;
    return {
      ...started,
      helper: () => (helper ??= inTime(this.#loadHelper(pipe))),
      profileDir,
      windowWaits: withWindow,
    };
  }

  /** Whoever closes the only window ends its browser, also while the window is still opening. */
  async #leftInOrder(): Promise<boolean> {
    return (await atMost(CLOSING_MS, this.#ended ?? Promise.resolve(false))) ?? false;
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

  async #listen(): Promise<{ own: OriginServer; port: number }> {
    const own = new OriginServer(this.handlers, this.#parcels, permissionHeaders(this.#policy), () =>
      this.#waitingDocument(),
    );
    return { own, port: await own.listen() };
  }

  async #open(window: ChromiumWindow, { backgroundColor, floating = false }: WindowOptions): Promise<void> {
    const [running, script] = await Promise.all([this.start({ withWindow: !floating }), this.#startScript()]);
    const { pipe, helper, profileDir } = running;
    const visible = running.windowWaits && !floating;
    if (visible) running.windowWaits = false;
    const { windowId, targetId } = visible ? await waitingWindow(pipe) : await newWindow(pipe, await helper());
    if (visible) {
      window.onPlaced.add((...place) => void rememberFirstPlace(profileDir, ...place).catch(() => {}));
    }
    const session = await pipe.attach(targetId);
    const onDesktop = floating && !this.#options.headless;
    window.open({
      helper,
      pipe,
      windowId,
      targetId,
      visible,
      floating: onDesktop ? await takeOut(session) : undefined,
    });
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
    window.page.use(await first.catch(() => Promise.race([renew(), silence(STARTING_MS)])));
    const off = window.page.onLoaded(() => {
      off();
      helper().catch(() => {});
      readLateModules();
    });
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

async function silence(ms: number): Promise<never> {
  await sleep(ms, undefined, { ref: false });
  throw new Error('The browser does not respond');
}

/** The one that the browser opens by itself. */
async function waitingWindow({ browser }: Pipe): Promise<{ windowId: number; targetId: string }> {
  for (const deadline = Date.now() + STARTING_MS; Date.now() < deadline; await sleep(5)) {
    const { targetInfos } = await browser.send('Target.getTargets');
    const page = targetInfos.find(({ type }) => type === 'page');
    if (page) {
      const { windowId } = await browser.send('Browser.getWindowForTarget', { targetId: page.targetId });
      return { windowId, targetId: page.targetId };
    }
  }
  throw new Error('The browser opened no window');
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

/** One more, minimized. */
async function newWindow({ browser }: Pipe, helper: Helper): Promise<{ windowId: number; targetId: string }> {
  const address = `about:blank#${randomUUID()}`;
  const windowId = await helper.createWindow(address);
  const { targetInfos } = await browser.send('Target.getTargets');
  const target = targetInfos.find(({ url }) => url === address);
  if (!target) throw new Error('The browser made no page for the window');
  return { windowId, targetId: target.targetId };
}
