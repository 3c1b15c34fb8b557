import { vi } from 'vitest';
import { bridgeTable, type BridgeGroup, type OndrelleBridge } from '#bridge/table.ts';

type Members = { [Group in BridgeGroup]?: Partial<OndrelleBridge[Group]> };

/**
 * Puts a double of the host's object into the page, made from the same table as the real one: subscriptions can be
 * pushed to, and requests without an answer here fail as they do for a service that isn't there.
 */
export function bridgeDouble(answers: Members = {}) {
  const listeners = new Map<string, Set<(...payload: unknown[]) => unknown>>();
  const constants: Record<string, unknown> = { version: '1.2.3', platform: 'linux', dev: true, accountNames: [] };
  const object = Object.fromEntries(
    Object.entries(bridgeTable).map(([group, members]) => [
      group,
      Object.fromEntries(
        Object.entries(members).map(([name, member]) => {
          const given = (answers as Record<string, Record<string, unknown>>)[group]?.[name];
          if (given !== undefined) return [name, given];
          if (member.kind === 'value') return [name, constants[member.constant]];
          if (member.kind === 'message') return [name, vi.fn()];
          if (member.kind === 'request')
            return [name, vi.fn(() => Promise.reject(new Error(`Nothing answers ${member.channel}`)))];
          const subscribe = (listener: (...payload: unknown[]) => unknown) => {
            const set = listeners.get(member.channel) ?? new Set();
            listeners.set(member.channel, set.add(listener));
            return () => void set.delete(listener);
          };
          return [name, subscribe];
        }),
      ),
    ]),
  );
  vi.stubGlobal('ondrelle', object);
  return {
    bridge: object as unknown as OndrelleBridge,
    push(channel: string, ...payload: unknown[]) {
      for (const listener of listeners.get(channel) ?? []) listener(...payload);
    },
    /** Gives what the listeners answer. */
    ask: (channel: string, ...payload: unknown[]): Promise<unknown[]> =>
      Promise.all([...(listeners.get(channel) ?? [])].map((listener) => listener(...payload))),
    subscribers: (channel: string) => listeners.get(channel)?.size ?? 0,
  };
}
