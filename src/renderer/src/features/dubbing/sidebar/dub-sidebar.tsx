import { Film } from 'lucide-react';
import { SecondarySidebar } from '#page/components/workspace/secondary-sidebar.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useDub } from '#page/lib/dubbing/dub-session.ts';
import { DubExportPanel } from '../export/export-panel.tsx';
import { isLocked } from '../page/stage.ts';
import { DubProjects } from '../projects/dub-projects.tsx';
import { FilmPreview } from './film-preview.tsx';
import { ProductionSection } from './production-section.tsx';
import { TimingSection } from './timing-section.tsx';

/** Everything that sets up a dub, beside the lines. */
export function DubSidebar() {
  const { t } = useTranslation();
  const source = useDub(({ jobId, inputType }) => jobId ?? inputType);
  const prepared = useDub(({ jobId, phase }) => jobId !== null && phase !== 'idle' && phase !== 'preparing');
  const locked = useDub(isLocked);
  return (
    <SecondarySidebar
      title={t('dubWorkspace.title')}
      icon={<Film aria-hidden />}
      size="spacious"
      className="px-4"
      library={(visible) => <DubProjects active={visible} />}
      libraryLabel={t('projects.title')}
      tabsInHeader
    >
      {prepared && <FilmPreview key={`film of ${source}`} />}
      <TimingSection />
      <ProductionSection />
      <DubExportPanel key={source} disabled={locked} />
    </SecondarySidebar>
  );
}
