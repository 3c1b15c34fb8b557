/*
 * Offers a few durations for a call and reports the picked one to the parent, which holds the
 * value. The trigger makes its text from the value itself, not from the matching item.
 */
import { useId } from 'react';
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '#page/components/ui/select.tsx';
import { useTranslation } from '#page/i18n/index.ts';

/**
 * In minutes. With 20 taken over from an older call, the trigger shows 20 while the menu still
 * lists just these.
 */
const CHOICES = [2, 5, 10, 15, 30];

interface LongestCallProps {
  /** Also one that isn't offered, of an older call. */
  minutes: number;
  onChange: (minutes: number) => void;
}

export function LongestCall({ minutes, onChange }: LongestCallProps) {
  const { t } = useTranslation();
  const id = useId();
  return (
    <div className="flex items-center justify-between gap-4 border-b pb-4">
      <span id={id} className="font-medium">
        {t('calls.max_duration')}
      </span>
      <Select value={minutes} onValueChange={(next) => next !== null && onChange(next)}>
        <SelectTrigger aria-labelledby={id}>
          <SelectValue>{(shown: number) => t('calls.minutes', { minutes: shown })}</SelectValue>
        </SelectTrigger>
        <SelectContent align="end">
          {CHOICES.map((choice) => (
            <SelectItem key={choice} value={choice}>
              {t('calls.minutes', { minutes: choice })}
            </SelectItem>
          ))}
        </SelectContent>
      </Select>
    </div>
  );
}
