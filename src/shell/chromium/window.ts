/*
 * Turns the application's orders to a window into commands for the browser and its helper, and
 * turns reports about the real window into state and events. Orders given before open() wait in a
 * queue and are started there in their order. An order to minimize or maximize doesn't touch the
 * state that can be asked for; that follows from report(). finish() ends it all: it announces the
 * closing once, and later orders do nothing.
 */
import type { ViewInput } from '#shared/utils/bridge-messages.ts';
import { heldBack, Listeners } from '../listeners.ts';
import type { FloatingWindow } from '../desktop/floating-window.ts';
import { systemLocale } from '../desktop/locale.ts';
import type { Place, Preventable, ShellView, ShellWindow, WindowOptions } from '../port.ts';
import type { Rect } from './first-place.ts';
import type { Helper, WindowChange, WindowReport, WindowState } from './helper.ts';
import type { ChromiumPage } from './page.ts';
import type { Pipe } from './pipe.ts';
import { SiteView, type SitePlace } from './site-view.ts';

/** The real window, once the browser has made it. */
export interface OpenedWindow {
  helper: () => Promise<Helper>;
  pipe: Pipe;
  windowId: number;
  targetId: string;
  /** The browser has shown it already. */
  visible: boolean;
  /** How the desktop shows it, when it is of that kind and the desktop can. */
  floating: FloatingWindow | undefined;
}

interface ChromiumWindowOptions extends WindowOptions {
  placeForSites: () => Promise<SitePlace>;
}

/** Room for the tallest title bars of the usual desktops. */
const TITLE_BAR = 48;

export class ChromiumWindow implements ShellWindow {
  readonly id: number;
  readonly page: ChromiumPage;
  readonly #options: ChromiumWindowOptions;
  #opened: OpenedWindow | undefined;
  /** Given before the browser had made the window. */
  #early: ((opened: OpenedWindow) => void)[] = [];
  /**
   * Holds until open() gets a visible window or a report says otherwise.
   */
  #minimized = true;
  /** While the window is minimized: what it returns to. */
  #state: Exclude<WindowState, 'minimized'> = 'normal';
  /**
   * Set by the first show(), the one that may find the window already on the screen.
   */
  #shown = false;
  #inFront = false;
  /**
   * Set as soon as the first size is being given; before that, #keepMinimum leaves the window
   * alone.
   */
  #sized = false;
  #destroyed = false;
  #growing: NodeJS.Timeout | undefined;

  onViewInput: (input: ViewInput) => void = () => {};
  readonly onShown = new Listeners<[]>();
  readonly onPlaced = new Listeners<[window: Rect, workArea: Rect]>();
  readonly #readyToShow = new Listeners<[]>();
  readonly #maximized = new Listeners<[boolean]>();
  readonly #fullScreen = new Listeners<[boolean]>();
  readonly #closeRequested = new Listeners<[Preventable]>();
  readonly #closed = new Listeners<[failure?: Error, wasOpen?: boolean]>();
  readonly onReadyToShow = this.#readyToShow.add.bind(this.#readyToShow);
  readonly onMaximized = this.#maximized.add.bind(this.#maximized);
  readonly onFullScreen = this.#fullScreen.add.bind(this.#fullScreen);
  readonly onCloseRequested = this.#closeRequested.add.bind(this.#closeRequested);
  readonly onClosed = this.#closed.add.bind(this.#closed);

