/*
 * Edits the opening words of a call, and the switch that leaves them out. Both values belong to
 * the parent. Turning the switch off removes the text area but doesn't touch the words, so they
 * are there again when it is turned back on. The note below turns from an explanation into a
 * warning at the same time.
 */
import { Lock } from 'lucide-react';
import { useId } from 'react';
import { Switch } from '#page/components/ui/switch.tsx';
import { Textarea } from '#page/components/ui/textarea.tsx';
import { useTranslation } from '#page/i18n/index.ts';

interface FirstWordsProps {
  on: boolean;
  words: string;
  onToggle: (on: boolean) => void;
  onChange: (words: string) => void;
}

/** What is said before anything else: that an AI is calling. */
export function FirstWords({ on, words, onToggle, onChange }: FirstWordsProps) {
  const { t } = useTranslation();
  // Root of two ids: `-words` ties the label to the text area, and `-note` describes the text area
  // while it shows, or else the switch.
  const id = useId();
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-1.5">
      <div className="flex flex-wrap items-center gap-x-4 gap-y-1">
        <label htmlFor={`${id}-words`} className="flex flex-1 items-center gap-1.5 font-medium whitespace-nowrap">
          {t('calls.first_line')}
          {on && <Lock aria-hidden className="size-3.5 text-icon-muted" />}
        </label>
        <label className="flex items-center gap-2 text-xs text-muted-foreground">
          {t('calls.disclosure_toggle')}
          <Switch checked={on} aria-describedby={on ? undefined : `${id}-note`} onCheckedChange={onToggle} />
        </label>
      </div>
      {on && (
        <Textarea
          id={`${id}-words`}
          rows={2}
          aria-describedby={`${id}-note`}
          value={words}
          onChange={({ target }) => onChange(target.value)}
        />
      )}
      <p id={`${id}-note`} className={on ? 'text-xs text-muted-foreground' : 'text-xs text-warning-foreground'}>
        {t(on ? 'calls.disclosure_locked' : 'calls.disclosure_off_warning')}
      </p>
    </div>
  );
}
