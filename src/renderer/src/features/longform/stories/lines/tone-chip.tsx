/*
 * Offers the sounds that can be put into a line and the speed at which it is spoken. A sound is
 * handed to the block as a token for its text, while the speed is a field of the line and goes to
 * the board as a patch. A line without a speed of its own follows the speed of the whole story.
 */
import { SlidersHorizontal } from 'lucide-react';
import { ChipPopover } from '#page/components/chip-popover.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import type { StoryTrack } from '#page/lib/longform/draft.ts';
import { SliderField } from '#page/speech/composer/slider-field.tsx';
import { hasOwnSpeed, SPEED_RANGE, speedText } from '../speeds.ts';
import { useStoryBoard } from '../story-board.ts';
import { ChipSection } from './chip-section.tsx';
import { STORY_TONES } from './story-tokens.ts';

/**
 * Object.entries widens the keys to string. The cast keeps them exact, so that the translation
 * keys built from them are still checked.
 */
const tones = Object.entries(STORY_TONES) as [keyof typeof STORY_TONES, string][];

/** How a line is said: sounds in it, and its speed. It shows only once there is something to tell. */
export function ToneChip({ line, onInsert }: { line: StoryTrack; onInsert: (token: string) => void }) {
  const { t } = useTranslation();
  const { globalSpeed, disabled, commands } = useStoryBoard();
  // Decides how the chip looks, whether it names a speed and whether the reset can be pressed. The
  // reset stores null, which joinLines treats like a speed that was never set.
  const own = hasOwnSpeed(line);
  // The slider starts from the story's speed until it is moved, and the first move gives the line
  // a speed of its own.
  const speed = own ? line.speed : globalSpeed;
  return (
    <ChipPopover
      label={t('stories.toneChip', { speed: speedText(speed) })}
      icon={<SlidersHorizontal aria-hidden />}
      tone={own ? 'accent' : 'muted'}
      disabled={disabled}
      className={cn('shrink-0', !own && 'transition-opacity on-pointing')}
      content={(close) => (
        <>
          <ChipSection title={t('stories.tune')}>
            <div className="grid grid-cols-2 gap-0.5">
              {tones.map(([tone, tag]) => (
                <Button
                  key={tone}
                  variant="ghost"
                  size="sm"
                  title={tag}
                  className="justify-start [--pad:0.5rem]"
                  onClick={() => {
                    // The popover is told to close first, as the token is then typed into the
                    // line's own field, where the caret is set behind it.
                    close();
                    onInsert(tag);
                  }}
                >
                  {t(`stories.tones.${tone}`)}
                </Button>
              ))}
            </div>
          </ChipSection>
          <div className="grid gap-1 border-t px-2 pt-3 pb-1">
            <SliderField
              label={t('stories.speed')}
              value={speed}
              suffix="×"
              {...SPEED_RANGE}
              onChange={(next) => commands.update(line.id, { speed: next })}
            />
            <Button
              variant="ghost"
              size="sm"
              className="flush-end justify-self-end"
              disabled={!own}
              onClick={() => commands.update(line.id, { speed: null })}
            >
              {t('stories.reset')}
            </Button>
          </div>
        </>
      )}
    >
      {own && speedText(speed)}
    </ChipPopover>
  );
}