  constructor(page: ChromiumPage, options: ChromiumWindowOptions) {
    this.id = page.id;
    this.page = page;
    this.#options = options;
    const off = page.onLoaded(() => {
      off();
      this.#readyToShow.emit();
    });
    // The page's own question goes to the same listeners as close(), and one that holds back makes
    // the answer no.
    page.onCloseQuestion.add((answer) => answer(!heldBack(this.#closeRequested)));
  }

  get backgroundColor(): string {
    return this.#options.backgroundColor;
  }

  get windowId(): number | undefined {
    return this.#opened?.windowId;
  }

  get targetId(): string | undefined {
    return this.#opened?.targetId;
  }

  open(opened: OpenedWindow): void {
    this.#opened = opened;
    if (opened.visible) {
      this.#minimized = false;
      // Comes before the early orders, so a show() among them finds the size already taken care
      // of.
      this.#do(() => this.#giveFirstSize(opened));
    }
    for (const order of this.#early) order(opened);
    this.#early = [];
  }

  destroyed(): boolean {
    return this.#destroyed;
  }

  show(): void {
    this.#do(async (opened) => {
      // For a window that the browser has shown itself, the first show() only announces it. A
      // second one goes to the helper, to restore and focus it.
      const alreadyThere = opened.visible && !this.#shown;
      this.#shown = true;
      if (!alreadyThere) await this.#update(opened, { state: this.#state, focused: true });
      this.onShown.emit();
      await this.#giveFirstSize(opened);
    });
  }

  /**
   * Without a floating window the place is not used: the window is just restored, without the
   * focus.
   */
  showInactive(place: Place): void {
    this.#do(async (opened) => {
      const { floating } = opened;
      if (floating) await floating.show(place, this.#options, (await this.page.evaluate('devicePixelRatio')) as number);
      else await this.#update(opened, { state: 'normal', focused: false });
    });
  }

  hide(): void {
    this.#do(async (opened) => {
      if (opened.floating) await opened.floating.hide();
      else await this.#update(opened, { state: 'minimized' });
    });
  }

  addView(allows: (url: string) => boolean): ShellView {
    const view = new SiteView({
      place: this.#options.placeForSites,
      locale: systemLocale(),
      allows,
      tell: (order) => this.page.tell({ kind: 'view', order }),
    });
    // Input goes to the view added last; an earlier one gets no more of it from here.
    this.onViewInput = (input) => view.receive(input);
    return view;
  }

  drag(): void {
    this.#do(async ({ floating }) => floating?.drag());
  }

  minimize(): void {
    this.#change('minimized');
  }

  maximize(): void {
    this.#change('maximized');
  }

  unmaximize(): void {
    this.#change('normal');
  }

  minimized(): boolean {
    return this.#minimized;
  }

  /**
   * Stays true while a maximized window is minimized, as report() then leaves #state alone.
   */
  maximized(): boolean {
    return this.#state === 'maximized';
  }

  fullScreen(): boolean {
    return this.#state === 'fullscreen';
  }

  inFront(): boolean {
    return this.#inFront;
  }

  close(): void {
    if (!this.#destroyed && !heldBack(this.#closeRequested)) this.destroy();
  }

  /**
   * Asks no listener, unlike close(). The window counts as destroyed only once finish() is called.
   */
  destroy(): void {
    this.#do(async ({ pipe, targetId }) => {
      await pipe.browser.send('Target.closeTarget', { targetId });
    });
  }

  /**
   * From maximized to full screen, it emits maximized false and then full screen true. From
   * maximized to minimized and back it emits nothing, since #state has not changed.
   */
  report({ state, width, height }: WindowReport): void {
    this.#minimized = state === 'minimized';
    if (state === 'minimized') return;
    const before = this.#state;
    this.#state = state;
    if ((before === 'maximized') !== (state === 'maximized')) this.#maximized.emit(state === 'maximized');
    if ((before === 'fullscreen') !== (state === 'fullscreen')) this.#fullScreen.emit(state === 'fullscreen');
    if (state !== 'normal') return;
    // Somebody has opened it in the task list, and not by the application.
    if (!this.#options.floating) this.#do((opened) => this.#giveFirstSize(opened));
    this.#keepMinimum(width, height);
  }

  reportFocus(on: boolean): void {
    this.#inFront = on;
  }

  /** The window is gone, or the whole browser. */
  finish(failure: Error | undefined, wasOpen: boolean): void {
    // The end of the window and that of the browser may both be reported; listeners hear of the
    // first alone.
    if (this.#destroyed) return;
    this.#destroyed = true;
    clearTimeout(this.#growing);
    this.page.markDestroyed();
    this.#closed.emit(failure, wasOpen);
  }

  /** The browser knows no smallest size: a window drawn too small grows back when the user lets go. */
  #keepMinimum(width: number, height: number): void {
    // Each new report starts the wait afresh, so the window grows 250 ms after the last one. With
    // a minimum of 800 by 600, a window of 700 by 900 becomes 800 by 900.
    clearTimeout(this.#growing);
    const { minWidth, minHeight } = this.#options;
    if (!this.#sized || (width >= minWidth && height >= minHeight)) return;
    this.#growing = setTimeout(() => {
      this.#do((opened) =>
        this.#update(opened, { width: Math.max(width, minWidth), height: Math.max(height, minHeight) }),
      );
    }, 250);
  }

  /**
   * In the middle of the screen, no larger than it. The browser takes a size only from a window that is shown, and
   * knows nothing of the desktop's title bar above it, without which the window can't be moved or closed.
   */
  async #giveFirstSize({ pipe, windowId }: OpenedWindow): Promise<void> {
    if (this.#sized) return;
    // Set before the first await: show() and report() may both come here while the page is still
    // being asked.
    this.#sized = true;
    const screen =
      '({ left: screen.availLeft, top: screen.availTop, width: screen.availWidth, height: screen.availHeight })';
    const area = (await this.page.evaluate(screen)) as Rect;
    // For 1200 by 800 on an area of 1920 by 1040 at 0, 0, left is 360 and top is 120. On an area
    // only 600 high, the height shrinks to 552 and top is 48, so the window ends at the lower
    // edge.
    const width = Math.min(this.#options.width, area.width);
    const height = Math.min(this.#options.height, area.height - TITLE_BAR);
    const left = area.left + Math.round((area.width - width) / 2);
    const top = area.top + Math.max(TITLE_BAR, Math.round((area.height - height) / 2));
    const bounds = { left, top, width, height };
    await pipe.browser.send('Browser.setWindowBounds', { windowId, bounds });
    this.onPlaced.emit(bounds, area);
  }

  #change(state: WindowState): void {
    this.#do((opened) => this.#update(opened, { state }));
  }

  async #update({ helper, windowId }: OpenedWindow, change: WindowChange): Promise<void> {
    await (await helper()).updateWindow(windowId, change);
  }

  /**
   * An order runs at once up to its first await, and the next doesn't wait for it to finish.
   * Failures are swallowed, so callers never learn of them.
   */
  #do(order: (opened: OpenedWindow) => Promise<void>): void {
    // An order to a window that has gone meanwhile is void.
    const give = (opened: OpenedWindow) => void order(opened).catch(() => {});
    if (this.#destroyed) return;
    if (this.#opened) give(this.#opened);
    else this.#early.push(give);
  }
}
