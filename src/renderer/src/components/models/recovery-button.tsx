/*
 * Renders a link in the form of a button to the page and section that a recovery names. The
 * recovery also carries the translation key of its label, so this component needs no knowledge of
 * the causes.
 */
import { Button, type ButtonProps } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import type { InstallView } from '#page/lib/models/install-view.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { usePages } from '#page/lib/pages/use-pages.ts';

type RecoveryButtonProps = Pick<InstallView, 'recovery'> & Pick<ButtonProps, 'size'>;

/** Leads to the setting where the cause of a failed download is mended. */
export function RecoveryButton({ recovery, size = 'xs' }: RecoveryButtonProps) {
  const { t } = useTranslation();
  const { hasPage } = usePages();
  // Where the application lacks the target page nothing is shown, rather than a link that leads
  // nowhere.
  if (!recovery || !hasPage(recovery.to)) return null;
  return (
    <Button size={size} variant="outline" render={<PageLink to={recovery.to} hash={recovery.hash} />}>
      {t(recovery.label)}
    </Button>
  );
}
