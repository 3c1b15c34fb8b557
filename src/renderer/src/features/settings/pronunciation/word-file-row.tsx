/*
 * Offers export and import of the words as two buttons. Export calls straight back, while import
 * opens the file dialog and passes on the file that was picked; reading it and telling of failures
 * is left to the caller.
 */
import { Download, Upload } from 'lucide-react';
import { useRef } from 'react';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { FileChooser } from '#page/components/ui/file-chooser.tsx';
import { useTranslation } from '#page/i18n/index.ts';

interface WordFileRowProps {
  /**
   * Set while a change runs, or while no voice is picked and it is open whose words are meant.
   */
  disabled: boolean;
  onExport: () => void;
  onImport: (file: File) => void;
}

export function WordFileRow({ disabled, onExport, onImport }: WordFileRowProps) {
  const { t } = useTranslation();
  // Reaches the input of the FileChooser, so that a click on the import button can open its
  // dialog.
  const chooser = useRef<HTMLInputElement>(null);
  return (
    <SettingsRow
      id="pronunciation-backup"
      title={t('pronunciation.backup_title')}
      description={t('pronunciation.backup_hint')}
    >
      <Button variant="outline" disabled={disabled} onClick={onExport}>
        <Download aria-hidden />
        {t('pronunciation.export')}
      </Button>
      <Button variant="outline" disabled={disabled} onClick={() => chooser.current?.click()}>
        <Upload aria-hidden />
        {t('pronunciation.import')}
      </Button>
      <FileChooser
        ref={chooser}
        accept="application/json,.json"
        label={t('pronunciation.import')}
        onFile={(file) => onImport(file)}
      />
    </SettingsRow>
  );
}
