import { useEffect } from 'react';
import { useStore } from 'zustand';
import { useTranslation } from '#page/i18n/index.ts';
import { saveTroubleStore } from '#page/lib/storage/save-trouble.ts';
import { libraryStore, retryCleanup, setUntitled } from './library-store.ts';
import { removeLostClipsOnce } from './lost-clips.ts';

export function useWorkflowLibrary() {
  const { t } = useTranslation();
  const untitled = t('workflows.untitled');
  const { library, cleanupError } = useStore(libraryStore);
  const failing = useStore(saveTroubleStore);
  useEffect(() => setUntitled(untitled), [untitled]);
  useEffect(removeLostClipsOnce, []);
  // What the last window still had to delete would keep every workflow from running.
  useEffect(() => void retryCleanup(), []);

  const saved = !cleanupError && !failing;
  return {
    untitled,
    library,
    /** Shown with a button for `retryCleanup`. */
    cleanupError,
    retryCleanup,
    saved,
    /** A run may begin: nothing is about to be deleted that it writes. */
    storageReady: saved && !library.cleanup?.length,
  };
}
