import { mkdir, rm } from 'node:fs/promises';
import { atMost } from '#node/at-most.ts';
import type { ViewInput, ViewOrder } from '#shared/utils/bridge-messages.ts';
import { Listeners } from '../listeners.ts';
import type { Rect, ShellView, ViewState } from '../port.ts';
import { runBrowser, type RunningBrowser } from './browser.ts';
import { refuseEverything } from './permissions.ts';
import type { Session } from './pipe.ts';
import { selectedText } from './selected-text.ts';

const CLOSING_MS = 2000;
/** So long keys wait for a site that is busy with the last one; a site that never answers can still be typed into. */
const PATIENCE_MS = 1000;
const STEADY = ['--no-first-run', '--no-default-browser-check', '--disable-background-networking'];

export interface SitePlace {
  program: string;
  /** Of this instance; one view at a time has it. */
  profileDir: string;
}
export interface SiteViewOptions {
  place: () => Promise<SitePlace>;
  /** Of the user, for the languages that sites offer. */
  locale: string;
  /** Where the view may go. */
  allows: (url: string) => boolean;
  /** Draws in the window's page, and tells what a person does there. */
  tell: (order: ViewOrder) => void;
}

let lastEnd = Promise.resolve();

/**
 * Runs in every document of a site: what would open a window of its own goes on in this one, if a person has asked for
 * it.
 */
const ONE_WINDOW = `(() => {
  const asked = () => navigator.userActivation.isActive;
  window.open = (address) => {
    if (address && asked()) top.location.href = new URL(address, document.baseURI).href;
    return null;
  };
  const stay = (event) => {
    const from = event.composedPath().find((part) => part.matches?.('a[href], area[href], form'));
    const target = from?.target || document.querySelector('base[target]')?.target || '_self';
    if (!from || ['_self', '_parent', '_top'].includes(target)) return;
    if (asked()) from.target = '_top';
    else event.preventDefault();
  };
  for (const type of ['click', 'submit']) addEventListener(type, stay, true);
})()`;

interface Site {
  browser: RunningBrowser;
  page: Session;
  /** The browser's name for the page, and for its outermost frame. */
  targetId: string;
  profileDir: string;
}

/**
 * A website inside the application's window. It runs in a browser of its own that nobody sees, which knows no way to the
 * application, refuses every permission and keeps nothing on the disk; what it paints is drawn in the window, and what
 * a person does there goes back to it.
 */
export class SiteView implements ShellView {
  readonly #options: SiteViewOptions;
  readonly #site: Promise<Site>;
  readonly #changed = new Listeners<[ViewState]>();
  readonly #escaped = new Listeners<[]>();
  readonly onChange = this.#changed.add.bind(this.#changed);
  readonly onEscape = this.#escaped.add.bind(this.#escaped);
  #state: ViewState = { url: '', title: '', loading: true, canGoBack: false, canGoForward: false, error: '' };
  #cursor = '';
  /**
   * What was clicked and typed last, once the site has taken it in. The next key goes where that click led, what is
   * copied was selected by those keys, and the key that cuts would take away what is still to be read.
   */
  #taken: Promise<void> = Promise.resolve();
  #disposed: Promise<void> | undefined;

  constructor(options: SiteViewOptions) {
    this.#options = options;
    this.#site = this.#start();
    this.#site.catch((error: Error) => this.#update({ loading: false, error: error.message }));
  }

