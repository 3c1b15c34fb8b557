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
  /**
   * The host waits for an answer before it quits. A page that holds nothing, or has a fault, answers too; only a
   * listener that gives false, since something would be lost or cut off, holds the quit back.
   */
  const flushes = new Set<{ run: (...end: unknown[]) => unknown }>();
  transport.on(bridgeTable.app.onPersistenceFlush.channel, (token, ...end) => {
    const saved = Promise.allSettled([...flushes].map(async ({ run }) => await run(...end)));
    void saved.then((results) => {
      const held = results.some((result) => result.status === 'fulfilled' && result.value === false);
      transport.send(PERSISTENCE_FLUSHED, token, !held);
    });
  });
  bridge['app']!['onPersistenceFlush'] = (run: (...end: unknown[]) => unknown) => {
    const flush = { run };
    flushes.add(flush);
    return () => void flushes.delete(flush);
  };

  /** A window may be opened for a page of the studio: the way there is kept until the studio can follow it. */
  const { channel } = bridgeTable.app.onNavigate;
  const follow = bridge['app']!['onNavigate'] as (listener: (...payload: unknown[]) => void) => () => void;
  let early: unknown[] | undefined;
  const stopKeeping = transport.on(channel, (...payload) => (early = payload));
  bridge['app']!['onNavigate'] = (listener: (...payload: unknown[]) => void) => {
    stopKeeping();
    const kept = early;
    early = undefined;
    if (kept) listener(...kept);
    return follow(listener);
  };

  for (const members of Object.values(bridge)) Object.freeze(members);
  return Object.freeze(bridge) as unknown as OndrelleBridge;
}
