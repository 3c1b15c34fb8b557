import { useEffect, useState } from 'react';
import { useTranslation, type Translate } from '#page/i18n/index.ts';
import { keepCounting, NO_WORK, type RunningWork } from '#page/lib/backend/running-work.ts';
import { Callout } from './ui/callout.tsx';

export function whatStops(t: Translate, { count, unknown }: RunningWork): string {
  if (count > 0) return t('update.restart_confirm', { count });
  return t(unknown ? 'update.restart_confirm_unknown' : 'update.restart_confirm_done');
}

/** Who asks here can't know of it: it is named, and not only counted. */
export function WorkElsewhere({ names }: { names: RunningWork['elsewhere'] }) {
  const { t } = useTranslation();
  return names.map((name) => <li key={name}>{t('app.quit_elsewhere', { work: t(name) })}</li>);
}

/** Shows nothing once nothing would be cut off. */
export function WorkWarning({ work }: { work: RunningWork }) {
  const { t } = useTranslation();
  return (
    (work.count > 0 || work.unknown) && (
      <Callout tone="warning" title={whatStops(t, work)}>
        <ul className="empty:hidden">
          <WorkElsewhere names={work.elsewhere} />
        </ul>
      </Callout>
    )
  );
}

/**
 * For a question before something that ends the backend: says what this would cut off, as it is now. With `keepsQueue`
 * all data is there afterwards, and the queue goes on by itself.
 */
export function StoppedWork({ keepsQueue = false }: { keepsQueue?: boolean }) {
  const { t } = useTranslation();
  const [work, setWork] = useState(NO_WORK);
  useEffect(() => keepCounting(setWork), []);
  const queued = keepsQueue ? work.queued : 0;
  return (
    <>
      <WorkWarning work={{ ...work, count: work.count - queued }} />
      {queued > 0 && <p className="text-muted-foreground">{t('settings.data_move_queue')}</p>}
    </>
  );
}
