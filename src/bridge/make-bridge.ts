import { bridgeMembers, bridgeTable, PERSISTENCE_FLUSHED, type OndrelleBridge } from './table.ts';

/** The whole of the page's way to the host. Each member has its one channel; the page can't name another. */
export function makeBridge(transport: Omit<PageTransport, 'expose'>): OndrelleBridge {
  const bridge: Record<string, Record<string, unknown>> = {};
  for (const { group, name, member } of bridgeMembers) {
    const made = (bridge[group] ??= {});
    if (member.kind === 'value') made[name] = transport.constants[member.constant];
    else {
      const { kind, channel } = member;
      if (kind === 'request') made[name] = (...args: unknown[]) => transport.invoke(channel, ...args);
      if (kind === 'message') made[name] = (...args: unknown[]) => transport.send(channel, ...args);
      if (kind === 'subscription') {
        made[name] = (listener: (...payload: unknown[]) => void) =>
          transport.on(channel, (...payload) => listener(...payload));
      }
    }
  }
  bridge['app']!['onPersistenceFlush'] = (flush: () => void | Promise<void>) =>
    transport.on(bridgeTable.app.onPersistenceFlush.channel, (token) => void acknowledge(flush, token));

  /** The host waits for the answer before it quits, so it gets one whatever becomes of the flush. */
  async function acknowledge(flush: () => void | Promise<void>, token: unknown) {
    try {
      await flush();
    } catch {
      // The page has shown its own error; the host has nothing to add.
    } finally {
      transport.send(PERSISTENCE_FLUSHED, token);
    }
  }

  for (const members of Object.values(bridge)) Object.freeze(members);
  return Object.freeze(bridge) as unknown as OndrelleBridge;
}
