/*
 * Shows who speaks a line and lets somebody choose another member of the cast. The choice goes to
 * the board as the line's character, and the name shown is looked up from the cast again at each
 * render.
 */
import { User } from 'lucide-react';
import { ChipPopover } from '#page/components/chip-popover.tsx';
import { ChoiceList } from '#page/components/ui/choice-list.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { NARRATOR_ID, speakerOf } from '#page/lib/longform/cast.ts';
import type { StoryTrack } from '#page/lib/longform/draft.ts';
import { useStoryBoard } from '../story-board.ts';
import { ChipSection } from './chip-section.tsx';

export function SpeakerChip({ line }: { line: StoryTrack }) {
  const { t } = useTranslation();
  const { cast, disabled, commands } = useStoryBoard();
  // Undefined when the cast has no member with that id. The chip then goes muted and says that
  // there is no speaker.
  const speaker = cast.find(({ id }) => id === speakerOf(line));
  // Without a narrator in the cast, an option with an empty id is put first, so that a line can go
  // back to having no speaker.
  const hasNarrator = cast.some(({ id }) => id === NARRATOR_ID);
  const name = speaker?.name ?? t('stories.speakerNone');
  return (
    <ChipPopover
      label={t('stories.speakerChip', { name })}
      icon={<User aria-hidden />}
      tone={speaker ? 'default' : 'muted'}
      disabled={disabled}
      className="min-w-0 shrink"
      content={(close) => (
        <ChipSection title={t('stories.speaker')}>
          <ChoiceList
            label={t('stories.speaker')}
            options={hasNarrator ? cast : [{ id: '', name: t('stories.speakerNone') }, ...cast]}
            value={speaker?.id ?? ''}
            onSelect={(chosen) => {
              // Stores the id, not the name, and '' for no speaker, as newLine does.
              commands.update(line.id, { character: chosen });
              close();
            }}
          />
        </ChipSection>
      )}
    >
      {name}
    </ChipPopover>
  );
}
