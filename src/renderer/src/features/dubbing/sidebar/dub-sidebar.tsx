import { Film } from 'lucide-react';
import { SecondarySidebar } from '#page/components/workspace/secondary-sidebar.tsx';
import { useTranslation } from '#page/i18n/index.ts';

/** Everything that sets up a dub, beside the lines. */
export function DubSidebar() {
  const { t } = useTranslation();
  return (
    <SecondarySidebar title={t('dubWorkspace.title')} icon={<Film aria-hidden />} size="spacious">
      {null}
    </SecondarySidebar>
  );
}
