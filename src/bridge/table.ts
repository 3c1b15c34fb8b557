/**
 * The whole surface between page and host: every member of `window.ondrelle`, bound to one fixed channel.
 * The page's object, the host's registration and the tests' double are all made from this one table.
 */
import type {
  BackendConnection,
  BackendSocketPath,
  BackendStatus,
  CrashRecord,
  HostSnapshot,
  RemoteInput,
  RemoteProbe,
  RuntimeRegion,
  SetupConnectionResult,
} from '#shared/wire/backend.ts';
import type {
  Authorization,
  DocumentInput,
  PermissionsState,
  SaveAudioRequest,
  SaveDataRequest,
  SaveResult,
} from '#shared/wire/files.ts';
import type { TerminalCommandStatus } from '#shared/wire/terminal.ts';

/** A promise of the host's answer; a host error rejects it with the host's message. */
export interface RequestMember<Args extends unknown[], Result> {
  kind: 'request';
  channel: string;
  types?: { args: Args; result: Result };
}
/** One-way, no answer. */
export interface MessageMember<Args extends unknown[]> {
  kind: 'message';
  channel: string;
  types?: { args: Args };
}
/** Pushes of the host; the page's function gets the payload alone. */
export interface SubscriptionMember<Payload extends unknown[]> {
  kind: 'subscription';
  channel: string;
  types?: { payload: Payload };
}
/** A constant, fixed when the bridge is made. */
export interface ValueMember<Value> {
  kind: 'value';
  constant: 'version' | 'platform' | 'dev';
  types?: { value: Value };
}

const request = <Args extends unknown[], Result>(channel: string): RequestMember<Args, Result> => ({
  kind: 'request',
  channel,
});
const message = <Args extends unknown[]>(channel: string): MessageMember<Args> => ({ kind: 'message', channel });
const subscription = <Payload extends unknown[]>(channel: string): SubscriptionMember<Payload> => ({
  kind: 'subscription',
  channel,
});
const value = <Value>(constant: ValueMember<Value>['constant']): ValueMember<Value> => ({ kind: 'value', constant });

/** Records of services that describe them more closely once they are built. */
type Fields = Record<string, unknown>;

