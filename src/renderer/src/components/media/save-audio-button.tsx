/*
 * A download button for one sound, with a format menu beside it when an MP3 address is given too.
 * The main button and both menu items go through the same save function, and a shared busy state
 * keeps the main button disabled while a save runs.
 */
import { ChevronDown, Download } from 'lucide-react';
import { Button } from '#page/components/ui/button.tsx';
import { Menu, MenuContent, MenuItem, MenuTrigger } from '#page/components/ui/menu.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { saveAndTell } from '#page/lib/files/save-and-tell.ts';
import { saveSound, type SoundForm } from '#page/lib/files/save-sound.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';

interface SaveAudioButtonProps {
  /**
   * Without an address the button is shown but disabled.
   */
  url: string | null | undefined;
  /** The same sound as MP3: whoever saves it can choose between both. */
  mp3Url?: string | null | undefined;
  suggestedName: string;
  disabled?: boolean;
  iconOnly?: boolean;
}

/** Saves a sound of the backend where the user wants it. */
export function SaveAudioButton({ url, mp3Url, suggestedName, disabled, iconOnly }: SaveAudioButtonProps) {
  const { t } = useTranslation();
  const { run, busy: saving } = useOneAction();
  // Saving disables the main button, but not the menu trigger, whose own condition takes `saving`
  // out again.
  const blocked = disabled || saving || !url;
  const label = t('clone.download');
  const variant = iconOnly ? 'ghost' : 'outline';

  // The main button calls this without a form; the menu items name 'wav' or 'mp3'.
  const save = (form?: SoundForm) => {
    // Also narrows `url` to a string for the calls below.
    if (!url) return;
    // The form matters only when there are two addresses to choose between; a lone one is saved as
    // it is.
    void run(() =>
      mp3Url ? saveSound({ wav: url, mp3: mp3Url }, suggestedName, form) : saveAndTell(url, suggestedName),
    );
  };
  return (
    // The second press of a double click finds no button to press, and would take the focus away.
    <span role="presentation" className="inline-flex" onMouseDown={(event) => saving && event.preventDefault()}>
      <Button
        variant={variant}
        size={iconOnly ? 'icon-sm' : 'sm'}
        className={cn(!iconOnly && mp3Url && 'rounded-e-none')}
        disabled={blocked}
        aria-busy={saving}
        {...(iconOnly && { 'aria-label': label, title: label })}
        onClick={() => save()}
      >
        <Download aria-hidden />
        {!iconOnly && label}
      </Button>
      {mp3Url && (
        <Menu>
          <MenuTrigger
            disabled={blocked && !saving}
            render={
              <Button
                variant={variant}
                size="icon-sm"
                className={iconOnly ? 'w-6' : 'rounded-s-none border-s-0'}
                aria-label={t('clone.download_format')}
                title={t('clone.download_format')}
              />
            }
          >
            <ChevronDown aria-hidden />
          </MenuTrigger>
          <MenuContent align="end">
            <MenuItem onClick={() => save('wav')}>{t('clone.download_wav')}</MenuItem>
            <MenuItem onClick={() => save('mp3')}>{t('clone.download_mp3')}</MenuItem>
          </MenuContent>
        </Menu>
      )}
    </span>
  );
}
