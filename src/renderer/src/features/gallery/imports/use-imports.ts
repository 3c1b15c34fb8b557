/*
 * Holds the state of the imports page: the stored recordings as a query, the films found last, and
 * a message about the last persona import. Uploading, importing, looking up and taking a film pass
 * through `run`, which lets one action go at a time, clears old notices first and turns a failure
 * into the gallery's error. Each change is followed by a refresh of the query, so the list comes
 * from the backend and is never patched by hand. Removing goes its own way, because its caller
 * handles the failure.
 */
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { tr } from '#page/i18n/index.ts';
import { ApiError } from '#page/lib/api/api-error.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useBackendReachable } from '#page/lib/backend/status.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import type { FoundFilm, ImportedVoice } from '#shared/wire/gallery.ts';
import type { GalleryVoice } from '../use-gallery-voice.ts';
import { importsApi } from './imports-api.ts';

/**
 * Used for links, and for films whose duration is missing or not a plain number.
 */
const CLIP_SECONDS = 15;
/**
 * With these two limits a duration of "22" gives 22 seconds, "90" gives 30, and "3:45" is not a
 * number and gives 15.
 */
const LONGEST_CLIP_SECONDS = 30;

export const watchAddress = (id: string): string => `https://www.youtube.com/watch?v=${encodeURIComponent(id)}`;

/** How much of a found film is taken: it can be trimmed afterwards. */
export const clipLength = (duration: string | undefined): number =>
  Math.min(Number(duration) || CLIP_SECONDS, LONGEST_CLIP_SECONDS);

/**
 * Returns the promise of the refetch, so an action that awaits it ends only once a list on show is
 * up to date.
 */
const refresh = () => queryClient.invalidateQueries({ queryKey: queryKeys.galleryImports });

/** The person's own recordings, and all that can be done with them: one thing at a time. */
export function useImports({ fail, dismiss }: Pick<GalleryVoice, 'fail' | 'dismiss'>) {
  const list = useQuery({
    queryKey: queryKeys.galleryImports,
    queryFn: ({ signal }) => importsApi.list(signal),
    enabled: useBackendReachable(),
  });
  const { run: act, busy } = useOneAction();
  const [message, setMessage] = useState('');
  const [films, setFilms] = useState<readonly FoundFilm[]>([]);

  /** Tells whether it went well. */
  async function run(action: () => Promise<void>): Promise<boolean> {
    // Clearing happens inside the callback, so a call that is turned away as busy doesn't wipe the
    // notices of the action still running.
    const failed = await act(() => {
      dismiss();
      setMessage('');
      return action();
    });
    // Being busy is no error to show, yet the caller still gets false, since its action was not
    // done.
    if (failed && failed !== 'busy') {
      const { error, reason } = failed;
      fail(error instanceof ApiError && error.status === 413 ? tr('gallery.persona_too_large') : reason);
    }
    return failed === undefined;
  }

  return {
    list,
    busy,
    message,
    films,
    upload: (file: File, from?: ImportedVoice) =>
      run(async () => {
        await importsApi.upload(file, from);
        await refresh();
      }),
    importPersona: (file: File) =>
      run(async () => {
        const { name, verified_own_voice } = await importsApi.persona(file);
        // An imported persona can change the saved voices as well as this list, so both are
        // fetched again, side by side.
        await Promise.all([refresh(), queryClient.invalidateQueries({ queryKey: queryKeys.profiles })]);
        const unverified = verified_own_voice ? '' : tr('gallery.persona_unverified_suffix');
        setMessage(tr('gallery.persona_imported', { name, unverified }));
      }),
    /** A link is fetched, other words are searched for. */
    look: (text: string) =>
      run(async () => {
        // A search ends here: it stores nothing in the gallery, so there is no list to refresh.
        if (!/^https?:\/\//i.test(text)) {
          setFilms(await importsApi.search(text));
          return;
        }
        await importsApi.download({
          video_url: text,
          start_time: 0,
          duration: CLIP_SECONDS,
          character_name: tr('gallery.imported_clip'),
          description: text,
        });
        await refresh();
        // Reached only when the download went well; after a failure the found films stay on show.
        setFilms([]);
      }),
    // Takes the film from its beginning. The title serves twice: cut to 40 characters as the name,
    // and in full as the description.
    take: ({ video_id, title, duration }: FoundFilm) =>
      run(async () => {
        await importsApi.download({
          video_url: watchAddress(video_id),
          start_time: 0,
          duration: clipLength(duration),
          character_name: title.slice(0, 40),
          description: title,
        });
        await refresh();
        setFilms([]);
      }),
    /** Whoever asked whether to shows why it failed. */
    async remove({ id }: ImportedVoice) {
      // Called directly, since this action doesn't pass through `run`. A rejection below goes on
      // to the caller.
      dismiss();
      await importsApi.remove(id);
      await refresh();
    },
  };
}

export type Imports = ReturnType<typeof useImports>;
