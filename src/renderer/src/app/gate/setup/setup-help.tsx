/*
 * Draws the row of help under the setup: the log button, two guides, a way to report a problem and
 * the community. The row follows the status: once the setup has failed or needs help, the plain
 * link to the issues gives way to ReportBug, which is given the error.
 */
import { ExternalLink } from '#page/components/external-link.tsx';
import { ReportBug } from '#page/components/report/report-bug.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { platformFamily } from '#page/lib/bridge.ts';
import { contactLinks } from '#page/lib/contact-links.ts';
import { guideUrl } from '#page/lib/failure/docs-links.ts';
import type { BackendStatus } from '#shared/wire/backend.ts';
import type { GateView } from '../gate-view.ts';
import { SetupLogButton } from './setup-support.tsx';
import { setupNeedsHelp } from './setup-trouble.ts';

/**
 * Turns the platform family into the name of its guide for guideUrl. Only the Mac has a different
 * name there.
 */
const INSTALL_GUIDES = { mac: 'macos', windows: 'windows', linux: 'linux' } as const;

/** Guides and people to ask, there before anything goes wrong. */
export function SetupHelpLinks({ status, view }: { status: BackendStatus; view: GateView }) {
  const { t } = useTranslation();
  const { issues, community } = contactLinks();
  // Also true for an install that has stalled, which may have no message. The help title then
  // serves as the error in the report.
  const needsHelp = setupNeedsHelp(status);
  const link = (href: string | null, label: string) => (
    <ExternalLink href={href} variant="ghost" showIcon={false}>
      {label}
    </ExternalLink>
  );
  return (
    <nav
      aria-label={t('setup.help_label')}
      className="flex flex-wrap items-center gap-1 border-t pt-3 text-muted-foreground empty:hidden *:first:-ms-2.5"
    >
      <SetupLogButton failed={view.failed} />
      {link(guideUrl(INSTALL_GUIDES[platformFamily()]), t('setup.help_install'))}
      {link(guideUrl('troubleshooting'), t('setup.help_troubleshooting'))}
      {view.failed || needsHelp ? (
        <ReportBug error={status.message ?? (needsHelp && t('setupHelp.title'))} setup={needsHelp} variant="ghost" />
      ) : (
        link(issues, t('setup.help_report'))
      )}
      {link(community, t('setupHelp.discord'))}
    </nav>
  );
}
