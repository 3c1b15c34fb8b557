/*
 * Looks for lost books when mounted and tells the user what it found, drawing nothing itself.
 * Books with a copy bring a warning with a button that restores them; with none found, an error
 * shows only if the loss store says that work was lost. After a restore, the project list is
 * fetched anew whether it worked or not.
 */
import { useEffect } from 'react';
import { useStore } from 'zustand';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { runRendererTask } from '#page/lib/diagnostics/error-recovery.ts';
import { findLostBooks, restoreLostBooks } from '#page/lib/longform/lost-books.ts';
import { projectLibrary } from '#page/lib/longform/project-library.ts';
import { lossStore } from '#page/lib/storage/save-trouble.ts';
import { toast } from '#page/lib/toast.ts';

const NOTICE = 'work-lost';

/** Empty lists alone would say that there never was anything. What is lost but for a copy is offered until it is taken. */
export function LostWork() {
  const { t } = useTranslation();
  const lost = useStore(lossStore);
  useEffect(() => {
    async function restore(ids: readonly string[]) {
      try {
        await restoreLostBooks(ids);
        // The store holds a plain boolean, so it is replaced and not merged. Where it was true,
        // this change also runs the effect again, which repeats the search.
        lossStore.setState(false, true);
        toast.success(t('app.books_restored', { count: ids.length }), { id: NOTICE });
      } catch (error) {
        toast.error(t('app.books_lost'), { id: NOTICE, description: describeError(error), duration: 0 });
      }
      await queryClient.invalidateQueries({ queryKey: queryKeys.longformProjects });
    }
    runRendererTask('Find lost books', async () => {
      // A search that fails counts as one without finds, so the step after it still runs and a
      // recorded loss is still reported.
      const books = await findLostBooks().catch((error: unknown) => {
        console.warn('[library] The copies could not be read', error);
        return [];
      });
      projectLibrary.completeCopies();
      if (books.length > 0) {
        toast.warning(t('app.books_lost'), {
          id: NOTICE,
          description: t('app.books_lost_body'),
          duration: 0,
          action: { label: t('app.books_restore'), onClick: () => void restore(books) },
        });
      } else if (lost) {
        toast.error(t('app.work_lost'), { id: NOTICE, description: t('app.work_lost_body'), duration: 0 });
      }
    });
  }, [lost, t]);
  return null;
}
