import * as v from 'valibot';
import { bridgeMembers, bridgeTable } from '#bridge/table.ts';
import { KnownFailure } from '#shared/utils/known-failure.ts';
import type { Caller, Off, Shell, ShellWindow } from '#shell/port.ts';
import type { BridgeHandlers } from './handlers.ts';
import { assertTrustedMainFrame, senderRule } from './sender-checks.ts';

export const NOT_AVAILABLE = 'This is not available in this version of Ondrelle';

type AnyHandler = (caller: Caller, ...args: unknown[]) => unknown;

export interface HostBridge {
  /** Answers these members from now on, until the returned function is called. Each caller is checked first. */
  register(handlers: BridgeHandlers): Off;
}

export interface BridgeContext {
  shell: Pick<Shell, 'bridge'>;
  mainWindow: () => ShellWindow | null;
  recorderWindow: () => ShellWindow | null;
}

/** What was sent, without what nobody asked for; or the first thing that is wrong with it. */
function readInput(input: v.GenericSchema, value: unknown): unknown {
  const { success, output, issues } = v.safeParse(input, value, { message: 'Invalid request', abortEarly: true });
  if (success) return output;
  throw new Error(issues[0].message);
}

/**
 * The host's end of every member of the bridge. Handlers get what the table says they take, and nothing else. All members
 * are connected from the start, so that one whose service isn't there yet, or not any more, says so at once.
 */
export function openBridge({ shell, mainWindow, recorderWindow }: BridgeContext): HostBridge {
  const handlers = new Map<string, AnyHandler>();
  const windows = { main: mainWindow, recorder: recorderWindow, own: (caller: Caller) => caller.window };

  for (const { group, name, member } of bridgeMembers) {
    if (member.kind !== 'request' && member.kind !== 'message') continue;
    const { channel } = member;
    const rule = senderRule(group, name);
    const answer: AnyHandler = (caller, ...args) => {
      assertTrustedMainFrame(caller, windows[rule.window](caller), rule.message);
      const handler = handlers.get(channel);
      if (!handler) throw new KnownFailure(NOT_AVAILABLE, { kind: 'unavailable' });
      const read = member.kind === 'request' ? member.takes.map((input, at) => readInput(input, args[at])) : [];
      return handler(caller, ...read);
    };
    if (member.kind === 'request') shell.bridge.handle(channel, answer);
    else shell.bridge.on(channel, answer);
  }

  return {
    register(groups) {
      const added = Object.entries(groups).flatMap(([group, members]) => {
        const table = bridgeTable[group as keyof typeof bridgeTable] as Record<string, { channel: string }>;
        return Object.entries(members ?? {}).map(([name, handler]) => [table[name]!.channel, handler] as const);
      }) as [string, AnyHandler][];
      for (const [channel, handler] of added) handlers.set(channel, handler);
      return () => {
        for (const [channel, handler] of added) if (handlers.get(channel) === handler) handlers.delete(channel);
      };
    },
  };
}
