import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';

/** Says over the working studio that the backend is busy, and for how long. It is in nobody's way. */
export function BackendOfflineBar({ remote, seconds }: { remote: boolean; seconds: number }) {
  const { t } = useTranslation();
  return (
    <div className="pointer-events-none fixed inset-x-0 bottom-[calc(1rem+var(--foot-space,0px)+var(--dock-space,0px))] z-30 flex justify-center px-4">
      <div className="glass flex min-h-8 items-center gap-2 rounded-full px-3 py-1">
        <Spinner className="size-3.5 text-warning" />
        <output>{t(remote ? 'backend.unresponsive_remote' : 'backend.offline_bar')}</output>
        <span className="text-muted-foreground tabular-nums">{t('backend.elapsed', { seconds })}</span>
      </div>
    </div>
  );
}
