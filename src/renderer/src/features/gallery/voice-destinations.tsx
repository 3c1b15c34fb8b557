/*
 * Draws the menu behind a voice's three dots, which offers the stories or the audiobook as the
 * place to use it. It changes nothing itself: the choice goes to `onChoose`, and the caller does
 * the rest.
 */
import { BookOpen, Ellipsis, Users } from 'lucide-react';
import { DisabledReason } from '#page/components/disabled-reason.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Menu, MenuContent, MenuItem, MenuTrigger } from '#page/components/ui/menu.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import type { ProjectMode } from '#page/lib/longform/draft.ts';
import { useNarrating } from '#page/lib/longform/longform-session.ts';

interface VoiceDestinationsProps {
  /**
   * The caller's own ground for closing the menu. It gives no explanation, unlike narration, which
   * is checked separately below.
   */
  disabled: boolean;
  onChoose: (target: ProjectMode) => void;
}

/** Where else a voice can speak: in the cast of a story, or as the narrator of an audiobook. */
export function VoiceDestinations({ disabled, onChoose }: VoiceDestinationsProps) {
  const { t } = useTranslation();
  // While something is being narrated the trigger is disabled and the reason is shown.
  // `aria-describedby` ties that reason to the button for screen readers.
  const rendering = useNarrating();
  return (
    <Menu>
      <DisabledReason reason={rendering ? t('dubWorkspace.storyBusy') : null}>
        {(description) => (
          <MenuTrigger
            disabled={disabled || rendering}
            aria-describedby={description}
            render={
              <Button
                variant="ghost"
                size="icon-sm"
                aria-label={t('gallery.more_actions')}
                title={t('gallery.more_actions')}
              >
                <Ellipsis />
              </Button>
            }
          />
        )}
      </DisabledReason>
      <MenuContent align="end">
        <MenuItem onClick={() => onChoose('stories')}>
          <Users aria-hidden />
          {t('gallery.use_in_stories')}
        </MenuItem>
        <MenuItem onClick={() => onChoose('audiobook')}>
          <BookOpen aria-hidden />
          {t('gallery.set_audiobook_default')}
        </MenuItem>
      </MenuContent>
    </Menu>
  );
}
