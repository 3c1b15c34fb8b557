import type { Duplex } from 'node:stream';

export interface ShellOptions {
  /** Named by the desktop, and the name of the user-data folder. */
  name: string;
  version: string;
  /** An installed application: the page has no developer's tools. */
  packaged: boolean;
  /** The switches for tests work (see `createShell`). */
  testable: boolean;
  /** The folder of the shell's own built files: the page's start script and the browser's helper. */
  filesDir: string;
  /** Plain script that runs in every own page before the page's scripts and finds `pageTransport` (src/shell/page.d.ts). */
  bridgeScript: string;
  /** Default: the folder that the system keeps for this user's application data. */
  userDataDir?: string;
  /** The browser's program; default: what the variable `ONDRELLE_BROWSER` names, else the first one known on the PATH. */
  browser?: string;
  /** Given to the browser as they are. */
  browserSwitches?: readonly string[];
}

/** Listeners run at once and `preventDefault` counts only while they run: decide first, do slow work later. */
export interface Preventable {
  preventDefault(): void;
}
export type Off = () => void;

/**
 * The desktop as the host sees it. Addresses of the application's own page always read `app://ondrelle/…` here,
 * whatever the page itself sees.
 */
export interface Shell {
  readonly app: ShellApp;
  readonly scheme: ShellScheme;
  readonly bridge: ShellBridge;
  readonly desktop: ShellDesktop;
  readonly dialogs: ShellDialogs;
  /** How the pages' fields for files are answered. Without an answer, or when it rejects, the browser asks by itself. */
  answerFileFields(answer: FileAnswer): void;
  readonly keyring: ShellKeyring;
  /** For the speech backend, which seals its secrets by itself. */
  readonly backendKey: ShellKey;
  /** Hidden until `show`. Usable at once: what is asked of it waits for the real window. */
  createWindow(options: WindowOptions): ShellWindow;
  windows(): ShellWindow[];
  createTray(image: TrayImage, tooltip: string): ShellTray;
  /** Any window came to the front, for the first time or again. */
  onWindowShown(listener: (window: ShellWindow) => void): Off;
  /** Any window has gone, after its own listeners were told. */
  onWindowClosed(listener: (window: ShellWindow) => void): Off;
  /** Before `launch`. Must be pure and constant: it is asked ahead of time for every permission known. */
  setPermissionPolicy(allows: (request: PermissionRequest) => boolean): void;
}

export interface ShellApp {
  readonly packaged: boolean;
  readonly version: string;
  path(kind: 'userData' | 'logs' | 'temp' | 'home'): string;
  /** Of the user, such as "pt-BR". */
  locale(): string;
  /** First of all. False: another instance runs and now has this command line, and the screen it was given on. */
  acquireInstance(argv: readonly string[]): Promise<boolean>;
  /** Launches that arrive before there is a listener wait for it. */
  onSecondInstance(listener: (argv: string[]) => void): Off;
  /**
   * Starts the desktop side, ahead of the first window that would start it by itself. Resolves as soon as that is under
   * way: the host's other work then runs beside it. It or `ready` rejects with a sentence for the user when there can be
   * no windows.
   */
  launch(): Promise<{ ready: Promise<void> }>;
  onWindowsAllClosed(listener: () => void): Off;
  /** Also raised by SIGINT, SIGTERM and SIGHUP, behind which nobody may be there to answer a question. */
  onQuitRequest(listener: (event: Preventable & { bySignal: boolean }) => void): Off;
  /**
   * Raises the quit request; unless it is held back, closes every window and ends the process. With `last`, which runs right
   * before the end, nobody else starts on the application's folder until then: later launches still come here.
   */
  quit(last?: () => void): void;
  /** Ends the process without asking anyone. */
  exit(code: number): never;
  /** Starts the application again once this process has ended. Default: this process's own command line. */
  relaunch(options?: { args?: string[]; execPath?: string }): void;
  gpu(): Promise<GpuDevice[]>;
  /** Only where the desktop itself shows the menus of the application in front. */
  readonly menuBar?: MenuBar;
}
export interface MenuBar {
  setMenus(menus: readonly AppMenu[]): void;
  setAbout(about: { name: string; version: string }): void;
}
/** Named ones have the entries that the desktop gives every application. */
export type AppMenu = 'file' | 'edit' | 'view' | 'window' | { title: string; items: readonly AppMenuItem[] };
/** The desktop knows what each of them does, and its words. */
export type AppMenuItem = 'about' | 'services' | 'hide' | 'hideOthers' | 'showAll' | 'quit' | 'separator';
export interface GpuDevice {
  vendorId: number;
  deviceId: number;
  driverVersion?: string;
  active: boolean;
}

