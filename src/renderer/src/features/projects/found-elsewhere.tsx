/*
 * Draws a button for each kind it is given, in the given order, and hands the kind of a pressed
 * one to `onChoose`.
 */
import { useTranslation } from '#page/i18n/index.ts';
import type { RowKind } from '#page/lib/projects/library-kinds.ts';
import { KindButton } from './kind-button.tsx';
import type { FoundRows } from './use-library.ts';

interface FoundElsewhereProps {
  /**
   * Each entry is spread into a `KindButton` and its `kind` is the key, so no kind may occur
   * twice.
   */
  kinds: FoundRows['elsewhere'];
  onChoose: (kind: RowKind) => void;
}

/** Leads to what a search has found behind the other filters. */
export function FoundElsewhere({ kinds, onChoose }: FoundElsewhereProps) {
  const { t } = useTranslation();
  return (
    <div className="flex flex-wrap items-center gap-1 border-b px-2 py-2 text-muted-foreground">
      <span className="me-1">{t('projects.found_elsewhere')}</span>
      {kinds.map((found) => (
        <KindButton key={found.kind} {...found} onChoose={onChoose} />
      ))}
    </div>
  );
}
