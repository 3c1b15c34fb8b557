import { useBackendSetting } from '#page/lib/api/backend-setting.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import type { MirrorState } from '#shared/wire/outside.ts';
import * as mirrorRoutes from '#shared/wire/routes/hub-mirror.ts';

interface Choice {
  url: string;
  mode: 'auto' | 'manual';
}

/** `test`: has the backend look which server the automatic choice comes to. */
export const useMirror = () =>
  useBackendSetting(queryKeys.hfMirror, {
    read: (asked) => apiJson(mirrorRoutes.state, asked),
    write: (wish: Choice | 'test') =>
      wish === 'test'
        ? apiJson(mirrorRoutes.test)
        : apiJson(mirrorRoutes.choose, { json: { ...wish, url: wish.url.trim() } }),
  });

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
