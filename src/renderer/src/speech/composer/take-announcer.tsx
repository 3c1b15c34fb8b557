import { useTranslation } from '#page/i18n/index.ts';
import { useTakeState } from '../generation/generation-provider.tsx';

/** Tells those who can't see the page when a take begins and when it is there; a failure speaks for itself. */
export function TakeAnnouncer() {
  const { t } = useTranslation();
  const news = useTakeState(({ isGenerating, finished }) =>
    isGenerating ? 'clone.generating_status' : finished ? 'clone.generating_done_status' : null,
  );
  return (
    <span aria-live="polite" className="sr-only">
      {news && t(news)}
    </span>
  );
}
