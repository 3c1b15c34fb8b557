/*
 * Draws a button with the icon, label and count of one kind, and calls `onChoose` with that kind
 * when pressed.
 */
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import type { RowKind } from '#page/lib/projects/library-kinds.ts';
import { filterLabels } from './library-rows.ts';

interface KindButtonProps {
  kind: RowKind;
  /** How many of them there are. */
  count: number;
  onChoose: (kind: RowKind) => void;
}

/** Leads to all of one kind. */
export function KindButton({ kind, count, onChoose }: KindButtonProps) {
  const { t } = useTranslation();
  // The table is keyed by filter. Each row kind is a filter too, so the lookup needs no fallback.
  const { label, icon: Icon } = filterLabels[kind];
  return (
    <Button variant="outline" size="sm" onClick={() => onChoose(kind)}>
      <Icon aria-hidden />
      {t(label)}
      <span className="font-normal text-muted-foreground tabular-nums">{count}</span>
    </Button>
  );
}
