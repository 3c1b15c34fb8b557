/*
 * Adds the details under an update's headline and writes out the versions involved. UpdateFacts
 * picks its content by status and is empty for those that need no more explanation. Neither
 * component keeps state; both draw purely from the UpdateState they are given.
 */
import { joinWay } from '#page/i18n/joined.ts';
import { Disclosure } from '#page/components/disclosure.tsx';
import { Progress } from '#page/components/ui/progress.tsx';
import { Verbatim } from '#page/components/verbatim.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import type { UpdateState } from '#shared/wire/updates.ts';
import { downloadDetail, updateHeadline } from './describe.ts';

/** What is to be known about an update besides its headline: how far it is, what comes next, or what went wrong. */
export function UpdateFacts({ state }: { state: UpdateState }) {
  const { t } = useTranslation();
  const { status, progress, installOnQuit, error } = state;
  if (status === 'downloading') {
    // May be empty, in which case the bar stands alone. The bar gets whole percents, so 41.6 is
    // shown as 42.
    const detail = downloadDetail(t, state);
    return (
      <div className="grid gap-2">
        <Progress value={Math.round(progress)} aria-label={updateHeadline(t, state)} />
        {detail && <p className="text-xs text-muted-foreground tabular-nums">{detail}</p>}
      </div>
    );
  }
  // The hint depends on installOnQuit: either quitting is enough to install, or it takes a
  // restart.
  if (status === 'downloaded')
    return (
      <p className="text-muted-foreground">
        {t(installOnQuit ? 'update.ready_hint_quit' : 'update.ready_hint_restart')}
      </p>
    );
  // Covers the remaining statuses, such as idle or checking, and also an error that came without a
  // text, which would leave an empty disclosure.
  if (status !== 'error' || !error) return null;
  return (
    <Disclosure label={t('common.more_info')} size="xs">
      <Verbatim className="mt-1">{error}</Verbatim>
    </Disclosure>
  );
}

interface UpdateVersionsProps {
  state: UpdateState;
  /**
   * Goes before the running version only, not before the offered one.
   */
  prefix?: string;
}

/** Which version runs, and which one is offered. */
export const UpdateVersions = ({ state, prefix = '' }: UpdateVersionsProps) => (
  <span className="tabular-nums">{joinWay([`${prefix}${state.currentVersion}`, state.availableVersion])}</span>
);
