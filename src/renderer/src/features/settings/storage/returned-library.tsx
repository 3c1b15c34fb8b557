/*
 * Tells of a library that was missed and is there again, and asks before opening it. The toast's
 * action calls requestLibrary. The dialog follows the libraryQuestion store: it is open while a
 * path is set there, and any change of its open state sets that path back to null.
 */
import { useEffect } from 'react';
import { useStore } from 'zustand';
import { StoppedWork } from '#page/components/stopped-work.tsx';
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { toast } from '#page/lib/toast.ts';
import { libraryQuestion, openLibrary, requestLibrary, useOtherLibraries } from './open-library.ts';

/** Offers a library whose drive was away, once it is back. */
export function ReturnedLibrary() {
  const { t } = useTranslation();
  // The path doubles as the open flag, so onConfirm can rely on it not being null.
  const { path } = useStore(libraryQuestion);
  // One at a time: with two libraries back, the first in the list is offered.
  const returned = useOtherLibraries().find(({ missed, there }) => missed && there)?.path;
  useEffect(() => {
    if (returned === undefined) return;
    toast.info(t('settings.library_back', { path: returned }), {
      description: t('settings.library_back_hint'),
      id: 'returned-library',
      duration: 0,
      action: { label: t('common.open'), onClick: () => void requestLibrary(returned) },
    });
  }, [returned, t]);
  return (
    <ConfirmDialog
      open={path !== null}
      onOpenChange={() => libraryQuestion.setState({ path: null })}
      title={t('settings.library_open_title')}
      description={t('settings.library_open_body')}
      confirmLabel={t('common.open')}
      onConfirm={() => openLibrary(path!)}
    >
      <StoppedWork />
    </ConfirmDialog>
  );
}
