/*
 * Renders a failure as an error callout. `describeFailure` turns the caller's source into a title,
 * a topic and optional extras, and each extra appears only if it is there. The topic goes on to
 * `FailureAction`, which may add a fix of its own beside the caller's control.
 */
import { withoutMarks } from '#shared/utils/held-together.ts';
import { Copy, X } from 'lucide-react';
import type { ReactNode } from 'react';
import { Disclosure } from '#page/components/disclosure.tsx';
import { ExternalLink } from '#page/components/external-link.tsx';
import { Badge } from '#page/components/ui/badge.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { toast } from '#page/lib/toast.ts';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { tr, useTranslation } from '#page/i18n/index.ts';
import { describeFailure, type FailureSource } from '#page/lib/failure/pipeline-failure.ts';
import { FailureAction } from './failure-action.tsx';

/**
 * Whatever the source consists of is passed as plain props; the component takes out its own three
 * and hands on the rest.
 */
interface PipelineFailureProps extends FailureSource {
  /** One control of the caller's, such as a retry. */
  action?: ReactNode;
  onDismiss?: (() => void) | undefined;
  className?: string;
}

/**
 * Strips marks with `withoutMarks` before writing. A refused write ends in an error toast instead
 * of a rejection, so the click handler can ignore the promise.
 */
const copy = (text: string) =>
  navigator.clipboard.writeText(withoutMarks(text)).then(
    () => void toast.success(tr('dub.diagnostic_copied')),
    () => void toast.error(tr('dub.copy_failed')),
  );

/** How every failed operation shows its failure: what happened, what to do, and the original message for those who ask. */
export function PipelineFailure({ action, onDismiss, className, ...source }: PipelineFailureProps) {
  const { t } = useTranslation();
  // The fixes serve as React keys in the list below, so they have to differ from one another.
  const { title, topic, fixes, hint, details, docsUrl, diagnostic } = describeFailure(source);
  // The caller's control comes first, then the catalogue's fix, then dismissal, which needs a
  // handler. The last row opens for either a docs address or a diagnostic; with only a diagnostic,
  // `ExternalLink` renders nothing for the absent address.
  return (
    <Callout
      tone="error"
      className={className}
      title={title}
      actions={
        <>
          {action}
          <FailureAction topic={topic} />
          {onDismiss && (
            <IconTool label={t('dub.dismiss_error')} onClick={onDismiss}>
              <X />
            </IconTool>
          )}
        </>
      }
    >
      {fixes.length > 0 && (
        <ul aria-label={t('failureCause.fixes')} className="flex flex-wrap gap-1.5">
          {fixes.map((fix) => (
            <li key={fix}>
              <Badge variant="outline">{fix}</Badge>
            </li>
          ))}
        </ul>
      )}
      {hint && <p className="text-xs text-muted-foreground">{hint}</p>}
      {details && (
        <Disclosure label={t('failureCause.details')} size="xs">
          <pre dir="auto" className="max-h-40 overflow-y-auto pt-1 font-mono text-xs whitespace-pre-wrap">
            {details}
          </pre>
        </Disclosure>
      )}
      {(docsUrl || diagnostic) && (
        <div className="flex flex-wrap gap-2 pt-1">
          <ExternalLink href={docsUrl} variant="link">
            {t('dub.open_docs')}
          </ExternalLink>
          {diagnostic && (
            <Button variant="outline" size="xs" onClick={() => void copy(diagnostic)}>
              <Copy aria-hidden />
              {t('dub.copy_diagnostic')}
            </Button>
          )}
        </div>
      )}
    </Callout>
  );
}
