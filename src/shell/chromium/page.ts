import type { FromPage, Letter, ToPage } from '#shared/utils/bridge-messages.ts';
import { heldBack, Listeners } from '../listeners.ts';
import type { Preventable, ShellPage } from '../port.ts';
import { fromBrowser, toBrowser, WAITING_PAGE } from './addresses.ts';
import type { Session } from './pipe.ts';
import type { Result } from './protocol.ts';

/** Name of the binding through which pages reach the host. */
export const DOOR = '__ondrelleHost';

export interface PageMessage {
  message: FromPage;
  frame: { id: string; main: boolean; url: string };
  answer: (message: ToPage) => void;
}
interface Context {
  frameId: string;
  origin: string;
}

/** One window's page, as the debugging protocol tells of it. */
export class ChromiumPage implements ShellPage {
  readonly id: number;
  readonly #session: Promise<Session>;
  #useSession: (session: Session | Promise<never>) => void = () => {};
  readonly #write: (payload: unknown[]) => Letter;
  readonly #contexts = new Map<number, Context>();
  readonly #frames = new Map<string, string>();
  #mainFrame = '';
  #url = '';
  #loading = true;
  #destroyed = false;
  /** Set while the host itself moves the page. */
  #ordered = false;
  /** It has, and nothing is to lead back to what was there before, such as the document that only waits. */
  #begins = false;
  /** The page is about to be replaced: then the question before closing is not about the window. */
  #leaving = false;

  readonly onMessage = new Listeners<[PageMessage]>();
  readonly onCloseQuestion = new Listeners<[(close: boolean) => void]>();
  readonly #loaded = new Listeners<[]>();
  readonly #navigationStart = new Listeners<[{ url: string; mainFrame: boolean; sameDocument: boolean }]>();
  readonly #navigated = new Listeners<[{ url: string }]>();
  readonly #willNavigate = new Listeners<[{ url: string } & Preventable]>();
  readonly #gone = new Listeners<[string]>();
  readonly #openWindow = new Listeners<[string]>();
  readonly onLoaded = this.#loaded.add.bind(this.#loaded);
  readonly onNavigationStart = this.#navigationStart.add.bind(this.#navigationStart);
  readonly onNavigated = this.#navigated.add.bind(this.#navigated);
  readonly onWillNavigate = this.#willNavigate.add.bind(this.#willNavigate);
  readonly onGone = this.#gone.add.bind(this.#gone);
  readonly onOpenWindow = this.#openWindow.add.bind(this.#openWindow);

  constructor(id: number, write: (payload: unknown[]) => Letter) {
    this.id = id;
    this.#write = write;
    this.#session = new Promise((resolve) => (this.#useSession = resolve));
    this.#session.catch(() => {});
  }

  /** Everything a page needs before its first address is loaded. */
  async prepare(session: Session, targetId: string, startScript: string, backgroundColor: string): Promise<Session> {
    this.#mainFrame = targetId;
    this.#listen(session);
    const [red, green, blue] = [1, 3, 5].map((at) => Number.parseInt(backgroundColor.slice(at, at + 2), 16));
    await Promise.all([
      session.send('Page.enable'),
      session.send('Runtime.enable'),
      session.send('Inspector.enable'),
      session.send('Runtime.addBinding', { name: DOOR }),
      session.send('Page.addScriptToEvaluateOnNewDocument', { source: startScript }),
      session.send('Emulation.setDefaultBackgroundColorOverride', { color: { r: red, g: green, b: blue, a: 1 } }),
    ]);
    return session;
  }

  /** Orders given earlier have waited for this. */
  use(prepared: Session): void {
    this.#useSession(prepared);
  }

  fail(error: Error): void {
    const failed = Promise.reject(error);
    // The page may have had its session by then.
    failed.catch(() => {});
    this.#useSession(failed);
  }

  destroyed(): boolean {
    return this.#destroyed;
  }

  url(): string {
    return this.#url;
  }

  loading(): boolean {
    return this.#loading;
  }

  async load(url: string): Promise<void> {
    this.#ordered = true;
    const { errorText } = await this.#send('Page.navigate', { url: toBrowser(url) });
    if (!errorText) return;
    this.#ordered = false;
    throw new Error(`${url} could not be loaded: ${errorText}`);
  }

  reload(): void {
    this.#ordered = true;
    this.#try('Page.reload');
  }

