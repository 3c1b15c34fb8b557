/*
 * Offers a dubbed film for saving, with a control that depends on how many languages `dubbedInto`
 * finds: none draws nothing, one gives a plain button, and several give a menu with an entry for
 * each. In both cases `dubFile` supplies the address and the file name for a language.
 */
import { Download } from 'lucide-react';
import type { BatchJob } from '#shared/wire/batch.ts';
import { SaveAudioButton } from '#page/components/media/save-audio-button.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Menu, MenuContent, MenuItem, MenuTrigger } from '#page/components/ui/menu.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { dubFile } from '#page/lib/backend/batch-jobs.ts';
import { saveAndTell } from '#page/lib/files/save-and-tell.ts';
import { nameLanguages } from '#page/lib/languages/name-languages.ts';
import { dubbedInto } from './library-rows.ts';

/** Saves a film that the queue has dubbed; one in several languages asks for which. */
export function SaveFilm({ film }: { film: BatchJob }) {
  const { t, i18n } = useTranslation();
  // Splitting off the first answers both questions: for "de" and "fr", `first` is "de" and `more`
  // holds "fr", so the menu is drawn.
  const [first, ...more] = dubbedInto(film);
  if (!first) return null;
  const label = t('clone.download');
  // With a single language there is nothing to ask.
  if (more.length === 0) {
    const { url, name } = dubFile(film, first);
    return <SaveAudioButton iconOnly url={url} suggestedName={name} />;
  }
  return (
    <Menu>
      <MenuTrigger render={<Button variant="ghost" size="icon-sm" aria-label={label} title={label} />}>
        <Download aria-hidden />
      </MenuTrigger>
      <MenuContent align="end">
        {[first, ...more].map((code) => {
          // Looked up per language, since each has its own file.
          const { url, name } = dubFile(film, code);
          return (
            <MenuItem key={code} onClick={() => void saveAndTell(url, name)}>
              {nameLanguages([code], i18n.language)}
            </MenuItem>
          );
        })}
      </MenuContent>
    </Menu>
  );
}
