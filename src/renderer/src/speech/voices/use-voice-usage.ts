/*
 * Gathers what uses a saved voice and words the question asked before it is deleted. The backend's
 * answer stays a query with its own loading and error state, while saved and open longform works
 * are matched within the page, so the two sides can arrive at different times.
 */
import { useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import { useStore } from 'zustand';
import { useTranslation } from '#page/i18n/index.ts';
import { joinList } from '#page/i18n/joined.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { booksWithVoice } from '#page/lib/longform/books-with-voice.ts';
import { longformSession } from '#page/lib/longform/longform-session.ts';
import { useLongformProjects } from '#page/lib/longform/project-library.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import * as profileRoutes from '#shared/wire/routes/profiles.ts';

/** Where a saved voice speaks: the backend knows its takes and dubs, the page its stories and audiobooks. */
export function useVoiceUsage(id: string) {
  const { t } = useTranslation();
  const query = useQuery({
    queryKey: queryKeys.profileUsage(id),
    // Passing the signal on lets the query cancel a request that is no longer wanted.
    queryFn: ({ signal }) => apiJson(profileRoutes.usage, { path: { id }, signal }),
  });
  const { data: saved } = useLongformProjects();
  const open = useStore(longformSession, ({ drafts }) => drafts);
  // Works without a name get the untitled label of their mode, so users of the list can show each
  // name as it is.
  const books = useMemo(
    () =>
      booksWithVoice(id, saved ?? [], open).map((book) => ({ ...book, name: book.name || t(`${book.mode}.untitled`) })),
    [id, saved, open, t],
  );
  return { query, books };
}

/** More would hide the question. */
const NAMED = 5;

/** Asks before a saved voice is deleted, and names what would lose it. */
export function useDeletionQuestion({ id, name }: Pick<VoiceProfile, 'id' | 'name'>): string {
  const { t } = useTranslation();
  const { query, books } = useVoiceUsage(id);
  const question = t('clone.delete_profile_confirm', { name });
  // Until the backend has answered there are no dubs to name; the question grows when they arrive.
  const dubs = query.data?.projects.map(({ project_name }) => project_name) ?? [];
  const users = [...books.map((book) => book.name), ...dubs];
  if (users.length === 0) return question;
  // With 7 users, five names and '…' are joined; with exactly 5 the comparison is false and no '…'
  // is added. Books come first and so take the first places.
  return `${question} ${t('voice_profile.used_title')}: ${joinList([...users.slice(0, NAMED), users.length > NAMED && '…'])}`;
}