  async evaluate(script: string): Promise<unknown> {
    const answer = await this.#send('Runtime.evaluate', {
      expression: script,
      awaitPromise: true,
      returnByValue: true,
    });
    const failure = answer.exceptionDetails;
    if (failure) throw new Error(failure.exception?.description ?? failure.text);
    return answer.result.value;
  }

  send(channel: string, ...payload: unknown[]): void {
    this.tell({ kind: 'push', channel, ...this.#write(payload) });
  }

  async clearCache(): Promise<void> {
    await this.#send('Network.clearBrowserCache');
  }

  openDevTools(): void {
    const open = ({ browser }: Session) => browser.send('Target.openDevTools', { targetId: this.#mainFrame });
    this.#session.then(open).catch(() => {});
  }

  tell(message: ToPage, contextId?: number): void {
    const expression = `globalThis.${DOOR}?.(${JSON.stringify(message)})`;
    this.#try('Runtime.evaluate', contextId === undefined ? { expression } : { expression, contextId });
  }

  openWindowAsked(url: string): void {
    this.#openWindow.emit(fromBrowser(url));
  }

  markDestroyed(): void {
    this.#destroyed = true;
  }

  async #send<Method extends string>(method: Method, params: object = {}): Promise<Result<Method>> {
    return (await this.#session).send(method, params);
  }

  /** For orders whose failure can only mean that the page has gone meanwhile. */
  #try(method: string, params?: object): void {
    this.#send(method, params).catch(() => {});
  }

  #listen(session: Session): void {
    session.on('Runtime.executionContextCreated', ({ context }) => {
      const { frameId, isDefault } = context.auxData ?? {};
      if (isDefault && frameId) this.#contexts.set(context.id, { frameId, origin: context.origin });
    });
    session.on('Runtime.executionContextDestroyed', ({ executionContextId }) => {
      this.#contexts.delete(executionContextId);
    });
    session.on('Runtime.executionContextsCleared', () => this.#contexts.clear());
    session.on('Runtime.bindingCalled', ({ name, payload, executionContextId }) => {
      const context = this.#contexts.get(executionContextId);
      if (name === DOOR && context) this.#receive(payload, executionContextId, context);
    });

    session.on('Page.frameRequestedNavigation', ({ frameId }) => {
      if (frameId === this.#mainFrame) this.#leaving = true;
    });
    // The document that only waits for the page is still arriving, perhaps: nobody else is to hear of it.
    session.on('Page.frameStartedNavigating', ({ frameId, url, navigationType }) => {
      if (url === WAITING_PAGE) return;
      const mainFrame = frameId === this.#mainFrame;
      const sameDocument = /samedocument/i.test(navigationType);
      if (mainFrame && !sameDocument) this.#leaving = true;
      this.#navigationStart.emit({ url: fromBrowser(url), mainFrame, sameDocument });
    });
    session.on('Page.frameNavigated', ({ frame }) => {
      if (frame.url === WAITING_PAGE) return;
      this.#frames.set(frame.id, frame.url + (frame.urlFragment ?? ''));
      if (frame.parentId) return;
      // The browser asks before closing only once the user has touched the document: this counts as a touch.
      this.#try('Runtime.evaluate', { expression: '0', userGesture: true });
      this.#url = fromBrowser(frame.url + (frame.urlFragment ?? ''));
      this.#begins ||= this.#ordered;
      this.#ordered = this.#leaving = false;
      this.#navigated.emit({ url: this.#url });
    });
    session.on('Page.navigatedWithinDocument', ({ frameId, url }) => {
      this.#frames.set(frameId, url);
      if (frameId === this.#mainFrame) this.#url = fromBrowser(url);
    });
    session.on('Page.frameStartedLoading', ({ frameId }) => {
      if (frameId === this.#mainFrame) this.#loading = true;
    });
    session.on('Page.frameStoppedLoading', ({ frameId }) => {
      if (frameId === this.#mainFrame && this.#url !== '') this.#loading = this.#leaving = false;
    });
    session.on('Page.loadEventFired', () => {
      if (this.#url === '') return;
      // Where the page itself wants to go is asked about. From then on every file that it loads takes a longer way: the
      // first screen's are there by now.
      this.#try('Fetch.enable', { patterns: [{ urlPattern: '*', resourceType: 'Document' }] });
      this.#loading = false;
      // Sooner the browser may not have taken the page into its history yet.
      if (this.#begins) this.#try('Page.resetNavigationHistory');
      this.#begins = false;
      this.#loaded.emit();
    });

    session.on('Page.javascriptDialogOpening', ({ type }) => {
      if (type !== 'beforeunload') return;
      const answer = (accept: boolean) => this.#try('Page.handleJavaScriptDialog', { accept });
      if (this.#leaving) answer(true);
      else this.onCloseQuestion.emit(answer);
    });
    session.on('Fetch.requestPaused', ({ requestId, frameId, request }) => {
      const byPage = frameId === this.#mainFrame && !this.#ordered && request.url !== WAITING_PAGE;
      if (byPage && heldBack(this.#willNavigate, { url: fromBrowser(request.url) })) {
        this.#leaving = false;
        this.#try('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
      } else this.#try('Fetch.continueRequest', { requestId });
    });
    session.on('Inspector.targetCrashed', () => this.#gone.emit('crashed'));
  }

  #receive(payload: string, contextId: number, { frameId, origin }: Context): void {
    const known = this.#frames.get(frameId) ?? '';
    const url = known === origin || known.startsWith(`${origin}/`) ? known : origin;
    // Any frame can call the binding itself, with anything.
    const message = parse(payload);
    if (!message) return;
    this.onMessage.emit({
      message,
      frame: { id: frameId, main: frameId === this.#mainFrame, url: fromBrowser(url) },
      answer: (message) => this.tell(message, contextId),
    });
  }
}

function parse(payload: string): FromPage | undefined {
  try {
    return JSON.parse(payload) as FromPage;
  } catch {
    return undefined;
  }
}
