/*
 * Renders the button that selects a row's model, or nothing if the row is active. `loading` only
 * stands before the label; a caller that wants the button locked must also pass `disabled`.
 */
import type { ReactNode } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';

interface SelectButtonProps {
  /** Its row already says that it is selected. */
  active: boolean;
  disabled?: boolean | undefined;
  loading?: ReactNode;
  onSelect: () => void;
}

export function SelectButton({ active, disabled, loading, onSelect }: SelectButtonProps) {
  const { t } = useTranslation();
  if (active) return null;
  return (
    <Button variant="outline" size="xs" disabled={disabled} onClick={onSelect}>
      {loading}
      {t('modelSettings.select')}
    </Button>
  );
}
