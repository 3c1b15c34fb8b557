import { useTranslation } from '#page/i18n/index.ts';
import { useTakeState } from '../generation/generation-provider.tsx';

/** Tells those who can't see the page when a take begins, and when it is there or was stopped; a failure speaks for itself. */
export function TakeAnnouncer() {
  const { t } = useTranslation();
  const news = useTakeState(({ isGenerating, finished, stopped }) => {
    if (isGenerating) return 'clone.generating_status';
    if (stopped) return 'clone.generating_stopped_status';
    return finished ? 'clone.generating_done_status' : null;
  });
  return (
    <span aria-live="polite" className="sr-only">
      {news && t(news)}
    </span>
  );
}