export interface ShellScheme {
  /** Bodies stream both ways; the request's `signal` fires when the page gives up. */
  handle(handler: (request: Request) => Promise<Response>): void;
  /** Web sockets that the page opens on its own origin. The handler owns the raw socket, the handshake included. */
  handleSocket(handler: (request: SocketRequest, socket: Duplex, head: Buffer) => void): void;
  /** The address under which the page itself knows an `app://ondrelle/…` address; others stay as they are. */
  toPage(url: string): string;
}
export interface SocketRequest {
  url: string;
  /** As received, names in lower case. */
  headers: Record<string, string | string[] | undefined>;
}

export interface Caller {
  readonly page: ShellPage;
  readonly window: ShellWindow;
  /** Facts of the browser, not claims of the page. */
  readonly frame: { readonly id: string; readonly main: boolean; readonly url: string };
}
/** Arguments and results: JSON values, undefined, Uint8Array and ArrayBuffer at any depth. */
export interface ShellBridge {
  /** What the handler throws reaches the page as an error with the same message, and the same reason if it has one. */
  handle(channel: string, handler: (caller: Caller, ...args: unknown[]) => unknown): Off;
  /** What the listener throws is logged. */
  on(channel: string, listener: (caller: Caller, ...args: unknown[]) => void): Off;
}

export interface WindowOptions {
  width: number;
  height: number;
  minWidth: number;
  minHeight: number;
  /** Painted until the page paints; "#rrggbb". */
  backgroundColor: string;
  /**
   * Without a frame, of fixed size, above all other windows and in no task list. It appears by `showInactive` alone, and
   * other windows keep the keyboard.
   */
  floating?: boolean;
  /** Nobody sees it open: it is in the task list, until somebody shows it. */
  minimized?: boolean;
}
export interface Rect {
  x: number;
  y: number;
  width: number;
  height: number;
}
/** Where the left upper corner goes, on the screen where the pointer is. */
export type Place = (workArea: Rect) => { x: number; y: number };
export interface ShellWindow {
  readonly id: number;
  readonly page: ShellPage;
  destroyed(): boolean;
  /** Brings the window forward, out of the minimized state too. */
  show(): void;
  /** Of a floating window. */
  showInactive(place: Place): void;
  hide(): void;
  minimize(): void;
  maximize(): void;
  unmaximize(): void;
  minimized(): boolean;
  maximized(): boolean;
  fullScreen(): boolean;
  /** The keyboard goes to it; of a window that has gone, whether it did. */
  inFront(): boolean;
  /** As the user's close button: raises `onCloseRequested`. */
  close(): void;
  destroy(): void;
  /** Once: the page has loaded and can be shown without a flash. */
  onReadyToShow(listener: () => void): Off;
  onMaximized(listener: (on: boolean) => void): Off;
  onFullScreen(listener: (on: boolean) => void): Off;
  onCloseRequested(listener: (event: Preventable) => void): Off;
  /** With a failure the window could never be opened, or, where it was open, its browser has broken down. */
  onClosed(listener: (failure?: Error, wasOpen?: boolean) => void): Off;
  /** One at a time. `allows` decides over every address that the view would go to. */
  addView(allows: (url: string) => boolean): ShellView;
}

export interface ShellPage {
  readonly id: number;
  destroyed(): boolean;
  url(): string;
  loading(): boolean;
  /** Rejects when the address cannot be loaded. */
  load(url: string): Promise<void>;
  reload(): void;
  /** The script's value, awaited when it is a promise; JSON values only. */
  evaluate(script: string): Promise<unknown>;
  /** To the page's own bridge; dropped when nobody listens there. */
  send(channel: string, ...payload: unknown[]): void;
  clearCache(): Promise<void>;
  openDevTools(): void;
  onLoaded(listener: () => void): Off;
  onNavigationStart(listener: (event: { url: string; mainFrame: boolean; sameDocument: boolean }) => void): Off;
  /** The main frame shows another document. */
  onNavigated(listener: (event: { url: string }) => void): Off;
  /** A navigation of the main frame that the page itself starts, redirects included. */
  onWillNavigate(listener: (event: Preventable & { url: string }) => void): Off;
  /** The page's process ended. */
  onGone(listener: (reason: string) => void): Off;
  /** New windows are always refused; the address asked for is reported. */
  onOpenWindow(listener: (url: string) => void): Off;
}

