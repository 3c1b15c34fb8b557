import { useQueryClient, type QueryClient, type QueryKey } from '@tanstack/react-query';
import * as v from 'valibot';
import { useEffect, useRef } from 'react';
import { readKept, usually } from '#shared/utils/stored.ts';
import type { BackendChange } from '#shared/wire/changes.ts';
import * as healthRoutes from '#shared/wire/routes/health.ts';
import * as sockets from '#shared/wire/routes/sockets.ts';
import type { ChangeMessage } from '#shared/wire/talks.ts';
import { apiAddress } from '../api/client.ts';
import { engineStateKeys, queryKeys } from '../api/query-keys.ts';
import { backendWebSocketUrl } from '../api/socket-address.ts';
import { servedByHost } from '../own-page.ts';
import { isBackendReachable } from './stage.ts';
import { useBackendStatus } from './status.ts';

const CHECK_MS = 2000;
const FIRST_RETRY_MS = 1000;
const LAST_RETRY_MS = 30_000;

/** What the page has read that each kind of change makes old. */
const AFFECTED: Readonly<Record<BackendChange, readonly QueryKey[]>> = {
  projects: [queryKeys.projects],
  profiles: [queryKeys.profiles],
  dub_history: [queryKeys.dubHistory],
  calls: [queryKeys.calls],
  sharing: [queryKeys.networkShare, queryKeys.networkShareCheck, queryKeys.tailscaleStatus],
  secrets: [
    queryKeys.asrServer,
    queryKeys.callReadiness,
    queryKeys.hfTokenState,
    queryKeys.llmProviders,
    queryKeys.systemInfo,
    queryKeys.telephony,
  ],
  export_history: [queryKeys.exportHistory],
  generation_history: [queryKeys.history],
  model_status: [
    queryKeys.modelCatalogue,
    queryKeys.performanceProfile,
    queryKeys.transcriptionReadiness,
    ...engineStateKeys,
  ],
};

/** What lies in the library's files. Nobody tells when somebody puts others there by hand, such as a copy from a backup. */
const LIBRARY: readonly QueryKey[] = [
  queryKeys.projects,
  queryKeys.profiles,
  queryKeys.dubHistory,
  queryKeys.callList,
  queryKeys.exportHistory,
  queryKeys.history,
];

const change = v.object({ kind: usually(v.string(), '') } satisfies Record<keyof ChangeMessage, v.GenericSchema>);
/** A newer backend may speak of more. */
const isKnown = (kind: string): kind is BackendChange => Object.hasOwn(AFFECTED, kind);

interface FeedOptions {
  client: QueryClient;
  remote: boolean;
  /** Called with true when changes before this connection may have been missed. */
  onOpen: (late: boolean) => void;
}

/** Keeps a socket to the backend's feed of changes open, and reads again what they touch, until told to stop. */
function followChanges({ client, remote, onOpen }: FeedOptions): () => void {
  const stopping = new AbortController();
  const stop = stopping.signal;
  let socket: WebSocket | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let retries = 0;

  const retryLater = () => {
    if (stop.aborted) return;
    timer = setTimeout(() => void connect(), Math.min(FIRST_RETRY_MS * 2 ** retries, LAST_RETRY_MS));
    retries += 1;
  };

  async function connect(): Promise<void> {
    try {
      // Outside the window nothing else tells whether there is a backend, and a refused socket litters the console.
      if (!servedByHost() && !remote) {
        const signal = AbortSignal.any([stop, AbortSignal.timeout(CHECK_MS)]);
        const { ok, status } = await fetch(apiAddress(healthRoutes.read), { signal });
        if (!ok) throw new Error(`The backend answers ${status}`);
      }
      const address = await backendWebSocketUrl(sockets.changes.path);
      if (stop.aborted) return;
      socket = new WebSocket(address);
    } catch {
      retryLater();
      return;
    }
    const opened = socket;
    opened.onopen = () => {
      onOpen(retries > 0);
      retries = 0;
    };
    opened.onmessage = ({ data }) => {
      const { kind } = readKept(change, String(data));
      if (!isKnown(kind)) return;
      for (const queryKey of AFFECTED[kind]) void client.invalidateQueries({ queryKey });
    };
    opened.onerror = () => opened.close();
    opened.onclose = retryLater;
  }

  void connect();
  return () => {
    stopping.abort();
    clearTimeout(timer);
    if (!socket) return;
    socket.onclose = null;
    socket.close();
  };
}

/** Lists follow what the backend changes by itself or for others; and files, once somebody comes back to the window. */
export function RealtimeEventSync(): null {
  const client = useQueryClient();
  const { stage, baseUrl, remote } = useBackendStatus();
  const reachable = isBackendReachable(stage);
  const connected = useRef(false);
  useEffect(() => {
    if (!reachable) return;
    const readAnew = () => LIBRARY.forEach((queryKey) => void client.invalidateQueries({ queryKey }));
    window.addEventListener('focus', readAnew);
    return () => window.removeEventListener('focus', readAnew);
  }, [client, reachable]);
  useEffect(() => {
    if (!reachable) return;
    return followChanges({
      client,
      remote,
      onOpen(late) {
        if (late || connected.current)
          for (const queryKey of Object.values(AFFECTED).flat()) void client.invalidateQueries({ queryKey });
        connected.current = true;
      },
    });
  }, [client, reachable, baseUrl, remote]);
  return null;
}
