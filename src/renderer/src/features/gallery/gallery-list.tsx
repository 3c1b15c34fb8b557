/*
 * Lays out a list of voices with its states around it: failure, loading, nothing found, and a
 * button for more. The states are drawn beside the grid and not in place of it, so voices already
 * loaded stay usable. It holds no state; the view supplies items, flags and handlers, and its
 * children function draws an item.
 */
import type { ReactNode } from 'react';
import { PipelineFailure } from '#page/components/failure/pipeline-failure.tsx';
import { RetryButton } from '#page/components/retry-button.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import type { GalleryVoice } from './use-gallery-voice.ts';
import { VoiceGrid } from './voice-grid.tsx';

interface GalleryListProps<Item> {
  voices: readonly Item[];
  /**
   * Gives the grid an identity for an item, so it should be distinct within the list.
   */
  sourceOf: (item: Item) => string;
  scrollBox: HTMLElement | null;
  loading: boolean;
  /** Said when there is nothing. */
  empty: string;
  /**
   * Just the failure of using a voice and the way to clear it; the failure of the list itself
   * comes as listError.
   */
  voice: Pick<GalleryVoice, 'error' | 'dismiss'>;
  listError: Error | null;
  onRetry: () => void;
  /** There are further pages. */
  more?: { busy: boolean; load: () => void } | undefined;
  children: (item: Item) => ReactNode;
}

/** The voices of a view, or why there are none. What is listed already stays when something fails. */
export function GalleryList<Item>({
  voices,
  sourceOf,
  scrollBox,
  loading,
  empty,
  voice,
  listError,
  onRetry,
  more,
  children,
}: GalleryListProps<Item>) {
  const { t } = useTranslation();
  // The failure of using a voice goes first and hides that of the list. It can be dismissed but
  // not retried here, while a list failure offers a retry and no dismissal. Once the first is
  // dismissed, a list failure that still stands shows up.
  const failed = voice.error ?? (listError && describeError(listError));
  return (
    <>
      {failed && (
        <PipelineFailure
          className="mx-4 mb-3"
          fallback={failed}
          action={!voice.error && <RetryButton size="sm" onClick={onRetry} />}
          onDismiss={voice.error ? voice.dismiss : undefined}
        />
      )}
      {loading && !listError && (
        <output className="flex items-center gap-2 px-4 text-muted-foreground">
          <Spinner />
          {t('common.loading')}
        </output>
      )}
      {!loading && !listError && voices.length === 0 && (
        <output className="block px-4 text-muted-foreground">{empty}</output>
      )}
      <VoiceGrid items={voices} sourceOf={sourceOf} scrollBox={scrollBox}>
        {children}
      </VoiceGrid>
      {more && (
        <div className="grid place-items-center pt-4">
          <Button
            variant="outline"
            disabled={more.busy}
            focusableWhenDisabled
            aria-busy={more.busy}
            onClick={more.load}
          >
            {more.busy && <Spinner />}
            {t('gallery.load_more')}
          </Button>
        </div>
      )}
    </>
  );
}