export const bridgeTable = {
  backend: {
    getStatus: request<[], BackendStatus>('backend:getStatus'),
    acknowledgeCrash: request<[], CrashRecord | undefined>('backend:acknowledgeCrash'),
    onStatus: subscription<[BackendStatus]>('backend:status'),
    setupRuntime: request<[], void>('backend:setupRuntime'),
    cleanSetupRuntime: request<[], void>('backend:cleanSetupRuntime'),
    setupRuntimeOnCpu: request<[], void>('backend:setupRuntimeOnCpu'),
    setRuntimeRegion: request<[region: RuntimeRegion], unknown>('backend:setRuntimeRegion'),
    chooseRuntimeLocation: request<[title?: string], { path: string; custom: boolean } | null>(
      'backend:chooseRuntimeLocation',
    ),
    useDefaultRuntimeLocation: request<[], { path: string; custom: boolean }>('backend:useDefaultRuntimeLocation'),
    getPythonRuntime: request<[], Fields>('backend:getPythonRuntime'),
    choosePythonRuntime: request<[title?: string], Fields>('backend:choosePythonRuntime'),
    confirmPythonRuntime: request<[token: string], Fields>('backend:confirmPythonRuntime'),
    planPythonRepair: request<[token: string], Fields>('backend:planPythonRepair'),
    installPythonRepair: request<[confirmation: Fields], Fields>('backend:installPythonRepair'),
    onPythonRepairProgress: subscription<[Fields]>('backend:pythonRepairProgress'),
    useManagedPython: request<[], { ok: true }>('backend:useManagedPython'),
    discoverPythonRuntimes: request<[], Fields>('backend:discoverPythonRuntimes'),
    useDiscoveredPythonRuntime: request<[path: string], Fields>('backend:useDiscoveredPythonRuntime'),
    restart: request<[], void>('backend:restart'),
    restartOnCpu: request<[], void>('backend:restartOnCpu'),
    getConnection: request<[], BackendConnection>('backend:getConnection'),
    getHostSnapshot: request<[], HostSnapshot>('backend:getHostSnapshot'),
    getSetupDiagnostics: request<[], string>('backend:getSetupDiagnostics'),
    checkSetupConnection: request<[], SetupConnectionResult>('backend:checkSetupConnection'),
    testRemote: request<[input: RemoteInput], RemoteProbe>('backend:testRemote'),
    useRemote: request<[input: RemoteInput], RemoteProbe>('backend:useRemote'),
    useLocal: request<[], BackendConnection>('backend:useLocal'),
    websocketUrl: request<[path: BackendSocketPath], string>('backend:websocketUrl'),
  },
  files: {
    authorizeMediaTool: request<[kind: string], Authorization | null>('files:authorizeMediaTool'),
    authorizeModelsDirectory: request<[reset?: boolean], Authorization | null>('files:authorizeModelsDirectory'),
    chooseEngineModelDirectory: request<[engine: string], Authorization | null>('files:chooseEngineModelDirectory'),
    extractScript: request<[input: DocumentInput], string>('files:extractScript'),
    saveAudio: request<[save: SaveAudioRequest], SaveResult>('files:saveAudio'),
    saveData: request<[save: SaveDataRequest], SaveResult>('files:saveData'),
    revealPath: request<[path: string], void>('files:revealPath'),
    openExternal: request<[target: string], void>('files:openExternal'),
  },
  maintenance: {
    scanReset: request<[], Fields>('maintenance:scanReset'),
    purgeReset: request<[scopes: string[]], Fields>('maintenance:purgeReset'),
    chooseDataDirectory: request<[], Fields | null>('maintenance:chooseDataDirectory'),
    relocateDataDirectory: request<[authorization: unknown], Fields>('maintenance:relocateDataDirectory'),
    onRelocationProgress: subscription<[stage: string]>('maintenance:relocationProgress'),
    scanUninstall: request<[], Fields>('maintenance:scanUninstall'),
    purgeUninstall: request<[includeModels: boolean], void>('maintenance:purgeUninstall'),
  },
  permissions: {
    getState: request<[], PermissionsState>('permissions:getState'),
    openSettings: request<[kind: 'microphone' | 'accessibility'], boolean>('permissions:openSettings'),
  },
  window: {
    minimize: message<[]>('window:minimize'),
    toggleMaximize: message<[]>('window:toggleMaximize'),
    close: message<[]>('window:close'),
    onMaximizedChange: subscription<[maximized: boolean]>('window:maximized'),
    isMaximized: request<[], boolean>('window:isMaximized'),
  },
  app: {
    version: value<string>('version'),
    platform: value<string>('platform'),
    isDev: value<boolean>('dev'),
    onNavigate: subscription<[path: string]>('app:navigate'),
    isFullScreen: request<[], boolean>('app:isFullScreen'),
    onFullScreen: subscription<[fullScreen: boolean]>('app:fullScreen'),
    /** The page's function is waited for and then acknowledged; the payload (a token) never reaches the page. */
    onPersistenceFlush: subscription<[]>('app:flush-persistence'),
  },
  terminal: {
    status: request<[], TerminalCommandStatus>('terminal:status'),
    addToPath: request<[], TerminalCommandStatus>('terminal:addToPath'),
  },
  capture: {
    phase: request<[session: number, phase: string], void>('capture:phase'),
    getShortcut: request<[], Fields>('capture:getShortcut'),
    onShortcutPressed: subscription<[shortcut: string]>('capture:shortcutPressed'),
    setShortcut: request<[shortcut: string], Fields>('capture:setShortcut'),
    syncPreferences: request<[preferences: { enabled: boolean; mode: 'hold' | 'toggle' }], unknown>(
      'capture:syncPreferences',
    ),
    ready: request<[], void>('capture:ready'),
    accept: request<[session: number], unknown>('capture:accept'),
    deliver: request<[session: number, sequence: number, text: string], unknown>('capture:deliver'),
    finish: request<[session: number], unknown>('capture:finish'),
    cancel: request<[session: number | null], unknown>('capture:cancel'),
    stop: request<[], unknown>('capture:stop'),
    labels: request<[labels: { show: string; start: string; stop: string; settings: string; exit: string }], void>(
      'capture:labels',
    ),
    onEvent: subscription<[Fields]>('capture:event'),
  },
  watch: {
    pick: request<[], Fields | null>('watch:pick'),
    scan: request<[token: string], Fields>('watch:scan'),
    enqueue: request<[upload: Fields], void>('watch:enqueue'),
    stop: request<[token: string], void>('watch:stop'),
  },
  browser: {
    open: request<[address: string], void>('browser:open'),
    close: request<[], void>('browser:close'),
    state: request<[], Fields | null>('browser:state'),
    navigate: request<[address: string], void>('browser:navigate'),
    command: request<[command: 'back' | 'forward' | 'reload' | 'stop'], void>('browser:command'),
    bounds: request<[rectangle: { x: number; y: number; width: number; height: number }], void>('browser:bounds'),
    installed: request<[], Fields[]>('browser:installed'),
    openExternal: request<[browser: string], void>('browser:openExternal'),
    onState: subscription<[Fields | null]>('browser:stateChanged'),
  },
  repair: {
    list: request<[options?: { refresh?: boolean }], Fields[]>('repair:list'),
    getState: request<[], Fields>('repair:getState'),
    chooseWorkspace: request<[], Fields>('repair:chooseWorkspace'),
    start: request<[request: Fields], Fields>('repair:start'),
    stop: request<[], Fields>('repair:stop'),
    translate: request<[request: Fields], Fields>('repair:translate'),
    stopTranslation: request<[], void>('repair:stopTranslation'),
    onTranslationEvent: subscription<[Fields]>('repair:translationEvent'),
    onEvent: subscription<[Fields]>('repair:event'),
  },
  updates: {
    getState: request<[], Fields>('updates:getState'),
    check: request<[], unknown>('updates:check'),
    download: request<[], unknown>('updates:download'),
    dismiss: request<[], Fields>('updates:dismiss'),
    setChannel: request<[channel: 'stable' | 'beta'], Fields>('updates:setChannel'),
    setAutoDownload: request<[on: boolean], Fields>('updates:setAutoDownload'),
    later: request<[], Fields>('updates:later'),
    install: request<[], void>('updates:install'),
    listReleases: request<[], Fields[]>('updates:listReleases'),
    onState: subscription<[Fields]>('updates:state'),
  },
  account: {
    get: request<[], Fields>('account:get'),
    refresh: request<[], Fields>('account:refresh'),
    signIn: request<[options?: Fields], void>('account:signIn'),
    cancelSignIn: request<[], void>('account:cancelSignIn'),
    signOut: request<[], void>('account:signOut'),
    setSwitches: request<[patch: Fields], Fields>('account:setSwitches'),
    updateProfile: request<[patch: Fields], unknown>('account:updateProfile'),
    onState: subscription<[Fields]>('account:state'),
  },
} as const;

