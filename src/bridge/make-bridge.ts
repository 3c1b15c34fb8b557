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
  /** The host waits for an answer before it quits. A page that holds nothing, or fails to save it, answers too. */
  const flushes = new Set<{ run: () => void | Promise<void> }>();
  transport.on(bridgeTable.app.onPersistenceFlush.channel, (token) => {
    const saved = Promise.allSettled([...flushes].map(async ({ run }) => await run()));
    void saved.then(() => transport.send(PERSISTENCE_FLUSHED, token));
  });
  bridge['app']!['onPersistenceFlush'] = (run: () => void | Promise<void>) => {
    const flush = { run };
    flushes.add(flush);
    return () => void flushes.delete(flush);
  };

  for (const members of Object.values(bridge)) Object.freeze(members);
  return Object.freeze(bridge) as unknown as OndrelleBridge;
}
