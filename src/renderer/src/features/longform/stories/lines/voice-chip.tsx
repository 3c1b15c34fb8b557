/*
 * Shows which voice reads a line and lets somebody choose another, for the whole line or for a
 * part of its text. The two choices take different paths: a voice for the line goes to the board's
 * update command as profileId, while an inline voice is handed to onInline, which deals with the
 * text. It has to be drawn within a story board, since useStoryBoard throws without one.
 */
import { Fingerprint } from 'lucide-react';
import { ChipPopover } from '#page/components/chip-popover.tsx';
import { Disclosure } from '#page/components/disclosure.tsx';
import { ChoiceList } from '#page/components/ui/choice-list.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { effectiveProfile, speakerOf } from '#page/lib/longform/cast.ts';
import type { StoryTrack } from '#page/lib/longform/draft.ts';
import { OWN_VOICE } from '#page/lib/longform/story-spans.ts';
import { useStoryBoard } from '../story-board.ts';
import { useVoiceName } from '../voice-name.ts';
import { ChipSection } from './chip-section.tsx';

interface VoiceChipProps {
  line: StoryTrack;
  /**
   * A function and not a flag: it is called when the content of the popover is built, so the
   * selection is read then, and not when the chip is drawn. A selected part opens the inline
   * choices from the start.
   */
  isPartSelected: () => boolean;
  /** Has a voice speak at the caret, or what is selected. */
  onInline: (profileId: string) => void;
}

export function VoiceChip({ line, isPartSelected, onInline }: VoiceChipProps) {
  const { t } = useTranslation();
  const { cast, profiles, disabled, commands } = useStoryBoard();
  // The name is that of the voice in effect, which need not be set on the line. The tone of the
  // chip tells the two apart, as it looks at line.profileId alone.
  const name = useVoiceName(profiles)(effectiveProfile(line, cast));
  const speaker = cast.find(({ id }) => id === speakerOf(line));
  // Names the choice with the id null, that is, what the line falls back to: the voice of its
  // character if that has one, or else the default voice.
  const usual = speaker?.profileId ? t('stories.characterVoice', { name: speaker.name }) : t('stories.defaultVoice');
  return (
    <ChipPopover
      label={t('stories.voiceChip', { name })}
      icon={<Fingerprint aria-hidden />}
      tone={line.profileId ? 'default' : 'muted'}
      disabled={disabled}
      className="min-w-0 shrink"
      content={(close) => (
        <>
          <ChipSection title={t('stories.lineVoice')}>
            <ChoiceList
              label={t('stories.lineVoice')}
              className="max-h-36 overflow-y-auto"
              options={[{ id: null, name: usual }, ...profiles]}
              value={line.profileId}
              onSelect={(profileId) => {
                // Null is a real choice here. It takes the line's own voice away, so that the
                // usual one applies again.
                commands.update(line.id, { profileId });
                close();
              }}
            />
          </ChipSection>
          {profiles.length > 0 && (
            // The same names once more: a wrong pick would write markup into the line.
            <Disclosure label={t('stories.inlineVoice')} defaultOpen={isPartSelected()}>
              <p className="max-w-60 px-2 pb-1 text-xs text-muted-foreground">{t('stories.inlineVoiceHint')}</p>
              <ChoiceList
                label={t('stories.inlineVoice')}
                className="max-h-36 overflow-y-auto"
                options={[...profiles, { id: OWN_VOICE, name: t('stories.resetInlineVoice') }]}
                value={undefined}
                onSelect={(profileId) => {
                  close();
                  onInline(profileId);
                }}
              />
            </Disclosure>
          )}
        </>
      )}
    >
      {name}
    </ChipPopover>
  );
}
