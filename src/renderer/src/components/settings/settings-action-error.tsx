import { X } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { Disclosure } from '../disclosure.tsx';
import { Callout } from '../ui/callout.tsx';
import { Verbatim } from '../verbatim.tsx';
import { IconTool } from '../workspace/icon-tool.tsx';

const LOGS = '/settings/logs';

interface SettingsActionErrorProps {
  title: string;
  /** What the failing part said, word for word. */
  detail?: string | undefined;
  /** Most often a button that tries again. */
  action?: ReactNode;
  onDismiss?: () => void;
  /** As one of a panel's rows it runs from edge to edge. */
  asRow?: boolean;
  className?: string;
}

/** What went wrong with an action of a settings page, in its place. */
export function SettingsActionError({ title, detail, action, onDismiss, asRow, className }: SettingsActionErrorProps) {
  const { t } = useTranslation();
  const { hasPage } = usePages();
  const dismiss = onDismiss && (
    <IconTool label={t('common.dismiss')} onClick={onDismiss}>
      <X />
    </IconTool>
  );
  return (
    <Callout
      tone="error"
      title={title}
      asRow={asRow}
      className={className}
      actions={
        (action || dismiss) && (
          <>
            {action}
            {dismiss}
          </>
        )
      }
    >
      {detail && (
        <Disclosure label={t('profileIdentity.details')} size="xs">
          <Verbatim className="mt-1">{detail}</Verbatim>
          {hasPage(LOGS) && (
            <PageLink to={LOGS} className="mt-2 inline-block rounded-sm text-xs text-primary-ink hover:underline">
              {t('settings.logs')}
            </PageLink>
          )}
        </Disclosure>
      )}
    </Callout>
  );
}
