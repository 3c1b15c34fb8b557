export interface Rect {
  x: number;
  y: number;
  width: number;
  height: number;
}
/** Both adapters call listeners synchronously and look at `prevented` right after: decide at once, do slow work later. */
export interface Preventable {
  preventDefault(): void;
}
export type Off = () => void;

export interface Shell {
  readonly app: ShellApp;
  readonly scheme: ShellScheme;
  readonly bridge: ShellBridge;
  readonly desktop: ShellDesktop;
  readonly dialogs: ShellDialogs;
  readonly secrets: ShellSecrets;
  createWindow(options: WindowOptions): ShellWindow;
  windows(): ShellWindow[];
  createTray(image: TrayImage, tooltip: string): ShellTray;
  /** Must be pure and constant: an adapter may ask it ahead of time for every permission it knows. */
  setPermissionPolicy(allows: (request: PermissionRequest) => boolean): void;
}

export interface ShellApp {
  readonly packaged: boolean;
  readonly version: string;
  readonly resourcesPath: string;
  path(kind: 'userData' | 'logs' | 'temp' | 'home'): string;
  locale(): string;
  setName(name: string): void;
  setUserModelId(id: string): void;
  /** false: another instance runs and now has this command line. */
  acquireInstance(argv: readonly string[]): Promise<boolean>;
  onSecondInstance(listener: (argv: string[]) => void): Off;
  whenReady(): Promise<void>;
  onWindowsAllClosed(listener: () => void): Off;
  onQuitRequest(listener: (event: Preventable) => void): Off;
  onActivate(listener: () => void): Off;
  /** Raises the quit request, then closes every window and ends the process. */
  quit(): void;
  exit(code: number): void;
  /** Started once this process has ended. */
  relaunch(options?: { args?: string[]; execPath?: string }): void;
  setDock(options: { visible?: boolean; icon?: string }): void;
  setApplicationMenu(about: { name: string; version: string }): void;
  gpu(): Promise<{ vendorId: number; deviceId: number; driverVersion?: string; active: boolean }[]>;
}

export interface ShellScheme {
  /** Before `whenReady`. */
  register(): void;
  /** Request addresses always read app://ondrelle/..., whatever the page's real origin is. Bodies stream both ways; `signal` fires when the page gives up. */
  handle(handler: (request: Request) => Promise<Response>): void;
  /** The address the page sees for an app://ondrelle/... address, and back. */
  toPage(url: string): string;
  fromPage(url: string): string;
  /** HTTP client of the shell: no own scheme, no time-out while headers or body are awaited. */
  fetch(url: string, init?: RequestInit): Promise<Response>;
}

export interface Caller {
  readonly page: ShellPage;
  readonly window: ShellWindow | null;
  readonly frame: { readonly id: number; readonly main: boolean; readonly url: string };
}
/** Arguments and results: JSON values, undefined, Uint8Array and ArrayBuffer at any depth. */
export interface ShellBridge {
  handle(channel: string, handler: (caller: Caller, ...args: unknown[]) => unknown): Off;
  on(channel: string, listener: (caller: Caller, ...args: unknown[]) => void): Off;
}
/** What the bridge script gets in the page, before any page script. */
export interface PageTransport {
  invoke(channel: string, ...args: unknown[]): Promise<unknown>;
  send(channel: string, ...args: unknown[]): void;
  on(channel: string, listener: (...payload: unknown[]) => void): Off;
  expose(name: string, value: object): void;
  readonly constants: { version: string; platform: string; dev: boolean };
}

export interface WindowOptions {
  width: number;
  height: number;
  minWidth?: number;
  minHeight?: number;
  backgroundColor: string;
  icon?: string;
  /** system: frame of the desktop; overlay: page draws the bar, native buttons lie over it where the adapter can; none: no frame. */
  frame: 'system' | 'overlay' | 'none';
  overlay?: { trafficLights?: { x: number; y: number }; color?: string; symbolColor?: string; height?: number };
  resizable?: boolean;
  alwaysOnTop?: boolean;
  skipTaskbar?: boolean;
  /** Timers, sockets and audio keep full speed while hidden or unfocused. */
  keepRunning?: boolean;
}
export interface ShellWindow {
  readonly id: number;
  readonly page: ShellPage;
  readonly frame: WindowOptions['frame'];
  destroyed(): boolean;
  show(): void;
  showInactive(): void;
  hide(): void;
  focus(): void;
  minimize(): void;
  restore(): void;
  maximize(): void;
  unmaximize(): void;
  minimized(): boolean;
  maximized(): boolean;
  fullScreen(): boolean;
  setBounds(bounds: Rect): void;
  contentSize(): { width: number; height: number };
  /** Raises closeRequested. */
  close(): void;
  destroy(): void;
  onReadyToShow(listener: () => void): Off;
  onMaximized(listener: (on: boolean) => void): Off;
  onFullScreen(listener: (on: boolean) => void): Off;
  onResized(listener: () => void): Off;
  onCloseRequested(listener: (event: Preventable) => void): Off;
  onClosed(listener: () => void): Off;
  addView(): ShellView;
}

