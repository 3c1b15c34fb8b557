/*
 * Draws the line of tools above the rows: ticking those in sight, clearing the ticks, packing one
 * project and deleting what is ticked. It keeps no state; the page passes both lists in, and
 * `onSelect` hands back the whole new selection. With nothing ticked, the place of the deletion
 * button goes to the count of the last deletion.
 */
import { ListChecks, Package, Trash2 } from 'lucide-react';
import { Button, type ButtonProps } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { isOnlyOpen, type LibraryRow } from './library-rows.ts';

interface SelectionToolsProps {
  found: readonly LibraryRow[];
  selected: readonly LibraryRow[];
  /**
   * Clearing stays possible while this is set, since it changes no data.
   */
  locked: boolean;
  /** Another project is being packed. */
  packing: boolean;
  /** How many went with the last deletion. */
  deleted: number | null;
  /**
   * Replaces the selection instead of adding to it, so an empty list clears it. Ticking what is
   * visible leaves out rows for which `isOnlyOpen` holds, as they cannot be deleted.
   */
  onSelect: (rows: readonly LibraryRow[]) => void;
  onPack: (row: LibraryRow) => void;
  onDelete: (rows: readonly LibraryRow[]) => void;
}

/**
 * The props are spread last, so a caller's own variant, size or class would win over these.
 */
const Tool = (props: ButtonProps) => <Button variant="ghost" size="sm" className="text-muted-foreground" {...props} />;

/** What can be done with the rows that are ticked, in one line above them. */
export function SelectionTools({
  found,
  selected,
  locked,
  packing,
  deleted,
  onSelect,
  onPack,
  onDelete,
}: SelectionToolsProps) {
  const { t } = useTranslation();
  // Undefined when nothing is ticked, so it serves both as the test for a selection and as the row
  // to pack.
  const [first] = selected;
  return (
    <div className="flex min-h-11 flex-wrap items-center gap-1 border-b py-2 empty:border-transparent">
      {found.length > 0 && (
        <Tool disabled={locked} onClick={() => onSelect(found.filter((row) => !isOnlyOpen(row)))}>
          <ListChecks aria-hidden />
          {t('projects.select_visible')}
        </Tool>
      )}
      {first && (
        <>
          <Tool onClick={() => onSelect([])}>{t('common.clear')}</Tool>
          {selected.length === 1 && first.project && (
            <Tool disabled={locked || packing} onClick={() => onPack(first)}>
              <Package aria-hidden />
              {t('mobile.handoff.export')}
            </Tool>
          )}
          <Button
            variant="destructive"
            size="sm"
            className="ms-auto"
            disabled={locked}
            onClick={() => onDelete(selected)}
          >
            <Trash2 aria-hidden />
            {t('projects.delete_selected', { count: selected.length })}
          </Button>
        </>
      )}
      {!first && deleted !== null && (
        <output className="ms-auto pe-2 text-muted-foreground">
          {t('projects.deleted_count', { count: deleted })}
        </output>
      )}
    </div>
  );
}
