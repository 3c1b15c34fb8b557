/**
 * The whole surface between page and host: every member of `window.ondrelle`, bound to one fixed channel.
 * The page's object, the host's registration and the tests' double are all made from this one table.
 */
import * as v from 'valibot';
import type { AccountState } from '#shared/wire/account.ts';
import type {
  AgentAvailability,
  AgentCall,
  DubTranslation,
  DubTranslationEvent,
  RepairAgentEvent,
  RepairRunState,
} from '#shared/wire/agents.ts';
import type {
  BackendConnection,
  BackendStatus,
  CrashRecord,
  HostSnapshot,
  RemoteProbe,
  RuntimeRegion,
  SetupConnectionResult,
} from '#shared/wire/backend.ts';
import type {
  CaptureEvent,
  CaptureRefusal,
  InstalledBrowser,
  ShortcutState,
  SiteBrowserState,
  WatchEntry,
  WatchSelection,
} from '#shared/wire/desktop.ts';
import type { Authorization, BookCopy, PermissionsState, SaveResult } from '#shared/wire/files.ts';
import type {
  OtherLibrary,
  RelocationPlan,
  RelocationResult,
  RelocationStage,
  ResetReport,
  ResetScopeEntry,
  UninstallTarget,
} from '#shared/wire/maintenance.ts';
import type {
  PythonDiscovery,
  PythonRepairOutput,
  PythonRepairResult,
  PythonRuntimeCheck,
  PythonRuntimeChoice,
  PythonRuntimeState,
} from '#shared/wire/python-runtime.ts';
import type { TerminalCommandStatus } from '#shared/wire/terminal.ts';
import type { DesktopRelease, UpdateState } from '#shared/wire/updates.ts';
import * as input from './inputs.ts';

export type {
  DocumentInput,
  DubTranslationRequest,
  RemoteInput,
  RepairStartRequest,
  SaveAudioRequest,
  SaveDataRequest,
  WatchEnqueueRequest,
} from './inputs.ts';

/** A promise of the host's answer; a host error rejects it with the host's message, and its reason if the page knows it. */
export interface RequestMember<Args extends unknown[], Result> {
  /**
   * makeBridge branches on this word: 'request' becomes a function that calls transport.invoke and
   * hands back what it returns. The arguments go on in the order given; makeBridge does not look
   * at takes.
   */
  kind: 'request';
  channel: string;
  /** What fits as the arguments, in their order. */
  takes: readonly v.GenericSchema[];
  /**
   * Exists for the compiler alone: request() leaves it unset, so reading it at run time gives
   * undefined. It keeps Args and Result part of the shape; without it, members with different
   * answers would be interchangeable types.
   */
  types?: { args: Args; result: Result };
}
/** One-way, no answer. */
export interface MessageMember<Args extends unknown[]> {
  /**
   * Leads to transport.send, and the page's type shows void. A page that must know an outcome
   * needs a request instead: window.close is a message, window.isMaximized a request.
   */
  kind: 'message';
  channel: string;
  /**
   * Left unset, like the types of a request. Args is [] for what message() makes, so a message
   * with arguments would need a wider helper, and there is no takes list here to describe them.
   */
  types?: { args: Args };
}
/** Pushes of the host; the page's function gets the payload alone. */
export interface SubscriptionMember<Payload extends unknown[]> {
  /**
   * Leads to transport.on. The listener is wrapped so that it gets just the payload, and what
   * transport.on returns becomes the page's way to stop listening.
   */
  kind: 'subscription';
  /**
   * A channel may have more than one listener: makeBridge itself listens on
   * 'app:flush-persistence' and 'app:navigate' from the start, before the page can subscribe to
   * either.
   */
  channel: string;
  /**
   * A tuple of what one push carries. Its labels become the listener's parameter names, and an
   * optional entry an optional parameter: onRelocationProgress hands over a stage and perhaps a
   * share. It is a type only, so the bridge does not compare pushes with it.
   */
  types?: { payload: Payload };
}
/** A constant, fixed when the bridge is made. */
export interface ValueMember<Value> {
  /**
   * The one kind that makes no function: makeBridge copies the value from transport.constants at
   * once, so a string or boolean replaced there later does not reach the page.
   */
  kind: 'value';
  /**
   * The key to look up in transport.constants, which need not be the member's own name: app.isDev
   * reads 'dev'. A new constant has to be listed here and supplied by the transport, or the member
   * is undefined.
   */
  constant: 'version' | 'platform' | 'dev' | 'accountNames';
  types?: { value: Value };
}

