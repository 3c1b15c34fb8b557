/*
 * Draws nothing itself; it watches the list of other libraries and raises a toast for the first
 * missed one that is there again.
 */
import { useEffect } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { toast } from '#page/lib/toast.ts';
import { openLibrary, useOtherLibraries } from './open-library.ts';

/** Offers a library whose drive was away, once it is back. */
export function ReturnedLibrary() {
  const { t } = useTranslation();
  const returned = useOtherLibraries().find(({ missed, there }) => missed && there)?.path;
  useEffect(() => {
    if (returned === undefined) return;
    // The fixed id keeps it to one toast, and a duration of 0 leaves it up until somebody answers.
    toast.info(t('settings.library_back', { path: returned }), {
      description: t('settings.library_back_hint'),
      id: 'returned-library',
      duration: 0,
      action: { label: t('common.open'), onClick: () => void openLibrary(returned) },
    });
  }, [returned, t]);
  return null;
}