export interface ViewState {
  url: string;
  title: string;
  loading: boolean;
  canGoBack: boolean;
  canGoForward: boolean;
  /** Empty while nothing is wrong. */
  error: string;
}
/**
 * A website over a part of a window. It gets no permission, can't reach the application, and leaves nothing behind. A
 * window that it wants to open takes its own place.
 */
export interface ShellView {
  state(): ViewState;
  load(url: string): void;
  back(): void;
  forward(): void;
  reload(): void;
  stop(): void;
  /** In pixels of the window's page. What lies outside is cut off; an empty rectangle hides the view. */
  setBounds(bounds: Rect): void;
  onChange(listener: (state: ViewState) => void): Off;
  /** The key was pressed in the view. */
  onEscape(listener: () => void): Off;
  dispose(): Promise<void>;
}

/**
 * The path of a PNG file. On macOS it is a template image of 36 pixels, and drawn 18 points high: once as it is, for sharp
 * screens, and once at half its size.
 */
export type TrayImage = string;
export type TrayItem = { separator: true } | { label: string; enabled?: boolean; click: () => void };
/** An icon beside the clock. Where the desktop has no place for it, all of this does nothing. */
export interface ShellTray {
  setImage(image: TrayImage): void;
  setMenu(items: TrayItem[]): void;
  onClick(listener: () => void): Off;
  /** The menu is about to open, or the pointer rests on the icon. */
  onApproach(listener: () => void): Off;
  destroy(): void;
}

export interface PermissionRequest {
  /** Web names: media, clipboard-read, clipboard-sanitized-write, fullscreen, notifications, geolocation … */
  permission: string;
  url: string;
  media?: ('audio' | 'video')[];
  mainFrame: boolean;
}

/** A field in a page that somebody has just pressed to choose files. */
export interface FileField {
  /** Its name for people; it may have none. */
  label: string;
  /** As the page has written it: endings with their dot and media types, between commas. */
  accept: string;
  multiple: boolean;
}
/** The paths chosen; none when the dialog was cancelled. */
export type FileAnswer = (window: ShellWindow, field: FileField) => Promise<string[]>;

/** A cancelled dialog answers null. */
export interface ShellDialogs {
  open(
    owner: ShellWindow | null,
    options: { pick: 'file' | 'directory'; title?: string; start?: string; filters?: FileFilter[] },
  ): Promise<string | null>;
  /** A cancelled dialog gives none. */
  openFiles(
    owner: ShellWindow | null,
    options: { multiple: boolean; title?: string; start?: string; filters?: FileFilter[] },
  ): Promise<string[]>;
  /** `start`: the suggested path. The user has agreed to replace a file that exists. */
  save(
    owner: ShellWindow | null,
    options: { title?: string; start?: string; filters?: FileFilter[] },
  ): Promise<string | null>;
  /** Index of the button; closing the dialog gives `cancel`. */
  ask(owner: ShellWindow | null, options: Question): Promise<number>;
}
export interface Question {
  title: string;
  message: string;
  detail?: string;
  buttons: string[];
  preset: number;
  cancel: number;
}
export interface FileFilter {
  name: string;
  /** Without the dot. */
  extensions: string[];
}

/** The desktop's own place for secrets. It may ask the person for a password, so it is used only when there is a need. */
export interface ShellKeyring {
  available(): Promise<boolean>;
  /** What comes back can lie in any file: only this user of this desktop can read it. */
  seal(text: string): Promise<string>;
  unseal(sealed: string): Promise<string>;
  /** Nobody can read any more what was sealed until now. */
  forget(): Promise<void>;
}

/** A key that lies in the desktop's keyring. All of it rejects where there is none, or where it stays locked. */
export interface ShellKey {
  find(): Promise<string | undefined>;
  findOrMake(): Promise<string>;
  /** Nobody can open any more what it has sealed. */
  forget(): Promise<void>;
}

export interface ShellDesktop {
  /** This and the next two reject when nothing opens it. */
  openUrl(url: string): Promise<void>;
  openPath(path: string): Promise<void>;
  showInFolder(path: string): Promise<void>;
  microphone(): 'granted' | 'denied' | 'not-determined' | 'unknown';
  /** Only where the system keeps the application in a sandbox. */
  readonly scopedAccess?: ScopedAccess;
}
/** In a sandbox, what the user picked may be touched only while access through its bookmark is held. */
export interface ScopedAccess {
  /** Of a path that the user has just picked in a dialog. */
  bookmarkOf(path: string): string | undefined;
  begin(bookmark: string): Off;
}