/** Arguments that may be missing stand last. */
type Arguments<Inputs> = Inputs extends readonly [infer First extends v.GenericSchema, ...infer Rest]
  ? undefined extends v.InferOutput<First>
    ? [argument?: v.InferOutput<First>, ...more: Arguments<Rest>]
    : [argument: v.InferOutput<First>, ...more: Arguments<Rest>]
  : [];
/**
 * Carries a type through an ordinary argument, so that request() can learn Result from its third
 * one. The field is optional because gives() makes an empty object and no answer is ever put in
 * it.
 */
interface Gives<Result> {
  result?: Result;
}
/**
 * TypeScript infers all type arguments of a call or none: naming Result in request<...>() would
 * oblige the caller to spell out Inputs as well. With gives<RuntimeRegion>() as a value, Result is
 * read from it and Inputs from the array beside it.
 */
const gives = <Result>(): Gives<Result> => ({});

/**
 * The const type parameter keeps the array a tuple, so Arguments can walk it from the front. For
 * capture.phase it meets captureSession, capturePhase and captureIssue, and since only the last
 * may be undefined, the page gets a function with two required arguments and one optional. _gives
 * is unused at run time. takes stays on the member as the run-time form of the same list, so the
 * types and the schemas cannot drift apart.
 */
const request = <const Inputs extends readonly v.GenericSchema[], Result>(
  channel: string,
  takes: Inputs,
  _gives: Gives<Result>,
): RequestMember<Arguments<Inputs>, Result> => ({ kind: 'request', channel, takes });
/**
 * Takes no schemas, so what it makes is typed as a function without arguments.
 */
const message = (channel: string): MessageMember<[]> => ({ kind: 'message', channel });
/**
 * Payload cannot be inferred from the channel, so the caller has to name it. Left out, it would
 * fall back to unknown[] and the listener's parameters would lose their types.
 */
const subscription = <Payload extends unknown[]>(channel: string): SubscriptionMember<Payload> => ({
  kind: 'subscription',
  channel,
});
/**
 * The type argument is the caller's word: nothing links value<boolean>('dev') to what
 * transport.constants holds under 'dev', so both must change together. A misspelt constant, by
 * contrast, fails to compile.
 */
const value = <Value>(constant: ValueMember<Value>['constant']): ValueMember<Value> => ({ kind: 'value', constant });

/**
 * Group and name give the page's path to a member: window.ondrelle.updates.setChannel('beta') goes
 * out on 'updates:setChannel'. The channel can't be worked out from the name, though:
 * backend.onStatus listens on 'backend:status' and account.signIn uses 'account:sign-in', so read
 * it from here. Two members are more than their entries: makeBridge replaces
 * app.onPersistenceFlush and app.onNavigate with functions of its own and finds them by name, so a
 * renaming must be carried over there. `as const` binds the compiler only and freezes nothing.
 */
