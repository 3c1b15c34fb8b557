/*
 * Fetches the backend's system notes, hides the dismissed ones and works out what a click on a
 * note does. The hook polls through the query cache and filters the answer against the shared
 * store of dismissed ids. For a click, noteAction first looks for a settings page through
 * notificationRoute and for a request that acknowledges a crash, and only then falls back to the
 * link or API call that the note itself names.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { apiFetch, apiJson, fetchAddress } from '#page/lib/api/client.ts';
import type { SettingsAddress } from '#page/lib/pages/addresses.ts';
import type { Pages } from '#page/lib/pages/use-pages.ts';
import { openWebLink } from '#page/lib/web-link.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import * as systemRoutes from '#shared/wire/routes/system.ts';
import type { SystemNote } from '#shared/wire/system-info.ts';
import { dismissedNotes, dismissNote } from './dismissed-notes.ts';

const POLL_MS = 30_000;

/**
 * Two kinds of key share this table: ids of notes, and the type and target of an action joined by
 * a space.
 */
const ROUTES: Readonly<Record<string, SettingsAddress>> = {
  'hf-token-missing': '/settings/credentials',
  'ffmpeg-missing': '/settings/media',
  'disk-low': '/settings/storage',
  'gpu-arch-unsupported': '/settings/performance',
  'gpu-unavailable': '/settings/performance',
  'crash-last-session': '/settings/logs',
  'settings-tab audio-tools': '/settings/media',
  'settings-tab storage': '/settings/storage',
  'settings-tab network': '/settings/network',
  'settings-tab models': '/settings/models',
  'navigate settings': '/settings/general',
};
const isLastRunCrash = (id: string) => id.startsWith('last-run-crash-');

/** The page that mends it. */
export function notificationRoute({ id, action }: SystemNote): SettingsAddress | undefined {
  // Only the table's own keys count as ids, so a note with the id "toString" can't pick up an
  // inherited function as its route. Ids with the last-run-crash prefix share one entry.
  const key = isLastRunCrash(id) ? 'crash-last-session' : Object.hasOwn(ROUTES, id) ? id : '';
  // The id goes before the action. An action of type "navigate" with target "settings" gives the
  // key "navigate settings" and so /settings/general.
  return ROUTES[key] ?? (action ? ROUTES[`${action.type} ${action.target}`] : undefined);
}

const acknowledgementOf = (id: string) => {
  if (id === 'crash-last-session') return systemRoutes.acknowledgeCrash;
  return isLastRunCrash(id) ? systemRoutes.acknowledgeLastRun : null;
};

/** What a click on a note does; null where it would do nothing. Notes come from outside, and so do their targets. */
export function noteAction(note: SystemNote, { hasPage, navigate }: Pages): (() => Promise<unknown>) | null {
  const { id, action } = note;
  if (!action) return null;
  const mending = notificationRoute(note);
  const route = mending && hasPage(mending) && mending;
  const acknowledge = acknowledgementOf(id);
  // A known page or an acknowledgement takes precedence over the action's own link or request.
  if (route || acknowledge)
    return async () => {
      // The request starts before the navigation but doesn't hold it up, and its failure is
      // swallowed so that the page opens anyway. It is awaited at the end, so a caller that
      // refetches afterwards does so once the backend has answered.
      const acknowledged = acknowledge && apiFetch(acknowledge).catch(() => undefined);
      if (route) await navigate(route);
      await acknowledged;
    };
  const { type, target } = action;
  // Only http and https addresses are opened; a target with any other scheme gets no click from
  // here.
  if (type === 'link' && /^https?:\/\//i.test(target)) return () => openWebLink(target);
  if (type === 'api' && target.startsWith('/')) return () => fetchAddress(target, { method: 'POST' });
  return null;
}

/** The backend's notes, without those that were dismissed. Errors can't be. */
export function useSystemNotes(enabled: boolean) {
  const client = useQueryClient();
  const query = useQuery({
    queryKey: queryKeys.systemNotes,
    queryFn: async ({ signal }) => (await apiJson(systemRoutes.notes, { signal })).notifications ?? [],
    enabled,
    refetchInterval: POLL_MS,
  });
  const dismissed = dismissedNotes.use();
  // The cache may still hold notes from before the hook was disabled; they are not shown then.
  const notes = enabled ? (query.data ?? []) : [];
  return {
    notes: notes.filter(({ id, level }) => level === 'error' || !dismissed.includes(id)),
    waiting: enabled && query.isPending,
    failed: enabled && query.isError,
    refresh: () => client.invalidateQueries({ queryKey: queryKeys.systemNotes }),
    dismiss: dismissNote,
  };
}
