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
  const trouble = useStore(saveTroubleStore);
  useEffect(() => setUntitled(untitled), [untitled]);
  useEffect(removeLostClipsOnce, []);
  // What the last window still had to delete would keep every workflow from running.
  useEffect(() => void retryCleanup(), []);

  return {
    untitled,
    library,
    /** Shown with a button for `retryCleanup`. */
    cleanupError,
    retryCleanup,
    saved: !cleanupError && !trouble,
    /** A run may begin: nothing is about to be deleted that it writes. A slow disk will have what it makes. */
    storageReady: !cleanupError && trouble !== 'failed' && !library.cleanup?.length,
  };
}