export type BridgeTable = typeof bridgeTable;
export type BridgeGroup = keyof BridgeTable;

type AnyMember =
  | RequestMember<unknown[], unknown>
  | MessageMember<unknown[]>
  | SubscriptionMember<unknown[]>
  | ValueMember<unknown>;

/** The table as a plain list. */
export const bridgeMembers = Object.entries(bridgeTable).flatMap(([group, members]) =>
  Object.entries(members as Record<string, AnyMember>).map(([name, member]) => ({
    group: group as BridgeGroup,
    name,
    member,
  })),
);

/** Tells the host that the page has saved what it holds; carries the token of the request. */
export const PERSISTENCE_FLUSHED = 'app:persistence-flushed';

export type Off = () => void;

/** What a member of the table is in the page. */
export type PageMember<M> =
  M extends RequestMember<infer Args, infer Result>
    ? (...args: Args) => Promise<Result>
    : M extends MessageMember<infer Args>
      ? (...args: Args) => void
      : M extends SubscriptionMember<infer Payload>
        ? (listener: (...payload: Payload) => void | Promise<void>) => Off
        : M extends ValueMember<infer Value>
          ? Value
          : never;

/** The object `ondrelle` as the page sees it. */
export type OndrelleBridge = {
  readonly [Group in BridgeGroup]: {
    readonly [Name in keyof BridgeTable[Group]]: PageMember<BridgeTable[Group][Name]>;
  };
};