export const bridgeTable = {
  backend: {
    getStatus: request('backend:getStatus', [], gives<BackendStatus>()),
    acknowledgeCrash: request('backend:acknowledgeCrash', [], gives<CrashRecord | undefined>()),
    onStatus: subscription<[BackendStatus]>('backend:status'),
    setupRuntime: request('backend:setupRuntime', [], gives<void>()),
    cleanSetupRuntime: request('backend:cleanSetupRuntime', [], gives<void>()),
    setupRuntimeOnCpu: request('backend:setupRuntimeOnCpu', [], gives<void>()),
    setRuntimeRegion: request('backend:setRuntimeRegion', [input.runtimeRegion], gives<RuntimeRegion>()),
    chooseRuntimeLocation: request(
      'backend:chooseRuntimeLocation',
      [input.dialogTitle],
      gives<{ path: string; custom: boolean } | null>(),
    ),
    useDefaultRuntimeLocation: request(
      'backend:useDefaultRuntimeLocation',
      [],
      gives<{ path: string; custom: boolean }>(),
    ),
    getPythonRuntime: request('backend:getPythonRuntime', [], gives<PythonRuntimeState>()),
    choosePythonRuntime: request('backend:choosePythonRuntime', [input.dialogTitle], gives<PythonRuntimeChoice>()),
    confirmPythonRuntime: request(
      'backend:confirmPythonRuntime',
      [input.pythonConfirmation],
      gives<PythonRuntimeCheck>(),
    ),
    planPythonRepair: request(
      'backend:planPythonRepair',
      [input.pythonSelection],
      gives<PythonRuntimeCheck & { repairToken?: string }>(),
    ),
    installPythonRepair: request('backend:installPythonRepair', [input.pythonRepair], gives<PythonRepairResult>()),
    onPythonRepairProgress: subscription<[PythonRepairOutput]>('backend:pythonRepairProgress'),
    useManagedPython: request('backend:useManagedPython', [], gives<{ ok: true }>()),
    discoverPythonRuntimes: request('backend:discoverPythonRuntimes', [], gives<PythonDiscovery>()),
    useDiscoveredPythonRuntime: request(
      'backend:useDiscoveredPythonRuntime',
      [input.pythonPath],
      gives<PythonRuntimeChoice>(),
    ),
    restart: request('backend:restart', [], gives<void>()),
    restartOnCpu: request('backend:restartOnCpu', [], gives<void>()),
    getConnection: request('backend:getConnection', [], gives<BackendConnection>()),
    getHostSnapshot: request('backend:getHostSnapshot', [], gives<HostSnapshot>()),
    /** Which of the application's secrets a text holds, in the form that they have there. */
    findSecrets: request('backend:findSecrets', [v.string()], gives<string[]>()),
    getSetupDiagnostics: request('backend:getSetupDiagnostics', [], gives<string>()),
    checkSetupConnection: request('backend:checkSetupConnection', [], gives<SetupConnectionResult>()),
    testRemote: request('backend:testRemote', [input.remoteInput], gives<RemoteProbe>()),
    useRemote: request('backend:useRemote', [input.remoteInput], gives<RemoteProbe>()),
    useLocal: request('backend:useLocal', [], gives<BackendConnection>()),
    websocketUrl: request('backend:websocketUrl', [input.socketPath], gives<string>()),
  },
  files: {
    authorizeMediaTool: request('files:authorizeMediaTool', [input.mediaTool], gives<Authorization | null>()),
    authorizeModelsDirectory: request(
      'files:authorizeModelsDirectory',
      [input.modelsReset],
      gives<Authorization | null>(),
    ),
    chooseEngineModelDirectory: request(
      'files:chooseEngineModelDirectory',
      [input.modelEngine],
      gives<Authorization | null>(),
    ),
    extractScript: request('files:extractScript', [input.documentInput], gives<string>()),
    saveAudio: request('files:saveAudio', [input.saveAudioRequest], gives<SaveResult>()),
    saveData: request('files:saveData', [input.saveDataRequest], gives<SaveResult>()),
    revealPath: request('files:revealPath', [input.path], gives<void>()),
    openExternal: request('files:openExternal', [input.outsideTarget], gives<void>()),
  },
  /** The page's saved stories and audiobooks once more, for when the browser's database is damaged. */
  books: {
    listCopies: request('books:listCopies', [], gives<BookCopy[]>()),
    keepCopy: request('books:keepCopy', [input.bookId, input.bookCopy], gives<void>()),
    readCopy: request('books:readCopy', [input.bookId], gives<Uint8Array>()),
    removeCopy: request('books:removeCopy', [input.bookId], gives<void>()),
    removeCopies: request('books:removeCopies', [], gives<void>()),
  },
  maintenance: {
    scanReset: request('maintenance:scanReset', [], gives<ResetScopeEntry[]>()),
    purgeReset: request('maintenance:purgeReset', [input.resetScopes], gives<ResetReport>()),
    chooseDataDirectory: request('maintenance:chooseDataDirectory', [], gives<RelocationPlan | null>()),
    relocateDataDirectory: request('maintenance:relocateDataDirectory', [input.token], gives<RelocationResult>()),
    /** For a data folder whose drive is away: starts the backend without it. */
    leaveDataDirectory: request('maintenance:leaveDataDirectory', [], gives<void>()),
    otherLibraries: request('maintenance:otherLibraries', [], gives<OtherLibrary[]>()),
    openLibrary: request('maintenance:openLibrary', [input.path], gives<void>()),
    onRelocationProgress: subscription<[stage: RelocationStage, share?: number]>('maintenance:relocationProgress'),
    scanUninstall: request('maintenance:scanUninstall', [], gives<UninstallTarget[]>()),
    purgeUninstall: request('maintenance:purgeUninstall', [input.includeModels], gives<void>()),
  },
  permissions: {
    getState: request('permissions:getState', [], gives<PermissionsState>()),
    openSettings: request('permissions:openSettings', [input.permissionKind], gives<boolean>()),
  },
  window: {
    minimize: message('window:minimize'),
    toggleMaximize: message('window:toggleMaximize'),
    close: message('window:close'),
    onMaximizedChange: subscription<[maximized: boolean]>('window:maximized'),
    isMaximized: request('window:isMaximized', [], gives<boolean>()),
  },
  app: {
    version: value<string>('version'),
    platform: value<string>('platform'),
    isDev: value<boolean>('dev'),
    /** Of whoever runs the application: what becomes public must not hold them. */
    accountNames: value<readonly string[]>('accountNames'),
    onNavigate: subscription<[path: string]>('app:navigate'),
    isFullScreen: request('app:isFullScreen', [], gives<boolean>()),
    onFullScreen: subscription<[fullScreen: boolean]>('app:fullScreen'),
    /** Said again and again: nothing that the page writes will be there after a restart. False: the folder is back. */
    onStorageLost: subscription<[isLost: boolean]>('app:storage-lost'),
    /** Asks nobody. */
    restart: message('app:restart'),
    /** The page's function is waited for and then acknowledged; the payload (a token) never reaches the page. */
    onPersistenceFlush:
      subscription<[restarts: boolean, bySignal: boolean, backendStays: boolean]>('app:flush-persistence'),
  },
  terminal: {
    status: request('terminal:status', [], gives<TerminalCommandStatus>()),
    addToPath: request('terminal:addToPath', [], gives<TerminalCommandStatus>()),
  },
  capture: {
    phase: request('capture:phase', [input.captureSession, input.capturePhase, input.captureIssue], gives<void>()),
    getShortcut: request('capture:getShortcut', [], gives<ShortcutState>()),
    onShortcutPressed: subscription<[shortcut: string]>('capture:shortcutPressed'),
    setShortcut: request('capture:setShortcut', [input.shortcut], gives<ShortcutState>()),
    syncPreferences: request('capture:syncPreferences', [input.dictationPreferences], gives<ShortcutState>()),
    ready: request('capture:ready', [], gives<void>()),
    accept: request('capture:accept', [input.captureSession], gives<void>()),
    deliver: request(
      'capture:deliver',
      [input.captureSession, input.captureSession, input.transcript],
      gives<'inserted' | 'copied'>(),
    ),
    finish: request('capture:finish', [input.captureSession], gives<void>()),
    cancel: request('capture:cancel', [v.nullable(input.captureSession)], gives<void>()),
    stop: request('capture:stop', [], gives<void>()),
    /** Shows the models for dictation in the studio. */
    setUp: request('capture:setUp', [], gives<void>()),
    labels: request('capture:labels', [input.trayLabels], gives<void>()),
    onEvent: subscription<[CaptureEvent | CaptureRefusal]>('capture:event'),
  },
  watch: {
    pick: request('watch:pick', [], gives<WatchSelection | null>()),
    scan: request('watch:scan', [input.token], gives<WatchEntry[]>()),
    enqueue: request('watch:enqueue', [input.watchUpload], gives<void>()),
    stop: request('watch:stop', [input.token], gives<void>()),
  },
  browser: {
    open: request('browser:open', [input.siteAddress], gives<void>()),
    close: request('browser:close', [], gives<void>()),
    state: request('browser:state', [], gives<SiteBrowserState | null>()),
    navigate: request('browser:navigate', [input.siteAddress], gives<void>()),
    command: request('browser:command', [input.siteCommand], gives<void>()),
    bounds: request('browser:bounds', [input.siteBounds], gives<void>()),
    installed: request('browser:installed', [], gives<InstalledBrowser[]>()),
    openExternal: request('browser:openExternal', [v.string()], gives<void>()),
    onState: subscription<[SiteBrowserState | null]>('browser:stateChanged'),
  },
  repair: {
    list: request('repair:list', [input.agentListOptions], gives<AgentAvailability[]>()),
    getState: request('repair:getState', [], gives<RepairRunState>()),
    chooseWorkspace: request('repair:chooseWorkspace', [], gives<RepairRunState>()),
    start: request('repair:start', [input.repairStart], gives<{ sessionId: string }>()),
    stop: request('repair:stop', [], gives<RepairRunState>()),
    translate: request('repair:translate', [input.dubTranslation], gives<DubTranslation>()),
    stopTranslation: request('repair:stopTranslation', [], gives<void>()),
    onTranslationEvent: subscription<[DubTranslationEvent]>('repair:translationEvent'),
    onEvent: subscription<[RepairAgentEvent]>('repair:event'),
    /** The call that waits for the person's answer; null while none does. */
    getCall: request('repair:getCall', [], gives<AgentCall | null>()),
    onCall: subscription<[AgentCall | null]>('repair:call'),
    answerCall: request('repair:answerCall', [input.token, input.agreed], gives<void>()),
  },
  updates: {
    getState: request('updates:getState', [], gives<UpdateState>()),
    check: request('updates:check', [], gives<UpdateState>()),
    download: request('updates:download', [], gives<UpdateState>()),
    dismiss: request('updates:dismiss', [], gives<UpdateState>()),
    setChannel: request('updates:setChannel', [input.updateChannel], gives<UpdateState>()),
    setAutoDownload: request('updates:setAutoDownload', [input.autoDownload], gives<UpdateState>()),
    later: request('updates:later', [], gives<UpdateState>()),
    install: request('updates:install', [], gives<void>()),
    listReleases: request('updates:listReleases', [], gives<DesktopRelease[]>()),
    onState: subscription<[UpdateState]>('updates:state'),
  },
  account: {
    get: request('account:get', [], gives<AccountState>()),
    refresh: request('account:refresh', [], gives<AccountState>()),
    signIn: request('account:sign-in', [input.signInOptions], gives<void>()),
    cancelSignIn: request('account:cancel-sign-in', [], gives<void>()),
    signOut: request('account:sign-out', [], gives<void>()),
    setSwitches: request('account:set-switches', [input.accountSwitches], gives<AccountState>()),
    updateProfile: request('account:update-profile', [input.profilePatch], gives<AccountState>()),
    onState: subscription<[AccountState]>('account:state'),
  },
} as const;