export interface NavigationEvents {
  onStartLoading(listener: () => void): Off;
  onStopLoading(listener: () => void): Off;
  onNavigationStart(listener: (e: { url: string; mainFrame: boolean; sameDocument: boolean }) => void): Off;
  onNavigated(listener: (e: { url: string; sameDocument: boolean }) => void): Off;
  /** Navigations and redirects that the content itself starts. */
  onWillNavigate(listener: (e: Preventable & { url: string }) => void): Off;
  onLoadFailed(listener: (e: { url: string; code: number; text: string }) => void): Off;
  onGone(listener: (reason: string) => void): Off;
  /** New windows are always refused; the address asked for is reported. */
  onOpenWindow(listener: (url: string) => void): Off;
}
export interface ShellPage extends NavigationEvents {
  readonly id: number;
  destroyed(): boolean;
  url(): string;
  loading(): boolean;
  load(url: string): Promise<void>;
  reload(): void;
  evaluate(script: string): Promise<unknown>;
  send(channel: string, ...payload: unknown[]): void;
  zoom(): number;
  clearCache(): Promise<void>;
  openDevTools(): void;
}
/** A web view over a part of the window, in a private profile that dies with it. */
export interface ShellView extends NavigationEvents {
  state(): { url: string; title: string; loading: boolean; canGoBack: boolean; canGoForward: boolean };
  load(url: string): Promise<void>;
  back(): void;
  forward(): void;
  reload(): void;
  stop(): void;
  /** Window content pixels; an empty rectangle hides the view. */
  setBounds(bounds: Rect): void;
  onTitle(listener: (title: string) => void): Off;
  onKeyDown(listener: (e: Preventable & { key: string }) => void): Off;
  dispose(): Promise<void>;
}

export interface PermissionRequest {
  /** Web names: media, clipboard-read, clipboard-sanitized-write, fullscreen, notifications, geolocation ... */
  permission: string;
  url: string;
  media?: ('audio' | 'video')[];
  mainFrame: boolean;
}

export type TrayImage = { path: string; template?: boolean };
export type TrayItem = { separator: true } | { label: string; enabled?: boolean; click: () => void };
export interface ShellTray {
  setImage(image: TrayImage): void;
  setMenu(items: TrayItem[]): void;
  onClick(listener: () => void): Off;
  /** Pointer enters the icon, or the menu is about to open. */
  onApproach(listener: () => void): Off;
  destroy(): void;
}

export interface ShellDialogs {
  open(
    owner: ShellWindow | null,
    options: {
      pick: 'file' | 'directory';
      title?: string;
      start?: string;
      createDirectory?: boolean;
      filters?: FileFilter[];
      bookmarks?: boolean;
    },
  ): Promise<{ paths: string[]; bookmarks?: string[] } | null>;
  save(
    owner: ShellWindow | null,
    options: { title?: string; start?: string; filters?: FileFilter[]; bookmarks?: boolean },
  ): Promise<{ path: string; bookmark?: string } | null>;
  /** Index of the button; closing the dialog gives `cancel`. */
  ask(
    owner: ShellWindow | null,
    options: { title: string; message: string; detail?: string; buttons: string[]; preset: number; cancel: number },
  ): Promise<number>;
}
export interface FileFilter {
  name: string;
  extensions: string[];
}

export interface ShellSecrets {
  /** Asks the keyring, may prompt. false: nothing may be written to disk. */
  persistent(): Promise<boolean>;
  seal(text: string): Promise<Uint8Array>;
  unseal(sealed: Uint8Array): Promise<string>;
}

export interface ShellDesktop {
  openUrl(url: string): Promise<void>;
  /** Empty text: opened; otherwise the system's failure text. */
  openPath(path: string): Promise<string>;
  showInFolder(path: string): void;
  workAreaAtPointer(): Rect;
  microphone(): 'granted' | 'denied' | 'not-determined' | 'unknown';
  accessibilityTrusted(): boolean;
  startScopedAccess(bookmark: string): Off;
}