  state(): ViewState {
    return { ...this.#state };
  }

  load(url: string): void {
    this.#update({ url, error: '', loading: true });
    void this.#do(async ({ page }) => {
      const { errorText } = await page.send('Page.navigate', { url });
      if (errorText && errorText !== 'net::ERR_ABORTED') this.#update({ error: errorText, loading: false });
    });
  }

  back(): void {
    this.#travel(-1);
  }

  forward(): void {
    this.#travel(1);
  }

  reload(): void {
    void this.#do(({ page }) => page.send('Page.reload'));
  }

  stop(): void {
    void this.#do(({ page }) => page.send('Page.stopLoading'));
  }

  setBounds(bounds: Rect): void {
    this.#options.tell({ kind: 'place', bounds });
  }

  receive(input: ViewInput): void {
    if (input.kind === 'escape') void this.#do(() => this.#escaped.emit());
    else if (input.kind === 'size') void this.#do(({ page }) => this.#resize(page, input));
    else if (input.kind === 'mouse') {
      const taken = this.#do(async ({ page }) => {
        await page.send('Input.dispatchMouseEvent', input.event);
        await this.#showCursor(page, input.event);
      });
      if (input.event.type !== 'mouseMoved' && input.event.type !== 'mouseWheel') this.#taken = taken;
    } else {
      const before = atMost(PATIENCE_MS, this.#taken);
      this.#taken = before.then(() => this.#do((site) => this.#write(site, input)));
    }
  }

  dispose(): Promise<void> {
    return (this.#disposed ??= lastEnd = this.#end());
  }

  async #end(): Promise<void> {
    this.#options.tell({ kind: 'close' });
    const site = await this.#site.catch(() => undefined);
    if (!site) return;
    const { browser, profileDir } = site;
    browser.pipe.browser.send('Browser.close').catch(() => {});
    const patience = setTimeout(() => browser.process.kill('SIGKILL'), CLOSING_MS);
    await browser.exited;
    clearTimeout(patience);
    await rm(profileDir, { recursive: true, force: true, maxRetries: 5 });
  }

  async #start(): Promise<Site> {
    const { place, locale } = this.#options;
    const before = lastEnd;
    const { program, profileDir } = await place();
    await before;
    // A host that was killed has left it there.
    await rm(profileDir, { recursive: true, force: true });
    await mkdir(profileDir, { mode: 0o700 });
    const browser = runBrowser(program, profileDir, [
      ...STEADY,
      '--headless',
      '--no-startup-window',
      '--deny-permission-prompts',
      '--disable-sync',
      // Or a page that can't be reached would soon look as if it were there.
      '--disable-auto-reload',
      '--password-store=basic',
      '--disable-blink-features=AutomationControlled',
      `--lang=${locale}`,
    ]);
    await browser.up;
    try {
      return { browser, profileDir, ...(await this.#openPage(browser)) };
    } catch (error) {
      // Nobody else knows of it.
      browser.process.kill('SIGKILL');
      throw error;
    }
  }

  async #openPage(browser: RunningBrowser): Promise<Pick<Site, 'page' | 'targetId'>> {
    const { locale } = this.#options;
    const { pipe } = browser;
    // Of what lies in such a context nothing ever reaches the disk.
    const { browserContextId } = await pipe.browser.send('Target.createBrowserContext');
    await refuseEverything(pipe, browserContextId);
    await pipe.browser.send('Browser.setDownloadBehavior', { behavior: 'deny', browserContextId });
    const { targetId } = await pipe.browser.send('Target.createTarget', { url: 'about:blank', browserContextId });
    const page = await pipe.attach(targetId);
    this.#listen(page, browser, targetId);
    const { userAgent } = await pipe.browser.send('Browser.getVersion');
    await Promise.all([
      page.send('Page.enable'),
      page.send('Inspector.enable'),
      page.send('Page.addScriptToEvaluateOnNewDocument', { source: ONE_WINDOW }),
      // Sites turn away a browser that says that it has no window.
      page.send('Emulation.setUserAgentOverride', {
        userAgent: userAgent.replace('Headless', ''),
        acceptLanguage: locale,
      }),
      page.send('Emulation.setFocusEmulationEnabled', { enabled: true }),
      page.send('Fetch.enable', { patterns: [{ urlPattern: '*', resourceType: 'Document' }] }),
      pipe.browser.send('Target.setDiscoverTargets', { discover: true }),
    ]);
    await page.send('Page.startScreencast', { format: 'jpeg', quality: 85 });
    return { page, targetId };
  }

  #listen(page: Session, { pipe, exited }: RunningBrowser, targetId: string): void {
    const { allows, tell } = this.#options;
    const ofPage = (frameId: string) => frameId === targetId;
    page.on('Page.screencastFrame', ({ data, sessionId }) => {
      tell({ kind: 'frame', jpeg: data });
      page.send('Page.screencastFrameAck', { sessionId }).catch(() => {});
    });
    page.on('Fetch.requestPaused', ({ requestId, frameId, request }) => {
      const allowed = !ofPage(frameId) || allows(request.url);
      const answer = allowed
        ? page.send('Fetch.continueRequest', { requestId })
        : page.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
      answer.catch(() => {});
    });
    page.on('Page.frameStartedNavigating', ({ frameId, url, navigationType }) => {
      if (ofPage(frameId) && !/samedocument/i.test(navigationType)) this.#update({ url, error: '' });
    });
    page.on('Page.frameStartedLoading', ({ frameId }) => ofPage(frameId) && this.#update({ loading: true }));
    page.on('Page.frameStoppedLoading', ({ frameId }) => {
      if (!ofPage(frameId)) return;
      this.#update({ loading: false });
      this.#readHistory(page);
    });
    page.on('Page.domContentEventFired', () => this.#readHistory(page));
    page.on('Page.frameNavigated', ({ frame }) => {
      if (frame.parentId) return;
      const { unreachableUrl } = frame;
      if (unreachableUrl) this.#update({ url: unreachableUrl, error: `${unreachableUrl} could not be loaded` });
      else this.#update({ url: frame.url + (frame.urlFragment ?? '') });
      this.#readHistory(page);
    });
    page.on('Page.navigatedWithinDocument', ({ frameId, url }) => {
      if (!ofPage(frameId)) return;
      this.#update({ url });
      this.#readHistory(page);
    });
    page.on('Page.javascriptDialogOpening', ({ type }) => {
      page.send('Page.handleJavaScriptDialog', { accept: type !== 'confirm' && type !== 'prompt' }).catch(() => {});
    });
    page.on('Inspector.targetCrashed', () => this.#update({ loading: false, error: 'The website broke down' }));
    pipe.browser.on('Target.targetCreated', ({ targetInfo }) => {
      // Opened all the same, as by a click with Ctrl.
      if (targetInfo.type !== 'page' || targetInfo.targetId === targetId) return;
      if (targetInfo.openerId && allows(targetInfo.url)) this.load(targetInfo.url);
      pipe.browser.send('Target.closeTarget', { targetId: targetInfo.targetId }).catch(() => {});
    });
    void exited.then(() => {
      if (!this.#disposed) this.#update({ loading: false, error: 'The website broke down' });
    });
  }

  async #write({ page, targetId }: Site, input: ViewInput & { kind: 'key' | 'text' | 'copy' }): Promise<void> {
    if (input.kind === 'key') await page.send('Input.dispatchKeyEvent', input.event);
    else if (input.kind === 'text') await page.send('Input.insertText', { text: input.text });
    else {
      const text = await selectedText(page, targetId);
      // With nothing selected the clipboard stays as it is.
      if (text) this.#options.tell({ kind: 'copied', text });
    }
  }

  async #showCursor(page: Session, { x, y }: { x: number; y: number }): Promise<void> {
    const expression = `getComputedStyle(document.elementFromPoint(${Number(x)}, ${Number(y)})).cursor`;
    const { result } = await page.send('Runtime.evaluate', { expression });
    const cursor = /^[a-z-]+$/.exec(String(result.value))?.[0] ?? 'default';
    if (cursor === this.#cursor) return;
    this.#cursor = cursor;
    this.#options.tell({ kind: 'cursor', cursor });
  }

  async #resize(page: Session, { width, height, scale }: { width: number; height: number; scale: number }) {
    if (width < 1 || height < 1) return;
    const metrics = { width, height, deviceScaleFactor: scale, mobile: false };
    await page.send('Emulation.setDeviceMetricsOverride', metrics);
  }

  #readHistory(page: Session): void {
    const read = async () => {
      const { currentIndex, entries } = await page.send('Page.getNavigationHistory');
      // The first entry is the empty page that the view began with.
      const { title = '' } = entries[currentIndex] ?? {};
      this.#update({ title, canGoBack: currentIndex > 1, canGoForward: currentIndex < entries.length - 1 });
    };
    read().catch(() => {});
  }

  #travel(by: number): void {
    void this.#do(async ({ page }) => {
      const { currentIndex, entries } = await page.send('Page.getNavigationHistory');
      const entry = currentIndex + by > 0 ? entries[currentIndex + by] : undefined;
      if (entry) await page.send('Page.navigateToHistoryEntry', { entryId: entry.id });
    });
  }

  async #do(order: (site: Site) => unknown): Promise<void> {
    // The view may be closed meanwhile.
    await this.#site.then(order).catch(() => {});
  }

  #update(change: Partial<ViewState>): void {
    if (this.#disposed) return;
    Object.assign(this.#state, change);
    this.#changed.emit(this.state());
  }
}
