import { useQuery } from '@tanstack/react-query';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useBackendReachable } from '#page/lib/backend/status.ts';
import type { MirrorState } from '#shared/wire/outside.ts';
import * as mirrorRoutes from '#shared/wire/routes/hub-mirror.ts';

export const useMirror = () =>
  useQuery({
    queryKey: queryKeys.hfMirror,
    queryFn: ({ signal }) => apiJson(mirrorRoutes.state, { signal }),
    enabled: useBackendReachable(),
  });

export const chooseMirror = (url: string, mode: 'auto' | 'manual'): Promise<MirrorState> =>
  apiJson(mirrorRoutes.choose, { json: { url: url.trim(), mode } });

export const testMirror = (): Promise<MirrorState> => apiJson(mirrorRoutes.test);

const withoutSlash = (url: string) => url.replace(/\/$/, '');

/** Whether the user has picked this address, with or without a slash at its end. */
export const isChosen = ({ mode, configured }: MirrorState, url: string): boolean =>
  mode !== 'auto' && withoutSlash(configured) === withoutSlash(url);

/** The address of a mirror is shown and kept as it is, so nothing secret may stand in it. */
export function namesUser(url: string): boolean {
  const { username, password } = URL.parse(url.trim()) ?? {};
  return Boolean(username || password);
}

export const hostOf = (url: string): string => URL.parse(url)?.host ?? url;
