/*
 * Asks for confirmation before a saved token is removed, with a switch for clearing a second place
 * as well. The button opens the dialog, and confirming passes the switch's state to onClear, which
 * does the removal.
 */
import { useId, useState } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { Switch } from '#page/components/ui/switch.tsx';
import { useTranslation } from '#page/i18n/index.ts';

interface ClearTokenProps {
  disabled: boolean;
  /**
   * Its promise is handed on to the dialog as the result of confirming.
   */
  onClear: (alsoCli: boolean) => Promise<unknown>;
}

/** Removes the saved token, and on request that of the hub's own program. */
export function ClearToken({ disabled, onClear }: ClearTokenProps) {
  const { t } = useTranslation();
  const label = useId();
  const [asking, setAsking] = useState(false);
  const [alsoCli, setAlsoCli] = useState(false);
  return (
    <>
      <Button
        variant="ghost"
        disabled={disabled}
        onClick={() => {
          // Reset at each opening, because the state outlives the dialog: a switch turned on and
          // then cancelled would otherwise still be on the next time.
          setAlsoCli(false);
          setAsking(true);
        }}
      >
        {t('settings.hf_token_clear_btn')}
      </Button>
      <ConfirmDialog
        open={asking}
        onOpenChange={setAsking}
        title={t('settings.hf_token_clear_btn')}
        description={t('settings.hf_token_clear_confirm')}
        confirmLabel={t('settings.hf_token_clear_btn')}
        onConfirm={() => onClear(alsoCli)}
      >
        <div className="flex items-center justify-between gap-4">
          <span id={label}>{t('settings.hf_token_also_clear')}</span>
          <Switch aria-labelledby={label} checked={alsoCli} onCheckedChange={setAlsoCli} />
        </div>
      </ConfirmDialog>
    </>
  );
}
