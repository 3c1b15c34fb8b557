/*
 * Sets the speed of the story and shows how many lines do not follow it. The slider changes
 * globalSpeed and leaves the lines alone; the button below does the reverse and clears the speed
 * of each line, so that the story's speed applies to them.
 */
import { Timer } from 'lucide-react';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import type { LongformDraft } from '#page/lib/longform/draft.ts';
import { SliderField } from '#page/speech/composer/slider-field.tsx';
import { linesWithOwnSpeed, SPEED_RANGE } from './speeds.ts';
import { writtenLines } from './written-lines.ts';

interface StorySpeedProps {
  draft: LongformDraft;
  disabled: boolean;
  /**
   * Gets either globalSpeed or lines, never both in one patch. For the button, the lines are read
   * through writtenLines at the click, not taken from the draft of the last render.
   */
  onChange: (patch: Partial<LongformDraft>) => void;
}

/** One speed for the whole story, but for the lines that have their own. */
export function StorySpeed({ draft: { globalSpeed, lines }, disabled, onChange }: StorySpeedProps) {
  const { t } = useTranslation();
  // Only numbers above zero count: of the speeds null, 1.25 and 0, just the second does, which
  // gives 1. At 0 the note and its button are not drawn.
  const own = linesWithOwnSpeed(lines);
  return (
    <fieldset
      disabled={disabled}
      title={t('stories.global_speed_hint')}
      className="grid min-w-0 grid-cols-[minmax(0,1fr)] gap-2 px-2"
    >
      <SliderField
        label={t('stories.global_speed')}
        icon={Timer}
        value={globalSpeed}
        suffix="×"
        disabled={disabled}
        {...SPEED_RANGE}
        onChange={(speed) => onChange({ globalSpeed: speed })}
      />
      <p className="text-xs text-muted-foreground">{t('stories.speedHint')}</p>
      {own > 0 && (
        <div className="flex items-center justify-between gap-2 text-xs text-muted-foreground">
          {t('stories.global_speed_overrides', { count: own })}
          <Button
            variant="ghost"
            size="xs"
            className="flush-end text-foreground"
            onClick={() => onChange({ lines: writtenLines().map((line) => ({ ...line, speed: null })) })}
          >
            {t('stories.global_speed_apply')}
          </Button>
        </div>
      )}
    </fieldset>
  );
}
