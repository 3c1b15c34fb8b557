import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { FolderPath } from './folder-path.tsx';
import { openLibrary, useOtherLibraries } from './open-library.ts';

/** The way back to a library that somebody has gone on without, and from there to what was made meanwhile. */
export function OtherLibraries() {
  const { t } = useTranslation();
  return useOtherLibraries()
    .filter(({ there }) => there)
    .map(({ path }, index) => (
      <SettingsRow
        key={path}
        id={`other-library-${index}`}
        title={t('settings.library_other')}
        description={
          <>
            <p>{t('settings.library_other_desc')}</p>
            <FolderPath path={path} />
          </>
        }
      >
        <Button variant="outline" onClick={() => void openLibrary(path)}>
          {t('common.open')}
        </Button>
      </SettingsRow>
    ));
}
