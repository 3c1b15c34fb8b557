import { readFile } from 'node:fs/promises';

const LISTENING = '0A';
/** As the kernel writes 127.0.0.1, "any" and their forms in IPv6. The first that listens gets the connection. */
const LOCAL_ADDRESSES = [
  '0100007F',
  '0000000000000000FFFF00000100007F',
  '00000000',
  '00000000000000000000000000000000',
];

/** The user whose program listens on this port, by the kernel's lists of connections. */
export function listeningUser(connections: string, port: number): number | undefined {
  const users = new Map<string, number>();
  const suffix = `:${port.toString(16).toUpperCase().padStart(4, '0')}`;
  for (const line of connections.split('\n')) {
    const [, local, , state, , , , user] = line.trim().split(/\s+/);
    if (state === LISTENING && local?.endsWith(suffix)) users.set(local.slice(0, -suffix.length), Number(user));
  }
  const address = LOCAL_ADDRESSES.find((known) => users.has(known));
  return address === undefined ? undefined : users.get(address);
}

/**
 * Whether another person of this computer listens there. False where that cannot be known: outside Linux, and for ports
 * that the system itself holds, as it does for containers.
 */
export async function heldByAnotherUser(port: number): Promise<boolean> {
  const lists = ['/proc/net/tcp', '/proc/net/tcp6'].map((list) => readFile(list, 'utf8').catch(() => ''));
  const user = listeningUser((await Promise.all(lists)).join('\n'), port);
  return user !== undefined && user !== 0 && user !== process.getuid?.();
}
