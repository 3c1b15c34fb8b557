/*
 * Draws the three steps to a dub as a numbered list, in which the step at `current` carries a
 * spinner instead of its number while work is running.
 */
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';

/**
 * The place in this list is compared with `current`, and one more than it is the number shown.
 * With `current` at 1, the first two steps stand in the foreground colour, the second is marked as
 * the current one, and the third stays muted.
 */
const STEPS = ['dub.upload_transcribe', 'dub.translate', 'dub.generate_dub'] as const;

/** How far the way to a dub has been gone; `current` counts from 0. */
export function DubProgress({ current, busy }: { current: number; busy: boolean }) {
  const { t } = useTranslation();
  return (
    <ol className="flex flex-wrap items-center gap-x-2 gap-y-1 text-sm text-muted-foreground">
      {STEPS.map((step, index) => (
        <li
          key={step}
          aria-current={index === current ? 'step' : undefined}
          className={cn(
            'flex items-center gap-2',
            index <= current && 'text-foreground',
            index === current && 'font-medium',
          )}
        >
          {index > 0 && (
            <span aria-hidden className="font-normal text-muted-foreground">
              /
            </span>
          )}
          {index === current && busy ? (
            <Spinner className="size-4" />
          ) : (
            <span className="tabular-nums">{index + 1}</span>
          )}
          {t(step)}
        </li>
      ))}
    </ol>
  );
}