/**
 * Taken from the value, so a new entry above reaches OndrelleBridge with no second edit.
 * Annotating bridgeTable with a broad Record type would lose each member's arguments and answer
 * here.
 */
export type BridgeTable = typeof bridgeTable;
/**
 * The group names as a union. bridgeMembers casts its keys to it because Object.entries types them
 * as plain string.
 */
export type BridgeGroup = keyof BridgeTable;

/**
 * What bridgeMembers casts each entry to, for code that goes through the table without knowing the
 * names. Arguments and answers are widened to unknown, but kind still tells the four apart: once
 * makeBridge has dealt with 'value', the other three all have a channel, so it can take kind and
 * channel out in one step. A fifth kind needs a place here, a branch in makeBridge and a case in
 * PageMember, where it would otherwise come out as never.
 */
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

/** Tells the host that the page has saved what it holds, or that it can't; carries the token of the request. */
export const PERSISTENCE_FLUSHED = 'app:persistence-flushed';

/**
 * Ends one subscription. The one from onPersistenceFlush removes that call's own entry from a set,
 * so subscribing the same function twice makes two entries, each with its own Off, and calling an
 * Off again does nothing more.
 */
export type Off = () => void;

/** What a member of the table is in the page. */
export type PageMember<M> =
  M extends RequestMember<infer Args, infer Result>
    ? (...args: Args) => Promise<Result>
    : M extends MessageMember<infer Args>
      ? (...args: Args) => void
      : M extends SubscriptionMember<infer Payload>
        ? (listener: (...payload: Payload) => void | Promise<void | boolean>) => Off
        : M extends ValueMember<infer Value>
          ? Value
          : never;

/** The object `ondrelle` as the page sees it. */
export type OndrelleBridge = {
  /**
   * readonly matches what makeBridge does at run time: it freezes each group and then the bridge,
   * so the object it returns can't be changed by code that gets past the compiler either.
   */
  readonly [Group in BridgeGroup]: {
    /**
     * Works member by member: updates.setChannel turns into a function from 'stable' or 'beta' to
     * a promise of UpdateState, window.close into one that returns nothing, and app.version into a
     * string. makeBridge casts to this type through unknown, so the compiler does not compare the
     * object built there with it; a slip in that loop shows only at run time.
     */
    readonly [Name in keyof BridgeTable[Group]]: PageMember<BridgeTable[Group][Name]>;
  };
};
