import type { BridgeGroup, BridgeTable } from '#bridge/table.ts';
import { APP_ORIGIN } from '#shared/utils/app-origin.ts';
import type { Caller, ShellWindow } from '#shell/port.ts';

/**
 * Whether an address is the application's own page. Compared by parts: an `app:` address has no usable origin. What lies
 * below `/api` comes from the backend.
 */
export function isTrustedRenderer(address: string): boolean {
  if (!URL.canParse(address)) return false;
  const { protocol, hostname, port, username, password, pathname } = new URL(address);
  const own = `${protocol}//${hostname}` === APP_ORIGIN && !port && !username && !password;
  return own && !/^\/api(?:\/|$)/.test(pathname);
}

/** Throws unless the caller is the top frame of this window's page, at one of the application's own addresses. */
export function assertTrustedMainFrame(caller: Caller, window: ShellWindow | null, message: string): void {
  const trusted =
    window !== null && caller.page === window.page && caller.frame.main && isTrustedRenderer(caller.frame.url);
  if (!trusted) throw new Error(message);
}

/** Whose page may call a member, and what anybody else is told. */
export interface SenderRule {
  window: 'main' | 'recorder' | 'own';
  message: string;
}

const main = (message = 'Untrusted main-frame request'): SenderRule => ({ window: 'main', message });
const recorder: SenderRule = { window: 'recorder', message: 'Untrusted recorder' };
const anyWindow: SenderRule = { window: 'own', message: 'Untrusted top-level request' };
const saving: SenderRule = { window: 'own', message: 'Untrusted main-frame request' };

const groupRules: Record<BridgeGroup, SenderRule> = {
  backend: main(),
  files: main(),
  books: main(),
  maintenance: main(),
  permissions: main(),
  terminal: main(),
  account: main(),
  window: anyWindow,
  app: anyWindow,
  capture: main('Untrusted shortcut settings'),
  watch: main('Untrusted watch request'),
  browser: main('Untrusted browser request'),
  repair: main('Untrusted repair-agent request'),
  updates: main('Untrusted update request'),
};

const memberRules: { [Group in BridgeGroup]?: { [Name in keyof BridgeTable[Group]]?: SenderRule } } = {
  backend: {
    getStatus: anyWindow,
    getConnection: anyWindow,
    websocketUrl: anyWindow,
    restart: anyWindow,
    setupRuntime: main('Untrusted runtime setup request'),
  },
  files: {
    saveAudio: saving,
    saveData: saving,
    extractScript: anyWindow,
    revealPath: anyWindow,
    openExternal: anyWindow,
  },
  capture: {
    ready: recorder,
    accept: recorder,
    deliver: recorder,
    phase: recorder,
    finish: recorder,
    cancel: recorder,
    stop: recorder,
    setUp: recorder,
    labels: main('Untrusted tray labels'),
  },
};

/** A member without a rule of its own follows its group's: nothing is ever open by omission. */
export const senderRule = (group: BridgeGroup, name: string): SenderRule =>
  (memberRules[group] as Record<string, SenderRule> | undefined)?.[name] ?? groupRules[group];
