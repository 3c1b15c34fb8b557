/*
 * Shows program output in a block of limited height, passing the whole string through scrubText on
 * each render. The text runs left to right whatever the interface language, and long lines wrap
 * instead of scrolling sideways.
 */
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { scrubText } from '#shared/utils/scrub.ts';

/** What programs have printed, without secrets. */
export function LogText({ className, children }: { className?: string; children: string }) {
  const { t } = useTranslation();
  return (
    <pre
      dir="ltr"
      // Scrolled by keyboard too.
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex
      tabIndex={0}
      aria-label={t('backend.log_label')}
      className={cn(
        'max-h-50 overflow-y-auto rounded-md bg-code-background p-3 font-mono text-xs leading-5 wrap-anywhere whitespace-pre-wrap text-code-foreground',
        className,
      )}
    >
      {scrubText(children)}
    </pre>
  );
}
